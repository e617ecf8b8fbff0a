#pragma once
#include "platform/core/qelcore/ImmutableString.h"
#include "platform/core/qelcore/Threads.h"

#include <cstdint>
#include <map>
#include <memory>
#include <typeinfo>

namespace ZKL {
class Station;

// A message is a plain struct without a base class:
//     struct EncodeCompleteMessage { IBatchItemRef item; };
// sent with
//     BroadcastMessage(station, EncodeCompleteMessage{item});
// and heard with
//     if (auto* complete = message.As<EncodeCompleteMessage>()) OnEncodeComplete(complete->item);
class Message {
public:
    template <class M> explicit Message(M const& content) : mContent(&content), mType(typeid(M)), mHash(Hash<M>()) {}

    // null when it is another one
    template <class M> M const* As() const {
        return mHash == Hash<M>() && mType == typeid(M) ? static_cast<M const*>(mContent) : nullptr;
    }

private:
    // Spares listeners that ask for many kinds the comparison of type names.
    template <class M> static std::size_t Hash() {
        static std::size_t const hash = typeid(M).hash_code();
        return hash;
    }

    void const* mContent;
    std::type_info const& mType;
    std::size_t mHash;
};

// Hears the messages of the stations that it has joined. Joins, leaves and dies on the main thread; may do each of
// them while a message is on its way, and is not called any more once it has left.
class Listener {
public:
    Listener() = default;
    Listener(Listener const&) = delete;
    Listener& operator=(Listener const&) = delete;
    virtual void ListenToMessage(Message const& message) = 0;

protected:
    // leaves every station
    virtual ~Listener();
    // first thing in a destructor whose members may still broadcast
    void LeaveAllStations();

private:
    friend class Station;
    // where it listens, with its ticket there
    std::map<std::shared_ptr<Station>, std::uint64_t> mPlaces;
};

namespace StationUtils {
// twice counts once
void AddListener(qelcore::utility::ImmutableString station, Listener* listener);
// harmless when it is not there
void RemoveListener(qelcore::utility::ImmutableString station, Listener* listener);

void BroadcastOnMainThread(qelcore::utility::ImmutableString station, Message const& message);

// from any thread; heard later
template <class M> void PostMessageToUIThread(qelcore::utility::ImmutableString station, M message) {
    qelcore::threads::AsyncCallFromMainThread(
        [station, message = std::move(message)] { BroadcastOnMainThread(station, Message(message)); });
}
// All have heard it on return, in the order in which they joined. From another thread than the main one it is posted.
template <class M> void BroadcastMessage(qelcore::utility::ImmutableString station, M const& message) {
    if (qelcore::threads::CurrentThreadIsMainThread())
        BroadcastOnMainThread(station, Message(message));
    else
        PostMessageToUIThread(station, message);
}
}  // namespace StationUtils

namespace StationRegistry {
qelcore::utility::ImmutableString RegisterUniqueStation();
// its listeners hear no more
void DisposeStation(qelcore::utility::ImmutableString station);
}  // namespace StationRegistry

// The application has become active again; the workspace room sends it.
inline qelcore::utility::ImmutableString const kStation_AppResume{"ZKL.AppResume"};
struct ApplicationResumedMessage {};
}  // namespace ZKL
