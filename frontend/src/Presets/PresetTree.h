#pragma once

#include <future>
#include <vector>

#include "frontend/src/Core/TreeColumns.h"
#include "frontend/src/Presets/PresetRow.h"
#include "platform/core/ShortNames.h"
#include "platform/toolkit/qelui/controls/MultiColumnTree.h"

namespace RWT::Frontend {

// Said on the frontend's station.
struct PresetsUISelectionChange {};
struct PresetsUIResetSearch {};  // the tree shows all its rows again

// The preset browser's tree. The rows are the manager's; the view shows them and answers the user.
class PresetsUI : public qelui::controls::UI_MultiColumnTree {
public:
    using Row = qelui::controls::Row;
    using Rows = qelui::controls::Rows;

    explicit PresetsUI(float rowHeight);
    ~PresetsUI() override;

    // ---- PresetTree.cpp: building, columns, order, drawing

    void SetupTreeStructure();
    void TermTreeStructure();
    void DoSaveStateData(PropList& state) { mColumns.Save(state); }
    void DoLoadStateData(PropList& state);
    // Where the columns stand now.
    unsigned GetNameColIndex() const { return mColumns.GetIndex(kPresetColumn_Name); }
    unsigned GetFormatColIndex() const { return mColumns.GetIndex(kPresetColumn_Format); }
    unsigned GetSizeColIndex() const { return mColumns.GetIndex(kPresetColumn_Size); }
    unsigned GetFPSColIndex() const { return mColumns.GetIndex(kPresetColumn_FPS); }
    unsigned GetRateColIndex() const { return mColumns.GetIndex(kPresetColumn_Rate); }
    unsigned GetCommentColIndex() const { return mColumns.GetIndex(kPresetColumn_Comment); }
    // 1 to 6: name, format, frame size, frame rate, target rate, comment. Others: 0.
    unsigned GetColumnID(unsigned number) const { return mColumns.GetID(number - 1); }
    // The columns have changed: rows whose name goes across all of them are laid out anew.
    void OneColumnRowUpdateHelper();
    void DoThemeChanged();
    void LayoutRows() override;
    void UI_Draw(qelui::sketchling::Sketchling* context) const override;
    void UI_SizeChanged(RectF const& area) override;

    // ---- PresetTreeSelection.cpp: selection, order, open and closed groups

    struct SelectionCounts {
        unsigned nonSystem = 0, system = 0;  // groups count in one of the two as well
        unsigned folders = 0, nonFolders = 0;
        unsigned aliases = 0, systemAliases = 0;
    };
    // Without the rows that lie in a selected one.
    PresetRows GetSelectedPresetsUIItems(SelectionCounts* counts = nullptr) const;
    // Null unless exactly one row is selected, and no group, or a group.
    PresetRow GetSingleSelectedPreset() const;
    PresetRow GetSingleSelectedFolder() const;
    // Groups give way to the presets in them.
    static PresetRows GetFolderResolvedList(PresetRows const& rows, bool includeSystemFolders);
    bool GetAbleToRemoveSelection(bool allowPartial) const;
    bool GetAbleToDuplicateSelection(bool allowPartial) const { return GetAbleToRemoveSelection(allowPartial); }
    bool GetAbleToApplySelection() const;
    bool GetIsItemInUserPresetsFolder(PresetRow row) const;
    // The row or one above it.
    static bool GetIsItemInSelectionList(PresetRow row, PresetRows const& rows);
    void SelectTreeRows(unsigned first, unsigned count, bool clearFirst);
    void SelectionChangeHelper();
    bool OnSortRowIsLessChanged(Row const& a, Row const& b) const;
    // The child behind which the row belongs; null: in front of all.
    Row FindPlaceInOrder(PresetsUIItem const& parent, PresetRow const& row) const;
    void DoOpenAllChilds(Row row, bool recursive);
    void DoCloseAllChilds(Row row, bool recursive);

    // ---- PresetTreeSearch.cpp

    // Only the rows in which the text stands in some column, and their groups. It is in lower case.
    void DoLimitBySearchText(UTF16String const& text);
    void DoResetSearch();
    void DoResearch();
    // Groups of the user are there in any case.
    bool HasFoundNothing() const;

    // ---- PresetTreeEvents.cpp: clicks, context menu, a name edited in its row

    // The row whose context menu is open; null at all other times.
    PresetRow GetCurrentContextClickRow() const { return mContextClickRow; }
    void DoStartRenameItem(PresetRow row, bool slow);
    void DoStopRenameItem();
    bool UI_DoTimerNotify(int id) override;

    // ---- PresetTreeDrag.cpp and PresetTreeDrop.cpp

    static UTF16String GetDragAndDropType() { return u"RWT_PresetDrag"; }
    static UTF16String GetInternalDragType() { return u"RWT_PresetInternalDrag"; }  // groups without presets
    // The row there and the presets that it stands for; null when there is none.
    PresetRow GetPresetAtPosition(PointF treePoint, std::vector<Guid>& presets) const;

private:
    void OnSelectedRowsBeingDragged();
    bool OnSelectedRowsBeingDropped(DropAction action, DropSupportData& data);
    int GetEffectOfDraggedRows(PresetRow target) const;
    void OnRowsDragged(DropAction action, DropSupportData& data);
    void DropRows(int effect, PresetRow folder);
    void OnFilesDragged(DropAction action, DropSupportData& data);
    void DropFiles(PresetRow target, std::vector<Guid> const& presets, qelui::datatransfer::OS_ReceiveData const& data);
    void OnQueueRowsDragged(DropAction action, DropSupportData& data);

    void OnRowSingleClickDown(Row const& row);
    void OnRowSingleClickUp(Row const& row, PointF contentPoint);
    void OnRowDoubleClick(Row const& row, unsigned char modKeys);
    void OnInvokeContextMenu(Row const& row, PointF treePoint);
    void OnRowDisclosureChanged(Row const& row, bool open);
    void BeginInPlaceEdit();
    void EndInPlaceEdit();
    PresetColumn GetColumnOfID(unsigned id) const;

    TreeColumns mColumns;
    PresetRow mUserPresetsFolder;
    UTF16String mSearchText;
    bool mSaysThatNothingWasFound = false;

    PresetRow mContextClickRow;
    PresetRow mRenameRow;  // its name is being edited, or will be when the timer comes
    bool mRenamePending = false;
    Ptr<qelui::controls::UI_TextEdit> mNameEdit;
    bool mPressedSelectedRow = false;
    int const mRenameTimerID, mEndEditTimerID;

    PresetRows mDraggedRows;                       // only while this tree's own drag runs
    std::shared_future<bool> mDragCarriesPresets;  // files that are dragged over the tree; looked at once
    SelectionCounts mDragSelectionCounts;
};

}  // namespace RWT::Frontend
