/*
 * Starts a whole program with six kinds of small panels and lets a test drive it and look at it. A
 * Creator enters itself in the shared TabTypes for as long as it lives, and through it a Panel is
 * made when its type is opened. The panels write into one log that belongs to the fixture, so a
 * test sees the order of events across them. Restart saves and then runs Start, which builds the
 * program again from its settings while the creators and the log live on.
 */
#pragma once

#include <gmock/gmock.h>

#include <QApplication>
#include <QDockWidget>
#include <QLineEdit>
#include <QMainWindow>
#include <QTest>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "platform/toolkit/native/Native.h"
#include "platform/workspace/qelworkspace/TabTypes.h"
#include "platform/workspace/qelworkspace/Workspace.h"
#include "platform/workspace/ulk/App.h"

// An application with small panels, for the tests of this folder.
namespace panels {
using namespace qelworkspace::workspace;

// Holds a text field and a number, which it saves. Writes down what happens to it.
class Panel : public TabPanel {
public:
    Panel(std::vector<std::string>& log, Workspace* workspace, WorkspaceFrameBase* frame, std::string const& type)
        : TabPanel(workspace, frame, qelcore::utility::UTF8to16(type), type),
          log(log),
          edit(qelui::native::MakeView(new QLineEdit)) {
        edit->UI_SetLocalRectF({10, 10, 80, 24});
        ChildPushBack(edit);
    }
    ~Panel() override { log.push_back("gone " + GetTabType()); }

    void UI_FocusChanged(qelui::ui::FocusChangeReason reason) override {
        // An entry reads "+Watch!" when Watch gains the focus and already counts as focused at
        // that moment, and "-Queue" when Queue loses it and no longer counts as focused.
        log.push_back((reason == qelui::ui::kGained ? "+" : "-") + GetTabType() + (IsFocused() ? "!" : ""));
    }
    void NotifyFrameIsClosing() override { log.push_back("closing " + GetTabType()); }
    void DoSaveStateData(PropList* list) override { list->SetIntValue("number", number); }
    void DoLoadStateData(PropList* list) override { list->GetIntValue("number", number); }
    void PopulateFlyoutMenu(OS_Menu& menu) override { menu.AppendItem(u"Entry", 7); }
    bool DoFlyoutMenuCommand(unsigned id) override {
        log.push_back("menu " + std::to_string(id));
        return true;
    }

    std::vector<std::string>& log;
    Ptr<OS_View> edit;
    int number = 0;
};

struct Creator : TabCreator {
    Creator(std::vector<std::string>& log, std::string type, int menuId) : log(log), type(std::move(type)) {
        // The member is meant here, since the parameter of the same name has been moved from.
        TabTypes::Get().Add({this->type, this->type, menuId, this});
    }
    ~Creator() override { TabTypes::Get().Remove(this); }
    Ptr<TabPanel> CreateTabPanel(Workspace* workspace, WorkspaceFrameBase* frame) const override {
        if (broken) throw std::runtime_error("no layout");
        if (whenCreated) whenCreated();
        return new Panel(log, workspace, frame, type);
    }
    std::vector<std::string>& log;
    std::string type;
    bool broken = false;
    std::function<void()> whenCreated;
};

struct PanelsTest : testing::Test {
    PanelsTest() { Start(); }

    // The program from the beginning; with settings when it has run before.
    void Start(std::function<void()> whenShown = [] {}) {
        // The old program has to be gone before the next is built; make_unique alone would build
        // the second while the first still lives. References and pointers to its panels and docks
        // end here.
        app.reset();
        // The last number is a width for Media, which stands at the left, and a height for Log,
        // which stands below another. Inspector has no row and so is closed at first.
        app = std::make_unique<ulk::app::App>(std::vector<PanelPlace>{{"Media", PanelPlace::Left, "", 300},
                                                                      {"Presets", PanelPlace::Below, "Media", 200},
                                                                      {"Queue", PanelPlace::Right, "", 500},
                                                                      {"Log", PanelPlace::Below, "Queue", 150},
                                                                      {"Watch", PanelPlace::Behind, "Queue", 0}});
        app->LoadSettings();
        GetWorkspace().GetMainTopLevelWindow()->UI_Show(true);
        // Comes before the wait that lets events run, so a test can act while the window is still
        // opening. By then app already holds the new program.
        whenShown();
        QTest::qWait(1);
    }
    void Restart() {
        EXPECT_EQ(app->SaveSettings(), ZKL::kResult_OK);
        Start();
    }

    Workspace& GetWorkspace() { return *app->GetWorkspace(); }
    QMainWindow& Window() {
        return *static_cast<QMainWindow*>(qelui::native::GetWidget(*GetWorkspace().GetMainTopLevelWindow()));
    }
    Panel* Find(std::string const& type) {
        return static_cast<Panel*>(WorkspaceUtils::FindFirstTabOfType(&GetWorkspace(), type));
    }
    void Toggle(std::string const& type, bool close = false) {
        WorkspaceUtils::ToggleTabState(&GetWorkspace(), type, close);
    }
    // The panel must be open, here and in Edit, as both dereference what they find.
    QDockWidget& Dock(std::string const& type) {
        return *Window().findChild<QDockWidget*>(QString::fromStdString(type));
    }
    QLineEdit& Edit(std::string const& type) {
        return *static_cast<QLineEdit*>(qelui::native::GetWidget(*Find(type)->edit));
    }
    // what is open, and "*" for what is in front
    std::string Shown() {
        std::string shown;
        // The order is that of the menu numbers, not of the layout or of registration: Presets
        // with 3 comes before Media with 4, though it is entered later.
        for (TabType const& type : TabTypes::Get().GetAll()) {
            bool inFront = false;
            if (!WorkspaceUtils::TabIsShown(&GetWorkspace(), type.tabType, inFront)) continue;
            shown += (shown.empty() ? "" : " ") + type.tabType + (inFront ? "*" : "");
        }
        return shown;
    }
    std::vector<std::string> TakeLog() { return std::exchange(log, {}); }

    // The log stands before the creators, which keep a reference to it. The program comes last and
    // so is destroyed first, while its panels can still write their "gone" entries.
    std::vector<std::string> log;
    Creator queue{log, "Queue", 1};
    Creator watch{log, "Watch", 2};
    Creator media{log, "Media", 4};
    Creator presets{log, "Presets", 3};
    Creator logPanel{log, "Log", 5};
    Creator inspector{log, "Inspector", 6};
    std::unique_ptr<ulk::app::App> app;
};
}  // namespace panels
