/*
 * Runs modal dialogs with a simulated user, and builds node trees from layout texts. RunModal
 * returns only when its dialog has closed, so each test hands over the user's part beforehand as a
 * function that is called while the dialog is open. The dialog tests then look at the response,
 * the modal window and the active window. The layout tests share one text, which is built
 * directly, damaged on purpose, or written to a folder and loaded as a dialog.
 */
#include <gtest/gtest.h>

#include <QApplication>
#include <QMainWindow>
#include <filesystem>
#include <stdexcept>

#include "platform/core/TestHelp.h"
#include "platform/core/qelcore/Threads.h"
#include "platform/toolkit/TestHelp.h"
#include "platform/toolkit/qelui/controls/Display.h"
#include "platform/toolkit/qelui/controls/ScrollView.h"
#include "platform/toolkit/qelui/controls/TextEdit.h"
#include "platform/toolkit/qelui/ui/NodeManager.h"
#include "tests/support/TestFolders.h"
#include "tests/toolkit/ShownWindow.h"

using namespace qelui;
using namespace qelui::controls;
using testhelp::Answers;
using testhelp::User;

namespace {

// The members are initialised before the constructor's body runs, although they are declared below
// it, so the body can already place them.
struct Question : ui::UI_Dialog {
    Question() : UI_Dialog(u"Question", nullptr) {
        UI_SetLocalRectF({0, 0, 300, 100});
        float x = 10;
        // The buttons begin at x = 10, 100 and 190, each 80 wide, and so fit beside each other in
        // the width of 300.
        for (auto const& button : {ok, cancel, other}) {
            button->UI_SetLocalRectF({x, 60, 80, 24});
            ChildPushBack(button);
            x += 90;
        }
        ChildPushBack(field);
        field->UI_SetLocalRectF({10, 10, 200, 24});
        SetOkButton(ok.get());
        SetCancelButton(cancel.get());
    }
    Ptr<UI_TextEdit> field = new UI_TextEdit;
    Ptr<UI_TextButton> ok = new UI_TextButton, cancel = new UI_TextButton, other = new UI_TextButton;
};

// Runs it; `act` is the user.
int RunWith(ui::UI_Dialog& dialog, std::function<void()> act) {
    // Has to exist before RunModal, which does not return while the dialog is open. `act`, or a
    // call that it posts, must therefore close the dialog.
    Answers answers;
    answers.Dialog([&](ui::UI_Dialog&) { act(); });
    return dialog.RunModal();
}

}  // namespace

// Who types "0" into a dialog means that, and not the "10" that it makes of an old "1".
TEST(Dialogs, TypingReplacesTheTextOfTheFirstField) {
    // Three kinds of field each hold 10 and get the key 5. The result must be "5"; with a mere
    // cursor in the field it would be "510" or "105".
    Ptr<UI_TextEdit> const text = new UI_TextEdit;
    text->SetValue(u"10");
    Ptr<UI_NumberEdit> const number = new UI_NumberEdit;
    number->SetValue(10);
    Ptr<UI_Popup> const popup = new UI_Popup;
    popup->SetPopupType(1);
    popup->SetValueString(u"10");
    struct {
        Ptr<UI_ControlView> field;
        std::function<UTF16String()> value;
    } const cases[] = {
        {text, [&] { return text->GetValue(); }},
        {number, [&] { return qelcore::utility::NumberToString(int(number->GetValue())); }},
        {popup, [&] { return popup->GetValueString(); }},
    };
    for (auto const& [field, value] : cases) {
        ui::UI_Dialog dialog(u"Question", nullptr);
        // The label comes first among the children, so the focus has to go to the first field that
        // takes text and not simply to the first child.
        Ptr<UI_StaticText> const label = new UI_StaticText;
        for (Ptr<UI_ControlView> const& node : {Ptr<UI_ControlView>(label), field}) {
            node->UI_SetLocalRectF({10, 10, 100, 24});
            dialog.ChildPushBack(node);
        }
        // The dialog closes without Return, so the typed number must count even though the entry
        // was never finished.
        RunWith(dialog, [&] { User::Press(Qt::Key_5), dialog.Close(0); });
        EXPECT_EQ(value(), u"5");
        // Takes the field out before the dialog is destroyed. `cases` still holds it.
        dialog.DeleteAllChildren();
    }
}

