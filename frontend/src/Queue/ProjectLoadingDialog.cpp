/*
 * Loads the media of a queue source, for a live-link project on a worker behind a modal progress
 * dialog. ReadSourceMedia picks the way, and both ways fill the same SourceMedia and return a
 * result code. On the worker's way, CreateAsyncTXMedia stays in RunModal until the worker's
 * closing message reaches the station made for this run, or until the dialog is cancelled.
 * ReadSourceMedia then turns the code into success, a silent cancel or an error box.
 */
#include "frontend/src/Queue/ProjectLoadingDialog.h"

#include <atomic>
#include <cmath>
#include <limits>

#include "frontend/src/Core/MessageBoxes.h"
#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/Queue/QueueMessages.h"
#include "frontend/src/Queue/QueueTree.h"
#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/Finally.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/core/qelcore/Threads.h"
#include "platform/encoding/EncoderHost/Import.h"
#include "platform/services/RWTTXClient/RWTTXClient.h"
#include "platform/toolkit/qelui/ui/NodeManager.h"

namespace RWT::Frontend {
using qelcore::ZString;

ProjectLoadingDialog::ProjectLoadingDialog(UTF16String const& projectPath, ImmutableString stationID)
    : UI_ProgressDialog(ZString("$$$/RWT/TXClient/LoadProjectMessageBoxTitle=Tethrix Connection"),
                        ZString(kLoadProjectText), UIUtils::GetTopLevelModalOrMainWindow()),
      mProjectPath(projectPath) {
    // Progress of all projects comes over this one station, which is why OnTethrixOneProgress
    // compares paths. The second station belongs to this run and brings its end.
    ZKL::StationUtils::AddListener(TethrixOneMedia::GetProgressStation(), this);
    ZKL::StationUtils::AddListener(stationID, this);
}

// The 1 marks an end reported by the worker. CreateAsyncTXMedia takes a response of 0 as
// cancelled, so the two must stay different.
void ProjectLoadingDialog::ListenToMessage(ZKL::Message const& message) {
    if (auto const* progress = message.As<TethrixOneMedia::TethrixOneProgress>())
        OnTethrixOneProgress(progress->key, progress->values, progress->projectPath, progress->progress);
    else if (message.As<TXItemImportedMsg>())
        Close(1);
}

void ProjectLoadingDialog::OnTethrixOneProgress(std::string const& key, std::vector<UTF16String> const& values,
                                                UTF16String const& projectPath, double progress) {
    if (projectPath != mProjectPath) return;
    SetExtraText(ZString(key, values));
    constexpr unsigned kAll = 1000;
    // A progress of -1 means that the amount is unknown; it is compared with a tolerance because
    // it is a double. Other values are scaled to thousandths and cut: 0.4567 becomes 456 of 1000.
    if (std::abs(1 + progress) < std::numeric_limits<double>::epsilon())
        SetUnknownProgress();
    else
        SetProgress(unsigned(progress * kAll), kAll);
}

// On the worker. Whatever happens, the dialog hears of its end.
static void AsyncCreateMediaInfo(BatchUI::MediaInfoFunction const& create, std::shared_ptr<SourceMedia> const& media,
                                 ImmutableString stationID, std::shared_ptr<std::atomic<int>> const& result) {
    // The result is stored before the message is posted, so it is there when the dialog closes. If
    // create throws, the assignment does not happen and the failure set at the start remains.
    qelcore::debug::RunGuarded("Media of a live-link source",
                               [&] { *result = create(media->info, media->settings, media->sequence); });
    ZKL::StationUtils::PostMessageToUIThread(stationID, TXItemImportedMsg{});
}

int BatchUI::CreateAsyncTXMedia(Ref<RWTBatch::IMediaCreator> creator, MediaInfoFunction create,
                                std::shared_ptr<SourceMedia> media) {
    // An empty one throws here, and nothing has begun.
    Ref<RWTTXClient::TethrixOneMediaCreator> const liveLink = creator.Query<RWTTXClient::TethrixOneMediaCreator>();
    // The dialog compares this path with the one in each progress message, so the two have to be
    // spelled alike.
    UTF16String const project = liveLink->GetSourceInfo().file.FullPath();

    // Each run has a station of its own: a load that was given up ends no other dialog.
    ImmutableString const station = ZKL::StationRegistry::RegisterUniqueStation();
    // Disposes of the station on every way out, also by an exception. Being declared before the
    // dialog, it acts after the dialog's Ptr has been released.
    qelcore::Finally const end([station] { ZKL::StationRegistry::DisposeStation(station); });
    // After a cancel this method returns while the worker may still be running, so the result, the
    // media and the function are shared with it or copied, never referred to on this stack.
    auto const result = std::make_shared<std::atomic<int>>(ZKL::kResult_Failed);
    Ptr<ProjectLoadingDialog> const dialog = new ProjectLoadingDialog(project, station);
    // Starts only when the dialog is listening, so that even a very quick end finds it.
    qelcore::threads::AsyncExecutor().AsyncCall([=] { AsyncCreateMediaInfo(create, media, station, result); });
    dialog->RunModal();
    // A cancel wins even if the worker has stored a result by then.
    return dialog->GetResponse() == 0 ? int(ZKL::kResult_Cancelled) : result->load();
}

// The direct way: it runs on the caller's thread and returns when the media is made, without a
// dialog.
int BatchUI::CreateMediaInfoHelper(MediaInfoFunction const& create, std::shared_ptr<SourceMedia> media) {
    return create(media->info, media->settings, media->sequence);
}

bool ReadSourceMedia(BatchUI& tree, RWTBatch::IBatchItemGroupRef const& source, std::shared_ptr<SourceMedia> media) {
    Ref<RWTBatch::IMediaCreator> const creator = source->GetMediaCreator();
    // Holds the creator by value, since a cancelled load can outlast this call on the worker.
    auto const create = [creator](BE::IMediaInfoRef& info, MF::BinaryData& data, BE::ISequenceRef& sequence) {
        return int(creator->CreateMediaInfo(info, data, sequence));
    };
    // Must come before either way of loading, because create is given these settings.
    media->settings = source->GetSourceSettings();
    // A live link is loaded directly too when the executor cannot wait for work.
    bool const mayTakeLong = creator->GetMediaCreatorType() == RWTBatch::kCreator_LiveLink &&
                             qelui::ui::UI_NodeManager::Get()->GetExecutor()->CanWaitForWork();
    int const result =
        mayTakeLong ? tree.CreateAsyncTXMedia(creator, create, media) : BatchUI::CreateMediaInfoHelper(create, media);
    // The user knows that he cancelled, so no message box follows.
    if (result == ZKL::kResult_Cancelled) return false;
    // A result of 0 or more is not enough: without both info and sequence the import counts as
    // failed.
    if (result >= 0 && media->info && media->sequence) return true;
    Dialogs::DisplayStopMessageBox(ZString("$$$/RWT/Frontend/FileImportErrorTitle=File Import Error"),
                                   EncoderHost::GetImporterErrorStringForResult(Result(result)));
    return false;
}

}  // namespace RWT::Frontend
