#include "platform/encoding/RWTBatch/PlacesOfCopies.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <mutex>
#include <optional>
#include <set>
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
using RWT::foundation::CPreferences;
namespace UniqueName = RWT::foundation::AppUtils::PathUtils::UniqueName;

namespace {
using Files = std::vector<UTF16String>;

// Pictures stay a sequence: their own numbers come last.
UTF16String GetNameOfPicture(UTF16String const& from, UTF16String const& number) {
    bool isNumbered = false, isPadded = false;
    UTF16String prefix, suffix;
    int own = 0, digits = 0;
    ML::NumericFileNameParser::ParseFileName(from, isNumbered, prefix, suffix, own, digits, isPadded);
    if (!isNumbered) return prefix + u'_' + number + suffix;
    return prefix + number + u'_' + File(from).Name().substr(prefix.size());
}

UTF16String GetPlace(CopyRequest const& request, std::size_t index, int number) {
    UTF16String const& path = request.from[index];
    File const file(path);
    UTF16String const text = qelcore::utility::NumberToString(number);
    return ZKL::PathUtils::AddTrailingSlash(request.folder) +
           (number == 0               ? file.Name()
            : request.from.size() > 1 ? GetNameOfPicture(path, text)
                                      : file.GetTitle() + u'_' + text + file.GetExtension());
}

Files GetPlaces(CopyRequest const& request, int number) {
    Files places;
    for (std::size_t i = 0; i < request.from.size(); ++i) places.push_back(GetPlace(request, i, number));
    return places;
}

// What the disk cannot tell.
struct Known {
    std::mutex mutex;
    // Which file goes to this place, or went there. Empty: somebody else's lies there. Whoever looks for places or
    // expects them notes it; before the user is asked about copies, places where nothing lies any more are free again.
    std::unordered_map<UTF16String, UTF16String> owners;
    // What the user is being asked about. FindFilesInPlacesOfCopies fills it anew each time, and when he agrees all of
    // it moves to `letGo`.
    std::map<UTF16String, FileStamp> asked;
    // Copies that may go as long as nobody changes them: he has agreed, or their film was written on or is replaced.
    // One stays here until it is found to be the copy of a film that was made again just as it was.
    std::map<UTF16String, FileStamp> letGo;
};
Known& GetKnown() {
    static auto& known = *new Known;
    return known;
}

// Another output writes this, perhaps only later.
bool IsOfAnotherOutput(UTF16String const& place, UTF16String const& from, UTF16String const& output) {
    return place != from && place != output && UniqueName::IsReserved(place);
}

enum class Owner { kNobody, kThisFile, kOther };
Owner GetOwner(UTF16String const& place, UTF16String const& from) {
    Known& known = GetKnown();
    std::scoped_lock const lock(known.mutex);
    auto const owner = known.owners.find(place);
    return owner == known.owners.end() ? Owner::kNobody : owner->second == from ? Owner::kThisFile : Owner::kOther;
}

bool IsLetGo(UTF16String const& place, FileStamp const& there) {
    Known& known = GetKnown();
    std::scoped_lock const lock(known.mutex);
    auto const file = known.letGo.find(place);
    return file != known.letGo.end() && file->second == there;
}

// Empty: something is there, or will be, that must not get lost.
std::optional<PlaceOfCopy> LookAt(UTF16String const& place, UTF16String const& from, CopyRequest const& request,
                                  std::function<bool(std::int64_t)> const& progress) {
    if (IsOfAnotherOutput(place, from, request.output)) return {};
    Owner const owner = GetOwner(place, from);
    // Who copies first has the name. Before that, each waiting file has its own.
    if (!IsThere(place)) return progress || owner != Owner::kOther ? PlaceOfCopy{place} : std::optional<PlaceOfCopy>();
    if (GetFileID(place) == GetFileID(from)) return PlaceOfCopy{place};

    // What is only the beginning of the file was copied while that was still being written.
    FileStamp const there = FileStamp::Of(place), file = FileStamp::Of(from);
    bool const isPart = there.Exists() && there.size <= file.size &&
                        (progress ? BeginsWith(from, place, progress) : file.IsLike(there));
    if (isPart && there.size == file.size) return PlaceOfCopy{.path = place, .isCopied = true};
    // A numbered name is nobody's choice, so it replaces nothing.
    bool const isNumbered = File(place).Name() != File(from).Name();
    bool const isOwn = owner == Owner::kThisFile || (owner == Owner::kNobody && !isNumbered);
    bool const isWorthless = isPart || IsLetGo(place, there) || (request.replacesOthers && isOwn);
    if (!isWorthless || IsOfTheQueue(place, request.id) || request.sources.Contain(place)) return {};
    return PlaceOfCopy{.path = place, .mayReplace = true};
}
}  // namespace

