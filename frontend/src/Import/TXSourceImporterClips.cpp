/*
 * Turns dropped addresses of sequences into queue entries. An editing project is read natively
 * when that is allowed; for others the live link is asked, one sequence at a time. Such a question
 * runs through a chain of callbacks (connect, open, snapshot) while the asking side waits at a
 * gate in a shared context. A step that fails opens the gate, so the wait ends early and the
 * source stays empty.
 */
#include <memory>
#include <mutex>

#include "frontend/src/Core/FileErrorDialog.h"
#include "frontend/src/Import/NativeProjectLoad.h"
#include "frontend/src/Import/TXSourceImporter.h"
#include "platform/core/qelcore/Debug.h"
#include "platform/core/qelcore/Threads.h"
#include "platform/encoding/EncoderHost/Import.h"
#include "platform/encoding/RWTBatch/Projects.h"
#include "platform/services/RWTTXClient/RWTTXClient.h"
#include "platform/services/tethrixui/Pickers.h"
#include "platform/toolkit/qelui/utility/BusyWait.h"

namespace RWT::Frontend {
using RWTTXClient::RWTTethrixOneManager;
using tethrix::ConnectionStatus;

namespace {
// One question for a sequence. The callbacks share it with whoever waits, so an answer may come too late.
class Snapshot_Context {
public:
    Snapshot_Context(File const& project, Guid const& sequence) : mProjectFile(project), mSequenceGuid(sequence) {}

    void SetSuccess(tethrix::SourceInfo const& source) {
        std::scoped_lock const lock(mMutex);
        mSuccess = true;
        mResultSource = source;
    }
    // Without an answer `source` keeps what the caller put in.
    bool GetSuccess(tethrix::SourceInfo& source) const {
        std::scoped_lock const lock(mMutex);
        if (mSuccess) source = mResultSource;
        return mSuccess;
    }

    // Set once in the constructor and const, so the callbacks read them without the lock.
    File const mProjectFile;
    Guid const mSequenceGuid;
    // Opened when the question is settled, with or without an answer; whoever passes must still
    // ask GetSuccess.
    qelcore::threads::Gate mGate;

private:
    mutable std::mutex mMutex;
    tethrix::SourceInfo mResultSource;
    bool mSuccess = false;
};
using Context = std::shared_ptr<Snapshot_Context>;

void ProjectSnapshot_SnapshotComplete(ConnectionStatus status, tethrix::SourceInfo const& source,
                                      Context const& context) {
    // The answer is stored before the gate opens; the other way round the waiting side could look
    // too early and find nothing.
    if (status == tethrix::kConnected) context->SetSuccess(source);
    context->mGate.Open();
}

void ProjectSnapshot_OpenComplete(ConnectionStatus status, std::shared_ptr<tethrix::Project> const& project,
                                  Context const& context) {
    // The chain ends here after a failure, so the gate must be opened now or the wait would last
    // its full time.
    if (status != tethrix::kConnected) return context->mGate.Open();
    project->GetProjectSnapshot(context->mSequenceGuid,
                                [=](ConnectionStatus status, auto const&, tethrix::SourceInfo const& source) {
                                    ProjectSnapshot_SnapshotComplete(status, source, context);
                                });
}

void ProjectSnapshot_ConnectComplete(ConnectionStatus status, std::shared_ptr<tethrix::Server> const& server,
                                     Context const& context) {
    if (status != tethrix::kConnected) return context->mGate.Open();
    // The callback holds its own copy of the shared pointer, which keeps the context alive even
    // when nobody waits any more.
    server->OpenProject(context->mProjectFile, [=](ConnectionStatus status, auto const& project) {
        ProjectSnapshot_OpenComplete(status, project, context);
    });
}

// Without an answer the source stays empty.
tethrix::SourceInfo AskForSequence(RWTBatch::BatchItemGrClientAppType type, File const& project, Guid const& sequence) {
    tethrix::SourceInfo source;
    // File and id are filled in first, so a question without an answer still gives a source that
    // names its sequence.
    source.file = project;
    source.contentGuid = sequence;
    std::shared_ptr<tethrix::ServerInfo> info;
    tethrix::ConnectFunction connect;
    if (!ZKL::ResultSucceeded(RWTTethrixOneManager::Instance().GetServer(type, info, connect))) return source;
    auto const context = std::make_shared<Snapshot_Context>(project, sequence);
    connect(
        [=](ConnectionStatus status, auto const& server) { ProjectSnapshot_ConnectComplete(status, server, context); },
        project);
    // In milliseconds: 10 * 60 * 1000. The debug entry can replace it.
    constexpr int kTenMinutes = 600'000;
    int const timeout = qelcore::debug::DebugDatabase::GetEntryAs<int>("RWT.GetProjectSnapshotTimeout", kTenMinutes);
    // After Escape nobody waits any more, as after the time.
    std::ignore = qelui::utility::WaitForWork([=] { context->mGate.PassThrough(timeout); });
    // Asked whatever ended the wait, so an answer that arrived just in time is still taken.
    std::ignore = context->GetSuccess(source);
    return source;
}
}  // namespace

Result TXSourceImporter::ImportFromTXClip(UTF8String const& clipData, Presets const& presets,
                                          Exporters const& exporters, QueuedItems& added) {
    tethrixui::ParseAndImportTethrixOneClipData(clipData, [&](File const& project, std::list<Guid> const& sequences) {
        ImportFromProjectSequence(project, sequences, presets, exporters, added);
    });
    return ZKL::kResult_OK;
}

void TXSourceImporter::ImportFromProjectSequence(File const& project, std::list<Guid> const& sequences,
                                                 Presets const& presets, Exporters const& exporters,
                                                 QueuedItems& added) {
    auto const type = RWTTethrixOneManager::Instance().ClientAppTypeFromProjectPath(project.FullPath());
    if (type == RWTBatch::kClient_Editing && RWTBatch::AllowNativeProjectLoad()) {
        Ref<BE::IProject> loaded;
        Ref<BE::IProjectLoadStatus> status;
        // Stays 0 unless the project was loaded, so the test before AddMissingMedia also keeps
        // empty references from being dereferenced.
        unsigned found = 0;
        Result result = LoadNativeProjectWithProgress(project.FullPath(), loaded, status);
        // This test must come before CreateBatchItemsFromGUIDs: kResult_Failed means a cancel only
        // when the loader gives it, and from there it is shown as an error.
        if (result == ZKL::kResult_Failed) return;  // cancelled
        if (ZKL::ResultSucceeded(result))
            result = CreateBatchItemsFromGUIDs(loaded, status, presets, exporters, sequences, found, added);
        if (!ZKL::ResultSucceeded(result))
            ShowError(project.Name() + u": " + EncoderHost::GetImporterErrorStringForResult(result));
        foundation::FileErrorItemData errors;
        if (found > 0) AddMissingMedia(*loaded, *status, errors);
        FileErrorDialog::ShowFileErrorDialog(errors);
        return;
    }
    // An empty source says so, and the next one has its turn.
    for (Guid const& sequence : sequences)
        std::ignore = ImportFromTXSource(RWTBatch::kClient_None, AskForSequence(type, project, sequence), presets,
                                         exporters, added);
}

}  // namespace RWT::Frontend
