#include "platform/services/VRQSManager/Stage.h"

#include <QVBoxLayout>
#include <QWidget>
#include <algorithm>
#include <cstdio>
#include <vector>

#include "platform/services/VRQSManager/Extension.h"
#include "platform/services/VRQSManager/native/HostState.h"
#include "platform/toolkit/native/Native.h"

namespace VRQSManager {
namespace {
std::vector<Ptr<Stage>> sStages;
}

Ptr<OS_View> Stage::CreateContainer(RectI const& bounds) {
    auto* const widget = new QWidget;
    auto* const layout = new QVBoxLayout(widget);
    layout->setContentsMargins({});
    layout->addStretch();
    Ptr<OS_View> const view = qelui::native::MakeView(widget);
    view->UI_SetLocalRectF(RectF(float(bounds.x), float(bounds.y), float(bounds.width), float(bounds.height)));
    return view;
}

void Stage::SetBounds(RectI const& bounds) {
    IApplication* const application = GetHost().application.get();
    if (application && !application->AllowStageResize(mStageID)) return;
    mBounds = bounds;
    if (!mContainer) return;
    // The container may reach below its panel. The page does not, so that the user can scroll to its end.
    for (QObject* const child : qelui::native::GetWidget(*mContainer)->children())
        if (child->isWidgetType()) static_cast<QWidget*>(child)->setMaximumHeight(std::max(bounds.height, 1));
}

void* Stage::GetNativeView() const { return mContainer ? qelui::native::GetWidget(*mContainer) : nullptr; }

void Stage::Close() {
    if (!mContainer) return;
    // One of the page's own events may be under way.
    for (QObject* const child : qelui::native::GetWidget(*mContainer)->children())
        if (child->isWidgetType()) child->deleteLater();
}

StageManager& StageManager::GetInstance() {
    static StageManager manager;
    return manager;
}

std::int32_t StageManager::MakeStageID() {
    static std::int32_t last = 0;
    return ++last;
}

void StageManager::AddStage(Ptr<Stage> stage) { sStages.push_back(std::move(stage)); }

void StageManager::RemoveStage(Ptr<Stage> stage) {
    std::erase(sStages, stage);
    Ptr<IExtension> const extension = GetExtensionByID(stage->GetExtensionID());
    if (extension && extension->GetStageID() == stage->GetStageID()) extension->SetStageID(-1);
}

PinweldPlayer* StageManager::CreatePlayer(PlayerOptions) { return nullptr; }
void StageManager::DestroyPlayer(PinweldPlayer*) {}

void StageManager::GetPlayerVersionString(char* buffer, std::size_t size) { std::snprintf(buffer, size, "none"); }

Ptr<Stage> GetStage(std::int32_t id) {
    auto const found = std::ranges::find(sStages, id, [](Ptr<Stage> const& stage) { return stage->GetStageID(); });
    return found == sStages.end() ? nullptr : *found;
}

}  // namespace VRQSManager
