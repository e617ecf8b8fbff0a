/*
 * Checks named window layouts by driving a running application: panels are moved, closed or
 * resized, layouts are saved, opened, reset and removed, and the arrangement is then compared,
 * often through the text from Shown(). Some tests bring their own panel types, registered by a
 * creator object that is local to the test, so the order in which creator and application end
 * matters. Sizes are read only after pending events have run, because the docks do not settle
 * before that.
 */
#include <QToolButton>

#include "platform/toolkit/TestHelp.h"
#include "platform/toolkit/qelui/controls/Choices.h"
#include "platform/toolkit/qelui/controls/Display.h"
#include "platform/workspace/qelworkspace/ToolsTab.h"
#include "platform/workspace/ulk/GenericPanel.h"
#include "tests/support/TestFolders.h"
#include "tests/workspace/Panels.h"

using namespace panels;
using qelui::testhelp::Answers;
using testing::ElementsAre;

namespace {
struct Workspaces : PanelsTest {
    // Goes through app on each call, so it stays right after a restart. Do not keep the reference
    // across one.
    ManagerBase& Manager() { return *app->GetWorkspaceManager(); }
};

TEST_F(Workspaces, PanelsOfBothStayAliveAndMove) {
    // Kept to compare by address: a panel that both layouts contain has to be moved, not made
    // again.
    Panel* const presets = Find("Presets");
    EXPECT_EQ(Manager().SaveAs(u"Small"), ZKL::kResult_OK);
    // These changes come after SaveAs has made Small current, and nothing saves them explicitly.
    // Opening Default must keep them all the same, as going back to Small shows: Media is missing
    // there.
    Toggle("Media", true);
    Window().tabifyDockWidget(&Dock("Queue"), &Dock("Presets"));
    Toggle("Presets");
    Manager().Open(u"Default");
    EXPECT_EQ(Shown(), "Queue* Watch Presets* Media* Log*");
    EXPECT_EQ(Find("Presets"), presets);
    Manager().Open(u"Small");
    EXPECT_EQ(Shown(), "Queue Watch Presets* Log*");
    EXPECT_EQ(Find("Presets"), presets);
    // Reset changes the arrangement but not the choice of workspace, so Small is still current
    // after the restart.
    Manager().Reset();
    EXPECT_EQ(Shown(), "Queue* Watch Presets* Media* Log*");

    Restart();
    EXPECT_EQ(Manager().GetCurrentName(), u"Small");
    EXPECT_THAT(Manager().GetNames(), ElementsAre(u"Default", u"Small"));
    // Small is current here, so removing it has to make another one current.
    EXPECT_EQ(Manager().Remove(u"Small"), ZKL::kResult_OK);
    EXPECT_EQ(Manager().GetCurrentName(), u"Default");
    EXPECT_THAT(Manager().GetNames(), ElementsAre(u"Default"));
}

TEST_F(Workspaces, OneFromASmallerWindowGivesTheQueueTheRoomThatCame) {
    GetWorkspace().SetTargetTabTypes({"Queue", "Watch"});
    QSize const media = Dock("Media").size(), queue = Dock("Queue").size();
    EXPECT_EQ(Manager().SaveAs(u"Small"), ZKL::kResult_OK);
    // Makes Large current while the window grows, so that Small keeps the sizes of the narrower
    // window.
    EXPECT_EQ(Manager().SaveAs(u"Large"), ZKL::kResult_OK);
    Window().resize(Window().size() + QSize(400, 0));
    // Lets the resize reach the docks before Small is opened.
    QTest::qWait(1);
    Manager().Open(u"Small");
    qelui::testhelp::RunEvents();
    // All 400 new pixels go to Queue. Sharing them out in proportion would have widened Media too.
    EXPECT_EQ(Dock("Media").width(), media.width());
    EXPECT_EQ(Dock("Queue").width(), queue.width() + 400);
}

// Also where one of the panels does not exist: the next one has its place.
TEST_F(Workspaces, ResetGivesTheFirstLayoutBack) {
    GetWorkspace().SetTargetTabTypes({"Queue", "Watch"});
    GetWorkspace().CloseAllPanels();
    // Without its type Media cannot be created, so Reset has to build the layout around the gap.
    TabTypes::Get().Remove(&media);
    Manager().Reset();
    qelui::testhelp::RunEvents();
    QRect const first = Dock("Presets").geometry();
    EXPECT_NEAR(first.width(), 300, 10);
    EXPECT_GT(first.height(), 600);
    // Moves docks about first, so that the equal geometry below is the work of Reset and not of an
    // untouched window.
    Window().tabifyDockWidget(&Dock("Queue"), &Dock("Presets"));
    Window().splitDockWidget(&Dock("Log"), &Dock("Queue"), Qt::Horizontal);
    Manager().Reset();
    qelui::testhelp::RunEvents();
    EXPECT_EQ(Dock("Presets").geometry(), first);
    EXPECT_EQ(Shown(), "Queue* Watch Presets* Log*");
    EXPECT_TRUE(Edit("Queue").hasFocus());
}

// A layout can be made so that it crashes whoever reads it. Otherwise it would do so at every start.
TEST_F(Workspaces, OneThatEndsTheProgramIsPutAside) {
    Toggle("Media", true);
    // Deadly becomes the current workspace and is then written out with the settings, so the next
    // start begins with it.
    EXPECT_EQ(Manager().SaveAs(u"Deadly"), ZKL::kResult_OK);
    EXPECT_EQ(app->SaveSettings(), ZKL::kResult_OK);
    // The block runs in a separate process, so whenCreated is set only there. _Exit ends that
    // process without running destructors, much as a crash would, in the middle of loading the
    // layout. The Start() below can learn of this only from what the other process left in
    // storage.
    EXPECT_EXIT(
        {
            queue.whenCreated = [] { std::_Exit(7); };
            Start();
        },
        testing::ExitedWithCode(7), "");
    Start();
    EXPECT_EQ(Manager().TakeBrokenName(), u"Deadly");
    EXPECT_THAT(Manager().GetNames(), ElementsAre(u"Default"));
    // Deadly was saved without Media, so seeing it here shows that Default was loaded instead.
    EXPECT_EQ(Shown(), "Queue* Watch Presets* Media* Log*");
    // Nothing has happened to the next one.
    Restart();
    EXPECT_EQ(Manager().TakeBrokenName(), u"");
}

TEST_F(Workspaces, NamesAreNoPaths) {
    // Names that would lead somewhere else, or nowhere, as part of a file path. SaveAs and Remove
    // answer with a negative result. Open is checked by its effect: the current name is still
    // Default after the loop.
    for (char16_t const* name : {u"", u"..", u"../AppPrefs", u"a/b"}) {
        EXPECT_LT(Manager().SaveAs(name), 0);
        EXPECT_LT(Manager().Remove(name), 0);
        Manager().Open(name);
    }
    EXPECT_LT(Manager().Remove(u"Default"), 0);
    EXPECT_EQ(Manager().GetCurrentName(), u"Default");
}

TEST_F(Workspaces, TheToolsStripSwitches) {
    struct ToolsCreator : TabCreator {
        explicit ToolsCreator(ManagerBase& manager) : manager(manager) {
            // The registry is given a pointer to this object, so the destructor has to take it out
            // again.
            TabTypes::Get().Add({"Tools", "Tools", 9, this});
        }
        ~ToolsCreator() override { TabTypes::Get().Remove(this); }
        Ptr<TabPanel> CreateTabPanel(Workspace* workspace, WorkspaceFrameBase* frame) const override {
            return new qelworkspace::sharedui::ToolsTab(manager, workspace, frame, "Tools", u"Tools");
        }
        ManagerBase& manager;
    } const creator(Manager());
    Toggle("Tools");
    qelui::testhelp::RunEvents();
    EXPECT_LT(Dock("Tools").height(), 90);
    EXPECT_EQ(Dock("Tools").width(), Window().width());
    // It cannot fill the window.
    std::string const shown = Shown();
    GetWorkspace().SetFocusedTabPanel(WorkspaceUtils::FindFirstTabOfType(&GetWorkspace(), "Tools"));
    EXPECT_FALSE(GetWorkspace().CanToggleMaximization());
    // Called although CanToggleMaximization() says no: the call itself must leave the layout alone
    // as well.
    GetWorkspace().ToggleMaximization();
    EXPECT_EQ(Shown(), shown);
    // Its menu closes it, the only thing to do there.
    Answers answers;
    // The answer has to be ready before the click, because the menu is dealt with during the
    // click.
    answers.Menu(1);
    QTest::mouseClick(Dock("Tools").titleBarWidget()->findChild<QToolButton*>("PanelMenu"), Qt::LeftButton);
    EXPECT_THAT(answers.Seen().back().texts, ElementsAre(u"Close Panel"));
    EXPECT_EQ(WorkspaceUtils::FindFirstTabOfType(&GetWorkspace(), "Tools"), nullptr);
    Toggle("Tools");

    // The strip is open at this moment, so it becomes part of Small.
    Manager().SaveAs(u"Small");
    auto* const popup = WorkspaceUtils::FindFirstTabOfType(&GetWorkspace(), "Tools")
                            ->GetTypedControlForID<qelui::controls::UI_Popup>("Workspaces");
    EXPECT_EQ(popup->GetValueString(), u"Small");
    // "Default" has no tools, so the strip goes while its popup is at work
    qelui::testhelp::User::Pick(*popup, 0);
    // The pick has removed the panel that holds the popup, so the popup pointer must not be used
    // from here on.
    EXPECT_EQ(Manager().GetCurrentName(), u"Default");
    EXPECT_EQ(Shown(), "Queue* Watch Presets* Media* Log*");
    // Ends the application while the creator is still registered. As a local, the creator would
    // otherwise be destroyed before the fixture's app.
    app.reset();
}

// A panel from a layout, with a controller that writes down what is asked of it.
struct Controller : ulk::workspace::GenericPanelController {
    using GenericPanelController::GenericPanelController;
    void ConnectControls() override {
        sLog.push_back("connect");
        GetTabPanel()->GetTypedControlForID<qelui::controls::UI_StaticText>("Text")->SetValue(u"ready");
    }
    // Supplies the node for the widget of class "Special" in the layout file; other kinds get
    // null.
    Ptr<UI_Node> CreateCustomNode(UTF16String const& kind) override {
        return kind == u"Special" ? new UI_SubView : nullptr;
    }
    void PopulateFlyoutMenu(OS_Menu& menu) override { menu.AppendItem(u"Own", 12); }
    bool DoFlyoutMenuCommand(unsigned id) override {
        sLog.push_back("menu " + std::to_string(id));
        return true;
    }
    // Static because the creator makes the controller and the test holds no pointer to it. Nothing
    // clears it, so a second test with this controller would find the old entries.
    inline static std::vector<std::string> sLog;
};

TEST_F(Workspaces, APanelFromALayoutFillsItsFrameAndHasAMenu) {
    support::TempFolder folder;
    std::filesystem::create_directory(folder / "layouts");
    support::WriteFile(folder / "layouts/Generic.ui", R"(<ui version="4.0"><class>Generic</class>
        <widget class="QWidget" name="Root"><property name="geometry"><rect><x>0</x><y>0</y><width>300</width>
        <height>200</height></rect></property><layout class="QVBoxLayout"><item><widget class="QLabel" name="Text"/></item>
        <item><widget class="Special" name="Custom"/></item></layout></widget></ui>)");
    // Both creators get a function that refers to this object, so it is declared before them and
    // destroyed after them.
    ResourceManager const resources(Dir(qelcore::utility::UTF8to16(folder.Path())));
    ulk::workspace::GenericPanelCreator<Controller, ulk::workspace::GenericPanel> const creator(
        "Generic", "$$$/Test/Generic=Generic", 8, "Generic", [&] { return &resources; });
    ulk::workspace::GenericPanelCreator<Controller, ulk::workspace::GenericPanel> const broken(
        "Broken", "$$$/Test/Broken=Broken", 9, "Missing", [&] { return &resources; });
    // No layout file is called "Missing", so making the panel throws. It fails before
    // ConnectControls, since the log checked below holds a single "connect".
    EXPECT_THROW(Toggle("Broken"), std::exception);

    Toggle("Generic");
    qelui::testhelp::RunEvents();
    TabPanel* const panel = WorkspaceUtils::FindFirstTabOfType(&GetWorkspace(), "Generic");
    EXPECT_EQ(panel->GetTitle(), u"Generic");
    // The file gives Root a width of 300, but it has to take the size of the panel, which is more
    // than 400 wide.
    EXPECT_EQ(panel->GetNodeForID("Root")->UI_GetLocalRectF(), panel->UI_GetLocalRectF());
    EXPECT_GT(panel->UI_GetLocalRectF().width, 400);

    auto* const button = Dock("Generic").titleBarWidget()->findChild<QToolButton*>("PanelMenu");
    Answers answers;
    // 12 is the command that the controller adds as "Own", so choosing it ends in
    // DoFlyoutMenuCommand and writes "menu 12".
    answers.Menu(12);
    QTest::mouseClick(button, Qt::LeftButton);
    EXPECT_THAT(answers.Seen().back().texts, ElementsAre(u"Maximize Panel", u"Close Panel", u"Own"));
    EXPECT_THAT(Controller::sLog, ElementsAre("connect", "menu 12"));
    answers.Menu(ulk::workspace::GenericPanel::kClose);
    QTest::mouseClick(button, Qt::LeftButton);
    EXPECT_EQ(WorkspaceUtils::FindFirstTabOfType(&GetWorkspace(), "Generic"), nullptr);
}

TEST_F(Workspaces, TheWindowShowsHowFarTheQueueIs) {
    // 450 of 1000 shows as 45%. At 1000 of 1000 the work is done, and the percentage leaves the
    // title instead of staying at 100%.
    GetWorkspace().DrawDockProgress(450, 1000);
    EXPECT_EQ(GetWorkspace().GetDockProgress(), 450);
    EXPECT_TRUE(Window().windowTitle().startsWith("45%"));
    GetWorkspace().DrawDockProgress(1000, 1000);
    EXPECT_FALSE(Window().windowTitle().contains('%'));
}
}  // namespace
