#include <QApplication>
#include <QCloseEvent>
#include <QHBoxLayout>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QPainter>
#include <utility>

#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/native/Style.h"
#include "platform/toolkit/native/Widgets.h"
#include "platform/toolkit/qelui/ui/Theme.h"
#include "platform/toolkit/qelui/utility/Desktop.h"
#include "platform/workspace/native/PanelWindow.h"

namespace qelworkspace::workspace {
namespace {
using qelui::native::Mix;
using qelui::native::PictureButton;
using qelui::native::ThemeColor;
using qelui::native::ToQt;

// Keeps a closed panel until Qt deletes it, which is when the present event is over.
struct ClosedPanel : QObject {
    explicit ClosedPanel(Ptr<TabPanel> panel) : panel(std::move(panel)) {}
    Ptr<TabPanel> panel;
};

constexpr int kStandsOut = 24;

// Names the panels that share the place, and has the button of the panel menu. Who drags a name moves that panel.
class TitleBar : public QWidget {
public:
    TitleBar(PanelWindow& window, WorkspaceFrameBase& frame) : mWindow(window), mFrame(frame), mMenu(MakeMenuButton()) {
        setMouseTracking(true);
        setAttribute(Qt::WA_Hover);
        QObject::connect(mMenu, &QAbstractButton::clicked, &frame, [&frame] {
            frame.ShowPanelMenu({frame.widget()->width(), 0});
        });
        auto* const row = new QHBoxLayout(this);
        row->setContentsMargins(0, 2, 4, 2);
        row->addStretch();
        row->addWidget(mMenu);
    }

    WorkspaceFrameBase* NamedAt(QPoint point) const {
        for (Name const& name : Names())
            if (name.place.contains(point)) return name.frame;
        return &mFrame;
    }

protected:
    void paintEvent(QPaintEvent*) override {
        if (!mFrame.Panel()) return;
        QPainter painter(this);
        QColor const text = ThemeColor(qelui::ui::kTextColor), ground = ThemeColor(qelui::ui::kWindowColor);
        std::vector<Name> const names = Names();
        for (Name const& name : names) {
            bool const isFront = name.frame == &mFrame;
            bool const isUnderMouse = underMouse() && name.place.contains(mapFromGlobal(QCursor::pos()));
            QRect const place = name.place.adjusted(kPadding, 0, -kPadding, 0);
            painter.setPen(isFront || isUnderMouse ? text : Mix(text, ground, 0.3));
            painter.drawText(place, Qt::AlignVCenter | Qt::TextSingleLine,
                             fontMetrics().elidedText(name.frame->windowTitle(), Qt::ElideRight, place.width()));
            if (isFront && names.size() > 1)
                painter.fillRect(place.left(), height() - 2, place.width(), 2, Mix(ground, text, 0.5));
        }
        if (mFrame.Panel()->IsFocused()) painter.fillRect(0, 0, width(), 2, ThemeColor(qelui::ui::kFocusColor));
    }

    // A panel behind this one comes to the front and takes the drag over, as if it had been there before.
    void mousePressEvent(QMouseEvent* event) override {
        WorkspaceFrameBase* const named = NamedAt(event->position().toPoint());
        // Pulled out of the window that it fills, a panel would leave nothing there.
        if (named == &mFrame) return event->setAccepted(FillsWindow());
        mWindow.BringToFront(*named->Panel());
        if (event->button() == Qt::LeftButton) mDragged = named;
        HandOn(*event);
    }
    void mouseMoveEvent(QMouseEvent* event) override {
        update();
        // A dock that is pulled out is hidden for a moment.
        if (event->buttons() & Qt::LeftButton) mWindow.TakeKeyboardFrom(mDragged ? mDragged.data() : &mFrame);
        HandOn(*event);
    }
    // A click leads to the panel, as its keys do. After a drag it is the panel that hears of the release.
    void mouseReleaseEvent(QMouseEvent* event) override {
        WorkspaceFrameBase const& clicked = mDragged ? *mDragged : mFrame;
        HandOn(*event);
        mDragged = nullptr;
        if (event->button() == Qt::LeftButton && clicked.Panel()) mWindow.GiveKeyboardTo(*clicked.Panel());
    }
    void mouseDoubleClickEvent(QMouseEvent* event) override {
        bool const fillsWindow = FillsWindow();
        if (mWindow.HasMaximized() && event->button() == Qt::LeftButton) mWindow.ToggleMaximization();
        if (!fillsWindow) mousePressEvent(event);
    }
    void contextMenuEvent(QContextMenuEvent* event) override {
        NamedAt(event->pos())->ShowPanelMenu(mFrame.widget()->mapFromGlobal(event->globalPos()));
    }

private:
    struct Name {
        WorkspaceFrameBase* frame;
        QRect place;
    };
    static constexpr int kPadding = 8;

