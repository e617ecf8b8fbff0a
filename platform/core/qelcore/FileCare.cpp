/*
 * Notices when a file has changed, and keeps damaged files from being overwritten by the next
 * save. Stamps are read by path or by open descriptor and filled in one place. Reading settings
 * moves a damaged file aside; writing them turns an exception into a result code.
 */
#include "platform/core/qelcore/FileCare.h"

#include <fcntl.h>
#include <sys/stat.h>

#include <cstdio>
#include <cstdlib>

#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/Error.h"

namespace qelcore::filesupport {
using utility::UTF16to8;

namespace {
FileStamp ReadStamp(int folder, char const* path, int flags) {
    struct statx facts;
    bool const exists = statx(folder, path, flags, STATX_BASIC_STATS | STATX_BTIME, &facts) == 0;
    // Every failure gives the empty stamp, not only a missing file.
    return exists ? FileStamp::From(facts) : FileStamp();
}
}  // namespace

FileStamp FileStamp::Of(UTF16String const& path) { return ReadStamp(AT_FDCWD, UTF16to8(path).c_str(), 0); }
FileStamp FileStamp::OfOpen(int descriptor) { return ReadStamp(descriptor, "", AT_EMPTY_PATH); }

FileStamp FileStamp::From(struct ::statx const& facts) {
    auto const nanoseconds = [](statx_timestamp const& time) { return time.tv_sec * 1'000'000'000 + time.tv_nsec; };
    // Without the mask bit the disk does not know the time; 0 makes the comparison skip it.
    std::int64_t const made = facts.stx_mask & STATX_BTIME ? nanoseconds(facts.stx_btime) : 0;
    return {std::int64_t(facts.stx_size), nanoseconds(facts.stx_mtime), facts.stx_ino, made};
}

bool FileStamp::IsLike(FileStamp const& other) const {
    // Some disks know only whole seconds, or every other one. On all others, films made within a second are told apart.
    constexpr std::int64_t kSecond = 1'000'000'000, kHundredth = kSecond / 100;
    // One whole second is enough to allow two: 10.4 s and 12 s are alike. 10.4 s and 10.5 s are
    // not, being more than a hundredth apart.
    bool const isCoarse = time % kSecond == 0 || other.time % kSecond == 0;
    return size == other.size && std::abs(time - other.time) <= (isCoarse ? 2 * kSecond : kHundredth);
}

namespace {
File FreeNameFor(File const& file) {
    return File(ZKL::PathUtils::MakeUniqueFilename(file.FullPath() + u".unreadable"));
}

bool Report(File const& file, File const& kept, bool isKept) {
    debug::ReportError("Cannot read " + UTF16to8(file.FullPath()) +
                       (isKept ? "; kept as " + UTF16to8(kept.Name()) : ""));
    return isKept;
}
}  // namespace

bool PutAside(File const& file) {
    File const kept = FreeNameFor(file);
    return Report(file, kept, std::rename(UTF16to8(file.FullPath()).c_str(), UTF16to8(kept.FullPath()).c_str()) == 0);
}

bool KeepCopy(File const& file) {
    File const kept = FreeNameFor(file);
    return Report(file, kept, file.CopyTo(kept));
}

bool ReadSettings(File const& file, proplist::PropList& list) {
    if (list.Load(file)) return true;
    // Load also fails when there is no file yet, which is no damage and needs no report.
    if (file.Exists()) PutAside(file);
    return false;
}

ZKL::Result WriteSettings(File const& file, proplist::PropList const& list) {
    // The answer is not needed, as success means only that Save did not throw.
    file.Parent().Create();
    bool const written = debug::RunGuarded("Saving settings", [&] { list.Save(file); });
    return written ? ZKL::kResult_OK : ZKL::kResult_Failed;
}
}  // namespace qelcore::filesupport
