/*
 * Measures how long the queue has been left alone and answers whether that is long enough to start
 * it. Messages from the batch, the encoder, queue items and watch folders arrive in
 * ListenToMessage, which passes them to a handler by type. The handlers restart the count, switch
 * it off while the encoder runs or is paused, or read the preference again through StartIdleLoop.
 * They meet in mEnabled, mIdleSince and mIdleTime, from which ShouldStartBatch and RemainingTime
 * are worked out at each call.
 */
#include "frontend/src/Core/StartBatchWhenIdle.h"

#include <algorithm>

#include "frontend/src/Core/Frontend.h"
#include "frontend/src/Preferences/GeneralPreferencePage.h"
#include "frontend/src/Queue/QueueMessages.h"
#include "platform/core/qelcore/Desktop.h"
#include "platform/encoding/RWTBatch/BatchItem.h"
#include "platform/encoding/RWTBatch/BatchItemGroup.h"
#include "platform/encoding/RWTBatch/Messages.h"
#include "platform/encoding/foundation/Preferences.h"

namespace RWT::Frontend {
namespace {
// The fold tries the types from left to right and stops at the first match.
template <class... Messages> bool IsOneOf(ZKL::Message const& message) { return (message.As<Messages>() || ...); }

// The user edits the queue or the watch folders.
bool IsActivity(ZKL::Message const& message) {
    // The two namespaces have types of equal name, such as PresetMessage, so each has to be listed
    // for itself. Messages with a handler of their own are caught earlier in ListenToMessage.
    return IsOneOf<RWTBatch::FormatNameMessage, RWTBatch::PresetListUpdateMessage, RWTBatch::PresetMessage,
                   RWTBatch::BatchItemErrorEventMessage, RWTBatch::OutputFileNameMessage,
                   RWTBatch::BatchItemStatusMessage, ItemsMovedMsg, RWTWatchFolder::RemovedWatchFolder,
                   RWTWatchFolder::InsertedWatchFolderOutputItem, RWTWatchFolder::FormatNameMessage,
                   RWTWatchFolder::PresetListUpdateMessage, RWTWatchFolder::PresetMessage>(message);
}
}  // namespace

StartBatchWhenIdle::StartBatchWhenIdle(Ref<RWTBatch::IBatch> batch, Ref<RWTBatch::IBatchEncoder> encoder) {
    ListenToStation(batch->GetStationID());
    ListenToStation(encoder->GetStationID());
    // The saved queue may be waiting.
    StartIdleLoop();
}

// UpTime counts in nanoseconds: a difference of 90,000,000,000 gives 90.0. After ResetTimer the
// start is 0 and this yields the whole uptime, which is why Reset has to turn mEnabled off as
// well.
double StartBatchWhenIdle::GetIdleSeconds() const {
    return double(std::max<std::int64_t>(qelcore::utility::UpTime() - mIdleSince, 0)) / 1e9;
}

// The limit itself is not enough: with 120 seconds to wait, 120.0 is still false and 120.1 is
// true. Whether anything waits in the queue is not asked here but in IsEnabled.
bool StartBatchWhenIdle::ShouldStartBatch() const { return mEnabled && GetIdleSeconds() > mIdleTime; }
// Fractions are cut off before subtracting: of 120 seconds, 120.9 gone by leave 0, and 121 leave
// -1. The sum is done in 64 bits and bounded below, so that the cast cannot overflow.
std::int32_t StartBatchWhenIdle::RemainingTime() const {
    return std::int32_t(std::max(mIdleTime - std::int64_t(GetIdleSeconds()), std::int64_t(INT32_MIN)));
}
void StartBatchWhenIdle::RestartTimer() { mIdleSince = qelcore::utility::UpTime(); }

void StartBatchWhenIdle::Reset() {
    mEnabled = false;
    ResetTimer();
}

void StartBatchWhenIdle::StartIdleLoop() {
    ResetTimer();
    mEnabled = foundation::CPreferences::GetOr(foundation::sKeyStartWhenIdle);
    if (!mEnabled) return;
    double const minutes = foundation::CPreferences::GetOr(foundation::sIdleTime);
    // The preference is in minutes, the field in seconds: 5 becomes 300, while 0 becomes 2
    // seconds. Clamping comes before the cast, because converting a double outside the range of
    // the integer is undefined.
    mIdleTime = minutes == 0 ? 2 : std::int32_t(std::clamp(minutes * 60.0, double(INT32_MIN), double(INT32_MAX)));
    RestartTimer();
}

bool StartBatchWhenIdle::EncoderIsStopped() const {
    return RWTBatch::GetEncoder()->GetEncoderStatus() == RWTBatch::kEncoder_Stopped;
}

void StartBatchWhenIdle::ListenToMessage(ZKL::Message const& message) {
    if (auto const* item = message.As<RWTBatch::InsertBatchItemMessage>())
        OnInsertBatchItemAction(item->group, item->item);
    else if (auto const* group = message.As<RWTBatch::InsertBatchItemGrMessage>())
        OnInsertBatchItemGrAction(group->group);
    else if (auto const* status = message.As<RWTBatch::BatchEncoderStatusMessage>())
        OnBatchEncoderStatusAction(status->status);
    else if (auto const* inserted = message.As<RWTWatchFolder::InsertedWatchFolder>())
        OnInsertWatchFolderAction(inserted->folder);
    else if (message.As<ApplicationPreferenceChanged>())
        OnPreferenceChangedAction();
    else if (message.As<BatchHasWaitingItemButNoEncodingAndPausedItem>())
        OnBatchHasWaitingItemButNoEncodingAndPausedItem();
    else if (IsActivity(message))
        OnRWTAction();
}

// Does not switch anything on: while the count is off, activity has no effect.
void StartBatchWhenIdle::OnRWTAction() {
    if (mEnabled) RestartTimer();
}

// While the encoder runs or is paused the count stays off; the new preference is then read when
// the stop is reported.
void StartBatchWhenIdle::OnPreferenceChangedAction() {
    if (EncoderIsStopped()) StartIdleLoop();
}

// The queue has changed, perhaps by a removal, which no other message heard here tells.
void StartBatchWhenIdle::OnBatchHasWaitingItemButNoEncodingAndPausedItem() {
    if (EncoderIsStopped()) StartIdleLoop();
}

void StartBatchWhenIdle::OnBatchEncoderStatusAction(RWTBatch::EncoderStatus status) {
    if (status == RWTBatch::kEncoder_Paused || status == RWTBatch::kEncoder_Running)
        Reset();
    else if (status == RWTBatch::kEncoder_Stopped)
        StartIdleLoop();
}

// The item may no longer be found; then there is nothing to listen to, but the count still begins
// anew.
void StartBatchWhenIdle::OnInsertBatchItemAction(Guid const& group, Guid const& item) {
    if (auto const output = Command::FindOutput({group, item})) ListenToStation(output->GetStationID());
    if (EncoderIsStopped()) StartIdleLoop();
}

void StartBatchWhenIdle::OnInsertBatchItemGrAction(Guid const& groupID) {
    if (auto const group = RWTBatch::GetBatchInstance()->GetItemGroup(groupID)) ListenToStation(group->GetStationID());
}

// Counts as plain activity: unlike a new queue item, it restarts a running count without reading
// the preference again.
void StartBatchWhenIdle::OnInsertWatchFolderAction(unsigned index) {
    GetWatchFolderManagerRef()->GetFolder(index)->AddListener(this);
    OnRWTAction();
}

}  // namespace RWT::Frontend
