/*
 * Plays a user who opens, closes, drags, floats and maximizes panels, and checks what the program
 * shows, saves and brings back. The tests act through calls to the workspace and the docks or
 * through simulated input, and then compare the text of Shown, the geometry, the focus, the log or
 * the files. Restart saves first, while Start alone reads what is already stored, which matters
 * where a test has changed the saved data or wants an earlier state. Where work is finished later,
 * the event loop runs for a moment before the check.
 */
#include "tests/workspace/Panels.h"

#include "platform/core/qelcore/Error.h"
#include "platform/toolkit/TestHelp.h"
#include "tests/support/TestFolders.h"

using namespace panels;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {
struct Panels : PanelsTest {
    // Pulls at a title bar, until the mouse is over the middle of another panel.
    void DragTo(std::string const& other, QWidget& titleBar, QPoint at, QDockWidget& dragged) {
        // Both points are taken before the press, because the docks can move and change size as
        // soon as the drag begins.
        QPoint const from = titleBar.mapToGlobal(at), to = Dock(other).mapToGlobal(Dock(other).rect().center());
        QTest::mousePress(&titleBar, Qt::LeftButton, {}, at);
        // The first move goes 30 pixels down, far enough that it counts as a drag and not as a
        // click.
        QTest::mouseMove(&titleBar, at + QPoint(0, 30), 20);
        for (int step = 1; step <= 10; ++step) {
            // the panel holds the mouse from the first move on
            QPoint const now = from + (to - from) * step / 10;
            // The event carries its own position, and the real cursor is set to the same point, so
            // that code which asks for either one gets the same answer.
            QCursor::setPos(now);
            // The dock follows the mouse, so the point is mapped again at each step.
            QTest::mouseMove(&dragged, dragged.mapFromGlobal(now), 20);
        }
        QTest::mouseRelease(&dragged, Qt::LeftButton, {}, dragged.mapFromGlobal(to));
        // On a slow way to its place it would crash as soon as the user goes on.
        qelui::testhelp::RunEvents();
        EXPECT_FALSE(dragged.isFloating());
    }
};
// in the title bar of a group: "Watch", behind "Queue"
constexpr QPoint kSecondName{80, 12};

TEST_F(Panels, StandAsTheTableSaysAtFirst) {
    EXPECT_EQ(Shown(), "Queue* Watch Presets* Media* Log*");
    // The tolerance leaves room for dividers and borders: 290 to 310 will do.
    EXPECT_NEAR(Dock("Media").width(), 300, 10);
    EXPECT_NEAR(Dock("Presets").height(), 200, 10);
    EXPECT_NEAR(Dock("Log").height(), 150, 10);
    EXPECT_LT(Dock("Media").y(), Dock("Presets").y());
    EXPECT_LT(Dock("Media").x(), Dock("Queue").x());
}

TEST_F(Panels, OpenComeToTheFrontAndClose) {
    Toggle("Watch");
    EXPECT_EQ(Shown(), "Queue Watch* Presets* Media* Log*");
    // Without the close flag, a second call leaves a panel that is already in front as it is.
    Toggle("Watch");
    EXPECT_EQ(Shown(), "Queue Watch* Presets* Media* Log*");
    // With the flag, a panel in front is closed, while Inspector, which is not open yet, is opened
    // by the same call.
    Toggle("Watch", true);
    Toggle("Inspector", true);
    EXPECT_EQ(Find("Watch"), nullptr);
    EXPECT_THAT(Shown(), testing::HasSubstr("Inspector*"));
    Toggle("no such type", true);
    Toggle("Queue");
    EXPECT_THAT(Shown(), testing::StartsWith("Queue*"));
    // Starts as true, so that the check below shows it is set to false even when there is no
    // workspace.
    bool inFront = true;
    EXPECT_FALSE(WorkspaceUtils::TabIsShown(nullptr, "Queue", inFront));
    EXPECT_FALSE(inFront);
}

TEST_F(Panels, AClosedPanelSavesItselfAndComesBackToItsPlace) {
    Find("Media")->number = 5;
    QRect const place = Dock("Media").geometry();
    GetWorkspace().SetFocusedTabPanel(Find("Media"));
    TakeLog();
    GetWorkspace().ClosePanel(Find("Media"));
    // The focus goes first, then the panel hears that it is closing. There is no "gone Media" yet,
    // as the object outlives the call.
    EXPECT_THAT(TakeLog(), ElementsAre("-Media", "closing Media"));
    EXPECT_EQ(GetWorkspace().GetFocusedTabPanel(), nullptr);
    // the old one goes first when the event that closed it is not over yet
    Toggle("Media");
    EXPECT_THAT(TakeLog(), ElementsAre("gone Media"));
    // This is another Panel object, whose number would be 0 if the state of the closed one had not
    // been saved and loaded.
    EXPECT_EQ(Find("Media")->number, 5);
    EXPECT_EQ(Dock("Media").geometry(), place);
}

TEST_F(Panels, APanelThatFailsToOpenLeavesNothingBehind) {
    inspector.broken = true;
    // The exception has to reach the caller, and the dock must not stay behind as an empty frame.
    // That the same type opens afterwards shows that no half-finished entry blocks it.
    EXPECT_THROW(Toggle("Inspector"), std::runtime_error);
    EXPECT_EQ(Window().findChild<QDockWidget*>("Inspector"), nullptr);
    inspector.broken = false;
    Toggle("Inspector");
    EXPECT_NE(Find("Inspector"), nullptr);

    // while a workspace is restored the others open all the same
    queue.broken = true;
    // A failure is expected while the workspace is restored, so its report is dropped here.
    qelcore::debug::SetErrorReport([](auto const&) {});
    Restart();
    EXPECT_EQ(Find("Queue"), nullptr);
    EXPECT_NE(Find("Media"), nullptr);
    // the user has not closed it
    queue.broken = false;
    // This saves a program in which Queue is missing. It can come back just because the saved
    // layout still lists a panel that failed to open.
    Restart();
    EXPECT_NE(Find("Queue"), nullptr);
}

TEST_F(Panels, OneFillsTheWindowAndTheLayoutComesBack) {
    QRect const place = Dock("Log").geometry();
    GetWorkspace().SetFocusedTabPanel(Find("Log"));
    GetWorkspace().ToggleMaximization();
    // The others have lost their star but are still listed: they are hidden, not closed. The log
    // check below says the same, as "closing Queue" must not be in it.
    EXPECT_EQ(Shown(), "Queue Watch Presets Media Log*");
    qelui::testhelp::RunEvents();
    EXPECT_GT(Dock("Log").width(), Window().width() - 20);
    EXPECT_THAT(TakeLog(), testing::Not(testing::Contains("closing Queue")));

    // saved is the layout behind it
    Restart();
    EXPECT_EQ(Shown(), "Queue* Watch Presets* Media* Log*");
    EXPECT_EQ(Dock("Log").geometry(), place);

    GetWorkspace().SetFocusedTabPanel(Find("Log"));
    GetWorkspace().ToggleMaximization();
    // To open another panel ends the maximized state, and the earlier layout returns with Log in
    // its old place.
    Toggle("Media");
    EXPECT_EQ(Shown(), "Queue* Watch Presets* Media* Log*");
    EXPECT_EQ(Dock("Log").geometry(), place);
}

TEST_F(Panels, AreAfterARestartAsTheUserLeftThem) {
    Window().resize(750, 700);
    // the presets go to the watch folders, the log floats, the media are closed
    Window().tabifyDockWidget(&Dock("Watch"), &Dock("Presets"));
    QTest::mouseDClick(Dock("Log").titleBarWidget(), Qt::LeftButton);
    EXPECT_TRUE(Dock("Log").isFloating());
    Dock("Log").setGeometry(200, 150, 400, 300);
    Toggle("Media", true);
    Toggle("Presets");
    Find("Log")->number = 9;
    std::string const shown = Shown();

    // The program ends. On Wayland Qt then closes what floats.
    Window().hide();
    // The main window is hidden by now, so this close must not count as the user's wish. Otherwise
    // Log would be missing after the restart.
    Dock("Log").close();
    Restart();
    EXPECT_EQ(Shown(), shown);
    EXPECT_EQ(Window().size(), QSize(750, 700));
    EXPECT_TRUE(Dock("Log").isFloating());
    EXPECT_EQ(Dock("Log").geometry(), QRect(200, 150, 400, 300));
    EXPECT_THAT(Window().tabifiedDockWidgets(&Dock("Presets")), testing::Contains(&Dock("Watch")));
    EXPECT_EQ(Find("Log")->number, 9);
    // Media was closed when the program ended, and its place at the left has to be remembered all
    // the same.
    Toggle("Media");
    EXPECT_LT(Dock("Media").x(), Dock("Presets").x());
}

TEST_F(Panels, KeepRoomForWhatTheyHold) {
    auto const squeeze = [this] {
        // Asks for 10 pixels for Media and far more than there is for Queue, so that the smallest
        // width allowed for Media decides.
        Window().resizeDocks({&Dock("Media"), &Dock("Queue")}, {10, 1200}, Qt::Horizontal);
        qelui::testhelp::RunEvents();
        return Dock("Media").width();
    };
    EXPECT_EQ(squeeze(), 240) << "enough for every panel";
    // With this binding the minimum size of the field counts for the whole panel. The same request
    // for 10 pixels, which gave 240 before, now gives at least 300.
    Find("Media")->edit->UI_SetLayoutBinding(qelui::ui::kFollowBoth);
    Edit("Media").setMinimumSize(300, 60);
    EXPECT_GE(squeeze(), 300);
    Window().resize(10, 10);
    EXPECT_GE(Dock("Media").width(), 300);
    EXPECT_GE(Dock("Queue").width(), 240);
}

TEST_F(Panels, ATypeThatIsUnknownForATimeKeepsItsState) {
    Toggle("Inspector");
    Find("Inspector")->number = 3;
    {
        EXPECT_EQ(app->SaveSettings(), ZKL::kResult_OK);
        // The state was saved while the type was still known. Start then reads it without the
        // type, so Inspector stays closed and Queue is in front again.
        TabTypes::Get().Remove(&inspector);
        Start();
        EXPECT_EQ(Shown(), "Queue* Watch Presets* Media* Log*");
    }
    // Saves once more while the type is unknown. The number 3 survives this if the state of a
    // panel that could not be opened is written back unchanged.
    EXPECT_EQ(app->SaveSettings(), ZKL::kResult_OK);
    TabTypes::Get().Add({"Inspector", "Inspector", 6, &inspector});
    Start();
    ASSERT_NE(Find("Inspector"), nullptr);
    EXPECT_EQ(Find("Inspector")->number, 3);
}

TEST_F(Panels, DamagedFilesGiveTheFirstLayoutAndAreKept) {
    qelcore::debug::SetErrorReport([](auto const&) {});
    // Makes the saved layout differ from the first one. When Media is open again below, the first
    // layout was used and not the damaged file.
    Toggle("Media", true);
    EXPECT_EQ(app->SaveSettings(), ZKL::kResult_OK);
    std::string const folder = qelcore::utility::UTF16to8(Dir::PrefDir().FullPath());
    std::string const saved = folder + "/SavedWorkspaces/Default.xml";
    std::string const good = support::ReadFile(saved);
    // No XML, an empty file, and a file that is still XML but holds a changed value. If "AAAA"
    // were not in it, replace would throw std::out_of_range, so the third case cannot pass with
    // the file unchanged.
    for (std::string const& bytes :
         {std::string("<not xml"), std::string(), std::string(good).replace(good.find("AAAA"), 4, "ABCA")}) {
        support::WriteFile(saved, bytes);
        support::WriteFile(folder + "/AppPrefs.xml", "<PropList><broken");
        // Start and not Restart, because saving first would write over the damaged bytes.
        Start();
        EXPECT_EQ(Shown(), "Queue* Watch Presets* Media* Log*") << bytes;
    }
    EXPECT_EQ(support::ReadFile(folder + "/AppPrefs.xml.unreadable"), "<PropList><broken");
}

TEST_F(Panels, AWindowOutsideTheScreenComesBack) {
    // Both the place and the width are far too large, so it is not enough to move the window; it
    // has to shrink as well.
    Window().setGeometry(90000, 90000, 9000, 600);
    Restart();
    EXPECT_TRUE(Window().screen()->availableGeometry().contains(Window().geometry()));
    // The last of it, with the buttons of the queue, lies beyond the edge.
    QRect const screen = Window().screen()->availableGeometry();
    Window().resize(700, 600);
    // With 700 by 600 pixels, about 300 of the width and 300 of the height lie beyond the edges.
    // This window fits on the screen, so it may be moved but must keep its size.
    Window().move(screen.right() - 400, screen.bottom() - 300);
    Restart();
    EXPECT_TRUE(screen.contains(Window().geometry()));
    EXPECT_EQ(Window().size(), QSize(700, 600));
}

TEST_F(Panels, AMaximizedWindowIsSoAgainOnAnotherScreen) {
    Window().showMaximized();
    QTest::qWait(1);
    EXPECT_EQ(app->SaveSettings(), ZKL::kResult_OK);
    PropList* const saved = app->GetAppSettings()->GetPropertyList("MainWindow");
    std::string text;
    ASSERT_TRUE(saved->GetStringValue("geometry", text));
    QByteArray geometry = QByteArray::fromBase64(QByteArray::fromStdString(text));
    // Qt reads no place that was saved on a screen of quite another width.
    constexpr int kScreenWidth = 46;
    // Qt writes the width as four bytes with the highest first, so this doubles the part counted
    // in 256s. A width of 1920 is 7 * 256 + 128 and becomes 14 * 256 + 128 = 3712.
    geometry[kScreenWidth + 2] = char(geometry[kScreenWidth + 2] * 2);
    saved->SetStringValue("geometry", geometry.toBase64().toStdString());
    // Makes sure that Qt really refuses the changed bytes; without that the rest would prove
    // nothing.
    ASSERT_FALSE(QWidget().restoreGeometry(geometry));
    // Writes the settings as they are now. SaveSettings of the program would put the window's
    // present geometry in place of the changed one.
    EXPECT_EQ(app->GetAppSettings()->Save(), ZKL::kResult_OK);
    Start();
    EXPECT_TRUE(Window().isMaximized());
    Window().showNormal();
    QTest::qWait(1);
    EXPECT_TRUE(Window().screen()->availableGeometry().contains(Window().geometry())) << "all of it is in sight";
}

// The program does so at each start.
TEST_F(Panels, CanComeToTheFrontWhileAMaximizedWindowOpens) {
    Window().setGeometry(10, 40, 600, 500);
    Window().showMaximized();
    QTest::qWait(1);
    Toggle("Watch");
    EXPECT_EQ(app->SaveSettings(), ZKL::kResult_OK);
    // Watch was saved in front, and Queue is brought forward before the wait in Start. What the
    // opening of the window still has to do afterwards must not put Watch back in front.
    Start([this] { GetWorkspace().GiveKeyboardTo(*Find("Queue")); });
    EXPECT_EQ(Shown(), "Queue* Watch Presets* Media* Log*");
}

TEST_F(Panels, KeepTheirSizesInAMaximizedWindowAlsoWithoutTheQueue) {
    auto const setTargets = [this] { GetWorkspace().SetTargetTabTypes({"Queue", "Watch"}); };
    setTargets();
    Window().setGeometry(10, 40, 500, 500);
    Window().showMaximized();
    for (char const* const type : {"Queue", "Watch"}) Toggle(type, true);
    Toggle("Inspector");
    QTest::qWait(1);
    int const media = Dock("Media").width();
    EXPECT_EQ(app->SaveSettings(), ZKL::kResult_OK);
    // The target types belong to the workspace, which is new after each start, so they are set
    // again before the window gets its final size.
    Start(setTargets);
    EXPECT_EQ(Dock("Media").width(), media);
}

TEST_F(Panels, FillAMaximizedWindowAlsoAfterItsSettingsAreReadAgain) {
    Window().showMaximized();
    QTest::qWait(1);
    QSize const full = Window().size();
    EXPECT_EQ(app->SaveSettings(), ZKL::kResult_OK);
    // The program keeps running here: its settings are read into a window that is already
    // maximized, which must not fall back to its normal size.
    app->LoadSettings();
    QTest::qWait(1);
    EXPECT_EQ(Window().size(), full);

    // Also when what was saved is another place.
    Window().showNormal();
    Window().setGeometry(10, 40, 600, 500);
    Window().showMaximized();
    // What is stored still comes from the first save, while the normal place of the window has
    // changed since then.
    app->LoadSettings();
    QTest::qWait(1);
    EXPECT_TRUE(Window().isMaximized());
    EXPECT_EQ(Window().size(), full);
}

TEST_F(Panels, APressFocusesThePanelAndTakesTheKeyboardFromOthers) {
    GetWorkspace().SetTargetTabTypes({"Queue", "Watch"});
    QTest::mouseClick(&Edit("Queue"), Qt::LeftButton);
    EXPECT_EQ(GetWorkspace().GetFocusedTabPanel(), Find("Queue"));
    EXPECT_TRUE(Edit("Queue").hasFocus());
    TakeLog();

    // the empty part of another panel
    QTest::mouseClick(qelui::native::GetWidget(*Find("Presets")), Qt::LeftButton, {}, {100, 100});
    EXPECT_THAT(TakeLog(), ElementsAre("-Queue", "+Presets!"));
    EXPECT_FALSE(Edit("Queue").hasFocus());
    // Presets has the focus but is not one of the target types, so the last touched panel is still
    // Queue. Watch is a target type and takes over that role below.
    EXPECT_EQ(GetWorkspace().GetLastTouchedTabPanel(), Find("Queue"));

    // No mouse is involved here: a focus change within Qt has to reach the workspace too.
    Edit("Media").setFocus(Qt::TabFocusReason);
    EXPECT_EQ(GetWorkspace().GetFocusedTabPanel(), Find("Media"));

    TakeLog();
    // This is the title bar of Queue, but the point lies on the second name in it, so Watch comes
    // to the front and gets the focus.
    QTest::mouseClick(Dock("Queue").titleBarWidget(), Qt::LeftButton, {}, kSecondName);
    EXPECT_THAT(TakeLog(), ElementsAre("-Media", "+Watch!"));
    EXPECT_EQ(GetWorkspace().GetFocusedTabPanel(), Find("Watch"));
    EXPECT_EQ(GetWorkspace().GetLastTouchedTabPanel(), Find("Watch"));
    EXPECT_THAT(Shown(), testing::StartsWith("Queue Watch*"));
}

TEST_F(Panels, TheKeyboardDoesNotWanderWhenAPanelGoesOutOfSight) {
    QTest::mouseClick(&Edit("Queue"), Qt::LeftButton);
    Toggle("Watch");
    EXPECT_EQ(GetWorkspace().GetFocusedTabPanel(), Find("Queue"));
    QTest::mouseClick(&Edit("Media"), Qt::LeftButton);
    GetWorkspace().ClosePanel(Find("Media"));
    QTest::qWait(1);
    // Qt hands the focus on to another widget when the one that has it is hidden. The workspace
    // must not take that for a choice of the user.
    EXPECT_EQ(GetWorkspace().GetFocusedTabPanel(), nullptr);
}

// Also not by Tab, nor by a screen reader.
TEST_F(Panels, CoveredOnesAreOutOfReachAndKeepTheirSize) {
    QWidget& content = *Dock("Watch").widget();
    Toggle("Watch");
    QSize const size = content.size();
    EXPECT_TRUE(Edit("Watch").isVisible());
    Toggle("Queue");
    EXPECT_FALSE(Edit("Watch").isVisible());
    QTest::mouseClick(&Edit("Queue"), Qt::LeftButton);
    // Four fields are in sight, so ten steps go round more than twice and would meet the covered
    // one if it were in reach.
    for (int i = 0; i < 10; ++i) {
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_Tab);
        EXPECT_NE(QApplication::focusWidget(), &Edit("Watch"));
        EXPECT_TRUE(qobject_cast<QLineEdit*>(QApplication::focusWidget())) << "nothing else is there";
    }
    EXPECT_EQ(content.size(), size);
    Toggle("Watch");
    EXPECT_TRUE(Edit("Watch").isVisible());
    EXPECT_EQ(content.size(), size);
}

