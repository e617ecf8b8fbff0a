#pragma once

#include <array>
#include <map>
#include <utility>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/encoding/EncoderHost/ExporterParams.h"

struct AVStream;

// What files say about themselves.
namespace EncoderHost {
using TagMap = std::map<UTF8String, UTF8String>;

// ffmpeg's names of the tags that a metadata packet knows too, and their names there.
inline constexpr std::array<std::pair<char const*, char const*>, 4> kTagNames{
    {{"title", "title"}, {"comment", "description"}, {"artist", "creator"}, {"copyright", "rights"}}};

// All of them, under ffmpeg's names. None when the file cannot be read.
TagMap ReadSourceTags(UTF16String const& path);
// As much of it as fits into an argument of a program. Empty: there is none.
UTF8String ReadStreamTag(AVStream const& stream, char const* name);
// Of the sound that is encoded: "eng". Empty: the file doesn't say.
UTF8String ReadSoundLanguage(UTF16String const& path);
// With their times in the file.
std::vector<CuePoint> ReadSourceChapters(UTF16String const& path);
MetadataTexts ReadSourceTexts(UTF16String const& path);
}  // namespace EncoderHost
