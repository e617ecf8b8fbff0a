/*
 * Runs dialogs for real: paged ones, ones built from layout files, progress dialogs and one that
 * checks its input before it closes. RunModal returns when the dialog has ended, so what the user
 * does is handed to a ModalDeeds first and runs while the dialog is open. Resources supplies the
 * layout from a temporary folder, and Silence takes the errors that a test provokes. Results are
 * read from the return value, from a log that the pages write, or from the controls.
 */
#include <gtest/gtest.h>

#include <QListWidget>
#include <QScreen>
#include <QScrollArea>
#include <QScrollBar>
#include <filesystem>
#include <stdexcept>

#include "platform/core/qelcore/Error.h"
#include "platform/toolkit/TestHelp.h"
#include "platform/toolkit/native/TestInput.h"
#include "platform/toolkit/qelui/controls/Buttons.h"
#include "platform/toolkit/qelui/controls/Choices.h"
#include "platform/toolkit/qelui/dialogs/PagedDialog.h"
#include "platform/toolkit/qelui/dialogs/ProgressDialog.h"
#include "platform/toolkit/qelvorlan/Vorlan.h"
#include "tests/support/TestFolders.h"
#include "tests/toolkit/ModalDeeds.h"
#include "tests/toolkit/ShownWindow.h"

using namespace qelui;
using namespace qelui::controls;
using namespace qelui::dialogs;
using testhelp::User;

namespace {

// Resources with one layout, "Question": a number and two buttons.
struct Resources : support::TempFolder, utility::ResourceManager {
    // TempFolder is the first base, so the folder exists when the ResourceManager is given its
    // path, and it outlives the manager. The layout is written after that.
    Resources() : ResourceManager(Dir(qelcore::utility::UTF8to16(Path()))) {
        std::filesystem::create_directory(*this / "layouts");
        support::WriteFile(*this / "layouts/Question.ui", R"(<ui version="4.0"><class>Question</class>
          <widget class="QWidget" name="root">
           <property name="geometry"><rect><x>0</x><y>0</y><width>300</width><height>120</height></rect></property>
           <property name="windowTitle"><string>A Question</string></property>
           <layout class="QVBoxLayout">
            <item><widget class="QDoubleSpinBox" name="rate"/></item>
            <item><widget class="QPushButton" name="cancel"/></item>
            <item><widget class="QPushButton" name="ok"/></item>
           </layout></widget></ui>)");
    }
};

struct Silence {
    Silence() {
        qelcore::debug::SetErrorReport([](std::string const&) {});
    }
    // Sets an empty function and not the previous one, so this cannot be nested with another error
    // report.
    ~Silence() { qelcore::debug::SetErrorReport({}); }
};

struct Page : UI_PageBase {
    Page(unsigned id, UTF16String const& title, std::string& log) : UI_PageBase(id, title), mLog(log) {}
    void CommitProps() override { Log("commit"); }
    void CancelProps() override { Log("cancel"); }
    void OnPageActivated() override { Log("on"); }
    void OnPageWillBeDeactivated() override { Log("off"); }
    void Log(char const* what) { mLog += qelcore::utility::UTF16to8(GetTitle()) + " " + what + ", "; }
    // Held by reference, so the string must be declared before the dialog that owns the page.
    std::string& mLog;
};
struct BadPage : Page {
    using Page::Page;
    // Throws before it logs, so a failed commit shows as a gap in the log.
    void CommitProps() override { throw std::runtime_error("no such device"); }
};

struct Preferences : UI_PagedDialog {
    explicit Preferences(std::string& log) : UI_PagedDialog(u"Preferences", nullptr) {
        AddPage(new Page(1, u"A", log));
        // Two pages share the id 5, and SetActivePage(5) has to open the first of them, B.
        AddPage(new BadPage(5, u"B", log));
        AddPage(new Page(5, u"C", log));
    }
};

void ClickTitle(QWidget& window, int row, Qt::KeyboardModifiers keys = {}) {
    auto& list = *window.findChild<QListWidget*>();
    // Item views take the mouse on their viewport, and visualItemRect is in its coordinates. The
    // row counts from 0 and must exist.
    native::testinput::Click(*list.viewport(), list.visualItemRect(list.item(row)).center(), Qt::LeftButton, keys);
}

}  // namespace

