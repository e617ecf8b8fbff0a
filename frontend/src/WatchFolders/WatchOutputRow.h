#pragma once

#include <vector>

#include "frontend/src/Commands/WatchFolderCommand.h"
#include "frontend/src/Core/PopupLink.h"
#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/Station.h"
#include "platform/encoding/RWTWatchFolder/WatchFolder.h"
#include "platform/media/ML/Exporter.h"
#include "platform/services/RWTUI/PresetChoice.h"
#include "platform/toolkit/qelui/controls/MultiColumnTreeRow.h"

namespace RWT::Frontend {

class WatchUI;

// The row of one output of a watch folder: format, preset and output folder. What the user picks here becomes a command
// for all selected outputs when this one is among them; the engine then tells the rows what has changed.
class WatchUIOutputItem : public qelui::controls::UI_MultiColumnTreeRow, public ZKL::Listener {
public:
    WatchUIOutputItem(WatchUI* tree, Ref<RWTWatchFolder::IWatchFolder> folder, Guid const& output);

    WatchFolderOutputID GetID() const { return {mWatchFolder->GetGuid(), mOutputGuid}; }
    EncoderHost::IPresetRef GetPreset() const { return mPresets.GetPreset(); }

    void InsertViews();
    // WatchOutputRowSettings.cpp: the export settings dialog on this output, or on all that are selected with it
    void LaunchEncodeSettingsDlgHelper();
    void ListenToMessage(ZKL::Message const& message) override;

private:
    // The outputs that a change in this row means.
    std::vector<WatchFolderOutputID> GetTargets();
    void SetFormat(UTF16String const& name);
    void SetOutput(UTF16String const& path);
    void LaunchSelectFolderDlg(qelui::controls::UI_ControlChangedMessage* message);
    Dir AskForOutputFolder(std::vector<WatchFolderOutputID> const& targets);

    void LaunchEncodeSettingsDlg(qelui::controls::UI_ControlChangedMessage*) { LaunchEncodeSettingsDlgHelper(); }

    // WatchOutputRowPresets.cpp
    void SetPreset(EncoderHost::IPresetRef preset);
    void ShowPreset();
    void OnUpdatePresetList();
    void UpdatePresetListSelection();
    void FormatButtonClicked(qelui::controls::UI_ControlChangedMessage* message);
    void PresetButtonClicked(qelui::controls::UI_ControlChangedMessage* message);

    Ref<RWTWatchFolder::IWatchFolder> mWatchFolder;
    WatchUI* mWatchUI;
    Guid mOutputGuid;
    PresetChoice mPresets;
    Ptr<PopupLink> mFormatColView;
    Ptr<PopupLink> mSettingsColView;
    Ptr<PopupLink> mOutputColView;
};

}  // namespace RWT::Frontend
