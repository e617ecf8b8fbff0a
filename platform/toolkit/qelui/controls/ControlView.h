#pragma once

#include "platform/core/ShortNames.h"
#include "platform/toolkit/qelui/sketchling/Sketchling.h"
#include "platform/toolkit/qelui/ui/Message.h"
#include "platform/toolkit/qelui/ui/Node.h"

namespace qelui::controls {

class UI_ControlMessage : public ui::Message {};
// popups, text fields …
class UI_ControlChangedMessage : public UI_ControlMessage {};
// … and what every button sends, links and check boxes too
class UI_ButtonChangedMessage : public UI_ControlChangedMessage {};
class UI_InteractiveControlChangedMessage : public UI_ControlMessage {
    // 0 begin, 1 change, 2 end (kept), 3 cancel text fields: begin with the focus, end with Return or when the focus
    // goes, cancel with Escape
public:
    int GetChangeMessage() const;
};
// unanswered: no image
class UI_PictureSupplyMessage : public ui::Message {
public:
    void SetImage(Ptr<sketchling::ImageInterface>);
};

class UI_ControlView : public ui::UI_SubView {
public:
    // the user changed it; one function, a new one replaces it
    void NotifyWhenChanged(ui::MessageFunction);
    // while the user changes it: sliders, text and number fields
    void NotifyWhenChangedInteractively(ui::MessageFunction);
    // this control draws with the other colour
    void ReplaceColor(unsigned long id, unsigned long replacement);
};

}  // namespace qelui::controls
