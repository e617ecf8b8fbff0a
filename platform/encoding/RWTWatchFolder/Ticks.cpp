#include "platform/encoding/RWTWatchFolder/Ticks.h"

#include <fcntl.h>
#include <sys/stat.h>

#include <algorithm>
#include <fstream>
#include <sstream>

#include "platform/core/qelcore/AskDisk.h"
#include "platform/core/qelcore/Descriptor.h"
#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/File.h"
#include "platform/core/qelcore/Text.h"

namespace RWT::RWTWatchFolder {
using qelcore::threads::AskDiskOr;
using qelcore::utility::UTF16to8;
using qelcore::utility::UTF8to16;

FileFacts FileFacts::Of(UTF8String const& path) {
    struct statx facts;
    if (statx(AT_FDCWD, path.c_str(), 0, STATX_BASIC_STATS | STATX_BTIME, &facts) != 0 || !S_ISREG(facts.stx_mode))
        return {};
    return {FileStamp::From(facts), facts.stx_ctime.tv_sec * 1'000'000'000 + facts.stx_ctime.tv_nsec};
}

namespace {
// Somebody has put this film there anew, and wants it to be encoded again. When its whole folder came from another disk
// or out of a backup, all files there are others, and nobody wants that.
bool IsPutThereAnew(File const& source, FileStamp const& now, FileStamp const& known) {
    if (!now.PutThere() || !known.made || now.made == known.made) return false;
    UTF16String const place = source.Parent().FullPath();
    FileStamp const folder = AskDiskOr(FileStamp(), place, [place] { return FileStamp::Of(place); });
    return folder.made && folder.made <= known.made;
}

// `silent` counts while its drive does not answer.
bool IsThere(UTF16String const& result, bool silent) {
    return AskDiskOr(silent, result, [result] { return File(result).Exists(); });
}

// Names may hold what separates them here: "\\", "\n" and "\t" stand for backslash, line break and tab.
constexpr std::pair<char, char> kEscapes[] = {{'\\', '\\'}, {'\n', 'n'}, {'\t', 't'}};

UTF8String Escape(UTF16String const& text) {
    UTF8String escaped;
    for (char const letter : UTF16to8(text)) {
        auto const found = std::ranges::find(kEscapes, letter, &std::pair<char, char>::first);
        if (found == std::end(kEscapes))
            escaped += letter;
        else
            (escaped += '\\') += found->second;
    }
    return escaped;
}

UTF16String Unescape(UTF8String const& escaped) {
    UTF8String text;
    for (std::size_t index = 0; index < escaped.size(); ++index) {
        char letter = escaped[index];
        if (letter == '\\' && index + 1 < escaped.size()) {
            auto const found = std::ranges::find(kEscapes, escaped[++index], &std::pair<char, char>::second);
            letter = found == std::end(kEscapes) ? escaped[index] : found->first;
        }
        text += letter;
    }
    return UTF8to16(text);
}
}  // namespace

// Folder id, size, date, node, date of making, name; behind tabs the expected results.
UTF8String Ticks::MakeLine(Name const& name, Entry const& entry) {
    std::ostringstream line;
    line << name.first.AsUTF8() << ' ' << entry.file.stamp.size << ' ' << entry.file.stamp.time << ' '
         << entry.file.stamp.node << ' ' << entry.file.stamp.made << ' ' << Escape(name.second);
    for (UTF16String const& result : entry.results) line << '\t' << Escape(result);
    line << '\n';
    return line.str();
}

void Ticks::ReadLine(UTF8String const& line) {
    std::istringstream fields(line);
    UTF8String id, name;
    Entry entry;
    FileStamp& stamp = entry.file.stamp;
    if (!(fields >> id >> stamp.size >> stamp.time >> stamp.node >> stamp.made) || fields.get() != ' ') return;
    std::getline(fields, name, '\t');
    for (UTF8String result; std::getline(fields, result, '\t');) entry.results.push_back(Unescape(result));
    Guid const folder = Guid::StringToGUID(UTF8to16(id));
    if (folder != Guid()) Set({folder, Unescape(name)}, entry);
}

void Ticks::Set(Name const& name, Entry const& entry) {
    auto const identity = [&](FileFacts const& file) { return Identity{name.first, file.stamp.node, file.stamp.made}; };
    if (auto const old = mFiles.find(name); old != mFiles.end()) {
        // Another name may have the file by now.
        auto const named = mNames.find(identity(old->second.file));
        if (named != mNames.end() && named->second == name.second) mNames.erase(named);
        mFiles.erase(old);
    }
    if (!entry.file.stamp.Exists()) return;
    mFiles[name] = entry;
    if (entry.file.stamp.made && entry.results.empty()) mNames[identity(entry.file)] = name.second;
}

void Ticks::KeepIn(UTF16String const& path) {
    std::scoped_lock const lock(mMutex);
    if (mPath == UTF16to8(path)) return;
    mPath = UTF16to8(path);
    auto const made = std::exchange(mFiles, {});
    std::ifstream stored(mPath, std::ios::binary);
    for (UTF8String line; std::getline(stored, line);) ReadLine(line);
    // What lies on a drive that does not answer in time may be there or not.
    auto const exists = [](bool silent) {
        return [silent](UTF16String const& result) { return IsThere(result, silent); };
    };
    for (auto const& [name, entry] : std::map(mFiles)) {
        if (entry.results.empty()) continue;
        if (std::ranges::all_of(entry.results, exists(false))) Set(name, {entry.file});
        if (std::ranges::none_of(entry.results, exists(true))) Set(name, {});
    }
    for (auto const& [name, entry] : made) Set(name, entry);
    if (mFiles.empty()) return;
    UTF8String text;
    for (auto const& [name, entry] : mFiles) text += MakeLine(name, entry);
    qelcore::debug::RunGuarded("list of encoded files",
                               [&] { qelcore::filesupport::SafeSave::Write(File(path), text); });
}

void Ticks::SetAndWrite(Name const& name, Entry const& entry) {
    Set(name, entry);
    if (!mPath.empty() && !qelcore::filesupport::AppendToFile(File(UTF8to16(mPath)), MakeLine(name, entry)))
        qelcore::debug::ReportError("Cannot write " + mPath);
}

void Ticks::Add(Guid const& folder, UTF16String const& name, FileFacts const& file) {
    std::scoped_lock const lock(mMutex);
    // No file can have this name.
    UTF16String const number = u'/' + qelcore::utility::NumberToString(file.stamp.node);
    SetAndWrite({folder, name.empty() ? number : name}, {file});
}

void Ticks::Expect(Guid const& folder, UTF16String const& name, FileFacts const& file,
                   std::vector<UTF16String> const& results) {
    std::scoped_lock const lock(mMutex);
    Entry const entry{file, results};
    auto const known = mFiles.find({folder, name});
    if (known == mFiles.end() || known->second != entry) SetAndWrite({folder, name}, entry);
}

void Ticks::Remove(Guid const& folder, UTF16String const& name, FileFacts const& file,
                   std::vector<UTF16String> const& waiting) {
    std::scoped_lock const lock(mMutex);
    auto const known = mFiles.find({folder, name});
    if (known == mFiles.end() || !known->second.file.stamp.IsLike(file.stamp)) return;
    auto const& results = known->second.results;
    bool const isWantedAnew = std::ranges::any_of(waiting, [&](UTF16String const& result) {
        return std::ranges::find(results, result) != results.end() && IsThere(result, false);
    });
    if (results.empty() || isWantedAnew) SetAndWrite({folder, name}, {});
}

bool Ticks::HasMade(Guid const& folder, UTF16String const& name, FileFacts const& file, UTF16String const& result) {
    std::scoped_lock const lock(mMutex);
    auto const known = mFiles.find({folder, name});
    if (known == mFiles.end() || !known->second.file.stamp.IsLike(file.stamp)) return false;
    auto const& results = known->second.results;
    return std::ranges::find(results, result) != results.end() && IsThere(result, false);
}

bool Ticks::FindOrRename(Guid const& folder, File const& source, FileFacts const& file) {
    std::scoped_lock const lock(mMutex);
    UTF16String const name = source.Name();
    auto const known = mFiles.find({folder, name});
    if (known != mFiles.end() && known->second.results.empty() && known->second.file.stamp.IsLike(file.stamp) &&
        !IsPutThereAnew(source, file.stamp, known->second.file.stamp))
        return true;

    auto const renamed = mNames.find({folder, file.stamp.node, file.stamp.made});
    if (!file.stamp.made || renamed == mNames.end()) return false;
    Name const before{folder, renamed->second};
    if (!mFiles[before].file.stamp.IsLike(file.stamp)) return false;
    SetAndWrite(before, {});
    SetAndWrite({folder, name}, {file});
    return true;
}
}  // namespace RWT::RWTWatchFolder
