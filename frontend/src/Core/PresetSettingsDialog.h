#pragma once

#include "platform/core/ShortNames.h"
#include "platform/services/RWTUI/SettingsDialog.h"
#include "platform/toolkit/ShortNames.h"

namespace RWT::Frontend {

// Runs the export settings dialog once. True when the user accepted; only then `settings` has changed. Of a preset
// whose format is not there he reads in a box.
bool RunSettingsDialog(UI_Node* owner, UTF16String const& title, ExportSettings& settings);

// The same on a preset alone, with its name. One that cannot be changed is only shown.
bool RunPresetSettingsDialog(UI_Node* owner, EncoderHost::IPresetRef& preset, UTF16String& name, bool canChange);

}  // namespace RWT::Frontend
