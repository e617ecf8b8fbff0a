#pragma once
#include "platform/core/qelcore/ImmutableString.h"

namespace ZKL {
// A message is a plain struct without a base class:   struct EncodeCompleteMessage { IBatchItemRef item; }
// sent with   BroadcastMessage(station, EncodeCompleteMessage{item})
// and heard with   if (auto* complete = message.As<EncodeCompleteMessage>()) OnEncodeComplete(complete->item)
class Message {
public:
    // null when it is another one
    template <class M> M const* As() const;
};

// cannot be copied
class Listener {
public:
    virtual void ListenToMessage(Message const& message) = 0;

protected:
    // leaves every station
    virtual ~Listener();
    // first thing in a destructor whose members may still broadcast
    void LeaveAllStations();
};

namespace StationUtils {
// twice counts once
void AddListener(qelcore::utility::ImmutableString station, Listener* listener);
// harmless when it is not there
void RemoveListener(qelcore::utility::ImmutableString station, Listener* listener);
// all have heard it on return
template <class M> void BroadcastMessage(qelcore::utility::ImmutableString station, M const& message);
// from any thread; heard later
template <class M> void PostMessageToUIThread(qelcore::utility::ImmutableString station, M message);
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
