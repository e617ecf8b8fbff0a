#include "platform/encoding/RWTBatch/FileCopy.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <filesystem>
#include <optional>
#include <system_error>
#include <tuple>
#include <vector>

#include "platform/core/qelcore/Text.h"
#include "platform/encoding/RWTBatch/ChildProcesses.h"
#include "platform/encoding/RWTBatch/WorkFolder.h"

namespace RWTBatch {
using qelcore::utility::UTF16to8;
using qelcore::utility::UTF8to16;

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
}  // namespace RWTBatch
