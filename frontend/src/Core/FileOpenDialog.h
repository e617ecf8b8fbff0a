#pragma once

#include <vector>

#include "frontend/src/Import/ImportUtils.h"
#include "platform/encoding/EncoderHost/Import.h"
#include "platform/encoding/foundation/Preference.h"
#include "platform/toolkit/qelui/dialogs/FileDialogs.h"

namespace RWT::Frontend::Dialogs {

// The user picks sources for the queue, in the folder from which he took the last ones. None after a cancel.
ImportUtils::MediaSources DisplayFileOpenDialog();
// Likewise, with one kind of files.
ImportUtils::MediaSources DisplayFileOpenDialog(UTF16String const& extensions, UTF16String const& description);
// Any files. The folder is remembered under the preference.
std::vector<File> DisplayFileOpenDialog(foundation::Preference<UTF16String> const& folderPreference,
                                        std::vector<qelui::dialogs::FileDialogFilterInfo> const& filters,
                                        bool allowMultiple);

// The projects of editing applications whose sequences can be added.
qelui::dialogs::FileDialogFilterInfo GetProjectsFilter();
// One filter for all types together.
qelui::dialogs::FileDialogFilterInfo GetAllVideoFilesFilter(std::vector<EncoderHost::FileType> const& types);

}  // namespace RWT::Frontend::Dialogs
