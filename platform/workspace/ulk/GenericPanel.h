#pragma once

#include <functional>
#include <string>

#include "platform/core/ShortNames.h"
#include "platform/toolkit/ShortNames.h"
#include "platform/toolkit/qelui/utility/Menu.h"
#include "platform/toolkit/qelui/utility/ResourceManager.h"
#include "platform/workspace/qelworkspace/TabPanel.h"
#include "platform/workspace/qelworkspace/TabTypes.h"
#include "platform/workspace/qelworkspace/Workspace.h"

namespace ulk::workspace {
using namespace qelworkspace::workspace;

class GenericPanel;

// What a panel does. The panel owns it.
class GenericPanelController : public virtual qelcore::utility::RefCountedObject {
public:
    explicit GenericPanelController(GenericPanel* panel) : mPanel(panel) {}
    TabPanel* GetTabPanel() const;
    // the controls are there
    virtual void ConnectControls() {}
    // for a node of the layout; empty: the toolkit makes it
    virtual Ptr<UI_Node> CreateCustomNode(UTF16String const&) { return {}; }
    virtual void PopulateFlyoutMenu(OS_Menu&) {}
    virtual bool DoFlyoutMenuCommand(unsigned) { return false; }

private:
    GenericPanel* mPanel;
};

// A panel built from a layout.
class GenericPanel : public TabPanel {
public:
    // commands of the panel menu
    enum { kMaximize = -6, kClose = -3 };

    using TabPanel::TabPanel;
    // kept until the panel goes
    void SetController(Ptr<GenericPanelController> controller) { mController = std::move(controller); }
    Ptr<GenericPanelController> GetController() const { return mController; }
    // asks the controller's CreateCustomNode for every node; the root fills the panel
    void CreateControls(ResourceManager const* resources, std::string const& layoutName);
    // "Maximize Panel" and "Close Panel", then the controller's entries
    void PopulateFlyoutMenu(OS_Menu& menu) override;
    // its own two, then the controller's
    bool DoFlyoutMenuCommand(unsigned id) override;

private:
    Ptr<GenericPanelController> mController;
};

// Makes the panels of one type. Constructing it adds the type, destroying removes it.
class GenericPanelCreatorBase : public TabCreator {
public:
    // the resource manager is asked for when a panel is made, never at load
    GenericPanelCreatorBase(std::string tabType, std::string titleKey, int windowMenuId, std::string layoutName,
                            std::function<ResourceManager const*()> getResourceManager);
    ~GenericPanelCreatorBase() override;
    GenericPanelCreatorBase(GenericPanelCreatorBase const&) = delete;
    GenericPanelCreatorBase& operator=(GenericPanelCreatorBase const&) = delete;

    // panel, controller, its attachment, controls, ConnectControls
    Ptr<TabPanel> CreateTabPanel(Workspace* workspace, WorkspaceFrameBase* frame) const override;

protected:
    virtual Ptr<GenericPanel> CreatePanel(Workspace* workspace, WorkspaceFrameBase* frame, UTF16String const& title,
                                          std::string const& tabType) const = 0;
    virtual Ptr<GenericPanelController> CreateController(GenericPanel* panel) const = 0;

private:
    std::string mTabType;
    std::string mTitleKey;
    std::string mLayoutName;
    std::function<ResourceManager const*()> mGetResourceManager;
};

template <class Controller, class Panel> class GenericPanelCreator : public GenericPanelCreatorBase {
public:
    using GenericPanelCreatorBase::GenericPanelCreatorBase;

protected:
    Ptr<GenericPanel> CreatePanel(Workspace* workspace, WorkspaceFrameBase* frame, UTF16String const& title,
                                  std::string const& tabType) const override {
        return new Panel(workspace, frame, title, tabType);
    }
    Ptr<GenericPanelController> CreateController(GenericPanel* panel) const override { return new Controller(panel); }
};
}  // namespace ulk::workspace
