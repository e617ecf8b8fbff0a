#pragma once

#include "platform/core/ShortNames.h"
#include "platform/toolkit/qelui/controls/ControlView.h"
#include "platform/toolkit/qelui/ui/Node.h"

namespace qelui::controls {
class UI_ScrollView : public UI_ControlView {
public:
    ui::UI_SubView* GetContentView() const;
    // scroll bars come and go by themselves
    RectF GetContentRectF() const;
    void SetContentRectF(RectF const&);
    void Update();
};
}  // namespace qelui::controls
