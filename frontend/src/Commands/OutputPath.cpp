/*
 * Lists in one caution box the outputs whose paths stayed as they were.
 */
#include "frontend/src/Commands/OutputPath.h"

#include "frontend/src/Core/MessageBoxes.h"
#include "platform/core/qelcore/Localizer.h"

namespace RWT::Frontend {

void TellUnchangedPaths(std::vector<RWTBatch::IBatchItemRef> const& outputs) {
    if (outputs.empty()) return;
    constexpr std::size_t kMostShown = 10;
    UTF16String files;
    for (std::size_t i = 0; i < outputs.size() && i < kMostShown; ++i) files += u'\n' + outputs[i]->GetOutputPath();
    // Ten outputs give ten lines and no more; twelve give ten lines and an ellipsis for the other
    // two.
    if (outputs.size() > kMostShown) files += u"\n…";
    Dialogs::DisplayRWTTitledCautionMessageBox(qelcore::ZString(
        "$$$/RWT/Frontend/UnchangedPaths=Already being encoded, so the place stays as it was:@0", {files}));
}

}  // namespace RWT::Frontend
