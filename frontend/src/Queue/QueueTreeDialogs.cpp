#include "frontend/src/Queue/QueueRow.h"
#include "frontend/src/Queue/QueueTree.h"

// Dialogs on what is selected.
namespace RWT::Frontend {

void BatchUI::EditEncodeSettings() {
    for (Row const& row : GetSelectedRows())
        if (LaunchEncodeSettingsDialog(dynamic_cast<BatchUIItemFolderGroup*>(row.get()))) return;
}

bool BatchUI::LaunchEncodeSettingsDialog(GroupRow const& row) {
    if (!row || row->GetStatus() != RWTBatch::kStatus_Ready || !row->IsItemEditable()) return false;
    row->LaunchEncodeSettingsDlgHelper();
    return true;
}

}  // namespace RWT::Frontend
