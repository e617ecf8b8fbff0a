/*
 * Lets the user pick a waiting time from a popup and remembers the choice in the preferences. The
 * constructor fills the controls from the stored values; OK writes them back and turns the time
 * text into milliseconds. On Cancel the OK handler does not run, so the preferences stay as they
 * were and the delay stays 0.
 */
#include "frontend/src/Core/DelayedStartDialog.h"

#include <algorithm>
#include <cmath>

#include "frontend/src/Core/Frontend.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/foundation/Preferences.h"

namespace RWT::Frontend {
using foundation::CPreferences;
using qelcore::ZString;
using namespace qelui::controls;

DelayedStartDialog::DelayedStartDialog(qelui::ui::UI_Node* owner)
    : UI_ArchivedDialog(GetFrontendResMgr(), "DelayedStartDialog",
                        ZString("$$$/RWT/DelayedStart/DialogTitle=Delayed Start"), owner),
      mTimePopup(GetTypedControlForID<UI_Popup>("UI_PopupTime")),
      mStartImmediatelyCheckbox(GetTypedControlForID<UI_Checkbox>("UI_CheckboxStartImmediately")) {
    mTimePopup->SetPopupType(1);
    AddItemsToPopup();
    auto* const ok = GetTypedControlForID<UI_TextButton>("UI_TextButtonOK");
    ok->NotifyWhenChanged(qelui::ui::BindMessageFunction(&DelayedStartDialog::OnButtonOK, this));
    SetOkButton(ok);
    SetCancelButton(GetTypedControlForID<UI_TextButton>("UI_TextButtonCancel"));

    // The checkbox says the opposite of the preference: checked means no delayed start. OnButtonOK
    // inverts it again.
    mStartImmediatelyCheckbox->SetChecked(!CPreferences::GetOr(foundation::sKeyDelayedStart));
    mTimePopup->SetValueString(CPreferences::GetOr(foundation::sKeyDelayTime));
    FitCheckbox();
}

void DelayedStartDialog::AddItemsToPopup() {
    for (int const minutes : {15, 30, 45})
        mTimePopup->AddItem(ZString("$$$/RWT/Frontend/DelayedStart/XMinutes=@0 minute(s)",
                                    {qelcore::utility::NumberToString(minutes)}));
    for (int const hours : {1, 2})
        mTimePopup->AddItem(
            ZString("$$$/RWT/Frontend/DelayedStart/XHours=@0 hour(s)", {qelcore::utility::NumberToString(hours)}));
}

// Translated labels can be longer than the layout has room for.
void DelayedStartDialog::FitCheckbox() {
    RectF const area = mStartImmediatelyCheckbox->UI_GetLocalRectF(true);
    // Rounds outwards to whole units: x 10.5 and width 100 reach from 10 to 111, which gives 101.
    // If the label wants 130, the window grows by 29; it is never made narrower.
    int const width = int(std::ceil(area.x + area.width) - std::floor(area.x));
    int const wanted = int(std::ceil(mStartImmediatelyCheckbox->UI_GetRecommendedSize().width));
    if (wanted <= width) return;
    auto window = UI_GetGlobalStructureRect();
    window.width += wanted - width;
    UI_SetGlobalStructureRect(window);
}

void DelayedStartDialog::OnButtonOK(UI_ButtonChangedMessage*) {
    UTF16String const time = mTimePopup->GetValueString();
    CPreferences::GetInstance()->Set(foundation::sKeyDelayedStart, !mStartImmediatelyCheckbox->IsChecked());
    // The text is stored as it was entered, so the constructor can show it again. The delay below
    // is set whatever the checkbox says.
    CPreferences::GetInstance()->Set(foundation::sKeyDelayTime, time);
    mDelayTime = ParseTimeString(time);
}

std::uint32_t DelayedStartDialog::ParseTimeString(UTF16String const& text) {
    constexpr double kMinute = 60000, kHour = 3600000;
    // one more would mean that no start is pending
    constexpr double kLongest = 0xFFFFFFFE;
    constexpr char16_t const* kBlanks = u"\t ";
    std::size_t const begin = std::min(text.find_first_not_of(kBlanks), text.size());
    std::size_t const end = std::min(text.find_first_not_of(u"0123456789", begin), text.size());
    // A double, because a long row of digits would overflow an integer.
    double number = 0;
    for (std::size_t i = begin; i < end; ++i) number = number * 10 + (text[i] - u'0');
    std::size_t const unit = text.find_first_not_of(kBlanks, end);
    // The first character after the number and its blanks decides: "2 h" gives 7200000, while "90"
    // and "90 min" both give 5400000.
    bool const hours = unit != UTF16String::npos && (text[unit] == u'h' || text[unit] == u'H');
    // The limit comes before the conversion, as a double too large for 32 bits has no defined
    // result. 1193 hours still fit; 1194 hours become kLongest.
    return std::uint32_t(std::min(number * (hours ? kHour : kMinute), kLongest));
}

}  // namespace RWT::Frontend
