/*
 * Drives the toolkit's controls as a user would, with simulated clicks, keys and typing, and
 * checks the value a control ends with as well as the callbacks it ran. Apart from the test of
 * path cutting, each test puts its controls into a ShownWindow, and many collect what callbacks
 * tell in a local list, string or counter to compare it at the end. A table of cases covers what
 * many controls share, and the other tests take up one control or rule each. Key presses name no
 * target, so the right control needs the keyboard focus first. The default locale, the clipboard
 * and the node manager's settings outlive a single test.
 */
#include <gtest/gtest.h>

#include <QAbstractItemView>
#include <QApplication>
#include <QClipboard>
#include <QComboBox>
#include <QFontMetricsF>
#include <QLocale>
#include <chrono>
#include <vector>

#include "platform/toolkit/TestHelp.h"
#include "platform/toolkit/native/TextStyle.h"
#include "platform/toolkit/qelui/controls/Choices.h"
#include "platform/toolkit/qelui/controls/Display.h"
#include "platform/toolkit/qelui/controls/TextEdit.h"
#include "platform/toolkit/qelui/ui/NodeManager.h"
#include "tests/toolkit/ShownWindow.h"

using namespace qelui;
using namespace qelui::controls;
using testhelp::Answers;
using testhelp::User;

namespace {

// Serves any control that has AddItem. The entries get the indices 0 to 2, so tests that expect
// value 1 mean "two".
template <class T> Ptr<T> WithItems() {
    Ptr<T> const control = new T;
    for (char16_t const* item : {u"one", u"two", u"three"}) control->AddItem(item);
    return control;
}

// The list box is filled through AppendItem and not AddItem, so WithItems cannot make it.
Ptr<UI_ListBox> MakeList() {
    Ptr<UI_ListBox> const list = new UI_ListBox;
    for (char16_t const* item : {u"one", u"two", u"three"}) list->AppendItem(item);
    return list;
}

// One control with three ways to change it. The actions are plain function pointers because the
// test compares them to learn which one is the setter; lambdas in the table must therefore capture
// nothing.
struct Case {
    char const* name;
    Ptr<UI_ControlView> (*make)();
    void (*byMouse)(UI_ControlView&);
    void (*byKeyboard)(UI_ControlView&);
    void (*bySetter)(UI_ControlView&);
    double (*value)(UI_ControlView&);  // null for plain buttons
    double expected;                   // after mouse, after keyboard and after the setter
};

// The cast is unchecked, so a row of the table must name the same class here as in its `make`.
template <class T> double ValueOf(UI_ControlView& control) { return double(static_cast<T&>(control).GetValue()); }
template <class T> void SetOne(UI_ControlView& control) { static_cast<T&>(control).SetValue(1); }
template <class T> Ptr<UI_ControlView> New() { return new T; }
void Click(UI_ControlView& control) { User::Click(control); }
// The argument is ignored: the key goes to whatever has the keyboard focus, which the test gives
// to the control before it calls this.
void Space(UI_ControlView&) { User::Press(Qt::Key_Space); }
void Enter(UI_ControlView&) { User::Press(Qt::Key_Return); }
// Only for rows whose control derives from UI_Button, as the cast is unchecked. Buttons have no
// value to set, so a new text stands in for the change made by the program.
void SetAnyText(UI_ControlView& control) { static_cast<UI_Button&>(control).SetText(u"text"); }
void PickTwo(UI_ControlView&) {
    User::Press(Qt::Key_Down);
    User::Press(Qt::Key_Return);
}

// Each row starts from a new control, and one action by mouse, by keyboard or by setter must bring
// it to `expected`. Where the value function is null, the last number is not read.
Case const kCases[] = {
    {"text button", New<UI_TextButton>, Click, Space, SetAnyText, nullptr, 0},
    {"picture button", New<UI_PictureButton>, Click, Space, SetAnyText, nullptr, 0},
    {"link", New<UI_HotTextButton>, Click, Enter, SetAnyText, nullptr, 0},
    {"check box", New<UI_Checkbox>, Click, Space, SetOne<UI_Checkbox>, ValueOf<UI_Checkbox>, 1},
    {"radio button", New<UI_RadioButton>, Click, Space, SetOne<UI_RadioButton>, ValueOf<UI_RadioButton>, 1},
    {"triangle", New<UI_DisclosureTriangleButton>, Click, Space, SetOne<UI_DisclosureTriangleButton>,
     ValueOf<UI_DisclosureTriangleButton>, 1},
    {"popup", [] { return Ptr<UI_ControlView>(WithItems<UI_Popup>()); },
     [](UI_ControlView& control) { User::Pick(static_cast<UI_Popup&>(control), 1); },
     [](UI_ControlView& control) {
         // From entry 0 a single Down arrives at entry 1, the expected value. This setter must
         // stay silent too, or the test would count two messages instead of one.
         static_cast<UI_Popup&>(control).SetValue(0);
         User::Press(Qt::Key_Down);
     },
     SetOne<UI_Popup>, ValueOf<UI_Popup>, 1},
    {"slider", New<UI_Slider>, [](UI_ControlView& control) { User::Slide(static_cast<UI_Slider&>(control), 1); },
     [](UI_ControlView&) { User::Press(Qt::Key_Right); }, SetOne<UI_Slider>, ValueOf<UI_Slider>, 1},
    {"number", New<UI_NumberEdit>,
     [](UI_ControlView& control) {
         // Typing alone does not run the NotifyWhenChanged callback of a number field; Return
         // finishes the entry and does.
         User::Type(control, u"1");
         User::Press(Qt::Key_Return);
     },
     [](UI_ControlView&) { User::Press(Qt::Key_Up); }, SetOne<UI_NumberEdit>, ValueOf<UI_NumberEdit>, 1},
    {"number like a link", New<UI_HotTextNumber>,
     [](UI_ControlView& control) {
         User::Type(control, u"1");
         User::Press(Qt::Key_Return);
     },
     [](UI_ControlView&) { User::Press(Qt::Key_Up); }, SetOne<UI_HotTextNumber>, ValueOf<UI_HotTextNumber>, 1},
};

}  // namespace