std::vector<PlaceOfCopy> FindPlacesOfCopies(CopyRequest const& request, ProgressOfFiles const& progress) {
    for (int number = 0;; ++number) {
        Files const names = GetPlaces(request, number);
        std::vector<PlaceOfCopy> places;
        std::int64_t done = 0;
        for (std::size_t i = 0; i < names.size() && places.size() == i; ++i) {
            UTF16String const& from = request.from[i];
            std::function<bool(std::int64_t)> report;
            if (progress) report = [&](std::int64_t bytes) { return progress(from, done + bytes); };
            if (auto const place = LookAt(names[i], from, request, report)) places.push_back(*place);
            if (progress) done += std::max<std::int64_t>(0, FileStamp::Of(from).size);
        }
        bool const areFound = places.size() == names.size();
        Known& known = GetKnown();
        std::scoped_lock const lock(known.mutex);
        for (std::size_t i = 0; i < names.size(); ++i) {
            // A film that was made again just as it was needs its copy again.
            if (progress && areFound && places[i].isCopied) known.letGo.erase(names[i]);
            UTF16String& owner = known.owners[names[i]];
            if (areFound)
                owner = request.from[i];
            else if (owner == request.from[i])
                owner.clear();
        }
        if (areFound) return places;
    }
}

namespace {
bool MayFilesBeReplaced() { return !CPreferences::GetOr(RWT::foundation::sIncrementOutputFilePath); }
}  // namespace

CopyRequest RequestDelivery(Files const& results, UTF16String const& folder) {
    return {results, folder, results.front(), {}, MayFilesBeReplaced()};
}

Files ExpectPlacesOfCopies(CopyRequest const& request) {
    for (int number = 0;; ++number) {
        Files const places = GetPlaces(request, number);
        Known& known = GetKnown();
        std::scoped_lock const lock(known.mutex);
        bool isFree = true;
        for (std::size_t i = 0; i < places.size() && isFree; ++i) {
            auto const owner = known.owners.find(places[i]);
            isFree = !IsOfAnotherOutput(places[i], request.from[i], request.output) &&
                     (owner == known.owners.end() || owner->second == request.from[i]);
        }
        if (!isFree) continue;
        for (std::size_t i = 0; i < places.size(); ++i) known.owners[places[i]] = request.from[i];
        return places;
    }
}

int GetNumberOfCopies(CopyRequest const& request) {
    Known& known = GetKnown();
    std::scoped_lock const lock(known.mutex);
    for (int number = 0;; ++number) {
        auto const owner = known.owners.find(GetPlace(request, 0, number));
        if (owner == known.owners.end() || owner->second == request.from.front()) return number;
    }
}

void ExpectNumberOfCopies(CopyRequest const& request, int number) {
    constexpr int kMost = 10'000;  // a damaged file may say anything
    number = std::clamp(number, 0, kMost);
    Known& known = GetKnown();
    std::scoped_lock const lock(known.mutex);
    for (int before = 0; before < number; ++before) known.owners.try_emplace(GetPlace(request, 0, before));
    Files const places = GetPlaces(request, number);
    for (std::size_t i = 0; i < places.size(); ++i)
        if (UTF16String& owner = known.owners[places[i]]; owner.empty()) owner = request.from[i];
}

namespace {
void MayGo(Files const& copies) {
    AllSources const sources;
    std::map<UTF16String, FileStamp> files;
    for (UTF16String const& copy : copies)
        if (!sources.Contain(copy)) files[copy] = FileStamp::Of(copy);
    // Only now: rows ask for names too, and must not wait for a disk.
    Known& known = GetKnown();
    std::scoped_lock const lock(known.mutex);
    for (auto const& [copy, file] : files) known.letGo[copy] = file;
}

UTF16String GetSourceOfCopy(UTF16String const& copy) {
    Known& known = GetKnown();
    std::scoped_lock const lock(known.mutex);
    auto const owner = known.owners.find(copy);
    return owner == known.owners.end() ? UTF16String() : owner->second;
}
}  // namespace

