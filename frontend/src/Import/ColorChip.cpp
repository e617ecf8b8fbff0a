/*
 * Paints a colour that it only points to. The colour is read at each drawing, so it must live as
 * long as the chip uses it, and a change made through the pointer shows only at the next drawing.
 */
#include "frontend/src/Import/ColorChip.h"

namespace RWT::Frontend {
using namespace qelui::sketchling;

void ColorChip::SetColor(ColorRGBA* color) {
    mColor = color;
    UI_Invalidate();
}

void ColorChip::UI_Draw(Sketchling* context) const {
    RectF const area = UI_GetLocalRectF();
    // Null leaves just the outline.
    if (mColor) context->GetSurface()->FillRect(area, *mColor);
    Ptr<PathInterface> const outline = context->GetSupplier()->MakePath();
    outline->MoveTo({area.x, area.y});
    outline->LineTo({area.x, area.y + area.height});
    outline->LineTo({area.x + area.width, area.y + area.height});
    outline->LineTo({area.x + area.width, area.y});
    outline->Close();
    constexpr float kFine = 0.25f;
    context->GetSurface()->StrokePath(context->GetSupplier()->MakePen({0, 0, 0, 1}, kFine).get(), outline.get());
}

}  // namespace RWT::Frontend
