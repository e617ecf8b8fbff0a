#include "frontend/src/Preferences/MediaPreferencePage.h"

#include "frontend/src/Core/Frontend.h"
#include "frontend/src/Core/MessageBoxes.h"
#include "frontend/src/Preferences/ChooseFolder.h"
#include "frontend/src/Preferences/CleanMediaCache.h"
#include "platform/core/qelcore/Debug.h"
#include "platform/core/qelcore/Desktop.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/media/BE/Backend.h"
#include "platform/media/qelmediatypes/Timecode.h"

namespace RWT::Frontend {
using foundation::CPreferences;
using qelcore::ZString;
using qelui::ui::BindMessageFunction;
using namespace qelui::controls;

namespace {
struct DisplayFormat {
    char const* text;
    TimeDisplay value;
};
constexpr DisplayFormat kDisplayFormats[] = {
    {"$$$/RWT/Frontend/Prefs/TimeDisplayFormat_23976=23.976 fps", kTimeDisplay_23976},
    {"$$$/RWT/Frontend/Prefs/TimeDisplayFormat_24=24 fps", kTimeDisplay_24},
    {"$$$/RWT/Frontend/Prefs/TimeDisplayFormat_25=25 fps", kTimeDisplay_25},
    {"$$$/RWT/Frontend/Prefs/TimeDisplayFormat_2997=29.97 fps Drop-Frame", kTimeDisplay_2997Drop},
    {"$$$/RWT/Frontend/Prefs/TimeDisplayFormat_2997_NDF=29.97 fps Non-Drop-Frame", kTimeDisplay_2997NonDrop},
    {"$$$/RWT/Frontend/Prefs/TimeDisplayFormat_30=30 fps", kTimeDisplay_30},
    {"$$$/RWT/Frontend/Prefs/TimeDisplayFormat_50=50 fps", kTimeDisplay_50},
    {"$$$/RWT/Frontend/Prefs/TimeDisplayFormat_5994=59.94 fps Non-Drop-Frame", kTimeDisplay_5994NonDrop},
    {"$$$/RWT/Frontend/Prefs/TimeDisplayFormat_5994_NDF=59.94 fps Drop-Frame", kTimeDisplay_5994Drop},
    {"$$$/RWT/Frontend/Prefs/TimeDisplayFormat_60=60 fps", kTimeDisplay_60}};

void RefuseFolder(char const* reason) {
    Dialogs::DisplayStopMessageBox(ZString("$$$/Fennick/Libraries/Dialogs/InvalidLocation=Invalid location"),
                                   ZString(reason));
}
constexpr char const* kCannotWrite =
    "$$$/Fennick/Libraries/Dialogs/InvalidScratchPathCantWrite=You don't appear to have write access to this "
    "directory. Please choose another location.";

bool ValidateScratchPath(UTF16String const& path) {
    if (qelcore::utility::IsOnEjectableVolume(path)) {
        RefuseFolder(
            "$$$/Fennick/Libraries/Dialogs/InvalidScratchPathRemovableDrive=The location you have chosen is a "
            "removable drive. Please choose another location.");
        return false;
    }
    if (Dir(path).IsWriteable()) return true;
    RefuseFolder(kCannotWrite);
    return false;
}
}  // namespace

MediaPreferencePage::MediaPreferencePage(unsigned pageId)
    : UI_ArchivedPageBase(GetFrontendResMgr(), "MediaDialog", pageId,
                          ZString("$$$/RWT/Preferences/MediaPageTitle=Media")),
      mSideBySideCheckbox(FindControl<UI_Checkbox>("UI_CheckboxCacheSideBySide")),
      mCaptionsCheckbox(FindControl<UI_Checkbox>("UI_CheckboxIncludeCaptionsOnImport")),
      mFilesFolder(FindControl<UI_StaticText>("UI_StaticTextScratchDiskLabel")),
      mDatabaseFolder(FindControl<UI_StaticText>("UI_StaticTextScratchDBLabel")),
      mDisplayFormatPopup(FindControl<UI_Popup>("UI_PopupDisplayFormat")),
      mOriginalDisplayFormat(CPreferences::GetOr(foundation::sIndeterminateTimeBasePrefKey)),
      mOriginalSideBySide(CPreferences::GetOr(foundation::sCacheSideBySide)) {
    PutTitle("UI_OutlineBoxMediaCacheFiles", "UI_StaticTextMediaCache");
    PutTitle("UI_OutlineBoxMediaDatabase", "UI_StaticTextMediaDatabase");

    // The preference moves with the user, the backend's own value stays on this machine.
    auto const backend = BE::GetBackend();
    backend->SetValue(BE::kPrefsMediaCacheFilesSideBySide, mOriginalSideBySide, 1);
    mSideBySideCheckbox->SetChecked(mOriginalSideBySide);
    for (UI_StaticText* const folder : {mFilesFolder, mDatabaseFolder}) folder->SetTextTruncation(kCutPath);
    mFilesFolder->SetValue(backend->GetCacheFilesFolder());
    mDatabaseFolder->SetValue(backend->GetCacheDatabaseFolder());
    mCaptionsCheckbox->SetChecked(CPreferences::GetInstance()->GetIncludeCaptionsOnImport());
    FillDisplayFormatPopup();
    // No setting stands behind it.
    FindControl<UI_Checkbox>("UI_CheckboxAccH264Decode")->UI_Show(false);

    FindControl<UI_TextButton>("UI_TextButtonBrowseScratchDisk")
        ->NotifyWhenChanged(BindMessageFunction(&MediaPreferencePage::OnButtonBrowseScratchDisk, this));
    FindControl<UI_TextButton>("UI_TextButtonBrowseScratchDB")
        ->NotifyWhenChanged(BindMessageFunction(&MediaPreferencePage::OnButtonBrowseScratchDB, this));
    FindControl<UI_TextButton>("UI_TextButtonCleanScratchDB")
        ->NotifyWhenChanged(BindMessageFunction(&MediaPreferencePage::OnClean, this));
}

void MediaPreferencePage::FillDisplayFormatPopup() {
    for (DisplayFormat const& format : kDisplayFormats) mDisplayFormats[ZString(format.text)] = format.value;
    mDisplayFormatPopup->DeleteAllItems();
    int chosen = 0;
    for (auto const& [text, value] : mDisplayFormats) {
        if (value == mOriginalDisplayFormat) chosen = int(mDisplayFormatPopup->GetItems().size());
        mDisplayFormatPopup->AddItem(text);
    }
    mDisplayFormatPopup->SetValue(chosen);
    mDisplayFormatPopup->NotifyWhenChanged([this](auto*) {
        CPreferences::GetInstance()->Set(foundation::sIndeterminateTimeBasePrefKey, GetDisplayFormat());
    });
}

std::int32_t MediaPreferencePage::GetDisplayFormat() const {
    return mDisplayFormats.at(mDisplayFormatPopup->GetValueString());
}

void MediaPreferencePage::OnButtonBrowseScratchDisk(UI_ButtonChangedMessage*) {
    UTF16String const chosen = ChooseFolder(mFilesFolder->GetValue());
    if (!chosen.empty() && ValidateScratchPath(chosen)) mFilesFolder->SetValue(chosen);
}

void MediaPreferencePage::OnButtonBrowseScratchDB(UI_ButtonChangedMessage*) {
    UTF16String const chosen = ChooseFolder(mDatabaseFolder->GetValue());
    if (chosen.empty()) return;
    bool const isInEffect = chosen == BE::GetBackend()->GetCacheDatabaseFolder();
    if (isInEffect || ValidateScratchPath(chosen)) mDatabaseFolder->SetValue(chosen);
}

void MediaPreferencePage::OnClean(UI_ButtonChangedMessage* message) {
    CleanMediaCache();
    if (auto* const button = message->GetControl(); button && !button->UI_HasKeyboardFocus())
        button->UI_GainKeyboardFocus();
}

void MediaPreferencePage::CommitProps() {
    auto const backend = BE::GetBackend();
    bool const sideBySide = mSideBySideCheckbox->IsChecked();
    backend->SetValue(BE::kPrefsMediaCacheFilesSideBySide, sideBySide, 1);
    CPreferences::GetInstance()->Set(foundation::sCacheSideBySide, sideBySide);
    CPreferences::GetInstance()->SetIncludeCaptionsOnImport(mCaptionsCheckbox->IsChecked());
    // A folder that the user did not change may be shown in place of his own, whose drive is not there today.
    if (UTF16String const folder = mFilesFolder->GetValue(); folder != backend->GetCacheFilesFolder())
        backend->SetCacheFilesFolder(folder);
    if (UTF16String const folder = mDatabaseFolder->GetValue(); folder != backend->GetCacheDatabaseFolder()) {
        backend->SetCacheDatabaseFolder(folder);
        if (backend->GetCacheDatabaseFolder() != folder) RefuseFolder(kCannotWrite);
    }
    auto* const logger = qelcore::config::UsageLogger::Get();
    if (logger && sideBySide != mOriginalSideBySide)
        logger->LogEvent("CacheSideBySide", {}, sideBySide ? "Turned On" : "Turned Off");
}

void MediaPreferencePage::CancelProps() {
    if (GetDisplayFormat() != mOriginalDisplayFormat)
        CPreferences::GetInstance()->Set(foundation::sIndeterminateTimeBasePrefKey, mOriginalDisplayFormat);
}

}  // namespace RWT::Frontend