// Users' changes are told exactly once and changes by the program not at all, while the value must
// be right in both cases.
TEST(Controls, TellTheUsersChangesAndNoSetters) {
    for (Case const& test : kCases) {
        SCOPED_TRACE(test.name);
        for (auto const act : {test.byMouse, test.byKeyboard, test.bySetter}) {
            // A new window and control for every action, so that no value or focus is left over
            // from the one before: a check box already at 1 would go back to 0 on the next click.
            ShownWindow window;
            Ptr<UI_ControlView> const control = window.Add(test.make());
            std::vector<ui::UI_Node*> senders;
            control->NotifyWhenChanged([&](ui::Message* message) { senders.push_back(message->GetControl()); });
            control->UI_GainKeyboardFocus();
            act(*control);
            // This compares function pointers, so a row must not use one function both as its
            // setter and as a user's action.
            bool const byUser = act != test.bySetter;
            // The vector holds one copy of the control's pointer, or none. That checks the number
            // of messages and also that the sender is the control itself and not some node inside
            // it.
            EXPECT_EQ(senders, std::vector<ui::UI_Node*>(byUser ? 1 : 0, control.get()));
            if (test.value) EXPECT_EQ(test.value(*control), test.expected);
        }
    }
}

TEST(Controls, TheProgramDecidesWhatKeysDoOnAPictureButton) {
    auto& settings = ui::UI_NodeManager::Get()->GetCustomSettings();
    for (bool const on : {true, false}) {
        // Both settings change together. The last round leaves them off for whatever runs later in
        // the same process.
        settings.loseFocusFromButtonOnEscape = settings.pressPictureButtonOnReturn = on;
        ShownWindow window;
        auto const button = window.Add<UI_PictureButton>();
        int pressed = 0;
        button->NotifyWhenChanged([&](auto*) { ++pressed; });
        button->UI_GainKeyboardFocus();
        User::Press(Qt::Key_Return);
        EXPECT_EQ(pressed, on ? 1 : 0);
        User::Press(Qt::Key_Escape);
        // With the setting on, Escape takes the focus away from the button; with it off, the
        // button keeps it.
        EXPECT_EQ(button->UI_HasKeyboardFocus(), !on);
    }
}

