#pragma once

#include <functional>
#include <string>

#include "platform/core/ShortNames.h"
#include "platform/toolkit/ShortNames.h"
#include "platform/toolkit/qelui/ui/Node.h"
#include "platform/toolkit/qelui/utility/Menu.h"
#include "platform/toolkit/qelui/utility/ResourceManager.h"
#include "platform/workspace/qelworkspace/TabPanel.h"
#include "platform/workspace/qelworkspace/TabTypes.h"
#include "platform/workspace/qelworkspace/Workspace.h"

namespace ulk::workspace {
using namespace qelworkspace::workspace;

class GenericPanelController;

// a panel built from a layout
class GenericPanel : public TabPanel {
public:
    using TabPanel::TabPanel;
    // kept until the panel goes
    void SetController(Ptr<GenericPanelController>);
    Ptr<GenericPanelController> GetController() const;
    // asks the controller's CreateCustomNode for every node; the root fills the panel
    void CreateControls(ResourceManager const*, std::string const& layoutName);
    // "Maximize Panel" with command -6, "Close Panel" with -3, then the controller's entries
    void PopulateFlyoutMenu(OS_Menu&) override;
    // asks the controller
    bool DoFlyoutMenuCommand(unsigned id) override;
};
class GenericPanelController : public virtual qelcore::utility::RefCountedObject {
public:
    // plain pointer: the panel owns the controller
    explicit GenericPanelController(GenericPanel*);
    TabPanel* GetTabPanel() const;
    virtual void ConnectControls();
    // empty: the toolkit makes the node
    virtual Ptr<UI_Node> CreateCustomNode(UTF16String const& kind);
    virtual void PopulateFlyoutMenu(OS_Menu&);
    virtual bool DoFlyoutMenuCommand(unsigned id);
};

// constructing it adds the type, destroying removes it
class GenericPanelCreatorBase : public qelworkspace::workspace::TabCreator {
public:
    GenericPanelCreatorBase(std::string tabType, char const* titleKey, int windowMenuId, std::string layoutName,
                            // called late, never at load
                            std::function<ResourceManager const*()> getResourceManager);
    ~GenericPanelCreatorBase() override;
    // 7.101, in this order: CreatePanel, CreateController, SetController, CreateControls, ConnectControls
    Ptr<TabPanel> CreateTabPanel(Workspace*, WorkspaceFrameBase*) const override;

protected:
    virtual Ptr<GenericPanel> CreatePanel(Workspace*, WorkspaceFrameBase*, UTF16String const& title,
                                          std::string const& tabType) const = 0;
    virtual Ptr<GenericPanelController> CreateController(GenericPanel*) const = 0;
};
template <class Controller, class Panel>
class GenericPanelCreator : public GenericPanelCreatorBase { /* the last two: new Panel(...), new Controller(panel) */
};
}  // namespace ulk::workspace
