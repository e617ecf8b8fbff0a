#include "platform/encoding/RWTBatch/PostProcess.h"

#include <algorithm>
#include <tuple>

#include "platform/core/qelcore/Desktop.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/EncoderHost/Import.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/EncodeLog.h"
#include "platform/encoding/RWTBatch/FileCopy.h"
#include "platform/encoding/RWTBatch/Group.h"
#include "platform/encoding/RWTBatch/Messages.h"
#include "platform/encoding/RWTBatch/PlacesOfCopies.h"
#include "platform/encoding/RWTBatch/PostProcessManager.h"
#include "platform/encoding/RWTBatch/ResultFiles.h"

namespace RWTBatch {
using qelcore::ZString;
using namespace RWT::PostProcess;

ProcessState IPostProcessItem::GetProcessState() const {
    QueueLock const lock;
    return mState;
}
float IPostProcessItem::GetProgress() const {
    QueueLock const lock;
    return mProgress;
}
UTF16String IPostProcessItem::GetStatusDetail() const {
    QueueLock const lock;
    return mDetail;
}

UTF16String IPostProcessItem::GetStatusText() const {
    switch (GetProcessState()) {
        case kWaiting: return {};
        case kStopped: return ZString("$$$/RWT/Batch/Step/Stopped=Stopped");
        case kRunning: return ZString("$$$/RWT/Batch/Step/Running=Running");
        case kPaused: return ZString("$$$/RWT/Batch/Step/Paused=Paused");
        case kDone: return ZString("$$$/RWT/Batch/Step/Done=Done");
        case kFailed: return ZString("$$$/RWT/Batch/Step/Failed=Failed");
    }
    return {};
}

namespace {
class CopyStep final : public IPostProcessItem {
public:
    explicit CopyStep(UTF16String const& folder) : mFolder(folder) {}

    UTF16String GetDisplayName() const override { return ZString("$$$/RWT/Batch/Step/Copy=Copy to folder"); }
    UTF8String GetIconName() const override { return "Folder_Sm"; }
    UTF16String GetDestination() const override { return mFolder; }

