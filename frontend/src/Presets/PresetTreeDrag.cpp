/*
 * Starts a drag of the selected rows. The presets in the selection travel as text in the drag
 * data, while the rows themselves and their counts are kept in mDraggedRows and
 * mDragSelectionCounts, from which the tree decides what a drop on itself would do.
 */
#include <memory>

#include "frontend/src/Core/DragCursor.h"
#include "frontend/src/Presets/PresetDragDropData.h"
#include "frontend/src/Presets/PresetTree.h"
#include "platform/core/qelcore/Finally.h"
#include "platform/toolkit/qelui/datatransfer/DragData.h"

// Presets dragged out of the tree, for the queue, the watch folders and the tree itself.
namespace RWT::Frontend {
using namespace qelui::datatransfer;

void PresetsUI::OnSelectedRowsBeingDragged() {
    SelectionCounts counts;
    PresetRows const rows = GetSelectedPresetsUIItems(&counts);
    // With no presets or aliases selected, folders equals system when all the groups are the
    // system's: 2 groups, both of the system, give 2 == 2, and no drag starts.
    bool const onlySystemFolders = counts.nonFolders == 0 && counts.aliases == 0 && counts.folders == counts.system;
    if (rows.empty() || onlySystemFolders) return;

    PresetDragDropData presets;
    for (PresetRow const& row : GetFolderResolvedList(rows, false))
        if (auto const preset = row->GetPreset()) presets.AddPreset(preset->GetUniqueID());
    UTF16String const text = presets.SerializeOut();
    if (text.empty() && counts.folders == 0) return;

    OS_SendData data;
    text.empty() ? data.PutAsString(GetInternalDragType(), u"FolderMove")
                 : data.PutAsString(GetDragAndDropType(), text);
    // Set before the drag runs, because the drop code knows the tree's own drag by these rows.
    mDraggedRows = rows;
    mDragSelectionCounts = counts;
    // Until the drag has ended, wherever that is.
    qelcore::Finally const end([tree = Ptr<PresetsUI>(this)] {
        tree->mDraggedRows.clear();
        UIUtils::EndDragCursor();
    });
    data.DoDragAndDrop(text.empty() ? kMove : kCopy | kMove | kAlias);
}

}  // namespace RWT::Frontend
