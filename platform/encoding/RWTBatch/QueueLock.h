#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <utility>

#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/Station.h"

namespace RWTBatch {
// Everything that groups and outputs know is read and changed under this one lock, on any thread. Nobody sends a
// message, touches a file or waits for a child process while holding it: what is told here is heard when the
// outermost lock of the thread has gone, on the main thread at once, else a little later and in the order of the
// changes.
class QueueLock {
public:
    QueueLock();
    ~QueueLock();
    QueueLock(QueueLock const&) = delete;
    QueueLock& operator=(QueueLock const&) = delete;

    // An empty station is one that nobody has asked for, so nobody listens there.
    template <class M> void Tell(ImmutableString station, M message) {
        ++sChanges;
        if (station == ImmutableString()) return;
        Afterwards([station, message = std::move(message)] { ZKL::StationUtils::BroadcastMessage(station, message); });
    }
    void Afterwards(std::function<void()> call);
    // For a change that nobody hears of, but that the queue's file holds. All others count by themselves.
    void CountChange() const { ++sChanges; }
    static std::uint64_t GetChangeCount() { return sChanges; }

private:
    inline static std::atomic<std::uint64_t> sChanges{0};
};
}  // namespace RWTBatch
