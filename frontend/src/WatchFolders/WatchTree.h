#pragma once

#include <vector>

#include "frontend/src/Commands/WatchFolderCommand.h"
#include "frontend/src/Core/TreeColumns.h"
#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/Station.h"
#include "platform/encoding/RWTWatchFolder/WatchFolderManager.h"
#include "platform/toolkit/qelui/controls/MultiColumnTree.h"
#include "platform/workspace/ulk/Undo.h"

namespace RWT::Frontend {

// What the tree says on its own station.
struct AddWatchFolder {};  // a double click on its empty part
struct OnWatchFolderSelectionChange {};

// The watch folders as the user sees them: a row for each folder, below it its outputs. The rows follow the engine;
// each change is a command.
class WatchUI : public qelui::controls::UI_MultiColumnTree, public ZKL::Listener {
public:
    using Row = qelui::controls::Row;
    using Rows = qelui::controls::Rows;

    explicit WatchUI(float rowHeight);
    ~WatchUI() override;

    // WatchTree.cpp: columns, saved state, events, drawing
    void DoSaveStateData(PropList& state) { mColumns.Save(state); }
    void DoLoadStateData(PropList& state);
    // Where the columns stand now.
    unsigned GetIndentColIndex() const { return mColumns.GetIndex(kIndent); }
    unsigned GetFormatColIndex() const { return mColumns.GetIndex(kFormat); }
    unsigned GetInputColIndex() const { return mColumns.GetIndex(kPreset); }
    unsigned GetOutputColIndex() const { return mColumns.GetIndex(kOutputFolder); }
    // 1 to 4: indent, format, preset, output folder. Others: 0.
    unsigned GetColumnID(unsigned number) const { return mColumns.GetID(number - 1); }
    // Folders show one line across all columns: it is laid out anew.
    void OneColumnRowUpdateHelper();
    void DoThemeChanged();
    void AddListener(ZKL::Listener* listener) { ZKL::StationUtils::AddListener(mStationID, listener); }
    void RemoveListener(ZKL::Listener* listener) { ZKL::StationUtils::RemoveListener(mStationID, listener); }
    void SetUndoManager(Ptr<ulk::undo::MultiUndoer> undoManager) { mUndoManager = std::move(undoManager); }
    Ptr<ulk::undo::MultiUndoer> GetUndoManager() const { return mUndoManager; }
    static UTF16String GetDragAndDropType() { return u"RWT_WatchFolderDrag"; }
    // The settings of the first selected row, when it is that of an output.
    void EditEncodeSettings();
    // In the desktop's file manager.
    static void RevealWatchFolderSource(Ref<RWTWatchFolder::IWatchFolder> folder, bool inMediaBrowser);
    void LayoutRows() override;
    void UI_Draw(qelui::sketchling::Sketchling* context) const override;
    void UI_SizeChanged(RectF const& area) override;

    // WatchTreeRows.cpp: rows follow the engine
    void ListenToMessage(ZKL::Message const& message) override;
    void OnInsertWatchFolderToUI(unsigned index);
    void OnRemoveWatchFolderFromUI(unsigned index);
    unsigned CountWatchFolders() const;

    // The selection. All of them append; outputs come in the order of their rows.
    void SelectionChangeHelper();
    void GetSelectedWatchFolders(std::vector<Guid>& folders) const;  // in the order of their ids
    void GetOnlySelectedWatchFolderOutputs(std::vector<WatchFolderOutputID>& outputs) const;
    // Here a selected folder stands for all its outputs.
    void GetSelectedWatchFolderOutputs(std::vector<WatchFolderOutputID>& outputs) const;
    void GetAllOutputs(Row const& folder, std::vector<WatchFolderOutputID>& outputs) const;
    void SelectTreeRows(unsigned first, unsigned count, bool deselectAll);
    bool IsPresetInUse(Guid preset) const;

    // WatchTreeDrop.cpp: folders from the desktop and presets from their browser
    void OnSelectedRowsBeingDragged();
    bool OnSelectedRowsBeingDropped(DropAction action, DropSupportData& data);

private:
    enum Column { kIndent, kFormat, kPreset, kOutputFolder, kNumColumns };
    // What presets under the pointer would do.
    struct PresetDrop {
        std::vector<Guid> presets;  // none: nothing
        Row target;                 // a folder's row; with `replaces` that of an output
        bool replaces = false;
    };

    void InvokeContextMenu(Row const& row, PointF point);
    void OnDoubleClickFunction(Row const& row);

    bool OnDragOver(DropSupportData& data);
    bool OnDragDrop(DropSupportData& data);
    PresetDrop GetPresetDrop(DropSupportData const& data);
    bool DropPresets(PresetDrop const& drop);

    ImmutableString mStationID;
    TreeColumns mColumns;
    Ptr<ulk::undo::MultiUndoer> mUndoManager;
    Ref<RWTWatchFolder::IWatchFolderManager> mManager;
};

}  // namespace RWT::Frontend
