/*
 * Builds a window with three tabs, a page of controls read from a UI file, a queue tree and a
 * preset tree, then either runs it or saves it as a picture. One Creator per tab type registers
 * itself, the App's layout asks for those types by name, and each new Panel is filled by its
 * Creator's function. A Panel keeps its ProductTree, so the View menu can reach the queue's rows
 * later. Both trees share the drag code, in which sDragged tells a move within one tree from a
 * copy into it. Creators have to exist before the App, and the platform variables have to be set
 * before QApplication.
 */
#include <QAbstractButton>
#include <QAction>
#include <QApplication>
#include <QCommandLineParser>
#include <QMainWindow>
#include <QMenu>
#include <QMenuBar>
#include <QPainter>
#include <fstream>
#include <iterator>

#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/native/Painting.h"
#include "platform/toolkit/native/Pictures.h"
#include "platform/toolkit/qelui/controls/ScrollView.h"
#include "platform/toolkit/qelui/controls/TextEdit.h"
#include "platform/toolkit/qelui/ui/NodeBuilder.h"
#include "platform/toolkit/qelui/ui/NodeManager.h"
#include "platform/workspace/qelworkspace/TabTypes.h"
#include "platform/workspace/ulk/App.h"
#include "svgrdx/SVGRDXHandler.h"
#include "tests/toolkit/ProductRows.h"

using namespace qelui;
using namespace productrows;
using namespace qelworkspace::workspace;

namespace {

char const kFile[] =
    R"(<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 16 16"><path class="i" d="M1,3h5l2,2h7v8H1Z"/></svg>)";
char const kGo[] =
    R"(<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 16 16"><path class="go" d="M4,2L14,8L4,14Z"/></svg>)";
char const kBad[] =
    R"(<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 16 16"><path class="bad" d="M8,1L15,14H1ZM7,5V10H9V5ZM7,11V13H9V11Z"/></svg>)";

// The returned function keeps only the pointer, so the SVG text must live as long as any button
// that uses it. The constants above do. A message of another type makes the reference cast throw
// std::bad_cast.
ui::MessageFunction Picture(char const* svg) {
    return [svg](ui::Message* message) {
        dynamic_cast<UI_PictureSupplyMessage&>(*message).SetImage(native::MakeThemeImage(svg));
    };
}

// Handed to the builder for the kinds named here. Any other kind gives null.
Ptr<UI_Node> MakeNode(UTF16String const& kind) {
    if (kind == u"UI_TextEditSearch") return new UI_SearchBox;
    if (kind == u"UI_HotTextButton") return new UI_HotTextButton;
    return nullptr;
}

// The IDs and control types used here must agree with gallery.ui, because each looked-up control
// is used at once.
Ptr<UI_Node> MakeControls() {
    std::ifstream file(GALLERY_FOLDER "/gallery.ui");
    // The empty braces are the end-of-stream iterator, so the whole file is read into the text
    // that the builder gets.
    Ptr<UI_Node> const root = ui::UI_NodeBuilder::Build({std::istreambuf_iterator<char>(file), {}}, MakeNode);
    root->GetTypedControlForID<UI_ProgressBar>("busy")->SetValueUnknown();
    root->GetTypedControlForID<UI_PictureButton>("picture")->SetImageSupplyFunction(Picture(kFile));
    root->GetTypedControlForID<UI_PictureButton>("pictureBorder")->SetImageSupplyFunction(Picture(kGo));
    root->GetTypedControlForID<UI_PictureButton>("pictureBorder")->SetDisplayBorderAlways(true);
    root->GetTypedControlForID<UI_PictureButton>("pictureDisabled")->SetImageSupplyFunction(Picture(kFile));
    root->GetTypedControlForID<UI_PicturePopup>("picturePopup")->SetImageSupplyFunction(Picture(kBad));
    root->GetTypedControlForID<UI_ListBox>("list")->SelectItem(2);
    root->GetTypedControlForID<UI_StaticText>("bold")->SetTextTruncation(kCutMiddle);
    root->GetTypedControlForID<UI_StaticText>("path")->SetTextTruncation(kCutPath);
    root->GetTypedControlForID<UI_OutlineBox>("box")->SetClipRectForHeaderView(
        root->GetTypedControlForID<UI_StaticText>("boxTitle"));

    auto* const scroll = root->GetTypedControlForID<UI_ScrollView>("scroll");
    // Lines are 18 high and 20 apart. The last one, i = 19, starts at 4 + 380 = 384 and ends at
    // 402, which fits the content height of 410 set below.
    for (int i = 0; i < 20; ++i) {
        Ptr<UI_StaticText> const line = new UI_StaticText;
        line->SetValue(u"A line in a scroll view");
        line->UI_SetLocalRectF({8, 4.f + 20 * float(i), 200, 18});
        scroll->GetContentView()->ChildPushBack(line);
    }
    scroll->SetContentRectF({0, 0, 220, 410});
    return root;
}

