#include "platform/encoding/RWTBatch/FileCopy.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <filesystem>
#include <mutex>
#include <optional>
#include <system_error>
#include <tuple>
#include <unordered_map>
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

UTF16String FindPlace(UTF16String const& from, UTF16String const& folder, UTF16String const& output, bool keepsOthers,
                      std::set<FileID> const& sources) {
    static auto& mutex = *new std::mutex;
    // From copy to original. Files that are kept have none, so that the next answer is the same.
    static auto& copies = *new std::unordered_map<UTF16String, UTF16String>;
    File const file(from);
    UTF16String const title = ZKL::PathUtils::AddTrailingSlash(folder) + file.GetTitle();
    for (int number = 0;; ++number) {
        UTF16String const place =
            title + (number ? u'_' + qelcore::utility::NumberToString(number) : UTF16String()) + file.GetExtension();
        bool const isOther = (keepsOthers || !sources.empty()) && IsAnotherFile(place, from);
        // Another output writes this, perhaps only later. And also a copy can have become a source.
        bool const isNeeded = place != from && place != output && UniqueName::IsReserved(place);
        if (isNeeded || (isOther && sources.contains(GetFileID(place)))) {
            keepsOthers = true;  // a numbered name is nobody's choice, so it replaces nothing
            continue;
        }
        std::scoped_lock const lock(mutex);
        if (copies.try_emplace(place, keepsOthers && isOther ? UTF16String() : from).first->second == from)
            return place;
    }
}
}  // namespace

UTF16String GetPlaceOfCopy(UTF16String const& from, UTF16String const& folder, UTF16String const& output) {
    return FindPlace(from, folder, output, false, {});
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
            if (ZKL::PathUtils::ExistsOnDisk(target) && std::ranges::find(sources, target) == sources.end())
                existing.push_back(target);
    }
    return existing;
}
}  // namespace RWTBatch
