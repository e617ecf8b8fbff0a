/*
 * Runs a preference page whose changes take effect before it is closed. The constructor keeps the
 * starting values, and CancelProps goes back to them. Brightness goes to the theme at once but is
 * stored only by CommitProps, while a chosen language is written to the preferences immediately.
 * GetCurState turns brightness and highlights into named numbers, so that the usage log can tell
 * what differs from the start.
 */
#include "frontend/src/Preferences/AppearancePreferencePage.h"

#include <cstdio>
#include <map>
#include <sstream>

#include "frontend/src/Core/Frontend.h"
#include "frontend/src/Preferences/InterfaceLanguages.h"
#include "platform/core/qelcore/Debug.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/toolkit/qelui/controls/Display.h"
#include "platform/toolkit/qelui/ui/Theme.h"

namespace RWT::Frontend {
using foundation::CPreferences;
using qelcore::ZString;
using qelui::sharedui::appearancecustomizer::AppearanceCustomizer;
using qelui::sharedui::appearancecustomizer::UI_AppearanceCustomizer;
using namespace qelui::controls;

namespace {
constexpr double kBrightest = 0.5;

// "de_de:Deutsch", one after the other, behind a byte-order mark.
std::map<UTF8String, UTF8String> ReadLanguageNames() {
    // The byte-order mark of UTF-8 has three bytes. A text no longer than that holds no entry, and
    // the map stays empty.
    constexpr std::size_t kMarkLength = 3;
    std::map<UTF8String, UTF8String> names;
    std::string text;
    if (!GetFrontendResMgr()->Load("Languages", "txt", text) || text.size() <= kMarkLength) return names;
    std::istringstream entries(text.substr(kMarkLength));
    // Entries are split at white space, so neither a code nor a name may contain any.
    for (std::string entry; entries >> entry;) {
        auto const colon = entry.find(':');
        // "de_de:Deutsch" is stored as Deutsch under de_de. An entry without a colon serves as
        // both code and name, and a repeated code keeps the last name.
        names[entry.substr(0, colon)] = colon == entry.npos ? entry : entry.substr(colon + 1);
    }
    return names;
}

UTF8String ExactText(double number) {
    char text[32];
    // With 17 significant digits a double can be read back exactly. The numbers come from floats,
    // so 0.5 gives "0.5", but 0.1 gives "0.10000000149011612". The longest text, with sign and
    // exponent, fits well into 32 characters.
    std::snprintf(text, sizeof text, "%1.17g", number);
    return text;
}
}  // namespace

AppearancePreferencePage::AppearancePreferencePage(unsigned pageId)
    : UI_ArchivedPageBase(
          GetFrontendResMgr(), "PerferencesAppearance", pageId,
          ZString("$$$/RWT/Preferences/AppearancePageTitle=Appearance"),
          [](UTF16String const& kind) {
              return Ptr<UI_Node>(kind == u"UI_AppearanceCustomizer" ? new UI_AppearanceCustomizer : nullptr);
          }),
      mBrightnessSlider(FindControl<UI_Slider>("UI_SliderUIBrightness")),
      mOriginalBrightness(CPreferences::GetOr(foundation::sBrightnessLevel)),
      mLanguagePopup(FindControl<UI_Popup>("UI_PopupLanguage")),
      mOriginalLanguageIndex(CPreferences::GetOr(sLanguagePrefKey)),
      mOriginalCustomHighlights(AppearanceCustomizer::Get()->GetData()),
      mAppearanceCustomizer(FindControl<UI_AppearanceCustomizer>("UI_AppearanceCustomizer")) {
    PutTitle("AppearanceOutlineBox", "AppearanceTitle");
    // Filled before the handler is connected, so that selecting the stored language does not count
    // as a choice.
    FillLanguagePopup();
    mLanguagePopup->NotifyWhenChanged(
        [this](auto*) { CPreferences::GetInstance()->Set(sLanguagePrefKey, GetChosenLanguage()); });
    mBrightnessSlider->SetRange(0, kBrightest);
    mBrightnessSlider->SetValue(mOriginalBrightness);
    mBrightnessSlider->NotifyWhenChangedInteractively([this](qelui::ui::Message* message) {
        auto* const change = qelcore::utility::NonOptionalDynamicCast<UI_InteractiveControlChangedMessage>(message);
        if (change->GetChangeMessage() == UI_InteractiveControlChangedMessage::kChange)
            SetBrightness(mBrightnessSlider->GetValue());
    });
    FindControl<UI_TextButton>("UI_TextButtonDefaultBrightness")->NotifyWhenChanged([this](auto*) {
        // The slider's own handler is there for changes made by the user, so the theme is told
        // separately.
        mBrightnessSlider->SetValue(0);
        SetBrightness(0);
    });
    // Taken last, when the slider has its starting value. Otherwise the log would take the setup
    // for a change.
    mOriginalState = GetCurState();
}

// The system's language, a divider, then the languages by their own names. Those without texts are left out.
void AppearancePreferencePage::FillLanguagePopup() {
    auto names = ReadLanguageNames();
    mLanguagePopup->DeleteAllItems();
    mLanguagePopup->AddItem(ZString("$$$/RWT/Frontend/Prefs/Language/SameAsOSLang=Default"));
    mLanguagePopup->AddItem({});
    // Stays selected if the stored language is not offered. The preference itself changes only
    // when the user chooses.
    mLanguagePopup->SetValue(0);
    // Each popup entry has its stored number at the same position, the divider included, because
    // GetChosenLanguage uses the popup's value as an index. If the second language has no texts,
    // the third is popup entry 3 and stores kFirstLanguage + 2.
    mLanguageIndexes = {0, 1};
    for (std::size_t entry = 0; entry < kInterfaceLanguages.size(); ++entry) {
        UTF8String const code = kInterfaceLanguages[entry].code;
        if (!qelcore::config::Localizer::HasTexts(code)) continue;
        mLanguagePopup->AddItem(qelcore::utility::UTF8to16(names[code]));
        mLanguageIndexes.push_back(kFirstLanguage + std::int32_t(entry));
        if (mLanguageIndexes.back() == mOriginalLanguageIndex)
            mLanguagePopup->SetValue(int(mLanguageIndexes.size()) - 1);
    }
}

void AppearancePreferencePage::SetBrightness(double brightness) {
    qelui::ui::Theme::Get()->SetBrightness(float(brightness));
    qelui::ui::Theme::Get()->NotifyThemeChanged();
}

AppearancePreferencePage::State AppearancePreferencePage::GetCurState() const {
    State state = mAppearanceCustomizer->GetState();
    state.emplace_back("brightness", float(mBrightnessSlider->GetValue()));
    return state;
}

void AppearancePreferencePage::CommitProps() {
    CPreferences::GetInstance()->Set(foundation::sBrightnessLevel, mBrightnessSlider->GetValue());
    CPreferences::GetInstance()->Set(foundation::sUICustomHighlights, AppearanceCustomizer::Get()->GetData());
    LogAppearancePrefsUsage();
}

void AppearancePreferencePage::CancelProps() {
    AppearanceCustomizer::Get()->SetData(mOriginalCustomHighlights);
    // The theme has followed the slider, so it needs a change only if the slider has left its
    // starting value.
    if (mBrightnessSlider->GetValue() != mOriginalBrightness) SetBrightness(mOriginalBrightness);
    if (CPreferences::GetOr(sLanguagePrefKey) != mOriginalLanguageIndex)
        CPreferences::GetInstance()->Set(sLanguagePrefKey, mOriginalLanguageIndex);
}

void AppearancePreferencePage::LogAppearancePrefsUsage() const {
    auto* const logger = qelcore::config::UsageLogger::Get();
    State const state = GetCurState();
    if (!logger || state == mOriginalState) return;
    auto record = logger->LogEvent("QEL", "Preferences", "Color Prefs");
    // Compared by position: the customizer must give the same names in the same order each time.
    for (std::size_t i = 0; i < state.size(); ++i)
        if (state[i] != mOriginalState[i]) record.Add(state[i].first.c_str(), ExactText(state[i].second));
}

}  // namespace RWT::Frontend
