/*
 * Carries stored preferences and fixed choices over to the toolkit: the sound notifier, the drag
 * cursors, brightness and custom highlights, and the settings that the node manager holds. The
 * methods do not call one another; the values land in objects reached through members or through
 * the toolkit's own accessors. DoThemeChanged works in the other direction and hands a change of
 * theme on to the trees that exist at that moment.
 */
#include "frontend/src/Core/DragCursor.h"
#include "frontend/src/Core/FrontendMain.h"
#include "frontend/src/Presets/PresetManager.h"
#include "frontend/src/Presets/PresetTree.h"
#include "frontend/src/Queue/QueueTree.h"
#include "frontend/src/WatchFolders/WatchTree.h"
#include "platform/core/qelcore/Debug.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/toolkit/qelui/sharedui/AppearanceCustomizer.h"
#include "platform/toolkit/qelui/ui/NodeManager.h"
#include "platform/toolkit/qelui/ui/Theme.h"

namespace RWT::Frontend {
using foundation::CPreferences;

void RWTFrontendMain::UpdateExternalNotificationManager() {
    if (!mNotificationManager) return;
    bool const on = CPreferences::GetOr(foundation::sPrefKeyPlayChimeOnDoneEncode);
    // One preference drives the three properties together, so they cannot end up set differently
    // here.
    for (auto const property : {Notifier::kProperty_Enabled, Notifier::kProperty_Second, Notifier::kProperty_Third})
        mNotificationManager->SetNotifierProperty(Notifier::kNotifier_Audio, property, on);
}

void RWTFrontendMain::SetupCursors() {
    using namespace UIUtils;
    std::pair<DragCursor, char const*> const cursors[] = {{kCursor_Replace, "Cur_FistReplace_11_11"},
                                                          {kCursor_Alias, "Cur_FistAlias_11_11"},
                                                          {kCursor_Add, "Cur_FistAdd_11_11"},
                                                          {kCursor_Move, "Cur_Fist_11_11"},
                                                          {kCursor_Refused, "Cur_FistNo_11_11"}};
    for (auto const& [cursor, image] : cursors) GetFrontendResMgr()->RegisterCursor(cursor, image);
}

void RWTFrontendMain::SetUIBrightness() {
    auto* const customizer = qelui::sharedui::appearancecustomizer::AppearanceCustomizer::Get();
    UTF8String highlights;
    // Highlights are passed on only when the customizer exists, can be used and the stored text is
    // not empty; otherwise they are left as they are. This comes before NotifyThemeChanged, so
    // whoever hears of the change finds highlights and brightness already set.
    if (customizer && customizer->CanBeUsed() &&
        CPreferences::GetInstance()->Get(foundation::sUICustomHighlights, highlights) && !highlights.empty())
        customizer->SetData(highlights);
    double const brightness = CPreferences::GetOr(foundation::sBrightnessLevel);
    auto* const theme = qelui::ui::Theme::Get();
    theme->SetBrightness(float(brightness));
    theme->NotifyThemeChanged();
}

void RWTFrontendMain::SetKeyboardFocusHandling() {
    auto& settings = qelui::ui::UI_NodeManager::Get()->GetCustomSettings();
    settings.loseFocusFromButtonOnEscape = false;
    settings.pressPictureButtonOnReturn = false;
}

void RWTFrontendMain::SetupDialogHandling() {
    qelui::ui::UI_NodeManager::Get()->GetCustomSettings().showMaximizeBoxOnModalDialogs = true;
}

void RWTFrontendMain::SetupImageDrawingOptions() {
    qelui::ui::UI_NodeManager::Get()->GetCustomSettings().highlightPNGImageDrawing =
        qelcore::debug::DebugDatabase::GetEntryAs<bool>("HighlightPNGImageDrawing", false);
}

void RWTFrontendMain::DoThemeChanged() {
    if (mBatchTree) mBatchTree->DoThemeChanged();
    if (mWatchTree) mWatchTree->DoThemeChanged();
    // The presets tree is reached through its manager, and either of them can be missing.
    auto* const presets = GetPresetsUIManager();
    if (Ptr<PresetsUI> const tree = presets ? presets->GetPresetsUITree() : nullptr) tree->DoThemeChanged();
}

}  // namespace RWT::Frontend
