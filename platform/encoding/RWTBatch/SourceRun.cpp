#include "platform/encoding/RWTBatch/SourceRun.h"

#include <fcntl.h>
#include <stdio.h>

#include <algorithm>
#include <boost/algorithm/string/join.hpp>
#include <chrono>
#include <filesystem>
#include <system_error>
#include <thread>

#include "platform/core/ZKL/PathUtils.h"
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
#include "platform/encoding/RWTBatch/SourceBreak.h"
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
using RWT::foundation::AppUtils::SecondsToHHMMSSString;
using ZKL::PathUtils::AddTrailingSlash;
using ZKL::PathUtils::ExistsOnDisk;
namespace UniqueName = RWT::foundation::AppUtils::PathUtils::UniqueName;

namespace {
bool Names(std::string const& text, int error, char const* english) {
    // ffmpeg speaks English, this program the user's language.
    return text.find(english) != text.npos || text.find(std::generic_category().message(error)) != text.npos;
}

// The error with which a disk takes no more: it is full, or this user may have no more of it. 0: there is none.
int FindFullDisk(std::string const& text) {
    return Names(text, ENOSPC, "No space left on device") ? ENOSPC
           : Names(text, EDQUOT, "Disk quota exceeded")   ? EDQUOT
                                                          : 0;
}

bool IsDiskBroken(std::string const& text) {
    return Names(text, EIO, "Input/output error") || Names(text, EROFS, "Read-only file system");
}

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
    mFiles = SourceFiles(isFetched ? GetFiles(*mSource.sequence) : GetFiles(*mGroup->GetMediaCreator()));
    for (Job& job : mJobs)
        if (IsDue(job) && job.output->GetPreset()->CopiesSource()) CopySource(job);
    if (std::ranges::none_of(mJobs, isDue)) return;