TEST_F(Panels, AClosedOneUncoversTheOneThatWasInFront) {
    Toggle("Watch");
    Toggle("Queue");
    GetWorkspace().SetFocusedTabPanel(Find("Queue"));
    Toggle("Inspector");
    // Inspector has opened in the same group and covers both, so neither has a star.
    ASSERT_THAT(Shown(), testing::StartsWith("Queue Watch "));
    GetWorkspace().ClosePanel(Find("Inspector"));
    EXPECT_THAT(Shown(), testing::StartsWith("Queue* Watch "));
    // The same again with Watch in front. With both cases, a rule that simply picks the first or
    // the last of the group would fail.
    Toggle("Watch");
    GetWorkspace().SetFocusedTabPanel(Find("Watch"));
    Toggle("Inspector");
    GetWorkspace().ClosePanel(Find("Inspector"));
    EXPECT_THAT(Shown(), testing::StartsWith("Queue Watch* "));
}

TEST_F(Panels, GetTheKeyboardWhenTheUserGoesThere) {
    WorkspaceUtils::GoToTab(&GetWorkspace(), "Watch");
    EXPECT_TRUE(Edit("Watch").hasFocus());
    EXPECT_EQ(GetWorkspace().GetFocusedTabPanel(), Find("Watch"));
    // Inspector is not open yet, so going there has to open it before it can get the keyboard.
    WorkspaceUtils::GoToTab(&GetWorkspace(), "Inspector");
    EXPECT_TRUE(Edit("Inspector").hasFocus());
}

