#pragma once

#include <atomic>
#include <condition_variable>
#include <functional>
#include <future>
#include <memory>
#include <mutex>

namespace qelcore::threads {
// with std::scoped_lock
using RecursiveMutex = std::recursive_mutex;

// the main thread is the user-interface thread
bool CurrentThreadIsMainThread();
// in a later turn, in the order of the calls, also while a modal dialog runs
void AsyncCallFromMainThread(std::function<void()> call);

// waits; hands result or exception back; at once on the main thread
template <class F> auto SyncCallFromMainThread(F&& call) -> decltype(call()) {
    if (CurrentThreadIsMainThread()) return call();
    // Shared, since the main thread still leaves the task when the waiting thread has its result.
    auto const task = std::make_shared<std::packaged_task<decltype(call())()>>(std::ref(call));
    auto result = task->get_future();
    AsyncCallFromMainThread([task] { (*task)(); });
    return result.get();
}

// the toolkit's: any thread calls it to ask for RunMainThreadCalls
void SetMainThreadWaker(std::function<void()> wake);
// for 8 ms at most, then asks for another turn
void RunMainThreadCalls();

// Lets threads pass while it is open. Open it on every way out. Share it by shared_ptr when its opener may come late.
// The main thread runs its queued calls while it waits, and nothing else: no clicks, no timers, no painting.
class Gate {
public:
    explicit Gate(bool open = false) : mOpen(open) {}
    void Open();
    void Close();
    // waits until it is open; 0: only looks; -1: without limit. True when open
    bool PassThrough(int milliseconds = -1);

private:
    bool IsOpen();

    std::mutex mMutex;
    std::condition_variable mOpened;
    bool mOpen;
};

// One thread that runs calls in the order in which they came. The last reference may go at once: the calls still run.
class AsyncExecutor {
public:
    AsyncExecutor();
    ~AsyncExecutor();
    AsyncExecutor(AsyncExecutor const&) = delete;
    AsyncExecutor& operator=(AsyncExecutor const&) = delete;

    void AsyncCall(std::function<void()> call);
    // until everything asked for so far has ended; not from one of its own calls
    void Wait();

private:
    struct Work;
    // the thread's too
    std::shared_ptr<Work> mWork;
};
// at the very end of the program: true when no executor has anything left to do
bool WaitForExecutors(int milliseconds);
}  // namespace qelcore::threads
