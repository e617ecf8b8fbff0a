#pragma once

namespace qelui::native {

// The texts of layout files, and those that Qt brings itself, go through core's localizer from now on.
void TranslateLayouts();

}  // namespace qelui::native
