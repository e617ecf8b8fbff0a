#pragma once

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
}

#include <algorithm>
#include <cstdint>

// Where the libraries of ffmpeg differ from version to version. Nowhere else is a version asked.
namespace BE {
#if LIBAVCODEC_VERSION_MAJOR >= 61
inline bool IsInterlaced(AVFrame const& picture) { return picture.flags & AV_FRAME_FLAG_INTERLACED; }
inline bool IsUpperFirst(AVFrame const& picture) { return picture.flags & AV_FRAME_FLAG_TOP_FIELD_FIRST; }
// What the file says about a whole stream. Null: nothing.
inline std::uint8_t const* FindSideData(AVStream const& stream, AVPacketSideDataType type) {
    AVCodecParameters const& codec = *stream.codecpar;
    auto const* const found = av_packet_side_data_get(codec.coded_side_data, codec.nb_coded_side_data, type);
    return found ? found->data : nullptr;
}
// Such a photo comes as one picture for each of its tiles.
inline bool ConsistsOfTiles(AVFormatContext const& file) {
    return std::any_of(file.stream_groups, file.stream_groups + file.nb_stream_groups,
                       [](auto const* group) { return group->type == AV_STREAM_GROUP_PARAMS_TILE_GRID; });
}
inline bool LosesSound(AVStream const&) { return false; }
#else
inline bool IsInterlaced(AVFrame const& picture) { return picture.interlaced_frame; }
inline bool IsUpperFirst(AVFrame const& picture) { return picture.top_field_first; }
inline std::uint8_t const* FindSideData(AVStream const& stream, AVPacketSideDataType type) {
    return av_stream_get_side_data(&stream, type, nullptr);
}
// These versions find no picture in such a photo.
inline bool ConsistsOfTiles(AVFormatContext const&) { return false; }
// Old phones put several pieces of sound into a packet, each of 20 ms. These versions decode only the first one.
inline bool LosesSound(AVStream const& sound) {
    constexpr double kClearlyMoreThanOne = 0.03;
    AVCodecID const codec = sound.codecpar->codec_id;
    bool const isOfPhone = codec == AV_CODEC_ID_AMR_NB || codec == AV_CODEC_ID_AMR_WB;
    return isOfPhone && sound.nb_frames > 0 &&
           double(sound.duration) * av_q2d(sound.time_base) / double(sound.nb_frames) > kClearlyMoreThanOne;
}
#endif
}  // namespace BE