// The type under which row names travel in a drag. The sending callback and MakeDropped must use
// the same one.
UTF16String const kNames = u"Names of rows";
// The tree whose rows are being dragged, or null when no drag started here. It is set only around
// DoDragAndDrop, so a drop callback that runs meanwhile can compare it with its own tree.
UI_MultiColumnTree* sDragged = nullptr;

// Gives the text that stands for a row when it is dragged. A row that is neither a source nor a
// preset must be an OutputRow, otherwise the last cast throws.
UTF16String NameOf(UI_MultiColumnTreeRow& row) {
    if (auto* const source = dynamic_cast<SourceRow*>(&row)) return source->name->GetValue();
    if (auto* const preset = dynamic_cast<PresetRow*>(&row)) return preset->texts[0]->GetValue();
    return dynamic_cast<OutputRow&>(row).presetLink->GetText();
}

// Makes new rows from what was dropped, by way of the makeRow of the receiving tree. "A\nB\n"
// gives the rows A and B.
Rows MakeDropped(datatransfer::OS_ReceiveData const& data, Row (*makeRow)(UTF16String const& name)) {
    Rows rows;
    UTF16String names;
    data.GetAsString(kNames, names);
    // Each pass takes the text before the first line break and erases it together with the break.
    // Text after the last break makes no row, which is why the sender ends every name with one.
    for (size_t end; (end = names.find(u'\n')) != names.npos; names.erase(0, end + 1))
        rows.push_back(makeRow(names.substr(0, end)));
    std::vector<File> files;
    std::vector<Dir> folders;
    // A drag from one of the trees carries both names and a file. Reading the files only when
    // there were no names keeps gallery.ui from turning up as an extra row.
    if (rows.empty()) data.GetFiles(files, folders);
    for (File const& file : files) rows.push_back(makeRow(file.Name()));
    return rows;
}

// Rows can be moved in their tree and copied into the other one. Other programs get a file for them. Files that come in
// become rows.
void LetRowsBeDragged(UI_MultiColumnTree& tree, Row (*makeRow)(UTF16String const& name)) {
    tree.SetSelectedRowsBeingDraggedCallback([&tree] {
        datatransfer::OS_SendData data;
        UTF16String names;
        for (Row const& row : tree.GetSelectedRowsSortByRowIndex()) names += NameOf(*row) + u'\n';
        data.PutAsString(kNames, names);
        // The drop callback accepts a drag only if it has the files type, so this file is also
        // what lets rows be dropped on either tree.
        data.PutFiles({File(qelcore::utility::UTF8to16(GALLERY_FOLDER "/gallery.ui"))}, {});
        sDragged = &tree;
        data.DoDragAndDrop(datatransfer::kMove | datatransfer::kCopy);
        sDragged = nullptr;
    });
    tree.SetDropSupportCallback([&tree, makeRow](auto action, UI_MultiColumnTree::DropSupportData& drop) {
        tree.ShowDragFeedback(true);
        drop.accept = drop.data->HasType(datatransfer::kFilesType);
        drop.effect = sDragged == &tree ? datatransfer::kMove : datatransfer::kCopy;
        // Actions other than the drop itself end here, after the feedback, the acceptance and the
        // effect have been set.
        if (action != UI_MultiColumnTree::drop) return true;
        // Without a row under the pointer, the opened row at betweenIndex is used. If that is null
        // too, the rows go to the top level with no row before them.
        Row after = drop.row ? drop.row : tree.GetOpenedRow(unsigned(drop.betweenIndex));
        // A drop on an open row with children goes inside it, with no row before the first one. On
        // a closed or childless row it goes after that row, under the same parent.
        bool const isInside = after && after->IsOpen() && after->CountChildRows() > 0;
        Row const parent = isInside ? after : after ? after->GetParentRow() : nullptr;
        if (isInside) after = nullptr;
        // Within one tree the selected row objects themselves are inserted again, which moves
        // them. From elsewhere new rows are made.
        Rows const rows = sDragged == &tree ? tree.GetSelectedRowsSortByRowIndex() : MakeDropped(*drop.data, makeRow);
        for (Row const& row : rows) {
            // A row dropped on itself must not be inserted after itself, so it stays where it is.
            // Moving "after" along keeps the order: A and B dropped on a childless X give X, A, B.
            if (row != after) tree.InsertRow(row, parent, after);
            after = row;
        }
        tree.SelectRows(rows);
        return true;
    });
}

