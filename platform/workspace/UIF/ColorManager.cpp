#include "platform/workspace/UIF/ColorManager.h"

#include "platform/toolkit/qelui/ui/Theme.h"

namespace UIF {

void ColorManager::Initialize() {
    constexpr unsigned long kProgressTrack = 5000012;
    constexpr unsigned long kDisabledText = 5000018;
    auto const grey = [](float level) { return qelui::sketchling::ColorRGBA{level, level, level, 1}; };
    qelui::ui::Theme& theme = *qelui::ui::Theme::Get();
    theme.AddColor(kProgressTrack, grey(0.10f), grey(1.00f));
    theme.AddColor(kDisabledText, grey(0.60f), grey(0.37f));
}

}  // namespace UIF
