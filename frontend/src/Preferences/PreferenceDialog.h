#pragma once

#include "frontend/src/Preferences/GeneralPreferencePage.h"
#include "platform/toolkit/qelui/dialogs/PagedDialog.h"

namespace RWT::Frontend {

// All pages of the preferences, each made anew from what is stored. They commit or cancel by themselves.
class PreferenceDialog : public qelui::dialogs::UI_PagedDialog {
public:
    enum Page : unsigned {
        kPage_General = 1,
        kPage_Appearance = 2,
        kPage_Media = 3,
        kPage_Metadata = 4,
        kPage_Memory = 5,
        kPage_SyncSettings = 6,
        kPage_AudioHardware = 7
    };

    // An unknown page gives the General one.
    PreferenceDialog(unsigned page, UI_Node* owner);

    GeneralPreferencePage& GetGeneralPage() { return *mGeneralPage; }

private:
    Ptr<GeneralPreferencePage> mGeneralPage;
};

}  // namespace RWT::Frontend
