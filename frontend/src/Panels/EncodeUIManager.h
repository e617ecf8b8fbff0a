#pragma once

#include <cstdint>
#include <deque>
#include <map>

#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/Station.h"
#include "platform/encoding/RWTBatch/BatchEncoder.h"

namespace RWT::Frontend {

// Measures how long the queue, the source that encodes and each of its outputs take, estimates how long they still
// need, and says so on the frontend's station. It hears the encoder and needs no timer. The frontend object owns it.
// All times are seconds; one that is not known yet is -1.
class EncodeUIManager : public virtual RefCountedObject, public ZKL::Listener {
public:
    using Samples = std::deque<double>;  // estimates of a total time, the latest ones

    void Initialize(Ref<RWTBatch::IBatchEncoder> encoder);
    void ListenToMessage(ZKL::Message const& message) override;

    // Whole seconds, then the same with their fraction.
    double GetElapsedQueueTime() const;
    double GetElapsedGroupTime() const;
    double GetCurrentQueueTime() const { return mQueueWatch.Seconds(); }
    double GetCurrentGroupTime() const { return mGroupWatch.Seconds(); }
    bool GetIsSingleItemEncoding() const;
    // Remaining times; `total` receives the estimate of the whole time.
    double GetTimeLeftForItem(RWTBatch::IBatchItemRef item, double& total);
    double GetRemainingGroupTime(double& total) const;

    // False when this progress tells nothing new. `paused` is the part of the elapsed time in which nothing was done.
    static bool CalculateProgressTime(Samples& samples, double& lastProgress, double progress, double elapsed,
                                      double paused = 0);
    static double CalculateRemainingTime(Samples const& samples, double elapsed, double& total);

    void StartElapsedQueueTime();
    void StopElapsedQueueTime();
    void StartElapsedGroupTime() { mGroupWatch.Start(); }
    // Also forgets the source and what was measured of it.
    void StopElapsedGroupTime();
    // For a regular call: it says something once a second.
    void DoQueueTimeUpdate() { BroadcastNewElapsedQueueTime(GetElapsedQueueTime(), false); }
    // Likewise for the source that encodes: a codec that empties its buffers tells nothing, and the time goes on.
    void DoGroupTimeUpdate();

    // The first two are silent when the elapsed time is the one that was sent last, unless forced. True: sent.
    bool BroadcastNewElapsedQueueTime(double seconds, bool force);
    bool BroadcastNewElapsedGroupTime(double elapsed, double remaining, float progress, bool force);
    void BroadcastNewElapsedItemTime(RWTBatch::IBatchItemRef item, float progress, double elapsed, double remaining);

private:
    class StopWatch {
    public:
        void Start();
        void Stop();
        double Seconds() const;

    private:
        std::int64_t mStart = 0, mStop = 0;
        bool mStopped = true;
    };
    struct ItemTimes {
        Samples samples;
        double lastProgress = 0;
        double remaining = -1;
        double paused = 0;
        double begin = 0;       // in the time of its source: it may have waited for the others
        double doneBefore = 0;  // of its progress, by the copy of its source
    };

    void OnEncodingItemProgressUpdate(RWTBatch::IBatchItemRef item, float progress);
    void OnIngestProgressChange(RWTBatch::IBatchItemRef item, float progress);
    void OnNewItemEncodeStartedMessage(RWTBatch::IBatchItemRef item);
    void OnEncodingComplete(RWTBatch::IBatchItemRef item);
    void OnBatchEncoderStatusChange(RWTBatch::EncoderStatus status);
    void AddPause(double seconds);

    bool mPaused = false;
    StopWatch mQueueWatch, mGroupWatch, mPauseWatch;
    double mLastQueueTime = -1, mLastGroupTime = -1;  // as they were sent
    double mLastGroupTick = -1;                       // likewise, between the encoder's news

    // Of the source that encodes.
    RWTBatch::IBatchItemGroupRef mGroup;
    Samples mGroupSamples;
    double mGroupProgress = -1;
    double mGroupPaused = 0;
    std::map<Guid, ItemTimes> mItems;
};

}  // namespace RWT::Frontend
