#pragma once

#include <cstdint>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/encoding/RWTBatch/BatchItem.h"
#include "platform/media/MF/BinaryData.h"
#include "platform/media/ML/Exporter.h"
#include "platform/toolkit/ShortNames.h"
#include "platform/toolkit/qelui/ui/Node.h"

namespace RWTUI {
// They are modal and give 1 when the user confirms; after anything else nothing has changed. Without an owner they
// stand over the main window.
namespace Dialogs {
// lockedOptions: bits of EncoderHost::MetadataOption that the user cannot change; 3 where a format takes only a
// sidecar
int DisplayMetadataDialog(UI_Node* owner, MF::BinaryData& packet, RWTBatch::MetadataSettings& settings,
                          std::uint32_t lockedOptions);
// The same for an output of this format. While its packet is empty it shows what the film carries anyway. True when
// something has changed.
bool EditOutputMetadata(UI_Node* owner, Ref<ML::IExporterModule> format, MF::BinaryData const& sourceMetadata,
                        MF::BinaryData& packet, RWTBatch::MetadataSettings& settings);
// An empty path makes a new template. savedPath lies in the folder of its kind and ends in ".xmp".
int DisplayMetadataTemplateExportDialog(UI_Node* owner, bool exportTemplate, UTF16String const& path,
                                        UTF16String& savedPath);
// The user may choose several files.
int DisplayPresetImportDialog(UI_Node* owner, std::vector<UTF16String> const& extensions,
                              std::vector<UTF16String> const& typeNames, std::vector<UTF16String>& paths);
// Whoever chooses an existing file has been asked whether he wants to lose it. The proposed name may have a folder in
// front of it.
int DisplayPresetExportDialog(UI_Node* owner, UTF16String const& proposedName, std::vector<UTF16String>& paths);
// chosen stays empty on cancel and always ends in the extension. replaceExisting: the user agreed to lose the
// file that is there
void DisplaySaveAsDialog(UI_Node* owner, UTF16String& chosen, UTF16String const& folder, UTF16String const& file,
                         UTF16String const& extension, bool& replaceExisting);
// Tells the user in a box when no file can be written there.
void WarnIfNotWritableFilePath(UI_Node* owner, UTF16String const& path);
void DisplayExportWarningPopupDialog(UI_Node* owner, UTF16String const& text);
}  // namespace Dialogs
}  // namespace RWTUI
