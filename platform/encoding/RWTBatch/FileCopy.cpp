#include "platform/encoding/RWTBatch/FileCopy.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <filesystem>
#include <memory>
#include <optional>
#include <string_view>
#include <system_error>
#include <tuple>
#include <vector>

#include "platform/core/qelcore/FileCare.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/core/qelcore/Text.h"
#include "platform/encoding/RWTBatch/ChildProcesses.h"
#include "platform/encoding/RWTBatch/ResultFiles.h"
#include "platform/encoding/RWTBatch/WorkFolder.h"

namespace RWTBatch {
using qelcore::ZString;
using qelcore::filesupport::FileStamp;
using qelcore::utility::UTF16to8;
using qelcore::utility::UTF8to16;

UTF16String DescribeSystemError(int error) {
    switch (error) {
        case EFBIG: return ZString("$$$/RWT/Batch/FileTooLarge=The disk takes no file of this size.");
        // One that is made for Windows knows no ":" and no "?".
        case EINVAL: return ZString("$$$/RWT/Batch/NameRefused=The disk does not take this name.");
    }
    return UTF8to16(std::generic_category().message(error));
}

UTF16String DescribeSystemError(UTF16String const& path) {
    return File(path).Name() + u": " + DescribeSystemError(errno);
}

namespace {
// So large that one disk need not seek all the time between two files. Most files are smaller, so it is not cleared.
constexpr std::size_t kPiece = 8 << 20;

enum class Copied { kAll, kStopped, kFailed };
Copied CopyBytes(int from, int to, std::function<bool(std::int64_t)> const& progress) {
    auto const piece = std::make_unique_for_overwrite<char[]>(kPiece);
    std::int64_t done = 0;
    for (;;) {
        ssize_t const size = read(from, piece.get(), kPiece);
        if (size < 0 || !qelcore::filesupport::WriteAll(to, {piece.get(), std::size_t(size)})) return Copied::kFailed;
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

Result CopyFile(UTF16String const& from, PlaceOfCopy const& to, std::function<bool(std::int64_t)> const& progress,
                UTF16String& error) {
    auto const fail = [&](UTF16String const& path) {
        error = DescribeSystemError(path);
        return ZKL::kResult_Failed;
    };
    Descriptor const source(open(UTF16to8(from).c_str(), O_RDONLY | O_CLOEXEC));
    struct stat facts, there;
    if (source.Get() < 0 || fstat(source.Get(), &facts) != 0) return fail(from);
    if (stat(UTF16to8(to.path).c_str(), &there) == 0 && there.st_dev == facts.st_dev && there.st_ino == facts.st_ino)
        return ZKL::kResult_OK;

    // It goes with all it holds, also when the program is killed.
    std::optional<WorkFolder> work;
    try {
        work.emplace(File(to.path).Parent(), Guid::CreateUnique());
    } catch (std::filesystem::filesystem_error const& folder) {
        errno = folder.code().value();
        return fail(File(to.path).Parent().FullPath());
    }
    // A disk that does not take its name says so at once, and not when all is copied.
    std::string const hidden = UTF16to8(work->GetResults().FullPath() + u'/' + File(to.path).Name());
    Descriptor const copy(open(hidden.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600));
    if (copy.Get() < 0) return fail(to.path);
    Copied const copied = CopyBytes(source.Get(), copy.Get(), progress);
    if (copied == Copied::kAll) {
        // Some foreign disks know no permissions; the copy is good all the same.
        timespec const times[] = {facts.st_atim, facts.st_mtim};
        std::ignore = fchmod(copy.Get(), facts.st_mode & 0777);
        std::ignore = futimens(copy.Get(), times);
        if (MoveTogether({{UTF8to16(hidden), to.path}}, to.mayReplace)) return ZKL::kResult_OK;
        bool const isTaken = errno == EEXIST;
        error = DescribeSystemError(to.path);
        return isTaken ? kCopy_NameIsTaken : ZKL::kResult_Failed;
    }
    return copied == Copied::kStopped ? ZKL::kResult_Cancelled : fail(to.path);
}

Result CopyFiles(std::vector<UTF16String> const& from, std::function<std::vector<PlaceOfCopy>()> const& choose,
                 ProgressOfFiles const& progress, std::vector<UTF16String>& copies, UTF16String& error) {
    Result result = kCopy_NameIsTaken;
    while (result == kCopy_NameIsTaken) {
        copies.clear();
        error.clear();
        result = ZKL::kResult_OK;
        std::int64_t done = 0;
        std::vector<PlaceOfCopy> const places = choose();
        for (std::size_t i = 0; i < from.size() && ZKL::ResultSucceeded(result); ++i) {
            auto const report = [&](std::int64_t bytes) { return progress(from[i], done + bytes); };
            if (!places[i].isCopied) result = CopyFile(from[i], places[i], report, error);
            if (ZKL::ResultSucceeded(result)) copies.push_back(places[i].path);
            done += std::max<std::int64_t>(0, FileStamp::Of(from[i]).size);
        }
    }
    return result;
}

bool BeginsWith(UTF16String const& path, UTF16String const& other, std::function<bool(std::int64_t)> const& progress) {
    Descriptor const file(open(UTF16to8(path).c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK)),
        beginning(open(UTF16to8(other).c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK));
    auto const bytes = std::make_unique_for_overwrite<char[]>(kPiece),
               same = std::make_unique_for_overwrite<char[]>(kPiece);
    for (std::int64_t done = 0; progress(done);) {
        // Films that only share their name differ soon.
        ssize_t const size = read(beginning.Get(), bytes.get(), done == 0 ? kPiece / 128 : kPiece);
        if (size <= 0) return size == 0;
        for (ssize_t have = 0; have < size;) {
            ssize_t const more = read(file.Get(), same.get() + have, std::size_t(size - have));
            if (more <= 0) return false;
            have += more;
        }
        if (!std::equal(bytes.get(), bytes.get() + size, same.get())) return false;
        done += size;
    }
    return false;
}

namespace {
constexpr std::int64_t kPieces = 16;
}

Pieces TakePieces(UTF16String const& path, std::int64_t size) {
    constexpr std::int64_t kMost = 4096;
    Descriptor const file(open(UTF16to8(path).c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK));
    std::int64_t const distance = size / kPieces + 1;
    Pieces pieces;
    for (std::int64_t from = 0; std::ssize(pieces) < kPieces; from += distance) {
        char bytes[kMost];
        std::int64_t const wanted = std::clamp<std::int64_t>(size - from, 0, std::min(distance, kMost));
        ssize_t const read = pread(file.Get(), bytes, std::size_t(wanted), from);
        if (read < 0) return {};
        // Who sends a file may reserve its room first, and that holds zeros.
        bool const isReserved = std::all_of(bytes, bytes + read, [](char byte) { return byte == 0; });
        pieces.push_back(isReserved ? 0 : std::hash<std::string_view>()({bytes, std::size_t(read)}));
    }
    return pieces;
}

bool HasMostOf(Pieces const& now, Pieces const& before) {
    if (before.empty() || now.size() != before.size()) return false;
    // What was reserved tells nothing. Who writes on changes little more than the beginning, while films that share
    // long silence differ in all else.
    int same = 0, other = 0;
    for (std::size_t i = 0; i < before.size(); ++i)
        if (before[i] != 0) ++(before[i] == now[i] ? same : other);
    return same > 4 * other || other == 0;
}
}  // namespace RWTBatch
