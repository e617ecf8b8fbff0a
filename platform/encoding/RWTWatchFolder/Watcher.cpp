#include "platform/encoding/RWTWatchFolder/Watcher.h"

#include <fcntl.h>
#include <linux/magic.h>
#include <sys/stat.h>
#include <sys/sysmacros.h>
#include <sys/vfs.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <condition_variable>
#include <csignal>
#include <filesystem>
#include <future>
#include <set>
#include <thread>
#include <tuple>
#include <utility>

#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/Descriptor.h"
#include "platform/core/qelcore/Desktop.h"
#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/Text.h"
#include "platform/encoding/EncoderHost/Import.h"
#include "platform/encoding/RWTBatch/BatchFactory.h"
#include "platform/encoding/RWTBatch/Creators.h"
#include "platform/encoding/RWTBatch/Encoder.h"
#include "platform/encoding/RWTWatchFolder/QueuedFiles.h"
#include "platform/encoding/RWTWatchFolder/Writers.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/media/BE/FileEnd.h"
#include "platform/media/MF/StillSequence.h"

namespace RWT::RWTWatchFolder {
using qelcore::utility::UTF16to8;
using qelcore::utility::UTF8to16;
namespace fs = std::filesystem;

namespace {
constexpr std::int64_t kSecond = 1'000'000'000;

// Numbered stills would become thousands of sources.
bool IsWanted(UTF16String const& name) {
    return !ZKL::PathUtils::IsHidden(name) && EncoderHost::IsImportableFile(name) &&
           !ML::CanImportAsStillSequence(name);
}

std::int64_t GetWaitingTime() {
    using foundation::CPreferences;
    bool const waits = CPreferences::GetOr(foundation::sPrefKeyWatchFolderWait);
    constexpr double kWithoutWaiting = 2, kLongest = 86400;
    double const seconds = waits ? CPreferences::GetOr(foundation::sWatchFolderWaitTime) : kWithoutWaiting;
    return std::int64_t(std::clamp(seconds, 0.0, kLongest) * kSecond);
}

// Other computers may write there too. The system knows no device behind such a drive, however it was mounted. The few
// local ones of which that is true as well are named: one that is missing here only makes us more patient.
bool IsOnNetwork(UTF8String const& path) {
    constexpr std::uint32_t kZFS = 0x2FC12FC1;
    constexpr std::uint32_t kLocal[] = {BTRFS_SUPER_MAGIC, OVERLAYFS_SUPER_MAGIC, TMPFS_MAGIC, kZFS};
    struct stat file;
    struct statfs disk;
    return stat(path.c_str(), &file) == 0 && major(file.st_dev) == 0 && statfs(path.c_str(), &disk) == 0 &&
           std::ranges::find(kLocal, std::uint32_t(disk.f_type)) == std::end(kLocal);
}

// Whether a program on this computer has one of our own files open for writing: it may pause for longer than we wait.
bool IsBeingWritten(UTF8String const& path) {
    if (IsOnNetwork(path)) return false;  // such drives refuse leases for reasons of their own
    qelcore::filesupport::Descriptor const file(open(path.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK));
    // The system refuses a lease while there is a writer. To one that comes during the lease it sends a signal, which
    // must be a harmless one.
    fcntl(file.Get(), F_SETSIG, SIGURG);
    if (fcntl(file.Get(), F_SETLEASE, F_RDLCK) != 0) return errno == EAGAIN;
    fcntl(file.Get(), F_SETLEASE, F_UNLCK);
    return false;
}

// Whether the rest may come after a pause. Where nobody hears the writer, all files count that don't tell their length.
bool SeemsPartial(UTF16String const& path) {
    return BE::LacksItsEnd(path) || (!BE::TellsItsEnd(path) && IsOnNetwork(UTF16to8(path)));
}
}  // namespace

// Shared with the worker, which may come late out of a dead disk.
struct Watcher::State : std::enable_shared_from_this<State> {
    struct Seen {
        FileFacts file;
        std::int64_t since = 0;
        bool passed = false;        // taken, or finished before: nothing more to do until it changes
        bool seemsPartial = false;  // so we are more patient
        unsigned look = 0;          // the last one that found it
    };
    // What is known of a folder.
    struct Folder {
        std::map<UTF8String, Seen> files;
        std::set<UTF8String> awaited;  // the queue wants to know when they are whole
        unsigned look = 0;
        std::int64_t changed = 0, since = 0;  // its date, and when we first saw that
        std::int64_t restsUntil = 0;
        std::shared_ptr<qelcore::threads::Gate> answer;  // null: nobody asks; open as soon as its drive has answered
    };
    struct Candidate {
        Place place;
        UTF8String name;
        Seen* seen;
    };

