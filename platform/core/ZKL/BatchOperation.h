#pragma once
#include "platform/core/qelcore/ImmutableString.h"
#include "platform/core/qelcore/Text.h"
#include "platform/core/qelcore/Threads.h"

#include <atomic>
#include <exception>
#include <functional>

#include "platform/core/ZKL/Interface.h"

namespace ZKL {
// Work that the progress dialog runs.
class IBatchOperation : public virtual ZKLUnknown {
public:
    // its messages go there, heard on the main thread
    virtual qelcore::utility::ImmutableString GetStationID() = 0;
    // the dialog's first line
    virtual qelcore::UTF16String GetDescription() = 0;
    // true when the work has begun; then OperationCompleteMessage comes exactly once
    virtual bool Start() = 0;
    // tells the work to end. It does not wait: a drive that does not answer may hold the work up
    virtual void Abort() = 0;
};
// 0 to 1
struct UpdateOperationProgressMessage {
    float fraction;
};
struct UpdateOperationSecondaryProgressMessage {
    float fraction;
};
struct UpdateOperationDescriptionMessage {
    qelcore::UTF16String text;
};
struct OperationCompleteMessage {};

// An operation on a worker thread: derive, write Run and GetDescription. It lives until its last message has been
// delivered and dies on the main thread, its station with it.
class WorkerOperation : public virtual IBatchOperation {
public:
    // with a station of its own
    WorkerOperation();
    ~WorkerOperation() override;
    qelcore::utility::ImmutableString GetStationID() override { return mStation; }
    // a second one throws: "mThreadedWorkQueue == NULL"
    bool Start() override;
    void Abort() override;
    // false also while an aborted one is still at work. What Run has written is read when it is true
    bool HasEnded() const { return mEnded; }
    // runs on this thread; sends the same messages
    void StartSynchronous();
    // after the end: throws what Run threw, if it did
    void RethrowError() const;

protected:
    virtual void Run() = 0;
    // Run asks between two steps and returns soon when it is true
    bool GetAbort() const { return mAbort; }
    // For what others may see of the work: the step comes wholly before Abort, or not at all. It has to be quick, since
    // Abort waits for it. False: not at all.
    bool DoUnlessAborted(std::function<void()> const& step);
    // the fraction, then the text unless it is empty
    void NotifyProgress(float fraction, qelcore::UTF16String const& description = {});

private:
    void RunAndTell();

    qelcore::utility::ImmutableString const mStation;
    std::atomic<bool> mStarted{false};
    std::atomic<bool> mAbort{false};
    std::atomic<bool> mEnded{false};
    // held by a step and by Abort
    qelcore::threads::RecursiveMutex mStep;
    std::exception_ptr mError;
};
}  // namespace ZKL
