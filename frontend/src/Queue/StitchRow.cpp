/*
 * Shows one file of a stitched clip as a row with an icon and a title. The row stores just its
 * group and an index; path, title and icon are read from the group's clip when they are needed, so
 * a new index followed by ShowFile is enough to show another file. The views are made when
 * InsertViews first runs, and methods that may be called earlier check for them. Status messages
 * from the group switch the row between its editable and its disabled look.
 */
#include "frontend/src/Queue/StitchRow.h"

#include <algorithm>

#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/Queue/QueueTree.h"
#include "platform/encoding/RWTBatch/Messages.h"
#include "platform/toolkit/qelui/ui/Theme.h"

namespace RWT::Frontend {
using namespace qelui::controls;
using boost::logic::indeterminate;

BatchUIStitchItem::BatchUIStitchItem(BatchUI* tree, RWTBatch::IBatchItemGroupRef group, std::size_t index)
    : BatchUIItem(tree, group), mIndex(index) {
    // ListenToMessage can therefore be called before the row has any views.
    ZKL::StationUtils::AddListener(group->GetStationID(), this);
}

void BatchUIStitchItem::ListenToMessage(ZKL::Message const& message) {
    if (message.As<RWTBatch::BatchItemGroupStatusMessage>()) EnableDisableControls();
}

void BatchUIStitchItem::SetStitchClipIndex(std::size_t index) {
    mIndex = index;
    ShowFile();
}

UTF16String BatchUIStitchItem::GetFilePath() const { return mBatchGroup->GetStitchClip().GetFilePath(mIndex); }

// A name is longer than a column, so it has the whole row.
void BatchUIStitchItem::CreateViews() {
    mFileIcon = new UI_StaticImage;
    mFileIcon->SetImageSupplyFunction(qelui::ui::BindMessageFunction(&BatchUIStitchItem::GetStitchIconImage, this));
    mFileTitle = new UI_StaticText;
    mFileTitle->SetTextTruncation(kCutMiddle);
    mFileTitle->ReplaceColor(qelui::ui::kDisabledTextColor, UIUtils::GetBatchDisabledColorID());
    mFileView = new UI_SubView;
    mFileView->ChildPushBack(mFileIcon);
    mFileView->ChildPushBack(mFileTitle);
    mFileView->UI_InstallSizeChangedNotifyFunction([this] {
        RectF const line = mFileView->UI_GetLocalRectF();
        float const icon = std::max(line.height - 4, 0.f);
        mFileIcon->UI_SetLocalRectF({0, 2, icon, icon});
        mFileTitle->UI_SetLocalRectF({icon + 12, 0, std::max(line.width - icon - 12, 0.f), line.height});
    });
    ShowFile();
    EnableDisableControls();
}

void BatchUIStitchItem::InsertViews() {
    DoUpdateFillColor();
    // The views are made once and kept; when the row is inserted again, the same ones are put
    // across the cells.
    if (!mFileView) CreateViews();
    PutAcrossCells(mFileView);
    UpdateOneRowForBatchGroup();
}

void BatchUIStitchItem::UpdateOneRowForBatchGroup() {
    Ptr<UI_SubView> const cell = GetCellView(0);
    if (!mFileView || !cell) return;
    // Two levels of indent and 32 more. With an indent of 16 and a rows area of 600, the view
    // starts at 64 and is 531 wide.
    float const left = mBatchUI->GetDefaultHierarchyIndent() * 2 + 32;
    float const width = std::max(mBatchUI->GetRowsArea().width - 5 - left, 0.f);
    mFileView->UI_SetLocalRectF({left, 0, width, cell->UI_GetLocalRectF().height});
}

void BatchUIStitchItem::ShowFile() {
    if (!mFileView) return;
    mFileTitle->SetValue(GetFileTitle());
    mFileTitle->UI_SetToolTip(GetFilePath());
    // The icon has no fixed image to set: GetStitchIconImage supplies it, and it reads the current
    // index.
    mFileIcon->UI_Invalidate();
}

// While an output encodes, the clip stays as it is.
void BatchUIStitchItem::EnableDisableControls() {
    if (!mFileView) return;
    bool const editable = mBatchGroup->IsStitchClipEditable();
    mFileTitle->SetFontStyleName(editable ? "Bold" : "Regular");
    mFileView->UI_SetDisabled(!editable);
}

void BatchUIStitchItem::GetStitchIconImage(UI_PictureSupplyMessage* message) {
    auto const clip = mBatchGroup->GetStitchClip();
    auto const video = clip.GetHasVideo(mIndex), audio = clip.GetHasAudio(mIndex);
    // Each of the two can be true, false or unknown. The icon for unknown shows only if neither is
    // known; if just one is, the other converts to false and counts as missing.
    bool const unknown = indeterminate(video) && indeterminate(audio);
    char const* const icon = unknown ? "More_Sm" : GetMediaIcon({bool(video), bool(audio)});
    message->SetImage(UIUtils::GetThemeImageFromName(icon));
}

}  // namespace RWT::Frontend
