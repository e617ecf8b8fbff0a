#pragma once

#include <memory>
#include <optional>
#include <set>
#include <vector>

#include "platform/encoding/RWTBatch/BatchEncoder.h"
#include "platform/encoding/RWTBatch/Drives.h"
#include "platform/encoding/RWTBatch/FullDisks.h"
#include "platform/encoding/RWTBatch/Group.h"
#include "platform/encoding/RWTBatch/SourceRun.h"

namespace RWTBatch {
// Works through the queue, one source after the other. It lives on the main thread; after each message that it sends it
// looks at its state anew, since listeners start, pause, stop and remove.
class Encoder final : public IBatchEncoder {
public:
    static Encoder& Get();

    void Start() override;
    void Pause() override;
    void Stop(bool byUser) override;
    void Interrupt() override;
    void GoOn() override;
    void StopCurrentItem() override;
    void SetAutomation(bool on) override;

    EncoderStatus GetEncoderStatus() const override { return mStatus; }
    EncoderStatus GetStatusForUser() const override;
    bool IsEncodingItem() const override { return !mActive.empty(); }
    bool IsBusy() const override { return mStatus != kEncoder_Stopped; }
    std::vector<IBatchItemRef> GetItemsEncoding() const override;
    float GetProgress() const override;
    void AnnounceCurrentEncode() override;

    std::vector<Ref<ML::IExporterModule>> GetExporters() const override;
    std::vector<UTF16String> GetExistingFilesInCopyDestinations() const override;
    void AgreeToReplaceCopies() override;

    void SetOffersPreviews(bool on) override { mOffersPreviews = on; }
    void RequestPreview(ZKL::ParamRect<int> const& bounds, IBatchItemRef item) override;
    Ref<MF::IVideoFrame> GetPreviewFrame(IBatchItemRef item) const override;
    UTF16String GetPreviewText(IBatchItemRef item) const override;
    ImmutableString GetStationID() const override { return mStation; }

    // Any thread: an output has become automatic.
    void LookForAutomatic();
    // From time to time: films go on by themselves when a full disk has room again, or a drive is connected.
    void LookForRoom();
    // Any thread: the present run may go on, or end.
    void NextLater();
    // These outputs leave the queue.
    void Release(std::vector<Ref<Output>> const& outputs);

    // What the run of a source tells. News of one that was stopped is not passed on.
    bool IsCurrent(SourceRun const* run) const { return run == mRun.get(); }
    void OnCopyStarted(Ref<Output> const& output);
    void OnCopyProgress(Ref<Output> const& output, float progress, UTF16String const& file);
    void OnCopyCompleted(Ref<Output> const& output);
    void OnCopyFailed(Ref<Output> const& output, UTF16String const& text);
    void OnEncodeStarted(Ref<Output> const& output);
    void OnProgress(Ref<Output> const& output, float progress);
    void OnFinished(Ref<Output> const& output, Outcome const& outcome);
    void OnSourceFinished();

private:
    // An output that encodes, also while paused.
    struct Active {
        Ref<Output> output;
        bool started = false;        // its encode, after its copies
        bool copies = false;         // its source
        UTF16String copiedFile;      // the name of the one that is being copied
        ZKL::ParamRect<int> bounds;  // of the picture that somebody asked for
    };
    // Counts the time without pauses.
    class StopWatch {
    public:
        void Go();
        void Halt();
        void Clear();
        double Seconds() const;

    private:
        double mSeconds = 0;
        std::int64_t mSince = 0;
    };

    Encoder();
    void Next();
    bool HasWaiting() const;
    bool IsNext(BatchItemStatusType status) const;
    bool HasHeld() const;
    void BeginAnew();
    void NoteFullDisk(Ref<Output> const& output, Outcome const& outcome);
    void PassOver();
    std::vector<Ref<Output>> GetWaiting() const;
    void PassOverAwayDrives(std::vector<Ref<Output>> const& waiting);
    std::vector<Ref<Output>> Choose(QueueLock const& lock, Ref<Group>& group) const;
    void Fetch(Ref<Group> const& group, std::vector<Ref<Output>> const& outputs);
    void EndFetch();
    void BeginSource(Ref<Group> const& group, SourceRun::Fetched const& fetched);
    void EndSource(bool byUser);
    void Complete(Ref<Output> const& output, Outcome const& outcome);
    void SetStatus(EncoderStatus status);
    void ChangeActive(BatchItemStatusType status);
    Active* Find(IBatchItemRef const& item);
    Active const* Find(IBatchItemRef const& item) const { return const_cast<Encoder*>(this)->Find(item); }

    ImmutableString const mStation;
    EncoderStatus mStatus = kEncoder_Stopped;
    std::optional<bool> mAutomation;  // empty until the application has said it
    bool mOnlyAutomatic = false;      // this run began by itself
    bool mHeld = false;               // stopped by the application: nothing begins by itself
    bool mInterrupted = false;        // nothing begins at all
    bool mOffersPreviews = true;
    FullDisks mFullDisks;  // until there is room, or the user starts the queue again
    Drives mDrives;
    std::set<Guid> mPassedOver;    // outputs that wait for a disk
    bool mAwaitsDrive = false;     // of a film whose turn it is
    bool mHasToldOfDrive = false;  // a film has failed because its drive is away
    std::vector<Ref<Output>> mFetching;
    std::shared_ptr<int> mFetchToken;  // a fetch whose token has gone finds nobody

    std::shared_ptr<SourceRun> mRun;
    std::vector<Active> mActive;
    Ref<Group> mSource;               // the one that encodes; its outputs may take several turns
    std::vector<Ref<Output>> mEnded;  // outputs of this source that have, in this run of the queue
    StopWatch mWatch;
};
}  // namespace RWTBatch