// One dialog runs once for each case, so a response must not carry over from the run before: the 0
// of Cancel has to replace the 1 of Enter. Only the program's own Close can give another number,
// here 7.
TEST(Dialogs, CloseByEveryWay) {
    Question dialog;
    struct {
        char const* how;
        std::function<void()> act;
        int response;
    } const cases[] = {
        {"OK", [&] { User::Click(*dialog.ok); }, 1},
        {"Enter in a field", [&] { User::Type(*dialog.field, u"x"), User::Press(Qt::Key_Return); }, 1},
        {"Cancel", [&] { User::Click(*dialog.cancel); }, 0},
        {"Escape", [&] { User::Press(Qt::Key_Escape); }, 0},
        {"the close box", [&] { native::GetWidget(dialog)->close(); }, 0},
        {"the program", [&] { dialog.Close(7); }, 7},
    };
    for (auto const& [how, act, response] : cases) {
        SCOPED_TRACE(how);
        EXPECT_EQ(RunWith(dialog, act), response);
        EXPECT_EQ(dialog.GetResponse(), response);
        EXPECT_FALSE(ui::UI_NodeManager::Get()->HasModalWindow());
    }
    dialog.Close(9);  // before it runs
    // Called without a simulated user, as the dialog is already closed and RunModal has to return
    // at once with the 9.
    EXPECT_EQ(dialog.RunModal(), 9);
}

// The handler runs before the dialog closes. An exception from it cancels the closing, so the
// first click leaves the dialog open and only the second one ends it with 1.
TEST(Dialogs, TheOkHandlerSeesTheDialogOpenAndKeepsItOpenWhenItThrows) {
    Question dialog;
    int calls = 0;
    dialog.ok->NotifyWhenChanged([&](ui::Message*) {
        EXPECT_EQ(ui::UI_NodeManager::Get()->GetModalWindow(), &dialog);
        if (++calls == 1) throw std::runtime_error("not saved");
    });
    // The exception is expected, so its report is dropped. The reporter is global and is reset at
    // the end of the test.
    qelcore::debug::SetErrorReport([](std::string const&) {});
    auto const clickTwice = [&] {
        User::Click(*dialog.ok);
        // Runs pending events, so that a closing that was only posted would show in the next
        // check.
        testhelp::RunEvents();
        EXPECT_TRUE(native::GetWidget(dialog)->isVisible());
        User::Click(*dialog.ok);
    };
    EXPECT_EQ(RunWith(dialog, clickTwice), 1);
    EXPECT_EQ(calls, 2);
    qelcore::debug::SetErrorReport({});
}

TEST(Dialogs, NestAndGoOnBehindEachOther) {
    QMainWindow main;
    // Makes the plain Qt window known to the toolkit as a node, so that a dialog without a given
    // parent can find it. It has to be active before the dialog opens.
    ui::OS_Window mainNode;
    native::SetWidget(mainNode, &main);
    main.show();
    main.activateWindow();
    testhelp::RunEvents();

    std::vector<std::string> log;
    Question outer;
    // The inner dialog opens from within a handler of the outer one, so two modal loops are
    // nested. It must become a child of the outer dialog, not of the main window.
    outer.other->NotifyWhenChanged([&](ui::Message*) {
        Question inner;
        EXPECT_EQ(native::GetWidget(inner)->parentWidget(), native::GetWidget(outer));
        RunWith(inner, [&] {
            // The posted call can only run if the inner dialog's loop handles such calls. Holding
            // `inner` by reference is fine here, since the dialog cannot end before this call
            // closes it.
            qelcore::threads::AsyncCallFromMainThread([&] {
                log.push_back("posted");
                inner.Close(5);
            });
        });
        log.push_back("inner " + std::to_string(inner.GetResponse()));
        // Once the inner dialog has ended, the outer one must be the modal window again.
        EXPECT_EQ(ui::UI_NodeManager::Get()->GetModalWindow(), &outer);
    });
    RunWith(outer, [&] {
        EXPECT_EQ(native::GetWidget(outer)->parentWidget(), &main);
        User::Click(*outer.other);
        testhelp::RunEvents();
        // The front window has to go back step by step: to the outer dialog here, and to the main
        // window after Escape.
        EXPECT_EQ(QApplication::activeWindow(), native::GetWidget(outer));
        User::Press(Qt::Key_Escape);
    });
    testhelp::RunEvents();
    EXPECT_EQ(QApplication::activeWindow(), &main);
    EXPECT_EQ(log, (std::vector<std::string>{"posted", "inner 5"}));
}

