#pragma once

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
}

#include <chrono>
#include <memory>

#include "platform/core/ShortNames.h"
#include "platform/media/ShortNames.h"

namespace BE {
struct AVRelease {
    void operator()(AVIOContext* io) const { avio_closep(&io); }
    void operator()(AVFormatContext* container) const { avformat_close_input(&container); }
    void operator()(AVCodecContext* codec) const { avcodec_free_context(&codec); }
    void operator()(AVFrame* frame) const { av_frame_free(&frame); }
    void operator()(AVPacket* packet) const { av_packet_free(&packet); }
};
template <class T> using AVPtr = std::unique_ptr<T, AVRelease>;

inline TickTime ToTime(std::int64_t time, AVRational base) {
    return {av_rescale(time, kTicksPerSecond * base.num, base.den)};
}

// What the media libraries have to say is for developers. Call it before the first use of one.
void TraceLibraryMessages();

// Its content alone says that it is a picture, a film or a sound, and no list of other files. Ask it of what another
// program is to open, since that might draw a private text.
bool ShowsItIsMedia(UTF8String const& path);
// All formats that may be opened, as ffmpeg takes them for -format_whitelist: somebody may change a file after it was
// looked into.
UTF8String const& GetFormatsOfMedia();

// Recordings may have more in front of their first whole picture or their sound than ffmpeg looks at by itself: some
// megabytes, or some seconds. So far it has to look for them, as -probesize and -analyzeduration.
struct FarProbe {
    std::int64_t bytes, microseconds;
};
inline constexpr FarProbe kFarProbe{50'000'000, 60'000'000};

// An open film, sound or picture, for the sources of this room and of encoding. Gives up when its disk doesn't answer
// for 30 seconds.
class MediaFile {
public:
    MediaFile() = default;
    MediaFile(MediaFile const&) = delete;
    MediaFile& operator=(MediaFile const&) = delete;

    // kImport_… when it cannot be read or holds neither picture nor sound
    Result Open(UTF16String const& path);

    AVFormatContext& Container() const { return *mContainer; }
    // the streams that are encoded: null when there is none
    AVStream* Picture() const { return mPicture; }
    AVStream* Sound() const { return mSound; }
    // Ogg keeps title and artist at this stream. In other films a stream's tags speak of the stream alone
    // ("Commentary"). Null: they belong to the file.
    AVStream* TaggedStream() const;
    // Its pictures or its sound are found only with kFarProbe, or not even then.
    bool NeedsFarProbe() const { return mNeedsFarProbe; }
    // A still picture: formats of single pictures say that it lasts for a 25th of a second.
    bool IsSinglePicture() const;
    // 0 to 3, clockwise, until the picture stands upright. Photos say it only with their decoded picture.
    int GetQuarterTurns(AVFrame const* picture = nullptr) const;

    // False at the end.
    bool ReadPacket(AVPacket& packet);
    // The next picture, decoded on this thread. Empty at the end.
    AVPtr<AVFrame> DecodePicture();
    // The next pictures begin at that time or before it, where the film can be entered.
    bool Seek(TickTime time);
    TickTime TimeOf(AVFrame const& picture) const;

    // What the times in the file count from.
    TickTime GetStart() const;

private:
    // False: it holds pictures or sounds, but none that could be looked at.
    bool ChooseStreams();
    // Meetings are recorded with a track for the camera also when that stays off.
    bool IsEmpty(AVStream& track);
    bool OpenDecoder();
    void StartWaiting();
    bool IsStuck() const;

    AVPtr<AVIOContext> mIO;
    AVPtr<AVFormatContext> mContainer;
    AVPtr<AVCodecContext> mDecoder;
    AVStream* mPicture = nullptr;
    AVStream* mSound = nullptr;
    bool mNeedsFarProbe = false;
    std::chrono::steady_clock::time_point mGiveUp;
};

// A picture beside films and sounds, as albums have one.
inline bool IsCover(AVStream const& stream) { return stream.disposition & AV_DISPOSITION_ATTACHED_PIC; }
// The decoder that sees the alpha channel of this stream, when the usual one doesn't. Null: the usual one does.
AVCodec const* FindAlphaDecoder(AVStream const& picture);
}  // namespace BE
