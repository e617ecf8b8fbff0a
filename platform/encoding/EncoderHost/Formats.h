#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/media/ML/Exporter.h"

// What formats and codecs can do, and how ffmpeg is asked for them. Only this library reads it.
namespace EncoderHost {
using Texts = std::vector<UTF8String>;

struct VideoProfile {
    char const* key;
    char const* name;
    Texts arguments;
    char const* pixelFormat = nullptr;  // instead of the codec's
    bool keepsAlpha = false;
};

// The codec's own scale of quality; small is good.
struct QualityScale {
    char const* option = nullptr;  // null: it has none
    int best = 0, worst = 0, usual = 0;
    Texts arguments = {};  // what else it takes for the quality to decide
};

struct VideoCodec {
    char const* key;  // in preset files, as are the keys of profiles, sound codecs and formats
    char const* name;
    char const* encoder;
    char const* pixelFormat;  // null: the last filter chooses
    Texts arguments;
    std::vector<VideoProfile> profiles;  // the first one is the default
    QualityScale quality;
    bool hasBitrate = false;
    bool hasFields = false;
    bool keepsAlpha = false;
    bool hasHalfAlpha = true;  // else a pixel is there or not
    bool knowsNoSD = false;  // it cannot say that colours are those of standard definition
    char const* lastFilter = nullptr;
    bool takesMasteringWords = false;  // after the last of its arguments
    bool takesMaximum = true;          // beside a bitrate
    int leastWidth = 16, leastHeight = 16, mostSize = 8192;
    double leastBitrate = 0.05, mostBitrate = 800;  // Mbps
    int mostBytesOfBlock = 0;   // what 16x16 pixels can take up when a steady rate fills them; 0: anything
    bool hasWideShapes = true;  // else the whole picture is 4:3 or 16:9 wide, or its pixels are square

    Texts lowerFirst = {};  // for fields in that order, which its pictures say by themselves, but not the film
    int stepOfFields = 2;   // the height of a picture with fields is a multiple of it

    // Colours are stored for every other pixel only.
    bool NeedsEvenSize() const { return pixelFormat && std::string_view(pixelFormat).starts_with("yuv"); }
    // The nearest height that it takes, never a greater one.
    int GetWholeHeight(int height, bool fields) const {
        int const step = fields ? stepOfFields : NeedsEvenSize() ? 2 : 1;
        return height < step ? step : height / step * step;
    }
};

struct AudioCodec {
    char const* key;
    char const* name;
    char const* encoder;
    std::vector<int> rates;  // Hz
    int mostChannels;
    int mostBitrate = 0;                // kbps; 0: it cannot be chosen
    int mostOfOneChannel = 0;           // kbps; 0: as much as all of them
    char const* layouts = nullptr;      // the only places of speakers that it knows; null: it takes any
    char const* layoutOfSix = nullptr;  // where players expect six channels that stay as the source has them
    char const* encoderOf16 = nullptr;  // where users choose between 24 bits and 16: the one for 16
};

// What a film of this format can say about itself.
enum class Metadata {
    kNone,
    kTags,
    kPacketAsTag,  // beside plain tags
    kPacketAtEnd   // the same, but ffmpeg doesn't write it
};

struct Format {
    char const* key;
    char const* name;
    std::int32_t classID, fileType;
    char const* extension;
    Texts arguments;
    std::vector<VideoCodec const*> video;  // the first one is the default, as in `audio`
    std::vector<AudioCodec const*> audio;
    bool needsPicture = false;
    bool needsUsualRate = false;               // of films and television
    int mostFrames = 0;                        // a second; beyond it, players slow down
    bool endsTogether = false;                 // picture and sound: else it would end with the shorter of them
    VideoCodec const* squarePixels = nullptr;  // with this codec it knows no others, or nobody heeds them
    // Its films say how much of them players have to hold. These expect the colours of the size, whatever the film
    // says.
    bool isForPlayers = false;
    bool isStills = false;
    bool hasCover = false;  // the picture of an album
    Metadata metadata = Metadata::kTags;
    char const* subtitles = nullptr;  // the encoder of those that are texts; null: it holds none
    char const* titleOfTrack = "title";
};

inline bool EmbedsPacket(Format const& format) { return format.metadata >= Metadata::kPacketAsTag; }

std::vector<Format> const& AllFormats();
Format const* FindFormat(std::string_view key);  // null: there is none, as in the next ones
Format const* FindFormat(std::int32_t fileType, std::int32_t classID);
Format const* FindFormat(Ref<ML::IExporterModule> const& module);

bool IsInstalled(char const* encoder);
}  // namespace EncoderHost