TEST_F(Panels, AnotherSizeOfTheWindowBehindAMaximizedOneChangesTheQueueOnly) {
    GetWorkspace().SetTargetTabTypes({"Queue", "Watch"});
    int const media = Dock("Media").width(), log = Dock("Log").height();
    GetWorkspace().SetFocusedTabPanel(Find("Queue"));
    GetWorkspace().ToggleMaximization();
    Window().resize(Window().size() + QSize(300, 100));
    // A click while Queue fills the window must not be taken for a choice of sizes, or Media and
    // Log would not get their earlier ones back.
    QTest::mouseClick(Dock("Queue").titleBarWidget(), Qt::LeftButton);
    GetWorkspace().ToggleMaximization();
    QTest::qWait(1);
    EXPECT_EQ(Dock("Media").width(), media);
    EXPECT_EQ(Dock("Log").height(), log);
}

TEST_F(Panels, OneThatFloatsStaysWhereItWasMovedWhileAnotherFilledTheWindow) {
    QTest::mouseDClick(Dock("Log").titleBarWidget(), Qt::LeftButton);
    GetWorkspace().SetFocusedTabPanel(Find("Queue"));
    GetWorkspace().ToggleMaximization();
    QRect const place(30, 40, 420, 310);
    // Log floats and is still in reach while Queue fills the window. Going back must restore the
    // docked panels without undoing this move.
    Dock("Log").setGeometry(place);
    GetWorkspace().ToggleMaximization();
    EXPECT_EQ(Dock("Log").geometry(), place);
}

