/*
 * Builds the view of one encoding output from a layout resource and keeps its texts, tool tips and
 * progress bar up to date. Init creates the controls, looks them up by id, hides whichever of the
 * two layouts is not used and fills in the summary. After that messages drive everything: the
 * start of an encode renews the summary, while new times move the tile's bar and refresh the live
 * picture. News of other outputs is dropped by comparing the item with mItem.
 */
#include "frontend/src/Panels/EncodeUIItem.h"

#include "frontend/src/Core/Frontend.h"
#include "frontend/src/Core/FrontendMessages.h"
#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/Panels/ColorView.h"
#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/EncoderHost/IngestUIUtils.h"
#include "platform/encoding/RWTBatch/Messages.h"
#include "platform/toolkit/qelui/ui/NodeBuilder.h"
#include "platform/toolkit/qelui/ui/Theme.h"

namespace RWT::Frontend {
using namespace qelui::controls;
using namespace RWTBatch;
using qelcore::ZString;
using qelui::ui::UI_ColorView;

namespace {
// In the order of SummaryLine.
struct LineDescription {
    char const* control;
    char const* label;
    int truncation = kCutEnd;
};
// The position is the link: entry n describes summary[n] and mSummary[n], so a new line needs its
// place here and in the enum alike.
constexpr LineDescription kLines[] = {
    {"UI_StaticText_FileName_Value", "$$$/RWT/Frontend/Summary_FileName=File Name: ", kCutMiddle},
    {"UI_StaticText_FilePath_Value", "$$$/RWT/Frontend/Summary_FilePath=Path: ", kCutPath},
    {"UI_StaticText_Format_Value", "$$$/RWT/Frontend/Summary_Format=Format: "},
    {"UI_StaticText_Preset_Value", "$$$/RWT/Frontend/Summary_Preset=Preset: "},
    {"UI_StaticText_Video_Value", "$$$/RWT/Frontend/Summary_Video=Video: "},
    {"UI_StaticText_Bitrate_Value", "$$$/RWT/Frontend/Summary_Bitrate=Bitrate: "},
    {"UI_StaticText_Audio_Value", "$$$/RWT/Frontend/Summary_Audio=Audio: "},
};

UTF16String OrNone(UTF16String const& summary) {
    return summary.empty() ? ZString("$$$/RWT/Frontend/SummaryNone=No Summary Available") : summary;
}
}  // namespace

// The times come over the frontend's station, where EncodeUIManager sends them. The encoder's own
// station is added in Init, when the encoder is known.
EncodeUIItem::EncodeUIItem() { ZKL::StationUtils::AddListener(GetFrontendMain()->GetStationID(), this); }

void EncodeUIItem::Init(Ref<IBatchEncoder> encoder, bool mini, IBatchItemRef item) {
    mMini = mini;
    mItem = item;
    ZKL::StationUtils::AddListener(encoder->GetStationID(), this);
    CreateControls();
    // Needs CreateControls to have run, since the controls are looked up in the tree that it adds.
    for (int line = 0; line < kSummaryLines; ++line) {
        mSummary[line] = GetTypedControlForID<UI_StaticText>(kLines[line].control);
        mSummary[line]->SetTextTruncation(kLines[line].truncation);
    }
    // Replaces the window colour that CreateCustomNode gave to each colour view.
    for (char const* const back : {"UI_SubView_Preview_Back", "UI_SubView_MiniPreview_Back"})
        GetTypedControlForID<UI_ColorView>(back)->UI_SetColorID(qelui::ui::kPreviewColor);
    mMiniProgressBar = GetTypedControlForID<UI_ProgressBar>("UI_ProgressBar_Mini");
    mMiniRemainingTimeText = GetTypedControlForID<UI_StaticText>("UI_StaticText_MiniRemainingTime");
    mPreviewTarget = GetTypedControlForID<UI_SubView>(mini ? "UI_SubView_MiniPreview" : "UI_SubView_Preview");
    // The resource holds both layouts, so the one that is not wanted is hidden.
    GetTypedControlForID<UI_SubView>(mini ? "UI_SubView_EncodingItem" : "UI_SubView_MiniEncodingItem")->UI_Show(false);
    mPreviewTarget->UI_SetCustomDrawFunction(
        [this](UI_Node const* node, auto* context) { return OnDrawPreview(node, context); });
    // With an empty item this does nothing, as IsShowing is false, and the lines keep what the
    // layout gave them.
    UpdateInformation(mItem);
}

void EncodeUIItem::CreateControls() {
    std::string text;
    GetFrontendResMgr()->Load("EncodingItemView", "xml", text);
    auto const root =
        qelui::ui::UI_NodeBuilder::Build(text, [this](UTF16String const& kind) { return CreateCustomNode(kind); });
    Ptr<UI_SubView> const layout = dynamic_cast<UI_SubView*>(root.get());
    if (!layout) return;

    RectF const area = UI_GetLocalRectF(), drawn = layout->UI_GetLocalRectF();
    // Takes the width of this view if it has one, else the width drawn in the resource: with a
    // layout drawn 400 wide, a view of 640 gives 640 and a view of 0 gives 400. The height is the
    // drawn one in both cases.
    layout->UI_SetLocalRectF({0, 0, area.width > 0 ? area.width : drawn.width, drawn.height});
    layout->UI_SetLayoutBinding(qelui::ui::kFollowWidth);
    if (!mMini) UI_SetLayoutBinding(qelui::ui::kFollowWidth);
    ChildPushBack(layout);

    Ptr<UI_StaticImage> const statusIcon = new UI_StaticImage;
    statusIcon->SetImageSupplyFunction(qelui::ui::BindMessageFunction(&EncodeUIItem::GetIconImage, this));
    statusIcon->UI_SetLocalRectF({0, 0, 30, 30});
    layout->ChildPushBack(statusIcon);
}

// Makes the node kinds that this layout adds to the toolkit's own; any other kind gets an empty
// pointer.
Ptr<UI_Node> EncodeUIItem::CreateCustomNode(UTF16String const& kind) const {
    if (kind == u"UI_StaticTextBold") return new UI_StaticTextBold;
    if (kind != u"UI_ColorView") return {};
    Ptr<UI_ColorView> const view = new UI_ColorView;
    view->UI_SetColorID(qelui::ui::kWindowColor);
    return view;
}

void EncodeUIItem::UpdateInformation(IBatchItemRef item) {
    if (!IsShowing(item)) return;
    Summary const summary = MakeSummary();
    for (int line = 0; line < kSummaryLines; ++line) mSummary[line]->SetValue(summary[line]);
    // The full view shows these lines as text, so only the tile needs them as a tool tip.
    if (!mMini) return;

    UTF16String toolTip;
    for (int line = 0; line < kSummaryLines; ++line) {
        if (line > 0) toolTip += u'\n';
        // The second line break leaves an empty line between the preset and the video line, which
        // sets the description of the output apart from its encode settings.
        if (line == kVideo) toolTip += u'\n';
        toolTip += ZString(kLines[line].label) + summary[line];
    }
    mPreviewTarget->UI_SetToolTip(toolTip, 400);
    mMiniProgressBar->UI_SetToolTip(toolTip, 400);
}

// Uses mItem without a check, so it may only be called once IsShowing has confirmed an item, as
// UpdateInformation does.
EncodeUIItem::Summary EncodeUIItem::MakeSummary() const {
    using ZKL::PathUtils::GetFullFilePart;
    Summary summary;
    UTF16String const path = mItem->GetOutputPath();
    auto const preset = mItem->GetPreset();
    summary[kPath] = ZKL::PathUtils::GetFullDirectoryPart(path);
    if (mItem->IsIngestJob()) {
        auto const copies = mItem->GetDestinationFileList();
        // An ingest job takes its name from the first of its copies and may have none yet, which
        // leaves the name empty. The path line comes from the output path for both kinds of job.
        summary[kFileName] = copies.empty() ? UTF16String() : GetFullFilePart(copies.front());
        summary[kFormat] = foundation::IngestUIUtils::MakeIngestFormatString(preset);
    } else {
        summary[kFileName] = GetFullFilePart(path);
        summary[kFormat] = mItem->GetExporter()->GetDisplayName();
    }
    summary[kPreset] = preset->GetName(true);
    EncoderHost::EncoderSummary const encode = mItem->GetSummary();
    summary[kVideo] = OrNone(encode.video);
    summary[kBitrate] = OrNone(encode.bitrate);
    summary[kAudio] = OrNone(encode.audio);
    return summary;
}

// Called when the icon is wanted, so it reads the status of that moment. A status other than
// failed or stopped leaves the message without an image.
void EncodeUIItem::GetIconImage(UI_PictureSupplyMessage* message) {
    if (!mItem) return;
    BatchItemStatusType const status = mItem->GetStatus();
    if (status == kStatus_Failed) message->SetImage(UIUtils::GetThemeImageFromName(UIUtils::kEncodeErrorIcon));
    if (status == kStatus_Stopped) message->SetImage(UIUtils::GetThemeImageFromName(UIUtils::kEncodeStoppedIcon));
}

void EncodeUIItem::ListenToMessage(ZKL::Message const& message) {
    if (auto const* times = message.As<UpdateEncodingTimesForItem>())
        OnUpdateEncodingTimesForItem(times->item, times->progress, times->remaining);
    else if (auto const* started = message.As<NewItemEncodeStartedMessage>())
        UpdateInformation(started->item);
    else if (auto const* status = message.As<BatchEncoderStatusMessage>())
        OnBatchEncoderStatusChange(status->status);
    else if (auto const* operation = message.As<OperationProgressMessage>())
        OnPostEncodeOperationProgress(operation->item, operation->text, operation->progress, operation->known);
}

void EncodeUIItem::OnUpdateEncodingTimesForItem(IBatchItemRef item, float progress, double remaining) {
    // Every item view hears the news of every output. UpdatePreview also relies on this test,
    // because it uses mItem unchecked.
    if (!IsShowing(item)) return;
    if (mMini) {
        mMiniProgressBar->SetFraction(progress);
        mMiniRemainingTimeText->SetValue(UIUtils::GetTimeDisplayStringHHMMSS(remaining));
    }
    UpdatePreview();
}

// A single output shows its operations in the panel's head.
void EncodeUIItem::OnPostEncodeOperationProgress(IBatchItemRef item, UTF16String const& text, float progress,
                                                 bool known) {
    if (!mMini || !IsShowing(item)) return;
    // Without a known progress the fraction given is not used: the bar is set to 0 first and then
    // marked as unknown.
    mMiniProgressBar->SetFraction(known ? progress : 0);
    if (!known) mMiniProgressBar->SetValueUnknown();
    mMiniRemainingTimeText->SetTextTruncation(kCutEnd);
    mMiniRemainingTimeText->SetAlignment(1);
    mMiniRemainingTimeText->SetValue(text);
}

}  // namespace RWT::Frontend
