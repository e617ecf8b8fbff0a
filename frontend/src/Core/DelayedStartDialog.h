#pragma once

#include <cstdint>

#include "platform/core/ShortNames.h"
#include "platform/toolkit/qelui/controls/Buttons.h"
#include "platform/toolkit/qelui/controls/Choices.h"
#include "platform/toolkit/qelui/ui/Dialog.h"

namespace RWT::Frontend {

// Asks how long the queue shall wait before it starts, and whether to ask again.
class DelayedStartDialog : public qelui::ui::UI_ArchivedDialog {
public:
    explicit DelayedStartDialog(qelui::ui::UI_Node* owner);

    // Milliseconds, after OK.
    std::uint32_t GetDelayTime() const { return mDelayTime; }

    // "90" and "90 min" are minutes, "2 h" hours. Without a number: 0.
    static std::uint32_t ParseTimeString(UTF16String const& text);

private:
    void AddItemsToPopup();
    void FitCheckbox();
    void OnButtonOK(qelui::controls::UI_ButtonChangedMessage*);

    qelui::controls::UI_Popup* mTimePopup;
    qelui::controls::UI_Checkbox* mStartImmediatelyCheckbox;
    std::uint32_t mDelayTime = 0;
};

}  // namespace RWT::Frontend
