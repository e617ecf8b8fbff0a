/*
 * Fills the view's rectangle first, so that what the base class draws lands on top of the colour.
 */
#include "frontend/src/Panels/ColorView.h"

#include "platform/toolkit/qelui/ui/Theme.h"

namespace qelui::ui {

void UI_ColorView::UI_Draw(sketchling::Sketchling* context) const {
    if (mColorID != kNoColor) context->GetSurface()->FillRect(UI_GetLocalRectF(), GetColor(mColorID));
    UI_SubView::UI_Draw(context);
}

}  // namespace qelui::ui