// Folders are dropped from the front so that the last part stays whole as long as it fits. A last
// part that is too long by itself is cut in its middle, as in "0000…0000". For a path that ends in
// a slash, the last folder counts as that part.
TEST(Controls, APathIsCutSoThatItsFileCanBeRead) {
    QFont const font = native::TextFont(native::kRegular);
    struct {
        char const *path, *room, *shown;  // room for this text
    } const cases[] = {
        {"/home/m/Music/03 Song_1.mp3", "/home/m/Music/03 Song_1.mp3", "/home/m/Music/03 Song_1.mp3"},
        {"/home/m/Music/03 Song_1.mp3", "…/Music/03 Song_1.mp3", "…/Music/03 Song_1.mp3"},
        {"/home/m/Music/03 Song_1.mp3", "…03 Song_1.mp3", "…03 Song_1.mp3"},
        {"/home/m/Music/0000000000000000", "0000…0000", "0000…0000"},
        {"/home/m/Music/", "…/Music/", "…/Music/"},
        {"0000000000000000", "0000…0000", "0000…0000"},
    };
    // The available width is measured from `room` in the same font, so the cases hold whatever
    // font is installed. The extra 1 leaves a margin for rounding when the text fits exactly.
    for (auto const& [path, room, shown] : cases)
        EXPECT_EQ(native::CutText(path, font, QFontMetricsF(font).horizontalAdvance(room) + 1, kCutPath), shown);
}

// The width follows the present value and not the limits. If room were kept for the largest
// number, 5 and 3600 would give the same width and the last check would fail.
TEST(Controls, ANumberLikeALinkIsAsWideAsItsText) {
    ShownWindow window;
    auto const number = window.Add<UI_HotTextNumber>();
    number->SetLimits(1, 3600);
    auto const width = [&] { return native::GetWidget(*number)->sizeHint().width(); };
    number->SetValue(5);
    int const narrow = width();
    number->SetValue(3600);
    EXPECT_GT(width(), narrow);
}

// The group is the parent node: `a` and `b` are children of the window, while `other` lies in a
// subview. Clicking `b` must therefore clear `a` and leave `other` checked.
TEST(Controls, RadioButtonsClearTheOthersOfTheirParent) {
    ShownWindow window;
    auto const a = window.Add<UI_RadioButton>(), b = window.Add<UI_RadioButton>();
    Ptr<ui::UI_SubView> const group = window.Add<ui::UI_SubView>();
    Ptr<UI_RadioButton> const other = new UI_RadioButton;
    // This button is added to the subview directly, so the test itself gives it a rectangle for
    // the click to hit.
    other->UI_SetLocalRectF({0, 0, 100, 20});
    group->ChildPushBack(other);
    User::Click(*other);
    User::Click(*a);
    User::Click(*b);
    EXPECT_FALSE(a->IsChecked());
    EXPECT_TRUE(b->IsChecked());
    EXPECT_TRUE(other->IsChecked());
    // The program may clear all of them, and then any can be chosen again.
    b->SetChecked(false);
    // Lets pending events run first, so that a button checked again a moment later would be
    // noticed.
    testhelp::RunEvents();
    EXPECT_FALSE(a->IsChecked() || b->IsChecked());
    // `b` was also the last one chosen before the clearing, and a click on it must still count as
    // a new choice.
    User::Click(*b);
    EXPECT_TRUE(b->IsChecked());
}

// The entries include an empty one as divider, a text twice, and characters that could be taken
// for a shortcut or for markup. All of them keep their index, and picking the entry that is
// already chosen is told again, hence 2, 2, 0.
TEST(Controls, PopupsKeepDividersAndTellEveryPick) {
    ShownWindow window;
    auto const popup = window.Add<UI_Popup>();
    for (char16_t const* item : {u"A & B", u"", u"<b>x</b>", u"A & B"}) popup->AddItem(item);
    popup->SetValue(3);
    std::vector<int> told;
    popup->NotifyWhenChanged([&](ui::Message*) { told.push_back(popup->GetValue()); });
    User::Pick(*popup, 2);
    User::Pick(*popup, 2);
    User::Pick(*popup, 0);
    EXPECT_EQ(told, (std::vector{2, 2, 0}));
    // Without the divider "<b>x</b>" moves from index 2 to 1, which is where the search by text
    // has to find it.
    popup->DeleteItem(1);
    popup->SetValueString(u"<b>x</b>");
    EXPECT_EQ(popup->GetValue(), 1);
    // Three entries are left, so 9 is out of range and means no choice: the value becomes -1 and
    // the text empty.
    popup->SetValue(9);
    EXPECT_EQ(popup->GetValue(), -1);
    EXPECT_EQ(popup->GetValueString(), u"");
    // Still the three picks: neither the deletion nor the setters have told anything.
    EXPECT_EQ(told.size(), 3u);
}

