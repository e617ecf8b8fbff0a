/*
 * Turns the encoder's messages into elapsed and remaining times for the queue, the current source
 * and each of its outputs, and broadcasts them on the frontend's station. A started item sets up
 * its entry in mItems, and a new source first resets all that was measured of the old one. Each
 * progress message adds an estimate of the total time to the samples of the item and of the group;
 * the mean of these, less the elapsed time, is what remains. The clocks run on through a pause, so
 * its length is added to the samples afterwards.
 */
#include "frontend/src/Panels/EncodeUIManager.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "frontend/src/Core/Frontend.h"
#include "frontend/src/Core/FrontendMessages.h"
#include "platform/core/qelcore/Desktop.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/Messages.h"

namespace RWT::Frontend {
using namespace RWTBatch;
using qelcore::utility::UpTime;

namespace {
template <class M> void Tell(M const& message) {
    ZKL::StationUtils::BroadcastMessage(GetFrontendMain()->GetStationID(), message);
}
}  // namespace

void EncodeUIManager::StopWatch::Start() {
    mStart = UpTime();
    mStopped = false;
}

void EncodeUIManager::StopWatch::Stop() {
    mStop = UpTime();
    mStopped = true;
}

double EncodeUIManager::StopWatch::Seconds() const {
    // A running watch reads up to now, a stopped one up to its stop, and one that was never
    // started reads 0.
    return std::max(double((mStopped ? mStop : UpTime()) - mStart) / 1e9, 0.0);
}

void EncodeUIManager::Initialize(Ref<IBatchEncoder> encoder) {
    ZKL::StationUtils::AddListener(encoder->GetStationID(), this);
}

void EncodeUIManager::ListenToMessage(ZKL::Message const& message) {
    if (auto const* progress = message.As<EncodingItemProgressMessage>())
        OnEncodingItemProgressUpdate(progress->item, progress->progress);
    else if (auto const* started = message.As<NewItemEncodeStartedMessage>())
        OnNewItemEncodeStartedMessage(started->item);
    else if (auto const* complete = message.As<EncodeCompleteMessage>())
        OnEncodingComplete(complete->item);
    else if (auto const* status = message.As<BatchEncoderStatusMessage>())
        OnBatchEncoderStatusChange(status->status);
    else if (auto const* copied = message.As<BatchItemIngestProgress>())
        OnIngestProgressChange(copied->item, copied->progress);
    else if (auto const* copying = message.As<BatchItemIngestStarted>())
        OnNewItemEncodeStartedMessage(copying->item);
}

// ---- what the encoder reports

void EncodeUIManager::OnNewItemEncodeStartedMessage(IBatchItemRef item) {
    IBatchItemGroupRef const group = item->GetItemGroup();
    // A further output of the same source keeps the running clock and the samples. The group is
    // stored only afterwards, because StopElapsedGroupTime clears it.
    if (group != mGroup) {
        StopElapsedGroupTime();
        StartElapsedGroupTime();
    }
    mGroup = group;
    // Replaces an entry left from the copy of the same item, so the encode is measured from its
    // own start.
    mItems[item->GetGuid()] = {.begin = GetCurrentGroupTime(), .doneBefore = item->GetProgress()};
    double total = -1;
    // Forced, so that the new source is announced whatever time was sent last. A group progress of
    // -1, not measured yet, goes out as 0.
    BroadcastNewElapsedGroupTime(GetCurrentGroupTime(), GetRemainingGroupTime(total),
                                 float(std::max(mGroupProgress, 0.0)), true);
    DoQueueTimeUpdate();
}

void EncodeUIManager::OnEncodingItemProgressUpdate(IBatchItemRef item, float progress) {
    if (item->GetItemGroup() != mGroup) return;
    auto const encoder = GetEncoder();
    double const elapsed = GetCurrentGroupTime();
    ItemTimes& times = mItems[item->GetGuid()];
    // Rescales to the part done since the item began: with 0.2 done before, a progress of 0.6 is
    // (0.6 - 0.2) / 0.8 = 0.5. Otherwise the estimate would credit this encode with work done
    // earlier.
    double const doneSince = (progress - times.doneBefore) / (1 - times.doneBefore);
    CalculateProgressTime(times.samples, times.lastProgress, doneSince, elapsed - times.begin, times.paused);
    CalculateProgressTime(mGroupSamples, mGroupProgress, encoder->GetProgress(), elapsed, mGroupPaused);

    double itemTotal = -1, groupTotal = -1;
    // Has to come before the group's time: it stores the item's remaining time, which
    // GetRemainingGroupTime then takes into account.
    double const itemRemaining = GetTimeLeftForItem(item, itemTotal);
    double const groupRemaining = GetRemainingGroupTime(groupTotal);
    // What has ended shows how long it took.
    double const itemElapsed = progress == 1 ? itemTotal : elapsed - times.begin;
    double const groupElapsed = mGroupProgress == 1 ? groupTotal : elapsed;

    BroadcastNewElapsedGroupTime(groupElapsed, groupRemaining, float(std::max(mGroupProgress, 0.0)), false);
    BroadcastNewElapsedItemTime(item, progress, itemElapsed, itemRemaining);
    DoQueueTimeUpdate();
}

void EncodeUIManager::OnIngestProgressChange(IBatchItemRef item, float progress) {
    // Copy progress of other items is left out; what it achieved is taken as doneBefore when their
    // encode starts.
    if (item->IsIngestJob()) OnEncodingItemProgressUpdate(item, progress);
}

void EncodeUIManager::OnEncodingComplete(IBatchItemRef item) {
    // What a stopped one would still have needed no longer counts for its source.
    mItems.erase(item->GetGuid());
    // The zeros put a tile's bar and remaining time back to their start.
    BroadcastNewElapsedItemTime(item, 0, 0, 0);
}

void EncodeUIManager::OnBatchEncoderStatusChange(EncoderStatus status) {
    if (status == kEncoder_Stopped) {
        mPaused = false;
        StopElapsedQueueTime();
    } else if (status == kEncoder_Paused) {
        mPaused = true;
        mPauseWatch.Start();
    } else if (status == kEncoder_Running && !mPaused) {
        StartElapsedQueueTime();
    } else if (status == kEncoder_Running) {
        AddPause(mPauseWatch.Seconds());
        // An emptied watch reads 0, so another running message without a new pause adds nothing.
        mPauseWatch = {};
    }
}

// A pause makes the whole encode longer by itself, and what is still to do takes no longer than before.
void EncodeUIManager::AddPause(double seconds) {
    // With 40 s elapsed and an estimate of 100 s, 60 s are left. After a pause of 30 s it is 70 s
    // of 130 s, still 60 s.
    auto const add = [&](Samples& samples, double& paused) {
        for (double& total : samples) total += seconds;
        paused += seconds;
    };
    add(mGroupSamples, mGroupPaused);
    for (auto& [id, times] : mItems) add(times.samples, times.paused);
}

// ---- estimates

double EncodeUIManager::GetElapsedQueueTime() const { return std::trunc(GetCurrentQueueTime()); }
double EncodeUIManager::GetElapsedGroupTime() const { return std::trunc(GetCurrentGroupTime()); }
bool EncodeUIManager::GetIsSingleItemEncoding() const { return mGroup && mGroup->GetItemCount() == 1; }

bool EncodeUIManager::CalculateProgressTime(Samples& samples, double& lastProgress, double progress, double elapsed,
                                            double paused) {
    constexpr double kTooEarly = 0.001;
    constexpr std::size_t kMostSamples = 8;
    // A tiny progress would blow up the division below, and after 1 there is nothing left to
    // estimate.
    if (progress <= kTooEarly || lastProgress == 1) return false;
    lastProgress = progress;
    // Only the working time is scaled up: 30 s elapsed, 10 s of them paused, at a progress of 0.25
    // give 10 + 20 / 0.25 = 90 s.
    samples.push_back(paused + (elapsed - paused) / progress);
    // Dropping the oldest lets the mean follow a change of speed.
    if (samples.size() > kMostSamples) samples.pop_front();
    return true;
}

double EncodeUIManager::CalculateRemainingTime(Samples const& samples, double elapsed, double& total) {
    constexpr std::size_t kFewestSamples = 3;
    total = -1;
    // One or two samples jump too much to be shown, so both results stay at -1, unknown.
    if (samples.size() < kFewestSamples) return -1;
    double const mean = std::accumulate(samples.begin(), samples.end(), 0.0) / double(samples.size());
    total = std::trunc(mean);
    // Samples of 100, 101 and 102.6 s have a mean of 101.2 s: the total is 101, and after 60 s
    // there remain 41.2 s. An encode that outlasts its estimate shows 0, not a negative time.
    return std::max(mean - elapsed, 0.0);
}

double EncodeUIManager::GetTimeLeftForItem(IBatchItemRef item, double& total) {
    if (!item) return -1;
    // An item without an entry gets a fresh one here; having no samples, it yields -1.
    ItemTimes& times = mItems[item->GetGuid()];
    return times.remaining = CalculateRemainingTime(times.samples, GetCurrentGroupTime() - times.begin, total);
}

double EncodeUIManager::GetRemainingGroupTime(double& total) const {
    double remaining = CalculateRemainingTime(mGroupSamples, GetElapsedGroupTime(), total);
    // A source never ends before its slowest output.
    for (auto const& [id, times] : mItems) remaining = std::max(remaining, times.remaining);
    return remaining;
}

// ---- clocks

void EncodeUIManager::StartElapsedQueueTime() {
    // The source's clock starts along with the queue's, and starts again when the first item
    // reports its group.
    mGroupWatch.Start();
    mQueueWatch.Start();
    BroadcastNewElapsedQueueTime(0, true);
}

void EncodeUIManager::StopElapsedQueueTime() {
    StopElapsedGroupTime();
    mQueueWatch.Stop();
}

void EncodeUIManager::StopElapsedGroupTime() {
    mGroupWatch.Stop();
    mGroupProgress = -1;
    mGroupPaused = 0;
    mGroupSamples.clear();
    mGroup = {};
    mItems.clear();
    // Sent after the group is cleared, so listeners get zeros with an empty group. It also sets
    // the last sent time to 0, from which the next source counts on.
    BroadcastNewElapsedGroupTime(0, 0, 0, true);
}

// ---- news

void EncodeUIManager::DoGroupTimeUpdate() {
    bool const encodes = GetBatchInstance()->GetBatchEncoder()->GetEncoderStatus() == kEncoder_Running;
    double const elapsed = GetElapsedGroupTime();
    // If the encoder's last news was at 12.4 s, second 12 is silent and 13 is sent. The tick is
    // compared for equality only, as a new source begins again at low seconds.
    if (!mGroup || !encodes || elapsed <= mLastGroupTime || elapsed == mLastGroupTick) return;
    mLastGroupTick = elapsed;
    double total = -1;
    double const remaining = GetRemainingGroupTime(total);
    // Not remembered as the last news: the encoder's own must come through.
    Tell(UpdateEncodingTimesForGroup{mGroup, float(std::max(mGroupProgress, 0.0)), elapsed, remaining, {}});
}

bool EncodeUIManager::BroadcastNewElapsedQueueTime(double seconds, bool force) {
    // Calls within the same whole second end here; the start of a queue forces its 0 through.
    if (seconds == mLastQueueTime && !force) return false;
    mLastQueueTime = seconds;
    Tell(UpdateElapsedEncodingTimeQueueText{seconds});
    return true;
}

bool EncodeUIManager::BroadcastNewElapsedGroupTime(double elapsed, double remaining, float progress, bool force) {
    if (elapsed == mLastGroupTime && !force) return false;
    mLastGroupTime = elapsed;
    Tell(UpdateEncodingTimesForGroup{mGroup, progress, elapsed, remaining, {}});
    return true;
}

void EncodeUIManager::BroadcastNewElapsedItemTime(IBatchItemRef item, float progress, double elapsed,
                                                  double remaining) {
    // Sent without comparing times, since several outputs may report at the same moment.
    Tell(UpdateEncodingTimesForItem{item, progress, elapsed, remaining});
}

}  // namespace RWT::Frontend
