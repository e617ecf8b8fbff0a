/*
 * Gathers the ids of dragged presets and turns them into one text and back.
 */
#include "frontend/src/Presets/PresetDragDropData.h"

#include <algorithm>
#include <string_view>

namespace RWT::Frontend {

bool PresetDragDropData::AddPreset(Guid const& preset) {
    mPresets.push_back(preset);
    return true;
}

UTF16String PresetDragDropData::SerializeOut() const {
    UTF16String text;
    for (Guid const& preset : mPresets) text += (text.empty() ? u"" : u" ") + preset.AsString();
    return text;
}

void PresetDragDropData::SerializeIn(UTF16String const& text) {
    std::u16string_view rest = text;
    while (!rest.empty() && rest.front() != u' ') {
        std::size_t const end = std::min(rest.find(u' '), rest.size());
        mPresets.push_back(Guid::StringToGUID(rest.substr(0, end)));
        // The last id has no blank behind it, so the cut is limited to what is left: of "A B" it
        // takes 2 characters, then 1.
        rest.remove_prefix(std::min(end + 1, rest.size()));
    }
}

}  // namespace RWT::Frontend
