#include "platform/encoding/RWTBatch/ResultFiles.h"

#include <fcntl.h>
#include <stdio.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <filesystem>
#include <functional>
#include <system_error>

#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/Descriptor.h"
#include "platform/core/qelcore/Text.h"
#include "platform/encoding/EncoderHost/ExporterParams.h"
#include "platform/encoding/RWTBatch/Creators.h"
#include "platform/encoding/RWTBatch/Queue.h"

namespace RWTBatch {
using qelcore::filesupport::Descriptor;
using qelcore::utility::UTF16to8;
using qelcore::utility::UTF8to16;
using ZKL::PathUtils::GetExtensionPart;

FileID GetFileID(UTF16String const& path) {
    struct stat facts;
    return stat(UTF16to8(path).c_str(), &facts) == 0 ? FileID(facts.st_dev, facts.st_ino) : FileID();
}

std::set<FileID> GetFilesOfAllSources() {
    std::vector<Ref<IMediaCreator>> creators;
    {
        QueueLock const lock;
        for (auto const& group : Queue::Get().Groups(lock)) creators.push_back(group->Locked(lock).creator);
    }
    std::set<FileID> files;
    for (auto const& creator : creators)
        if (creator->GetMediaCreatorType() != kCreator_LiveLink)
            for (UTF16String const& file : GetFiles(*creator)) {
                files.insert(GetFileID(file));
                // What the user has written about the source.
                files.insert(GetFileID(file.substr(0, file.size() - GetExtensionPart(file).size()) + u".xmp"));
            }
    files.erase(FileID());
    return files;
}

bool AllSources::Contain(UTF16String const& file) const {
    if (!*mFiles) *mFiles = GetFilesOfAllSources();
    return (*mFiles)->contains(GetFileID(file));
}

bool IsOfTheQueue(UTF16String const& path, Guid const& output) {
    auto const isIt = std::bind_front(ZKL::PathUtils::MayBeOneFile, path);
    QueueLock const lock;
    for (auto const& group : Queue::Get().Groups(lock)) {
        if (isIt(group->GetSourceFile())) return true;
        for (auto const& other : group->Outputs(lock)) {
            OutputState const& state = other->Locked(lock);
            bool const isMade =
                std::ranges::any_of(state.writtenFiles, isIt) || std::ranges::any_of(state.copiedFiles, isIt);
            if (isMade && state.id != output) return true;
        }
    }
    return false;
}

namespace {
// Stills have numbers behind the name of their output.
bool IsStills(Output const& output) { return EncoderHost::GetXMPFlags(output.GetExporter()) & EncoderHost::kXMPNone; }

// That of their format, whatever ending the user has given the name: "Shots.PNG" makes "Shots_00001.png".
UTF16String GetExtensionOfStills(Output const& output) { return u'.' + output.GetExporter()->GetFileExtension(); }

UTF16String GetPicture(Output const& output, UTF16String const& path, std::size_t number) {
    UTF16String const digits = UTF8to16(std::to_string(number));
    UTF16String const zeros(digits.size() < 5 ? 5 - digits.size() : 0, u'0');
    return path.substr(0, path.size() - GetExtensionPart(path).size()) + u"_" + zeros + digits +
           GetExtensionOfStills(output);
}
}  // namespace

UTF16String GetFirstFile(Output const& output, UTF16String const& path) {
    return IsStills(output) ? GetPicture(output, path, 1) : path;
}

void DeleteFollowingPictures(Output const& output, UTF16String const& path, std::size_t count) {
    if (!IsStills(output)) return;
    // Behind a gap stand numbers that mean something else, such as dates.
    while (IsThere(GetPicture(output, path, ++count)) && File(GetPicture(output, path, count)).Delete()) continue;
}

UTF16String GetPlaceOfSidecar(File const& sidecar, UTF16String const& path) {
    return path.substr(0, path.size() - GetExtensionPart(path).size()) + sidecar.GetExtension();
}

std::vector<UTF16String> GetFilesInTheWay(Output const& output, UTF16String const& path, File const& sidecar) {
    std::vector<UTF16String> files;
    if (UTF16String const place = GetPlaceOfSidecar(sidecar, path); sidecar.Exists() && IsThere(place))
        files.push_back(place);
    if (!IsStills(output)) {
        if (IsThere(path)) files.push_back(path);
        return files;
    }
    std::string const title = UTF16to8(File(path).GetTitle()) + "_", extension = UTF16to8(GetExtensionOfStills(output));
    std::error_code error;
    for (auto const& entry : std::filesystem::directory_iterator(UTF16to8(File(path).Parent().FullPath()), error)) {
        std::string const name = entry.path().filename();
        if (!name.starts_with(title) || !name.ends_with(extension) || name.size() < title.size() + extension.size())
            continue;
        std::string const number = name.substr(title.size(), name.size() - title.size() - extension.size());
        if (number.size() >= 5 && std::ranges::all_of(number, [](char c) { return c >= '0' && c <= '9'; }))
            files.push_back(UTF8to16(entry.path().native()));
    }
    return files;
}

bool FlushToDisk(std::vector<File> const& files) {
    constexpr std::size_t kFew = 20;  // each takes the disk some milliseconds
    bool const areMany = files.size() > kFew;
    for (File const& file : files) {
        Descriptor const there(open(UTF16to8(file.FullPath()).c_str(), O_RDONLY | O_CLOEXEC));
        if (there.Get() < 0) return false;
        int const result = areMany ? syncfs(there.Get()) : fsync(there.Get());
        // Some disks only know no such thing.
        if (result != 0 && errno != EINVAL && errno != ENOTSUP) return false;
        if (areMany) break;
    }
    return true;
}

namespace {
bool Move(FileMove const& move, bool replace) {
    std::string const from = UTF16to8(move.from), to = UTF16to8(move.to);
    if (renameat2(AT_FDCWD, from.c_str(), AT_FDCWD, to.c_str(), replace ? 0 : RENAME_NOREPLACE) == 0) return true;
    if (replace || errno != EINVAL) return false;
    // Some network drives cannot promise to replace nothing.
    if (IsThere(move.to)) {
        errno = EEXIST;
        return false;
    }
    return rename(from.c_str(), to.c_str()) == 0;
}
}  // namespace

bool MoveTogether(std::vector<FileMove> const& moves, bool replace) {
    for (auto move = moves.begin(); move != moves.end(); ++move) {
        if (Move(*move, replace)) continue;
        int const error = errno;
        // What has replaced another file stays: the old one is gone.
        while (!replace && move != moves.begin()) {
            --move;
            rename(UTF16to8(move->to).c_str(), UTF16to8(move->from).c_str());
        }
        errno = error;
        return false;
    }
    return true;
}
}  // namespace RWTBatch
