#pragma once

#include "platform/core/ShortNames.h"
#include "platform/toolkit/qelui/controls/ControlView.h"

namespace qelui::controls {

// Shows a part of its content view. The scroll bars come and go by themselves.
class UI_ScrollView : public UI_ControlView {
public:
    UI_ScrollView();

    ui::UI_SubView* GetContentView() const { return mContent.get(); }
    RectF GetContentRectF() const;
    void SetContentRectF(RectF const&);
    void Update();  // after the content has changed

protected:
    void MakeWidget(native::NodeWidget&) override;
    void WriteState(native::NodeWidget&) const override;
    void ReadState(native::NodeWidget&) override;
    bool IsDrawn() const override { return false; }

private:
    void TakeContent(native::NodeWidget& link);

    Ptr<ui::UI_SubView> mContent;
};

}  // namespace qelui::controls
