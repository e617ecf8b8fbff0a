#pragma once

#include "platform/core/ShortNames.h"

namespace RWT::foundation::AppUtils {
// "01:02:03"; not a number: "00:00:00".
UTF16String SecondsToHHMMSSString(double seconds);

// Holds the current user's preset files; made when missing.
Dir GetUserPresetDir();
// Metadata templates: those for export, or the preservation rules. May be missing.
Dir GetXMPTemplateFolderDir(bool exportTemplates);

// Outputs named after their presets: "clip.mp4" and "Phone" make "clip_Phone.mp4".
namespace AppendPresetNameUtils {
UTF16String GetOutputFilePath(UTF16String const& basePath, UTF16String const& presetName);
// Takes the name off again; a path without it stays as it is.
UTF16String GetBaseOutputFilePath(UTF16String const& path, UTF16String const& presetName);
}  // namespace AppendPresetNameUtils

// No two outputs of the queue get the same file. Any thread.
namespace PathUtils::UniqueName {
// `path` with `extension` (with or without its point), for a film of this source. Taken names are passed over, that of
// the source also in other capitals: "clip_1.mp4", "clip_2.mp4" and so on. The result is reserved at once.
UTF16String GenerateAutomaticFileName(UTF16String const& path, UTF16String const& extension, UTF16String const& source);
// An output came with a path of its own; it counts once for each output.
void ReserveName(UTF16String const& path);
// An output takes the name that GenerateAutomaticFileName has reserved for it; one that nobody did is reserved now.
void TakeOverName(UTF16String const& path);
// An output left the queue or got another path.
void ReleaseName(UTF16String const& path);
bool IsReserved(UTF16String const& path);
void ClearNamesSet();
}  // namespace PathUtils::UniqueName
}  // namespace RWT::foundation::AppUtils
