/*
 * Keeps the rows of the tree findable by preset ID and passes selection, scrolling and opening on
 * to the view. InsertPresetsUIItem puts a row under its parent or at the top level and enters it
 * in two indexes, mRowsByID and mFoldersInTree, which the lookups and the duplicate check rely on.
 * The view is optional: rows and indexes live on without it, and SetPresetsUITree tells the main
 * rows when it comes or goes.
 */
#include <algorithm>

#include "frontend/src/Presets/PresetManager.h"
#include "frontend/src/Presets/PresetTree.h"

// Rows found, selected and shown. Without a tree view there is nothing to select or show.
namespace RWT::Frontend {
using EncoderHost::ProxyPreset;

void PresetsUIManager::SetPresetsUITree(PresetsUI* tree) {
    mPresetsUITree = tree;
    for (PresetRow const& row : mMainFolderList) {
        row->SetPresetsUITree(tree);
        if (tree) row->DoUpdateFillColor();
    }
}

bool PresetsUIManager::GetMainFolderList(qelui::controls::Rows& rows) const {
    rows.assign(mMainFolderList.begin(), mMainFolderList.end());
    return !rows.empty();
}

// ---- rows that come and go

int PresetsUIManager::InsertPresetsUIItem(PresetRow row, PresetRow parent) {
    // The result is the place among the siblings, or -1 if the row was not taken. At the top level
    // it is the last index, so a third main row gives 2.
    row->SetPresetsUITree(mPresetsUITree);
    if (row->GetIsFolder())
        mFolderRowList.push_back(row);
    else if (CheckIsPresetsUIItemProxyInTree(row))
        return -1;
    // The index follows only after the parent has accepted the row, so a refused row cannot be
    // found by its ID.
    if (parent) {
        int const place = parent->DoAddAsChild(row);
        if (place < 0) return -1;
        AddToIndex(*row);
        AsyncPresetInfoUpdate(row);
        return place;
    }
    AddToIndex(*row);
    mMainFolderList.push_back(row);
    return int(mMainFolderList.size()) - 1;
}

// Walks the row and all below it, so a group that is put back with its content needs one call.
// With emplace the first row of an ID keeps the entry and a later one does not displace it.
void PresetsUIManager::AddToIndex(PresetsUIItem& row) {
    row.ForEachRow([this](PresetsUIItem& item) {
        if (item.GetIsFolder()) mFoldersInTree.insert(&item);
        if (item.GetItemType() == PresetsUIItem::kItem_Preset)
            mRowsByID.emplace(item.GetProxyPreset().GetUniqueID(), &item);
    });
}

// Tells whether the row or anything below it was in one of the indexes.
bool PresetsUIManager::RemoveFromIndex(PresetsUIItem& row) {
    bool wasThere = false;
    row.ForEachRow([&](PresetsUIItem& item) {
        wasThere = mFoldersInTree.erase(&item) > 0 || wasThere;
        auto const found = mRowsByID.find(item.GetProxyPreset().GetUniqueID());
        // Another row may hold the entry for the same ID, and it must stay findable when this one
        // goes.
        if (found == mRowsByID.end() || found->second != &item) return;
        mRowsByID.erase(found);
        wasThere = true;
    });
    return wasThere;
}

PresetRow PresetsUIManager::FindRowOfID(Guid const& preset) const {
    auto const found = mRowsByID.find(preset);
    return found == mRowsByID.end() ? nullptr : found->second;
}

bool PresetsUIManager::CheckIsPresetsUIItemProxyInTree(PresetRow row) const {
    // Folders and aliases never count as duplicates, so an alias can stand in the tree beside the
    // row that has its ID.
    return !row->GetIsFolder() && !row->GetIsAlias() && FindRowOfID(row->GetProxyPreset().GetUniqueID());
}

// ---- where new rows go

PresetRow PresetsUIManager::GetValidUserFolderFormTarget(PresetRow target) const {
    // A preset as target means the folder it lies in. No target, or one of the system, leads to
    // the top user folder.
    PresetRow const folder = target && !target->GetIsFolder() ? target->GetPresetsUIItemParentRow() : target;
    return folder && folder->GetPresetType() != kPresetType_System ? folder : mUserPresetsFolder;
}

PresetRow PresetsUIManager::GetSelectedUserFolderForInsert() const {
    if (!mPresetsUITree) return mUserPresetsFolder;
    // A selected folder goes before a selected preset, whose parent is used instead.
    PresetRow const folder = mPresetsUITree->GetSingleSelectedFolder();
    return GetValidUserFolderFormTarget(folder ? folder : mPresetsUITree->GetSingleSelectedPreset());
}

std::vector<Guid> PresetsUIManager::GetSelectedPresetIDsFolderResolved(bool includeSystemFolders) const {
    std::vector<Guid> ids;
    if (!mPresetsUITree) return ids;
    for (PresetRow const& row : mPresetsUITree->GetSelectedPresetsUIItems())
        row->DoAddPresetGUID(ids, includeSystemFolders);
    std::ranges::sort(ids);
    return ids;
}

// ---- the view

void PresetsUIManager::DoSelectItemOnly(PresetRow row, bool sort) {
    if (!mPresetsUITree) return;
    mPresetsUITree->SelectRow(row, true);
    if (sort) DoSortTree();
}

void PresetsUIManager::DoSelectItems(PresetRows const& rows) {
    if (!mPresetsUITree) return;
    PresetsUI::ScDeferLayoutForOpenAndCloseRow const change(*mPresetsUITree);
    // Only the first row is scrolled to, otherwise the view would end up at the last. An empty
    // list never reaches front().
    for (PresetRow const& row : rows) DoExpandToItem(row, row == rows.front());
    mPresetsUITree->SelectRows({rows.begin(), rows.end()});
}

void PresetsUIManager::DoSortTree() {
    if (mPresetsUITree) mPresetsUITree->SortTree();
}

void PresetsUIManager::DoScrollToItem(PresetRow row) {
    if (mPresetsUITree) mPresetsUITree->ScrollRowIntoView(row);
}

void PresetsUIManager::DoExpandToItem(PresetRow row, bool scroll) {
    if (!mPresetsUITree) return;
    // Opens the parents from the nearest up to the top, but not the row itself.
    for (PresetRow above = row->GetPresetsUIItemParentRow(); above; above = above->GetPresetsUIItemParentRow())
        mPresetsUITree->OpenRow(above);
    if (scroll) DoScrollToItem(row);
}

// The two rows at the top stay as they are.
void PresetsUIManager::DoExpandCollapseAll(bool open) {
    if (!mPresetsUITree) return;
    PresetsUI::ScDeferLayoutForOpenAndCloseRow const change(*mPresetsUITree);
    // The loop runs over a copy, so it stays valid even if mFolderRowList changes while rows open
    // or close.
    for (PresetRow const& row : PresetRows(mFolderRowList))
        open ? mPresetsUITree->OpenRow(row) : mPresetsUITree->CloseRow(row);
    mPresetsUITree->SelectOnlyOpenedRows();
    SaveTreeStructureSoon();
}

void PresetsUIManager::ShowCompleteTree() {
    if (mPresetsUITree) mPresetsUITree->DoResetSearch();
}

void PresetsUIManager::ResearchCompleteTree() {
    if (mPresetsUITree) mPresetsUITree->DoResearch();
}

}  // namespace RWT::Frontend
