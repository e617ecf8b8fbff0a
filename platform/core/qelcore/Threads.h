#pragma once

#include <functional>
#include <mutex>

namespace qelcore::threads {
// with std::scoped_lock
using RecursiveMutex = std::recursive_mutex;

// the main thread is the user-interface thread
bool CurrentThreadIsMainThread();
// in a later turn, in the order of the calls, also while a modal dialog runs
void AsyncCallFromMainThread(std::function<void()> call);
// waits; hands result or exception back; at once on the main thread
template <class F> auto SyncCallFromMainThread(F&& call) -> decltype(call());

// the toolkit's: any thread calls it to ask for RunMainThreadCalls
void SetMainThreadWaker(std::function<void()> wake);
// for 8 ms at most, then asks for another turn
void RunMainThreadCalls();

class Gate {
public:
    explicit Gate(bool open = false);
    void Open();
    void Close();
    // waits until it is open; 0: only looks; -1: without limit. True when open
    bool PassThrough(int milliseconds = -1);
};

// One thread that runs calls in the order in which they came. The last reference may go at once: the calls still
// run.
class AsyncExecutor {
public:
    AsyncExecutor();
    void AsyncCall(std::function<void()> call);
    // until everything asked for so far has ended
    void Wait();
};
// at the very end of the program: true when every thread has ended
bool WaitForExecutors(int milliseconds);
}  // namespace qelcore::threads
