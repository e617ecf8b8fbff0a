/*
 * Shows a source as one line and keeps it right while its files, its stitched clip or its open
 * state change. Questions to the drive go through AskSource, which answers at once or calls a
 * method of the row later. The answers are kept in mMediaTypes and mThumbnail, which are empty
 * until first needed and are reset to be asked again. UpdateSummaryText sets the text first and
 * then the layout, as the layout measures the text, the status view, the picture and a name field
 * that may be open.
 */
#include <algorithm>
#include <cmath>
#include <memory>

#include "frontend/src/Core/Frontend.h"
#include "frontend/src/Core/FrontendMessages.h"
#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/Import/InterpretFootageDialog.h"
#include "frontend/src/Queue/QueueRow.h"
#include "frontend/src/Queue/QueueTree.h"
#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/AskDisk.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/toolkit/qelui/ui/Theme.h"

// A source: one line across all columns with icon, name and, while it is closed, the sum of its outputs.
namespace RWT::Frontend {
using namespace qelui::controls;
using namespace RWTBatch;
using qelcore::ZString;

namespace {
// A clip of 250 files can still show its sources; from 251 on the button is disabled and
// CountShownStitchSources gives 0.
constexpr std::size_t kMostSourcesShown = 250;

// Null means that the source has no application's icon, and GetIconImage then goes on to the
// thumbnail or the media icon.
char const* GetIconOf(BatchItemGrClientAppType client) {
    switch (client) {
        case kClient_Editing: return "AppIcon_Fk_16";
        case kClient_Compositing: return "AppIcon_Mg_16";
        case kClient_WatchFolder: return "WatchFolder_Sm";
        case kClient_ImageEditing: return "AppIcon_Bw_16";
        case kClient_Photo: return "AppIcon_Gf_16";
        case kClient_LoggingIngest: return "AppIcon_Ov_16";
        case kClient_Audio: return "AppIcon_Hw_16";
        case kClient_Animation: return "AppIcon_Mw_16";
        case kClient_None: break;
    }
    return nullptr;
}

}  // namespace

// ---- what it is

// An item of a project is called after itself, a file after its file.
void BatchUIItemFolderGroup::ReadSourceName() {
    mSourcePath = mSourceName = mBatchGroup->GetSourcePath();
    // A stitched clip keeps what the group gives as its path for both name and path, without
    // cutting off a folder.
    if (IsStitchClip()) return;
    GroupSourceKind const kind = mBatchGroup->GetSourceKind();
    if (kind != kSource_LiveLink && kind != kSource_Project) {
        mSourceName = ZKL::PathUtils::GetFullFilePart(mSourcePath);
        return;
    }
    mSourceName = mBatchGroup->GetMediaCreator()->GetName();
    if (mSourceName.empty()) return;
    // With an item called Intro, a project's path becomes just Intro, while a live link's becomes
    // the file's path, the separator and Intro. An empty name has left before this, so no path
    // ends in a bare separator.
    mSourcePath = kind == kSource_Project ? mSourceName : mSourcePath + ZKL::PathUtils::kPathSeparator + mSourceName;
}

// Empty: its drive does not answer. Later hears it when it does.
template <class Answer>
std::optional<Answer> BatchUIItemFolderGroup::AskSource(Answer (IBatchItemGroup::*question)() const,
                                                        void (BatchUIItemFolderGroup::*later)(Answer const&)) const {
    // Shared by both callbacks, because a slow drive may write the answer long after this call has
    // returned.
    auto const answer = std::make_shared<Answer>();
    bool const isAnswered = qelcore::threads::AskDisk(
        mBatchGroup->GetSourceFolder(), [source = mBatchGroup, question, answer] { *answer = (*source.*question)(); },
        [row = mReachable.GetLink(), later, answer] {
            // The row is reached through its link and not through a plain pointer, since it may be
            // gone by the time the drive answers.
            row.TellNow([&](BatchUIItemFolderGroup& itself) { (itself.*later)(*answer); });
        });
    // The answer is read here just when it has arrived in time; otherwise the question may still
    // be writing it.
    return isAnswered ? std::optional(*answer) : std::nullopt;
}

// Until the disk tells, it counts as a film.
MediaTypes BatchUIItemFolderGroup::GetMediaTypes() const {
    // The assumed value is stored as well, so a silent drive is not asked anew at each call.
    // SetMediaTypes replaces it when the real answer comes.
    if (!mMediaTypes)
        mMediaTypes = AskSource(&IBatchItemGroup::GetMediaTypes, &BatchUIItemFolderGroup::SetMediaTypes)
                          .value_or(MediaTypes{true, true});
    return *mMediaTypes;
}

// Stitched clips and sources from another application are never unknown, and the drive is not
// asked about them. While a drive is silent the assumed types hold, so its source is not unknown
// either.
bool BatchUIItemFolderGroup::GetIsUnknownSource() const {
    if (IsStitchClip() || mBatchGroup->GetClientAppType() != kClient_None) return false;
    MediaTypes const types = GetMediaTypes();
    return !types.video && !types.audio;
}

// ---- the line

void BatchUIItemFolderGroup::CreateInputColView() {
    mSourceIcon = new UI_StaticImage;
    // The view asks GetIconImage for its picture, so ShowIcon has only to invalidate it after a
    // change.
    mSourceIcon->SetImageSupplyFunction(qelui::ui::BindMessageFunction(&BatchUIItemFolderGroup::GetIconImage, this));

    mInputFileName = new UI_StaticText;
    mInputFileName->SetFontStyleName("Bold");
    mInputFileName->SetTextTruncation(kCutMiddle);
    SetSourceToolTip();

    // Other sources have no toggle, which is why its users test the pointer first.
    if (!IsStitchClip()) return;
    mStitchToggleButton = new UI_HotTextButton;
    mStitchToggleButton->NotifyWhenChanged(
        qelui::ui::BindMessageFunction(&BatchUIItemFolderGroup::OnStitchToggleButtonChanged, this));
    mStitchToggleButton->ReplaceColor(qelui::ui::kDisabledLinkColor, UIUtils::GetBatchDisabledColorID());
    UpdateStitchToggleButtonText();
}

void BatchUIItemFolderGroup::CreateGroupOneLine() {
    CreateInputColView();
    CreateStatusColView();
    mOneLineView = new UI_SubView;
    mOneLineView->ChildPushBack(mSourceIcon);
    mOneLineView->ChildPushBack(mInputFileName);
    if (mStitchToggleButton) mOneLineView->ChildPushBack(mStitchToggleButton);
    mOneLineView->ChildPushBack(mStatusColView);
    // Comes last, as it sets the text and lays out all of the views made above.
    UpdateSummaryText();
}

void BatchUIItemFolderGroup::RemoveViews() {
    if (mOneLineView) mOneLineView->UI_RemoveFromParent();
}

void BatchUIItemFolderGroup::UpdateOneRowForBatchGroup() {
    if (!mOneLineView || !GetCellView(0)) return;
    CalcAndSetOneColumnRowRect();
    RectF const line = mOneLineView->UI_GetLocalRectF();
    float const column = mBatchUI->GetColumnWidth(mBatchUI->GetStatusColIndex());
    // The status is as wide as its column, but at most half the line and at least 70. A line of
    // 400 with a column of 250 gives 200; a column of 60 gives 70.
    float const status = std::max(std::min(column, std::floor(line.width / 2 + 0.5f)), 70.f);
    mStatusColView->UI_SetLocalRectF({line.width - status, 0, status, line.height});
    // After the status has its place, because the name of a closed source ends where the status
    // begins.
    SetInputColControlsRect();
}

// From the triangle to the tree's right edge, whatever the columns' widths.
void BatchUIItemFolderGroup::CalcAndSetOneColumnRowRect() {
    float const left = mBatchUI->GetDefaultHierarchyIndent() + 3;
    // With an indent of 16 the line starts at 19, and in an area 800 wide it gets 776, which ends
    // 5 before the edge. It never gets narrower than 190, even if the tree does.
    float const width = std::max(mBatchUI->GetRowsArea().width - 5 - left, 190.f);
    mOneLineView->UI_SetLocalRectF({left, 0, width, GetCellView(0)->UI_GetLocalRectF().height});
}

void BatchUIItemFolderGroup::SetInputColControlsRect() {
    float const height = mOneLineView->UI_GetLocalRectF().height;
    bool const preview = GetThumbnail() != nullptr;
    float const size = preview ? std::min(24.f, height) : 16;
    mSourceIcon->UI_SetLocalRectF({preview ? 2.f : 4.f, std::floor((height - size) / 2 + 0.5f), size, size});
    SetSrcNameRect(preview ? 34 : 24);
}

// The name takes what the status, or the link behind it, leaves free.
void BatchUIItemFolderGroup::SetSrcNameRect(float left) {
    RectF const line = mOneLineView->UI_GetLocalRectF();
    // An open source gives its name the room of the status too.
    float const status = IsOpen() ? 0 : mStatusColView->UI_GetLocalRectF().width;
    float width = std::max(line.width - left - status - 4, 0.f);
    if (mStitchToggleButton) {
        float const toggle = mStitchToggleButton->UI_GetRecommendedSize().width;
        float const gap = mNameEdit ? 6 : 0;  // a field has a border
        // Say 572 is free from left 24 and the toggle needs 100. A text 200 wide gets 215, and the
        // toggle starts at 239. While editing, the field gets at least 250, and with the gap of 6
        // the toggle starts at 280. If little is free, the name still keeps up to 60 and the
        // toggle moves out to the right.
        float const room = std::max(width - toggle - gap, std::min(width, 60.f));
        float const least = mNameEdit ? 250 : 60;  // a new name may be longer
        width = std::min(std::max(mInputFileName->GetTextWidth() + 15, least), room);
        mStitchToggleButton->UI_SetLocalRectF({left + width + gap, 0, toggle, line.height});
    }
    mInputFileName->UI_SetLocalRectF({left, 0, width, line.height});
    if (mNameEdit) mNameEdit->UI_SetLocalRectF({left, 0, width, line.height});
}

void BatchUIItemFolderGroup::UpdateSummaryText() {
    if (!mOneLineView) return;
    UTF16String text = mSourceName;
    // A closed source adds its outputs: the name, 15 spaces, the output summary, a colon and the
    // format summary.
    if (!IsOpen()) text += UTF16String(15, u' ') + GetOutputFileName() + u": " + GetFormatName() + u' ';
    mInputFileName->SetValue(text);
    if (mStitchToggleButton) mStitchToggleButton->UI_Show(IsOpen());
    // Has to follow SetValue, because with a toggle the name's width is measured from the new
    // text.
    SetInputColControlsRect();
    SetBatchGroupStatus(mBatchGroup->GetStatus());
}

void BatchUIItemFolderGroup::SetSourceToolTip() {
    if (!mInputFileName) return;
    // A tool tip appears at once, if need be without the lines on video and audio; a late answer
    // calls ShowSourceToolTip again with them.
    ShowSourceToolTip(AskSource(&IBatchItemGroup::GetMediaDescriptions, &BatchUIItemFolderGroup::ShowSourceToolTip)
                          .value_or(MediaDescriptions()));
}

void BatchUIItemFolderGroup::ShowSourceToolTip(MediaDescriptions const& media) {
    auto const& [video, audio] = media;
    UTF16String text = mSourcePath;
    if (!video.empty()) text += u'\n' + ZString(kSummary_Video) + video;
    if (!audio.empty()) text += u'\n' + ZString(kSummary_Audio) + audio;
    if (auto const footage = mBatchGroup->GetFootageOverrideSettings())
        if (UTF16String const corrected = SummarizeInterpretation(*footage); !corrected.empty())
            text += u'\n' + ZString("$$$/RWT/Frontend/Summary_Interpreted=Interpreted as: ") + corrected;
    mInputFileName->UI_SetToolTip(text, kWideToolTip);
}

// ---- the icon

void BatchUIItemFolderGroup::GetIconImage(UI_PictureSupplyMessage* message) {
    // The application's icon goes before the thumbnail, and the thumbnail before the icon of a
    // stitched clip or of the media types.
    char const* icon = GetIconOf(mBatchGroup->GetClientAppType());
    if (!icon) {
        if (auto const thumbnail = GetThumbnail()) return message->SetImage(thumbnail);
        icon = IsStitchClip() ? "StitchedClip_Sm" : GetMediaIcon(GetMediaTypes());
    }
    message->SetImage(UIUtils::GetThemeImageFromName(icon));
}

// What cannot be read now shows its icon instead, whatever picture was made of it once.
Ptr<qelui::sketchling::ImageInterface> BatchUIItemFolderGroup::GetThumbnail() {
    if (GetIsUnknownSource()) return nullptr;
    // An empty mThumbnail means not asked yet, a null picture inside it means that there is none.
    // So a source without a picture is not read again at each drawing, and a late path still
    // replaces the null through ShowThumbnail.
    if (!mThumbnail)
        ReadThumbnail(AskSource(&IBatchItemGroup::GetThumbnailPath, &BatchUIItemFolderGroup::ShowThumbnail)
                          .value_or(UTF16String()));
    return *mThumbnail;
}

void BatchUIItemFolderGroup::ReadThumbnail(UTF16String const& path) {
    mThumbnail = path.empty() ? nullptr : qelui::sketchling::GetOSSupplier()->MakeImageFromFile(path);
}

void BatchUIItemFolderGroup::ShowThumbnail(UTF16String const& path) {
    ReadThumbnail(path);
    ShowIcon();
}

void BatchUIItemFolderGroup::OnUpdateIcon() {
    // Dropping the kept picture makes the next GetThumbnail ask for its path again.
    mThumbnail.reset();
    ShowIcon();
}

void BatchUIItemFolderGroup::ShowIcon() {
    if (!mOneLineView) return;
    // Preview and icon differ in size and in where the name starts, so the line is laid out again
    // before the picture is redrawn.
    SetInputColControlsRect();
    mSourceIcon->UI_Invalidate();
}

// ---- changes

// The file may have gone or come back while the user was in another program.
void BatchUIItemFolderGroup::OnApplicationResumed() {
    // If the types were never asked for, there is nothing to renew; the first use will read them.
    if (!mMediaTypes || mBatchGroup->GetSourceKind() != kSource_File || IsStitchClip()) return;
    // A silent drive changes nothing here: the known types stay until SetMediaTypes is called with
    // the answer.
    if (auto const now = AskSource(&IBatchItemGroup::GetMediaTypes, &BatchUIItemFolderGroup::SetMediaTypes))
        SetMediaTypes(*now);
}

void BatchUIItemFolderGroup::SetMediaTypes(MediaTypes const& now) {
    if (mMediaTypes && now.video == mMediaTypes->video && now.audio == mMediaTypes->audio) return;
    // Set before OnUpdateIcon, as GetThumbnail checks these types to see whether the source can be
    // read.
    mMediaTypes = now;
    OnUpdateIcon();
    // The outputs get the answer of their source directly and need not ask the drive themselves.
    // The broadcast below follows once all rows agree.
    for (Row const& child : GetChildRows())
        if (auto* const output = dynamic_cast<BatchUIItemFolderGroup*>(child.get())) output->mMediaTypes = now;
    if (Ref<IRWTFrontend> const frontend = GetFrontendMain())
        ZKL::StationUtils::BroadcastMessage(frontend->GetStationID(), UpdateEnabledState{});
}

void BatchUIItemFolderGroup::OnBatchItemStitchClipChange() {
    // The order matters: the tool tip and the line use the name and path read here, and the line's
    // layout measures the toggle with its new text. The types are reset before the icon asks for
    // them.
    ReadSourceName();
    mMediaTypes.reset();
    UpdateStitchToggleButtonText();
    SetSourceToolTip();
    UpdateSummaryText();
    OnUpdateIcon();
}

void BatchUIItemFolderGroup::UpdateStitchToggleButtonText() {
    if (!mStitchToggleButton) return;
    std::size_t const count = mBatchGroup->GetStitchClip().GetNumFiles();
    bool const shown = mBatchGroup->GetShowStitchSources();
    char const* text = shown ? "$$$/RWT/Frontend/Stitch_HideStitchSources=Hide @0 sources"
                             : "$$$/RWT/Frontend/Stitch_ShowStitchSources=Show @0 sources";
    if (count == 1)
        text = shown ? "$$$/RWT/Frontend/Stitch_HideStitchSource=Hide source"
                     : "$$$/RWT/Frontend/Stitch_ShowStitchSource=Show source";
    if (count > kMostSourcesShown)
        text = "$$$/RWT/Frontend/Stitch_TooManyStitchSourcesToDisplay=Too many source files to display";
    // The count stands in for @0: 3 files give "Show 3 sources" while they are hidden. The texts
    // for one file and for too many have no place for it.
    mStitchToggleButton->SetText(ZString(text, {qelcore::utility::NumberToString(count)}));
    mStitchToggleButton->UI_SetDisabled(count > kMostSourcesShown);
}

// The engine tells of the change, and the rows follow.
void BatchUIItemFolderGroup::OnStitchToggleButtonChanged(UI_ButtonChangedMessage*) {
    mBatchGroup->SetShowStitchSources(!mBatchGroup->GetShowStitchSources());
}

std::size_t BatchUIItemFolderGroup::CountShownStitchSources() const {
    if (!IsStitchClip() || !mBatchGroup->GetShowStitchSources()) return 0;
    std::size_t const count = mBatchGroup->GetStitchClip().GetNumFiles();
    // Uses the same limit as the toggle, so a clip that grows past it while its sources are shown
    // has no rows for them.
    return count > kMostSourcesShown ? 0 : count;
}

}  // namespace RWT::Frontend
