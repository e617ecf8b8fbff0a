#pragma once

#include <memory>

#include "platform/media/ML/MediaManager.h"
#include "platform/toolkit/ShortNames.h"
#include "platform/toolkit/qelui/ui/Node.h"

namespace tethrixui {
class SharedMemoryPrefPane : public UI_SubView {
public:
    explicit SharedMemoryPrefPane(std::shared_ptr<memorybalancer::MemoryBalancer>);
    // Gigabytes that are kept for other programs. It follows what the user types.
    double mValue;
    void Save();
};
// Shows how much memory is installed, reserved and free.
class SharedMemoryDetailsPane : public UI_SubView {
public:
    explicit SharedMemoryDetailsPane(std::shared_ptr<memorybalancer::MemoryBalancer>);
};
}  // namespace tethrixui
