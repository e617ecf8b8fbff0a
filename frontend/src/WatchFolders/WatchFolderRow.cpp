/*
 * Shows a watch folder as one line over all columns, with a child row for each of its outputs. The
 * rows are first built from the folder's list and then kept in step by its messages, by which
 * outputs are added and removed. Those handlers take the number of an output as the number of its
 * child row. The text of the line depends on whether the row is open, so it is renewed after such
 * changes.
 */
#include "frontend/src/WatchFolders/WatchFolderRow.h"

#include <algorithm>

#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/WatchFolders/WatchOutputRow.h"
#include "frontend/src/WatchFolders/WatchTree.h"

namespace RWT::Frontend {
using namespace qelui::controls;

namespace {
constexpr char const* kFolderIconBase = "WatchFolder_Sm";
constexpr RectF kIconPlace{4, 3, 16, 16};
constexpr float kTextLeft = 24;
}  // namespace

WatchUIItem::WatchUIItem(WatchUI* tree, Ref<RWTWatchFolder::IWatchFolder> folder)
    : mWatchFolder(folder),
      mWatchUI(tree),
      mSourceName(new UI_StaticText),
      mIconImage(new UI_StaticImage),
      mGroupOneLine(new UI_SubView) {
    mWatchFolder->AddListener(this);
    mSourceName->SetFontStyleName("Bold");
    mSourceName->SetTextTruncation(kCutPath);
    mSourceName->UI_SetToolTip(mWatchFolder->GetPath(), 1500);
    mIconImage->SetImageSupplyFunction(qelui::ui::BindMessageFunction(&WatchUIItem::GetIconImage, this));
    mIconImage->UI_SetLocalRectF(kIconPlace);
    mGroupOneLine->ChildPushBack(mIconImage);
    mGroupOneLine->ChildPushBack(mSourceName);
    SetCanHaveChildren(true);
    UpdateSummaryText();
    DoUpdateFillColor();
}

void WatchUIItem::DoUpdateFillColor() { SetBackgroundColor(UIUtils::GetGroupRowColor()); }

void WatchUIItem::GetIconImage(UI_PictureSupplyMessage* message) {
    message->SetImage(UIUtils::GetThemeImageFromName(kFolderIconBase));
}

void WatchUIItem::UpdateSummaryText() {
    UTF16String text = mWatchFolder->GetPath();
    // A closed row also stands for its hidden outputs: "/in" is followed by ten spaces, the output
    // summary, a colon and the formats. An open row shows "/in" alone.
    if (!IsOpen())
        text +=
            UTF16String(10, u' ') + mWatchFolder->GetOutputSummary() + u": " + mWatchFolder->GetFormatSummary() + u' ';
    mSourceName->SetValue(text);
}

// ---- the line

void WatchUIItem::InsertViews() {
    // The line goes into the parent of the first cell, not into the cell itself, because it has to
    // reach beyond the first column.
    if (Ptr<UI_SubView> const cell = GetCellView(0))
        static_cast<UI_SubView*>(cell->UI_GetParentNode())->ChildPushBack(mGroupOneLine);
    UpdateOneRowForWatchGroup();
}

// Only taken out of the view tree. The member still holds the line, so InsertViews can put it
// back.
void WatchUIItem::RemoveViews() { mGroupOneLine->UI_RemoveFromParent(); }

// From the triangle to the tree's right edge, whatever the columns' widths.
void WatchUIItem::UpdateOneRowForWatchGroup() {
    Ptr<UI_SubView> const cell = GetCellView(0);
    if (!cell) return;
    // With an indent of 16 and an area 400 wide, left is 19, the line is 376 wide and its text
    // 348. In a very narrow tree both widths stop at 0 and don't become negative.
    float const left = mWatchUI->GetDefaultHierarchyIndent() + 3, height = cell->UI_GetLocalRectF().height;
    float const width = std::max(mWatchUI->GetRowsArea().width - 5 - left, 0.f);
    mGroupOneLine->UI_SetLocalRectF({left, 0, width, height});
    mSourceName->UI_SetLocalRectF({kTextLeft, 0, std::max(width - 4 - kTextLeft, 0.f), height});
}

// ---- the outputs

void WatchUIItem::BuildRowsForOutputs() {
    // Old rows go first, so a second call doesn't show the outputs twice.
    RemoveAllChildRows();
    for (unsigned index = 0; index < mWatchFolder->GetOutputCount(); ++index) AddOutput(index);
    UpdateSummaryText();
}

void WatchUIItem::AddOutput(unsigned index) {
    RWTWatchFolder::WatchFolderOutput output;
    // The row keeps the output's id and not its index, which can change when another output is
    // removed. An output that can't be read gets no row.
    if (mWatchFolder->GetOutput(index, output))
        AppendChildRow(new WatchUIOutputItem(mWatchUI, mWatchFolder, output.id));
}

void WatchUIItem::ListenToMessage(ZKL::Message const& message) {
    if (auto const* const inserted = message.As<RWTWatchFolder::InsertedWatchFolderOutputItem>())
        OnInsertedNewOutput(inserted->output);
    else if (auto const* const removed = message.As<RWTWatchFolder::RemovedWatchFolderOutputItem>())
        OnRemovedOutput(removed->output);
    else if (message.As<RWTWatchFolder::FormatNameMessage>())
        UpdateSummaryText();
}

void WatchUIItem::OnInsertedNewOutput(unsigned index) {
    AddOutput(index);
    // There is no row if the output couldn't be read. Otherwise the folder is opened first, since
    // a row under a closed one can't be seen.
    if (Row const row = GetChildRow(index)) {
        mWatchUI->OpenRow(this);
        mWatchUI->SelectRow(row, false);
        mWatchUI->ScrollRowIntoView(row);
    }
    // Comes after OpenRow, so that IsOpen() already gives the new state and the text is the right
    // one for it.
    UpdateSummaryText();
}

// The neighbour takes the selection over, where the user sees it.
void WatchUIItem::OnRemovedOutput(unsigned index) {
    if (Row const row = GetChildRow(index)) {
        unsigned const left = mWatchFolder->GetOutputCount();
        if (left > 0 && IsOpen()) mWatchUI->SelectRow(GetChildRow(index + 1 < left ? index + 1 : index - 1), false);
        mWatchUI->RemoveRow(row);
    }
    UpdateSummaryText();
}

}  // namespace RWT::Frontend
