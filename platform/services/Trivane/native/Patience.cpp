#include "platform/services/Trivane/native/Patience.h"

#include <dlfcn.h>

#include <QAbstractEventDispatcher>
#include <QJSEngine>
#include <cstdlib>

namespace Trivane {

std::atomic<int> Patience::sMilliseconds = 10000;

namespace {
// How deep functions of scripts may call each other. Qt gives no other way to it, and a later Qt may not have it.
int* FindDeepestCall() { return static_cast<int*>(dlsym(RTLD_DEFAULT, "_ZN3QV415ExecutionEngine14s_maxCallDepthE")); }

// Newer versions of Qt count these calls only when they are told to before the first engine is made, which may be one of
// Qt's own. The number is what older versions allow.
[[maybe_unused]] int const sCallsAreCounted = setenv("QV4_MAX_CALL_DEPTH", "1234", 1);
}  // namespace

Patience::Patience(QJSEngine& engine)
    : mEngine(engine),
      mDeepestCall(FindDeepestCall()),
      mUsualDepth(mDeepestCall ? *mDeepestCall : 0),
      mThread([this] { Watch(); }) {
    QObject::connect(QAbstractEventDispatcher::instance(), &QAbstractEventDispatcher::awake, &mHearsTurns,
                     [this] { mTurned = true; });
}

Patience::~Patience() {
    {
        std::scoped_lock const lock(mMutex);
        mClosing = true;
    }
    mWake.notify_all();
    mThread.join();
    Interrupt(false);
}

// An interrupted function still runs what stands behind "finally" and "catch". Where that calls the function again, the
// end would not come in a lifetime, so no call succeeds any more.
void Patience::Interrupt(bool interrupted) {
    mEngine.setInterrupted(interrupted);
    if (mDeepestCall) std::atomic_ref(*mDeepestCall).store(interrupted ? 0 : mUsualDepth);
}

void Patience::ScriptEnds() {
    std::scoped_lock const lock(mMutex);
    ++mBorders;
    --mScripts;
    // The one around it goes on.
    Interrupt(mEndAll);
}

void Patience::EndAll() {
    std::scoped_lock const lock(mMutex);
    mEndAll = true;
    Interrupt(true);
}

void Patience::Watch() {
    constexpr int kLooks = 10, kMoreForCalls = 4;
    std::unique_lock lock(mMutex);
    unsigned seen = 0;
    for (int frozen = 0; !mClosing;) {
        mWake.wait_for(lock, std::chrono::milliseconds(sMilliseconds / kLooks));
        unsigned const now = mBorders;
        if (mTurned.exchange(false))
            frozen = 0;
        else if (now != seen)
            ++frozen;
        else if (now % 2 == 1)
            frozen += kMoreForCalls;
        seen = now;
        if (frozen >= kLooks * kMoreForCalls && mScripts > 0) Interrupt(true);
    }
}

}  // namespace Trivane
