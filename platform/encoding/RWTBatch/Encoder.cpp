#include "platform/encoding/RWTBatch/Encoder.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/Desktop.h"
#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/core/qelcore/Threads.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/EncoderHost/PresetTexts.h"
#include "platform/encoding/RWTBatch/Creators.h"
#include "platform/encoding/RWTBatch/EncodeLog.h"
#include "platform/encoding/RWTBatch/Messages.h"
#include "platform/encoding/RWTBatch/PlacesOfCopies.h"
#include "platform/encoding/RWTBatch/PostProcessManager.h"
#include "platform/encoding/RWTBatch/Queue.h"
#include "platform/encoding/RWTBatch/ResultFiles.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/media/ML/Exporter.h"
#include "platform/media/ML/MediaManager.h"

namespace RWTBatch {
using qelcore::threads::AsyncCallFromMainThread;
using ZKL::StationUtils::BroadcastMessage;

void Encoder::StopWatch::Go() {
    if (!mSince) mSince = qelcore::utility::UpTime();
}
void Encoder::StopWatch::Halt() {
    mSeconds = Seconds();
    mSince = 0;
}
void Encoder::StopWatch::Clear() { *this = {}; }
double Encoder::StopWatch::Seconds() const {
    return mSeconds + (mSince ? double(qelcore::utility::UpTime() - mSince) / 1e9 : 0);
}

Encoder& Encoder::Get() {
    static auto const& encoder = *new Ref<Encoder>(new Encoder);
    return *encoder;
}

Encoder::Encoder()
    : mStation(ZKL::StationRegistry::RegisterUniqueStation()), mDrives([this] {
          NextLater();
          LookForAutomatic();
      }) {}

bool Encoder::HasWaiting() const {
    QueueLock const lock;
    Ref<Group> group;
    return !Choose(lock, group).empty();
}

void Encoder::SetStatus(EncoderStatus status) {
    mStatus = status;
    if (status == kEncoder_Stopped) {
        mSource = {};
        mEnded.clear();
    }
    BroadcastMessage(mStation, BatchEncoderStatusMessage{status});
}

void Encoder::ChangeActive(BatchItemStatusType status) {
    QueueLock lock;
    for (Active const& active : mActive) active.output->ChangeStatus(lock, status);
}

// What users and the application ask for

void Encoder::Start() {
    mHeld = false;
    BeginAnew();
    if (mStatus == kEncoder_Paused) {
        mWatch.Go();
        if (mRun) mRun->Continue();
        PostProcessManager::Get().SetPaused(false);
        ChangeActive(kStatus_Encoding);
        SetStatus(kEncoder_Running);
        AnnounceCurrentEncode();
        return NextLater();
    }
    if (mStatus == kEncoder_Stopping) return;
    bool const takesMore = std::exchange(mOnlyAutomatic, false);
    if (mStatus == kEncoder_Running) {
        if (takesMore) BroadcastMessage(mStation, RunTakesAllMessage{});
    } else {
        if (!HasWaiting() && !HasHeld()) return;
        SetStatus(kEncoder_Running);
    }
    NextLater();
}

void Encoder::Pause() {
    if (mStatus != kEncoder_Running) return;
    mWatch.Halt();
    if (mRun) mRun->Pause();
    PostProcessManager::Get().SetPaused(true);
    ChangeActive(kStatus_Paused);
    SetStatus(kEncoder_Paused);
    AnnounceCurrentEncode();
}

void Encoder::Stop(bool byUser) {
    mHeld = !byUser;
    if (mStatus == kEncoder_Stopped || mStatus == kEncoder_Stopping) return;
    mStatus = kEncoder_Stopping;
    EndSource(byUser);
    PostProcessManager::Get().SetPaused(false);
    SetStatus(kEncoder_Stopped);
    LookForAutomatic();
}

void Encoder::Interrupt() {
    mInterrupted = true;
    EndSource(false);
}

void Encoder::GoOn() {
    mInterrupted = false;
    IsBusy() ? NextLater() : LookForAutomatic();
}

void Encoder::StopCurrentItem() {
    if (mActive.empty()) return;
    EndSource(true);
    NextLater();
}

void Encoder::SetAutomation(bool on) {
    // The application also tells how it is when nothing has changed: at the start and after its preferences dialog.
    bool const isSwitchedOn = on && mAutomation == false;
    mAutomation = on;
    mHeld = false;
    BeginAnew();
    QueueLock lock;
    for (auto const& group : Queue::Get().Groups(lock)) {
        bool const becomesAutomatic = isSwitchedOn && group->Locked(lock).client == kClient_WatchFolder;
        for (auto const& output : group->Outputs(lock)) {
            BatchItemStatusType const status = output->Locked(lock).status;
            if (!on && status == kStatus_Automatic) output->ChangeStatus(lock, kStatus_Ready);
            if (becomesAutomatic && status == kStatus_Ready) output->ChangeStatus(lock, kStatus_Automatic);
        }
    }
    LookForAutomatic();
}

void Encoder::LookForAutomatic() {
    AsyncCallFromMainThread([this] {
        if (mAutomation != true || mHeld || mInterrupted || mStatus != kEncoder_Stopped) return;
        mOnlyAutomatic = true;
        PassOver();
        if (mAwaitsDrive || !HasWaiting()) return;
        SetStatus(kEncoder_Running);
        NextLater();
    });
}

void Encoder::Release(std::vector<Ref<Output>> const& outputs) {
    {
        // Whoever brings them back has no dialog about them.
        QueueLock lock;
        for (auto const& output : outputs)
            if (OutputState const& state = output->Locked(lock); state.held) output->ChangeStatus(lock, state.waitedAs);
    }
    auto const leaves = [&](Active const& active) {
        return std::ranges::find(outputs, active.output) != outputs.end();
    };
    if (std::ranges::none_of(mActive, leaves)) {
        // They may be all that was left of a run that is paused, or waits for a dialog.
        return NextLater();
    }
    if (std::ranges::all_of(mActive, leaves)) return StopCurrentItem();
    // The others of the source go on.
    for (auto const& output : outputs) {
        if (!std::erase_if(mActive, [&](Active const& active) { return active.output == output; })) continue;
        mRun->Abandon(*output);
        Complete(output, {.status = kStatus_Stopped});
    }
}

// From one source to the next

void Encoder::NextLater() {
    AsyncCallFromMainThread([this] { Next(); });
}

// A paused run takes no next source, but it ends when there is none.
void Encoder::Next() {
    if ((mStatus != kEncoder_Running && mStatus != kEncoder_Paused) || mInterrupted || mRun || mFetchToken) return;
    PassOver();
    if (mAwaitsDrive) return;
    Ref<Group> group;
    std::vector<Ref<Output>> outputs;
    {
        QueueLock const lock;
        outputs = Choose(lock, group);
    }
    if (outputs.empty()) {
        if (HasHeld()) return;
        if (mStatus == kEncoder_Paused) PostProcessManager::Get().SetPaused(false);
        SetStatus(kEncoder_Stopped);
        return LookForAutomatic();
    }
    if (mStatus == kEncoder_Paused) return;
    if (group->GetMediaCreator()->GetMediaCreatorType() == kCreator_LiveLink)
        Fetch(group, outputs);
    else
        BeginSource(group, {});
}

namespace {
// What an encoder needs at most, measured with H.264 and HEVC: 300 bytes for each pixel of the picture.
std::uint64_t EstimateMemory(OutputState const& output, BE::IMediaInfoRef const& source) {
    constexpr std::uint64_t kBytesPerPixel = 300, kAtLeast = 50'000'000;
    if (!output.preset->GetExportsVideo()) return kAtLeast;
    ZKL::ParamRect<int> const size = EncoderHost::GetFrameSize(output.preset->GetParams());
    std::uint64_t pixels = std::uint64_t(size.right - size.left) * std::uint64_t(size.bottom - size.top);
    if (!pixels && source) pixels = std::uint64_t(source->width) * std::uint64_t(source->height);
    return std::max(kAtLeast, pixels * kBytesPerPixel);
}
}  // namespace

// Whether this run will come to it.
bool Encoder::IsNext(BatchItemStatusType status) const {
    return status == kStatus_Automatic || (status == kStatus_Ready && !mOnlyAutomatic);
}

// Those wait for the user, who has a dialog about them open, and the run waits for them.
bool Encoder::HasHeld() const {
    QueueLock const lock;
    return std::ranges::any_of(Queue::Get().Groups(lock), [&](auto const& group) {
        return std::ranges::any_of(group->Outputs(lock), [&](auto const& output) {
            OutputState const& state = output->Locked(lock);
            return state.held && IsNext(state.waitedAs);
        });
    });
}

// The user wants everything to be tried now.
void Encoder::BeginAnew() {
    mFullDisks.Forget(false);
    std::ignore = mDrives.AskAnew();
    mHasToldOfDrive = false;
    mPassedOver.clear();
    QueueLock const lock;
    for (auto const& group : Queue::Get().Groups(lock)) group->Locked(lock).arrives = false;
}

// All others would fail there too. They wait, and those that encode now wait again.
void Encoder::NoteFullDisk(Ref<Output> const& output, Outcome const& outcome) {
    dev_t const disk = mFullDisks.Note(output, outcome.fullFolder, outcome.room);
    if (std::ranges::any_of(mActive, [this](Active const& other) { return mFullDisks.AreUsedBy(*other.output); })) {
        EndSource(false);
        NextLater();
    }
    mFullDisks.AwaitMore(disk, outcome.room);
}

void Encoder::LookForRoom() {
    bool const areSomeAway = mDrives.AskAnew();
    if (areSomeAway) NextLater();
    if (areSomeAway || mFullDisks.HaveRoom()) LookForAutomatic();
}

std::vector<Ref<Output>> Encoder::GetWaiting() const {
    std::vector<Ref<Output>> waiting;
    QueueLock const lock;
    for (auto const& group : Queue::Get().Groups(lock))
        for (auto const& output : group->Outputs(lock))
            if (IsNext(output->Locked(lock).status) && !group->Locked(lock).arrives) waiting.push_back(output);
    return waiting;
}

void Encoder::PassOver() {
    mFullDisks.Forget(true);
    std::vector<Ref<Output>> const waiting = GetWaiting();
    mPassedOver = mFullDisks.FindFilms(waiting);
    PassOverAwayDrives(waiting);
}

// Films on other drives go on, in their order: a drive that is only slow gets its time. Of what the user has started
// one film is tried all the same when nothing else is left, and says what is wrong. The others would only fail too.
void Encoder::PassOverAwayDrives(std::vector<Ref<Output>> const& waiting) {
    IBatchItemGroupRef next;
    Guid last;
    bool isSomeAwaited = false;
    for (auto const& output : waiting) {
        Guid const id = output->GetGuid();
        if (mPassedOver.contains(id)) continue;
        IBatchItemGroupRef const group = output->GetItemGroup();
        if (next && group != next) break;
        Drives::Answer const answer = mDrives.Ask(*output);
        if (answer == Drives::Answer::kThere) {
            next = group;
            continue;
        }
        mPassedOver.insert(id);
        if (!next && answer == Drives::Answer::kAwaited) isSomeAwaited = true;
        if (!mHasToldOfDrive && last == Guid() && output->GetStatus() == kStatus_Ready) last = id;
    }
    if (!next) mPassedOver.erase(last);
    mAwaitsDrive = isSomeAwaited && (next || last == Guid());
}

// The waiting outputs of the first source that has any: as many as may encode at once.
std::vector<Ref<Output>> Encoder::Choose(QueueLock const& lock, Ref<Group>& group) const {
    bool const parallel = RWT::foundation::CPreferences::GetOr(RWT::foundation::sKeyEnableParallelEncoding);
    std::uint64_t memory = 0;
    std::vector<Ref<Output>> outputs;
    for (auto const& candidate : Queue::Get().Groups(lock)) {
        if (candidate->Locked(lock).arrives) continue;
        for (auto const& output : candidate->Outputs(lock)) {
            OutputState const& state = output->Locked(lock);
            if (!IsNext(state.status) || mPassedOver.contains(output->GetGuid())) continue;
            memory += EstimateMemory(state, candidate->Locked(lock).info);
            if (!outputs.empty() && (!parallel || memory > MF::GetMemoryBalancer()->GetFree())) break;
            outputs.push_back(output);
        }
        group = candidate;
        if (!outputs.empty()) break;
    }
    return outputs;
}

// Its outputs wait on while the source comes over the live link.
void Encoder::Fetch(Ref<Group> const& group, std::vector<Ref<Output>> const& outputs) {
    mFetchToken = std::make_shared<int>();
    mFetching = outputs;
    qelcore::threads::AsyncExecutor worker;
    worker.AsyncCall([this, group, token = std::weak_ptr(mFetchToken)] {
        SourceRun::Fetched fetched;
        MF::BinaryData settings = group->GetSourceSettings();
        qelcore::debug::RunGuarded("fetching a source", [&] {
            fetched.result = group->GetMediaCreator()->CreateMediaInfo(fetched.info, settings, fetched.sequence);
        });
        AsyncCallFromMainThread([=, this] {
            if (token.expired()) return;
            EndFetch();
            // After a pause it is fetched again.
            mStatus == kEncoder_Running ? BeginSource(group, fetched) : NextLater();
        });
    });

    UTF16String const name = group->GetMediaCreator()->GetName();
    UTF16String const text = qelcore::ZString("$$$/RWT/Batch/FetchingSource=Loading @0", {name});
    QueueLock lock;
    for (auto const& output : outputs) {
        output->Locked(lock).fetching = true;
        lock.Tell(mStation, PreEncodeOperationProgressMessage{output, text, 0, false});
    }
}

void Encoder::EndFetch() {
    mFetchToken.reset();
    QueueLock const lock;
    for (auto const& output : std::exchange(mFetching, {})) output->Locked(lock).fetching = false;
}

void Encoder::BeginSource(Ref<Group> const& group, SourceRun::Fetched const& fetched) {
    QueueLock lock;
    // Chosen and marked in one step: an output that was skipped meanwhile never begins.
    Ref<Group> first;
    std::vector<Ref<Output>> const outputs = Choose(lock, first);
    if (outputs.empty() || first != group) return NextLater();
    if (std::exchange(mSource, group) != group) mEnded.clear();
    mWatch.Clear();
    mWatch.Go();
    mRun = std::make_shared<SourceRun>(group, outputs, fetched, mOffersPreviews);
    // Before the news: who hears it may stop the run at once.
    lock.Afterwards([run = mRun] { run->Begin(); });
    for (auto const& output : outputs) {
        OutputState& state = output->Locked(lock);
        state.waitedAs = state.status;
        state.lastBefore = std::exchange<LastEncode>(state, {});
        state.progress = 0;
        mActive.push_back({.output = output});
        output->ChangeStatus(lock, kStatus_Encoding);
    }
}

// What encodes ends now. For the user it is stopped; else it waits again, as it did before.
void Encoder::EndSource(bool byUser) {
    EndFetch();
    std::shared_ptr<SourceRun> const run = std::exchange(mRun, nullptr);
    if (!run) return;
    run->Stop();
    for (Active const& active : std::exchange(mActive, {})) {
        Outcome outcome = run->GetOutcome(*active.output);
        if (outcome.status == kStatus_Failed) {
            QueueLock const lock;
            outcome = {.status = byUser ? kStatus_Stopped : active.output->Locked(lock).waitedAs};
        }
        Complete(active.output, outcome);
    }
}

// What the run tells

Encoder::Active* Encoder::Find(IBatchItemRef const& item) {
    auto const found = std::ranges::find_if(mActive, [&](Active const& active) { return active.output == item; });
    return found == mActive.end() ? nullptr : &*found;
}

void Encoder::OnCopyStarted(Ref<Output> const& output) {
    Active* const active = Find(output);
    if (!active) return;
    active->copies = true;
    {
        QueueLock const lock;
        output->Locked(lock).copying = true;
        output->SetProgress(lock, 0);
    }
    BroadcastMessage(mStation, BatchItemIngestStarted{output});
}

void Encoder::OnCopyProgress(Ref<Output> const& output, float progress, UTF16String const& file) {
    Active* const active = Find(output);
    if (!active) return;
    active->copiedFile = file;
    output->SetProgress(QueueLock(), progress);
    BroadcastMessage(mStation, BatchItemIngestProgress{output, output->GetProgress()});
}

void Encoder::OnCopyCompleted(Ref<Output> const& output) {
    Active* const active = Find(output);
    if (!active) return;
    active->copies = false;
    {
        QueueLock const lock;
        output->Locked(lock).copying = false;
        output->SetProgress(lock, 0);
    }
    BroadcastMessage(mStation, BatchItemIngestCompleted{output});
}

void Encoder::OnCopyFailed(Ref<Output> const& output, UTF16String const& text) {
    if (!Find(output)) return;
    BroadcastMessage(mStation, BatchItemIngestFailed{output, text});
}

void Encoder::OnEncodeStarted(Ref<Output> const& output) {
    Active* const active = Find(output);
    if (!active || std::exchange(active->started, true)) return;
    BroadcastMessage(mStation, NewItemEncodingMessage{output});
    BroadcastMessage(mStation, NewItemEncodeStartedMessage{output});
}

void Encoder::OnProgress(Ref<Output> const& output, float progress) {
    if (!Find(output)) return;
    output->SetProgress(QueueLock(), progress);
    BroadcastMessage(mStation, EncodingItemProgressMessage{output, output->GetProgress()});
}

void Encoder::OnFinished(Ref<Output> const& output, Outcome const& outcome) {
    bool const succeeded = IsDone(outcome.status);
    Active const* const active = Find(output);
    if (!active) return;
    bool const onlyCopied = active->copies;
    if (!onlyCopied) OnEncodeStarted(output);
    if (succeeded && !onlyCopied) OnProgress(output, 1);
    if (!std::erase_if(mActive, [&](Active const& active) { return active.output == output; })) return;
    mEnded.push_back(output);
    if (outcome.status == kStatus_Failed && mDrives.Ask(*output) != Drives::Answer::kThere) mHasToldOfDrive = true;
    Complete(output, outcome);
    if (outcome.fullFolder.empty()) return;
    NoteFullDisk(output, outcome);
    ZKL::StationUtils::PostMessageToUIThread(ML::kExportWarningDialogStation,
                                             ML::ShowExportWarningDialog{outcome.text});
}

void Encoder::Complete(Ref<Output> const& output, Outcome const& outcome) {
    bool onlyCopied = false;
    {
        QueueLock lock;
        OutputState& state = output->Locked(lock);
        onlyCopied = std::exchange(state.copying, false) && outcome.status == kStatus_Done;
        static_cast<LastEncode&>(state) =
            Waits(outcome.status)
                ? state.lastBefore
                : LastEncode{outcome.status, mWatch.Seconds(), outcome.text, outcome.files, outcome.copies};
        // What lies there now is this film, and nobody has agreed to lose that.
        if (IsDone(outcome.status)) state.replaceExisting = false;
        if (outcome.arrives) state.group->arrives = true;
        output->ChangeStatus(lock, outcome.status);
        state.waitsForRoom = !outcome.fullFolder.empty() && state.waitedAs == kStatus_Automatic;
        if (!outcome.text.empty()) lock.Tell(state.station, BatchItemErrorEventMessage{});
    }
    WriteToLogs(*output, outcome);
    if (onlyCopied) BroadcastMessage(mStation, BatchItemIngestCompleted{output});
    BroadcastMessage(mStation, EncodeCompleteMessage{output});
    if (!IsDone(outcome.status)) return;
    std::vector<UTF16String> files = outcome.files;
    if (!outcome.sidecar.empty()) files.push_back(outcome.sidecar);
    PostProcessManager::Get().Begin(output, files);
}

void Encoder::OnSourceFinished() {
    mRun.reset();
    NextLater();
}

// What the panels show

std::vector<IBatchItemRef> Encoder::GetItemsEncoding() const {
    std::vector<IBatchItemRef> items;
    for (Active const& active : mActive) items.push_back(active.output);
    return items;
}

// Some outputs begin only when others have ended: all that this run encodes count.
float Encoder::GetProgress() const {
    if (mActive.empty()) return 0;
    QueueLock const lock;
    float sum = 0;
    unsigned count = 0;
    for (auto const& output : mSource->Outputs(lock)) {
        OutputState const& state = output->Locked(lock);
        if (Find(output)) {
            sum += state.progress;
        } else if (!IsNext(state.status)) {
            if (std::ranges::find(mEnded, output) == mEnded.end()) continue;
            sum += 1;
        }
        ++count;
    }
    return count > 0 ? sum / float(count) : 0;
}

EncoderStatus Encoder::GetStatusForUser() const {
    if (mStatus != kEncoder_Running || !mOnlyAutomatic) return mStatus;
    QueueLock const lock;
    auto const isReady = [&](auto const& output) { return output->Locked(lock).status == kStatus_Ready; };
    bool const leavesSome = std::ranges::any_of(Queue::Get().Groups(lock), [&](auto const& group) {
        return std::ranges::any_of(group->Outputs(lock), isReady);
    });
    return leavesSome ? kEncoder_Stopped : mStatus;
}

void Encoder::AnnounceCurrentEncode() {
    for (Active const& active : std::vector(mActive)) {
        float const progress = active.output->GetProgress();
        if (active.copies)
            BroadcastMessage(mStation, BatchItemIngestProgress{active.output, progress});
        else
            BroadcastMessage(mStation, EncodingItemProgressMessage{active.output, progress});
    }
}

std::vector<Ref<ML::IExporterModule>> Encoder::GetExporters() const { return EncoderHost::GetExporters(); }

std::vector<UTF16String> Encoder::GetExistingFilesInCopyDestinations() const { return FindFilesInPlacesOfCopies(); }
void Encoder::AgreeToReplaceCopies() { RWTBatch::AgreeToReplaceCopies(); }

void Encoder::RequestPreview(ZKL::ParamRect<int> const& bounds, IBatchItemRef item) {
    Active* const active = Find(item);
    if (!active) return;
    active->bounds = bounds;
    if (auto const preview = mRun ? mRun->GetPreview() : nullptr) preview->Want();
}

Ref<MF::IVideoFrame> Encoder::GetPreviewFrame(IBatchItemRef item) const {
    Active const* const active = Find(item);
    auto const preview = active && mRun ? mRun->GetPreview() : nullptr;
    return preview ? preview->GetFrame(active->bounds) : Ref<MF::IVideoFrame>();
}

UTF16String Encoder::GetPreviewText(IBatchItemRef item) const {
    Active const* const active = Find(item);
    return active && active->copies ? u' ' + active->copiedFile : UTF16String();
}
}  // namespace RWTBatch
