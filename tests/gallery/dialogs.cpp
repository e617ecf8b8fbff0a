/*
 * Opens message boxes, file choosers, other dialogs and a context menu one after another without a
 * screen, and saves pictures of them in the folder named on the command line. main sets the
 * platform, the scale and the brightness, makes a window for the menu and installs a hook for
 * modal runs. The hook lets the waiting events run, takes the picture and returns 0, so that the
 * show functions go on without a user. A counter shared by the runs numbers the pictures in the
 * order of the calls.
 */
#include <QAbstractItemView>
#include <QApplication>
#include <QDir>
#include <QMainWindow>
#include <QWidget>
#include <cstdio>
#include <string>

#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/qelui/controls/Buttons.h"
#include "platform/toolkit/qelui/controls/Choices.h"
#include "platform/toolkit/qelui/controls/Display.h"
#include "platform/toolkit/qelui/dialogs/FileDialogs.h"
#include "platform/toolkit/qelui/dialogs/MessageBox.h"
#include "platform/toolkit/qelui/dialogs/ModalHook.h"
#include "platform/toolkit/qelui/dialogs/PagedDialog.h"
#include "platform/toolkit/qelui/dialogs/ProgressDialog.h"
#include "platform/toolkit/qelui/sharedui/AppearanceCustomizer.h"
#include "platform/toolkit/qelui/ui/NodeBuilder.h"
#include "platform/toolkit/qelui/ui/NodeManager.h"
#include "platform/toolkit/qelui/ui/Theme.h"
#include "platform/toolkit/qelui/utility/Desktop.h"

using namespace qelui;
using namespace qelui::controls;
using namespace qelui::dialogs;
using messagebox::Messagebox;
using sharedui::appearancecustomizer::UI_AppearanceCustomizer;

namespace {

UTF16String const kQuestion =
    u"The queue is running. Do you want to stop it? The output that is being encoded is lost.";

void ShowBoxes() {
    // The two boxes with a checkbox get a pointer to this variable, so it has to outlive both of
    // them.
    bool checked = true;
    messagebox::ShowStop(nullptr, u"File Import Error", u"The file is damaged.");
    Messagebox(nullptr, {.title = u"Reelwright",
                         .text = kQuestion,
                         .buttons = 0x850,
                         .defaultButton = messagebox::kYes,
                         .icon = messagebox::kCaution,
                         .checkboxText = u"Don't ask again",
                         .checkbox = &checked});
    Messagebox(nullptr, {.title = u"Reelwright",
                         .text = u"<b>Fish & Chips.epr</b> exists already.",
                         .ownButtons = {u"Replace", u"Skip", u"Rename"},
                         .icon = messagebox::kNote,
                         .checkboxText = u"Apply To All",
                         .checkbox = &checked});
    // Forty long paths without a space make a text that is too high for a box and has no place for
    // an ordinary line break.
    UTF16String list = u"These files exist already:\n";
    for (int i = 0; i < 40; ++i)
        list += u"\n/home/someone/Videos/Output/AnUnbrokenNameThatIsLongerThanTheBox_IsWide_0123456789_final.mov";
    Messagebox(nullptr, {.title = u"Reelwright", .text = list, .buttons = 0x801, .icon = messagebox::kCaution});
    Messagebox(nullptr, {.title = u"Reelwright", .text = u"Done.", .buttons = 0x1});
}

void ShowChoosers(UTF16String const& folder) {
    std::vector<FileDialogFilterInfo> const filters = {{u"Video Files (*.mov;*.mp4;)", u"MOV;mp4;"},
                                                       {u"All Files(*.*)", u"*"}};
    OS_FileOpenDialog open(nullptr, filters, 0, true);
    open.SetStartFolder(folder);
    open.SetTitle(u"Open");
    // The same dialog runs twice, first plain and then with the accessory view and the accept
    // function, which gives two pictures to compare.
    open.RunModal();
    std::string layout;
    ui::UI_NodeManager::Get()->GetResourceManager()->Load("ImportDialogAccessoryView", "xml", layout);
    Ptr<ui::UI_SubView> const view = dynamic_cast<ui::UI_SubView*>(ui::UI_NodeBuilder::Build(layout).get());
    // The layout must contain the three controls under these ids and types, since each is used
    // without a check.
    auto* const filter = view->GetTypedControlForID<UI_Popup>("UI_Popup_Filter");
    filter->AddItem(u"Video Files (*.mov;*.mp4;)");
    filter->SetValue(0);
    view->GetTypedControlForID<UI_Checkbox>("UI_Checkbox_Sequence")->SetText(u"Import as sequence");
    view->GetTypedControlForID<UI_StaticText>("UI_StaticText_Range")->SetValue(u"img[0001-0100].png");
    open.SetAccessoryView(view);
    // The extension comes with its dot, so ".txt" is what has to be compared.
    open.SetAcceptFunction([](File const& file) { return file.GetExtension() != u".txt"; });
    open.RunModal();
    OS_FileSaveDialog save(nullptr, {{u"Presets", u"epr"}});
    save.SetStartFile(folder + u"/My Preset.epr");
    save.RunModal();
    OS_FolderChooserDialog chooser(nullptr);
    chooser.SetTitle(u"Choose a Folder");
    chooser.SetStartFolder(folder);
    chooser.RunModal();
}

void ShowOthers() {
    UI_ProgressDialog progress(u"Clean Media Cache Database", u"Cleaning Media Cache Database...", nullptr);
    // 400 of 1000 shows the bar at 40 percent.
    progress.SetProgress(400, 1000);
    progress.SetExtraText(u"/home/someone/.cache/reelwright/thumbnails/0123456789/abcdefgh/a long way down/clip.png");
    progress.RunModal();

    UI_PagedDialog paged(u"Preferences", nullptr);
    unsigned id = 0;
    for (char16_t const* title :
         {u"General", u"Appearance", u"Audio Hardware", u"Media", u"Metadata", u"Sync Settings"}) {
        // The ids start at 1, as the number is raised before its use: "General" gets 1 and "Sync
        // Settings" 6.
        Ptr<UI_PageBase> const page = new UI_PageBase(++id, title);
        native::GetWidget(*page)->setMinimumSize(560, 560);
        Ptr<UI_AppearanceCustomizer> const highlights = new UI_AppearanceCustomizer;
        highlights->UI_SetLocalRectF({0, 0, 400, highlights->GetRecommendedHeight()});
        page->ChildPushBack(highlights);
        paged.AddPage(page);
    }
    paged.SetActivePage(2);
    paged.RunModalAndProcessResponse();
}

void ShowMenu(ui::UI_Node& window) {
    Ptr<utility::OS_Menu> const menu = utility::CreateOSMenu(), more = utility::CreateOSMenu();
    menu->AppendItem(u"Reset Status", 1);
    menu->AppendItem(u"Skip Selection", 2, false);
    menu->AppendSeparator();
    menu->AppendItem(u"Fish & Chips", 3, true, true);
    // Belongs to the item appended last, so it has to come before the next one is added.
    menu->GetItems().back().shortcut = u"Ctrl+D";
    more->AppendItem(u"One", 4);
    menu->AppendSubmenu(u"Presets", more);
    ui::UI_DoContextMenu(*menu, window, {20, 20});
}

}  // namespace

