#pragma once

#include <memory>

#include "platform/media/ML/MediaManager.h"
#include "platform/toolkit/ShortNames.h"
#include "platform/toolkit/qelui/controls/Choices.h"
#include "platform/toolkit/qelui/controls/Display.h"
#include "platform/toolkit/qelui/ui/Node.h"

namespace tethrixui {
// "UI_HotText_Reserved": what other programs keep. The rest is for encoding.
class SharedMemoryPrefPane : public UI_SubView {
public:
    explicit SharedMemoryPrefPane(std::shared_ptr<memorybalancer::MemoryBalancer>);
    // Gigabytes that are kept for other programs. It follows what the user types.
    double mValue;
    void Save();

private:
    void ShowRest();

    std::shared_ptr<memorybalancer::MemoryBalancer> const mBalancer;
    Ptr<qelui::controls::UI_HotTextNumber> mReserved;
    Ptr<qelui::controls::UI_StaticText> mRest;
};
// Shows how much memory is installed, reserved and free.
class SharedMemoryDetailsPane : public UI_SubView {
public:
    explicit SharedMemoryDetailsPane(std::shared_ptr<memorybalancer::MemoryBalancer>);
};
}  // namespace tethrixui
