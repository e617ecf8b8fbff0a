#include "platform/toolkit/qelui/ui/NodeManager.h"

#include <QApplication>

#include "platform/core/qelcore/Threads.h"
#include "platform/toolkit/native/LayoutTexts.h"
#include "platform/toolkit/native/MenuKey.h"
#include "platform/toolkit/native/Modal.h"
#include "platform/toolkit/native/NodeWidget.h"
#include "platform/toolkit/native/Style.h"
#include "platform/toolkit/native/Timers.h"
#include "platform/toolkit/native/ToolTip.h"
#include "platform/toolkit/native/TreeAccess.h"

namespace qelui::ui {

void Executor::Post(std::function<void()> call, int delayMs) {
    if (delayMs <= 0) return qelcore::threads::AsyncCallFromMainThread(std::move(call));
    if (qelcore::threads::CurrentThreadIsMainThread()) return native::CallLater(std::move(call), delayMs);
    qelcore::threads::AsyncCallFromMainThread([call, delayMs] { native::CallLater(call, delayMs); });
}

bool Executor::CanWaitForWork() const {
    for (QWidget const* const window : QApplication::topLevelWidgets()) {
        if (window->isVisible()) return true;
    }
    return false;
}

UI_NodeManager* UI_NodeManager::Get() {
    static UI_NodeManager* const manager = new UI_NodeManager;
    return manager;
}

UI_NodeManager::UI_NodeManager() : mResources(qelcore::filesupport::commondirs::ResourcesDir()) {
    if (!qApp) return;
    qelcore::threads::SetMainThreadWaker([] {
        if (qApp) QMetaObject::invokeMethod(qApp, qelcore::threads::RunMainThreadCalls, Qt::QueuedConnection);
    });
    // File dialogs are Qt's own here. Without this the desktop's would be made as well, which takes up to a second.
    QCoreApplication::setAttribute(Qt::AA_DontUseNativeDialogs);
    native::TranslateLayouts();
    native::TreeAccess::Install();
    native::InstallMenuKey();
    native::ApplyTheme();
    QObject::connect(qApp, &QApplication::focusChanged, native::NodeWidget::MoveFocus);
}

OS_Window* UI_NodeManager::GetModalWindow() const { return native::ModalWindow(); }

UI_SuspendToolTips::UI_SuspendToolTips() { native::SuspendToolTips(true); }

UI_SuspendToolTips::~UI_SuspendToolTips() { native::SuspendToolTips(false); }

}  // namespace qelui::ui