    State(std::shared_ptr<Ticks> ticks, std::function<bool(Arrival const&)> take)
        : ticks(std::move(ticks)), take(std::move(take)) {}

    bool IsStopped() {
        std::scoped_lock const lock(mutex);
        return stopped;
    }
    void Work();
    void Look(bool alsoResting);
    bool Answers(Place const& place);
    void LookInto(Place const& place, std::vector<Candidate>& candidates);
    void LookAt(Candidate const& candidate, QueuedFiles const& queue);
    void HandOver(Arrival const& arrival);

    std::shared_ptr<Ticks> const ticks;
    std::function<bool(Arrival const&)> const take;
    std::promise<void> ended;

    std::mutex mutex;
    std::condition_variable wake;
    bool stopped = false;
    std::vector<Place> places;
    std::vector<std::pair<Guid, UTF8String>> refused;  // to be found again

    std::mutex looking;
    std::map<Guid, Folder> folders;  // while looking
    Writers writers;                 // likewise
};

void Watcher::State::Work() {
    using namespace std::chrono_literals;
    std::unique_lock lock(mutex);
    while (!wake.wait_for(lock, 1s, [&] { return stopped; })) {
        lock.unlock();
        qelcore::debug::RunGuarded("watch folders", [&] { Look(false); });
        lock.lock();
    }
    ended.set_value();
}

void Watcher::State::Look(bool alsoResting) {
    std::scoped_lock const one(looking);
    std::vector<Place> watched;
    {
        std::scoped_lock const lock(mutex);
        watched = places;
        for (auto const& [folder, name] : std::exchange(refused, {})) {
            folders[folder].files.erase(name);
            folders[folder].awaited.insert(name);
            folders[folder].restsUntil = 0;
        }
    }
    qelcore::threads::AsyncCallFromMainThread([] { RWTBatch::Encoder::Get().LookForRoom(); });
    writers.Listen();
    std::vector<Candidate> candidates;
    for (Place const& place : watched) {
        if (!Answers(place)) continue;
        if (alsoResting) folders[place.folder].restsUntil = 0;
        LookInto(place, candidates);
    }
    if (candidates.empty()) return;
    std::ranges::sort(candidates, [](Candidate const& a, Candidate const& b) {
        return std::tie(a.seen->file.changed, a.name) < std::tie(b.seen->file.changed, b.name);
    });
    QueuedFiles const queue;
    for (Candidate const& candidate : candidates) {
        if (IsStopped()) return;
        LookAt(candidate, queue);
    }
}

// A drive that does not answer must not hold up the folders on all others. One that takes longer counts at the next
// look.
bool Watcher::State::Answers(Place const& place) {
    auto& answer = folders[place.folder].answer;
    int patience = 0;  // milliseconds
    if (!answer) {
        patience = 1000;
        answer = std::make_shared<qelcore::threads::Gate>();
        qelcore::threads::AsyncExecutor().AsyncCall([place, answer = answer] {
            std::ignore = FileStamp::Of(place.path);
            answer->Open();
        });
    }
    if (!answer->PassThrough(patience)) return false;
    answer = nullptr;
    return true;
}

void Watcher::State::LookInto(Place const& place, std::vector<Candidate>& candidates) {
    constexpr std::int64_t kRest = 10 * kSecond, kCoarsestDate = 3 * kSecond, kPatience = 10;
    UTF8String const path = UTF16to8(place.path);
    writers.Follow(path);
    std::int64_t const now = qelcore::utility::UpTime(), waitingTime = GetWaitingTime();
    Folder& folder = folders[place.folder];
    // The folder's date tells of new names. Only for files that are written anew under their old ones we look again.
    std::int64_t const changed = FileStamp::Of(place.path).time;
    if (changed != folder.changed) {
        folder.changed = changed;
        folder.since = now;
        folder.restsUntil = 0;
    }
    if (now < folder.restsUntil) return;

    std::error_code error;  // encoding there will fail and say why
    // What an empty folder waits for may be its drive, and many drives come only into a folder that is still empty.
    bool const isEmpty = fs::is_empty(path, error);
    if (!place.output.empty() && !isEmpty && !error) fs::create_directory(UTF16to8(place.output), error);
    error.clear();
    ++folder.look;
    bool allPassed = true;
    for (fs::directory_iterator entry(path, error), end; !error && entry != end; entry.increment(error)) {
        UTF8String const name = entry->path().filename().native();
        auto known = folder.files.find(name);
        if (known == folder.files.end() && !IsWanted(UTF8to16(name))) continue;
        FileFacts const file = FileFacts::Of(entry->path().native());
        if (file.stamp.size < 0) continue;
        if (known == folder.files.end()) known = folder.files.try_emplace(name).first;
        Seen& seen = known->second;
        if (file != seen.file) seen = {.file = file, .since = now};
        seen.look = folder.look;
        allPassed = allPassed && seen.passed;
        std::int64_t const wait = waitingTime * (seen.seemsPartial ? kPatience : 1);
        if (!seen.passed && now - seen.since >= wait) candidates.push_back({place, name, &seen});
    }
    // A folder that cannot be read now may come back with the same files.
    if (error) return;
    std::erase_if(folder.files, [&](auto const& file) { return file.second.look != folder.look; });
    std::erase_if(folder.awaited, [&](UTF8String const& name) {
        auto const file = folder.files.find(name);
        bool const isKnown = file == folder.files.end() || file->second.passed;
        if (isKnown) HandOver({place, UTF8to16(name), {}});
        return isKnown;
    });
    if (allPassed && now - folder.since >= kCoarsestDate) folder.restsUntil = now + kRest;
}

void Watcher::State::LookAt(Candidate const& candidate, QueuedFiles const& queue) {
    auto const& [place, name8, seen] = candidate;
    UTF16String const name = UTF8to16(name8), path = ZKL::PathUtils::AddTrailingSlash(place.path) + name;
    FileStamp const& stamp = seen->file.stamp;
    if (ticks->FindOrRename(place.folder, File(path), seen->file) || queue.Has(path, stamp)) {
        seen->passed = true;
        return;
    }
    if (writers.IsWriting(UTF16to8(place.path), name8) || IsBeingWritten(UTF16to8(path)) ||
        queue.IsEncoding(path, stamp))
        return;

    Arrival arrival{place, name, seen->file};
    arrival.problem =
        RWTBatch::BatchFactory::CreateBatchItemGr(RWTBatch::CreateMediaSource(path, {}, {}, {}), arrival.group);
    bool const opens = ZKL::ResultSucceeded(arrival.problem);
    // A file that never gets its rest is taken as it is.
    if (!seen->seemsPartial && (!opens || SeemsPartial(path))) {
        seen->seemsPartial = true;
        return;
    }
    if (arrival.problem == BE::kImport_FileMissing) return;
    seen->passed = true;
    if (!opens)
        std::ignore = RWTBatch::BatchFactory::CreateBatchItemGr(
            Ref<RWTBatch::IMediaCreator>(new RWTBatch::FileCreator(path)), {}, {}, arrival.group);  // opens nothing
    HandOver(arrival);
}

void Watcher::State::HandOver(Arrival const& arrival) {
    qelcore::threads::AsyncCallFromMainThread([state = shared_from_this(), arrival] {
        {
            std::scoped_lock const lock(state->mutex);
            if (state->stopped) return;
        }
        if (state->take(arrival)) return;
        std::scoped_lock const lock(state->mutex);
        state->refused.push_back({arrival.place.folder, UTF16to8(arrival.name)});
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
    auto const ended = mState->ended.get_future().share();
    if (ended.wait_for(std::chrono::seconds(1)) == std::future_status::ready) return;
    // The end of the program knows of it, and leaves no code that still runs without its statics.
    qelcore::threads::AsyncExecutor().AsyncCall([ended] { ended.wait(); });
}

void Watcher::SetPlaces(std::vector<Place> places) {
    std::scoped_lock const lock(mState->mutex);
    mState->places = std::move(places);
}

void Watcher::LookAgainFor(Guid const& folder, UTF16String const& name) {
    std::scoped_lock const lock(mState->mutex);
    mState->refused.push_back({folder, UTF16to8(name)});
}

void Watcher::LookNow() {
    mState->Look(true);
    qelcore::threads::Gate heard;
    qelcore::threads::AsyncCallFromMainThread([&] { heard.Open(); });
    heard.PassThrough();
}
}  // namespace RWT::RWTWatchFolder
