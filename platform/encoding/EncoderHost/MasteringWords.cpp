/*
 * Reads the mastering screen and the light levels of a film and writes them as x265 parameters. It
 * opens the film, decodes one picture, and looks for each of the two independently, so either part
 * can be absent from the result.
 */
#include "platform/encoding/EncoderHost/MasteringWords.h"

extern "C" {
#include <libavutil/mastering_display_metadata.h>
}

#include "platform/media/BE/AVVersions.h"
#include "platform/media/BE/MediaFile.h"

namespace EncoderHost {
namespace {
// Most films say it in their pictures, some in the file around them.
template <class Data>
Data const* Find(BE::MediaFile const& file, AVFrame const* picture, AVFrameSideDataType inPicture,
                 AVPacketSideDataType inFile) {
    // Without a decoded picture, or without such data in it, the data of the file's stream is
    // used.
    AVFrameSideData const* const own = picture ? av_frame_get_side_data(picture, inPicture) : nullptr;
    return reinterpret_cast<Data const*>(own ? own->data : BE::FindSideData(*file.Picture(), inFile));
}

// Rounds to the nearest whole step: 708/1000 with 50,000 steps gives 35400.
UTF8String Number(AVRational value, int steps) { return std::to_string(av_rescale(value.num, steps, value.den)); }
}  // namespace

UTF8String MasteringWords(UTF16String const& film) {
    BE::MediaFile file;
    // Find relies on the picture stream that is checked here.
    if (!ZKL::ResultSucceeded(file.Open(film)) || !file.Picture()) return {};
    BE::AVPtr<AVFrame> const picture = file.DecodePicture();
    UTF8String words;
    auto const* const screen = Find<AVMasteringDisplayMetadata>(
        file, picture.get(), AV_FRAME_DATA_MASTERING_DISPLAY_METADATA, AV_PKT_DATA_MASTERING_DISPLAY_METADATA);
    // The words name colours and brightness together, so both have to be known.
    if (screen && screen->has_primaries && screen->has_luminance) {
        // Steps per unit: a peak of 1000 is written as 10000000.
        constexpr int kColourSteps = 50'000, kLightSteps = 10'000;
        auto const point = [](char const* name, AVRational const(&at)[2]) {
            return name + ("(" + Number(at[0], kColourSteps)) + "," + Number(at[1], kColourSteps) + ")";
        };
        // FFmpeg stores red, green, blue; x265 wants green, blue, red.
        auto const& [red, green, blue] = screen->display_primaries;
        words += ":master-display=" + point("G", green) + point("B", blue) + point("R", red) +
                 point("WP", screen->white_point) + "L(" + Number(screen->max_luminance, kLightSteps) + "," +
                 Number(screen->min_luminance, kLightSteps) + ")";
    }
    auto const* const light = Find<AVContentLightMetadata>(file, picture.get(), AV_FRAME_DATA_CONTENT_LIGHT_LEVEL,
                                                           AV_PKT_DATA_CONTENT_LIGHT_LEVEL);
    if (light) words += ":max-cll=" + std::to_string(light->MaxCLL) + "," + std::to_string(light->MaxFALL);
    return words;
}
}  // namespace EncoderHost
