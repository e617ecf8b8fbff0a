#pragma once

#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/Interface.h"
#include "platform/encoding/RWTBatch/Types.h"
#include "platform/media/MF/VideoFrame.h"
#include "platform/media/ML/Exporter.h"

namespace RWTBatch {
// Works through the queue. Belongs to the main thread, all but GetExporters.
class IBatchEncoder : public virtual ZKL::ZKLUnknown {
public:
    // Also goes on after a pause. A run that watch folders have begun takes all that waits from now on. Nothing happens
    // when nothing waits.
    virtual void Start() = 0;
    virtual void Pause() = 0;
    // No child process lives when it returns. Not by the user: the program ends, and what encoded waits again.
    virtual void Stop(bool byUser) = 0;
    // What encodes now waits again, and nothing begins before GoOn. It remains the same run, also a paused one.
    virtual void Interrupt() = 0;
    virtual void GoOn() = 0;
    // What encodes now is stopped, and the queue goes on.
    virtual void StopCurrentItem() = 0;
    // Outputs with the status Automatic begin by themselves. Switched on, those of watch folders that wait become so.
    virtual void SetAutomation(bool on) = 0;

    virtual EncoderStatus GetEncoderStatus() const = 0;
    // What the user can do next: start, pause or continue. Stopped also during a run that watch folders have begun,
    // while it leaves other outputs waiting.
    virtual EncoderStatus GetStatusForUser() const = 0;
    // Also while paused.
    virtual bool IsEncodingItem() const = 0;
    // A run is on, also between two sources.
    virtual bool IsBusy() const = 0;
    virtual std::vector<IBatchItemRef> GetItemsEncoding() const = 0;
    // Of the source that encodes: the mean of all its outputs that this run encodes.
    virtual float GetProgress() const = 0;
    // Sends the last progress of each output again.
    virtual void AnnounceCurrentEncode() = 0;

    virtual std::vector<Ref<ML::IExporterModule>> GetExporters() const = 0;
    // What the copies of waiting outputs would replace: full paths, in queue order.
    virtual std::vector<UTF16String> GetExistingFilesInCopyDestinations() const = 0;
    // The user was asked about these files and lets them go. Others stay, and the copies go beside them.
    virtual void AgreeToReplaceCopies() = 0;

    // Off where nobody can look, from the next source on: the encodes then make no pictures. On at first.
    virtual void SetOffersPreviews(bool on) = 0;
    // Pictures come only after a request; empty bounds end them.
    virtual void RequestPreview(ZKL::ParamRect<int> const& bounds, IBatchItemRef item) = 0;
    // Empty: none was asked for, or none is there yet.
    virtual Ref<MF::IVideoFrame> GetPreviewFrame(IBatchItemRef item) const = 0;
    // " clip.mov" while that file is being copied, else empty.
    virtual UTF16String GetPreviewText(IBatchItemRef item) const = 0;

    virtual ImmutableString GetStationID() const = 0;
};
}  // namespace RWTBatch
