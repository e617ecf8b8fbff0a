#pragma once

#include "frontend/src/Panels/BasePanelController.h"
#include "platform/core/ZKL/Station.h"

namespace RWT::Frontend {

// A panel that can be opened and docked, and shows nothing.
class InspectorPanelController : public BasePanelController, public ZKL::Listener {
public:
    explicit InspectorPanelController(ulk::workspace::GenericPanel* panel);

    Ptr<UI_Node> CreateCustomNode(UTF16String const& kind) override;
    void ListenToMessage(ZKL::Message const&) override {}
};

class InspectorUI : public UI_SubView, public ZKL::Listener {
public:
    void Init(ulk::workspace::GenericPanel*) {}
    void UI_Draw(qelui::sketchling::Sketchling*) const override {}
    void ListenToMessage(ZKL::Message const&) override {}
};

// The frontend object owns it.
class InspectorUIManager : public virtual RefCountedObject, public ZKL::Listener {
public:
    void Initialize() {}
    void ListenToMessage(ZKL::Message const&) override {}
};

}  // namespace RWT::Frontend
