#pragma once
#include "platform/core/qelcore/ImmutableString.h"
#include "platform/core/qelcore/Text.h"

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
    // returns when the work has stopped
    virtual bool Abort() = 0;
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

// An operation on a worker thread: derive, write Run and GetDescription.
class WorkerOperation : public virtual IBatchOperation {
public:
    // with a station of its own
    WorkerOperation();
    qelcore::utility::ImmutableString GetStationID() override;
    // a second one throws: "mThreadedWorkQueue == NULL"
    bool Start() override;
    bool Abort() override;
    // runs on this thread; sends the same messages
    void StartSynchronous();
    // after the end: throws what Run threw, if it did
    void RethrowError() const;

protected:
    virtual void Run() = 0;
    // Run asks between two steps and returns soon when it is true
    bool GetAbort() const;
    // the fraction, then the text unless it is empty
    void NotifyProgress(float fraction, qelcore::UTF16String const& description = {});
};
}  // namespace ZKL
