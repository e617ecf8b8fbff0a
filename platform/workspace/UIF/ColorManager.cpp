/*
 * Adds two colours of the queue to the shared theme, each as a pair of opaque greys with equal
 * red, green and blue.
 */
#include "platform/workspace/UIF/ColorManager.h"

#include "platform/toolkit/qelui/ui/Theme.h"

namespace UIF {

void ColorManager::Initialize() {
    auto const grey = [](float level) { return qelui::sketchling::ColorRGBA{level, level, level, 1}; };
    qelui::ui::Theme& theme = *qelui::ui::Theme::Get();
    theme.AddColor(qelui::ui::kQueueProgressTrackColor, grey(0.10f), grey(1.00f));
    theme.AddColor(qelui::ui::kQueueDisabledTextColor, grey(0.60f), grey(0.37f));
}

}  // namespace UIF
