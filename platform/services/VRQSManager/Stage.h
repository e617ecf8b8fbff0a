#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <utility>

#include "platform/core/ShortNames.h"
#include "platform/services/VRQSManager/Pinweld.h"
#include "platform/toolkit/ShortNames.h"
#include "platform/toolkit/qelui/ui/Node.h"

namespace VRQSManager {
// The place in a panel where one page stands.
class Stage : public virtual qelcore::utility::RefCountedObject {
public:
    static Ptr<OS_View> CreateContainer(RectI const& bounds);
    void SetExtensionID(std::string const& id) { mExtensionID = id; }
    std::string const& GetExtensionID() const { return mExtensionID; }
    void SetStageID(std::int32_t id) { mStageID = id; }
    std::int32_t GetStageID() const { return mStageID; }
    // The program may refuse it.
    void SetBounds(RectI const& bounds);
    RectI GetBounds() const { return mBounds; }
    void SetContainer(Ptr<OS_View> container) { mContainer = std::move(container); }
    Ptr<OS_View> GetToolkitView() const { return mContainer; }
    void* GetNativeView() const;
    // Takes the page away.
    void Close();

private:
    std::string mExtensionID;
    std::int32_t mStageID = -1;
    RectI mBounds{};
    Ptr<OS_View> mContainer;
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
