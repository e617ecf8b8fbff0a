#include "platform/services/Trivane/native/Patience.h"

#include <QAbstractEventDispatcher>
#include <QJSEngine>

namespace Trivane {

std::atomic<int> Patience::sMilliseconds = 10000;

Patience::Patience(QJSEngine& engine) : mEngine(engine), mThread([this] { Watch(); }) {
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
}

void Patience::ScriptEnds() {
    std::scoped_lock const lock(mMutex);
    ++mBorders;
    --mScripts;
    // The one around it goes on.
    mEngine.setInterrupted(mEndAll);
}

void Patience::EndAll() {
    std::scoped_lock const lock(mMutex);
    mEndAll = true;
    mEngine.setInterrupted(true);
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
        if (frozen >= kLooks * kMoreForCalls && mScripts > 0) mEngine.setInterrupted(true);
    }
}

}  // namespace Trivane