// The handler drops the test's only Ptr to the dialog and then still calls Close on it. Whatever
// runs the dialog must keep it alive until the handler and RunModal are done.
TEST(Dialogs, MayGoWhileTheirHandlersRun) {
    Ptr<Question> dialog = new Question;
    dialog->other->NotifyWhenChanged([&](ui::Message*) {
        Question* const still = dialog.get();
        dialog = nullptr;
        still->Close(3);
    });
    // A plain pointer, because `dialog` is null once the handler has run. It must not be used
    // after RunWith returns.
    Question* const run = dialog.get();
    EXPECT_EQ(RunWith(*run, [&] { User::Click(*run->other); }), 3);
    testhelp::RunEvents();
}

namespace {

// Wraps a piece of layout XML in a root of 320 by 240 with a title. `inside` is inserted as it is,
// so its special characters must already be escaped.
std::string Layout(std::string const& inside) {
    return R"(<ui version="4.0"><class>Test</class><widget class="QWidget" name="root">
        <property name="geometry"><rect><x>0</x><y>0</y><width>320</width><height>240</height></rect></property>
        <property name="windowTitle"><string>From the layout</string></property>)" +
           inside + "</widget></ui>";
}

// Holds known widgets, a kind that only the test's factory knows, and a label placed by
// coordinates within a parent drawn 280 wide.
std::string const kLayout = Layout(R"(
    <layout class="QVBoxLayout">
     <item><widget class="QComboBox" name="popup"><item><property name="text"><string>one</string></property></item>
       <item><property name="text"><string>two</string></property></item></widget></item>
     <item><widget class="QCheckBox" name="box"><property name="text"><string>A &amp; B</string></property>
       <property name="toolTip"><string>&lt;b&gt;tip</string></property>
       <property name="checked"><bool>true</bool></property></widget></item>
     <item><widget class="OwnKind" name="own"/></item>
     <item><widget class="UI_PictureButton" name="picture">
       <property name="imageBaseName" stdset="0"><string>Add_Sm</string></property></widget></item>
     <item><widget class="QWidget" name="free">
       <property name="minimumSize"><size><width>280</width><height>60</height></size></property>
       <widget class="QLabel" name="right"><property name="geometry"><rect><x>200</x><y>4</y><width>90</width>
         <height>20</height></rect></property><property name="text"><string>Text</string></property>
         <property name="layoutBinding" stdset="0"><number>5</number></property></widget></widget></item>
    </layout>)");

}  // namespace

