#pragma once

#include <cstdint>

#include "platform/core/ShortNames.h"
#include "platform/toolkit/qelui/controls/Choices.h"
#include "platform/toolkit/qelui/dialogs/PagedDialog.h"
#include "platform/toolkit/qelui/sharedui/AppearanceCustomizer.h"

namespace RWT::Frontend {

// Brightness and highlight colour, which change all windows at once, and the language of the next start. Cancel gives
// everything back.
class AppearancePreferencePage : public qelui::dialogs::UI_ArchivedPageBase {
public:
    explicit AppearancePreferencePage(unsigned pageId);

    void CommitProps() override;
    void CancelProps() override;

private:
    using State = std::vector<std::pair<std::string, float>>;

    void FillLanguagePopup();
    std::int32_t GetChosenLanguage() const { return mLanguageIndexes[std::size_t(mLanguagePopup->GetValue())]; }
    void SetBrightness(double brightness);
    State GetCurState() const;
    void LogAppearancePrefsUsage() const;

    qelui::controls::UI_Slider* mBrightnessSlider;
    double const mOriginalBrightness;
    qelui::controls::UI_Popup* mLanguagePopup;
    std::vector<std::int32_t> mLanguageIndexes;  // what is stored for each entry of the popup
    std::int32_t const mOriginalLanguageIndex;
    UTF8String const mOriginalCustomHighlights;
    Ptr<qelui::sharedui::appearancecustomizer::UI_AppearanceCustomizer> mAppearanceCustomizer;
    State mOriginalState;
};

}  // namespace RWT::Frontend
