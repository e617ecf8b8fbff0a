#include "platform/encoding/RWTBatch/QueueLock.h"

#include <mutex>
#include <utility>
#include <vector>

#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/Threads.h"

namespace RWTBatch {
namespace {
std::recursive_mutex& Mutex() {
    static auto& mutex = *new std::recursive_mutex;
    return mutex;
}
thread_local int tDepth = 0;
thread_local std::vector<std::function<void()>> tCalls;
}  // namespace

QueueLock::QueueLock() {
    Mutex().lock();
    ++tDepth;
}

QueueLock::~QueueLock() {
    if (--tDepth > 0) {
        Mutex().unlock();
        return;
    }
    auto const calls = std::exchange(tCalls, {});
    bool const here = qelcore::threads::CurrentThreadIsMainThread();
    // Posted before the lock is free: the next change must not be heard first.
    if (!here)
        for (auto const& call : calls) qelcore::threads::AsyncCallFromMainThread(call);
    Mutex().unlock();
    if (here)
        for (auto const& call : calls) qelcore::debug::RunGuarded("news of the queue", call);
}

void QueueLock::Afterwards(std::function<void()> call) {
    ++sChanges;
    tCalls.push_back(std::move(call));
}
}  // namespace RWTBatch
