#pragma once

#include <memory>
#include <string>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/Station.h"
#include "platform/encoding/RWTBatch/MediaCreator.h"
#include "platform/encoding/RWTBatch/Types.h"
#include "platform/media/BE/MediaInfo.h"
#include "platform/media/BE/Sequence.h"
#include "platform/media/MF/BinaryData.h"
#include "platform/toolkit/qelui/dialogs/ProgressDialog.h"

namespace RWT::Frontend {

class BatchUI;

inline constexpr char const* kLoadProjectText =
    "$$$/RWT/TXClient/LoadingProjectMessageBoxText=Loading Project. This may take a few minutes.";
inline constexpr char const* kCancelProjectText =
    "$$$/RWT/TXClient/CancellingLoadProjectMessageBoxText=Cancelling Load Project. This may take a few minutes.";

// What a dialog needs to know about a source. A worker may still be writing it after a cancel.
struct SourceMedia {
    BE::IMediaInfoRef info;
    MF::BinaryData settings;
    BE::ISequenceRef sequence;
};

// Behind the loading dialog when it may take long. False: the user has given up, or has been told why it cannot be
// read.
bool ReadSourceMedia(BatchUI& tree, RWTBatch::IBatchItemGroupRef const& source, std::shared_ptr<SourceMedia> media);

// Shows how a project of another application is being loaded. Closing it gives up waiting; the load goes on unheard.
class ProjectLoadingDialog : public qelui::dialogs::UI_ProgressDialog, public ZKL::Listener {
public:
    // It closes with response 1 at the first TXItemImportedMsg on the station.
    ProjectLoadingDialog(UTF16String const& projectPath, ImmutableString stationID);

    void ListenToMessage(ZKL::Message const& message) override;

private:
    void OnTethrixOneProgress(std::string const& key, std::vector<UTF16String> const& values,
                              UTF16String const& projectPath, double progress);

    UTF16String const mProjectPath;
};

}  // namespace RWT::Frontend
