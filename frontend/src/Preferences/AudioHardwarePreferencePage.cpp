#include "frontend/src/Preferences/AudioHardwarePreferencePage.h"

#include "frontend/src/Core/Frontend.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/media/ML/AudioSupport.h"
#include "platform/toolkit/qelui/controls/Display.h"

namespace RWT::Frontend {
using qelaudiodeviceui::AudioDevicePrefsView;
using namespace qelui::controls;

AudioHardwarePreferencePage::AudioHardwarePreferencePage(unsigned pageId)
    : UI_ArchivedPageBase(GetFrontendResMgr(), "AudioHardwarePage", pageId,
                          qelcore::ZString("$$$/RWT/Preferences/AudioHardwarePageTitle=Audio Hardware"),
                          [](UTF16String const& kind) {
                              // The page itself plays nothing that would have to stop.
                              return kind == u"AudioDevicePrefsView" ? Ptr<UI_Node>(AudioDevicePrefsView::Create({}))
                                                                     : nullptr;
                          }),
      mPrefsView(FindControl<AudioDevicePrefsView>("AudioDevicePrefsView")) {
    FindControl<UI_OutlineBox>("AudioHardwareOutlineBox")
        ->SetClipRectForHeaderView(FindControl<UI_StaticText>("AudioHardwareTitle"));
}

void AudioHardwarePreferencePage::CommitProps() {
    mPrefsView->EndDialog();
    ML::AudioSupport::SaveCurrentSettingsIO();
}

void AudioHardwarePreferencePage::CancelProps() {
    mPrefsView->EndDialog();
    mPrefsView->Cancel();
}

}  // namespace RWT::Frontend
