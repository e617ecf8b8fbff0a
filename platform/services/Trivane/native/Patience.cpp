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
    // The one around it goes on.
    mEngine.setInterrupted(mEndAll);
}

void Patience::EndAll() {
    std::scoped_lock const lock(mMutex);
    mEndAll = true;
    mEngine.setInterrupted(true);
}

void Patience::Watch() {
    constexpr int kLooks = 10;
    std::unique_lock lock(mMutex);
    for (int frozen = 0; !mClosing;) {
        mWake.wait_for(lock, std::chrono::milliseconds(sMilliseconds / kLooks));
        if (mTurned.exchange(false)) frozen = 0;
        // What happens inside of calls takes its time. Looking now and then is enough to tell it from the script's own.
        bool const scriptIsAtWork = mBorders % 2 == 1;
        if (!scriptIsAtWork || ++frozen <= kLooks) continue;
        mEngine.setInterrupted(true);
        // The script around this one has its own time.
        frozen = 0;
    }
}

}  // namespace Trivane