// 2,000 outputs with live controls, ten to a source.
ProductTree MakeQueue() {
    ProductTree queue = MakeQueueTree();
    Row source, last;
    // Each run of 11 is one source and ten outputs, so 2200 steps make 200 sources. For example, i
    // = 11 makes the source numbered 2, and i = 12 its first output.
    for (int i = 0; i < 2200; ++i) {
        bool const isSource = i % 11 == 0;
        if (isSource) {
            Row const next =
                new SourceRow(u"Summer in Gdańsk " + qelcore::utility::NumberToString(i / 11 + 1) + u".mov");
            queue.tree->InsertRow(next, nullptr, source);
            source = next;
            source->Open();
            // The next output starts a new list of children, so it must not be placed after an
            // output of the previous source.
            last = nullptr;
            continue;
        }
        Ptr<OutputRow> const output =
            new OutputRow(u"H.264", u"Match Source - High bitrate", u"/home/user/Videos/Summer in Gdańsk_1.mp4");
        output->statusIcon->SetImageSupplyFunction(Picture(i % 3 ? kGo : kBad));
        // Exactly one of the three is shown per output: the status view for remainders 1 and 2,
        // the progress for 3, and the state for 4 to 10.
        output->state->UI_Show(i % 11 > 3);
        output->statusView->UI_Show(i % 11 < 3);
        output->progress->UI_Show(i % 11 == 3);
        output->progress->SetProgress(unsigned(i), 40);
        if (i % 11 == 5) {
            for (Ptr<UI_Node> const& node :
                 {Ptr<UI_Node>(output->presetView), Ptr<UI_Node>(output->formatView), Ptr<UI_Node>(output->fileLink)})
                node->UI_SetDisabled(true);
        }
        queue.tree->InsertRow(output, source, last);
        last = output;
    }
    queue.tree->SelectRow(queue.tree->GetOpenedRow(2), true);
    // The dropped name takes the place that "Match Source - High bitrate" has in the rows above.
    // The other two texts are fixed.
    LetRowsBeDragged(*queue.tree,
                     [](UTF16String const& name) { return Row(new OutputRow(u"H.264", name, u"new.mp4")); });
    return queue;
}

ProductTree MakePresets() {
    ProductTree presets = MakePresetTree();
    Row group, last;
    // Every tenth row is a group, which gives 20 groups of nine presets. Only the first group, i =
    // 0, is opened.
    for (int i = 0; i < 200; ++i) {
        Ptr<PresetRow> const row = new PresetRow(PresetTexts(i), i % 10 == 0);
        row->icon->SetImageSupplyFunction(Picture(kFile));
        if (i % 10 == 0) {
            row->icon->UI_Show(false);
            presets.tree->InsertRow(row, nullptr, group);
            group = row;
            if (i < 10) group->Open();
            last = nullptr;
        } else {
            presets.tree->InsertRow(row, group, last);
            last = row;
        }
    }
    // Only the first text is filled, the same one that NameOf reads back when such a row is
    // dragged on. The row is made as a preset, not as a group.
    LetRowsBeDragged(*presets.tree, [](UTF16String const& name) {
        return Row(new PresetRow({name, {}, {}, {}, {}, {}}, false));
    });
    return presets;
}

