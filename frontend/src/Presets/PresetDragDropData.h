#pragma once

#include <vector>

#include "platform/core/ShortNames.h"

namespace RWT::Frontend {

// The presets that a drag out of the preset tree carries, as a text under "RWT_PresetDrag".
class PresetDragDropData {
public:
    bool AddPreset(Guid const& preset);
    std::vector<Guid> const& GetPresetList() const { return mPresets; }

    // Ids with a blank between them.
    UTF16String SerializeOut() const;
    // Adds to the list. Two blanks in a row end the reading.
    void SerializeIn(UTF16String const& text);

private:
    std::vector<Guid> mPresets;
};

}  // namespace RWT::Frontend
