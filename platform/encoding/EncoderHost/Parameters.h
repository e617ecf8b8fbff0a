#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string_view>
#include <utility>

#include "platform/encoding/EncoderHost/Formats.h"
#include "platform/media/MF/ExporterParams.h"
#include "platform/media/ShortNames.h"

// The table of all parameters that a preset can have. Only this library reads it.
namespace EncoderHost {
// The names that a preset file gives to the parameters, in its order: "video.bitrate" is the attribute "bitrate" of
// the element "video".
std::span<char const* const> ParameterIDs();

// All values as the encoder will take them. One that the format cannot have, or not beside the others, becomes the
// nearest that it can have, or is absent.
Ref<MF::IExporterParamContainer> GetCheckedValues(Format const& format, MF::IExporterParamContainer const& params,
                                                  int channelsOfSource = 0);
// The same, and an absent value that means one of the choices is that choice.
Ref<MF::IExporterParamContainer> GetUsedValues(Format const& format, MF::IExporterParamContainer const& params);

template <class Codec> Codec const* PickCodec(std::vector<Codec const*> const& codecs, UTF8String const& key) {
    if (key.empty() || codecs.empty()) return nullptr;
    for (Codec const* codec : codecs)
        if (codec->key == key) return codec;
    return codecs.front();
}

std::optional<double> NumberFromText(std::string_view text);
// "64:45", "30000/1001"
std::optional<std::pair<std::uint32_t, std::uint32_t>> FractionFromText(std::string_view text, char divider);
// "30000/1001", "12.5"; unreadable: kFrameRate_None.
FrameRate FrameRateFromText(std::string_view text);
}  // namespace EncoderHost
