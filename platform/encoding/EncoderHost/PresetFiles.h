#pragma once

#include "platform/core/ShortNames.h"
#include "platform/encoding/EncoderHost/Preset.h"

namespace EncoderHost::FileBasedPresetHandler {
inline UTF16String const kPresetFileExtension = u".epr", kPresetFileExtensionOnly = u"epr";
// the one object that stands for this file; never change it, copy it
IPresetRef ReadPresetFromFile(UTF16String const& path);
// a new object; empty when it is no preset
IPresetRef ReadPresetFromFileNotCache(UTF16String const& path);
void CachePreset(UTF16String const& path, IPresetRef preset);
bool IsPresetAlreadyLoaded(UTF16String const& path);
// by its id
bool IsPresetAlreadyLoaded(IPresetRef preset);
// also from files outside both preset folders; see Behaviour
IPresetRef FindLoadedPreset(Guid const& id);
// in one step
Result WritePresetToFile(IPresetRef preset, UTF16String const& path);
// full path, always inside the folder; makes no file
UTF16String CreateFreeUserPresetFile(UTF16String const& folder, UTF16String const& name);
// forgets it and deletes the file, if it is a preset file
void RemovePreset(UTF16String const& path);
}  // namespace EncoderHost::FileBasedPresetHandler
