#include "frontend/src/Core/FrontendMain.h"
#include "frontend/src/Core/PanelTypes.h"
#include "frontend/src/Queue/QueueTree.h"
#include "platform/workspace/qelworkspace/TabPanel.h"
#include "platform/workspace/qelworkspace/Workspace.h"
#include "platform/workspace/ulk/App.h"

// Answers about the queue that the user sees. Without the queue panel there are no rows and no selection.
namespace RWT::Frontend {
namespace {
bool HasFocus(std::string const& tabType) {
    auto const* const panel = ulk::app::App::GetApp()->GetWorkspace()->GetFocusedTabPanel();
    return panel && panel->GetTabType() == tabType;
}
}  // namespace

int RWTFrontendMain::GetQueueRowsCount(bool opened) const {
    return mBatchTree ? int(mBatchTree->CountRows(opened)) : 0;
}

int RWTFrontendMain::GetQueueRowIndexOfCurrentEncodingItem() {
    return mBatchTree ? mBatchTree->GetRowIndexCurrentEncodingItem() : 0;
}

int RWTFrontendMain::GetQueueSelectionCount(bool withWatchFolderItems) {
    std::vector<ItemIDInfo> items;
    withWatchFolderItems ? GetSelectedBatchItems(items) : GetSelectedNonWatchFolderItems(items);
    return int(items.size());
}

bool RWTFrontendMain::GetQueueSelectionHasEncodingItems() {
    return mBatchTree && mBatchTree->GetSelectionHasEncodingItems();
}

bool RWTFrontendMain::GetQueueSelectionCanReplaceOutput() {
    if (!mBatchTree) return false;
    std::vector<RWTBatch::IBatchItemGroupRef> groups;
    std::vector<RWTBatch::IBatchItemRef> items;
    mBatchTree->GetOnlySelectedBatchGroups(groups);
    mBatchTree->GetOnlySelectedBatchItems(items);
    return groups.empty() && items.size() == 1;
}

void RWTFrontendMain::GetSelectedBatchItems(std::vector<ItemIDInfo>& items) {
    if (mBatchTree) mBatchTree->GetSelectedBatchItems(items, RWTBatch::kStatus_NoText, false, false);
}

void RWTFrontendMain::GetSelectedNonWatchFolderItems(std::vector<ItemIDInfo>& items) {
    if (mBatchTree) mBatchTree->GetSelectedNonWatchFolderItems(items);
}

void RWTFrontendMain::GetSelectedBatchItemsHavingWaitingStatus(std::vector<ItemIDInfo>& items) {
    if (mBatchTree) mBatchTree->GetSelectedItemsHavingWaitingStatus(items);
}

void RWTFrontendMain::GetSelectedGroupsHavingWaitingStatusItem(std::vector<RWTBatch::IBatchItemGroupRef>& groups) {
    if (mBatchTree) mBatchTree->GetSelectedGroupsHavingWaitingStatusItemAndVideo(groups);
}

bool RWTFrontendMain::GetQueueTabPanelHasFocus() { return mBatchTree && HasFocus(sPanelTabType_Queue); }
bool RWTFrontendMain::GetWatchFolderTabPanelHasFocus() { return HasFocus(sPanelTabType_WatchFolders); }
bool RWTFrontendMain::GetPresetsTabPanelHasFocus() { return HasFocus(sPanelTabType_Presets); }

}  // namespace RWT::Frontend
