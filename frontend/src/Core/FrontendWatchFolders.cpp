#include "frontend/src/Core/FrontendMain.h"

// No view of watch folders is open: nothing is listed or selected there.
namespace RWT::Frontend {

int RWTFrontendMain::GetWatchFolderRowsCount(bool) const { return 0; }
int RWTFrontendMain::GetWatchFolderSelectionCount(bool) { return 0; }
int RWTFrontendMain::GetWatchFolderOutputsSelectionCount() { return 0; }
bool RWTFrontendMain::GetSelectedOutputsBelongToSameWatchFolder() { return false; }
bool RWTFrontendMain::GetLastFocusTabPanelWasWatchFolder() { return false; }

}  // namespace RWT::Frontend
