#include <algorithm>
#include <atomic>
#include <chrono>
#include <thread>

#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/Threads.h"
#include "platform/media/BE/Project.h"
#include "platform/services/TestHelp.h"
#include "platform/services/tethrix/Tethrix.h"

namespace tethrix {
namespace {
std::atomic<bool> sIsThere = true;
std::atomic<int> sMillisecondsToAnswer = 0;

// A disk that does not answer holds up this one answer only.
void Answer(std::function<void()> answer) {
    qelcore::threads::AsyncExecutor().AsyncCall([answer = std::move(answer)] {
        std::this_thread::sleep_for(std::chrono::milliseconds(sMillisecondsToAnswer));
        qelcore::debug::RunGuarded("An answer of the live link", answer);
    });
}

SourceInfo Describe(File const& project, BE::ISequence const& sequence) {
    SourceInfo source;
    source.file = project;
    source.displayName = sequence.GetName();
    source.contentGuid = sequence.GetID();
    bool const hasLength = sequence.GetDuration() > kTime_Zero;
    source.hasVideo = hasLength && !sequence.GetPicture().empty();
    source.hasAudio = hasLength && !sequence.GetSounds().empty();
    return source;
}

class ProjectOfFile : public Project {
public:
    ProjectOfFile(File const& file, std::vector<BE::ISequenceRef> sequences)
        : mFile(file), mSequences(std::move(sequences)) {}

    void GetSources(std::function<void(ConnectionStatus, std::list<SourceInfo> const&)> answer) override {
        std::list<SourceInfo> sources;
        for (auto const& sequence : mSequences) sources.push_back(Describe(mFile, *sequence));
        Answer([=] { answer(kConnected, sources); });
    }

    void GetProjectSnapshot(
        Guid const& id,
        std::function<void(ConnectionStatus, projectprotocol::ProjectInfo const&, SourceInfo const&)> answer) override {
        auto const found = std::ranges::find(mSequences, id, [](auto const& sequence) { return sequence->GetID(); });
        bool const isThere = found != mSequences.end();
        SourceInfo const source = isThere ? Describe(mFile, **found) : SourceInfo();
        Answer([=, file = mFile] { answer(isThere ? kConnected : kFailed, {file}, source); });
    }

private:
    File const mFile;
    std::vector<BE::ISequenceRef> const mSequences;
};

class ProjectServer : public Server {
public:
    void OpenProject(File const& file,
                     std::function<void(ConnectionStatus, std::shared_ptr<Project>)> opened) override {
        Answer([=] {
            Ref<BE::IProject> project;
            Ref<BE::IProjectLoadStatus> status;
            if (ZKL::ResultSucceeded(BE::ReadProject(file.FullPath(), project, status)))
                opened(kConnected, std::make_shared<ProjectOfFile>(file, project->GetSequences()));
            else
                opened(kFailed, nullptr);
        });
    }
};
}  // namespace

bool IsProjectServerThere() { return sIsThere; }

void ConnectToProjectServer(std::function<void(ConnectionStatus, std::shared_ptr<Server>)> const& connected,
                            File const&) {
    Answer([=] { sIsThere ? connected(kConnected, std::make_shared<ProjectServer>()) : connected(kFailed, nullptr); });
}

Result ReadSequence(File const& file, Guid const& id, std::function<void(float)> const& progress,
                    BE::ISequenceRef& sequence) {
    if (!sIsThere) return ZKL::kResult_Failed;
    std::this_thread::sleep_for(std::chrono::milliseconds(sMillisecondsToAnswer));
    Ref<BE::IProject> project;
    Ref<BE::IProjectLoadStatus> status;
    Result const result = BE::ReadProject(file.FullPath(), project, status, [&](float fraction) {
        progress(fraction);
        return true;
    });
    if (!ZKL::ResultSucceeded(result)) return result;
    for (auto const& candidate : project->GetSequences()) {
        if (id != Guid() && candidate->GetID() != id) continue;
        if (candidate->GetDuration() <= kTime_Zero) return BE::kImport_SourceEmpty;
        sequence = candidate;
        return ZKL::kResult_OK;
    }
    return BE::kImport_SourceEmpty;
}

void testhelp::SetServer(bool there, int millisecondsToAnswer) {
    sIsThere = there;
    sMillisecondsToAnswer = millisecondsToAnswer;
}
}  // namespace tethrix
