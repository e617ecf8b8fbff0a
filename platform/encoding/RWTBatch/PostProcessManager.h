#pragma once

#include <memory>
#include <vector>

#include "platform/core/qelcore/Threads.h"
#include "platform/encoding/RWTBatch/Output.h"
#include "platform/encoding/RWTBatch/PostProcess.h"

namespace RWTBatch {
// Runs the steps after the encode, one at a time, while the queue goes on. The states of all steps are read and changed
// under the queue's lock.
class PostProcessManager final : public IPostProcessManager {
public:
    static PostProcessManager& Get();

    void StopPostProcess(Ref<IPostProcessItem> step) override;
    bool CanModifyItem(IBatchItemRef item) const override;
    // Runs a step or has yet to, also for outputs that have left the queue.
    bool IsBusy() const;

    // For the encoder: an output is done, with these files.
    void Begin(Ref<Output> const& output, std::vector<UTF16String> const& files);
    void SetPaused(bool paused);

    using State = RWT::PostProcess::ProcessState;
    // The output is encoded anew, and the steps that have ended wait for that.
    static void Rewind(QueueLock& lock, Output& output);
    // From an earlier session; one that had not ended then was stopped with it.
    static void Restore(QueueLock const& lock, Ref<IPostProcessItem> const& step, State state);

private:
    void RunSteps(Output& output, std::vector<UTF16String> const& files);
    // False: it was stopped or has failed.
    bool RunStep(Output& output, Ref<IPostProcessItem> const& step, std::vector<UTF16String> const& files);
    static bool IsStopped(IPostProcessItem const& step);
    // Waits while paused; false: stop.
    bool Report(Output& output, Ref<IPostProcessItem> const& step, float progress);
    static void SetState(QueueLock& lock, Output& output, Ref<IPostProcessItem> const& step, State state);

    qelcore::threads::AsyncExecutor mWorker;
    qelcore::threads::Gate mUnpaused{true};
    std::vector<Ref<IPostProcessItem>> mWaiting;  // asked for and not begun yet
    Ref<Output> mRunningOutput;
    Ref<IPostProcessItem> mRunning;
    std::shared_ptr<qelcore::threads::Gate> mRunningEnded;
};

bool IsCopyStep(Ref<IPostProcessItem> const& step);
}  // namespace RWTBatch