    bool FillsWindow() const { return mWindow.HasMaximized() && !mFrame.isFloating(); }

    static PictureButton* MakeMenuButton() {
        auto* const menu = new PictureButton(qelui::native::ToolkitPicture("PanelMenu_Sm"));
        menu->setObjectName("PanelMenu");
        menu->setFixedSize(22, 20);
        menu->setFocusPolicy(Qt::NoFocus);
        menu->setToolTip(ToQt(qelcore::ZString("$$$/qelworkspace/PanelMenu=Panel menu")));
        menu->setAccessibleName(menu->toolTip());
        return menu;
    }

    // From left to right, each narrower when there is no room for all.
    std::vector<Name> Names() const {
        std::vector<Name> names;
        int end = 0;
        for (WorkspaceFrameBase* const frame : mWindow.GroupOf(mFrame)) {
            int const width = fontMetrics().horizontalAdvance(frame->windowTitle()) + 1 + 2 * kPadding;
            names.push_back({frame, QRect(end, 0, width, height())});
            end += width;
        }
        if (int const room = mMenu->x(); end > room)
            for (Name& name : names)
                name.place = QRect(name.place.x() * room / end, 0, name.place.width() * room / end, height());
        return names;
    }

    void HandOn(QMouseEvent& event) {
        if (!mDragged) return event.ignore();
        QMouseEvent copy(event.type(), mDragged->mapFromGlobal(event.globalPosition()), event.globalPosition(),
                         event.button(), event.buttons(), event.modifiers());
        QCoreApplication::sendEvent(mDragged, &copy);
    }