TEST(Controls, ListsOfPopupsShowWholeEntriesAndStayOnTheScreen) {
    ShownWindow window;
    Ptr<UI_Popup> const popup = window.Add(WithItems<UI_Popup>());
    popup->AddItem(u"Match Source - High bitrate");
    // Only 19 wide, much less than the longest entry needs, so the open list has to be wider than
    // the popup itself.
    popup->UI_SetLocalRectF({5, 3, 19, 16});
    auto* const box = static_cast<QComboBox*>(native::GetWidget(*popup));
    box->showPopup();
    // The width is read while the list is open. The viewport is compared because it is the part
    // that shows entries, without frame or scroll bar.
    EXPECT_GE(box->view()->viewport()->width(), box->view()->sizeHintForColumn(0));
    box->hidePopup();
    // such as a list of file types with all their endings
    popup->AddItem(UTF16String(500, u'm'));
    popup->UI_SetLocalRectF({5, 3, 500, 24});
    box->showPopup();
    // The list does not grow to fit an entry of 500 letters but takes the popup's own width of
    // 500.
    EXPECT_EQ(box->view()->window()->width(), 500);
    box->hidePopup();
}

TEST(Controls, EditablePopupsTakeAnyText) {
    ShownWindow window;
    Ptr<UI_Popup> const popup = window.Add(WithItems<UI_Popup>());
    // Type 1 makes the popup editable. A text that matches no entry is kept and gives the value
    // -1, while typing "two" selects entry 1.
    popup->SetPopupType(1);
    User::Type(*popup, u"00:05");
    EXPECT_EQ(popup->GetValueString(), u"00:05");
    EXPECT_EQ(popup->GetValue(), -1);
    User::Type(*popup, u"two");
    EXPECT_EQ(popup->GetValue(), 1);
    popup->SetValueString(u"other");
    EXPECT_EQ(popup->GetValueString(), u"other");
    int told = 0;
    // Registered only after the typing and the setter, so the count covers the pick alone.
    popup->NotifyWhenChanged([&](ui::Message*) { ++told; });
    User::Pick(*popup, 2);
    EXPECT_EQ(popup->GetValueString(), u"three");
    EXPECT_EQ(told, 1);
}

// Unlike the setters of the other controls, SelectItem is told, but only when it changes
// something: the second call for item 1 adds nothing. Down then moves to {2}, and Ctrl+Space takes
// that item out and leaves the empty set.
TEST(Controls, ListsTellEveryRealSelection) {
    ShownWindow window;
    Ptr<UI_ListBox> const list = window.Add(MakeList(), 100);
    std::vector<std::set<int>> told;
    list->SetItemSelectedCallback([&] { told.push_back(list->GetSelectedItems()); });
    list->SelectItem(1);
    list->SelectItem(1);
    list->UI_GainKeyboardFocus();
    User::Press(Qt::Key_Down);
    User::Press(Qt::Key_Space, ui::kCtrlKey);
    EXPECT_EQ(told, (std::vector<std::set<int>>{{1}, {2}, {}}));
}