    Result Run(std::vector<UTF16String> const& files, std::function<bool(float)> const& progress) override {
        if (files.empty()) return ZKL::kResult_OK;
        std::int64_t all = 0;
        for (UTF16String const& file : files) all += std::max<std::int64_t>(0, FileStamp::Of(file).size);
        auto const report = [&](UTF16String const&, std::int64_t bytes) {
            return progress(all ? float(double(bytes) / double(all)) : 0);
        };
        bool const hasSidecar = files.size() > 1 && File(files.back()).GetExtension() == u".xmp";
        std::vector<UTF16String> const films(files.begin(), files.end() - hasSidecar);
        CopyRequest const request = RequestDelivery(films, mFolder);
        std::vector<PlaceOfCopy> places;
        std::vector<UTF16String> copies;
        UTF16String error;
        Result result = CopyFiles(
            films, [&] { return places = FindPlacesOfCopies(request, report); }, report, copies, error);
        if (ZKL::ResultSucceeded(result) && hasSidecar) {
            // A sidecar goes where its film went. Only that of a film which was there before may go.
            PlaceOfCopy place{GetPlaceOfSidecar(File(files.back()), places.back().path)};
            place.mayReplace =
                (places.back().isCopied || places.back().mayReplace) && !request.sources.Contain(place.path);
            result = CopyFile(
                files.back(), place, [&](std::int64_t) { return progress(1); }, error);
        }
        if (!error.empty()) throw qelcore::filesupport::file_exception(qelcore::utility::UTF16to8(error));
        if (ZKL::ResultSucceeded(result)) std::ignore = FlushToDisk({File(mFolder)});  // the names too
        return result;
    }

private:
    UTF16String const mFolder;
};
}  // namespace

Ref<IPostProcessItem> CreateCopyStep(UTF16String const& folder) { return Ref<IPostProcessItem>(new CopyStep(folder)); }
bool IsCopyStep(Ref<IPostProcessItem> const& step) { return static_cast<bool>(step.Query<CopyStep>()); }

PostProcessManager& PostProcessManager::Get() {
    static auto const& manager = *new Ref<PostProcessManager>(new PostProcessManager);
    return *manager;
}

namespace {
// An output that was removed and brought back is another object with the same steps.
void TellOfStep(QueueLock& lock, Output& output, Ref<IPostProcessItem> const& step) {
    IBatchItemGroupRef const group = GetBatchInstance()->GetItemGroup(output.Locked(lock).group->id);
    Ref<Output> const queued = group ? group->GetItem(output.GetGuid()).Query<Output>() : Ref<Output>();
    lock.Tell((queued ? *queued : output).Locked(lock).station, PostProcessorStatusChanged{step});
}
}  // namespace

void PostProcessManager::SetState(QueueLock& lock, Output& output, Ref<IPostProcessItem> const& step, State state) {
    step->mState = state;
    TellOfStep(lock, output, step);
}

void PostProcessManager::Rewind(QueueLock& lock, Output& output) {
    for (auto const& step : output.Locked(lock).steps)
        if (step->mState == kDone || step->mState == kStopped || step->mState == kFailed)
            SetState(lock, output, step, kWaiting);
}

void PostProcessManager::Restore(QueueLock const&, Ref<IPostProcessItem> const& step, State state) {
    step->mState = state == kDone || state == kFailed ? state : kStopped;
}

void PostProcessManager::Begin(Ref<Output> const& output, std::vector<UTF16String> const& files) {
    std::vector<Ref<IPostProcessItem>> steps;
    {
        QueueLock lock;
        steps = output->Locked(lock).steps;
        if (steps.empty()) return;
        for (auto const& step : steps) {
            step->mStop = false;
            step->mProgress = 0;
            step->mDetail.clear();
            SetState(lock, *output, step, kWaiting);
        }
        mWaiting.insert(mWaiting.end(), steps.begin(), steps.end());
    }
    mWorker.AsyncCall([this, output, files, steps] {
        RunSteps(*output, files);
        // Those that the output has lost meanwhile do not run any more.
        QueueLock const lock;
        for (auto const& step : steps) std::erase(mWaiting, step);
    });
}

void PostProcessManager::RunSteps(Output& output, std::vector<UTF16String> const& files) {
    std::vector<Ref<IPostProcessItem>> steps;
    {
        QueueLock const lock;
        steps = output.Locked(lock).steps;
    }
    bool goOn = true;
    for (auto const& step : steps) {
        if (goOn) {
            goOn = RunStep(output, step, files);
            continue;
        }
        QueueLock lock;
        std::erase(mWaiting, step);
        SetState(lock, output, step, kStopped);
    }
}

bool PostProcessManager::IsStopped(IPostProcessItem const& step) {
    QueueLock const lock;
    return step.mStop;
}

bool PostProcessManager::RunStep(Output& output, Ref<IPostProcessItem> const& step,
                                 std::vector<UTF16String> const& files) {
    {
        QueueLock lock;
        std::erase(mWaiting, step);
        if (step->mStop) {
            SetState(lock, output, step, kStopped);
            return false;
        }
        mRunning = step;
        mRunningOutput = Ref<Output>(&output);
        mRunningEnded = std::make_shared<qelcore::threads::Gate>();
        SetState(lock, output, step, kRunning);
    }
    Result result = ZKL::kResult_Failed;
    UTF16String detail;
    try {
        result = step->Run(files, [&](float progress) { return Report(output, step, progress); });
        if (!ZKL::ResultSucceeded(result)) EncoderHost::ExportResultToErrorString(result, detail);
    } catch (std::exception const& error) {
        detail = qelcore::utility::UTF8to16(error.what());
    }
    bool const succeeded = ZKL::ResultSucceeded(result);
    if (!succeeded && !IsStopped(*step)) WriteToErrorLog(output, *step, detail);
    QueueLock lock;
    if (!succeeded && !step->mStop) step->mDetail = detail;
    if (succeeded) step->mProgress = 1;
    SetState(lock, output, step, succeeded ? kDone : step->mStop ? kStopped : kFailed);
    mRunning = {};
    mRunningOutput = {};
    mRunningEnded->Open();
    return succeeded;
}

bool PostProcessManager::Report(Output& output, Ref<IPostProcessItem> const& step, float progress) {
    constexpr int kLook = 100;  // milliseconds
    while (!mUnpaused.PassThrough(kLook))
        if (IsStopped(*step)) return false;
    QueueLock lock;
    step->mProgress = progress;
    TellOfStep(lock, output, step);
    return !step->mStop;
}

void PostProcessManager::SetPaused(bool paused) {
    if (paused)
        mUnpaused.Close();
    else
        mUnpaused.Open();
    QueueLock lock;
    if (mRunning) SetState(lock, *mRunningOutput, mRunning, paused ? kPaused : kRunning);
}

void PostProcessManager::StopPostProcess(Ref<IPostProcessItem> step) {
    std::shared_ptr<qelcore::threads::Gate> ended;
    {
        QueueLock const lock;
        for (auto const& waiting : mWaiting)
            if (!step || waiting == step) waiting->mStop = true;
        if (mRunning && (!step || mRunning == step)) {
            mRunning->mStop = true;
            ended = mRunningEnded;
        }
    }
    // Only a disk that is slow or does not answer takes longer. The window waits too, so the step is left to itself.
    constexpr int kLongest = 2000;  // milliseconds
    if (ended && !ended->PassThrough(kLongest)) return;
    if (!step) mWorker.Wait();
}

bool PostProcessManager::CanModifyItem(IBatchItemRef item) const {
    QueueLock const lock;
    return !mRunningOutput || mRunningOutput != item;
}

bool PostProcessManager::IsBusy() const {
    QueueLock const lock;
    return mRunning || !mWaiting.empty();
}
}  // namespace RWTBatch
