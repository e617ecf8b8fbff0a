/*
 * Writes the texts and the progress bar above the output views. Both the times handler and
 * SetProgress call InstallNewGroup first, so the views below belong to the same group as the
 * texts. InstallNewGroup writes the source's name itself when the group changes, which is why the
 * handlers set their own text after it. ClearValues brings the whole area back to its empty state.
 */
#include <algorithm>

#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/Panels/EncodingPanelController.h"
#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/RWTBatch/Batch.h"

// The source at the top of the panel: name, progress and times.
namespace RWT::Frontend {
using namespace RWTBatch;
using qelcore::ZString;

namespace {
// A project's file can hold many sequences, so the name of the one that encodes comes first.
UTF16String GetNameOf(IBatchItemGroup const& group) {
    // The user may have put a slash into the name of a stitched clip.
    if (group.IsStitchClip()) return group.GetSourcePath();
    UTF16String const file = ZKL::PathUtils::GetFullFilePart(group.GetSourcePath());
    GroupSourceKind const kind = group.GetSourceKind();
    bool const isProject = kind == kSource_LiveLink || kind == kSource_Project;
    // Other kinds of source get an empty name here and so show the file alone.
    UTF16String const sequence = isProject ? group.GetMediaCreator()->GetName() : UTF16String();
    // A sequence "Intro" in a file "film" reads "Intro (film)".
    return sequence.empty() ? file : sequence + u" (" + file + u") ";
}

UTF16String GetCountText(std::vector<IBatchItemRef> const& items) {
    // The first item speaks for the whole list. An empty list counts as encoding and gets the
    // plural text with 0.
    bool const isCopying = !items.empty() && items.front()->IsIngestJob();
    if (items.size() == 1)
        return ZString(isCopying ? "$$$/RWT/Frontend/Ingest/1FileIngest=1 file copying"
                                 : "$$$/RWT/Frontend/Encoding/1output=1 output encoding");
    // The number takes the place of @0, so three outputs read "3 outputs encoding".
    return ZString(isCopying ? "$$$/RWT/Frontend/Ingest/multiingest=@0 files copying"
                             : "$$$/RWT/Frontend/Encoding/multioutput=@0 outputs encoding",
                   {qelcore::utility::NumberToString(items.size())});
}
}  // namespace

UTF16String EncodingPanelController::GetSourceText(IBatchItemGroupRef const& group) {
    // The test for null comes first because GetNameOf takes a reference.
    return group ? ZString("$$$/RWT/Frontend/Encoding/Source=Source: ") + GetNameOf(*group) : UTF16String();
}

void EncodingPanelController::OnUpdateEncodingTimesForGroup(IBatchItemGroupRef group, float progress, double elapsed,
                                                            double remaining, UTF16String const& text) {
    InstallNewGroup(group);
    if (!group) {
        ClearValues();
    } else {
        mGroupNameText->SetValue(text.empty() ? GetSourceText(group) : text);
        mGroupCountText->SetValue(GetCountText(GetEncoder()->GetItemsEncoding()));
        // A value outside this range leaves the bar where it stands: 0.4 moves it, while 0 or 1.2
        // does not.
        if (progress > 0 && progress <= 1) mBatchProgressBar->SetFraction(progress);
        mElapsedTimeText->SetValue(ZString("$$$/RWT/Frontend/Encoding/Elapsed=Elapsed: ") +
                                   UIUtils::GetTimeDisplayStringHHMMSS(elapsed));
        mRemainingTimeText->SetValue(ZString("$$$/RWT/Frontend/Encoding/Remaining=Remaining: ") +
                                     UIUtils::GetTimeDisplayStringHHMMSS(remaining));
    }
    // Runs after both branches, because each has just changed the count text whose width decides
    // the room for the name.
    FitGroupName();
}

// The count keeps its place at the right, and the name takes the rest.
void EncodingPanelController::FitGroupName() {
    constexpr float kGap = 15;
    float width = mGroupNameText->UI_GetParentNode()->UI_GetLocalRectF().width;
    float const countWidth = mGroupCountText->GetTextWidth();
    // The name never gets less than the gap. In a parent 300 wide with a count of 90 it gets 300 -
    // 105 = 195; in one 80 wide the result would be -25, so it gets 15.
    if (countWidth > 0) width = std::max(width - (countWidth + kGap), kGap);
    RectF area = mGroupNameText->UI_GetLocalRectF(true);
    area.width = width;
    mGroupNameText->UI_SetLocalRectF(area);
}

void EncodingPanelController::OnPreEncodeOperationProgress(IBatchItemRef item, UTF16String const& text, float progress,
                                                           bool known) {
    SetProgress(item, text, progress, known);
    // A finished operation takes its text and progress away again. This must follow SetProgress,
    // which would otherwise write them back.
    if (progress == 1) ClearValues();
}

// Where several outputs encode, each tile shows its own operations.
void EncodingPanelController::OnPostEncodeOperationProgress(IBatchItemRef item, UTF16String const& text, float progress,
                                                            bool known) {
    // A lone output may belong to another group, and SetProgress then moves the panel to it.
    // Otherwise news from another group is dropped, so it cannot switch the views.
    bool const isAlone = GetEncoder()->GetItemsEncoding().size() == 1;
    if (isAlone || item->GetItemGroup() == mCurrentGroup) SetProgress(item, text, progress, known);
}

void EncodingPanelController::SetProgress(IBatchItemRef item, UTF16String const& text, float progress, bool known) {
    // Must come before the text is set, since a change of group writes the source's name into the
    // same control.
    InstallNewGroup(item->GetItemGroup());
    if (known)
        mBatchProgressBar->SetFraction(progress);
    else
        mBatchProgressBar->SetValueUnknown();
    mGroupNameText->SetValue(text);
}

void EncodingPanelController::ClearValues() {
    // The list copies the pointers and not the controls, so the texts on the panel are the ones
    // emptied.
    for (auto const& text : {mGroupNameText, mGroupCountText, mElapsedTimeText, mRemainingTimeText}) text->SetValue({});
    mBatchProgressBar->SetProgress(0, 1);
}

}  // namespace RWT::Frontend
