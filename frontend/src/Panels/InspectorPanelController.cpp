/*
 * Registers the inspector's panel type and lets its controller listen to the frontend's station,
 * though it does nothing with the messages.
 */
#include "frontend/src/Panels/InspectorPanelController.h"

#include "frontend/src/Core/PanelTypes.h"

namespace RWT::Frontend {
namespace {
PanelCreator<InspectorPanelController> const sInspectorPanelRegister(sPanelTabType_Inspector,
                                                                     "$$$/RWT/Frontend/InpsectorPanelTitle=Inspector",
                                                                     50206, "PanelContent_Inspector");
}

InspectorPanelController::InspectorPanelController(ulk::workspace::GenericPanel* panel) : BasePanelController(panel) {
    ZKL::StationUtils::AddListener(GetFrontendMain()->GetStationID(), this);
}

Ptr<UI_Node> InspectorPanelController::CreateCustomNode(UTF16String const& kind) {
    // This node draws nothing and ignores its messages; every other kind is left to the base
    // class.
    if (kind == u"InspectorUI") return new InspectorUI;
    return BasePanelController::CreateCustomNode(kind);
}

}  // namespace RWT::Frontend
