#pragma once

#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/Interface.h"
#include "platform/encoding/RWTBatch/Types.h"
#include "platform/media/MF/VideoFrame.h"
#include "platform/media/ML/Exporter.h"

namespace RWTBatch {
// main thread only, but GetExporters
class IBatchEncoder : public virtual ZKL::ZKLUnknown {
public:
    // also goes on after a pause; running, or nothing waits: nothing happens
    virtual void Start() = 0;
    virtual void Pause() = 0;
    // false: the program ends. No child process lives when it returns
    virtual void Stop(bool byUser) = 0;
    // what encodes now ends as Stopped, the queue goes on
    virtual void StopCurrentItem() = 0;
    // outputs with status Automatic begin by themselves
    virtual void SetAutomation(bool on) = 0;

    virtual EncoderStatus GetEncoderStatus() const = 0;
    // an output encodes now, also while paused
    virtual bool IsEncodingItem() const = 0;
    // a run is on, also between two sources
    virtual bool IsBusy() const = 0;
    virtual std::vector<IBatchItemRef> GetItemsEncoding() const = 0;
    // of the source that encodes: the mean of its outputs
    virtual float GetProgress() const = 0;
    // sends the last progress of each output again
    virtual void AnnounceCurrentEncode() = 0;

    // EncoderHost::GetExporters()
    virtual std::vector<Ref<ML::IExporterModule>> GetExporters() const = 0;
    // full paths, in queue order
    virtual std::vector<UTF16String> GetExistingFilesInCopyDestinations() const = 0;

    // empty bounds: nothing
    virtual void RequestPreview(ZKL::ParamRect<int> const& bounds, IBatchItemRef item) = 0;
    // empty: none was asked for, or none is there yet
    virtual Ref<MF::IVideoFrame> GetPreviewFrame(IBatchItemRef item) const = 0;
    // of a copy job " clip.mov", else empty
    virtual UTF16String GetPreviewText(IBatchItemRef item) const = 0;

    virtual ImmutableString GetStationID() const = 0;
};
}  // namespace RWTBatch