TEST_F(Panels, OneThatIsPulledOverTheScreenThatItFillsGetsItsFormerSize) {
    QWidget& title = *Dock("Log").titleBarWidget();
    QTest::mouseDClick(&title, Qt::LeftButton);
    Dock("Log").resize(420, 310);
    // Log has the focus since the double click, so it is the one that fills the screen, and 420 by
    // 310 is the size to remember.
    GetWorkspace().ToggleMaximization();
    ASSERT_TRUE(QTest::qWaitFor([&] { return Dock("Log").size() == Dock("Log").screen()->availableSize(); }));
    QRect const screen = Dock("Log").geometry();
    QTest::mousePress(&title, Qt::LeftButton, {}, {200, 10});
    // what desktops do with a maximized window that moves
    Dock("Log").setWindowState(Qt::WindowNoState);
    // Moves the window but leaves it as large as the screen, so the smaller size at the end has to
    // come from the handling of the mouse move.
    Dock("Log").setGeometry(screen.translated(50, 60));
    QTest::mouseMove(&title, {201, 10});
    QTest::mouseRelease(&title, Qt::LeftButton, {}, {201, 10});
    EXPECT_EQ(Dock("Log").size(), QSize(420, 310));
}

// Whoever works with the queue wants to see more of it.
TEST_F(Panels, AnotherSizeOfTheWindowChangesTheQueueOnly) {
    GetWorkspace().SetTargetTabTypes({"Queue", "Watch"});
    QSize const media = Dock("Media").size(), log = Dock("Log").size(), queue = Dock("Queue").size();
    auto const resize = [this](QSize more) {
        Window().resize(Window().size() + more);
        QTest::qWait(1);
    };
    resize({400, 200});
    EXPECT_EQ(Dock("Media").width(), media.width());
    EXPECT_EQ(Dock("Log").height(), log.height());
    // Queue takes the whole difference in both directions, as Media stands beside it and Log below
    // it.
    EXPECT_EQ(Dock("Queue").size(), queue + QSize(400, 200));
    resize({-400, -200});
    EXPECT_EQ(Dock("Queue").size(), queue);

    // In a very small one the others leave it more than they have, and have all back later.
    resize({-300, -350});
    EXPECT_GT(Dock("Queue").width(), Dock("Media").width());
    EXPECT_GT(Dock("Queue").height(), Dock("Log").height());
    resize({300, 350});
    EXPECT_EQ(Dock("Queue").size(), queue);

    // What the user has chosen holds.
    Window().resizeDocks({&Dock("Media"), &Dock("Queue")}, {450, Window().width() - 450}, Qt::Horizontal);
    QTest::qWait(1);
    // The sizes were set by a call, without a mouse. This release stands for the end of pulling at
    // a divider, after which they count as chosen by the user.
    QTest::mouseRelease(&Window(), Qt::LeftButton);
    int const chosen = Dock("Media").width();
    EXPECT_GT(chosen, 400);
    resize({300, 0});
    EXPECT_EQ(Dock("Media").width(), chosen);
}

