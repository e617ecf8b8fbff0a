#pragma once
#include "platform/core/qelcore/Text.h"

namespace ZKL::PathUtils {
inline constexpr char16_t kPathSeparator = u'/';
// only when it is missing; an empty path stays empty and does not become the root
qelcore::UTF16String AddTrailingSlash(qelcore::UTF16String path);
// "/a/clip.mov": "clip.mov"; "/a/b/": "b"
qelcore::UTF16String GetFullFilePart(qelcore::UTF16String const& path);
// "/a"; without a separator at its end
qelcore::UTF16String GetFullDirectoryPart(qelcore::UTF16String const& path);
// ".mov"
qelcore::UTF16String GetExtensionPart(qelcore::UTF16String const& path);
// absolute, without "." and ".."
qelcore::UTF16String ToNormalizedPath(qelcore::UTF16String const& path);
// Anything that has this name, also a link that leads nowhere.
bool IsThere(qelcore::UTF16String const& path);
// the path itself when it is free, else "clip_1.mov" and so on
qelcore::UTF16String MakeUniqueFilename(qelcore::UTF16String const& path);
// ".xml"; either letter case
bool FileHasExtension(qelcore::UTF16String const& path, qelcore::UTF16String const& extension);
// "GX010001.MP4" and "GX010001.mp4" are one file on cards and sticks, in Windows and on a Mac.
bool MayBeOneFile(qelcore::UTF16String const& path, qelcore::UTF16String const& other);
// file or folder; false for addresses
bool ExistsOnDisk(qelcore::UTF16String const& path);
bool IsDirectory(qelcore::UTF16String const& path);
// its name begins with a point
bool IsHidden(qelcore::UTF16String const& path);
}  // namespace ZKL::PathUtils
