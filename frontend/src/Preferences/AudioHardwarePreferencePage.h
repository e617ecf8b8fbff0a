#pragma once

#include "platform/core/ShortNames.h"
#include "platform/services/qelaudiodeviceui/AudioDeviceUI.h"
#include "platform/toolkit/qelui/dialogs/PagedDialog.h"

namespace RWT::Frontend {

// Where sounds and players are heard. The view tries each choice at once.
class AudioHardwarePreferencePage : public qelui::dialogs::UI_ArchivedPageBase {
public:
    explicit AudioHardwarePreferencePage(unsigned pageId);

    void CommitProps() override;
    void CancelProps() override;

private:
    qelaudiodeviceui::AudioDevicePrefsView* mPrefsView;
};

}  // namespace RWT::Frontend