TEST_F(Panels, OneThatIsPulledOutByADoubleClickStandsOut) {
    for (char const* const type : {"Media", "Log"}) {
        SCOPED_TRACE(type);
        // The place of a docked panel is relative to the window and that of a floating one to the
        // screen, so the first is mapped before the two are compared.
        QPoint const before = Dock(type).mapToGlobal(QPoint());
        QTest::mouseClick(&Edit(type), Qt::LeftButton);
        QTest::mouseDClick(Dock(type).titleBarWidget(), Qt::LeftButton);
        ASSERT_TRUE(Dock(type).isFloating());
        // The length is the sum of both distances: 15 across and 10 down make 25, which is enough
        // to see that the panel has come loose.
        EXPECT_GT((Dock(type).pos() - before).manhattanLength(), 20);
        EXPECT_TRUE(Window().frameGeometry().contains(Dock(type).frameGeometry()));
        EXPECT_EQ(GetWorkspace().GetFocusedTabPanel(), Find(type));
    }
}

TEST_F(Panels, HaveTheKeyboardAfterAClickOnTheirTitleAndAfterADrag) {
    QTest::mouseClick(&Edit("Media"), Qt::LeftButton);
    QTest::mouseClick(Dock("Queue").titleBarWidget(), Qt::LeftButton, {}, kSecondName);
    EXPECT_TRUE(Edit("Watch").hasFocus());
    DragTo("Log", *Dock("Watch").titleBarWidget(), kSecondName, Dock("Watch"));
    // Asks the window and not the field, since focusWidget also answers when the window is not the
    // active one after the drag.
    EXPECT_EQ(Window().focusWidget(), &Edit("Watch"));
}

