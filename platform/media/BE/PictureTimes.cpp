#include "platform/media/BE/PictureTimes.h"

#include <algorithm>

#include "platform/media/BE/MediaFile.h"

namespace BE {
namespace {

// The packets of a film's pictures, in the order in which they are stored.
class PicturePackets {
public:
    PicturePackets(MediaFile& file, IMediaInfo const& info)
        : mFile(file), mZero(file.GetStart() + info.pictureDelay), mPacket(av_packet_alloc()) {}

    // Goes to a whole picture that begins so long before `time`, which is the first packet then. False: to the start.
    bool Enter(TickTime time, TickTime before) {
        constexpr TickTime kFurther{kTicksPerSecond / 2};
        // Some formats are searched by the time of decoding, and what follows a long gap is decoded before it. Others
        // are entered behind the last whole picture. So each new search begins at least twice as far away.
        TickTime place = time - before;
        for (; place > kTime_Zero && mFile.Seek(place); place = place - (time - place) - kFurther) {
            bool isWhole = false;
            while (!isWhole && Next()) isWhole = IsKey();
            if (isWhole && Start() <= time) return true;
        }
        mFile.Seek(kTime_Zero);
        return false;
    }
    bool Next() {
        do {
            av_packet_unref(mPacket.get());
            if (!mFile.ReadPacket(*mPacket)) return false;
        } while (mPacket->stream_index != mFile.Picture()->index);
        return true;
    }
    // Pictures in front of a cut, and those that only help to decode others.
    bool IsHidden() const {
        constexpr int kShown = 0x10;
        bool const isHelper =
            mFile.Picture()->codecpar->codec_id == AV_CODEC_ID_VP8 && mPacket->size > 0 && !(mPacket->data[0] & kShown);
        return isHelper || mPacket->flags & AV_PKT_FLAG_DISCARD;
    }
    bool IsKey() const { return mPacket->flags & AV_PKT_FLAG_KEY; }
    TickTime Start() const { return TimeOf(mPacket->pts); }
    // No later packet has a picture that begins before this.
    TickTime AllUntil() const { return TimeOf(mPacket->dts); }

private:
    TickTime TimeOf(std::int64_t time) const {
        return time == AV_NOPTS_VALUE ? kTime_Invalid : ToTime(time, mFile.Picture()->time_base) - mZero;
    }

    MediaFile& mFile;
    TickTime const mZero;
    AVPtr<AVPacket> const mPacket;
};

// Discs and bare streams have no index, and their fields may be packets of their own. None of them is uneven.
bool MayBeUneven(MediaFile const& file, IMediaInfo const& info) {
    constexpr TickTime kLongestSearch{60 * kTicksPerSecond};
    return file.Picture() && !file.IsSinglePicture() && info.searchMargin <= kLongestSearch &&
           info.fieldType == kFieldType_Progressive;
}

// The sound may go on when the pictures have ended. That can be marked, too.
void EndWithFilm(std::vector<TickTime>& starts, IMediaInfo const& info) {
    constexpr TickTime kPadding{kTicksPerSecond / 2};
    constexpr std::size_t kMostPictures = 10'000'000;  // a damaged film may say that it lasts for years
    TickTime const frame{info.frameRate.ticks};
    if (info.duration - info.pictureDuration > kPadding && frame > kTime_Zero)
        while (starts.back() + frame + frame <= info.duration && starts.size() < kMostPictures)
            starts.push_back(starts.back() + frame);
    starts.push_back(std::max(info.duration, starts.back() + TickTime{1}));
}

}  // namespace

// Before the first picture that one is seen already, and behind the last one it stays.
PictureTimes::Picture PictureTimes::At(TickTime time) const {
    auto const next = std::clamp(std::ranges::upper_bound(starts, time), starts.begin() + 1, starts.end() - 1);
    return {*(next - 1), *next};
}

PictureTimes ReadPictureTimes(IMediaInfo const& film, TickTime time, TickTime behind) {
    constexpr TickTime kBefore{2 * kTicksPerSecond};
    MediaFile file;
    if (!ZKL::ResultSucceeded(file.Open(film.path))) return {kTime_Zero, film.duration, {}};
    return ReadPictureTimes(file, film, time, kBefore, behind);
}

PictureTimes ReadPictureTimes(MediaFile& file, IMediaInfo const& film, TickTime time, TickTime before,
                              TickTime behind) {
    PictureTimes const even{kTime_Zero, film.duration, {}};
    if (!MayBeUneven(file, film)) return even;
    PictureTimes known{kTime_Zero, film.duration, {}};
    PicturePackets packets(file, film);
    bool hasMore = true;
    if (packets.Enter(time, before + film.searchMargin))
        known.from = packets.Start();
    else
        hasMore = packets.Next();
    TickTime allUntil = kTime_Invalid;
    for (; hasMore; hasMore = packets.Next()) {
        if (packets.Start() == kTime_Invalid) return even;
        if (packets.Start() >= known.from && !packets.IsHidden()) known.starts.push_back(packets.Start());
        allUntil = packets.AllUntil();
        auto const isCertain = [&](TickTime start) { return start <= allUntil; };
        auto const isNext = [&](TickTime start) { return start > time && isCertain(start); };
        // A picture ends where another one begins.
        if (allUntil > time + behind && std::ranges::count_if(known.starts, isCertain) > 1 &&
            std::ranges::any_of(known.starts, isNext))
            break;
    }
    std::ranges::sort(known.starts);
    known.starts.erase(std::unique(known.starts.begin(), known.starts.end()), known.starts.end());
    if (hasMore) std::erase_if(known.starts, [&](TickTime start) { return start > allUntil; });
    // Several can begin at one time, and the end of the last one must be known.
    if (known.starts.size() < (hasMore ? 2u : 1u)) return even;
    if (hasMore)
        known.to = known.starts.back() - TickTime{1};
    else
        EndWithFilm(known.starts, film);
    return known;
}

}  // namespace BE