void LetGoOutdated(Files copies) {
    // Under the name of a film that was copied, the next one may lie already.
    std::erase_if(copies, [](UTF16String const& copy) {
        std::int64_t const size = FileStamp::Of(copy).size;
        return !HasMostOf(TakePieces(GetSourceOfCopy(copy), size), TakePieces(copy, size));
    });
    MayGo(copies);
}

void LetGoDelivered(Files const& results, UTF16String const& folder) {
    if (folder.empty()) return;
    Files copies;
    for (auto const& [place, isCopied, _] : FindPlacesOfCopies(RequestDelivery(results, folder), {}))
        if (isCopied) copies.push_back(place);
    MayGo(copies);
}

void AgreeToReplaceCopies() {
    Known& known = GetKnown();
    std::scoped_lock const lock(known.mutex);
    for (auto const& [place, file] : std::exchange(known.asked, {})) known.letGo[place] = file;
}

namespace {
// The user may have taken copies away, and their names are free again. Drives that these outputs don't need are not
// asked: one of them may not answer.
void ForgetOwnersOfNothing(std::vector<Ref<Output>> const& outputs) {
    std::set<UTF16String> folders;
    for (auto const& output : outputs) {
        EncoderHost::IPresetRef const preset = output->GetPreset();
        for (UTF16String const& folder : {preset->GetIngestSettings().copyDestination, preset->GetDeliveryFolder()})
            folders.insert(ZKL::PathUtils::AddTrailingSlash(folder));
    }
    Known& known = GetKnown();
    Files places;
    {
        std::scoped_lock const lock(known.mutex);
        for (auto const& [place, _] : known.owners)
            if (folders.contains(place.substr(0, place.rfind(u'/') + 1))) places.push_back(place);
    }
    std::erase_if(places, IsThere);
    std::scoped_lock const lock(known.mutex);
    for (UTF16String const& place : places) known.owners.erase(place);
}
}  // namespace

Files FindFilesInPlacesOfCopies() {
    std::vector<Ref<Output>> waiting;
    {
        QueueLock const lock;
        for (auto const& group : Queue::Get().Groups(lock))
            for (auto const& output : group->Outputs(lock))
                if (Waits(output->Locked(lock).status)) waiting.push_back(output);
    }
    ForgetOwnersOfNothing(waiting);
    AllSources const sources;
    std::map<UTF16String, FileStamp> existing;
    auto const look = [&](CopyRequest request, bool areReplaced) {
        request.sources = sources;
        std::vector<PlaceOfCopy> const places = FindPlacesOfCopies(request, {});
        for (auto const& [place, isCopied, mayReplace] : places)
            // What a result will replace may be the copy of the film that it replaces.
            if (mayReplace || (isCopied && areReplaced)) existing[place] = FileStamp::Of(place);
        return places;
    };
    for (auto const& output : waiting) {
        EncoderHost::IPresetRef const preset = output->GetPreset();
        UTF16String const delivery = preset->GetDeliveryFolder(), result = output->GetOutputPath();
        std::vector<PlaceOfCopy> copies;
        if (output->CopiesSource())
            for (Files const& files : GetFilesThatBelongTogether(*output->GetItemGroup()->GetMediaCreator()))
                std::ranges::copy(look({files, preset->GetIngestSettings().copyDestination, result, output->GetGuid(),
                                        MayFilesBeReplaced()},
                                       false),
                                  std::back_inserter(copies));
        if (delivery.empty()) continue;
        if (!copies.empty() && !preset->Transcodes()) {
            // They are the result.
            Files results;
            for (PlaceOfCopy const& copy : copies) results.push_back(copy.path);
            look(RequestDelivery(results, delivery), std::ranges::any_of(copies, &PlaceOfCopy::mayReplace));
        } else if (!ZKL::PathUtils::ExistsOnDisk(result) || output->GetReplaceExisting() || MayFilesBeReplaced()) {
            // A result whose name is taken gets another name, which no copy has.
            look(RequestDelivery({result}, delivery), true);
        }
    }
    Files files;
    for (auto const& [place, _] : existing) files.push_back(place);
    std::scoped_lock const lock(GetKnown().mutex);
    GetKnown().asked = std::move(existing);
    return files;
}
}  // namespace RWTBatch