struct Panel : TabPanel {
    using TabPanel::TabPanel;

    void Fill(Ptr<UI_Node> const& content) {
        content->UI_SetLocalRectF(UI_GetLocalRectF());
        content->UI_SetLayoutBinding(ui::kFollowBoth);
        ChildPushBack(content);
    }
    // Empty for the Controls tab. For the trees it keeps the ProductTree with the panel, where the
    // theme item of the menu looks for it.
    ProductTree tree{{}};
};

// Registers its own address with TabTypes and removes it at the end, so an instance must stay in
// place while tabs can be made.
struct Creator : TabCreator {
    Creator(std::string type, int id, void (*fill)(Panel&)) : type(std::move(type)), fill(fill) {
        // The parameter of the same name has already been moved from, so the member has to be
        // named through "this".
        TabTypes::Get().Add({this->type, this->type, id, this});
    }
    ~Creator() override { TabTypes::Get().Remove(this); }
    Ptr<TabPanel> CreateTabPanel(Workspace* workspace, WorkspaceFrameBase* frame) const override {
        Ptr<Panel> const panel = new Panel(workspace, frame, qelcore::utility::UTF8to16(type), type);
        fill(*panel);
        return panel;
    }
    std::string type;
    void (*fill)(Panel&);
};

Ptr<OS_Menu> MakeMenu() {
    Ptr<OS_Menu> const bar = utility::CreateOSMenu(), file = utility::CreateOSMenu(), edit = utility::CreateOSMenu();
    Ptr<OS_Menu> const recent = utility::CreateOSMenu();
    recent->AppendItem(u"Summer & Winter.mov", 10);
    file->AppendItem(u"Add Source...", 1);
    // Sets the shortcut of the item appended last, so it has to follow its AppendItem directly.
    file->GetItems().back().shortcut = u"Ctrl+I";
    file->AppendSubmenu(u"Recent Sources", recent);
    file->AppendItem(u"Stop Queue", 2, false);
    file->AppendSeparator();
    file->AppendItem(u"Start When Idle", 3, true, true);
    file->AppendItem(u"Quit", 4);
    file->GetItems().back().shortcut = u"Ctrl+Q";
    edit->AppendItem(u"Undo", 5);
    bar->AppendSubmenu(u"File", file);
    bar->AppendSubmenu(u"Edit", edit);
    Ptr<OS_Menu> const view = utility::CreateOSMenu();
    view->AppendItem(u"Other Theme", 6);
    // The chosen ID can be ignored because this menu has a single item. The brightness changes
    // before listeners are told, and the source rows get their colour afterwards, so it comes from
    // the new theme.
    view->SetChosenFunction([](int) {
        ui::Theme::Get()->SetBrightness(ui::Theme::Get()->IsDark() ? 0.5f : 0);
        ui::Theme::Get()->NotifyThemeChanged();
        auto* const queue =
            dynamic_cast<Panel*>(WorkspaceUtils::FindFirstTabOfType(ulk::app::App::GetApp()->GetWorkspace(), "Queue"));
        // Null if no Queue tab is found. The theme has changed by then, and only the row colours
        // are left out.
        if (!queue) return;
        for (Row const& source : queue->tree.tree->GetTopLevelRows())
            source->SetBackgroundColor(ui::GetColor(ui::kButtonColor));
    });
    bar->AppendSubmenu(u"View", view);
    return bar;
}

