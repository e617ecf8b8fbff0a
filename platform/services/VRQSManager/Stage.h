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

// The place in a panel where one page stands.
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
    // Takes the page away.
    void Close();
    static void PostEventNotification(StageEventType event, std::int32_t stageId);
};
class StageManager {
public:
    static StageManager& GetInstance();
    std::int32_t MakeStageID();
    void AddStage(Ptr<Stage> stage);
    // Its extension has none then, and can be loaded again.
    void RemoveStage(Ptr<Stage> stage);
    // There are no players, so it gives null.
    PinweldPlayer* CreatePlayer(PlayerOptions options);
    void DestroyPlayer(PinweldPlayer* player);
    static void GetPlayerVersionString(char* buffer, std::size_t size);
};
// Empty when there is none of that id.
Ptr<Stage> GetStage(std::int32_t id);
}  // namespace VRQSManager
