#include <QCloseEvent>
#include <QHBoxLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QPainter>

#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/native/Widgets.h"
#include "platform/toolkit/qelui/ui/Theme.h"
#include "platform/toolkit/qelui/utility/Desktop.h"
#include "platform/workspace/native/PanelWindow.h"

namespace qelworkspace::workspace {
namespace {
using qelui::native::PictureButton;
using qelui::native::ToQt;

// Keeps a closed panel until Qt deletes it, which is when the present event is over.
struct ClosedPanel : QObject {
    explicit ClosedPanel(Ptr<TabPanel> panel) : panel(std::move(panel)) {}
    Ptr<TabPanel> panel;
};

// The panel's name and the button of its menu. Dragging it moves the panel.
class TitleBar : public QWidget {
public:
    explicit TitleBar(WorkspaceFrameBase& frame) : mFrame(frame) {
        auto* const title = new QLabel(frame.windowTitle());
        title->setTextFormat(Qt::PlainText);
        QObject::connect(&frame, &QWidget::windowTitleChanged, title, &QLabel::setText);

        auto* const menu =
            new PictureButton([](bool enabled) { return qelui::native::ToolkitPicture("PanelMenu_Sm", enabled); });
        menu->setObjectName("PanelMenu");
        menu->setFixedSize(22, 20);
        menu->setFocusPolicy(Qt::NoFocus);
        menu->setToolTip(ToQt(qelcore::ZString("$$$/qelworkspace/PanelMenu=Panel menu")));
        menu->setAccessibleName(menu->toolTip());
        QObject::connect(menu, &QAbstractButton::clicked, &frame, [&frame] { frame.ShowPanelMenu(); });

        auto* const row = new QHBoxLayout(this);
        row->setContentsMargins(8, 2, 4, 2);
        row->addWidget(title, 1);
        row->addWidget(menu);
    }

protected:
    void paintEvent(QPaintEvent*) override {
        if (!mFrame.Panel() || !mFrame.Panel()->IsFocused()) return;
        auto const color = qelui::ui::GetColor(qelui::ui::kFocusColor);
        QPainter(this).fillRect(0, 0, width(), 2, QColor::fromRgbF(color.r, color.g, color.b, color.a));
    }

private:
    WorkspaceFrameBase& mFrame;
};
}  // namespace

WorkspaceFrameBase::WorkspaceFrameBase(std::string const& tabType) {
    setObjectName(QString::fromStdString(tabType));
    setTitleBarWidget(new TitleBar(*this));
    hide();
}

void WorkspaceFrameBase::SetPanel(Ptr<TabPanel> panel) {
    mPanel = std::move(panel);
    setWindowTitle(ToQt(mPanel->GetTitle()));
    QWidget* const content = qelui::native::GetWidget(*mPanel);
    if (float const height = mPanel->GetStripHeight(); height > 0) content->setFixedHeight(int(height));
    setWidget(content);
}

void WorkspaceFrameBase::ReleasePanel() {
    hide();
    setWidget(nullptr);
    qelui::native::GetWidget(*mPanel)->setParent(nullptr);
    mClosedPanel = new ClosedPanel(std::move(mPanel));
    mClosedPanel->deleteLater();
}

void WorkspaceFrameBase::DropClosedPanel() { delete mClosedPanel; }

void WorkspaceFrameBase::ShowPanelMenu() {
    Ptr<TabPanel> const panel = mPanel;
    if (!panel) return;
    qelcore::debug::RunGuarded("A panel menu", [&] {
        Ptr<OS_Menu> const menu = qelui::utility::CreateOSMenu();
        panel->PopulateFlyoutMenu(*menu);
        int const chosen = qelui::ui::UI_DoContextMenu(*menu, *panel, {panel->UI_GetLocalRectF().width, 0});
        if (chosen != 0) panel->DoFlyoutMenuCommand(unsigned(chosen));
    });
}

void WorkspaceFrameBase::closeEvent(QCloseEvent* event) {
    event->ignore();
    if (closeAsked) closeAsked();
}

void WorkspaceFrameBase::keyPressEvent(QKeyEvent* event) {
    // A docked one leaves it to the main window.
    if (isFloating() && keyPressed && keyPressed(*event)) return;
    QDockWidget::keyPressEvent(event);
}

}  // namespace qelworkspace::workspace
