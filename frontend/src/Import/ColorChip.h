#pragma once

#include "platform/toolkit/qelui/sketchling/Sketchling.h"
#include "platform/toolkit/qelui/ui/Node.h"

namespace RWT::Frontend {

// A view filled with a colour that belongs to somebody else, within a fine black line.
class ColorChip : public qelui::ui::UI_SubView {
public:
    explicit ColorChip(qelui::sketchling::ColorRGBA* color) : mColor(color) {}

    void SetColor(qelui::sketchling::ColorRGBA* color);
    qelui::sketchling::ColorRGBA* GetColor() const { return mColor; }

    void UI_Draw(qelui::sketchling::Sketchling* context) const override;

private:
    qelui::sketchling::ColorRGBA* mColor;
};

}  // namespace RWT::Frontend
