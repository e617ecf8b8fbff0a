#include "platform/encoding/RWTWatchFolder/Watcher.h"

#include <chrono>
#include <condition_variable>
#include <filesystem>
#include <future>
#include <thread>
#include <utility>

#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/Desktop.h"
#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/Text.h"
#include "platform/encoding/EncoderHost/Import.h"
#include "platform/encoding/RWTBatch/BatchFactory.h"
#include "platform/encoding/RWTBatch/Queue.h"
#include "platform/encoding/foundation/PreferenceKeys.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/media/MF/StillSequence.h"

namespace RWT::RWTWatchFolder {
using qelcore::utility::UTF16to8;
using qelcore::utility::UTF8to16;
namespace fs = std::filesystem;

namespace {
// Numbered stills would become thousands of sources.
bool IsWanted(UTF16String const& path) {
    return !ZKL::PathUtils::IsHidden(path) && EncoderHost::IsImportableFile(path) &&
           !ML::CanImportAsStillSequence(path);
}

std::int64_t GetWaitingTime() {
    auto const* preferences = foundation::CPreferences::GetInstance();
    bool waits = true;
    std::int32_t seconds = 5;
    preferences->Get(foundation::sPrefKeyWatchFolderWait, waits);
    preferences->Get(foundation::sWatchFolderWaitTime, seconds);
    return std::int64_t(waits ? seconds : 2) * 1'000'000'000;
}

// A source that still waits reads whatever the file holds then.
bool IsInQueue(UTF16String const& path, FileStamp const& stamp) {
    RWTBatch::QueueLock const lock;
    for (auto const& group : RWTBatch::Queue::Get().Groups(lock)) {
        RWTBatch::GroupState const& state = group->Locked(lock);
        if (state.client != RWTBatch::kClient_WatchFolder || group->GetSourcePath() != path) continue;
        if (state.stamp == stamp || group->GetStatus() == RWTBatch::kStatus_Ready) return true;
    }
    return false;
}
}  // namespace

// Shared with the worker, which may come late out of a dead disk.
struct Watcher::State : std::enable_shared_from_this<State> {
    struct Seen {
        FileStamp stamp;
        std::int64_t since = 0;
        bool passed = false;  // taken, encoded before, or no media: nothing more to do until it changes
    };
    using Key = std::pair<Guid, UTF16String>;

    State(std::shared_ptr<Ticks> ticks, std::function<bool(Arrival const&)> take)
        : ticks(std::move(ticks)), take(std::move(take)) {}

    void Work();
    void Look();
    void LookInto(Place const& place);
    void LookAt(Place const& place, UTF16String const& name, Seen& seen);
    void HandOver(Arrival const& arrival);

    std::shared_ptr<Ticks> const ticks;
    std::function<bool(Arrival const&)> const take;
    std::promise<void> ended;

    std::mutex mutex;
    std::condition_variable wake;
    bool stopped = false;
    std::vector<Place> places;
    std::vector<Key> refused;  // to be found again

    std::mutex looking;
    std::map<Key, Seen> seen;  // while looking
};

void Watcher::State::Work() {
    using namespace std::chrono_literals;
    std::unique_lock lock(mutex);
    while (!wake.wait_for(lock, 1s, [&] { return stopped; })) {
        lock.unlock();
        qelcore::debug::RunGuarded("watch folders", [&] { Look(); });
        lock.lock();
    }
    ended.set_value();
}

void Watcher::State::Look() {
    std::scoped_lock const one(looking);
    std::vector<Place> watched;
    {
        std::scoped_lock const lock(mutex);
        watched = places;
        for (Key const& key : std::exchange(refused, {})) seen.erase(key);
    }
    for (Place const& place : watched) LookInto(place);
}

void Watcher::State::LookInto(Place const& place) {
    std::error_code error;
    std::map<Key, Seen> there;
    for (fs::directory_iterator entry(UTF16to8(place.path), error), end; !error && entry != end;
         entry.increment(error)) {
        UTF16String const name = UTF8to16(entry->path().filename().native());
        std::error_code ignored;
        if (!IsWanted(name) || !entry->is_regular_file(ignored)) continue;
        Key const key{place.folder, name};
        auto const known = seen.find(key);
        Seen& file = there[key];
        if (known != seen.end()) file = known->second;
        LookAt(place, name, file);
    }
    // A folder that cannot be read now may come back with the same files.
    if (error) return;
    std::erase_if(seen, [&](auto const& entry) { return entry.first.first == place.folder; });
    seen.merge(there);
}

void Watcher::State::LookAt(Place const& place, UTF16String const& name, Seen& file) {
    UTF16String const path = ZKL::PathUtils::AddTrailingSlash(place.path) + name;
    FileStamp const stamp = FileStamp::Of(path);
    std::int64_t const now = qelcore::utility::UpTime();
    if (stamp != file.stamp) file = {stamp, now, false};
    if (file.passed || now - file.since < GetWaitingTime()) return;
    file.passed = true;
    if (ticks->Has(place.folder, name, stamp) || IsInQueue(path, stamp)) return;

    Arrival arrival{place, name, stamp, {}};
    Result const result =
        RWTBatch::BatchFactory::CreateBatchItemGr(RWTBatch::CreateMediaSource(path, {}, {}, {}), arrival.group);
    if (ZKL::ResultSucceeded(result)) return HandOver(arrival);
    qelcore::debug::ReportError(UTF16to8(path) + ": " + UTF16to8(EncoderHost::GetImporterErrorStringForResult(result)));
}

void Watcher::State::HandOver(Arrival const& arrival) {
    qelcore::threads::AsyncCallFromMainThread([state = shared_from_this(), arrival] {
        {
            std::scoped_lock const lock(state->mutex);
            if (state->stopped) return;
        }
        if (state->take(arrival)) return;
        std::scoped_lock const lock(state->mutex);
        state->refused.push_back({arrival.place.folder, arrival.name});
    });
}

Watcher::Watcher(std::shared_ptr<Ticks> ticks, std::function<bool(Arrival const&)> take)
    : mState(std::make_shared<State>(std::move(ticks), std::move(take))) {
    std::thread([state = mState] { state->Work(); }).detach();
}

Watcher::~Watcher() {
    {
        std::scoped_lock const lock(mState->mutex);
        mState->stopped = true;
    }
    mState->wake.notify_all();
    mState->ended.get_future().wait_for(std::chrono::seconds(5));
}

void Watcher::SetPlaces(std::vector<Place> places) {
    std::scoped_lock const lock(mState->mutex);
    mState->places = std::move(places);
}

void Watcher::LookNow() {
    mState->Look();
    qelcore::threads::Gate heard;
    qelcore::threads::AsyncCallFromMainThread([&] { heard.Open(); });
    heard.PassThrough();
}
}  // namespace RWT::RWTWatchFolder
