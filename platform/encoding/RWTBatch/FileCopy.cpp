#include "platform/encoding/RWTBatch/FileCopy.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <map>
#include <mutex>
#include <optional>
#include <system_error>
#include <tuple>
#include <unordered_map>
#include <utility>
#include <vector>

#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/Text.h"
#include "platform/encoding/RWTBatch/ChildProcesses.h"
#include "platform/encoding/RWTBatch/Creators.h"
#include "platform/encoding/RWTBatch/Queue.h"
#include "platform/encoding/RWTBatch/WorkFolder.h"
#include "platform/encoding/foundation/AppUtils.h"
#include "platform/encoding/foundation/Preferences.h"

namespace RWTBatch {
using qelcore::utility::UTF16to8;
using qelcore::utility::UTF8to16;
using RWT::foundation::CPreferences;
namespace UniqueName = RWT::foundation::AppUtils::PathUtils::UniqueName;

UTF16String DescribeSystemError(UTF16String const& path) {
    return File(path).Name() + u": " + UTF8to16(std::generic_category().message(errno));
}

namespace {
enum class Copied { kAll, kStopped, kFailed };
Copied CopyBytes(int from, int to, std::function<bool(std::int64_t)> const& progress) {
    std::vector<char> piece(8 << 20);
    std::int64_t done = 0;
    for (;;) {
        ssize_t const size = read(from, piece.data(), piece.size());
        if (size < 0 || !qelcore::filesupport::WriteAll(to, {piece.data(), std::size_t(size)})) return Copied::kFailed;
        if (size == 0) {
            if (fsync(to) != 0) return Copied::kFailed;
            // A slow disk takes minutes for it, in which the copy may have been stopped.
            return progress(done) ? Copied::kAll : Copied::kStopped;
        }
        done += size;
        if (!progress(done)) return Copied::kStopped;
    }
}
}  // namespace

Result CopyFile(UTF16String const& from, UTF16String const& to, std::function<bool(std::int64_t)> const& progress,
                UTF16String& error) {
    auto const fail = [&](UTF16String const& path) {
        error = DescribeSystemError(path);
        return ZKL::kResult_Failed;
    };
    Descriptor const source(open(UTF16to8(from).c_str(), O_RDONLY | O_CLOEXEC));
    struct stat facts, there;
    if (source.Get() < 0 || fstat(source.Get(), &facts) != 0) return fail(from);
    std::string const target = UTF16to8(to);
    if (stat(target.c_str(), &there) == 0 && there.st_dev == facts.st_dev && there.st_ino == facts.st_ino)
        return ZKL::kResult_OK;

    // It goes with all it holds, also when the program is killed.
    std::optional<WorkFolder> work;
    try {
        work.emplace(File(to).Parent(), Guid::CreateUnique());
    } catch (std::filesystem::filesystem_error const& folder) {
        errno = folder.code().value();
        return fail(File(to).Parent().FullPath());
    }
    std::string const hidden = UTF16to8(work->GetResults().FullPath()) + "/copy";
    Descriptor const copy(open(hidden.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600));
    if (copy.Get() < 0) return fail(to);
    Copied const copied = CopyBytes(source.Get(), copy.Get(), progress);
    if (copied == Copied::kAll) {
        // Some foreign disks know no permissions; the copy is good all the same.
        timespec const times[] = {facts.st_atim, facts.st_mtim};
        std::ignore = fchmod(copy.Get(), facts.st_mode & 0777);
        std::ignore = futimens(copy.Get(), times);
        if (rename(hidden.c_str(), target.c_str()) == 0) return ZKL::kResult_OK;
    }
    return copied == Copied::kStopped ? ZKL::kResult_Cancelled : fail(to);
}

namespace {
bool IsAnotherFile(UTF16String const& place, UTF16String const& from) {
    std::error_code missing;
    return ZKL::PathUtils::ExistsOnDisk(place) &&
           !std::filesystem::equivalent(UTF16to8(place), UTF16to8(from), missing);
}

UTF16String GetNumberedPlace(UTF16String const& from, UTF16String const& folder, int number) {
    File const file(from);
    return ZKL::PathUtils::AddTrailingSlash(folder) + file.GetTitle() +
           (number ? u'_' + qelcore::utility::NumberToString(number) : UTF16String()) + file.GetExtension();
}

struct Copies {
    std::mutex mutex;
    // Of each copy. Files that are kept have none, so that the next answer is the same.
    std::unordered_map<UTF16String, UTF16String> originals;
    // By original and folder: so many of its names, from the first one on, belong to others.
    std::map<std::pair<UTF16String, UTF16String>, int> numbers;
    // Files in places of copies: which ones the user was asked about, and which ones he agreed to lose.
    std::map<UTF16String, FileStamp> asked, agreed;
    std::map<UTF16String, std::pair<Guid, FileID>> copied;  // by place: for which output, and of which file
};
Copies& GetCopies() {
    static auto& copies = *new Copies;
    return copies;
}

UTF16String FindPlace(UTF16String const& from, UTF16String const& folder, UTF16String const& output, bool keepsOthers,
                      std::set<FileID> const& sources) {
    for (int number = GetNumberOfCopy(from, folder);; ++number) {
        UTF16String const place = GetNumberedPlace(from, folder, number);
        bool const isOther = (keepsOthers || !sources.empty()) && IsAnotherFile(place, from);
        // Another output writes this, perhaps only later. And also a copy can have become a source.
        bool const isNeeded = place != from && place != output && UniqueName::IsReserved(place);
        if (isNeeded || (isOther && sources.contains(GetFileID(place)))) {
            keepsOthers = true;  // a numbered name is nobody's choice, so it replaces nothing
            continue;
        }
        Copies& copies = GetCopies();
        std::scoped_lock const lock(copies.mutex);
        UTF16String const original = keepsOthers && isOther ? UTF16String() : from;
        if (copies.originals.try_emplace(place, original).first->second == from) return place;
        if (int& others = copies.numbers[{from, folder}]; others == number) ++others;
    }
}
}  // namespace

int GetNumberOfCopy(UTF16String const& from, UTF16String const& folder) {
    Copies& copies = GetCopies();
    std::scoped_lock const lock(copies.mutex);
    auto const known = copies.numbers.find({from, folder});
    return known == copies.numbers.end() ? 0 : known->second;
}

void KeepNumberOfCopy(UTF16String const& from, UTF16String const& folder, int number) {
    Copies& copies = GetCopies();
    std::scoped_lock const lock(copies.mutex);
    if (number > 0) copies.numbers.try_emplace({from, folder}, number);
    copies.originals.try_emplace(GetNumberedPlace(from, folder, std::max(0, number)), from);
}

UTF16String GetPlaceOfCopy(UTF16String const& from, UTF16String const& folder, UTF16String const& output) {
    return FindPlace(from, folder, output, false, {});
}

namespace {
// Nothing is lost of a file that the source still holds: its copy, also one of the time before it went on growing.
bool MayReplace(UTF16String const& place, UTF16String const& from, std::pair<Guid, FileID> const& original) {
    if (!IsAnotherFile(place, from)) return true;
    constexpr std::int64_t kCoarsestDate = 2'000'000'000;
    FileStamp const source = FileStamp::Of(from), there = FileStamp::Of(place);
    if (!source.Exists()) return true;  // and so nothing will be copied
    if (there.size == source.size && std::abs(there.time - source.time) <= kCoarsestDate) return true;
    Copies& copies = GetCopies();
    std::scoped_lock const lock(copies.mutex);
    auto const agreed = copies.agreed.find(place);
    if (agreed != copies.agreed.end() && agreed->second == there) return true;
    auto const copied = copies.copied.find(place);
    return copied != copies.copied.end() && copied->second == original && there.size <= source.size;
}
}  // namespace

UTF16String TakePlaceOfCopy(UTF16String const& from, UTF16String const& folder, Output const& output) {
    std::pair const original(output.GetGuid(), GetFileID(from));
    Copies& copies = GetCopies();
    for (;;) {
        UTF16String const place = GetPlaceOfCopy(from, folder, output.GetOutputPath());
        bool const mayReplace = MayReplace(place, from, original);
        std::scoped_lock const lock(copies.mutex);
        if (mayReplace) {
            copies.copied[place] = original;
            return place;
        }
        copies.originals[place].clear();
    }
}

void AgreeToReplaceCopies() {
    Copies& copies = GetCopies();
    std::scoped_lock const lock(copies.mutex);
    for (auto const& [place, file] : std::exchange(copies.asked, {})) copies.agreed[place] = file;
}

UTF16String GetPlaceOfDelivery(UTF16String const& result, UTF16String const& folder, std::set<FileID> const& sources) {
    return FindPlace(result, folder, result, CPreferences::GetOr(RWT::foundation::sIncrementOutputFilePath), sources);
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
        // One whose name is taken gets another name, which no copy has.
        bool const keepsName =
            !delivery.empty() && (!ZKL::PathUtils::ExistsOnDisk(result) || output->GetReplaceExisting() ||
                                  !CPreferences::GetOr(RWT::foundation::sIncrementOutputFilePath));
        if (keepsName) {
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
