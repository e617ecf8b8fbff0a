/*
 * Lets the user rename a stitched clip in its row by laying a text field over the hidden name.
 * StartEditingInputFileName creates the field, and its end leads, by a later call on the main
 * thread, to StopEditingInputFileName, which posts the new name as a command. mNameEdit is set
 * exactly while editing runs, and the layout of the line depends on it.
 */
#include "frontend/src/Commands/StitchClipChangeCmd.h"
#include "frontend/src/Commands/Undo.h"
#include "frontend/src/Core/TextKeys.h"
#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/Queue/QueueRow.h"
#include "platform/core/qelcore/Debug.h"
#include "platform/core/qelcore/Threads.h"

// The name of a stitched clip, edited in its place.
namespace RWT::Frontend {
using namespace qelui::controls;

bool BatchUIItemFolderGroup::GetMouseClickInInputName(PointF const& contentPoint) const {
    if (!IsSource() || !mInputFileName || !mInputFileName->UI_IsShown()) return false;
    // With the cell at y 40 and the line at (20, 0), a click at (70, 50) is tested as (50, 10)
    // against the name.
    RectF const cell = GetCellRect(0), line = mOneLineView->UI_GetLocalRectF(true);
    RectF const name = mInputFileName->UI_GetLocalRectF(true);
    // The line lies across all cells.
    return name.Contains({contentPoint.x - line.x, contentPoint.y - cell.y - line.y});
}

void BatchUIItemFolderGroup::StartEditingInputFileName() {
    if (!IsSource() || !IsStitchClip() || !mOneLineView || mNameEdit) return;
    mNameEdit = new UI_TextEdit;
    mNameEdit->SetFontStyleName("Bold");
    mNameEdit->SetValue(mSourceName);
    mNameEdit->UI_SetToolTip(mSourceName);
    // The field must not go while it tells of its end, which comes again when it goes.
    mNameEdit->NotifyWhenEditEnds([this](TextEditSessionEnd end, UI_TextEdit* field) {
        // StopEditingInputFileName clears mNameEdit before it removes the field, so the notice
        // that the removal causes ends here.
        if (field != mNameEdit.get()) return;
        qelcore::threads::AsyncCallFromMainThread(
            [row = Ptr<BatchUIItemFolderGroup>(this), end] { row->StopEditingInputFileName(end != kEscape); });
    });
    mOneLineView->ChildPushBack(mNameEdit);
    mInputFileName->UI_Show(false);
    // Needs mNameEdit to be set already, as the field gets its place and its larger least width
    // from that.
    SetInputColControlsRect();
    mNameEdit->UI_GainKeyboardFocus();
    mNameEdit->SelectAll();
}

void BatchUIItemFolderGroup::StopEditingInputFileName(bool keep) {
    // Taken out first, so a second call finds nothing and returns.
    Ptr<UI_TextEdit> const field = std::exchange(mNameEdit, nullptr);
    if (!field) return;
    UTF16String const name = field->GetValue();
    // Has to be read before the field is removed. The tree takes the focus back just when the
    // field had it, so a control the user has moved to keeps it.
    bool const hadFocus = field->UI_HasKeyboardFocus();
    field->UI_RemoveFromParent();
    mInputFileName->UI_Show();
    if (hadFocus) mBatchUI->UI_GainKeyboardFocus();
    UpdateSummaryText();

    IngestGlue::StitchClip clip = mBatchGroup->GetStitchClip();
    // Escape, an empty name and an unchanged one post no command. The line shows the old name
    // again by then.
    if (!keep || name.empty() || name == clip.GetDisplayName()) return;
    clip.SetDisplayName(name);
    if (auto* const usage = qelcore::config::UsageLogger::Get())
        usage->LogEvent("StitchClip", "RenameStitchClip", "BatchUIItemFolderGroup");
    UIUtils::ExecuteAndPostCmd(new StitchClipChangeCmd(mBatchGroup->GetGuid(), clip), ZDeed_RenameStitchClip);
}

}  // namespace RWT::Frontend
