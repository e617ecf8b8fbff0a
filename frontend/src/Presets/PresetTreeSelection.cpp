/*
 * Reduces the tree's selection to lists that commands can work on, compares rows for sorting and
 * insertion, and opens or closes the groups below a row. GetSelectedPresetsUIItems is the base of
 * the selection part: the getters for a single preset or folder and the two checks for removing
 * and applying read its list or its counts. The order rests on one comparison, which
 * FindPlaceInOrder also searches with, so a row put in singly lands where sorting would have put
 * it.
 */
#include <algorithm>

#include "frontend/src/Core/Frontend.h"
#include "frontend/src/Presets/PresetTree.h"
#include "platform/core/qelcore/Text.h"

// What is selected, how rows are sorted, which groups are open.
namespace RWT::Frontend {

void PresetsUI::SelectionChangeHelper() {
    ZKL::StationUtils::BroadcastMessage(GetFrontendMain()->GetStationID(), PresetsUISelectionChange{});
}

PresetRows PresetsUI::GetSelectedPresetsUIItems(SelectionCounts* counts) const {
    PresetRows selected;
    for (Row const& row : GetSelectedRowsSortByRowIndex()) {
        // The whole chain of parents is searched, not just the nearest one, because the group
        // between may be unselected. With group G and its preset P both selected, only G is
        // returned, so a caller that works through G's content does not meet P twice.
        Row above = row->GetParentRow();
        while (above && !IsRowSelected(above)) above = above->GetParentRow();
        if (!above) selected.push_back(&PresetItem(row));
    }
    if (!counts) return selected;
    *counts = {};
    // Only the topmost selected rows are counted. A selected system group with ten presets adds
    // one to system and one to folders, whatever is selected inside it.
    for (PresetRow const& row : selected) {
        bool const isSystem = row->GetPresetType() == kPresetType_System;
        ++(isSystem ? counts->system : counts->nonSystem);
        ++(row->GetIsFolder() ? counts->folders : counts->nonFolders);
        if (row->GetIsAlias()) ++counts->aliases;
        if (row->GetIsAlias() && isSystem) ++counts->systemAliases;
    }
    return selected;
}

// A preset selected together with its own group gives null here, since only the group is left in
// the list; GetSingleSelectedFolder returns that group.
PresetRow PresetsUI::GetSingleSelectedPreset() const {
    PresetRows const rows = GetSelectedPresetsUIItems();
    return rows.size() == 1 && !rows.front()->GetIsFolder() ? rows.front() : nullptr;
}

PresetRow PresetsUI::GetSingleSelectedFolder() const {
    PresetRows const rows = GetSelectedPresetsUIItems();
    return rows.size() == 1 && rows.front()->GetIsFolder() ? rows.front() : nullptr;
}

PresetRows PresetsUI::GetFolderResolvedList(PresetRows const& rows, bool includeSystemFolders) {
    PresetRows presets;
    for (PresetRow const& row : rows) row->DoAddPresetAndResolveFolders(presets, includeSystemFolders);
    presets.erase(std::unique(presets.begin(), presets.end()), presets.end());
    return presets;
}

// Of the system's rows only aliases can be removed.
bool PresetsUI::GetAbleToRemoveSelection(bool allowPartial) const {
    SelectionCounts counts;
    if (GetSelectedPresetsUIItems(&counts).empty()) return false;
    // Without system rows both numbers are 0, so a selection of the user's own rows passes. Two
    // system rows of which one is an alias, plus one user row, give 1 against 2 and pass only with
    // allowPartial.
    return counts.systemAliases == counts.system || (allowPartial && counts.nonSystem > 0);
}

bool PresetsUI::GetAbleToApplySelection() const {
    SelectionCounts counts;
    if (GetSelectedPresetsUIItems(&counts).empty()) return false;
    return counts.folders == 0 || counts.folders != counts.system;
}

// The folder itself counts as inside. A null row, or one whose parents end without meeting the
// folder, gives false.
bool PresetsUI::GetIsItemInUserPresetsFolder(PresetRow row) const {
    while (row && row != mUserPresetsFolder) row = row->GetPresetsUIItemParentRow();
    return row != nullptr;
}

// A row is also in the list when one of the groups above it is.
bool PresetsUI::GetIsItemInSelectionList(PresetRow row, PresetRows const& rows) {
    while (row && std::ranges::find(rows, row) == rows.end()) row = row->GetPresetsUIItemParentRow();
    return row != nullptr;
}

void PresetsUI::SelectTreeRows(unsigned first, unsigned count, bool clearFirst) {
    // With a count of 0 and clearFirst set, this just empties the selection. First 3 and count 2
    // select the rows 3 and 4.
    ScDeferLayoutForOpenAndCloseRow const change(*this);
    if (clearFirst) DeselectAllRows();
    for (unsigned index = first; index < first + count; ++index) SelectRow(GetRow(index), false);
}

// ---- order

PresetColumn PresetsUI::GetColumnOfID(unsigned id) const {
    // An id that no column has gives kPresetColumnCount, one past the last column.
    unsigned column = 0;
    while (column < kPresetColumnCount && mColumns.GetID(column) != id) ++column;
    return PresetColumn(column);
}

// By the header's column; then by the others, from the first on. Groups keep their order when presets are turned round.
bool PresetsUI::OnSortRowIsLessChanged(Row const& a, Row const& b) const {
    using qelcore::utility::CaseInsensitive::NaturalStringLessThan;
    auto const& header = mColumns.GetHeader();
    PresetsUIItem const *first = &PresetItem(a), *second = &PresetItem(b);
    // Descending order comes from swapping the operands before anything is compared, so the
    // columns used to break a tie are turned round too.
    if (!header.GetSortAscending() && !first->GetIsFolder() && !second->GetIsFolder()) std::swap(first, second);
    auto const compare = [&](unsigned id) {
        PresetColumn const column = GetColumnOfID(id);
        UTF16String const &left = first->GetText(column), &right = second->GetText(column);
        if (left == right) return 0;
        // Texts that differ but sort neither way count as equal, and the next column decides.
        return NaturalStringLessThan(left, right) ? -1 : NaturalStringLessThan(right, left) ? 1 : 0;
    };
    int order = compare(header.GetSortColumn());
    // Meeting the header's column again does no harm, as it gives 0 once more. Rows equal in all
    // columns are not less than each other, which sorting and upper_bound rely on.
    for (unsigned id = 1; order == 0 && id <= GetNumberOfColumns(); ++id) order = compare(id);
    return order < 0;
}

// Returns the child after which the row belongs, or null for the first place, also when the group
// is empty. The children must already be in this order. Equal rows stay in front: a new B among A,
// B, C goes behind the old B.
PresetsUI::Row PresetsUI::FindPlaceInOrder(PresetsUIItem const& parent, PresetRow const& row) const {
    Rows const& rows = parent.GetChildRows();
    auto const behind = std::ranges::upper_bound(
        rows, Row(row), [this](Row const& a, Row const& b) { return OnSortRowIsLessChanged(a, b); });
    return behind == rows.begin() ? nullptr : *std::prev(behind);
}

// ---- open and closed groups

void PresetsUI::DoOpenAllChilds(Row row, bool recursive) {
    ScDeferLayoutForOpenAndCloseRow const change(*this);
    // The row itself is not opened, only what lies below it. Without recursive, deeper groups keep
    // their state.
    for (Row const& child : PresetItem(row).GetCompleteChildRowList()) {
        child->Open();
        if (recursive) DoOpenAllChilds(child, true);
    }
}

void PresetsUI::DoCloseAllChilds(Row row, bool recursive) {
    ScDeferLayoutForOpenAndCloseRow const change(*this);
    for (Row const& child : PresetItem(row).GetCompleteChildRowList()) {
        child->Close();
        if (recursive) DoCloseAllChilds(child, true);
    }
}

}  // namespace RWT::Frontend
