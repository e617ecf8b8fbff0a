#include "frontend/src/Preferences/MetadataPreferencePage.h"

#include <algorithm>
#include <iterator>

#include "frontend/src/Core/Frontend.h"
#include "frontend/src/Core/MessageBoxes.h"
#include "frontend/src/Core/UIUtils.h"
#include "platform/core/qelcore/Debug.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/EncoderHost/ExporterParams.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/BatchItem.h"
#include "platform/encoding/foundation/AppUtils.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/media/BE/Backend.h"
#include "platform/services/RWTUI/Dialogs.h"
#include "platform/toolkit/qelui/controls/Display.h"

namespace RWT::Frontend {
using foundation::CPreferences;
using qelcore::ZString;
using namespace EncoderHost;
using namespace qelui::controls;

namespace {
// In the order of the popup.
struct ExportOption {
    std::uint32_t bits;
    char const* usage;
};
constexpr ExportOption kExportOptions[] = {{kMetadata_Embed, "EmbedXMPInOutput"},
                                           {kMetadata_Sidecar, "CreateSidecarFile"},
                                           {kMetadata_Embed | kMetadata_Sidecar, "EmbedXMPAndCreateSidecar"},
                                           {0, "None"}};
constexpr int kExcludeAll = 1;
}  // namespace

UTF16String MetadataPreferencePage::TemplateRow::GetPath() const {
    auto const chosen = std::size_t(popup->GetValue());
    return chosen < paths.size() ? paths[chosen] : UTF16String();
}

MetadataPreferencePage::MetadataPreferencePage(unsigned pageId)
    : UI_ArchivedPageBase(GetFrontendResMgr(), "MetadataDialog", pageId,
                          ZString("$$$/RWT/Preferences/MetadataPageTitle=Metadata")),
      mExportOptionPopup(FindControl<UI_Popup>("UI_PopupExportOption")),
      mExportSequenceMarkersCheckbox(FindControl<UI_Checkbox>("UI_CheckboxExportSequenceMarkers")),
      mWriteXMPIDCheckbox(FindControl<UI_Checkbox>("UI_CheckboxWriteXMPID")),
      mXMPExportOptions(std::uint32_t(CPreferences::GetOr(foundation::sKeyXMPExportOptions))),
      mInitialWriteXMPID(BE::GetBackend()->GetWriteXMPIDOnImport()),
      mRows{MakeRow(true), MakeRow(false)} {
    PutTitle("UI_OutlineBox", "UI_StaticTextMetadataExport");
    PutTitle("UI_OutlineBoxSource", "UI_StaticTextSourceMetadata");
    PutTitle("UI_OutlineBoxOutput", "UI_StaticTextOutputFileMetadata");
    for (TemplateRow& row : mRows) FillRow(row);

    std::uint32_t const bits = mXMPExportOptions & (kMetadata_Embed | kMetadata_Sidecar);
    mInitialExportOption =
        int(std::ranges::find(kExportOptions, bits, &ExportOption::bits) - std::begin(kExportOptions));
    mExportOptionPopup->SetValue(mInitialExportOption);
    mExportSequenceMarkersCheckbox->SetChecked((mXMPExportOptions & kMetadata_SequenceMarkers) != 0);
    mWriteXMPIDCheckbox->SetChecked(mInitialWriteXMPID);
    UpdateUIControls();
}

MetadataPreferencePage::TemplateRow MetadataPreferencePage::MakeRow(bool isTopLevel) {
    if (isTopLevel)
        return {true,
                foundation::sKeyTopLevelThinningTemplateFilePath,
                FindControl<UI_Popup>("UI_PopupTemplateList"),
                FindControl<UI_TextButton>("UI_TextButtonEditTemplate"),
                FindControl<UI_PictureButton>("UI_TextButtonDeleteTemplate"),
                {}};
    return {false,
            foundation::sKeyPantryThinningTemplateFilePath,
            FindControl<UI_Popup>("UI_PopupThinningTemplateList"),
            FindControl<UI_TextButton>("UI_TextButtonEditThinningTemplate"),
            FindControl<UI_PictureButton>("UI_TextButtonDeleteThinningTemplate"),
            {}};
}

void MetadataPreferencePage::FillRow(TemplateRow& row) {
    std::vector<char const*> const fixed = row.isTopLevel
                                               ? std::vector{"$$$/RWT/frontend/pref/TemplateAllMetadata=All Metadata"}
                                               : std::vector{"$$$/RWT/frontend/pref/TemplateAll=Preserve All",
                                                             "$$$/RWT/frontend/pref/TemplateNone=Exclude All"};
    row.popup->DeleteAllItems();
    for (char const* const text : fixed) row.popup->AddItem(ZString(text));
    row.paths.resize(fixed.size());
    row.popup->SetValue(GetFixedChoice(row));

    // By its title, so that the choice survives a profile that has moved. One that is gone counts until OK.
    UTF16String const stored = CPreferences::GetOr(row.preference);
    for (File const& file : foundation::AppUtils::GetXMPTemplateFolderDir(row.isTopLevel).Files()) {
        if (file.GetExtension() != u".xmp") continue;
        AddTemplate(row, file.FullPath());
        if (!stored.empty() && file.GetTitle() == File(stored).GetTitle())
            row.popup->SetValue(int(row.paths.size()) - 1);
    }

    auto* const newButton =
        FindControl<UI_TextButton>(row.isTopLevel ? "UI_TextButtonNewTemplate" : "UI_TextButtonNewThinningTemplate");
    row.popup->NotifyWhenChanged([this](auto*) { UpdateUIControls(); });
    newButton->NotifyWhenChanged([this, &row](auto*) { LaunchExportTemplateDialog(row, {}); });
    row.editButton->NotifyWhenChanged([this, &row](auto*) { LaunchExportTemplateDialog(row, row.GetPath()); });
    row.deleteButton->NotifyWhenChanged([this, &row](auto*) { OnDeleteTemplate(row); });
    row.deleteButton->SetImageSupplyFunction([](qelui::ui::Message* message) {
        UIUtils::ButtonImageSupply(qelcore::utility::NonOptionalDynamicCast<UI_PictureSupplyMessage>(message),
                                   "Delete_Sm");
    });
    row.deleteButton->SetDisplayBorderAlways(true);
    row.deleteButton->SetWantsKeyboardFocus(true);
}

int MetadataPreferencePage::GetFixedChoice(TemplateRow const& row) const {
    return !row.isTopLevel && (mXMPExportOptions & kMetadata_ExcludeSource) != 0 ? kExcludeAll : 0;
}

void MetadataPreferencePage::AddTemplate(TemplateRow& row, UTF16String const& path) {
    row.popup->AddItem(File(path).GetTitle());
    row.paths.push_back(path);
}

void MetadataPreferencePage::RemoveTemplate(TemplateRow& row, UTF16String const& path) {
    auto const entry = std::ranges::find(row.paths, path);
    row.popup->DeleteItem(int(entry - row.paths.begin()));
    row.paths.erase(entry);
}

bool MetadataPreferencePage::IsPreferred(TemplateRow const& row, UTF16String const& path) const {
    return File(CPreferences::GetOr(row.preference)).GetTitle() == File(path).GetTitle();
}

void MetadataPreferencePage::UpdateUIControls() {
    for (TemplateRow const& row : mRows) {
        bool const isFile = !row.GetPath().empty();
        row.editButton->UI_SetDisabled(!isFile);
        row.deleteButton->UI_SetDisabled(!isFile);
    }
}

void MetadataPreferencePage::LaunchExportTemplateDialog(TemplateRow& row, UTF16String const& path) {
    UTF16String saved;
    if (RWTUI::Dialogs::DisplayMetadataTemplateExportDialog(UIUtils::GetTopLevelModalOrMainWindow(), row.isTopLevel,
                                                            path, saved) != 1)
        return;
    if (!path.empty() && saved != path) FollowRename(row, path, saved);
    if (std::ranges::find(row.paths, saved) == row.paths.end()) AddTemplate(row, saved);
    row.popup->SetValue(int(std::ranges::find(row.paths, saved) - row.paths.begin()));
    UpdateUIControls();
}

// Cancel does not give the file its old name back, and a template that is gone would keep everything out of films.
void MetadataPreferencePage::FollowRename(TemplateRow& row, UTF16String const& path, UTF16String const& renamed) {
    if (IsPreferred(row, path)) CPreferences::GetInstance()->Set(row.preference, renamed);
    for (RWTBatch::IBatchItemRef const& output : RWTBatch::GetOutputs()) {
        RWTBatch::MetadataSettings settings = output->GetMetadataSettings();
        UTF16String& used = row.isTopLevel ? settings.exportTemplate : settings.preservationRule;
        if (used != path) continue;
        used = renamed;
        output->SetMetadataSettings(settings);
    }
    RemoveTemplate(row, path);
}

void MetadataPreferencePage::OnDeleteTemplate(TemplateRow& row) {
    File const file(row.GetPath());
    UTF16String const caption =
        ZString(row.isTopLevel ? "$$$/RWT/Frontend/Prefs/ExportTemplateCaps=Export Template"
                               : "$$$/RWT/Frontend/Prefs/PreservationRuleCaps=Preservation Rule");
    UTF16String const kind = ZString(row.isTopLevel ? "$$$/RWT/Frontend/Prefs/ExportTemplate=export template"
                                                    : "$$$/RWT/Frontend/Prefs/PreservationRule=preservation rule");
    unsigned const answer = Dialogs::DisplayMessageBox(
        ZString("$$$/RWT/Frontend/Prefs/TemplateDeleteCaption=Delete @0", {caption}),
        ZString("$$$/RWT/Frontend/Prefs/TemplateDeleteMessage=Delete the @0 '@1'? This cannot be undone.",
                {kind, file.GetTitle()}),
        Dialogs::kMessageBoxType_YesNo, Dialogs::kIcon_Caution);
    if (answer != Dialogs::kAnswer_Yes) return;
    // One that could not be deleted would be back the next time.
    if (file.Exists() && !file.Delete()) {
        Dialogs::DisplayRWTTitledStopMessageBox(
            ZString("$$$/RWT/Frontend/Prefs/TemplateNotDeleted=The file could not be deleted:^n@0", {file.FullPath()}));
        return;
    }
    // Cancel does not bring it back, and a template that is gone would keep everything out of new films.
    if (IsPreferred(row, file.FullPath())) CPreferences::GetInstance()->Set(row.preference, UTF16String());
    RemoveTemplate(row, row.GetPath());
    row.popup->SetValue(GetFixedChoice(row));
    UpdateUIControls();
}

void MetadataPreferencePage::CommitProps() {
    int const exportOption = std::max(mExportOptionPopup->GetValue(), 0);
    std::uint32_t options = kExportOptions[exportOption].bits;
    for (TemplateRow const& row : mRows) {
        if (!row.isTopLevel && row.popup->GetValue() == kExcludeAll) options |= kMetadata_ExcludeSource;
        CPreferences::GetInstance()->Set(row.preference, row.GetPath());
    }
    if (mExportSequenceMarkersCheckbox->IsChecked()) options |= kMetadata_SequenceMarkers;
    CPreferences::GetInstance()->Set(foundation::sKeyXMPExportOptions, std::int32_t(options));
    BE::GetBackend()->SetWriteXMPIDOnImport(mWriteXMPIDCheckbox->IsChecked());
    LogUsage(exportOption);
}

void MetadataPreferencePage::LogUsage(int exportOption) const {
    auto* const logger = qelcore::config::UsageLogger::Get();
    if (!logger) return;
    auto const logSwitch = [&](char const* feature, bool before, bool now) {
        if (now != before) logger->LogEvent({}, feature, now ? "Turned On" : "Turned Off");
    };
    logSwitch("WriteXMPIdOnImport", mInitialWriteXMPID, mWriteXMPIDCheckbox->IsChecked());
    logSwitch("ExportMasterSpeechTrackandSequenceMarkers", (mXMPExportOptions & kMetadata_SequenceMarkers) != 0,
              mExportSequenceMarkersCheckbox->IsChecked());
    if (exportOption != mInitialExportOption)
        logger->LogEvent({}, "XMPExportOptions", kExportOptions[exportOption].usage);
}

}  // namespace RWT::Frontend
