#pragma once

#include "platform/core/ShortNames.h"

namespace RWT::foundation::AppUtils {
// "01:02:03"; not a number: "00:00:00"
UTF16String SecondsToHHMMSSString(double seconds);
// the current user's preset files; made when missing
Dir GetUserPresetDir();
// false: preservation rules; may be missing
Dir GetXMPTemplateFolderDir(bool exportTemplates);

// "clip.mp4" and "Phone": "clip_Phone.mp4"
namespace AppendPresetNameUtils {
// RWTBatch, when "AppendPresetNameToFilename" is on
UTF16String GetOutputFilePath(UTF16String const& basePath, UTF16String const& presetName);
// takes it off again, else path as it is
UTF16String GetBaseOutputFilePath(UTF16String const& path, UTF16String const& presetName);
}  // namespace AppendPresetNameUtils

// any thread
namespace PathUtils::UniqueName {
// The path that an output gets: title of `path` with `extension` (with or without its point), in `folder`, or in
// the folder of `path` when that is empty.
// Where another output has that name: "_1", "_2" … The name is reserved at once.
UTF16String GenerateAutomaticFileName(UTF16String const& path, UTF16String const& extension,
                                      UTF16String const& folder = {});
// RWTBatch: an output came with its own path (loaded, undone, typed)
void ReserveName(UTF16String const& path);
// RWTBatch: an output left the queue or got another path
void ReleaseName(UTF16String const& path);
void ClearNamesSet();
}  // namespace PathUtils::UniqueName
}  // namespace RWT::foundation::AppUtils
