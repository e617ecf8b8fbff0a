/*
 * Keeps at most one dock frame for a tab type in mFrames, and puts panels into these frames and
 * takes them out again. A frame outlives its panel, so a panel opened once more finds its old
 * place, and its state in mPanels. Presses and focus events of the whole application pass through
 * eventFilter to SetFocused, which tells the old and the new panel. While a docked panel is
 * maximized, mBehind holds the layout of them all; Open and Close put it back before they change
 * the layout. mMainPlace holds the rectangles that FitAroundMain works from after a resize, and is
 * emptied when docks move.
 */
#include "platform/workspace/native/PanelWindow.h"

#include <QApplication>
#include <QFocusEvent>
#include <QKeyEvent>
#include <QLayout>
#include <QMouseEvent>
#include <QTabBar>
#include <algorithm>
#include <utility>

#include "platform/core/qelcore/Error.h"
#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/native/TreeWidget.h"
#include "platform/toolkit/qelui/utility/Desktop.h"

namespace qelworkspace::workspace {
using qelcore::debug::RunGuarded;

PanelWindow::PanelWindow(Workspace& workspace) : mWorkspace(workspace) {
    setDockNestingEnabled(true);
    // While panels glide to their places, Qt crashes when the layout changes.
    setAnimated(false);
    setTabPosition(Qt::AllDockWidgetAreas, QTabWidget::North);
    resize(1280, 800);
    // Otherwise Qt would give the keyboard to some control, and so the focus to its panel, when the window comes up.
    setFocus();
    // On the application and not on this window, since presses and focus events go to the controls
    // inside the panels, also to those in floating ones.
    qApp->installEventFilter(this);
    // For a moment after the start Qt goes back to the saved layout with each new size.
    mSettled.setSingleShot(true);
    // Each resize starts the 400 ms anew, so FitAroundMain runs once more when the size has stayed
    // the same that long.
    mSettled.setInterval(400);
    connect(&mSettled, &QTimer::timeout, this, qOverload<>(&PanelWindow::FitAroundMain));
}

// The filter goes first, so that no focus event reaches SetFocused through it while the panels
// close.
PanelWindow::~PanelWindow() {
    qApp->removeEventFilter(this);
    CloseAll();
    // Docks still speak while they are destroyed.
    for (auto const& [type, frame] : mFrames) frame->disconnect(this);
}

PanelWindow::Frame* PanelWindow::FindFrame(std::string const& tabType) const {
    auto const found = mFrames.find(tabType);
    return found == mFrames.end() ? nullptr : found->second;
}

// Null also for a known frame whose panel has been closed.
TabPanel* PanelWindow::Find(std::string const& tabType) const {
    Frame const* const frame = FindFrame(tabType);
    return frame ? frame->Panel() : nullptr;
}

bool PanelWindow::IsInFront(TabPanel const& panel) const {
    Frame const* const frame = FrameOf(panel);
    return frame && frame->Panel() == &panel && frame->IsInFront();
}

// The list is a copy, so callers may close panels or create frames while they go through it.
std::vector<PanelWindow::Frame*> PanelWindow::OpenFrames() const {
    std::vector<Frame*> open;
    for (auto const& [type, frame] : mFrames)
        if (frame->Panel()) open.push_back(frame);
    return open;
}

PanelWindow::Frame& PanelWindow::CreateFrame(std::string const& tabType) {
    auto* const frame = new Frame(*this, tabType);
    for (auto const changed : {&QDockWidget::topLevelChanged, &QDockWidget::visibilityChanged})
        connect(frame, changed, this, &PanelWindow::UpdateTitles);
    // The kept rectangles no longer fit once a dock floats or lands. KeepMainPlace measures new
    // ones when they are next needed.
    connect(frame, &QDockWidget::topLevelChanged, this, [this] { mMainPlace = {}; });
    // A panel that is dropped loses the keyboard to the window when it arrives at its place.
    auto const returnKeyboard = [this, frame] {
        bool const hasLanded = frame->Panel() && frame->Panel() == mFocused && !frame->isFloating();
        if (hasLanded && !FrameAround(focusWidget())) GiveKeyboardTo(*frame->Panel());
    };
    // Queued, so that it looks at the focus only after Qt has finished with the drop.
    connect(frame, &QDockWidget::topLevelChanged, frame, returnKeyboard, Qt::QueuedConnection);
    connect(frame, &QDockWidget::dockLocationChanged, this, [this] {
        mMainPlace = {};
        UpdateTitles();
    });
    mFrames[tabType] = frame;
    return *frame;
}

// Qt names only the others of a group, so the frame itself is put in first. Frames without a
// panel, hidden ones and floating ones are left out. The object name decides between equal titles,
// which keeps the order the same from call to call.
std::vector<WorkspaceFrameBase*> PanelWindow::GroupOf(Frame& frame) const {
    std::vector<Frame*> group{&frame};
    QList<QDockWidget*> const behind = tabifiedDockWidgets(&frame);
    for (Frame* const open : OpenFrames())
        if (!open->isHidden() && !open->isFloating() && behind.contains(open)) group.push_back(open);
    // Several may have one title, such as the pages of extensions.
    std::ranges::sort(group, {}, [](Frame const* each) { return std::pair(each->windowTitle(), each->objectName()); });
    return group;
}

void PanelWindow::UpdateTitles() {
    for (Frame* const frame : OpenFrames()) frame->titleBarWidget()->update();
}

// Uses the frame of this tab type again if there is one, and throws on what the creator or the
// loading of the state throws. The panel gets its saved state before the frame gets the panel, and
// is marked as open last, so a failure leaves neither a half-loaded panel in the frame nor a new
// mark.
void PanelWindow::CreatePanel(TabType const& type) {
    Frame* const known = FindFrame(type.tabType);
    if (known) known->DropClosedPanel();
    Frame& frame = known ? *known : CreateFrame(type.tabType);
    try {
        Ptr<TabPanel> const panel = type.creator->CreateTabPanel(&mWorkspace, &frame);
        PropList* const saved = mPanels.FindSubList(type.tabType);
        if (PropList* const state = saved ? saved->FindSubList(kState) : nullptr) panel->DoLoadStateData(state);
        frame.SetPanel(panel);
        mPanels.GetOrCreateSubList(type.tabType)->SetIntValue(kOpen, 1);
    } catch (...) {
        // Only a frame made by this call is taken back. A known one stays, empty, and keeps its
        // place.
        if (!known) {
            mFrames.erase(type.tabType);
            delete &frame;
        }
        throw;
    }
}

// Needs a frame that has a panel. One that has an area, or whose place Qt remembers from
// restoreState, is left there, so ShowOpenFrames can call this for all open frames. Otherwise a
// strip goes to the top, and any other panel becomes a tab beside the focused one, or beside the
// first placed one, or goes to the left if there is none. Frames at the top are no neighbours, so
// that nothing becomes a tab of a strip.
void PanelWindow::PlaceNewFrame(Frame& frame) {
    if (dockWidgetArea(&frame) != Qt::NoDockWidgetArea || restoreDockWidget(&frame)) return;
    if (frame.Panel()->GetStripHeight() > 0) return addDockWidget(Qt::TopDockWidgetArea, &frame);
    auto const isPlaced = [this, &frame](Frame* other) {
        return other && other != &frame && !other->isFloating() && dockWidgetArea(other) != Qt::NoDockWidgetArea &&
               dockWidgetArea(other) != Qt::TopDockWidgetArea;
    };
    Frame* neighbour = mFocused ? FrameOf(*mFocused) : nullptr;
    if (!isPlaced(neighbour)) {
        auto const open = OpenFrames();
        auto const found = std::ranges::find_if(open, isPlaced);
        neighbour = found == open.end() ? nullptr : *found;
    }
    if (neighbour)
        tabifyDockWidget(neighbour, &frame);
    else
        addDockWidget(Qt::LeftDockWidgetArea, &frame);
}

void PanelWindow::Open(TabType type) {
    if (!Find(type.tabType)) {
        CreatePanel(type);
        // After CreatePanel, so that a panel that cannot be created leaves the maximized one as it
        // is; before PlaceNewFrame, because restoring the layout would undo the new place.
        EndMaximization();
        PlaceNewFrame(*FindFrame(type.tabType));
        mMainPlace = {};
    }
    BringToFront(*Find(type.tabType));
}

// A widget that is hidden with the keyboard passes it on to another control, and eventFilter would
// take that for a change of panel. The window itself lies in no frame, so focus there changes
// nothing.
void PanelWindow::TakeKeyboardFrom(QDockWidget const* dock) {
    if (FrameAround(QApplication::focusWidget()) == dock) setFocus();
}

void PanelWindow::BringToFront(TabPanel& panel) {
    Frame* const frame = FrameOf(panel);
    if (!frame) return;
    // It may be hidden because another panel is maximized.
    if (frame->isHidden()) EndMaximization();
    for (QDockWidget const* const behind : tabifiedDockWidgets(frame)) TakeKeyboardFrom(behind);
    frame->show();
    frame->raise();
}

// What can be reached with Tab and is not covered.
static bool TakesKeyboard(QWidget const* widget) {
    return widget->isVisible() && widget->isEnabled() && (widget->focusPolicy() & Qt::TabFocus);
}

void PanelWindow::GiveKeyboardTo(TabPanel& panel) {
    BringToFront(panel);
    // Told directly, since the focus may arrive later with the window's activation, which
    // eventFilter ignores. When it does arrive at once, SetFocused finds the same panel and
    // returns.
    SetFocused(&panel);
    // A control of this panel that has the keyboard already keeps it.
    if (FrameAround(QApplication::focusWidget()) == FrameOf(panel)) return;
    auto const controls = qelui::native::GetWidget(panel)->findChildren<QWidget*>();
    auto control = std::ranges::find_if(controls, [](QWidget const* each) {
        return TakesKeyboard(each) && dynamic_cast<qelui::native::TreeWidget const*>(each);
    });
    if (control == controls.end()) control = std::ranges::find_if(controls, TakesKeyboard);
    QWidget* const main = control == controls.end() ? qelui::native::GetWidget(panel) : *control;
    // As after the Tab key: it shows that it has the keyboard.
    main->window()->setAttribute(Qt::WA_KeyboardFocusChange);
    // From a floating panel the way leads back into this window, too.
    bool const isElsewhere = QApplication::activeWindow() && !main->isActiveWindow();
    // While no window of the application is active, a docked panel does not bring its window up.
    if (FrameOf(panel)->isFloating() || isElsewhere) main->window()->activateWindow();
    main->setFocus(Qt::TabFocusReason);
}

// The state is written to a list of its own first, so a panel that fails to save keeps the state
// from before.
void PanelWindow::KeepState(TabPanel& panel) {
    PropList state;
    if (RunGuarded("Saving a panel's state", [&] { panel.DoSaveStateData(&state); }))
        *mPanels.GetOrCreateSubList(panel.GetTabType())->GetOrCreateSubList(kState) = std::move(state);
}

// Does nothing for a panel that its frame no longer holds. The panel hears that it lost the focus
// and saves its state while it is still in the frame.
void PanelWindow::Close(TabPanel& panel) {
    Frame* const frame = FrameOf(panel);
    if (!frame || frame->Panel() != &panel) return;
    EndMaximization();
    // Only after EndMaximization, which puts the kept rectangles back.
    mMainPlace = {};
    if (mFocused == &panel) SetFocused(nullptr);
    if (mLastTouched == &panel) mLastTouched = nullptr;
    KeepState(panel);
    mPanels.GetOrCreateSubList(panel.GetTabType())->SetIntValue(kOpen, 0);
    RunGuarded("Closing a panel", [&] { panel.NotifyFrameIsClosing(); });
    TakeKeyboardFrom(frame);
    // Looked for before the release, while the frame still stands in its group, and raised after
    // it.
    Frame* const covered = frame->IsInFront() ? FindCoveredBy(*frame) : nullptr;
    frame->ReleasePanel();
    if (covered) covered->raise();
}

// The tab that was in front most recently: of two others with CoveredAt 3 and 8, the one with 8.
// Null when the frame stands alone.
PanelWindow::Frame* PanelWindow::FindCoveredBy(Frame& frame) const {
    Frame* latest = nullptr;
    for (Frame* const other : GroupOf(frame))
        if (other != &frame && (!latest || other->CoveredAt() > latest->CoveredAt())) latest = other;
    return latest;
}

void PanelWindow::CloseAll() {
    // Closing one panel may close another, so each frame is asked again whether it has one.
    for (Frame* const frame : OpenFrames())
        if (frame->Panel()) Close(*frame->Panel());
    for (auto const& [type, frame] : mFrames) frame->DropClosedPanel();
}

// A strip keeps its height, so it cannot fill the window.
bool PanelWindow::CanToggleMaximization() const {
    return HasMaximized() || (mFocused && mFocused->GetStripHeight() <= 0);
}

void PanelWindow::ToggleMaximization() {
    if (HasMaximized()) return EndMaximization();
    Frame* const focused = CanToggleMaximization() ? FrameOf(*mFocused) : nullptr;
    if (!focused) return;
    if (focused->isFloating()) return focused->setWindowState(focused->windowState() ^ Qt::WindowMaximized);
    // Must come before mBehind is filled: KeepMainPlace does nothing after that, and the
    // rectangles would be those of the maximized panel.
    KeepMainPlace();
    mBehind = saveState();
    for (Frame* const frame : OpenFrames()) {
        if (frame == focused || frame->isFloating()) continue;
        TakeKeyboardFrom(frame);
        frame->hide();
    }
}

void PanelWindow::EndMaximization() {
    if (mBehind.isEmpty()) return;
    qelui::utility::KeyFocusLock const focus;
    // restoreState moves docks, and their signals empty mMainPlace, hence the copy.
    MainPlace const place = mMainPlace;
    // What floats was never behind it, and the user may have moved it meanwhile.
    std::map<Frame*, QRect> floating;
    for (Frame* const frame : OpenFrames())
        if (frame->isFloating()) floating[frame] = frame->geometry();
    // mBehind is empty before the layout changes, so a call of EndMaximization from within returns
    // at once.
    restoreState(std::exchange(mBehind, {}));
    ShowOpenFrames();
    for (auto const& [frame, where] : floating)
        if (frame->isFloating()) frame->setGeometry(where);
    // The window may have got another size meanwhile.
    mMainPlace = place;
    // FitAroundMain measures the frames, so they need their new rectangles first.
    if (isVisible()) layout()->activate();
    FitAroundMain();
}

void PanelWindow::ShowOpenFrames() {
    for (auto const& [type, frame] : mFrames) {
        if (frame->Panel()) PlaceNewFrame(*frame);
        // Equal means wrong here: hidden with a panel, or shown without one. Restoring a layout
        // can leave both.
        if (frame->isHidden() == bool(frame->Panel())) frame->setVisible(frame->Panel());
    }
}

void PanelWindow::SetTargetTypes(std::vector<std::string> tabTypes) { mTargetTypes = std::move(tabTypes); }

void PanelWindow::SetFocused(TabPanel* panel) {
    // Focus moving between controls of one panel ends here, so the panel is not told again.
    if (panel == mFocused) return;
    // Changed before anyone is told, so that a panel that asks or moves the focus on meanwhile
    // meets the new value.
    Ptr<TabPanel> const before = std::exchange(mFocused, panel);
    Ptr<TabPanel> const now = panel;
    // Without target types every panel counts. With them, a press in some other panel leaves the
    // last target in mLastTouched.
    if (now && (mTargetTypes.empty() || std::ranges::count(mTargetTypes, now->GetTabType()) > 0)) mLastTouched = panel;
    if (before) RunGuarded("A panel lost the focus", [&] { before->UI_FocusChanged(qelui::ui::kLost); });
    // unless it has gone on meanwhile
    if (now && mFocused == panel)
        RunGuarded("A panel got the focus", [&] { now->UI_FocusChanged(qelui::ui::kGained); });
    UpdateTitles();
}

// A floating frame is a window itself, so the frame is tested first. The climb ends at any other
// window, so a dialog opened from a panel does not count as part of it.
PanelWindow::Frame* PanelWindow::FrameAround(QWidget* widget) const {
    for (; widget; widget = widget->parentWidget()) {
        if (auto* const frame = dynamic_cast<Frame*>(widget)) return frame;
        if (widget->isWindow()) return nullptr;
    }
    return nullptr;
}

// What floats came up before its window: the desktop does not know that it belongs above that. On Wayland it listens
// only when the window has been drawn.
void PanelWindow::LiftFloating() {
    for (Frame* const frame : OpenFrames()) {
        if (!frame->isFloating() || frame->isHidden()) continue;
        frame->hide();
        frame->show();
    }
}

bool PanelWindow::event(QEvent* event) {
    bool const done = QMainWindow::event(event);
    // The user may have moved the border between two panels.
    bool const hasPlaces = !mMainPlace.all.isEmpty() && mBehind.isEmpty();
    // Not while a panel is maximized, when the rectangles are not those of the real layout.
    if (event->type() == QEvent::MouseButtonRelease && hasPlaces) mMainPlace = FindMainPlace();
    if (event->type() == QEvent::Resize) {
        FitAroundMain();
        mSettled.start();
    }
    // A spontaneous show comes from the window system, as after minimizing, and does not count.
    if (event->type() == QEvent::Show && !event->spontaneous()) mHasComeUp = true;
    // Qt's own tabs are never seen, since the title bars name the panels.
    if (event->type() == QEvent::ChildPolished)
        if (auto* const tabs = qobject_cast<QTabBar*>(static_cast<QChildEvent*>(event)->child())) {
            tabs->setFocusPolicy(Qt::NoFocus);
            tabs->setUsesScrollButtons(false);
        }
    // The panels are drawn after their window.
    if (event->type() == QEvent::Paint && (drawn || mHasComeUp))
        QMetaObject::invokeMethod(
            this,
            [this] {
                // Several paints may queue this call before it runs. The exchanges let only the
                // first one act.
                if (std::exchange(mHasComeUp, false)) LiftFloating();
                if (drawn) std::exchange(drawn, nullptr)();
            },
            Qt::QueuedConnection);
    return done;
}

// Only watches: it returns false throughout, so each event still reaches its widget.
bool PanelWindow::eventFilter(QObject* object, QEvent* event) {
    // Before the layout hears of the new size.
    if (object == this && event->type() == QEvent::Resize) KeepMainPlace();
    bool const isPress = event->type() == QEvent::MouseButtonPress;
    if (!object->isWidgetType() || (!isPress && event->type() != QEvent::FocusIn)) return false;
    auto* const widget = static_cast<QWidget*>(object);
    Frame* frame = FrameAround(widget);
    // A title bar names the panels of its group, so the one whose name is pressed counts, not the
    // one that owns the bar.
    if (isPress && frame && widget == frame->titleBarWidget())
        frame = frame->NamedAt(static_cast<QMouseEvent*>(event)->position().toPoint());
    if (!frame || !frame->Panel()) return false;
    if (!isPress) {
        // the window has come up, and the focus is where it was
        if (static_cast<QFocusEvent*>(event)->reason() == Qt::ActiveWindowFocusReason) return false;
    } else if (Frame* const other = FrameAround(QApplication::focusWidget()); other && other != frame) {
        // The pressed widget may not take the keyboard itself, and it would stay in the other
        // panel. If it does take it, that happens after this.
        frame->window()->setFocus(Qt::MouseFocusReason);
    }
    SetFocused(frame->Panel());
    return false;
}

// The keyPressed hook comes first, and Qt gets what it does not take.
void PanelWindow::keyPressEvent(QKeyEvent* event) {
    if (!keyPressed || !keyPressed(*event)) QMainWindow::keyPressEvent(event);
}

}  // namespace qelworkspace::workspace