// Every control as if it had the pointer, a pressed button or the focus, which only one can have at a time.
void DrawState(QMainWindow& window, QPixmap& picture, QString const& state) {
    for (QWidget* const widget : window.findChildren<QWidget*>()) {
        // Hidden, disabled and unfocusable widgets keep the look they have in the first grab.
        if (!widget->isVisible() || !widget->isEnabled() || widget->focusPolicy() == Qt::NoFocus) continue;
        if (state == "focus") widget->setFocus(Qt::TabFocusReason);
        if (state == "hover") widget->setAttribute(Qt::WA_UnderMouse);
        if (auto* const button = qobject_cast<QAbstractButton*>(widget); button && state == "down")
            button->setDown(true);
        // Lets the new state take effect before the widget is grabbed. Its image is then painted
        // over the old one at its place in the window, so states that exclude each other end up
        // side by side.
        QApplication::processEvents();
        QPainter(&picture).drawPixmap(widget->mapTo(&window, QPoint()), widget->grab());
    }
}

void DrawMenu(QMainWindow& window, QPixmap& picture) {
    QAction* const first = window.menuBar()->actions().at(0);
    // QRect::bottomLeft is the last pixel row inside the rectangle, so one more pixel puts the
    // menu just below its title. The point is relative to the menu bar and is used as a window
    // position, which fits a bar in the top left corner.
    QPoint const place = window.menuBar()->actionGeometry(first).bottomLeft() + QPoint(0, 1);
    first->menu()->popup(window.mapToGlobal(place));
    QApplication::processEvents();
    // A popup is a window of its own and is missing from the grab of the main window, so it is
    // painted in.
    QPainter(&picture).drawPixmap(place, first->menu()->grab());
    first->menu()->close();
}

}  // namespace

int main(int argc, char** argv) {
    // QApplication reads these variables when it is constructed, so the arguments are searched by
    // hand before the parser can run. The loop stops one short because argv[i + 1] is the option's
    // value.
    for (int i = 1; i + 1 < argc; ++i) {
        if (std::string_view(argv[i]) == "--scale") qputenv("QT_SCALE_FACTOR", argv[i + 1]);
        if (std::string_view(argv[i]) == "--png") qputenv("QT_QPA_PLATFORM", "offscreen");
    }
    QApplication application(argc, argv);
    QCommandLineParser arguments;
    arguments.addHelpOption();
    arguments.addOptions({{"png", "Saves the window as a picture.", "file"},
                          {"theme", "dark or light", "theme", "dark"},
                          {"scale", "1 or 2", "scale", "1"},
                          {"state", "Shows all controls of the picture in a state: hover, down or focus.", "state"},
                          {"menu", "Opens the first menu in the picture."}});
    arguments.process(application);
    ui::Theme::Get()->SetBrightness(arguments.value("theme") == "light" ? 0.5f : 0);
    ui::UI_NodeManager::Get()->SetSVGHandler(svgrdx::RDXSVGHandler::Create(true));

    // The names must match those in the App's layout below. The creators are declared before the
    // App and so are destroyed after it.
    Creator const controls("Controls", 1, [](Panel& panel) { panel.Fill(MakeControls()); });
    Creator const queue("Queue", 2, [](Panel& panel) { panel.Fill((panel.tree = MakeQueue()).tree); });
    Creator const presets("Presets", 3, [](Panel& panel) { panel.Fill((panel.tree = MakePresets()).tree); });
    ulk::app::App app({{"Controls", PanelPlace::Left, "", 820},
                       {"Queue", PanelPlace::Right, "", 840},
                       {"Presets", PanelPlace::Below, "Queue", 300}});
    app.LoadSettings();
    app.SetMainMenu(MakeMenu());
    auto& window = static_cast<QMainWindow&>(*native::GetWidget(*app.GetWorkspace()->GetMainTopLevelWindow()));
    // The 820 and 840 of the left and right panels in the layout add up to this width.
    window.resize(1660, 760);
    app.GetWorkspace()->GetMainTopLevelWindow()->UI_Show(true);
    window.activateWindow();
    if (!arguments.isSet("png")) return QApplication::exec();
    // Several rounds, because handling events can post new ones, such as layout and paint
    // requests.
    for (int turn = 0; turn < 10; ++turn) QApplication::processEvents();
    QPixmap picture = window.grab();
    if (arguments.isSet("state")) DrawState(window, picture, arguments.value("state"));
    if (arguments.isSet("menu")) DrawMenu(window, picture);
    return picture.save(arguments.value("png")) ? 0 : 1;
}
