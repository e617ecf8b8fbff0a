/*
 * Takes paths apart, normalises and compares them, and asks the disk about them. Most of it hands
 * the text to File or Dir; the parts that only compare or cut text don't need the file to exist.
 * MakeUniqueFilename rests on IsThere, so that links count as taken names too.
 */
#include "platform/core/ZKL/PathUtils.h"

#include <sys/stat.h>

#include <filesystem>
#include <system_error>

#include "platform/core/qelcore/File.h"

namespace ZKL::PathUtils {
using qelcore::UTF16String;
using qelcore::filesupport::Dir;
using qelcore::filesupport::File;
using namespace qelcore::utility;

UTF16String AddTrailingSlash(UTF16String path) {
    if (!path.empty() && !path.ends_with(kPathSeparator)) path += kPathSeparator;
    return path;
}

UTF16String GetFullFilePart(UTF16String const& path) { return File(path).Name(); }
UTF16String GetFullDirectoryPart(UTF16String const& path) { return File(path).Parent().FullPath(); }
UTF16String GetExtensionPart(UTF16String const& path) { return File(path).GetExtension(); }

// A relative path is taken from the current directory. The dots are resolved in the text alone,
// without following links: "/a/link/../b" becomes "/a/b" wherever the link leads. On an error the
// path comes back as it was.
UTF16String ToNormalizedPath(UTF16String const& path) {
    std::error_code error;
    auto const absolute = std::filesystem::absolute(UTF16to8(path), error);
    return error ? path : Dir(UTF8to16(absolute.lexically_normal().native())).FullPath();
}

bool IsThere(UTF16String const& path) {
    struct stat facts;
    // lstat looks at the link itself, where stat would follow it and miss one whose target is
    // gone.
    return lstat(UTF16to8(path).c_str(), &facts) == 0;
}

UTF16String MakeUniqueFilename(UTF16String const& path) {
    if (!IsThere(path)) return path;
    File const file(path);
    auto const start = Dir(file.Parent(), file.GetTitle()).FullPath();
    // With "/a/clip.mov" and "/a/clip_1.mov" taken, the result is "/a/clip_2.mov". The name is
    // only looked up; no file is made.
    for (unsigned number = 1;; ++number) {
        auto candidate = start + u'_' + NumberToString(number) + file.GetExtension();
        if (!IsThere(candidate)) return candidate;
    }
}

bool FileHasExtension(UTF16String const& path, UTF16String const& extension) {
    return LowerCase(GetExtensionPart(path)) == LowerCase(extension);
}

// Compares the whole path, folders included, as text and without asking the disk.
bool MayBeOneFile(UTF16String const& path, UTF16String const& other) { return LowerCase(path) == LowerCase(other); }

bool ExistsOnDisk(UTF16String const& path) { return File(path).Exists(); }
bool IsDirectory(UTF16String const& path) { return Dir(path).Exists(); }
// Only the last part counts: "/a/.b/c" is not hidden.
bool IsHidden(UTF16String const& path) { return GetFullFilePart(path).starts_with(u'.'); }
}  // namespace ZKL::PathUtils