// Pulled out, it would leave an empty window.
TEST_F(Panels, OneThatFillsTheWindowGoesBackWithADoubleClick) {
    GetWorkspace().SetFocusedTabPanel(Find("Queue"));
    GetWorkspace().ToggleMaximization();
    QTest::mouseDClick(Dock("Queue").titleBarWidget(), Qt::LeftButton);
    EXPECT_FALSE(Dock("Queue").isFloating());
    EXPECT_EQ(Shown(), "Queue* Watch Presets* Media* Log*");
}

TEST_F(Panels, OneThatIsPutBackByADoubleClickIsInFront) {
    // The first double click pulls Queue out, which leaves Watch alone in the group, and the
    // second puts it back, where it must cover Watch again.
    for (bool const floats : {true, false}) {
        QTest::mouseDClick(Dock("Queue").titleBarWidget(), Qt::LeftButton);
        ASSERT_EQ(Dock("Queue").isFloating(), floats);
    }
    EXPECT_EQ(Shown(), "Queue* Watch Presets* Media* Log*");
    EXPECT_TRUE(Edit("Queue").hasFocus());
}

TEST_F(Panels, TheFocusStaysWhileADialogIsOpen) {
    QTest::mouseClick(&Edit("Queue"), Qt::LeftButton);
    QWidget dialog(&Window(), Qt::Dialog);
    QLineEdit field(&dialog);
    dialog.show();
    QTest::mouseClick(&field, Qt::LeftButton);
    // The field has the keyboard but is in no panel, so the workspace keeps the panel the user
    // came from.
    EXPECT_EQ(GetWorkspace().GetFocusedTabPanel(), Find("Queue"));
}

