#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/Interface.h"
#include "platform/encoding/RWTBatch/Types.h"

namespace RWT::PostProcess {
// 5: another "stopped", never given
enum ProcessState : std::int32_t { kWaiting = 0, kStopped = 1, kRunning = 2, kPaused = 3, kDone = 4, kFailed = 6 };
}  // namespace RWT::PostProcess
namespace RWTBatch {
// derive it, write the four virtual ones; the manager keeps the state. Stored when it is a BE::ISerializeable
// too
class IPostProcessItem : public virtual ZKL::ZKLUnknown {
public:
    virtual UTF16String GetDisplayName() const = 0;
    // a theme image
    virtual UTF8String GetIconName() const = 0;
    // path or address: link and clipboard
    virtual UTF16String GetDestination() const = 0;
    // On a worker, with the finished files. `progress` takes 0 to 1, or -1, and answers false to stop.
    virtual Result Run(std::vector<UTF16String> const& files, std::function<bool(float)> const& progress) = 0;

    RWT::PostProcess::ProcessState GetProcessState() const;
    // -1 unknown
    float GetProgress() const;
    UTF16String GetStatusText() const;
    // of a failure
    UTF16String GetStatusDetail() const;
};
// the finished files go there too: IPreset::GetDeliveryFolder()
Ref<IPostProcessItem> CreateCopyStep(UTF16String const& folder);

class IPostProcessManager : public virtual ZKL::ZKLUnknown {
public:
    // empty: all; returns when they have ended
    virtual void StopPostProcess(Ref<IPostProcessItem> step) = 0;
    // false while a step of it runs
    virtual bool CanModifyItem(IBatchItemRef item) const = 0;
};
}  // namespace RWTBatch
