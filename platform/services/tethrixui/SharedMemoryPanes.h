#pragma once

#include <memory>

#include "platform/media/ML/MediaManager.h"
#include "platform/toolkit/ShortNames.h"
#include "platform/toolkit/qelui/ui/Node.h"

namespace tethrixui {
class SharedMemoryPrefPane : public UI_SubView {
public:
    explicit SharedMemoryPrefPane(std::shared_ptr<memorybalancer::MemoryBalancer>);
    // gigabytes kept for other programs; follows the user's edits
    double mValue;
    void Save();
};
// installed, reserved, free
class SharedMemoryDetailsPane : public UI_SubView {
public:
    explicit SharedMemoryDetailsPane(std::shared_ptr<memorybalancer::MemoryBalancer>);
};
}  // namespace tethrixui
