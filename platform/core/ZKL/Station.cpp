/*
 * Delivers messages to the listeners of named stations. A global table leads from an id to its
 * station; the station lists its listeners and each listener remembers its stations, and Join,
 * Leave and Dispose change both sides together. None of this has a lock, so it belongs to the main
 * thread; other threads post their messages there. A station enters the table with its first
 * listener and goes with its last or when disposed.
 */
#include "platform/core/ZKL/Station.h"

#include <algorithm>
#include <atomic>
#include <string>
#include <unordered_map>
#include <vector>

#include "platform/core/qelcore/Error.h"

namespace ZKL {
using qelcore::utility::ImmutableString;

// The listeners of one station, in the order in which they joined. Who leaves gives an empty place, so that a broadcast
// that is on its way keeps its bearings.
class Station : public std::enable_shared_from_this<Station> {
public:
    // null when nobody listens there
    static std::shared_ptr<Station> Find(ImmutableString id);
    static std::shared_ptr<Station> FindOrCreate(ImmutableString id);

    explicit Station(ImmutableString id) : mID(id) {}

    // The listener's map decides whether it is new here; a second Join changes nothing and uses up
    // no ticket.
    void Join(Listener* listener) {
        if (listener->mPlaces.try_emplace(shared_from_this(), mNextTicket).second) {
            mPlaces.push_back({mNextTicket++, listener});
            ++mListeners;
        }
    }

    void Leave(Listener* listener) {
        // Keeps the station alive to the end of the method, since the listener and the table may
        // both drop their references below.
        auto const self = shared_from_this();
        auto const place = listener->mPlaces.find(self);
        if (place == listener->mPlaces.end()) return;
        // Tickets only grow and closing gaps keeps the order, so the list is sorted and a binary
        // search finds the place.
        std::ranges::lower_bound(mPlaces, place->second, {}, &Place::ticket)->listener = nullptr;
        listener->mPlaces.erase(place);
        if (--mListeners == 0)
            Forget();
        else
            CloseGaps();
    }

    // Empties the places but leaves them in the list, so a broadcast under way runs on and calls
    // nobody. The listeners forget the station too and won't try to leave it later.
    void Dispose() {
        auto const self = shared_from_this();
        for (Place& place : mPlaces)
            if (Listener* const listener = std::exchange(place.listener, nullptr)) listener->mPlaces.erase(self);
        Forget();
    }

    void Broadcast(Message const& message) {
        // A listener may dispose of the station or be the last to leave it during the call.
        auto const self = shared_from_this();
        // Counts, since a listener may broadcast to the same station again; places may move only
        // when the outermost broadcast is done.
        ++mBroadcasts;
        // by index: listeners may join meanwhile, behind those who are called now
        for (std::size_t i = 0, end = mPlaces.size(); i < end; ++i)
            if (Listener* const listener = mPlaces[i].listener)
                qelcore::debug::RunGuarded("A listener", [&] { listener->ListenToMessage(message); });
        --mBroadcasts;
        CloseGaps();
    }

private:
    struct Place {
        // Stays the same when gaps are closed, which an index would not.
        std::uint64_t ticket;
        Listener* listener;
    };
    using Stations = std::unordered_map<ImmutableString, std::shared_ptr<Station>>;
    // never deleted: listeners that are statics leave late
    static Stations& All() {
        static Stations& stations = *new Stations;
        return stations;
    }

    void Forget() { All().erase(mID); }

    // Waits until more than half of the places are empty, so that not every Leave has to move the
    // rest. Of 10 places, 5 listeners leave the list as it is and 4 shrink it.
    void CloseGaps() {
        if (mBroadcasts == 0 && mListeners < mPlaces.size() / 2)
            std::erase_if(mPlaces, [](Place const& place) { return !place.listener; });
    }

    ImmutableString const mID;
    std::vector<Place> mPlaces;
    // Places that are not empty.
    std::size_t mListeners = 0;
    std::uint64_t mNextTicket = 0;
    int mBroadcasts = 0;
};

std::shared_ptr<Station> Station::Find(ImmutableString id) {
    auto const found = All().find(id);
    return found == All().end() ? nullptr : found->second;
}

std::shared_ptr<Station> Station::FindOrCreate(ImmutableString id) {
    auto& station = All()[id];
    if (!station) station = std::make_shared<Station>(id);
    return station;
}

Listener::~Listener() { LeaveAllStations(); }

void Listener::LeaveAllStations() {
    // A listener that is in no station may die on any thread.
    if (mPlaces.empty()) return;
    qelcore::config::Check(qelcore::threads::CurrentThreadIsMainThread(), "CurrentThreadIsMainThread()");
    while (!mPlaces.empty()) {
        // A copy, because Leave erases the map entry that holds the original. Each turn removes
        // one entry, so the loop ends.
        auto const station = mPlaces.begin()->first;
        station->Leave(this);
    }
}

namespace StationUtils {

void AddListener(ImmutableString station, Listener* listener) {
    qelcore::config::Require(qelcore::threads::CurrentThreadIsMainThread(), "CurrentThreadIsMainThread()");
    Station::FindOrCreate(station)->Join(listener);
}

void RemoveListener(ImmutableString station, Listener* listener) {
    // Looks up without creating, so leaving an unknown station adds nothing to the table.
    if (auto const found = Station::Find(station)) found->Leave(listener);
}

void BroadcastOnMainThread(ImmutableString station, Message const& message) {
    if (auto const found = Station::Find(station)) found->Broadcast(message);
}

}  // namespace StationUtils

namespace StationRegistry {

ImmutableString RegisterUniqueStation() {
    // Atomic, so that threads that ask at the same time get different names; the first is
    // "ZKL.Station.1".
    static std::atomic<std::uint64_t> number{0};
    return ImmutableString("ZKL.Station." + std::to_string(++number));
}

void DisposeStation(ImmutableString station) {
    // From another thread it is only posted, so listeners may still hear messages after this
    // returns.
    if (!qelcore::threads::CurrentThreadIsMainThread())
        return qelcore::threads::AsyncCallFromMainThread([station] { DisposeStation(station); });
    if (auto const found = Station::Find(station)) found->Dispose();
}

}  // namespace StationRegistry
}  // namespace ZKL
