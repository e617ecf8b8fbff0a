#pragma once

#include <cstddef>
#include <memory>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/encoding/EncoderHost/Preset.h"
#include "platform/encoding/EncoderHost/ProxyPreset.h"
#include "platform/services/RWTUI/PresetType.h"
#include "platform/toolkit/qelui/controls/Choices.h"

namespace RWT {

// The preset of an output among all that it could have. One that is in no list is shown as "Custom".
class PresetChoice {
public:
    // The presets of a format, or those that copy files. All outputs that can have them share one object.
    struct Lists {
        std::vector<EncoderHost::ProxyPreset> user, system;
    };

    void SetPreset(EncoderHost::IPresetRef preset);
    // Somebody has changed the lists. False: the preset was in one of them and is so no more.
    bool ReadListsAnew();

    EncoderHost::IPresetRef GetPreset() const { return mPreset; }
    PresetType GetPresetType() const { return mType; }
    UTF16String GetName() const;
    Lists const& GetLists() const { return *mLists; }

    // "Custom" when the preset is that, the user's presets, the system's, with dividers between them.
    void FillPopup(qelui::controls::UI_Popup& popup) const;
    // The preset at this place of the popup; empty for a divider.
    EncoderHost::IPresetRef GetPresetAt(int position) const;

private:
    void FindPreset();

    EncoderHost::IPresetRef mPreset;
    std::shared_ptr<Lists const> mLists = std::make_shared<Lists>();
    PresetType mType = kPresetType_None;
    std::size_t mIndex = 0;  // in the list that its type tells
};

}  // namespace RWT
