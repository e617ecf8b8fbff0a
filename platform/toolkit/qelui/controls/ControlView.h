#pragma once

#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/toolkit/qelui/sketchling/Sketchling.h"
#include "platform/toolkit/qelui/ui/Message.h"
#include "platform/toolkit/qelui/ui/Node.h"

namespace qelui::ui {
class UI_Dialog;
}

namespace qelui::controls {

class UI_ControlMessage : public ui::Message {
public:
    using Message::Message;
};

// Popups, text fields, numbers.
class UI_ControlChangedMessage : public UI_ControlMessage {
public:
    using UI_ControlMessage::UI_ControlMessage;
};

// What every button sends, links and check boxes too.
class UI_ButtonChangedMessage : public UI_ControlChangedMessage {
public:
    using UI_ControlChangedMessage::UI_ControlChangedMessage;
};

// Text fields begin with the focus, end with Return or when the focus goes, and cancel with Escape.
class UI_InteractiveControlChangedMessage : public UI_ControlMessage {
public:
    enum Change { kBegin = 0, kChange = 1, kEnd = 2, kCancel = 3 };
    explicit UI_InteractiveControlChangedMessage(ui::UI_Node* control, int change = kChange)
        : UI_ControlMessage(control), mChange(change) {}

    int GetChangeMessage() const { return mChange; }

private:
    int mChange;
};

// Asks for a picture. Unanswered: no picture.
class UI_PictureSupplyMessage : public ui::Message {
public:
    using Message::Message;

    void SetImage(Ptr<sketchling::ImageInterface> image) { mImage = std::move(image); }
    Ptr<sketchling::ImageInterface> const& GetImage() const { return mImage; }

private:
    Ptr<sketchling::ImageInterface> mImage;
};

class UI_ControlView : public ui::UI_SubView {
public:
    // One function each; a new one replaces it. They run for the user's changes only, never for a setter.
    void NotifyWhenChanged(ui::MessageFunction);
    void NotifyWhenChangedInteractively(ui::MessageFunction);  // while the user changes it: sliders, text, numbers
    void ReplaceColor(unsigned long id, unsigned long replacement);  // this control draws with the other colour

protected:
    void NotifyChanged(ui::Message&);
    void NotifyChangedInteractively(int change);
    sketchling::ColorRGBA GetColor(unsigned long id) const;  // the replacement's when there is one
    SizeF MeasureContent() const override;
    UI_Node* FocusLeafInText();  // for controls with a text field: the leaf lies in an OS_EditText

private:
    friend class ui::UI_Dialog;
    struct Rare {
        ui::MessageFunction changed, interactive;
        std::function<void()> dialogAction;  // after the control's own function
        std::vector<std::pair<unsigned long, unsigned long>> colors;
        Ptr<ui::UI_Node> editText;
    };
    Rare& GetRare();

    std::unique_ptr<Rare> mRare;
};

}  // namespace qelui::controls
