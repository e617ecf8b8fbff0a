#include "platform/encoding/RWTWatchFolder/Ticks.h"

#include <fcntl.h>
#include <unistd.h>

#include <cstdlib>
#include <fstream>
#include <sstream>

#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/File.h"
#include "platform/core/qelcore/Text.h"
#include "platform/encoding/RWTBatch/ChildProcesses.h"

namespace RWT::RWTWatchFolder {
using qelcore::utility::UTF16to8;
using qelcore::utility::UTF8to16;

namespace {
// A line: folder id, size, date, name. Line breaks in names are escaped.
UTF8String MakeLine(std::pair<Guid, UTF16String> const& key, FileStamp const& stamp) {
    UTF8String line =
        UTF16to8(key.first.AsString()) + ' ' + std::to_string(stamp.size) + ' ' + std::to_string(stamp.time) + ' ';
    for (char const letter : UTF16to8(key.second))
        if (letter == '\n' || letter == '\\')
            line += letter == '\n' ? "\\n" : "\\\\";
        else
            line += letter;
    return line + '\n';
}

bool ReadLine(UTF8String const& line, std::pair<Guid, UTF16String>& key, FileStamp& stamp) {
    std::istringstream fields(line);
    UTF8String id, escaped, name;
    if (!(fields >> id >> stamp.size >> stamp.time) || fields.get() != ' ') return false;
    std::getline(fields, escaped);
    for (std::size_t index = 0; index < escaped.size(); ++index) {
        bool const escape = escaped[index] == '\\' && index + 1 < escaped.size();
        if (escape) ++index;
        name += escape && escaped[index] == 'n' ? '\n' : escaped[index];
    }
    key = {Guid::StringToGUID(UTF8to16(id)), UTF8to16(name)};
    return key.first != Guid();
}
}  // namespace

void Ticks::KeepIn(UTF16String const& path) {
    std::scoped_lock const lock(mMutex);
    if (mPath == UTF16to8(path)) return;
    mPath = UTF16to8(path);
    std::map<Key, FileStamp> stored;
    std::ifstream file(mPath, std::ios::binary);
    for (UTF8String line; std::getline(file, line);) {
        Key key;
        FileStamp stamp;
        if (ReadLine(line, key, stamp)) stored.insert_or_assign(key, stamp);
    }
    mStamps.merge(stored);
    if (mStamps.empty()) return;
    UTF8String text;
    for (auto const& [key, stamp] : mStamps) text += MakeLine(key, stamp);
    qelcore::debug::RunGuarded("list of encoded files",
                               [&] { qelcore::filesupport::SafeSave::Write(File(path), text); });
}

void Ticks::Add(Guid const& folder, UTF16String const& name, FileStamp const& stamp) {
    std::scoped_lock const lock(mMutex);
    mStamps.insert_or_assign({folder, name}, stamp);
    if (mPath.empty()) return;
    UTF8String const line = MakeLine({folder, name}, stamp);
    RWTBatch::Descriptor const file(open(mPath.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0600));
    if (file.Get() < 0 || write(file.Get(), line.data(), line.size()) != ssize_t(line.size()))
        qelcore::debug::ReportError("Cannot write " + mPath);
}

bool Ticks::Has(Guid const& folder, UTF16String const& name, FileStamp const& stamp) const {
    // Foreign disks keep dates to two seconds.
    constexpr std::int64_t kSameDate = 2'000'000'000;
    std::scoped_lock const lock(mMutex);
    auto const found = mStamps.find({folder, name});
    return found != mStamps.end() && found->second.size == stamp.size &&
           std::llabs(found->second.time - stamp.time) <= kSameDate;
}
}  // namespace RWT::RWTWatchFolder
