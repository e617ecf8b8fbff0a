#pragma once

#include <QObject>
#include <atomic>
#include <condition_variable>
#include <mutex>
#include <thread>

class QJSEngine;

namespace Trivane {

// Ends a script that runs on and on while the window is frozen, such as an endless loop. One that calls the program
// again and again has more time, since it may have much to do. How long a script waits inside a single call, for
// instance for a dialog, makes no difference.
class Patience {
public:
    explicit Patience(QJSEngine& engine);
    ~Patience();

    // A script, or a function of one, begins and ends. Others may run inside it.
    void ScriptBegins() {
        ++mScripts;
        ++mBorders;
    }
    void ScriptEnds();
    // It calls the program, and goes on.
    void CallBegins() { ++mBorders; }
    void CallEnds() { ++mBorders; }
    // From now on every script ends at once.
    void EndAll();

    static std::atomic<int> sMilliseconds;

private:
    void Watch();
    void Interrupt(bool interrupted);

    QJSEngine& mEngine;
    int* const mDeepestCall;
    int const mUsualDepth;
    // Counts each step from the program into a script and back, so it is odd while a script is at work.
    std::atomic<unsigned> mBorders = 0;
    std::atomic<int> mScripts = 0;
    std::mutex mMutex;
    std::condition_variable mWake;
    bool mClosing = false, mEndAll = false;
    // The event loop has turned, so the window is alive.
    std::atomic<bool> mTurned = false;
    QObject mHearsTurns;
    std::thread mThread;
};

}  // namespace Trivane
