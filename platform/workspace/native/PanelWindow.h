#pragma once

#include <QByteArray>
#include <QDockWidget>
#include <QMainWindow>
#include <QPointer>
#include <QTimer>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "platform/workspace/qelworkspace/ManagerBase.h"
#include "platform/workspace/qelworkspace/TabPanel.h"
#include "platform/workspace/qelworkspace/TabTypes.h"

// The main window with its docks. For sources of the workspace room only.
namespace qelworkspace::workspace {
class PanelWindow;

// The dock of a panel. It stays behind, empty and hidden, when its panel is closed, so that the panel can come back to
// its place.
class WorkspaceFrameBase : public QDockWidget {
public:
    WorkspaceFrameBase(PanelWindow& window, std::string const& tabType);

    TabPanel* Panel() const { return mPanel.get(); }
    void SetPanel(Ptr<TabPanel> panel);
    // Hides the frame. The panel lives until the event is over that closed it, often one of its own.
    void ReleasePanel();
    // what is left of a closed panel
    void DropClosedPanel();

    bool IsInFront() const { return !visibleRegion().isEmpty(); }
    void ShowPanelMenu(QPoint inPanel);
    // the panel whose name stands at this point of the title bar; beside all names its own
    WorkspaceFrameBase* NamedAt(QPoint point);
    // Grows with each panel that another one covers. 0: never covered.
    int CoveredAt() const { return mCoveredAt; }

protected:
    void closeEvent(QCloseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void moveEvent(QMoveEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    bool event(QEvent* event) override;

private:
    void ShowContent();
    void ShrinkAfterDrag();
    void StandOutFrom(QRect const& before);

    PanelWindow& mWindow;
    Ptr<TabPanel> mPanel;
    int mCoveredAt = 0;
    // while the mouse is down on one that fills the screen
    QSize mFormerSize;
    QPointer<QObject> mClosedPanel;
};

class PanelWindow : public QMainWindow {
public:
    explicit PanelWindow(Workspace& workspace);
    ~PanelWindow() override;

    // null when it is not open
    TabPanel* Find(std::string const& tabType) const;
    bool IsInFront(TabPanel const& panel) const;
    // no panel is open
    bool IsEmpty() const { return OpenFrames().empty(); }
    // Opens it, or brings it to the front. What its creator throws reaches the caller and leaves nothing behind.
    void Open(TabType type);
    void BringToFront(TabPanel& panel);
    // to its list, or to its first control when it has none
    void GiveKeyboardTo(TabPanel& panel);
    // the first of the target types that is in sight
    void GiveKeyboardToMain();
    void Close(TabPanel& panel);
    void CloseAll();
    bool CanToggleMaximization() const;
    void ToggleMaximization();
    // a docked panel fills the window
    bool HasMaximized() const { return !mBehind.isEmpty(); }
    // Those that share a place, each behind the others, this one among them. In the order of their names.
    std::vector<WorkspaceFrameBase*> GroupOf(WorkspaceFrameBase& frame) const;

    TabPanel* Focused() const { return mFocused; }
    TabPanel* LastTouched() const { return mLastTouched; }
    void SetFocused(TabPanel* panel);
    void SetTargetTypes(std::vector<std::string> tabTypes);
    // Before a dock goes out of sight. Otherwise Qt would hand the keyboard, and so the focus, to just any other panel.
    void TakeKeyboardFrom(QDockWidget const* dock);

    // places and states of all panels
    PropList SaveLayout();
    // false when the list holds no layout; then nothing has changed
    bool LoadLayout(PropList const& saved);
    void ApplyLayout(std::vector<PanelPlace> const& wanted);

    // asked for each key that no control has used; true: taken
    std::function<bool(QKeyEvent const&)> keyPressed;
    // called once, when the window has been drawn the next time
    std::function<void()> drawn;

protected:
    bool event(QEvent* event) override;
    bool eventFilter(QObject* object, QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    // Qt's own would list the docks, also the empty ones.
    QMenu* createPopupMenu() override { return nullptr; }
    void setVisible(bool visible) override;

private:
    using Frame = WorkspaceFrameBase;
    // where the main panel stands among all that are docked
    struct MainPlace {
        QRect panel, all;
    };

    Frame* FindFrame(std::string const& tabType) const;
    Frame* FrameOf(TabPanel const& panel) const { return FindFrame(panel.GetTabType()); }
    // the frame around a widget; null when it lies in another window
    Frame* FrameAround(QWidget* widget) const;
    std::vector<Frame*> OpenFrames() const;

    Frame& CreateFrame(std::string const& tabType);
    void CreatePanel(TabType const& type);
    // Closes all others and opens what is missing, with the states in `panels`, or those from before when it is null.
    // What cannot be opened is left out.
    void ShowOnly(std::vector<std::string> const& tabTypes, PropList const* panels);
    void ApplySizes(std::vector<PanelPlace> const& places);
    // The first of the target types that is docked and in sight: what the user works with. Null when there is none.
    Frame* FindMain() const;
    // What takes the room that comes: the main panel, else what covers it, else any that is docked.
    Frame* FindAtMainPlace() const;
    MainPlace FindMainPlace() const;
    void KeepMainPlace();
    void FitAroundMain();
    void FitAroundMain(Qt::Orientation direction);
    void PlaceNewFrame(Frame& frame);
    void ShowOpenFrames();
    void LiftFloating();
    void EndMaximization();
    void KeepState(TabPanel& panel);
    void UpdateTitles();
    // the one that stood in front before this one covered it; null when it shares its place with none
    Frame* FindCoveredBy(Frame& frame) const;

    Workspace& mWorkspace;
    std::map<std::string, Frame*> mFrames;
    // A list for each type: whether the user has it open, and what it saved. Types that are unknown now, and panels
    // that failed to open, keep theirs.
    PropList mPanels;
    static constexpr char kOpen[] = "open";
    static constexpr char kState[] = "state";
    TabPanel* mFocused = nullptr;
    TabPanel* mLastTouched = nullptr;
    std::vector<std::string> mTargetTypes;
    // the layout behind a maximised panel
    QByteArray mBehind;
    // as the user left it; empty: to be looked up when the window changes
    MainPlace mMainPlace;
    QTimer mSettled;
    // but has not been drawn yet
    bool mHasComeUp = false;
};

}  // namespace qelworkspace::workspace