TEST(PagedDialogs, CommitOrCancelEveryPage) {
    Silence const silence;
    struct {
        char const* name;
        unsigned firstPage;
        ModalDeeds::Deed deed;
        // With OK the exception from B neither keeps C from its commit nor changes the result of
        // 1. With a cancel all three pages are told, whether they were opened or not.
        char const* log;
    } const cases[] = {
        {"OK", 1, [](QWidget&) { User::Press(Qt::Key_Return); }, "A on, A commit, C commit, "},
        {"Escape", 5, [](QWidget&) { User::Press(Qt::Key_Escape); }, "B on, A cancel, B cancel, C cancel, "},
        {"to another page and closed", 77, [](QWidget& window) { ClickTitle(window, 2), window.close(); },
         "A on, A off, C on, A cancel, B cancel, C cancel, "},
        {"one title stays selected", 1,
         [](QWidget& window) { ClickTitle(window, 0, Qt::ControlModifier), User::Press(Qt::Key_Escape); },
         "A on, A cancel, B cancel, C cancel, "},
    };
    // No page has the id 77, so the first page opens. A click with Ctrl would take the selection
    // away in a plain Qt list; that the log shows no "A off" proves that the title stays selected.
    for (auto const& [name, firstPage, deed, expected] : cases) {
        SCOPED_TRACE(name);
        std::string log;
        Ptr<Preferences> const dialog = new Preferences(log);
        // Chosen before the dialog runs, so the log starts with this page, and A is not switched
        // on first.
        dialog->SetActivePage(firstPage);
        ModalDeeds const user({deed});
        // The std::string makes this a comparison of the texts; two char pointers would be
        // compared by address.
        EXPECT_EQ(dialog->RunModalAndProcessResponse(), name == std::string("OK") ? 1 : 0);
        EXPECT_EQ(log, expected);
    }
}

TEST(PagedDialogs, ShowPagesFromLayouts) {
    Resources const resources;
    Ptr<UI_ArchivedPageBase> const page = new UI_ArchivedPageBase(&resources, "Question", 1, u"Question");
    // A name that is absent gives null, but a control of another type throws.
    EXPECT_TRUE(page->FindControl<UI_NumberEdit>("rate"));
    EXPECT_FALSE(page->FindControl<UI_NumberEdit>("absent"));
    EXPECT_THROW(page->FindControl<UI_Popup>("rate"), std::exception);
    Ptr<UI_PagedDialog> const dialog = new UI_PagedDialog(u"Preferences", nullptr);
    dialog->AddPage(page);
    dialog->AddPage(new UI_PageBase(2, u"Empty"));
    ModalDeeds const user({[&](QWidget& window) {
        User::Type(*page->FindControl<UI_NumberEdit>("rate"), u"25");
        EXPECT_EQ(page->FindControl<UI_NumberEdit>("rate")->UI_GetRootNode(), dialog.get());
        // Taken before the change of page, as the window must not shrink to fit the empty one.
        QSize const size = window.size();
        ClickTitle(window, 1);
        EXPECT_FALSE(native::GetWidget(*page)->isVisible());
        EXPECT_EQ(window.size(), size);
        User::Press(Qt::Key_Return);
    }});
    EXPECT_EQ(dialog->RunModalAndProcessResponse(), 1);
    // The test still holds the page, so its controls and their values can be read after the dialog
    // has closed.
    EXPECT_EQ(page->FindControl<UI_NumberEdit>("rate")->GetValue(), 25);

    Silence const silence;
    // A layout that cannot be found gives a page without controls and no exception.
    Ptr<UI_ArchivedPageBase> const missing = new UI_ArchivedPageBase(&resources, "Absent", 1, u"Absent");
    EXPECT_FALSE(missing->FindControl<UI_NumberEdit>("rate"));
}

