#pragma once

#include <functional>
#include <memory>
#include <string>

#include "platform/toolkit/qelui/sketchling/Sketchling.h"

namespace qelui::ui {
class Theme {
public:
    static Theme* Get();
    // 0.0 (the default, dark) to 0.5
    void SetBrightness(float);
    // restyles all windows, then calls the installed functions
    void NotifyThemeChanged();
    // unknown id: the text colour
    sketchling::ColorRGBA Color(unsigned long id) const;
    // UIF::ColorManager
    void AddColor(unsigned long id, sketchling::ColorRGBA dark, sketchling::ColorRGBA bright);
};
// may have been emptied: test before the call
void InstallThemeChangedFunction(std::shared_ptr<std::function<void()>>);
// Theme::Get()->Color(id)
sketchling::ColorRGBA GetColor(unsigned long id);
// 1: one picture serves all themes, so no "_D" files
int GetIconType();
// 0 normal, 2 bold hints
std::string GetFontName(int font);
float GetFontSize(int font);
}  // namespace qelui::ui
namespace qelui::skins::core::utilities {
unsigned long GetContentBackgroundColorID(), GetFocusColorID(), GetDefaultTextDisabledColorID();
}
