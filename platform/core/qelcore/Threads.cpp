#include "platform/core/qelcore/Threads.h"

#include <unistd.h>

#include <chrono>
#include <deque>
#include <optional>
#include <thread>

#include "platform/core/qelcore/Error.h"

namespace qelcore::threads {
namespace {
using Clock = std::chrono::steady_clock;
using Call = std::function<void()>;
constexpr auto kTurn = std::chrono::milliseconds(8);

class MainThreadQueue {
public:
    void Add(Call call) {
        std::scoped_lock const lock(mMutex);
        mCalls.push_back(std::move(call));
        mChanged.notify_all();
        AskForTurn();
    }

    void SetWaker(Call wake) {
        std::scoped_lock const lock(mMutex);
        mWake = std::move(wake);
        mAsked = false;
        AskForTurn();
    }

    void RunTurn() {
        {
            std::scoped_lock const lock(mMutex);
            mAsked = false;
        }
        auto const end = Clock::now() + kTurn;
        while (RunNext() && Clock::now() < end) {}
    }

    // Runs calls until the condition holds, which whoever changes it tells by Notify.
    template <class Condition> bool RunUntil(Condition&& holds, std::optional<Clock::time_point> end) {
        while (true) {
            {
                std::unique_lock lock(mMutex);
                auto const somethingToDo = [&] { return holds() || !mCalls.empty(); };
                if (!end)
                    mChanged.wait(lock, somethingToDo);
                else if (!mChanged.wait_until(lock, *end, somethingToDo))
                    return false;
            }
            if (holds()) return true;
            if (end && Clock::now() >= *end) return false;
            RunNext();
        }
    }

    void Notify() {
        std::scoped_lock const lock(mMutex);
        mChanged.notify_all();
    }

private:
    bool RunNext() {
        Call call;
        {
            std::scoped_lock const lock(mMutex);
            if (mCalls.empty()) return false;
            call = std::move(mCalls.front());
            mCalls.pop_front();
            // The call may open a modal dialog, whose loop then needs a turn for the calls behind this one.
            AskForTurn();
        }
        debug::RunGuarded("A call on the main thread", call);
        return true;
    }

    // Under the lock, so that nobody uses a waker that has been replaced.
    void AskForTurn() {
        if (mCalls.empty() || mAsked || !mWake) return;
        mAsked = true;
        mWake();
    }

    std::mutex mMutex;
    std::condition_variable mChanged;
    std::deque<Call> mCalls;
    Call mWake;
    // a turn has been asked for and has not begun
    bool mAsked = false;
};

// never deleted: late threads still post
MainThreadQueue& Queue() {
    static MainThreadQueue& queue = *new MainThreadQueue;
    return queue;
}
}  // namespace

bool CurrentThreadIsMainThread() {
    thread_local bool const isMain = gettid() == getpid();
    return isMain;
}

void AsyncCallFromMainThread(Call call) { Queue().Add(std::move(call)); }
void SetMainThreadWaker(Call wake) { Queue().SetWaker(std::move(wake)); }
void RunMainThreadCalls() { Queue().RunTurn(); }

void Gate::Open() {
    {
        std::scoped_lock const lock(mMutex);
        mOpen = true;
        mOpened.notify_all();
    }
    // The main thread does not wait for the gate itself. The gate may be gone by now.
    Queue().Notify();
}

void Gate::Close() {
    std::scoped_lock const lock(mMutex);
    mOpen = false;
}

bool Gate::IsOpen() {
    std::scoped_lock const lock(mMutex);
    return mOpen;
}

bool Gate::PassThrough(int milliseconds) {
    if (milliseconds == 0) return IsOpen();
    std::optional<Clock::time_point> end;
    if (milliseconds > 0) end = Clock::now() + std::chrono::milliseconds(milliseconds);
    if (CurrentThreadIsMainThread()) return Queue().RunUntil([this] { return IsOpen(); }, end);

    std::unique_lock lock(mMutex);
    auto const isOpen = [this] { return mOpen; };
    if (end) return mOpened.wait_until(lock, *end, isOpen);
    mOpened.wait(lock, isOpen);
    return true;
}

namespace {
// Counts what all executors still have to do. Some of them live as long as the program and mostly wait.
struct PendingCalls {
    std::mutex mutex;
    int count = 0;
    Gate allEnded{true};

    void Begin() {
        std::scoped_lock const lock(mutex);
        if (count++ == 0) allEnded.Close();
    }
    void End() {
        std::scoped_lock const lock(mutex);
        if (--count == 0) allEnded.Open();
    }
};
PendingCalls& AllCalls() {
    static PendingCalls& calls = *new PendingCalls;
    return calls;
}
}  // namespace

struct AsyncExecutor::Work {
    std::mutex mutex;
    std::condition_variable changed;
    std::deque<Call> calls;
    // nobody adds calls any more
    bool closed = false;

    void Run() {
        while (true) {
            std::unique_lock lock(mutex);
            changed.wait(lock, [this] { return closed || !calls.empty(); });
            if (calls.empty()) return;
            Call call = std::move(calls.front());
            calls.pop_front();
            lock.unlock();
            debug::RunGuarded("A call on a worker thread", call);
            call = nullptr;
            AllCalls().End();
        }
    }
};

AsyncExecutor::AsyncExecutor() : mWork(std::make_shared<Work>()) {
    std::thread([work = mWork] { work->Run(); }).detach();
}

AsyncExecutor::~AsyncExecutor() {
    std::scoped_lock const lock(mWork->mutex);
    mWork->closed = true;
    mWork->changed.notify_all();
}

void AsyncExecutor::AsyncCall(Call call) {
    std::scoped_lock const lock(mWork->mutex);
    mWork->calls.push_back(std::move(call));
    AllCalls().Begin();
    mWork->changed.notify_all();
}

void AsyncExecutor::Wait() {
    auto const reached = std::make_shared<Gate>();
    AsyncCall([reached] { reached->Open(); });
    reached->PassThrough();
}

bool WaitForExecutors(int milliseconds) { return AllCalls().allEnded.PassThrough(milliseconds); }

}  // namespace qelcore::threads
