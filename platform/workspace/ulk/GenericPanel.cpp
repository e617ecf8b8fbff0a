/*
 * Builds panels from layout texts and answers their panel menu. A creator enters itself in the
 * table of tab types and, when asked for a panel, joins it with a controller before the controls
 * are built. From then on the panel deals with its own two menu commands and passes the others to
 * the controller.
 */
#include "platform/workspace/ulk/GenericPanel.h"

#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/toolkit/qelui/ui/NodeBuilder.h"

namespace ulk::workspace {

// Defined here because the header knows GenericPanel only by name at that point, and the
// conversion to its base needs the whole class.
TabPanel* GenericPanelController::GetTabPanel() const { return mPanel; }

void GenericPanel::CreateControls(ResourceManager const* resources, std::string const& layoutName) {
    std::string layout;
    qelcore::config::Require(resources && resources->Load(layoutName, "xml", layout), layoutName.c_str());
    Ptr<UI_Node> const root = qelui::ui::UI_NodeBuilder::Build(layout, [this](UTF16String const& kind) {
        return mController ? mController->CreateCustomNode(kind) : Ptr<UI_Node>();
    });
    qelcore::config::Require(root, layoutName.c_str());
    // The panel first takes the size of the layout, then the root takes the panel's rectangle, so
    // that both agree when the binding is set.
    UI_SetLocalRectF(root->UI_GetLocalRectF());
    ChildPushBack(root);
    root->UI_SetLocalRectF(UI_GetLocalRectF());
    root->UI_SetLayoutBinding(qelui::ui::kFollowBoth);
}

void GenericPanel::PopulateFlyoutMenu(OS_Menu& menu) {
    menu.AppendItem(qelcore::ZString("$$$/ulk/Panel/Maximize=Maximize Panel"), kMaximize);
    menu.AppendItem(qelcore::ZString("$$$/ulk/Panel/Close=Close Panel"), kClose);
    if (mController) mController->PopulateFlyoutMenu(menu);
}

bool GenericPanel::DoFlyoutMenuCommand(unsigned id) {
    // The menu's ids are negative but arrive unsigned: with 32 bits kClose, -3, comes as
    // 4294967293, and the cast turns it back.
    if (int(id) == kClose) {
        GetWorkspace()->ClosePanel(this);
    } else if (int(id) == kMaximize) {
        // ToggleMaximization() is not told which panel is meant, so this one gets the focus first.
        GetWorkspace()->SetFocusedTabPanel(this);
        GetWorkspace()->ToggleMaximization();
    } else {
        return mController && mController->DoFlyoutMenuCommand(id);
    }
    return true;
}

GenericPanelCreatorBase::GenericPanelCreatorBase(std::string tabType, std::string titleKey, int windowMenuId,
                                                 std::string layoutName,
                                                 std::function<ResourceManager const*()> getResourceManager)
    : mTabType(std::move(tabType)),
      mTitleKey(std::move(titleKey)),
      mLayoutName(std::move(layoutName)),
      mGetResourceManager(std::move(getResourceManager)) {
    // The members are used since the parameters have been moved from. The table gets a plain
    // pointer to this creator, which the destructor has to take out again.
    TabTypes::Get().Add({mTabType, mTitleKey, windowMenuId, this});
}

GenericPanelCreatorBase::~GenericPanelCreatorBase() { TabTypes::Get().Remove(this); }

Ptr<TabPanel> GenericPanelCreatorBase::CreateTabPanel(Workspace* workspace, WorkspaceFrameBase* frame) const {
    Ptr<GenericPanel> const panel = CreatePanel(workspace, frame, qelcore::ZString(mTitleKey), mTabType);
    Ptr<GenericPanelController> const controller = CreateController(panel.get());
    // This must come before CreateControls(), which asks the controller for custom nodes. Without
    // it they would be left to the toolkit.
    panel->SetController(controller);
    panel->CreateControls(mGetResourceManager(), mLayoutName);
    controller->ConnectControls();
    return panel;
}

}  // namespace ulk::workspace
