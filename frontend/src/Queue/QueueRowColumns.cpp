/*
 * Builds the preset, format and output links of a row, puts them and the status view into the
 * tree's cells, and fills them with text. Picking from a link's popup and clicking its text lead
 * to different methods. The name getters serve both kinds of row: an open source gives no text, a
 * closed one the summary of its group, and an output asks its batch item. The output popup is also
 * state, since its value decides which path GetOutputFileName returns. The setters return quietly
 * while their link has not been created.
 */
#include <algorithm>

#include "frontend/src/Queue/QueueRow.h"
#include "frontend/src/Queue/QueueTree.h"
#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/EncoderHost/IngestUIUtils.h"

// The cells of an output.
namespace RWT::Frontend {
using namespace qelui::controls;
using qelcore::ZString;

namespace {
constexpr float kTriangle = 10;  // what that of a row with steps needs in the format's cell

// What the list of the output column can show for an output that is copied and encoded.
enum IngestDestination { kCopyDestination = 0, kTranscodeDestination = 1 };
}  // namespace

std::vector<ML::IExporterModuleRef> BatchUIItemFolderGroup::GetFormatList() {
    return EncoderHost::GetVisibleExporters();
}

void BatchUIItemFolderGroup::CreateSettingsColView() {
    mPresetView = new PopupLink(kCutEnd);
    mPresetView->NotifyWhenPicked(qelui::ui::BindMessageFunction(&BatchUIItemFolderGroup::PresetButtonClicked, this));
    mPresetView->NotifyWhenClicked(
        qelui::ui::BindMessageFunction(&BatchUIItemFolderGroup::LaunchEncodeSettingsDlg, this));
}

// The ingest name is added first, then an empty item, then the exporters in the order of
// GetFormatList. GetFormatIndex finds an entry by its exact text, so these strings have to stay
// the same ones that GetFormatName returns.
void BatchUIItemFolderGroup::CreateFormatColView() {
    mFormatView = new PopupLink(kCutEnd);
    UI_Popup& formats = mFormatView->GetPopup();
    formats.AddItem(ZString(foundation::IngestUIUtils::kZIngest_FormatName));
    formats.AddItem({});
    for (ML::IExporterModuleRef const& format : GetFormatList()) formats.AddItem(format->GetDisplayName());
    mFormatView->NotifyWhenPicked(qelui::ui::BindMessageFunction(&BatchUIItemFolderGroup::FormatButtonClicked, this));
    mFormatView->NotifyWhenClicked(
        qelui::ui::BindMessageFunction(&BatchUIItemFolderGroup::LaunchEncodeSettingsDlg, this));
}

void BatchUIItemFolderGroup::CreateOutputColView() {
    mOutputView = new PopupLink(kCutPath);
    // The items have to be added in the order of IngestDestination, because the popup's value is
    // compared with those constants: first copy (0), then transcode (1).
    UI_Popup& destinations = mOutputView->GetPopup();
    destinations.AddItem(ZString("$$$/RWT/Frontend/IngestCopyDestination=Ingest destination"));
    destinations.AddItem(ZString("$$$/RWT/Frontend/IngestTranscodeDestination=Transcode destination"));
    mOutputView->NotifyWhenPicked(
        qelui::ui::BindMessageFunction(&BatchUIItemFolderGroup::OnIngestDestinationChange, this));
    mOutputView->NotifyWhenClicked(
        qelui::ui::BindMessageFunction(&BatchUIItemFolderGroup::OnOutputFileLinkStatusChange, this));
}

void BatchUIItemFolderGroup::PutViewsIntoCells() {
    PutIntoCell(mBatchUI->GetInputColIndex(), mPresetView);
    PutIntoCell(mBatchUI->GetFormatColIndex(), mFormatView);
    // Moves the link right and takes the same amount off its width, so its right edge stays where
    // it was: a cell 100 wide gives a link from 10 to 100. A cell narrower than 10 gives width 0,
    // not a negative one.
    if (CountChildRows() > 0) {
        RectF const cell = mFormatView->UI_GetLocalRectF(true);
        mFormatView->UI_SetLocalRectF({kTriangle, 0, std::max(cell.width - kTriangle, 0.f), cell.height});
    }
    PutIntoCell(mBatchUI->GetOutputColIndex(), mOutputView);
    PutIntoCell(mBatchUI->GetStatusColIndex(), mStatusColView);
    ShowControlsEnabled();
    ShowProgress();
}

UTF16String BatchUIItemFolderGroup::GetFormatName() const {
    if (IsSource()) return IsOpen() ? UTF16String() : mBatchGroup->GetFormatSummary();
    // Asked before the exporter, so an output with ingest controls shows the fixed ingest name
    // whatever exporter its item has.
    if (ShowIngestControls()) return ZString(foundation::IngestUIUtils::kZIngest_FormatName);
    return mBatchItem->GetExporter()->GetDisplayName();
}

int BatchUIItemFolderGroup::GetFormatIndex(UTF16String const& name) const {
    return mFormatView->GetPopup().FindStringExact(name);
}

// One name sets both the popup's choice and the link's text, so the two cannot drift apart.
// SetText takes it a second time as the tool tip.
void BatchUIItemFolderGroup::SetFormat(UTF16String const& name) {
    if (!mFormatView) return;
    mFormatView->GetPopup().SetValue(GetFormatIndex(name));
    mFormatView->SetText(name, name);
}

void BatchUIItemFolderGroup::OnFormatChange(UTF16String const& name) {
    SetFormat(name);
    // A closed source carries the formats of its outputs in its own line, which has to be composed
    // again. An open one shows just its name and needs nothing.
    if (auto* const source = dynamic_cast<BatchUIItemFolderGroup*>(GetParentRow().get()); source && !source->IsOpen())
        source->UpdateSummaryText();
}

UTF16String BatchUIItemFolderGroup::GetOutputFileName() const {
    if (IsSource()) return IsOpen() ? UTF16String() : mBatchGroup->GetOutputSummary();
    // While there is no output link, an output with ingest controls counts as a copy. A copy with
    // several destination files shows the first; with none it falls back to the output path.
    bool const ofCopy =
        ShowIngestControls() && (!mOutputView || mOutputView->GetPopup().GetValue() == kCopyDestination);
    std::vector<UTF16String> const copies = ofCopy ? mBatchItem->GetDestinationFileList() : std::vector<UTF16String>();
    return copies.empty() ? mBatchItem->GetOutputPath() : copies.front();
}

UTF16String BatchUIItemFolderGroup::GetAccessibleName() const {
    return IsSource() ? mSourceName : ZKL::PathUtils::GetFullFilePart(GetOutputFileName());
}

void BatchUIItemFolderGroup::SetOutput(UTF16String const& path) {
    if (mOutputView) mOutputView->SetText(path, path);
}

// The preset's own choice, until the user picks the other one.
void BatchUIItemFolderGroup::UpdateIngestDestinationSelection() {
    if (!mOutputView) return;
    EncoderHost::IPresetRef const preset = GetPreset();
    mOutputView->ShowArrow(preset->IsIngestPreset());
    mOutputView->GetPopup().UI_SetDisabled(!ShowIngestAndEncodeDest());
    // GetOutputFileName reads this value, so setting it can change the path that is shown.
    // OnPresetChange therefore has to call this before UpdatePresetList renews the texts.
    mOutputView->GetPopup().SetValue(mBatchItem->CopiesSource() ? kCopyDestination : kTranscodeDestination);
}

}  // namespace RWT::Frontend
