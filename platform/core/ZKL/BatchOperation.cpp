/*
 * Runs an operation on a worker thread, or on the caller's with StartSynchronous, and reports
 * through a station that belongs to the object. Both ways meet in RunAndTell, which calls Run,
 * keeps its exception, marks the end and posts the completion message. Progress goes the same way,
 * so listeners hear it on the main thread.
 */
#include "platform/core/ZKL/BatchOperation.h"

#include "platform/core/ZKL/Station.h"
#include "platform/core/qelcore/Error.h"

namespace ZKL {

WorkerOperation::WorkerOperation() : mStation(StationRegistry::RegisterUniqueStation()) {}

WorkerOperation::~WorkerOperation() { StationRegistry::DisposeStation(mStation); }

bool WorkerOperation::Start() {
    // The flag stays set even if the start fails, so an operation can't be started again.
    qelcore::config::Require(!mStarted.exchange(true), "mThreadedWorkQueue == NULL");
    bool const begun = qelcore::debug::RunGuarded("Starting an operation", [this] {
        // The reference keeps the object alive while the worker uses it, even if the caller lets
        // go at once.
        qelcore::threads::AsyncExecutor().AsyncCall([self = InterfaceRef(this)]() mutable {
            self->RunAndTell();
            // The last reference may be this one, and only the main thread may delete the object.
            qelcore::threads::AsyncCallFromMainThread([self = std::move(self)] {});
        });
    });
    // No completion message comes in this case; whoever asks HasEnded still gets an answer.
    if (!begun) mEnded = true;
    return begun;
}

void WorkerOperation::StartSynchronous() { RunAndTell(); }

void WorkerOperation::RunAndTell() {
    try {
        Run();
    } catch (...) {
        // Stored before mEnded is set, so a thread that sees the end can read the error too.
        mError = std::current_exception();
        qelcore::debug::ReportException("An operation");
    }
    // Set before the message is posted: who hears it finds HasEnded true.
    mEnded = true;
    StationUtils::PostMessageToUIThread(mStation, OperationCompleteMessage{});
}

// Waits for a step that is under way; after the return no new step begins.
void WorkerOperation::Abort() {
    std::scoped_lock const lock(mStep);
    mAbort = true;
}

bool WorkerOperation::DoUnlessAborted(std::function<void()> const& step) {
    // Held during the step as well as the test, or Abort could return between the two and the step
    // would still follow.
    std::scoped_lock const lock(mStep);
    if (mAbort) return false;
    step();
    return true;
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
