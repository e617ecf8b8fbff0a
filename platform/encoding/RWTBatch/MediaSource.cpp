/*
 * Makes the objects that describe what is to be added to the queue. Three factories, one for each
 * kind, create a MediaSource, fill in what belongs to that kind and give it out as an
 * IMediaSource. Fields that a kind does not use keep their defaults, so GetKind tells which
 * getters have something to say.
 */
#include "platform/encoding/RWTBatch/MediaSource.h"

#include <utility>

namespace RWTBatch {
namespace {
// The fields are open to the factories, which set them after construction; behind the interface
// there are only getters.
class MediaSource final : public IMediaSource {
public:
    MediaSource(MediaSourceKind kind, UTF16String path) : mKind(kind), mPath(std::move(path)) {}

    MediaSourceKind GetKind() const override { return mKind; }
    UTF16String GetFullPath() const override { return mPath; }
    UTF16String GetDisplayName() const override {
        return mKind == kMedia_StitchClip ? mClip.GetDisplayName() : File(mPath).Name();
    }
    UTF16String GetCustomID() const override { return mCustomID; }
    TimeRange GetRange() const override { return mRange; }
    MF::StillSequence GetStillSequence() const override { return mStills; }
    RWT::IngestGlue::StitchClip GetStitchClip() const override { return mClip; }

    MediaSourceKind const mKind;
    UTF16String const mPath;
    UTF16String mCustomID;
    TimeRange mRange;
    MF::StillSequence mStills;
    RWT::IngestGlue::StitchClip mClip;
};
}  // namespace

Ref<IMediaSource> CreateMediaSource(UTF16String const& path, TickTime in, TickTime out, UTF16String const& customID) {
    auto* const source = new MediaSource(kMedia_File, path);
    source->mRange = {in, out};
    source->mCustomID = customID;
    return Ref<IMediaSource>(source);
}

Ref<IMediaSource> CreateMediaSource(MF::StillSequence const& stills, TickTime in, TickTime out) {
    // The name of the first still, counted from 0, stands for the whole sequence as path and
    // display name.
    auto* const source = new MediaSource(kMedia_Stills, stills.GenerateNthFileName(0));
    source->mStills = stills;
    source->mRange = {in, out};
    return Ref<IMediaSource>(source);
}

Ref<IMediaSource> CreateMediaSource(RWT::IngestGlue::StitchClip const& clip) {
    auto* const source = new MediaSource(kMedia_StitchClip, clip.GetFirstFilePath());
    source->mClip = clip;
    return Ref<IMediaSource>(source);
}
}  // namespace RWTBatch
