#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <string>

#include "platform/core/ShortNames.h"
#include "platform/services/VRQSManager/Pinweld.h"
#include "platform/toolkit/ShortNames.h"
#include "platform/toolkit/qelui/ui/Node.h"

namespace VRQSManager {
enum StageEventType { kStage_Created = 0, kStage_Closed = 1, kStage_Shown = 5 };
namespace Event {
void SetStageEventCallback(std::function<void(StageEventType, std::int32_t stageId, bool)> callback);
}

// the place of one page
class Stage : public virtual qelcore::utility::RefCountedObject {
public:
    static Ptr<OS_View> CreateContainer(RectI const& bounds);
    void SetExtensionID(std::string const& id);
    std::string const& GetExtensionID() const;
    void SetStageID(std::int32_t id);
    std::int32_t GetStageID() const;
    void SetBounds(RectI const& bounds);
    RectI GetBounds() const;
    void SetContainer(Ptr<OS_View> container);
    Ptr<OS_View> GetToolkitView() const;
    void* GetNativeView() const;
    // drops the page
    void Close();
    static void PostEventNotification(StageEventType event, std::int32_t stageId);
};
class StageManager {
public:
    static StageManager& GetInstance();
    std::int32_t MakeStageID();
    void AddStage(Ptr<Stage> stage);
    // its extension has no stage then: GetStageID() is -1
    void RemoveStage(Ptr<Stage> stage);
    // always null
    PinweldPlayer* CreatePlayer(PlayerOptions options);
    void DestroyPlayer(PinweldPlayer* player);
    static void GetPlayerVersionString(char* buffer, std::size_t size);
};
// empty when there is none
Ptr<Stage> GetStage(std::int32_t id);
}  // namespace VRQSManager
