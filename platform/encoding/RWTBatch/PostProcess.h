#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/Interface.h"
#include "platform/encoding/RWTBatch/Types.h"

namespace RWT::PostProcess {
// 5 is another "stopped", which nobody gives.
enum ProcessState : std::int32_t { kWaiting = 0, kStopped = 1, kRunning = 2, kPaused = 3, kDone = 4, kFailed = 6 };
}  // namespace RWT::PostProcess

namespace RWTBatch {
// A step after the encode. Derive it and write the four virtual operations; the manager runs it and keeps its state.
// It is stored with its output when it is a BE::ISerializeable too.
class IPostProcessItem : public virtual ZKL::ZKLUnknown {
public:
    virtual UTF16String GetDisplayName() const = 0;
    // A theme image.
    virtual UTF8String GetIconName() const = 0;
    // Path or address.
    virtual UTF16String GetDestination() const = 0;
    // On a worker, with the finished files. `progress` takes 0 to 1, or -1 for unknown, and answers false to stop. What
    // it throws is a failure too, and its text the detail.
    virtual Result Run(std::vector<UTF16String> const& files, std::function<bool(float)> const& progress) = 0;

    RWT::PostProcess::ProcessState GetProcessState() const;
    // -1: unknown.
    float GetProgress() const;
    // Empty while it waits.
    UTF16String GetStatusText() const;
    // Of a failure.
    UTF16String GetStatusDetail() const;

private:
    friend class PostProcessManager;
    RWT::PostProcess::ProcessState mState = RWT::PostProcess::kWaiting;
    float mProgress = 0;
    bool mStop = false;
    UTF16String mDetail;
};

// The finished files go into the folder too.
Ref<IPostProcessItem> CreateCopyStep(UTF16String const& folder);

class IPostProcessManager : public virtual ZKL::ZKLUnknown {
public:
    // Returns when the step has ended; without one, when all have.
    virtual void StopPostProcess(Ref<IPostProcessItem> step) = 0;
    // False while a step of it runs.
    virtual bool CanModifyItem(IBatchItemRef item) const = 0;
};
}  // namespace RWTBatch
