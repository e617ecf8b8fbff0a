#include "platform/core/ZKL/BatchOperation.h"

#include "platform/core/ZKL/Station.h"
#include "platform/core/qelcore/Error.h"

namespace ZKL {

WorkerOperation::WorkerOperation() : mStation(StationRegistry::RegisterUniqueStation()) {}

WorkerOperation::~WorkerOperation() { StationRegistry::DisposeStation(mStation); }

bool WorkerOperation::Start() {
    qelcore::config::Require(!mStarted.exchange(true), "mThreadedWorkQueue == NULL");
    mIdle.Close();
    bool const begun = qelcore::debug::RunGuarded("Starting an operation", [this] {
        qelcore::threads::AsyncExecutor().AsyncCall([self = InterfaceRef(this)]() mutable {
            self->RunAndTell();
            // The last reference may be this one, and only the main thread may delete the object.
            qelcore::threads::AsyncCallFromMainThread([self = std::move(self)] {});
        });
    });
    if (!begun) mIdle.Open();
    return begun;
}

void WorkerOperation::StartSynchronous() {
    mIdle.Close();
    RunAndTell();
}

void WorkerOperation::RunAndTell() {
    try {
        Run();
    } catch (...) {
        mError = std::current_exception();
        qelcore::debug::ReportException("An operation");
    }
    StationUtils::PostMessageToUIThread(mStation, OperationCompleteMessage{});
    mIdle.Open();
}

bool WorkerOperation::Abort() {
    mAbort = true;
    return mIdle.PassThrough();
}

void WorkerOperation::RethrowError() const {
    if (mError) std::rethrow_exception(mError);
}

void WorkerOperation::NotifyProgress(float fraction, qelcore::UTF16String const& description) {
    StationUtils::PostMessageToUIThread(mStation, UpdateOperationProgressMessage{fraction});
    if (!description.empty())
        StationUtils::PostMessageToUIThread(mStation, UpdateOperationDescriptionMessage{description});
}

}  // namespace ZKL
