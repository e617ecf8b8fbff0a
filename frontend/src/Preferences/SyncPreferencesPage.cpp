/*
 * Shows the stored sync settings on a page and writes them back on commit; static functions give
 * the same values to the rest of the program. Two tables hold it together: one ties each check box
 * to its preference, the other ties each popup entry to a direction. The controls are looked up by
 * name each time, so the page has no state of its own.
 */
#include "frontend/src/Preferences/SyncPreferencesPage.h"

#include <algorithm>
#include <iterator>

#include "frontend/src/Core/Frontend.h"
#include "frontend/src/Preferences/SyncSettings.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/toolkit/qelui/controls/Display.h"

namespace RWT::Frontend {
using foundation::CPreferences;
using qelcore::ZString;
using namespace CloudServices;
using namespace qelui::controls;

namespace {
// Pairs the name of a check box in the dialog resource with the preference behind it, so that the
// page and the static getters cannot drift apart.
struct SyncOption {
    char const* checkbox;
    foundation::Preference<bool> preference;

    bool IsOn() const { return CPreferences::GetOr(preference); }
};
constexpr SyncOption kPreferences{"UI_CheckboxPrefSettings", foundation::sPrefSyncPreferences};
constexpr SyncOption kWorkspaces{"UI_CheckboxWorkspaceLayouts", foundation::sPrefSyncWorkspaces};
constexpr SyncOption kShortcuts{"UI_CheckboxKeyboardShortcuts", foundation::sPrefSyncKeyboardShortcuts};
constexpr SyncOption kPresets{"UI_CheckboxPresets", foundation::sPrefSyncPresets};
constexpr SyncOption kClearOnExit{"UI_CheckboxClearOnQuit", foundation::sPrefSyncClearOnExit};
// What is listed here is both shown and committed. An option left out would still have its getter,
// but the page would neither show nor store it.
constexpr SyncOption const* kSyncOptions[] = {&kPreferences, &kWorkspaces, &kShortcuts, &kPresets, &kClearOnExit};

// In the order of the popup, which is also how the choice is stored.
struct Prompt {
    SyncType direction;
    char const* text;
};
// The position is what gets stored: 0 asks, 1 uploads, 2 downloads. Putting an entry anywhere but
// at the end would change the meaning of numbers already stored.
constexpr Prompt kPrompts[] = {
    {kSync_Ask, "$$$/RWT/Frontend/SyncSettings/PromptAsk=Ask My Preference"},
    {kSync_Upload, "$$$/RWT/Frontend/SyncSettings/PromptAlwaysUpload=Always Upload Settings"},
    {kSync_Download, "$$$/RWT/Frontend/SyncSettings/PrompAlwaysDownload=Always Download Settings"}};
}  // namespace

SyncPreferencesPage::SyncPreferencesPage(unsigned pageId)
    : UI_ArchivedPageBase(GetFrontendResMgr(), "SyncSettingsDialog", pageId,
                          ZString("$$$/RWT/Preferences/SkyloomOnePreferencesPageTitle=Sync Settings")) {
    PutTitle("UI_OutlineBox_SyncSettings", "UI_StaticText_SyncSettings");
    for (SyncOption const* option : kSyncOptions)
        FindControl<UI_Checkbox>(option->checkbox)->SetChecked(option->IsOn());
    auto* const prompt = FindControl<UI_Popup>("UI_PopupSyncPrompt");
    prompt->DeleteAllItems();
    for (Prompt const& choice : kPrompts) prompt->AddItem(ZString(choice.text));
    // A number from a newer version counts as the first.
    int const stored = GetSyncAppPrompt();
    prompt->SetValue(stored >= 0 && stored < int(std::size(kPrompts)) ? stored : 0);

    UTF16String user, lastSyncTime;
    CPreferences::GetCurrentUser(user, lastSyncTime);
    // Without a user the two texts below stay as the resource has them. Whatever must be set for
    // everybody belongs above this line.
    if (user.empty()) return;
    FindControl<UI_StaticText>("UI_SignedInUser")->SetValue(user);
    FindControl<UI_StaticText>("UI_LastSync")->SetValue(SyncSettings::MakeDisplayStringLastSyncTime(lastSyncTime));
}

// Takes all values from the controls, changed or not. A stored prompt number out of range was
// shown as entry 0, so committing replaces it with 0.
void SyncPreferencesPage::CommitProps() {
    auto* const preferences = CPreferences::GetInstance();
    for (SyncOption const* option : kSyncOptions)
        preferences->Set(option->preference, FindControl<UI_Checkbox>(option->checkbox)->IsChecked());
    preferences->Set(foundation::sPrefSyncPrompt,
                     std::int32_t(FindControl<UI_Popup>("UI_PopupSyncPrompt")->GetValue()));
}

// This and the getters after it read what is stored, so ticks on an open page do not count until
// they are committed.
bool SyncPreferencesPage::GetSyncAppPreferences() { return kPreferences.IsOn(); }
bool SyncPreferencesPage::GetSyncWorkspaces() { return kWorkspaces.IsOn(); }
bool SyncPreferencesPage::GetSyncKeyboardShortcuts() { return kShortcuts.IsOn(); }
bool SyncPreferencesPage::GetSyncPresets() { return kPresets.IsOn(); }
bool SyncPreferencesPage::GetClearSyncSettingsOnExit() { return kClearOnExit.IsOn(); }

int SyncPreferencesPage::GetSyncAppPrompt() { return CPreferences::GetOr(foundation::sPrefSyncPrompt); }

// Turns the stored number into a direction by its place in kPrompts. A number outside the table,
// such as 3 or -1, gives kSync_Ask.
SyncType SyncPreferencesPage::GetSyncPref() {
    int const stored = GetSyncAppPrompt();
    return stored >= 0 && stored < int(std::size(kPrompts)) ? kPrompts[stored].direction : kSync_Ask;
}

// The reverse of GetSyncPref: kSync_Download is found at place 2 and stored as 2. A direction
// without an entry, such as kSync_UploadOverKnown, is stored as 0, so the user is asked again.
void SyncPreferencesPage::SetSyncPref(SyncType direction) {
    auto const found = std::ranges::find(kPrompts, direction, &Prompt::direction);
    CPreferences::GetInstance()->Set(foundation::sPrefSyncPrompt,
                                     found == std::end(kPrompts) ? 0 : std::int32_t(found - std::begin(kPrompts)));
}

}  // namespace RWT::Frontend
