#pragma once

#include "platform/core/ShortNames.h"
#include "platform/encoding/EncoderHost/Preset.h"

// Files with one preset each. They may come from anywhere: what is no preset is passed over, with a line in the error
// log. Any thread.
namespace EncoderHost::FileBasedPresetHandler {
inline UTF16String const kPresetFileExtension = u".epr", kPresetFileExtensionOnly = u"epr";

// The one object that stands for this file: copy it, never change it.
IPresetRef ReadPresetFromFile(UTF16String const& path);
// A new object; empty when it is no preset.
IPresetRef ReadPresetFromFileNotCache(UTF16String const& path);

// From now on the preset stands for this file, and FindLoadedPreset knows it. For files outside the preset folders.
void CachePreset(UTF16String const& path, IPresetRef preset);
bool IsPresetAlreadyLoaded(UTF16String const& path);
bool IsPresetAlreadyLoaded(IPresetRef preset);  // by its id
// Empty when its file is gone.
IPresetRef FindLoadedPreset(Guid const& id);

// In one step: a failure leaves the old file as it was.
Result WritePresetToFile(IPresetRef preset, UTF16String const& path);
// Each to its own file, all in one folder, and faster than one by one. The error log names those that fail.
void WritePresetsToTheirFiles(std::vector<IPresetRef> const& presets);
// For one of many new files: FlushDisk in qelcore/FolderChange.h then waits for the disk once.
Result WritePresetWithoutWait(IPresetRef preset, UTF16String const& path);
// The name of a preset as the title of its file: cleaned, and not too long for any disk.
UTF16String MakeFileTitle(UTF16String const& name);
// A path inside the folder that no file has yet, after the name. Makes no file.
UTF16String CreateFreeUserPresetFile(UTF16String const& folder, UTF16String const& name);
// Forgets the preset and deletes its file; other files stay.
void RemovePreset(UTF16String const& path);
}  // namespace EncoderHost::FileBasedPresetHandler
