/*
 * Shows a page around one audio device view and leaves the work to others. CommitProps has the
 * audio support save its current settings, and CancelProps passes the wish to take changes back to
 * the view.
 */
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
                              // Only the view is made here; another kind gives null. The base
                              // class is constructed first, so FindControl can look the view up
                              // afterwards.
                              return Ptr<UI_Node>(kind == u"AudioDevicePrefsView" ? new AudioDevicePrefsView : nullptr);
                          }),
      mPrefsView(FindControl<AudioDevicePrefsView>("AudioDevicePrefsView")) {
    PutTitle("AudioHardwareOutlineBox", "AudioHardwareTitle");
}

void AudioHardwarePreferencePage::CommitProps() { ML::AudioSupport::SaveCurrentSettingsIO(); }
void AudioHardwarePreferencePage::CancelProps() { mPrefsView->Cancel(); }

}  // namespace RWT::Frontend