    OpenSource();
    mSharedFiles = std::make_unique<RWT::IngestGlue::PrivateFolder>();
    for (Job& job : mJobs)
        if (IsDue(job) && !mChildren.IsStopped()) Prepare(job);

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

// A source that somebody has written into meanwhile gives a film that is cut off, or a mix. True: the result is thrown
// away, and the source is read once more; a second time the result stays, so that a running recording gives a film too.
bool SourceRun::IsThrownAway(Job& job, Outcome& outcome) {
    if (mChildren.IsStopped() || !outcome.fullFolder.empty()) return false;
    if (WasInterrupted(job, outcome)) {
        ReadAgain(job);
        return true;
    }
    if (!mFiles.HaveChanged()) return false;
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
        ReadAgain(job);
        if (isWatched) Finish(job, {.status = kStatus_Automatic, .text = text, .arrives = true});
        return true;
    }
    if (IsDone(outcome.status)) {
        outcome.status = kStatus_DoneWithWarnings;
        outcome.text = text;
    }
    return false;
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
    if (!output->GetPreset()->Transcodes()) {
        Outcome outcome{.status = kStatus_Done, .files = job.copies};
        if (!IsThrownAway(job, outcome)) Finish(job, outcome);
        return;
    }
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
        return Fail(job, folder.FullPath() + u": " + UTF8to16(error.code().message()), folder.FullPath());
    }
    job.encoded = File(AddTrailingSlash(job.work->GetResults().FullPath()) + File(path).Name());
    try {
        MakeCommand(job);
    } catch (qelcore::filesupport::file_exception const& error) {
        return Fail(job, UTF8to16(error.what()), folder.FullPath());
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
    auto const isTaken = [&](UTF16String const& path) {
        if (isChosen(path) || IsMadeByAnother(GetFirstFile(*job.output, path), job.output->GetGuid())) return true;
        auto const files = GetFilesInTheWay(*job.output, path, job.command.sidecar);
        if (files.empty()) return false;
        if (path != wanted || !mayReplace) return true;
        std::set<FileID> kept = GetFilesOfAllSources();
        for (Job const& other : mJobs)
            for (UTF16String const& copy : other.copies) kept.insert(GetFileID(copy));
        return std::ranges::any_of(files, [&](auto const& file) { return kept.contains(GetFileID(file)); });
    };
    UTF16String path = wanted;
    std::vector<UTF16String> passed;
    while (isTaken(path)) {
        if (path != wanted) passed.push_back(path);
        path = UniqueName::GenerateAutomaticFileName(unnumbered, ZKL::PathUtils::GetExtensionPart(wanted));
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
    if (BE::GetBackend()->GetWriteXMPIDOnImport())
        work.identifier = "urn:uuid:" + qelcore::utility::UTF16to8(job.output->GetGuid().AsString());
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
    // One bad output ends the others of its process. Alone, only the bad one fails again.
    if (!result.succeeded && !result.ended && jobs.size() > 1 && !mChildren.IsStopped()) {
        for (Job* const job : jobs) {
            for (File const& file : job->work->GetResults().Files()) file.Delete();
            Encode({job}, preview);
        }
        return;
    }
    // Outputs that share a run read the same stretch.
    UTF16String const breakInSource = result.succeeded ? FindBreak(*jobs.front(), result) : UTF16String();
    for (Job* const job : jobs) {
        EncodeProcess::Result ending = result;
        if (ending.succeeded && !(AddPacket(*job) && FlushResults(*job))) {
            ending.succeeded = false;
            ending.messages = {UTF16to8(DescribeSystemError(job->path))};
        }
        Outcome outcome = Judge(*job, ending, breakInSource);
        if (!outcome.fullFolder.empty()) outcome.room = EstimateSize(*job, ending);
        if (IsThrownAway(*job, outcome)) continue;
        if (outcome.status != kStatus_Failed) Publish(*job, outcome);
        bool const isThere = IsDone(outcome.status);
        Finish(*job, std::move(outcome));
        if (isThere) std::ignore = FlushToDisk({File(File(job->path).Parent().FullPath())});  // its name too
    }
}

// False: errno says why.
bool SourceRun::AddPacket(Job const& job) {
    if (job.command.packet.IsEmpty()) return true;
    return std::ranges::all_of(job.work->GetResults().Files(),
                               [&](File const& file) { return EncoderHost::AppendPacket(file, job.command.packet); });
}

// False: errno says why.
bool SourceRun::FlushResults(Job const& job) {
    std::vector<File> files = job.work->GetResults().Files();
    if (job.command.sidecar.Exists()) files.push_back(job.command.sidecar);
    return FlushToDisk(files);
}

// What of the source comes into this output.
EncoderHost::Content SourceRun::GetContent(Job const& job) const {
    EncoderHost::IPresetRef const preset = job.output->GetPreset();
    TimeRange range;
    {
        QueueLock const lock;
        range = job.output->Locked(lock).info.GetRange();
    }
    EncoderHost::Content content = EncoderHost::ContentOf(*mSource.sequence, range.in, range.out);
    if (!preset->GetExportsVideo()) content.picture.clear();
    if (!preset->GetExportsAudio()) content.sounds.clear();
    return content;
}

// Where the source could not be read to its end, and why. Empty: nobody has complained. Judge finds a source that is
// merely cut off by the length of its result.
UTF16String SourceRun::FindBreak(Job const& job, EncodeProcess::Result const& result) {
    if (result.readError.empty() && job.command.feeds.empty()) return {};
    // The renderer of projects says nothing of disks.
    bool const mayHide = job.command.rendersEffects;
    UTF16String const text =
        DescribeBreak(GetContent(job), mFiles, {result.readError, mayHide, [this] { return mChildren.MayGoOn(); }});
    if (!text.empty() || result.readError.empty()) return text;
    return SourceName() + u": " +
           ZString("$$$/RWT/Batch/SourceUnreadable=The disk cannot read it to its end: @0",
                   {UTF8to16(result.readError)});
}

Outcome SourceRun::Judge(Job const& job, EncodeProcess::Result const& result, UTF16String const& breakInSource) const {
    UTF16String const source = SourceName() + u": ";
    Outcome outcome;
    for (std::string const& message : result.messages) outcome.messages += message + "\n";
    if (!result.messages.empty()) outcome.text = source + UTF8to16(result.messages.front());
    if (!result.damage.empty() && (result.succeeded || result.ended)) outcome.text = source + result.damage;
    if (int const error = FindFullDisk(outcome.messages)) {
        outcome.fullFolder = File(job.path).Parent().FullPath();
        outcome.text = File(job.path).Name() + u": " +
                       (error == ENOSPC ? ZString("$$$/RWT/Batch/DiskFull=The disk is full.")
                                        : UTF8to16(std::generic_category().message(error)));
    }
    if (Dir const folder = File(job.path).Parent(); !folder.Exists()) {
        outcome.text = folder.FullPath() + u": " + ZString("$$$/RWT/Batch/FolderGone=The folder is no longer there.");
        return outcome;
    }
    if (!result.succeeded) {
        if (outcome.text.empty())
            outcome.text = source + ZString("$$$/RWT/Batch/EncodeBroke=The encode ended unexpectedly.");
        return outcome;
    }
    if (!breakInSource.empty()) {
        outcome.text = breakInSource;
        return outcome;
    }
    // A source that was cut off, or a feed that broke, gives a short film without any complaint. The time that ffmpeg
    // reports may be that of another output of its run, or of the stream that ends first.
    TickTime reached = result.reached;
    bool isShort = false;
    if (std::vector<File> const files = job.work->GetResults().Files(); files.size() == 1) {
        BE::IMediaInfoRef written;
        if (!ZKL::ResultSucceeded(BE::ReadMediaInfo(files.front().FullPath(), written))) {
            outcome.text = File(job.path).Name() + u": " + ZString("$$$/RWT/Batch/NoResult=The encode gave no result.");
            return outcome;
        }
        if (written->duration > kTime_Zero && !written->durationIsGuess) {
            isShort = (result.reached - written->duration).Seconds() >= 1;
            reached = std::max(written->pictureDuration, written->soundDuration);  // subtitles may go on for longer
        }
    }
    double const duration = job.command.duration.Seconds(), missing = duration - reached.Seconds();
    bool const isGuess = mSource.info->durationIsGuess;
    if (missing > std::max(1.0, job.command.reordering.Seconds()) && (!isGuess || missing > duration / 20)) {
        outcome.text =
            source + ZString(isShort ? "$$$/RWT/Batch/ResultIsShort=The result has only @0 of @1." : kSourceEndsEarly,
                             {SecondsToHHMMSSString(reached.Seconds()), SecondsToHHMMSSString(duration)});
        if (!isGuess) return outcome;
    }
    if (UTF16String const text = DescribeMissingEnd(GetContent(job), mFiles); !text.empty()) outcome.text = text;
    std::vector<UTF16String> leftOut;
    if (job.command.rendersEffects)
        std::ranges::transform(result.leftOut, std::back_inserter(leftOut), UTF8to16);
    else
        leftOut = mSource.sequence->GetLeftOut();
    if (outcome.text.empty() && !leftOut.empty())
        outcome.text = source + ZString("$$$/RWT/Batch/LeftOut=These effects were left out: @0",
                                        {boost::algorithm::join(leftOut, u", ")});
    if (UTF16String const& file = job.command.missingTemplate; outcome.text.empty() && !file.empty())
        outcome.text = File(job.path).Name() + u": " +
                       ZString("$$$/RWT/Batch/TemplateGone=Metadata was left out, since this template is missing: @0",
                               {File(file).GetTitle()});
    outcome.status = outcome.text.empty() ? kStatus_Done : kStatus_DoneWithWarnings;
    return outcome;
}

// Of the whole result, from what is there of it.
std::uint64_t SourceRun::EstimateSize(Job const& job, EncodeProcess::Result const& result) {
    constexpr double kAtLeast = 0.01;
    double written = 0;
    for (File const& file : job.work->GetResults().Files())
        written += double(std::max<std::int64_t>(0, FileStamp::Of(file.FullPath()).size));
    double const duration = job.command.duration.Seconds(),
                 part = duration > 0 ? result.reached.Seconds() / duration : 1;
    return std::uint64_t(written / std::clamp(part, kAtLeast, 1.0));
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
