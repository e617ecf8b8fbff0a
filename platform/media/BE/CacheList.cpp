#include "platform/media/BE/CacheList.h"

#include <fstream>
#include <mutex>

#include "platform/core/qelcore/Descriptor.h"
#include "platform/media/BE/Backend.h"

using qelcore::utility::UTF16to8;

namespace BE::CacheList {

namespace {

std::mutex sMutex;

File ListIn(UTF16String const& folder) { return File(Dir(folder).FullPath() + u"/MediaCache.txt"); }

bool AppendTo(File const& list, UTF8String const& lines) {
    list.Parent().Create();
    return qelcore::filesupport::AppendToFile(list, lines);
}

UTF8String ReadText(File const& list) {
    std::ifstream stream(UTF16to8(list.FullPath()), std::ios::binary);
    return {std::istreambuf_iterator<char>(stream), {}};
}

}  // namespace

bool Add(UTF16String const& path) {
    if (path.find(u'\n') != path.npos) return false;
    std::scoped_lock const lock(sMutex);
    return AppendTo(ListIn(GetBackend()->GetCacheDatabaseFolder()), UTF16to8(path) + "\n");
}

std::vector<UTF16String> Take() {
    std::scoped_lock const lock(sMutex);
    File const list = ListIn(GetBackend()->GetCacheDatabaseFolder());
    qelcore::utility::Tokenizer lines(qelcore::utility::UTF8to16(ReadText(list)), u"\n", true);
    std::vector<UTF16String> paths;
    while (!lines.AtEnd())
        if (UTF16String line = lines.NextToken(); !line.empty()) paths.push_back(std::move(line));
    list.Delete();
    return paths;
}

bool Move(UTF16String const& from, UTF16String const& to) {
    std::scoped_lock const lock(sMutex);
    if (Dir(from) == Dir(to)) return true;
    // There may be a list already, from an earlier choice of the same folder.
    if (!AppendTo(ListIn(to), ReadText(ListIn(from)))) return false;
    ListIn(from).Delete();
    return true;
}

}  // namespace BE::CacheList
