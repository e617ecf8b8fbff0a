#pragma once

#include <cstdint>

#include "frontend/src/Core/QueueQueries.h"
#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/Station.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/BatchEncoder.h"

namespace RWT::Frontend {

// Knows when the user has left a waiting queue alone for long enough. The frontend object asks it in its tick and
// starts the queue; what the user does meanwhile begins the time anew.
class StartBatchWhenIdle : public virtual RefCountedObject, public ZKL::Listener {
public:
    StartBatchWhenIdle(Ref<RWTBatch::IBatch> batch, Ref<RWTBatch::IBatchEncoder> encoder);

    void ListenToStation(ImmutableString station) { ZKL::StationUtils::AddListener(station, this); }
    void ListenToMessage(ZKL::Message const& message) override;

    bool IsEnabled() const { return mEnabled && HasWaitingOutputs(); }
    bool ShouldStartBatch() const;
    // Whole seconds; below 0 when the time is over.
    std::int32_t RemainingTime() const;
    void ResetTimer() { mIdleSince = 0; }
    void RestartTimer();
    // Off until the queue stops or gets another source.
    void Reset();
    // Reads the preference, and begins to count.
    void StartIdleLoop();

private:
    void OnRWTAction();
    void OnPreferenceChangedAction();
    void OnBatchHasWaitingItemButNoEncodingAndPausedItem();
    void OnBatchEncoderStatusAction(RWTBatch::EncoderStatus status);
    void OnInsertBatchItemAction(Guid const& group, Guid const& item);
    void OnInsertBatchItemGrAction(Guid const& group);
    void OnInsertWatchFolderAction(unsigned index);
    double GetIdleSeconds() const;
    bool EncoderIsStopped() const;

    std::int64_t mIdleSince = 0;
    bool mEnabled = false;
    std::int32_t mIdleTime = 0;
};

}  // namespace RWT::Frontend
