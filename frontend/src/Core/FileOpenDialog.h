#pragma once

#include <vector>

#include "frontend/src/Import/ImportUtils.h"
#include "platform/encoding/EncoderHost/Import.h"
#include "platform/toolkit/qelui/dialogs/FileDialogs.h"

namespace RWT::Frontend::Dialogs {

// The user picks sources for the queue, in the folder from which he took the last ones. None after a cancel.
ImportUtils::MediaSources DisplayFileOpenDialog();
// Likewise, with projects of editing applications only.
ImportUtils::MediaSources DisplayProjectOpenDialog();
// Any files. The folder is remembered under the preference.
std::vector<File> DisplayFileOpenDialog(UTF8String const& folderPreference,
                                        std::vector<qelui::dialogs::FileDialogFilterInfo> const& filters,
                                        bool allowMultiple);

// One filter for all types together.
qelui::dialogs::FileDialogFilterInfo GetAllVideoFilesFilter(std::vector<EncoderHost::FileType> const& types);

}  // namespace RWT::Frontend::Dialogs