// As when the films of a large archive are missing.
TEST(Controls, ListsTakeVeryManyItemsAtOnce) {
    using Clock = std::chrono::steady_clock;
    ShownWindow window;
    Ptr<UI_ListBox> const list = window.Add(MakeList(), 100);
    // With an item selected beforehand, the list has a selection to keep through all the
    // additions.
    list->SelectItem(1);
    auto const begin = Clock::now();
    for (int i = 0; i < 60'000; ++i) list->AppendItem(u"film.mov");
    // Part of the measured time, so that work which the list puts off until a selection is counted
    // as well.
    list->SelectItem(50'000);
    EXPECT_LT(Clock::now() - begin, std::chrono::seconds(10)) << "it has taken most of a minute";
    list->UI_GainKeyboardFocus();
    User::Press(Qt::Key_Up);
    // Up from 50,000 gives 49,999, which shows that the list still works with the keyboard at that
    // length.
    EXPECT_EQ(list->GetSelectedItems(), std::set<int>{49'999});
}

// The limits 1 to 10 bind the arrow keys but not typed text. Typing 25 is told letter by letter as
// 2 and 25 through the interactive callback, and once more as 25 when Return ends the entry.
TEST(Controls, NumbersOutsideTheLimitsCanBeTypedButNotSteppedTo) {
    ShownWindow window;
    auto const number = window.Add<UI_NumberEdit>();
    number->SetLimits(1, 10);
    number->SetDecimals(1);
    std::vector<double> whileTyping, done;
    number->NotifyWhenChangedInteractively([&](ui::Message*) { whileTyping.push_back(number->GetValue()); });
    number->NotifyWhenChanged([&](ui::Message*) { done.push_back(number->GetValue()); });
    User::Type(*number, u"25");
    EXPECT_EQ(whileTyping, (std::vector{2.0, 25.0}));
    EXPECT_TRUE(done.empty());
    User::Press(Qt::Key_Return);
    // 25 is already above the upper limit, so Up changes nothing and is not told.
    User::Press(Qt::Key_Up);
    EXPECT_EQ(number->GetValue(), 25);
    // Down brings the number back to the limit 10 rather than to another value outside.
    User::Press(Qt::Key_Down);
    EXPECT_EQ(done, (std::vector{25.0, 10.0}));
}

// 6 is shown with its decimals as "6.00". Had the double click selected only the digits after the
// point, the keys would make 6.20 of it and not 20.
TEST(Controls, ADoubleClickMeansTheWholeNumber) {
    ShownWindow window;
    auto const number = window.Add<UI_NumberEdit>();
    number->SetValue(6);
    User::DoubleClick(*number);
    // Single key presses, because User::Type replaces the old text by itself and would hide what
    // the double click has selected.
    User::Press(Qt::Key_2);
    User::Press(Qt::Key_0);
    User::Press(Qt::Key_Return);
    EXPECT_EQ(number->GetValue(), 20);
}

// Point and comma both begin the decimals, whatever the language, and neither groups thousands.
// Typing "1,234.5" thus gives 1.23: after two decimals the rest does not fit. Pasted, the same
// text is refused as a whole and the 7 stays. Other grouping signs, such as the Swiss apostrophe,
// are skipped when typed.
TEST(Controls, DecimalsBeginWithEitherSignInEveryLanguage) {
    struct {
        char const* language;
        char const* text;
        double typed;   // letter by letter: what does not fit is left out
        double pasted;  // whole or not at all
    } const cases[] = {
        {"en_US", "29,97", 29.97, 29.97},     {"en_US", "29.97", 29.97, 29.97}, {"de_DE", "29,97", 29.97, 29.97},
        {"de_DE", "29.97", 29.97, 29.97},     {"en_US", "1,234.5", 1.23, 7},    {"de_DE", "1.234,5", 1.23, 7},
        {"fr_FR", "1\u202f234,5", 1234.5, 7}, {"de_CH", "1\u2019234", 1234, 7},
    };
    for (auto const& [language, text, typed, pasted] : cases) {
        SCOPED_TRACE(std::string(language) + " " + text);
        // Set before the window and the field are made, so that they begin in this language.
        QLocale::setDefault(QLocale(language));
        ShownWindow window;
        auto const number = window.Add<UI_NumberEdit>();
        User::Type(*number, native::FromQt(text));
        User::Press(Qt::Key_Return);
        EXPECT_EQ(number->GetValue(), typed);

        // 7 marks a refused paste, since no text in the table stands for it.
        number->SetValue(7);
        EXPECT_EQ(native::GetWidget(*number)->property("text").toString(), "7.00");  // as in all texts beside it
        QApplication::clipboard()->setText(text);
        // Selects "7.00" first; otherwise the clipboard's text would be inserted into it instead
        // of replacing it.
        User::Press(Qt::Key_A, ui::kCtrlKey);
        User::Press(Qt::Key_V, ui::kCtrlKey);
        User::Press(Qt::Key_Return);
        EXPECT_EQ(number->GetValue(), pasted);
    }
    // The default locale belongs to the whole process, and without this line later tests would run
    // in the language of the last case.
    QLocale::setDefault(QLocale::c());
}

// One movement is told as 0 for its begin, 1 for a change and 2 for its end. The drag gives one
// such triple and the End key another.
TEST(Controls, SlidersTellWhileTheyAreMoved) {
    ShownWindow window;
    auto const slider = window.Add<UI_Slider>();
    slider->SetRange(0, 0.5);
    std::vector<int> changes;
    slider->NotifyWhenChangedInteractively([&](ui::Message* message) {
        changes.push_back(dynamic_cast<UI_InteractiveControlChangedMessage*>(message)->GetChangeMessage());
    });
    User::Slide(*slider, 0.25);
    // A drag may miss the value by a little, hence the tolerance. End has to reach the upper limit
    // exactly.
    EXPECT_NEAR(slider->GetValue(), 0.25, 0.001);
    slider->UI_GainKeyboardFocus();
    User::Press(Qt::Key_End);
    EXPECT_EQ(slider->GetValue(), 0.5);
    EXPECT_EQ(changes, (std::vector{0, 1, 2, 0, 1, 2}));
}

TEST(Controls, APicturePopupAnswersWithTheChosenEntry) {
    ShownWindow window;
    Ptr<UI_PicturePopup> const popup = window.Add(WithItems<UI_PicturePopup>());
    std::vector<int> told;
    popup->NotifyWhenChanged([&](ui::Message*) { told.push_back(popup->GetValue()); });
    Answers answers;
    // Answers count from 1, and 0 chooses nothing: 2 gives the value 1, the entry "two", while 0
    // adds nothing to `told`. They are queued before the popup opens its menus.
    answers.Menu(2);
    answers.Menu(0);
    User::Click(*popup);
    popup->SetValue(-1);
    User::Press(Qt::Key_Space);
    EXPECT_EQ(told, std::vector{1});
    EXPECT_EQ(answers.Seen().at(0).texts, (std::vector<UTF16String>{u"one", u"two", u"three"}));
}

namespace {

// What a text field has told, as one line.
struct Session {
    // Messages 0 to 3 become the letters b, c, e and !, a finished change becomes C, and the end
    // of the edit adds its number. The callbacks keep `this`, so a Session must not be copied or
    // moved.
    explicit Session(UI_TextEdit& field) {
        field.NotifyWhenChangedInteractively([this](ui::Message* message) {
            log += "bce!"[dynamic_cast<UI_InteractiveControlChangedMessage*>(message)->GetChangeMessage()];
        });
        field.NotifyWhenChanged([this](ui::Message*) { log += 'C'; });
        field.NotifyWhenEditEnds([this](TextEditSessionEnd end, UI_TextEdit*) { log += std::to_string(end); });
    }
    std::string log;
};

}  // namespace

// Typing "ab" and Return gives "bcceC0": begin, two changes, end, the finished change and end 0.
// Escape gives ! and end 1 without a C, and the old text returns. Leaving the field ends with 2,
// and with a C only if the text has changed.
TEST(TextFields, TellHowAnEditEnds) {
    ShownWindow window;
    auto const field = window.Add<UI_TextEdit>();
    auto const other = window.Add<UI_TextEdit>();
    field->SetValue(u"old");
    Session session(*field);

    User::Type(*field, u"ab");
    User::Press(Qt::Key_Return);
    // std::exchange takes the log and empties it, so each step is compared by itself.
    EXPECT_EQ(std::exchange(session.log, {}), "bcceC0");
    User::Type(*field, u"x");
    User::Press(Qt::Key_Escape);
    EXPECT_EQ(std::exchange(session.log, {}), "bc!1");
    EXPECT_EQ(field->GetValue(), u"ab");
    User::Type(*field, u"y");
    User::Click(*other);
    EXPECT_EQ(std::exchange(session.log, {}), "bceC2");
    EXPECT_EQ(field->GetValue(), u"y");
    User::Click(*field);
    User::Click(*other);
    EXPECT_EQ(session.log, "be2");
}

// A dialog has just closed, and the desktop has not brought the window back to the front yet.
TEST(TextFields, CanBeSelectedWhileTheirWindowIsBehind) {
    ShownWindow window;
    auto const field = window.Add<UI_TextEdit>();
    field->SetValue(u"old");
    {
        ShownWindow const inFront;
        // Focus and selection are asked for while another window is in front, and must still hold
        // once this one is active again.
        field->UI_GainKeyboardFocus();
        field->SelectAll();
    }
    native::GetWidget(*window.node)->activateWindow();
    testhelp::RunEvents();
    // Backspace empties the field only if all of it is selected. With just a cursor at the end,
    // "ol" would be left.
    User::Press(Qt::Key_Backspace);
    EXPECT_EQ(field->GetValue(), u"");
}

// The three ends are Return, Escape and a click elsewhere. In each of them the callback takes the
// field out of the window and gives up the test's pointer to it, so the field must survive until
// its own code has returned.
TEST(TextFields, MayRemoveThemselvesWhenTheyEnd) {
    for (int const end : {0, 1, 2}) {
        ShownWindow window;
        auto const other = window.Add<UI_TextEdit>();
        auto field = window.Add<UI_TextEdit>();
        int ends = 0;
        field->NotifyWhenEditEnds([&](TextEditSessionEnd, UI_TextEdit* ended) {
            ++ends;
            // Done while `field` still holds the object. The assignment comes last because the
            // field, and this callback with it, may be gone afterwards.
            window.node->ChildRemove(ended);
            field = nullptr;
        });
        User::Type(*field, u"name");
        if (end == 2)
            User::Click(*other);
        else
            User::Press(end == 0 ? Qt::Key_Return : Qt::Key_Escape);
        // Gives work that was posted for the removed field the chance to run within the test.
        testhelp::RunEvents();
        EXPECT_GE(ends, 1);
        EXPECT_EQ(window.node->GetChildCount(), 1u);
    }
}

// The focus lies three levels deep: control, edit text, leaf. Code that starts from the focused
// leaf finds the edit commands in the leaf's parent, and the control counts as focused too.
TEST(TextFields, TheFocusedLeafLiesInsideTheEditText) {
    ShownWindow window;
    auto const field = window.Add<UI_TextEdit>();
    auto const number = window.Add<UI_NumberEdit>();
    auto const button = window.Add<UI_TextButton>();
    for (Ptr<UI_ControlView> const& control : {Ptr<UI_ControlView>(field), Ptr<UI_ControlView>(number)}) {
        User::Type(*control, u"12");
        ui::UI_Node* const leaf = ui::UI_Node::UI_GetKeyboardFocusLeafNode();
        ASSERT_TRUE(leaf);
        auto* const text = dynamic_cast<OS_EditText*>(leaf->UI_GetParentNode());
        ASSERT_TRUE(text);
        EXPECT_EQ(text->UI_GetParentNode(), control.get());
        EXPECT_TRUE(control->UI_HasKeyboardFocus());
        text->SelectAll();
        EXPECT_TRUE(text->CanCopy());
        // Cutting "12" and pasting it twice gives "1212", in the text field as well as in the
        // number field.
        text->Cut();
        text->Paste();
        text->Paste();
    }
    EXPECT_EQ(field->GetValue(), u"1212");
    EXPECT_EQ(number->GetValue(), 1212);
    button->UI_GainKeyboardFocus();
    EXPECT_EQ(ui::UI_Node::UI_GetKeyboardFocusLeafNode(), button.get());
}

// Twelve searches from a to l leave the latest ten, newest first, so a and b drop out. Searching
// again for k, by then in second place, brings it to the front.
TEST(TextFields, ASearchBoxKeepsTenSearches) {
    ShownWindow window;
    auto const box = window.Add<UI_SearchBox>();
    Session session(*box);
    for (char16_t letter = u'a'; letter <= u'l'; ++letter) {
        User::Type(*box, UTF16String(1, letter));
        User::Press(Qt::Key_Return);
    }
    ASSERT_EQ(box->GetRecentSearches().size(), 10u);
    EXPECT_EQ(box->GetRecentSearches()[0], u"l");
    EXPECT_EQ(box->GetRecentSearches()[9], u"c");
    User::Type(*box, u"k");
    User::Press(Qt::Key_Return);
    EXPECT_EQ(box->GetRecentSearches()[0], u"k");
    EXPECT_EQ(box->GetRecentSearches().size(), 10u);
}
