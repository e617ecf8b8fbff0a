#include "platform/encoding/RWTBatch/SourceRun.h"

#include <fcntl.h>
#include <stdio.h>

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <thread>

#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/Descriptor.h"
#include "platform/core/qelcore/Desktop.h"
#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/EncoderHost/Import.h"
#include "platform/encoding/EncoderHost/MetadataPacket.h"
#include "platform/encoding/RWTBatch/Creators.h"
#include "platform/encoding/RWTBatch/Drives.h"
#include "platform/encoding/RWTBatch/Encoder.h"
#include "platform/encoding/RWTBatch/FileCopy.h"
#include "platform/encoding/RWTBatch/Messages.h"
#include "platform/encoding/RWTBatch/PlacesOfCopies.h"
#include "platform/encoding/RWTBatch/Presets.h"
#include "platform/encoding/RWTBatch/ResultFiles.h"
#include "platform/encoding/foundation/AppUtils.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/media/BE/Backend.h"
#include "platform/media/qelmediatypes/Timecode.h"

namespace RWTBatch {
using qelcore::ZString;
using qelcore::utility::NumberToString;
using qelcore::utility::UTF16to8;
using qelcore::utility::UTF8to16;
using RWT::foundation::CPreferences;
using ZKL::PathUtils::AddTrailingSlash;
using ZKL::PathUtils::ExistsOnDisk;
namespace UniqueName = RWT::foundation::AppUtils::PathUtils::UniqueName;

namespace {
// True about ten times a second.
class Throttle {
public:
    bool operator()() {
        std::int64_t const now = qelcore::utility::UpTime();
        if (mLast && now - mLast < 90'000'000) return false;
        mLast = now;
        return true;
    }

private:
    std::int64_t mLast = 0;
};
}  // namespace

SourceRun::SourceRun(Ref<Group> group, std::vector<Ref<Output>> const& outputs, Fetched const& fetched,
                     bool offersPreview)
    : mGroup(group), mSource(fetched), mOffersPreview(offersPreview) {
    for (auto const& output : outputs) mJobs.emplace_back().output = output;
}

void SourceRun::Begin() {
    mThread.AsyncCall([self = shared_from_this()] {
        qelcore::debug::RunGuarded("encoding", [&] { self->Work(); });
        for (Job& job : self->mJobs)
            if (!job.finished) self->Fail(job, ZString("$$$/RWT/Batch/EncodeBroke=The encode ended unexpectedly."));
        self->Tell([](Encoder& encoder) { encoder.OnSourceFinished(); });
        self->mEnded.set_value();
    });
}

void SourceRun::Stop() {
    mChildren.Stop();
    // Only a disk that is slow or does not answer holds the thread for longer. The window waits too, so it is left to
    // itself, and what it still brings to an end is not wanted any more.
    if (mEnded.get_future().wait_for(std::chrono::seconds(2)) == std::future_status::ready) return;
    QueueLock const lock;
    for (Job& job : mJobs) job.abandoned = true;
}

void SourceRun::Abandon(Output& output) {
    QueueLock const lock;
    for (Job& job : mJobs)
        if (job.output.get() == &output) job.abandoned = true;
}

std::shared_ptr<Preview> SourceRun::GetPreview() const {
    QueueLock const lock;
    return mPreview;
}

void SourceRun::Tell(std::function<void(Encoder&)> news) {
    qelcore::threads::AsyncCallFromMainThread([run = weak_from_this(), news = std::move(news)] {
        auto const self = run.lock();
        if (self && Encoder::Get().IsCurrent(self.get())) news(Encoder::Get());
    });
}

UTF16String SourceRun::SourceName() const { return File(mGroup->GetSourcePath()).Name(); }

// A film that nobody has started goes on by itself when its drives are connected again.
bool SourceRun::WaitsForItsDrives(Job const& job, Outcome const& failure) const {
    {
        QueueLock const lock;
        if (job.output->Locked(lock).waitedAs != kStatus_Automatic) return false;
    }
    // One that was unplugged counts as mounted until the system has taken it off.
    int triesLeft = IsDiskBroken(UTF16to8(failure.text) + failure.messages) ? 30 : 0;
    while (!mChildren.IsStopped() && AreDrivesConnected(*job.output)) {
        if (triesLeft-- == 0) return false;
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
    }
    return !mChildren.IsStopped();
}

void SourceRun::Finish(Job& job, Outcome outcome) {
    bool const isEncoded = IsDone(outcome.status) && job.work;
    if (isEncoded) Publish(job, outcome);
    if (outcome.status == kStatus_Failed && WaitsForItsDrives(job, outcome)) outcome = {.status = kStatus_Automatic};
    job.finished = true;
    job.work.reset();
    if (outcome.files != job.copies) outcome.copies = job.copies;
    {
        QueueLock const lock;
        job.outcome = outcome;
    }
    Tell(
        [output = job.output, outcome = std::move(outcome)](Encoder& encoder) { encoder.OnFinished(output, outcome); });
    if (isEncoded) std::ignore = FlushToDisk({File(File(job.path).Parent().FullPath())});  // the names too
}

Outcome SourceRun::GetOutcome(Output const& output) const {
    QueueLock const lock;
    auto const job = std::ranges::find(mJobs, &output, [](Job const& job) { return job.output.get(); });
    return job == mJobs.end() ? Outcome() : job->outcome;
}

void SourceRun::Fail(Job& job, UTF16String const& text, UTF16String const& folder, std::uint64_t room) {
    Outcome outcome{.status = kStatus_Failed, .text = text};
    if (FindFullDisk(UTF16to8(text))) {
        outcome.fullFolder = folder;
        outcome.room = room;
    }
    Finish(job, std::move(outcome));
}

void SourceRun::Work() {
    ReadSource();
    mIsSecondTime = true;
    if (!mChildren.IsStopped()) ReadSource();
}

void SourceRun::ReadSource() {
    auto const isDue = [this](Job const& job) { return IsDue(job); };
    if (std::ranges::none_of(mJobs, isDue)) return;
    bool const isFetched = mGroup->GetMediaCreator()->GetMediaCreatorType() == kCreator_LiveLink && mSource.sequence;
    mFiles = HeldFiles(isFetched ? GetFiles(*mSource.sequence) : GetFiles(*mGroup->GetMediaCreator()));
    for (Job& job : mJobs)
        if (IsDue(job) && job.output->CopiesSource()) CopySource(job);
    if (std::ranges::none_of(mJobs, isDue)) return;

    OpenSource();
    mSharedFiles = std::make_unique<RWT::IngestGlue::PrivateFolder>();
    for (Job& job : mJobs) {
        if (mChildren.IsStopped()) return;
        if (IsDue(job)) Prepare(job);
    }

    // One of the processes shows the picture.
    auto const processes = ShareProcesses();
    auto const shown = std::ranges::find_if(processes, [](auto const& jobs) {
        return std::ranges::any_of(jobs, [](Job const* job) { return job->output->GetPreset()->GetExportsVideo(); });
    });
    std::vector<std::jthread> threads;
    for (auto process = processes.begin(); process != processes.end(); ++process)
        threads.emplace_back([&, process] {
            Preview* const preview = process == shown ? mPreview.get() : nullptr;
            qelcore::debug::RunGuarded("encoding", [&] { Encode(*process, preview); });
        });
}

void SourceRun::ReadAgain(Job& job) {
    job.isReadAgain = true;
    job.work.reset();
    job.command = {};
}

// A network drive whose server begins anew is connected again after some seconds.
void SourceRun::AwaitDrives(Job const& job) const {
    constexpr int kMostTries = 300;
    for (int tries = 0; tries < kMostTries && !mChildren.IsStopped() && !AreDrivesConnected(*job.output); ++tries)
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
}

// It has failed because a drive was away for a moment, and all is there again.
bool SourceRun::WasInterrupted(Job const& job, Outcome const& outcome) const {
    if (outcome.status != kStatus_Failed || mIsSecondTime) return false;
    bool const isLost = mFiles.AreLost() || (job.work && !job.work->IsThere());
    return isLost && mFiles.AreThere() && File(job.path).Parent().Exists();
}

// A source that somebody has written into meanwhile gives a film that is cut off, or a mix. It is read once more; the
// second result stays, so that a running recording gives a film too. For a watched folder the output waits until that
// says that the source is whole.
void SourceRun::FinishOrReadAgain(Job& job, Outcome outcome) {
    if (mChildren.IsStopped() || !outcome.fullFolder.empty()) return Finish(job, std::move(outcome));
    if (WasInterrupted(job, outcome)) return ReadAgain(job);
    if (!mFiles.HaveChanged()) return Finish(job, std::move(outcome));

    UTF16String const text =
        SourceName() + u": " +
        ZString("$$$/RWT/Batch/SourceChanged=The source was still being written during the encode.");
    bool isWatched = false;
    {
        QueueLock const lock;
        isWatched = mGroup->Locked(lock).client == kClient_WatchFolder &&
                    job.output->Locked(lock).waitedAs == kStatus_Automatic;
    }
    if (mFiles.AreThere() && (isWatched || !mIsSecondTime)) {
        LetGoOutdated(job.copies);
        if (!isWatched) return ReadAgain(job);
        outcome = {.status = kStatus_Automatic, .text = text, .arrives = true};
    } else if (IsDone(outcome.status)) {
        outcome.status = kStatus_DoneWithWarnings;
        outcome.text = text;
    }
    Finish(job, std::move(outcome));
}

// Copies

// Rows hear of it: until now the names were only expected.
std::vector<PlaceOfCopy> SourceRun::ChoosePlaces(Job const& job, CopyRequest const& request,
                                                 ProgressOfFiles const& progress) {
    std::vector<PlaceOfCopy> places = FindPlacesOfCopies(request, progress);
    QueueLock lock;
    OutputState const& state = job.output->Locked(lock);
    lock.Tell(state.station, OutputFileNameMessage{state.path, job.output->GetBaseOutputFilePath()});
    return places;
}

void SourceRun::CopySource(Job& job) {
    Ref<Output> const output = job.output;
    Tell([output](Encoder& encoder) { encoder.OnCopyStarted(output); });
    std::int64_t all = 0, done = 0;
    for (UTF16String const& file : GetFiles(*mGroup->GetMediaCreator()))
        all += std::max<std::int64_t>(0, FileStamp::Of(file).size);
    Throttle isTime;
    auto const report = [&](UTF16String const& file, std::int64_t bytes) {
        float const progress = all > 0 ? float(double(done + bytes) / double(all)) : 0;
        if (isTime())
            Tell([=, name = File(file).Name()](Encoder& encoder) { encoder.OnCopyProgress(output, progress, name); });
        return mChildren.MayGoOn();
    };

    job.copies.clear();
    CopyRequest request{.folder = output->GetPreset()->GetIngestSettings().copyDestination,
                        .output = output->GetOutputPath(),
                        .id = output->GetGuid()};
    for (auto const& files : GetFilesThatBelongTogether(*mGroup->GetMediaCreator())) {
        request.from = files;
        std::vector<UTF16String> copies;
        UTF16String error;
        Result const result = CopyFiles(
            files, [&] { return ChoosePlaces(job, request, report); }, report, copies, error);
        std::ranges::copy(copies, std::back_inserter(job.copies));
        if (result == ZKL::kResult_Cancelled) return;
        if (!ZKL::ResultSucceeded(result)) {
            Tell([=](Encoder& encoder) { encoder.OnCopyFailed(output, error); });
            return Fail(job, error, request.folder, std::uint64_t(all));
        }
        for (UTF16String const& file : files) done += std::max<std::int64_t>(0, FileStamp::Of(file).size);
    }
    std::ignore = FlushToDisk({File(request.folder)});  // the names too
    if (!output->GetPreset()->Transcodes())
        return FinishOrReadAgain(job, {.status = kStatus_Done, .files = job.copies});
    Tell([output](Encoder& encoder) { encoder.OnCopyCompleted(output); });
}

// Before the encode

void SourceRun::OpenSource() {
    Ref<IMediaCreator> const creator = mGroup->GetMediaCreator();
    auto const failAll = [&](UTF16String const& file, Result result) {
        bool const skip = creator->GetMediaCreatorType() == kCreator_Project && result == BE::kImport_FileMissing &&
                          CPreferences::GetOr(RWT::foundation::sSkipOfflineMediaSources);
        UTF16String const text = File(file).Name() + u": " + EncoderHost::GetImporterErrorStringForResult(result);
        for (Job& job : mJobs)
            if (IsDue(job)) Finish(job, {.status = skip ? kStatus_Skipped : kStatus_Failed, .text = text});
    };
    if (creator->GetMediaCreatorType() != kCreator_LiveLink)
        for (UTF16String const& file : GetFiles(*creator))
            if (Result const result = CheckFile(file); !ZKL::ResultSucceeded(result)) return failAll(file, result);
    if (UTF16String const film = mGroup->GetSourcePath(); !mGroup->Claim(FileStamp::Of(film)))
        return failAll(film, BE::kImport_Exchanged);

    if (creator->GetMediaCreatorType() != kCreator_LiveLink) {
        MF::BinaryData settings = mGroup->GetSourceSettings();
        mSource.result = creator->CreateMediaInfo(mSource.info, settings, mSource.sequence);
    }
    if (!ZKL::ResultSucceeded(mSource.result) || !mSource.info || !mSource.sequence)
        return failAll(mGroup->GetSourcePath(), mSource.result);
    mGroup->SetInfo(mSource.info);
    if (!mOffersPreview) return;
    auto const preview = std::make_shared<Preview>(*mSource.info);
    QueueLock const lock;
    mPreview = preview;
}

void SourceRun::Prepare(Job& job) {
    UTF16String const path = job.output->GetOutputPath();
    Dir const folder = File(path).Parent();
    try {
        job.work = std::make_unique<WorkFolder>(folder, job.output->GetGuid());
    } catch (std::filesystem::filesystem_error const& error) {
        return Fail(job, folder.FullPath() + u": " + DescribeSystemError(error.code().value()), folder.FullPath());
    }
    job.encoded = File(AddTrailingSlash(job.work->GetResults().FullPath()) + File(path).Name());
    // The encoder would name a hidden file instead, and not say what is wrong with it.
    if (!qelcore::filesupport::AppendToFile(job.encoded, {}))
        return Fail(job, DescribeSystemError(path), folder.FullPath());
    job.encoded.Delete();
    try {
        MakeCommand(job);
    } catch (qelcore::filesupport::file_exception const& error) {
        // The folder for temporary files may lie on another disk than the film.
        UTF16String const text = UTF8to16(error.what());
        bool const isBesideFilm = text.find(job.work->Get().FullPath()) != text.npos;
        // What this run has written there goes at its end. That makes room, but not enough to begin again.
        constexpr std::uint64_t kEnough = 64 << 20;
        return Fail(job, text, (isBesideFilm ? folder : mSharedFiles->Get().Parent()).FullPath(), kEnough);
    }
    if (!job.finished) ChooseName(job);
}

// Never the file of a source, nor a copy of one, nor what another output has written; and only with the user's leave a
// file that is there.
void SourceRun::ChooseName(Job& job) {
    UTF16String wanted, unnumbered;
    bool mayReplace = !CPreferences::GetOr(RWT::foundation::sIncrementOutputFilePath);
    {
        QueueLock const lock;
        OutputState const& state = job.output->Locked(lock);
        wanted = state.path;
        unnumbered = job.output->GetUnnumberedPath(lock);
        mayReplace = mayReplace || state.replaceExisting;
    }
    auto const isChosen = [&](UTF16String const& path) {
        QueueLock const lock;
        return std::ranges::any_of(mJobs, [&](Job const& other) { return &other != &job && other.path == path; });
    };
    std::vector<UTF16String> originals = GetFiles(*mGroup->GetMediaCreator());
    for (Job const& other : mJobs) std::ranges::copy(other.copies, std::back_inserter(originals));
    auto const isTaken = [&](UTF16String const& path) {
        UTF16String const first = GetFirstFile(*job.output, path);
        if (std::ranges::any_of(originals, std::bind_front(ZKL::PathUtils::MayBeOneFile, first)) || isChosen(path) ||
            IsOfTheQueue(first, job.output->GetGuid()))
            return true;
        auto const files = GetFilesInTheWay(*job.output, path, job.command.sidecar);
        if (files.empty()) return false;
        if (path != wanted || !mayReplace) return true;
        std::set<FileID> kept = GetFilesOfAllSources();
        for (UTF16String const& original : originals) kept.insert(GetFileID(original));
        return std::ranges::any_of(files, [&](auto const& file) { return kept.contains(GetFileID(file)); });
    };
    UTF16String path = wanted;
    std::vector<UTF16String> passed;
    while (isTaken(path)) {
        if (path != wanted) passed.push_back(path);
        path = UniqueName::GenerateAutomaticFileName(unnumbered, ZKL::PathUtils::GetExtensionPart(wanted),
                                                     mGroup->GetSourceFile());
    }
    for (UTF16String const& name : passed) UniqueName::ReleaseName(name);
    job.replaces = !GetFilesInTheWay(*job.output, path, job.command.sidecar).empty();
    QueueLock lock;
    job.path = path;
    if (path != wanted) job.output->TakeName(lock, path, unnumbered);
}

void SourceRun::MakeCommand(Job& job) {
    EncoderHost::EncodeJob work;
    work.sequence = mSource.sequence;
    if (auto const file = mGroup->GetMediaCreator().Query<FileCreator>()) work.stills = file->GetStills();
    // Corrections of footage are for files. The sequence of a project is taken as it was cut.
    if (mGroup->GetMediaCreator()->GetMediaCreatorType() == kCreator_File)
        work.footage = mGroup->GetFootageOverrideSettings();
    if (BE::GetBackend()->GetWriteXMPIDOnImport()) work.identifier = "urn:uuid:" + job.output->GetGuid().AsUTF8();
    work.captions = CPreferences::GetInstance()->GetIncludeCaptionsOnImport();
    work.sourceChapters = CPreferences::GetOr(kIncludeSourceCuePointsDefault);
    work.mayGoOn = [this] { return !mChildren.IsStopped(); };
    {
        QueueLock const lock;
        OutputState const& state = job.output->Locked(lock);
        TimeRange const range = state.info.GetRange();
        work.in = range.in;
        work.out = range.out;
        work.exporterParams = state.exporterParams;
        work.metadata = state.metadata;
        work.metadataOptions = state.metadataSettings.options;
        work.exportTemplate = state.metadataSettings.exportTemplate;
        work.preservationRule = state.metadataSettings.preservationRule;
    }
    // That of its own first frame, in the source as it is now. The one in the settings may be of a file that a stitched
    // clip no longer begins with.
    EncoderHost::SetStartTimeCode(work.exporterParams, mSource.info->startTime + work.in,
                                  GetTimeDisplayForFrameRate(mSource.sequence->GetFrameRate(), mSource.info->dropFrame,
                                                             mSource.info->timeDisplay));
    work.outputPath = job.encoded.FullPath();
    work.workFolder = job.work->Get();
    if (Dir const& shared = mSharedFiles->Get(); !shared.FullPath().empty()) {
        // Outputs that take the same stretch get the same lists, and so can share a run.
        work.sourceFolder = Dir(shared, NumberToString(work.in.ticks) + u"-" + NumberToString(work.out.ticks));
        work.sourceFolder.Create();
    }

    Ref<EncoderHost::IEncoder> encoder;
    EncoderHost::CreateEncoderForPreset(job.output->GetPreset(), encoder);
    Result const result =
        encoder ? encoder->GetCommand(work, job.command) : Result(ML::eExporterIncompatibleVideoCodec);
    if (ZKL::ResultSucceeded(result)) return;
    UTF16String text, name = SourceName();
    EncoderHost::ExportResultToErrorString(result, text);
    // Of a project, the clip is to blame.
    BE::IMediaInfoRef info;
    if (result == BE::kImport_NotMedia)
        for (UTF16String const& file : GetFiles(*work.sequence))
            if (!ZKL::ResultSucceeded(BE::ReadMediaInfo(file, info))) name = File(file).Name();
    Fail(job, name + u": " + text);
}

// The encode

std::vector<std::vector<SourceRun::Job*>> SourceRun::ShareProcesses() {
    std::vector<std::vector<Job*>> processes;
    for (Job& job : mJobs) {
        if (!IsDue(job)) continue;
        auto const shared = std::ranges::find_if(
            processes, [&](auto const& jobs) { return EncodeProcess::CanShare(jobs.front()->command, job.command); });
        if (shared == processes.end())
            processes.push_back({&job});
        else
            shared->push_back(&job);
    }
    // ffmpeg counts the pictures of the first output that has any. The time that it tells of sound may be that of
    // another output, or of the live picture.
    for (auto& jobs : processes)
        std::ranges::stable_partition(jobs, [](Job const* job) { return job->command.step > kTime_Zero; });
    return processes;
}

void SourceRun::Encode(std::vector<Job*> const& jobs, Preview* preview) {
    std::vector<EncoderHost::EncodeCommand> commands;
    for (Job* const job : jobs) {
        commands.push_back(job->command);
        Tell([output = job->output](Encoder& encoder) { encoder.OnEncodeStarted(output); });
    }
    EncodeProcess process(std::move(commands), preview);
    bool const stopOnErrors = CPreferences::GetOr(RWT::foundation::sPrefStopOnDecodeErrors);
    double const duration = jobs.front()->command.duration.Seconds();
    EncodeProcess::Result const result = process.Run(
        mChildren,
        [&](TickTime reached) {
            constexpr float kUntilTheEnd = 0.99f;
            float const progress =
                duration > 0 ? std::clamp(float(reached.Seconds() / duration), 0.f, kUntilTheEnd) : 0;
            for (Job* const job : jobs)
                Tell([output = job->output, progress](Encoder& encoder) { encoder.OnProgress(output, progress); });
        },
        [&](std::string const&) { return !stopOnErrors; });

    if (!result.succeeded) AwaitDrives(*jobs.front());
    // On a busy system the renderer may miss its beginning: see CommandWriter.
    bool const hasNotBegun =
        jobs.front()->command.rendersEffects && !result.succeeded && !result.ended && result.reached == kTime_Zero;
    if (hasNotBegun && !mIsSecondTime && !mChildren.IsStopped()) {
        for (Job* const job : jobs) ReadAgain(*job);
        return;
    }
    // One bad output ends the others of its process. Alone, only the bad one fails again.
    if (!result.succeeded && !result.ended && jobs.size() > 1 && !mChildren.IsStopped()) {
        for (Job* const job : jobs) {
            for (File const& file : job->work->GetResults().Files()) file.Delete();
            Encode({job}, preview);
        }
        return;
    }
    auto const describe = [&](Job const& job, EncodeProcess::Result const& ending) {
        return EndedEncode{.sourceName = SourceName(),
                           .sequence = mSource.sequence,
                           .files = mFiles,
                           .command = job.command,
                           .path = job.path,
                           .result = ending,
                           .films = job.work->GetResults().Files()};
    };
    // Outputs that share a run read the same stretch.
    UTF16String const breakInSource =
        result.succeeded ? FindBreak(describe(*jobs.front(), result), [this] { return mChildren.MayGoOn(); })
                         : UTF16String();
    for (Job* const job : jobs) {
        EncodeProcess::Result ending = result;
        if (ending.succeeded && !CompleteResults(*job)) {
            ending.succeeded = false;
            ending.messages = {UTF16to8(DescribeSystemError(job->path))};
        }
        FinishOrReadAgain(*job, Judge(describe(*job, ending), breakInSource));
    }
}

// What can only be written at the end, and then all of it to the disk. False: errno says why.
bool SourceRun::CompleteResults(Job const& job) {
    std::vector<File> files = job.work->GetResults().Files();
    MF::BinaryData const& packet = job.command.packet;
    auto const addPacket = [&](File const& file) { return EncoderHost::AppendPacket(file, packet); };
    if (!packet.IsEmpty() && !std::ranges::all_of(files, addPacket)) return false;
    if (job.command.sidecar.Exists()) files.push_back(job.command.sidecar);
    return FlushToDisk(files);
}

void SourceRun::Publish(Job& job, Outcome& outcome) {
    {
        QueueLock const lock;
        if (job.abandoned) outcome = {};
    }
    if (outcome.status == kStatus_Failed) return;
    std::vector<File> const results = job.work->GetResults().Files();
    auto const fail = [&](UTF16String const& text) {
        outcome = {.status = kStatus_Failed, .text = text, .messages = outcome.messages};
    };
    if (results.empty() || FileStamp::Of(results.front().FullPath()).size == 0)
        return fail(File(job.path).Name() + u": " + ZString("$$$/RWT/Batch/NoResult=The encode gave no result."));
    // Files of these names may have come while the output was encoded.
    if (!job.replaces && !GetFilesInTheWay(*job.output, job.path, job.command.sidecar).empty()) ChooseName(job);
    bool const hasSidecar = job.command.sidecar.Exists();
    while (!MoveResults(job, results, outcome.files)) {
        if (errno != EEXIST || job.replaces) return fail(DescribeSystemError(job.path));
        ChooseName(job);
    }
    if (hasSidecar) outcome.sidecar = GetPlaceOfSidecar(job.command.sidecar, job.path);
}

// One free name is enough for all: who begins to move has it.
bool SourceRun::MoveResults(Job const& job, std::vector<File> const& results, std::vector<UTF16String>& moved) {
    UTF16String const target = AddTrailingSlash(File(job.path).Parent().FullPath()) + File(job.path).GetTitle();
    std::vector<FileMove> moves;
    for (File const& file : results)
        moves.push_back({file.FullPath(), target + file.Name().substr(job.encoded.GetTitle().size())});
    moved.clear();
    for (FileMove const& move : moves) moved.push_back(move.to);
    if (job.replaces) LetGoDelivered(moved, job.output->GetPreset()->GetDeliveryFolder());
    File const& sidecar = job.command.sidecar;
    if (sidecar.Exists()) moves.push_back({sidecar.FullPath(), GetPlaceOfSidecar(sidecar, job.path)});
    if (!MoveTogether(moves, job.replaces)) return false;
    if (job.replaces) DeleteFollowingPictures(*job.output, job.path, results.size());
    return true;
}
}  // namespace RWTBatch
