#pragma once

#include <functional>
#include <future>
#include <memory>
#include <vector>

#include "platform/core/qelcore/Threads.h"
#include "platform/encoding/RWTBatch/ChildProcesses.h"
#include "platform/encoding/RWTBatch/Group.h"
#include "platform/encoding/RWTBatch/Outcome.h"
#include "platform/encoding/RWTBatch/PlacesOfCopies.h"
#include "platform/encoding/RWTBatch/WorkFolder.h"

namespace RWTBatch {
class Encoder;

// Copies and encodes the outputs of one source, on threads of its own. It tells the encoder how far it is; the encoder
// changes the outputs.
class SourceRun : public std::enable_shared_from_this<SourceRun> {
public:
    // What was fetched for a source that comes over the live link, else nothing.
    struct Fetched {
        Result result = ZKL::kResult_Failed;
        BE::IMediaInfoRef info;
        BE::ISequenceRef sequence;
    };
    SourceRun(Ref<Group> group, std::vector<Ref<Output>> const& outputs, Fetched const& fetched, bool offersPreview);

    void Begin();
    void Pause() { mChildren.Pause(); }
    void Continue() { mChildren.Continue(); }
    // Leaves nothing behind: no process, no unfinished file.
    void Stop();
    // The result of this output is thrown away.
    void Abandon(Output& output);
    // After it was stopped: an output may have ended all the same. Failed: it has not.
    Outcome GetOutcome(Output const& output) const;
    // The newest picture of the source; null: none yet.
    std::shared_ptr<Preview> GetPreview() const;

private:
    struct Job {
        Ref<Output> output;
        bool abandoned = false;  // under the queue's lock
        bool finished = false;
        bool isReadAgain = false;  // its first result was thrown away
        Outcome outcome;
        File encoded;           // what its result is called in the work folder; of stills without their numbers
        UTF16String path;       // changed under the queue's lock: the others look at it
        bool replaces = false;  // the files that are there now may go
        std::vector<UTF16String> copies;
        std::unique_ptr<WorkFolder> work;
        EncoderHost::EncodeCommand command;
    };

    void Work();
    void ReadSource();
    bool IsDue(Job const& job) const { return !job.finished && job.isReadAgain == mIsSecondTime; }
    static void ReadAgain(Job& job);
    void AwaitDrives(Job const& job) const;
    bool WasInterrupted(Job const& job, Outcome const& outcome) const;
    void FinishOrReadAgain(Job& job, Outcome outcome);
    void CopySource(Job& job);
    static std::vector<PlaceOfCopy> ChoosePlaces(Job const& job, CopyRequest const& request,
                                                 ProgressOfFiles const& progress);
    void OpenSource();
    void Prepare(Job& job);
    void MakeCommand(Job& job);
    void ChooseName(Job& job);
    std::vector<std::vector<Job*>> ShareProcesses();
    void Encode(std::vector<Job*> const& jobs, Preview* preview);
    static bool CompleteResults(Job const& job);
    void Publish(Job& job, Outcome& outcome);
    static bool MoveResults(Job const& job, std::vector<File> const& results, std::vector<UTF16String>& moved);
    UTF16String SourceName() const;

    bool WaitsForItsDrives(Job const& job, Outcome const& failure) const;
    void Finish(Job& job, Outcome outcome);
    // The folder is where it wrote, and the room what it needs there.
    void Fail(Job& job, UTF16String const& text, UTF16String const& folder = {}, std::uint64_t room = 0);
    void Tell(std::function<void(Encoder&)> news);

    Ref<Group> const mGroup;
    std::vector<Job> mJobs;
    ChildProcesses mChildren;
    qelcore::threads::AsyncExecutor mThread;
    std::promise<void> mEnded;

    Fetched mSource;
    HeldFiles mFiles;
    bool mIsSecondTime = false;
    bool const mOffersPreview;
    std::unique_ptr<RWT::IngestGlue::PrivateFolder> mSharedFiles;  // lists that several outputs read
    std::shared_ptr<Preview> mPreview;                             // under the queue's lock
};
}  // namespace RWTBatch