int main(int argc, char** argv) {
    if (argc < 2) return std::puts("dialog_gallery FOLDER [light] [scale]"), 1;
    // Qt reads this variable and the scale factor while the QApplication is constructed, so both
    // must be set before it.
    qputenv("QT_QPA_PLATFORM", "offscreen");
    // The scale is the third argument and can be given only together with the second; there, a
    // word other than "light" means dark.
    bool const light = argc > 2 && std::string(argv[2]) == "light";
    if (argc > 3) qputenv("QT_SCALE_FACTOR", argv[3]);
    QApplication application(argc, argv);
    // mkpath also succeeds when the folder exists already, so the gallery can be run again into
    // the same one.
    if (!QDir().mkpath(argv[1])) return std::perror(argv[1]), 1;
    ui::Theme::Get()->SetBrightness(light ? 0.5f : 0);
    QMainWindow main;
    Ptr<ui::OS_Window> const window = new ui::OS_Window;
    native::SetWidget(*window, &main);
    main.resize(600, 400);
    main.show();

    int number = 0;
    SetModalHook([&](ModalRun&) -> std::optional<int> {
        for (int i = 0; i < 20; ++i) QApplication::processEvents(QEventLoop::AllEvents, 20);  // file lists come late
        // A popup goes first, since an open menu lies above the dialog or window that it belongs
        // to.
        QWidget* const shown =
            QApplication::activePopupWidget() ? QApplication::activePopupWidget() : QApplication::activeModalWidget();
        // The number rises only when something is shown, so the names have no gaps: "dark-1.png",
        // "dark-2.png" and so on.
        if (shown)
            shown->grab().save(QStringLiteral("%1/%2-%3.png").arg(argv[1], light ? "light" : "dark").arg(++number));
        return 0;
    });
    ShowBoxes();
    ShowChoosers(native::FromQt(QDir(argv[1]).absolutePath()));
    ShowOthers();
    ShowMenu(*window);
}
