#pragma once

#include <memory>
#include <utility>

#include "platform/core/qelcore/Threads.h"

namespace qelcore::threads {
template <class T> class Reachable;

// Reaches an object that may be gone by then: for workers, timers and later turns of the event loop. Any thread may
// hold and copy it.
template <class T> class Link {
public:
    // In a later turn of the main thread, when the object is still there.
    template <class Call> void Tell(Call call) const {
        AsyncCallFromMainThread([link = *this, call = std::move(call)] { link.TellNow(call); });
    }
    // On the main thread only.
    template <class Call> void TellNow(Call const& call) const {
        if (auto const object = mObject.lock()) call(**object);
    }

private:
    friend Reachable<T>;
    explicit Link(std::weak_ptr<T*> object) : mObject(std::move(object)) {}
    std::weak_ptr<T*> mObject;
};

// What such an object has as its last member: Reachable<Panel> mReachable{*this}. It lives and dies on the main thread.
template <class T> class Reachable {
public:
    explicit Reachable(T& object) : mObject(std::make_shared<T*>(&object)) {}
    Reachable(Reachable const&) = delete;
    Reachable& operator=(Reachable const&) = delete;

    Link<T> GetLink() const { return Link<T>(mObject); }
    // For an object whose end takes several steps: nothing reaches it any more.
    void End() { mObject.reset(); }

private:
    std::shared_ptr<T*> mObject;
};
}  // namespace qelcore::threads
