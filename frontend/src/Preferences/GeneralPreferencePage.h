#pragma once

#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/encoding/foundation/PreferenceKeys.h"
#include "platform/toolkit/qelui/controls/Buttons.h"
#include "platform/toolkit/qelui/controls/Choices.h"
#include "platform/toolkit/qelui/controls/Display.h"
#include "platform/toolkit/qelui/dialogs/PagedDialog.h"

namespace RWT::Frontend {

// Said on the station of the General page when the user has confirmed the preferences.
struct ApplicationPreferenceChanged {};

// How the queue runs, where outputs go, and what decodes films. Nothing but the warnings changes before OK.
class GeneralPreferencePage : public qelui::dialogs::UI_ArchivedPageBase {
public:
    explicit GeneralPreferencePage(unsigned pageId);
    ~GeneralPreferencePage() override;

    void CommitProps() override;
    ImmutableString GetStationID() const { return mStationID; }

private:
    void OnResetAllwarnings(qelui::controls::UI_ButtonChangedMessage*);
    void OnButtonBrowseOutputLocation(qelui::controls::UI_ButtonChangedMessage*);
    bool IsChecked(char const* checkbox);
    void EnableDependentControls();
    void ShowNumber(char const* field, char const* checkbox, foundation::Preference<double> const& preference);
    void SaveNumber(char const* field, char const* checkbox, foundation::Preference<double> const& preference);
    void LogUsage();

    ImmutableString const mStationID;
    std::vector<bool> mChecksAtOpening;
    bool mNativeLoadAtOpening;
    Guid mRendererAtOpening;
};

}  // namespace RWT::Frontend