    PanelWindow& mWindow;
    WorkspaceFrameBase& mFrame;
    PictureButton* mMenu;
    QPointer<WorkspaceFrameBase> mDragged;
};
}  // namespace

WorkspaceFrameBase::WorkspaceFrameBase(PanelWindow& window, std::string const& tabType)
    : QDockWidget(&window), mWindow(window) {
    setObjectName(QString::fromStdString(tabType));
    setTitleBarWidget(new TitleBar(window, *this));
    hide();
}

WorkspaceFrameBase* WorkspaceFrameBase::NamedAt(QPoint point) {
    return static_cast<TitleBar*>(titleBarWidget())->NamedAt(point);
}

void WorkspaceFrameBase::SetPanel(Ptr<TabPanel> panel) {
    mPanel = std::move(panel);
    setWindowTitle(ToQt(mPanel->GetTitle()));
    QWidget* const content = qelui::native::GetWidget(*mPanel);
    if (float const height = mPanel->GetStripHeight(); height > 0)
        content->setFixedHeight(int(height));
    else
        content->setProperty("leastSize", QSize(240, 100));  // Qt takes no more for one that is dropped at an edge
    // Otherwise its columns would jump each time that another panel covers it.
    QSizePolicy policy = content->sizePolicy();
    policy.setRetainSizeWhenHidden(true);
    content->setSizePolicy(policy);
    setWidget(content);
    ShowContent();
}

void WorkspaceFrameBase::ReleasePanel() {
    hide();
    setWidget(nullptr);
    qelui::native::GetWidget(*mPanel)->setParent(nullptr);
    mClosedPanel = new ClosedPanel(std::move(mPanel));
    mClosedPanel->deleteLater();
}

void WorkspaceFrameBase::DropClosedPanel() { delete mClosedPanel; }

void WorkspaceFrameBase::moveEvent(QMoveEvent* event) {
    QDockWidget::moveEvent(event);
    ShowContent();
}

// Qt moves a panel that another one covers out of the window, and leaves it visible: the keyboard and screen readers
// would still find what it holds. The frame itself stays visible, since a hidden dock counts as closed.
void WorkspaceFrameBase::ShowContent() {
    if (!mPanel) return;
    bool const isCovered = !isWindow() && (geometry().right() < 0 || geometry().bottom() < 0);
    if (isCovered == widget()->isHidden()) return;
    if (isCovered) {
        static int covered = 0;
        mCoveredAt = ++covered;
        mWindow.TakeKeyboardFrom(this);
    }
    widget()->setVisible(!isCovered);
}

// Over the main window, which has the same colours, nobody would see where a floating panel ends.
void WorkspaceFrameBase::paintEvent(QPaintEvent* event) {
    QDockWidget::paintEvent(event);
    if (!isFloating()) return;
    QPainter painter(this);
    painter.setPen(Mix(ThemeColor(qelui::ui::kWindowColor), ThemeColor(qelui::ui::kTextColor), 0.4));
    painter.drawRect(rect().adjusted(0, 0, -1, -1));
}

// A double click pulls a panel out or puts it back. Qt would leave it behind others there, and without the keyboard. So
// it does with one that is dropped after a drag, which holds the mouse until then.
bool WorkspaceFrameBase::event(QEvent* event) {
    if (event->type() == QEvent::MouseButtonPress) mFormerSize = isMaximized() ? normalGeometry().size() : QSize();
    bool const isDropped = event->type() == QEvent::MouseButtonRelease && mouseGrabber() == this;
    if (event->type() != QEvent::MouseButtonDblClick && !isDropped) {
        bool const done = QDockWidget::event(event);
        if (event->type() == QEvent::MouseButtonRelease) ShrinkAfterDrag();
        return done;
    }
    QRect const before(mapToGlobal(QPoint()), size());
    bool const wasFloating = isFloating();
    mWindow.TakeKeyboardFrom(this);
    bool const done = QDockWidget::event(event);
    // On Wayland Qt would keep it, and no other click would arrive anywhere.
    if (isDropped) releaseMouse();
    if (!mPanel || (isFloating() == wasFloating && !isDropped)) return done;
    if (!wasFloating && isFloating()) StandOutFrom(before);
    mWindow.GiveKeyboardTo(*mPanel);
    return done;
}

// One that filled the screen and was pulled away is no longer maximized, but the desktop leaves it as large.
void WorkspaceFrameBase::ShrinkAfterDrag() {
    QSize const size = std::exchange(mFormerSize, {});
    if (!size.isValid() || !isFloating() || isMaximized()) return;
    // The mouse still holds its title.
    setGeometry({QCursor::pos() - QPoint(size.width() / 2, titleBarWidget()->height() / 2), size});
}

// A panel that floats exactly over its old place looks as if nothing had happened.
void WorkspaceFrameBase::StandOutFrom(QRect const& before) {
    if ((pos() - before.topLeft()).manhattanLength() > kStandsOut) return;
    QPoint const middle = mWindow.frameGeometry().center();
    // Towards the middle of the window, so never off the screen.
    move(before.topLeft() + QPoint(before.center().x() > middle.x() ? -kStandsOut : kStandsOut,
                                   before.center().y() > middle.y() ? -kStandsOut : kStandsOut));
}

void WorkspaceFrameBase::ShowPanelMenu(QPoint place) {
    Ptr<TabPanel> const panel = mPanel;
    if (!panel) return;
    qelcore::debug::RunGuarded("A panel menu", [&] {
        Ptr<OS_Menu> const menu = qelui::utility::CreateOSMenu();
        panel->PopulateFlyoutMenu(*menu);
        int const chosen = qelui::ui::UI_DoContextMenu(*menu, *panel, {float(place.x()), float(place.y())});
        if (chosen != 0) panel->DoFlyoutMenuCommand(unsigned(chosen));
    });
}

void WorkspaceFrameBase::closeEvent(QCloseEvent* event) {
    event->ignore();
    // When the main window goes, Qt closes on Wayland what floats above it. At the next start it is there again.
    if (mPanel && mWindow.isVisible()) mWindow.Close(*mPanel);
}

void WorkspaceFrameBase::keyPressEvent(QKeyEvent* event) {
    // A docked one leaves it to the main window.
    if (isFloating() && mWindow.keyPressed && mWindow.keyPressed(*event)) return;
    QDockWidget::keyPressEvent(event);
}

}  // namespace qelworkspace::workspace