TEST_F(Panels, TheUserMovesOneByItsTitle) {
    QDockWidget& presets = Dock("Presets");
    QTest::mouseClick(&Edit("Presets"), Qt::LeftButton);
    DragTo("Log", *presets.titleBarWidget(), {20, 8}, presets);
    EXPECT_EQ(GetWorkspace().GetFocusedTabPanel(), Find("Presets"));
    EXPECT_GT(presets.x(), Dock("Media").x());
}

// On Wayland Qt lets go of a panel first, and then has it hold the mouse until the button is released.
TEST_F(Panels, OneThatWasDroppedStaysThereAndGivesTheMouseBack) {
    QRect const place = Dock("Log").geometry();
    // Brings about by hand the state after such a drop: the dock holds the mouse, though no drag
    // is going on.
    Dock("Log").grabMouse();
    QTest::mouseRelease(&Dock("Log"), Qt::LeftButton);
    EXPECT_EQ(Dock("Log").geometry(), place);
    EXPECT_EQ(QWidget::mouseGrabber(), nullptr);
}

TEST_F(Panels, OfOneTitleKeepTheirOrder) {
    for (char const* const type : {"Queue", "Watch"}) Dock(type).setWindowTitle("Page");
    for (char const* const inFront : {"Queue", "Watch"}) {
        // The title bar belongs to another dock in each round, but the second name in it has to be
        // Watch both times. With equal titles, the order cannot be found by comparing names.
        QTest::mouseClick(Dock(inFront).titleBarWidget(), Qt::LeftButton, {}, kSecondName);
        EXPECT_THAT(Shown(), testing::HasSubstr("Watch*"));
    }
}

TEST_F(Panels, OneBehindAnotherIsPulledOutByItsName) {
    // The press goes to the title bar of Queue, but the dock that comes loose and takes the
    // further moves is Watch. Queue must be left without a group.
    DragTo("Media", *Dock("Queue").titleBarWidget(), kSecondName, Dock("Watch"));
    EXPECT_LT(Dock("Watch").x(), Dock("Queue").x());
    EXPECT_TRUE(Window().tabifiedDockWidgets(&Dock("Queue")).isEmpty());
}
}  // namespace
