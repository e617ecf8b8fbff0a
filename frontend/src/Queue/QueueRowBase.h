#pragma once

#include "frontend/src/Commands/Command.h"
#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/Station.h"
#include "platform/encoding/RWTBatch/BatchItem.h"
#include "platform/encoding/RWTBatch/BatchItemGroup.h"
#include "platform/toolkit/ShortNames.h"
#include "platform/toolkit/qelui/controls/Buttons.h"
#include "platform/toolkit/qelui/controls/Display.h"
#include "platform/toolkit/qelui/controls/MultiColumnTreeRow.h"

namespace RWT::Frontend {

class BatchUI;

// Of a source or file, by what it holds.
char const* GetMediaIcon(RWTBatch::MediaTypes types);

// A row of the queue: follows something in the engine and shows its status. The tree owns it and outlives it. Until it
// first comes on the screen a row is data alone, without any control.
class BatchUIItem : public qelui::controls::UI_MultiColumnTreeRow, public ZKL::Listener {
public:
    BatchUIItem(BatchUI* tree, RWTBatch::IBatchItemRef output);
    // Of a source, without an output.
    BatchUIItem(BatchUI* tree, RWTBatch::IBatchItemGroupRef source);

    RWTBatch::IBatchItemGroupRef GetBatchGrpRef() const { return mBatchGroup; }
    RWTBatch::IBatchItemRef GetBatchItemRef() const { return mBatchItem; }
    ItemIDInfo GetItemIDInfo() const;
    // The next three are false and 0 without an output.
    bool IsItemEditable() const;
    int GetPreEncodingState() const;
    virtual bool GetIsUnknownSource() const { return false; }

    // The status that the row shows; a source row has none of its own.
    RWTBatch::BatchItemStatusType GetStatus() const { return mStatus; }
    virtual void SetStatus(RWTBatch::BatchItemStatusType status);
    // The engine reports it; the same status again is no news.
    virtual void OnStatusChange(RWTBatch::BatchItemStatusType status);
    virtual void SetErrorStringInToolTip();

    // Null: as the first.
    void AppendChildBatchRow(Ptr<BatchUIItem> child, qelui::controls::Row after);

    // The row comes on the screen or leaves it.
    virtual void InsertViews() = 0;
    virtual void RemoveViews() {}
    // A line across all columns follows the tree's width.
    virtual void UpdateOneRowForBatchGroup() {}
    // After a change of the theme.
    virtual void DoUpdateFillColor();
    virtual void UpdateSummaryText() {}
    virtual void SerializeDisclosureState() {}
    void ListenToMessage(ZKL::Message const& message) override {}

    // What the status column shows: a sum.
    enum StatusView { kShowText = 1, kShowBar = 2, kShowLink = 4, kShowIcon = 8 };

protected:
    // The view fills the cell.
    void PutIntoCell(unsigned position, Ptr<UI_Node> view);
    // The view lies over all cells of the row.
    void PutAcrossCells(Ptr<UI_Node> view);
    void CreateStatusColView();
    void ShowStatusViews(int views);
    void SetStatusColControlsRect();
    virtual UTF16String GetStatusText() const;
    virtual void GetStatusImage(qelui::controls::UI_PictureSupplyMessage* message);
    // Opens the log that says more.
    virtual void OnStatusButtonClicked(qelui::controls::UI_ControlChangedMessage* message);
    // 0 to 1. Not known, or below 0: the bar shows that something is going on.
    void SetStatusProgressInternal(float progress, bool known);
    void SetStatusToolTip(UTF16String const& text);

    RWTBatch::IBatchItemRef mBatchItem;
    RWTBatch::IBatchItemGroupRef mBatchGroup;
    BatchUI* mBatchUI;
    RWTBatch::BatchItemStatusType mStatus = RWTBatch::kStatus_NoText;

    // Null until the row first comes on the screen.
    Ptr<UI_SubView> mStatusColView;
    Ptr<qelui::controls::UI_ProgressBar> mProgressBar;
    Ptr<qelui::controls::UI_StaticText> mStatusText;
    Ptr<qelui::controls::UI_HotTextButton> mStatusHotText;
    Ptr<qelui::controls::UI_PictureButton> mStatusIcon;

private:
    void ShowStatus();
};

}  // namespace RWT::Frontend