// On a small screen, and on a large one with large letters.
TEST(Dialogs, LargerThanTheScreenKeepTheirButtonsInSight) {
    Resources const resources;
    auto const check = [](QWidget& window, std::vector<ui::UI_Node*> const& buttons) {
        QRect const screen = window.screen()->availableGeometry();
        EXPECT_LE(window.height(), screen.height());
        EXPECT_LE(window.width(), screen.width());
        for (ui::UI_Node* const node : buttons) {
            QWidget& button = *native::GetWidget(*node);
            // The visible region leaves out what parents cut off, so equality means that the
            // button is in sight as a whole. The check after it compares with the window, in the
            // window's coordinates.
            EXPECT_EQ(button.visibleRegion().boundingRect(), button.rect());
            EXPECT_TRUE(window.rect().contains(QRect(button.mapTo(&window, QPoint()), button.size())));
        }
        // Ends the dialog; without it RunModal would go on waiting.
        User::Press(Qt::Key_Escape);
    };
    struct Large : UI_PageBase {
        Large(unsigned id, UTF16String const& title) : UI_PageBase(id, title) {
            // A minimum size cannot be squeezed by a layout, so the dialog has to scroll this
            // page.
            native::GetWidget(*this)->setMinimumSize(3000, 3000);
        }
    };
    std::string log;
    Ptr<Preferences> const paged = new Preferences(log);
    paged->AddPage(new Large(9, u"Large"));
    paged->SetActivePage(9);
    Ptr<ui::UI_ArchivedDialog> const rows = new ui::UI_ArchivedDialog(&resources, "Question", u"", nullptr);
    auto* const rate = rows->GetTypedControlForID<UI_NumberEdit>("rate");
    native::GetWidget(*rate)->setMinimumHeight(3000);
    // Asked for before the dialog is shown; the second deed checks that the focus is still there.
    rows->GetNodeForID("cancel")->UI_GainKeyboardFocus();
    // This relies on the order in which the paged dialog adds its children: a change there must be
    // followed here.
    std::vector<ui::UI_Node*> const okAndCancel{paged->GetChild(1), paged->GetChild(2)};
    ModalDeeds const user({[&](QWidget& window) {
                               auto* const scrolled = window.findChild<QScrollArea*>()->verticalScrollBar();
                               // Scrolled to the end first, so the change to the small page A has
                               // to take the range back to 0.
                               scrolled->setValue(scrolled->maximum());
                               ClickTitle(window, 0);
                               testhelp::RunEvents();
                               EXPECT_EQ(scrolled->maximum(), 0) << "a page that fits scrolls nowhere";
                               check(window, okAndCancel);
                           },
                           [&](QWidget& window) {
                               EXPECT_TRUE(native::GetWidget(*rows->GetNodeForID("cancel"))->hasFocus());
                               // What the user does with a control goes on as before.
                               rate->UI_GainKeyboardFocus();
                               User::Type(*rate, u"25");
                               // The field has the focus when it is disabled, and the button must
                               // stay in sight all the same.
                               rate->UI_SetDisabled(true);
                               check(window, {rows->GetNodeForID("ok").get()});
                           }});
    paged->RunModalAndProcessResponse();
    rows->RunModal();
    EXPECT_EQ(rate->GetValue(), 25);
}

TEST(ProgressDialogs, EndByTheUserOrTheWork) {
    // One object serves both runs, so the 0 of the first must not stick to the second.
    UI_ProgressDialog dialog(u"Title", u"Loading", nullptr);
    {
        ModalDeeds const user({[&](QWidget& window) {
            dialog.SetProgress(456, 1000);
            dialog.SetExtraText(u"<b>clip</b>");
            // Return must not end a progress dialog, but Escape does, with the result 0.
            User::Press(Qt::Key_Return);
            testhelp::RunEvents();
            EXPECT_TRUE(window.isVisible());
            User::Press(Qt::Key_Escape);
        }});
        EXPECT_EQ(dialog.RunModal(), 0);
    }
    ModalDeeds const work({[&](QWidget&) {
        // The response set here is what RunModal returns once the posted close has taken effect.
        dialog.SetResponse(1);
        dialog.PostClose();
    }});
    EXPECT_EQ(dialog.RunModal(), 1);
}

TEST(LayoutDialogs, CheckBeforeTheyClose) {
    struct RateDialog : qelvorlan::UI_Vorlan {
        using UI_Vorlan::UI_Vorlan;
        void Initialize() override {
            EXPECT_EQ(GetView()->GetTitle(), u"A Question");
            EXPECT_FALSE(GetUINodePtr<UI_TextButton>("absent"));
            EXPECT_THROW(GetUINodePtr<UI_TextButton>("rate"), std::exception);
            auto* const ok = GetUINodePtr<UI_TextButton>("ok");
            GetView()->SetOkButton(ok, false);
            // Closing is left to this handler. The first Return finds 0 in the field, so rate
            // becomes 0 and the dialog stays open; after 24 has been typed, Close(1) ends it and
            // RunModal returns 1.
            ok->NotifyWhenChanged([this](ui::Message*) {
                rate = GetUINodePtr<UI_NumberEdit>("rate")->GetValue();
                if (rate > 0) GetView()->Close(1);
            });
        }
        using UI_Vorlan::GetUINodePtr;
        using UI_Vorlan::GetView;
        // Starts at a value the field does not give here, so the 0 seen after the first Return
        // proves that the handler ran.
        double rate = -1;
    };
    Resources const resources;
    RateDialog dialog("Question", &resources, nullptr);
    ModalDeeds const user({[&](QWidget& window) {
        User::Press(Qt::Key_Return);
        testhelp::RunEvents();
        EXPECT_TRUE(window.isVisible());
        EXPECT_EQ(dialog.rate, 0);
        User::Type(*dialog.GetUINodePtr<UI_NumberEdit>("rate"), u"24");
        User::Press(Qt::Key_Return);
    }});
    EXPECT_EQ(dialog.RunModal(), 1);
    EXPECT_EQ(dialog.rate, 24);
    // The view is gone after the run, so results must be copied into members before the dialog
    // closes, as rate is.
    EXPECT_FALSE(dialog.GetView());

    Silence const silence;
    // Without its layout the dialog returns 0 at once, the same as when the user cancels, and no
    // deed is needed to close it.
    EXPECT_EQ(RateDialog("Absent", &resources, nullptr).RunModal(), 0);
}