TEST(Layouts, GiveEveryNodeItsState) {
    struct OwnKind : ui::UI_SubView {};
    std::vector<UTF16String> asked;
    auto const factory = [&](UTF16String const& kind) -> Ptr<ui::UI_Node> {
        asked.push_back(kind);
        // Null leaves the node to the builder. The factory is asked for all seven widgets, the
        // root included, and not just for unknown kinds.
        return kind == u"OwnKind" ? new OwnKind : nullptr;
    };
    Ptr<ui::UI_Node> const root = ui::UI_NodeBuilder::Build(kLayout, factory);
    ASSERT_TRUE(root);
    EXPECT_EQ(asked.size(), 7u);
    EXPECT_EQ(root->GetTypedControlForID<UI_Popup>("popup")->GetItems(), (std::vector<UTF16String>{u"one", u"two"}));
    EXPECT_EQ(root->GetTypedControlForID<UI_Popup>("popup")->GetValue(), 0);
    auto* const box = root->GetTypedControlForID<UI_Checkbox>("box");
    EXPECT_TRUE(box->IsChecked());
    EXPECT_EQ(box->GetText(), u"A & B");
    EXPECT_EQ(box->UI_GetToolTip(), u"<b>tip");
    EXPECT_EQ(root->GetTypedControlForID<UI_PictureButton>("picture")->GetImageBaseName(), "Add_Sm");
    EXPECT_TRUE(root->GetTypedControlForID<OwnKind>("own"));
    // An id whose node has another type throws just as an absent one does, so callers need not
    // check for null.
    EXPECT_THROW(root->GetTypedControlForID<UI_Popup>("box"), std::exception);
    EXPECT_THROW(root->GetTypedControlForID<UI_Popup>("absent"), std::exception);

    // Final before the window is shown, and followed from the size for which the file was drawn.
    auto* const free = root->GetTypedControlForID<ui::UI_SubView>("free");
    auto* const right = root->GetTypedControlForID<UI_StaticText>("right");
    float const width = free->UI_GetLocalRectF().width;
    // The root's 320 less a margin of 12 on both sides makes 296. That is 16 more than the 280 of
    // the drawing, so the label moves from x = 200 to 216.
    EXPECT_EQ(width, 320 - 2 * 12);
    EXPECT_EQ(right->UI_GetLocalRectF(true).x, 200 + width - 280);
    root->UI_SetLocalRectF({0, 0, 520, 240});
    // `width` is still the 296 from before the resize. The root has grown by 200, so the label
    // must be at 416, the same distance from the right edge as before.
    EXPECT_EQ(right->UI_GetLocalRectF(true).x, 400 + width - 280);
}

// Text that cannot be read as a layout gives null instead of an exception. This covers XML that
// breaks off as well as a complete document with a different root element.
TEST(Layouts, DamagedOnesGiveNothing) {
    for (std::string const text : {"", "no layout", "<ui version=\"4.0\"><widget", "<html/>"}) {
        EXPECT_FALSE(ui::UI_NodeBuilder::Build(text));
    }
    EXPECT_FALSE(ui::UI_NodeBuilder::Build(kLayout.substr(0, kLayout.size() / 2)));
    auto const broken = [](UTF16String const& kind) -> Ptr<ui::UI_Node> {
        if (kind == u"OwnKind") throw std::runtime_error("no such view");
        return nullptr;
    };
    // An exception from the factory is a different matter and passes through Build to the caller.
    EXPECT_THROW(ui::UI_NodeBuilder::Build(kLayout, broken), std::runtime_error);
}

TEST(Layouts, MakeDialogsOfTheirSize) {
    support::TempFolder const folder;
    std::filesystem::create_directory(folder / "layouts");
    // The name "Test" stands for layouts/Test.ui below the resource folder.
    support::WriteFile(folder / "layouts/Test.ui", kLayout);
    utility::ResourceManager const resources(Dir(qelcore::utility::UTF8to16(folder.Path())));
    ui::UI_ArchivedDialog dialog(&resources, "Test", u"", nullptr);
    EXPECT_EQ(dialog.GetTitle(), u"From the layout");
    EXPECT_EQ(dialog.UI_GetLocalRectF(), (RectF{0, 0, 320, 240}));
    EXPECT_TRUE(dialog.GetTypedControlForID<UI_Checkbox>("box")->IsChecked());

    qelcore::debug::SetErrorReport([](std::string const&) {});
    // The second name would lead back to the file that exists, but a name may not leave the
    // layouts folder. In both cases the constructor does not throw; the dialog is merely empty,
    // and only the search for a control fails.
    for (char const* name : {"Absent", "../layouts/Test"}) {
        ui::UI_ArchivedDialog empty(&resources, name, u"Title", nullptr);
        EXPECT_THROW(empty.GetTypedControlForID<UI_Checkbox>("box"), std::exception);
    }
    qelcore::debug::SetErrorReport({});
}
