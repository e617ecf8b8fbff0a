#include "platform/services/Trivane/native/Patience.h"

#include <QJSEngine>

namespace Trivane {

std::atomic<int> Patience::sMilliseconds = 10000;

Patience::Patience(QJSEngine& engine) : mEngine(engine), mThread([this] { Watch(); }) {}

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
    unsigned seen = 0;
    for (int unchanged = 0; !mClosing;) {
        mWake.wait_for(lock, std::chrono::milliseconds(sMilliseconds / kLooks));
        unsigned const now = mBorders;
        bool const sameScript = now == seen && now % 2 == 1;
        unchanged = sameScript ? unchanged + 1 : 0;
        seen = now;
        if (unchanged >= kLooks) mEngine.setInterrupted(true);
    }
}

}  // namespace Trivane
