#include "platform/encoding/RWTWatchFolder/Ticks.h"

#include <fcntl.h>
#include <sys/stat.h>

#include <cstdlib>
#include <fstream>
#include <sstream>

#include "platform/core/qelcore/Descriptor.h"
#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/File.h"
#include "platform/core/qelcore/Text.h"

namespace RWT::RWTWatchFolder {
using qelcore::utility::UTF16to8;
using qelcore::utility::UTF8to16;

FileFacts FileFacts::Of(UTF8String const& path) {
    struct statx facts;
    if (statx(AT_FDCWD, path.c_str(), 0, STATX_BASIC_STATS | STATX_BTIME, &facts) != 0 || !S_ISREG(facts.stx_mode))
        return {};
    auto const nanoseconds = [](statx_timestamp const& time) { return time.tv_sec * 1'000'000'000 + time.tv_nsec; };
    bool const tellsMaking = facts.stx_mask & STATX_BTIME;
    return {{std::int64_t(facts.stx_size), nanoseconds(facts.stx_mtime)},
            nanoseconds(facts.stx_ctime),
            facts.stx_ino,
            tellsMaking ? nanoseconds(facts.stx_btime) : 0};
}

namespace {
// Foreign disks keep dates to two seconds.
bool IsSame(FileStamp const& a, FileStamp const& b) {
    constexpr std::int64_t kSameDate = 2'000'000'000;
    return a.size == b.size && std::llabs(a.time - b.time) <= kSameDate;
}
}  // namespace

// Folder id, size, date, number, date of making, name. Line breaks in names are escaped. Size -1: no tick any more.
UTF8String Ticks::MakeLine(Name const& name, FileFacts const& file) {
    std::ostringstream line;
    line << UTF16to8(name.first.AsString()) << ' ' << file.stamp.size << ' ' << file.stamp.time << ' ' << file.number
         << ' ' << file.made << ' ';
    for (char const letter : UTF16to8(name.second))
        if (letter == '\n' || letter == '\\')
            line << (letter == '\n' ? "\\n" : "\\\\");
        else
            line << letter;
    line << '\n';
    return line.str();
}

void Ticks::ReadLine(UTF8String const& line) {
    std::istringstream fields(line);
    UTF8String id, escaped, name;
    FileFacts file;
    if (!(fields >> id >> file.stamp.size >> file.stamp.time >> file.number >> file.made) || fields.get() != ' ')
        return;
    std::getline(fields, escaped);
    for (std::size_t index = 0; index < escaped.size(); ++index) {
        bool const escape = escaped[index] == '\\' && index + 1 < escaped.size();
        if (escape) ++index;
        name += escape && escaped[index] == 'n' ? '\n' : escaped[index];
    }
    Guid const folder = Guid::StringToGUID(UTF8to16(id));
    if (folder != Guid()) Set({folder, UTF8to16(name)}, file);
}

void Ticks::Set(Name const& name, FileFacts const& file) {
    if (auto const old = mFiles.find(name); old != mFiles.end()) {
        mNames.erase({name.first, old->second.number, old->second.made});
        mFiles.erase(old);
    }
    if (file.stamp.size < 0) return;
    mFiles[name] = file;
    if (file.made) mNames[{name.first, file.number, file.made}] = name.second;
}

void Ticks::KeepIn(UTF16String const& path) {
    std::scoped_lock const lock(mMutex);
    if (mPath == UTF16to8(path)) return;
    mPath = UTF16to8(path);
    auto const made = std::exchange(mFiles, {});
    std::ifstream stored(mPath, std::ios::binary);
    for (UTF8String line; std::getline(stored, line);) ReadLine(line);
    for (auto const& [name, file] : made) Set(name, file);
    if (mFiles.empty()) return;
    UTF8String text;
    for (auto const& [name, file] : mFiles) text += MakeLine(name, file);
    qelcore::debug::RunGuarded("list of encoded files",
                               [&] { qelcore::filesupport::SafeSave::Write(File(path), text); });
}

void Ticks::SetAndWrite(Name const& name, FileFacts const& file) {
    Set(name, file);
    if (mPath.empty()) return;
    if (!qelcore::filesupport::AppendToFile(File(UTF8to16(mPath)), MakeLine(name, file)))
        qelcore::debug::ReportError("Cannot write " + mPath);
}

void Ticks::Add(Guid const& folder, UTF16String const& name, FileFacts const& file) {
    std::scoped_lock const lock(mMutex);
    SetAndWrite({folder, name}, file);
}

void Ticks::Remove(Guid const& folder, UTF16String const& name) {
    std::scoped_lock const lock(mMutex);
    if (mFiles.contains({folder, name})) SetAndWrite({folder, name}, {});
}

bool Ticks::Has(Guid const& folder, UTF16String const& name, FileFacts const& file) {
    std::scoped_lock const lock(mMutex);
    auto const known = mFiles.find({folder, name});
    if (known != mFiles.end() && IsSame(known->second.stamp, file.stamp)) return true;

    auto const renamed = mNames.find({folder, file.number, file.made});
    if (!file.made || renamed == mNames.end()) return false;
    Name const before{folder, renamed->second};
    if (!IsSame(mFiles[before].stamp, file.stamp)) return false;
    SetAndWrite(before, {});
    SetAndWrite({folder, name}, file);
    return true;
}
}  // namespace RWT::RWTWatchFolder
