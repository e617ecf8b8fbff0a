#include "platform/encoding/RWTBatch/PlacesOfCopies.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <map>
#include <mutex>
#include <optional>
#include <system_error>
#include <unordered_map>
#include <utility>

#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/Text.h"
#include "platform/encoding/RWTBatch/Creators.h"
#include "platform/encoding/RWTBatch/Queue.h"
#include "platform/encoding/foundation/AppUtils.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/media/MF/StillSequence.h"

namespace RWTBatch {
using qelcore::utility::UTF16to8;
using RWT::foundation::CPreferences;
namespace UniqueName = RWT::foundation::AppUtils::PathUtils::UniqueName;

namespace {
using Files = std::vector<UTF16String>;

bool IsAnotherFile(UTF16String const& place, UTF16String const& from) {
    std::error_code missing;
    return ZKL::PathUtils::ExistsOnDisk(place) &&
           !std::filesystem::equivalent(UTF16to8(place), UTF16to8(from), missing);
}

// Pictures stay a sequence: their own numbers come last.
UTF16String GetNameOfPicture(UTF16String const& from, UTF16String const& number) {
    bool isNumbered = false, isPadded = false;
    UTF16String prefix, suffix;
    int own = 0, digits = 0;
    ML::NumericFileNameParser::ParseFileName(from, isNumbered, prefix, suffix, own, digits, isPadded);
    if (!isNumbered) return prefix + u'_' + number + suffix;
    return prefix + number + u'_' + File(from).Name().substr(prefix.size());
}

Files GetNumberedPlaces(Files const& from, UTF16String const& folder, int number) {
    UTF16String const start = ZKL::PathUtils::AddTrailingSlash(folder), text = qelcore::utility::NumberToString(number);
    Files places;
    for (UTF16String const& path : from) {
        File const file(path);
        places.push_back(start + (number == 0       ? file.Name()
                                  : from.size() > 1 ? GetNameOfPicture(path, text)
                                                    : file.GetTitle() + u'_' + text + file.GetExtension()));
    }
    return places;
}

struct Copies {
    std::mutex mutex;
    // Of each copy. Files that are kept have none, so that the next answer is the same.
    std::unordered_map<UTF16String, UTF16String> originals;
    // By original and folder: so many of its names, from the first one on, belong to others.
    std::map<std::pair<UTF16String, UTF16String>, int> numbers;
    // Files in places of copies: which ones the user was asked about, and which ones he agreed to lose.
    std::map<UTF16String, FileStamp> asked, agreed;
    struct Copied {
        Guid output;
        FileID original;
        FileStamp copy;
    };
    std::map<UTF16String, Copied> copied;  // by place
};
Copies& GetCopies() {
    static auto& copies = *new Copies;
    return copies;
}

// All of them or none.
bool TakeForCopies(Files const& places, Files const& originals, Files const& from) {
    Copies& copies = GetCopies();
    std::scoped_lock const lock(copies.mutex);
    Files taken;
    bool areFree = true;
    for (std::size_t i = 0; i < places.size(); ++i) {
        auto const [place, isNew] = copies.originals.try_emplace(places[i], originals[i]);
        bool const isFree = place->second == from[i];
        if (isNew && isFree) taken.push_back(places[i]);
        areFree = areFree && isFree;
    }
    if (!areFree)
        for (UTF16String const& place : taken) copies.originals.erase(place);
    return areFree;
}

// For files that belong together: one number is free for all of them.
Files FindPlaces(Files const& from, UTF16String const& folder, UTF16String const& output, bool keepsOthers,
                 std::set<FileID> const& sources) {
    for (int number = GetNumberOfCopy(from.front(), folder);; ++number) {
        Files const places = GetNumberedPlaces(from, folder, number);
        Files originals;
        bool areNeeded = false;
        for (std::size_t i = 0; i < from.size() && !areNeeded; ++i) {
            UTF16String const& place = places[i];
            bool const isOther = (keepsOthers || !sources.empty()) && IsAnotherFile(place, from[i]);
            // Another output writes this, perhaps only later. And also a copy can have become a source.
            areNeeded = (place != from[i] && place != output && UniqueName::IsReserved(place)) ||
                        (isOther && sources.contains(GetFileID(place)));
            originals.push_back(keepsOthers && isOther ? UTF16String() : from[i]);
        }
        if (areNeeded) {
            keepsOthers = true;  // a numbered name is nobody's choice, so it replaces nothing
            continue;
        }
        if (TakeForCopies(places, originals, from)) return places;
        Copies& copies = GetCopies();
        std::scoped_lock const lock(copies.mutex);
        if (int& others = copies.numbers[{from.front(), folder}]; others == number) ++others;
    }
}
}  // namespace

int GetNumberOfCopy(UTF16String const& first, UTF16String const& folder) {
    Copies& copies = GetCopies();
    std::scoped_lock const lock(copies.mutex);
    auto const known = copies.numbers.find({first, folder});
    return known == copies.numbers.end() ? 0 : known->second;
}

void KeepNumberOfCopies(Files const& from, UTF16String const& folder, int number) {
    Files const places = GetNumberedPlaces(from, folder, std::max(0, number));
    Copies& copies = GetCopies();
    std::scoped_lock const lock(copies.mutex);
    if (number > 0) copies.numbers.try_emplace({from.front(), folder}, number);
    for (std::size_t i = 0; i < from.size(); ++i) copies.originals.try_emplace(places[i], from[i]);
}

Files GetPlacesOfCopies(Files const& from, UTF16String const& folder, UTF16String const& output) {
    return FindPlaces(from, folder, output, false, {});
}

namespace {
// Nothing is lost of a file that the source still holds: its copy, also one of the time before it went on growing.
bool MayReplace(UTF16String const& place, UTF16String const& from, Output const& output) {
    if (!IsAnotherFile(place, from)) return true;
    constexpr std::int64_t kCoarsestDate = 2'000'000'000;
    FileStamp const source = FileStamp::Of(from), there = FileStamp::Of(place);
    FileID const original = GetFileID(from);
    if (!source.Exists()) return true;  // and so nothing will be copied
    if (there.size == source.size && std::abs(there.time - source.time) <= kCoarsestDate) return true;
    Copies& copies = GetCopies();
    std::scoped_lock const lock(copies.mutex);
    auto const agreed = copies.agreed.find(place);
    if (agreed != copies.agreed.end() && agreed->second == there) return true;
    auto const known = copies.copied.find(place);
    if (known == copies.copied.end()) return false;
    auto const& [copiedFor, copied, copy] = known->second;
    return copiedFor == output.GetGuid() && copied == original && copy == there && there.size <= source.size;
}
}  // namespace

Files TakePlacesOfCopies(Files const& from, UTF16String const& folder, Output const& output) {
    Copies& copies = GetCopies();
    for (;;) {
        Files const places = GetPlacesOfCopies(from, folder, output.GetOutputPath());
        bool mayReplace = true;
        for (std::size_t i = 0; i < from.size() && mayReplace; ++i) {
            mayReplace = MayReplace(places[i], from[i], output);
            if (mayReplace) continue;
            std::scoped_lock const lock(copies.mutex);
            copies.originals[places[i]].clear();
        }
        if (mayReplace) return places;
    }
}

void RememberCopy(UTF16String const& place, UTF16String const& from, Output const& output) {
    Copies::Copied const copied{output.GetGuid(), GetFileID(from), FileStamp::Of(place)};
    Copies& copies = GetCopies();
    std::scoped_lock const lock(copies.mutex);
    copies.copied.insert_or_assign(place, copied);
}

void ForgetCopiesOf(Files const& results) {
    std::set<UTF16String> const made(results.begin(), results.end());
    Copies& copies = GetCopies();
    std::scoped_lock const lock(copies.mutex);
    std::erase_if(copies.originals, [&](auto const& copy) { return made.contains(copy.second); });
}

void AgreeToReplaceCopies() {
    Copies& copies = GetCopies();
    std::scoped_lock const lock(copies.mutex);
    for (auto const& [place, file] : std::exchange(copies.asked, {})) copies.agreed[place] = file;
}

UTF16String GetPlaceOfDelivery(UTF16String const& result, UTF16String const& folder, std::set<FileID> const& sources) {
    bool const keepsOthers = CPreferences::GetOr(RWT::foundation::sIncrementOutputFilePath);
    return FindPlaces({result}, folder, result, keepsOthers, sources).front();
}

std::vector<UTF16String> FindFilesInPlacesOfCopies() {
    std::vector<Ref<Output>> waiting;
    {
        QueueLock const lock;
        for (auto const& group : Queue::Get().Groups(lock))
            for (auto const& output : group->Outputs(lock))
                if (Waits(output->Locked(lock).status)) waiting.push_back(output);
    }
    // Thousands of sources are looked up on their disks, so only for a result that is delivered.
    std::optional<std::set<FileID>> allSources;
    std::vector<UTF16String> existing;
    std::map<UTF16String, FileStamp> asked;
    for (auto const& output : waiting) {
        std::vector<UTF16String> targets = output->GetDestinationFileList();
        UTF16String const delivery = output->GetPreset()->GetDeliveryFolder(), result = output->GetOutputPath();
        // A result that replaces nothing is delivered beside what lies there.
        bool const mayReplace =
            output->GetReplaceExisting() || !CPreferences::GetOr(RWT::foundation::sIncrementOutputFilePath);
        if (!delivery.empty() && mayReplace) {
            if (!allSources) allSources = GetFilesOfAllSources();
            targets.push_back(GetPlaceOfDelivery(result, delivery, *allSources));
        }
        // A file that lies where its copy should go stays as it is.
        std::vector<UTF16String> const sources = GetFiles(*output->GetItemGroup()->GetMediaCreator());
        for (UTF16String const& target : targets)
            if (ZKL::PathUtils::ExistsOnDisk(target) && std::ranges::find(sources, target) == sources.end() &&
                asked.try_emplace(target, FileStamp::Of(target)).second)
                existing.push_back(target);
    }
    std::scoped_lock const lock(GetCopies().mutex);
    GetCopies().asked = std::move(asked);
    return existing;
}
}  // namespace RWTBatch
