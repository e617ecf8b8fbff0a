#pragma once

#include <map>
#include <memory>
#include <vector>

#include "platform/encoding/RWTBatch/BatchEncoder.h"
#include "platform/encoding/RWTBatch/Group.h"

namespace RWTBatch {
class SourceRun;
struct Outcome;

// Works through the queue, one source after the other. It lives on the main thread; after each message that it sends it
// looks at its state anew, since listeners start, pause, stop and remove.
class Encoder final : public IBatchEncoder {
public:
    static Encoder& Get();

    void Start() override;
    void Pause() override;
    void Stop(bool byUser) override;
    void StopCurrentItem() override;
    void SetAutomation(bool on) override;

    EncoderStatus GetEncoderStatus() const override { return mStatus; }
    bool IsEncodingItem() const override { return !mActive.empty(); }
    bool IsBusy() const override { return mStatus != kEncoder_Stopped; }
    std::vector<IBatchItemRef> GetItemsEncoding() const override;
    float GetProgress() const override;
    void AnnounceCurrentEncode() override;

    std::vector<Ref<ML::IExporterModule>> GetExporters() const override;
    std::vector<UTF16String> GetExistingFilesInCopyDestinations() const override;

    void RequestPreview(ZKL::ParamRect<int> const& bounds, IBatchItemRef item) override;
    Ref<MF::IVideoFrame> GetPreviewFrame(IBatchItemRef item) const override;
    UTF16String GetPreviewText(IBatchItemRef item) const override;
    ImmutableString GetStationID() const override { return mStation; }

    // Any thread: an output has become automatic.
    void LookForAutomatic();
    // These outputs leave the queue.
    void Release(std::vector<Ref<Output>> const& outputs);

    // What the run of a source tells. News of one that has been stopped is not heard.
    bool IsCurrent(SourceRun const* run) const { return run == mRun.get(); }
    void OnCopyStarted(Ref<Output> output);
    void OnCopyProgress(Ref<Output> output, float progress, UTF16String const& file);
    void OnCopyCompleted(Ref<Output> output);
    void OnCopyFailed(Ref<Output> output, UTF16String const& text);
    void OnEncodeStarted(Ref<Output> output);
    void OnProgress(Ref<Output> output, float progress);
    void OnFinished(Ref<Output> output, Outcome const& outcome);
    void OnSourceFinished();

private:
    struct Active {
        Ref<Output> output;
        float progress = 0;
        double elapsed = 0;  // seconds without pauses, up to `since`
        std::int64_t since = 0;
        bool encodes = false;  // not only copying
        UTF16String copied;    // name of the file that is being copied
        ZKL::ParamRect<int> preview;
    };

    Encoder();
    void Next();
    void BeginNextLater();
    bool HasWaiting() const;
    std::vector<Ref<Output>> Choose(QueueLock& lock, Ref<Group>& group);
    void Fetch(Ref<Group> group, std::vector<Ref<Output>> const& outputs);
    void BeginSource(Ref<Group> group, std::vector<Ref<Output>> const& outputs);
    void SetStatus(EncoderStatus status);
    void ChangeActive(BatchItemStatusType status);
    void EndRun(bool byUser);
    Active* Find(Output const& output);
    double Elapsed(Active const& active) const;

    ImmutableString const mStation;
    EncoderStatus mStatus = kEncoder_Stopped;
    bool mAutomation = false;
    bool mOnlyAutomatic = false;  // this run began by itself
    std::shared_ptr<SourceRun> mRun;
    std::vector<Active> mActive;
    unsigned mFinished = 0;  // outputs of the source that have ended
};
}  // namespace RWTBatch
