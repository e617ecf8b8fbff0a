/*
 * Declares a workspace tab that other code reaches through a static pointer, and the nested
 * creator that makes it. The constructor sets that pointer and the destructor clears it, so a
 * caller has to test it before use.
 */
#pragma once

#include "platform/workspace/qelworkspace/TabTypes.h"
#include "platform/workspace/qelworkspace/ToolsTab.h"

namespace RWT::Frontend {

// The strip with the workspaces. The application offers it.
class ToolsPanel : public qelworkspace::sharedui::ToolsTab {
public:
    static std::string const TabType;

    ToolsPanel(qelworkspace::workspace::ManagerBase& manager, qelworkspace::workspace::Workspace* workspace,
               qelworkspace::workspace::WorkspaceFrameBase* frame, UTF16String const& title);

    static ToolsPanel* GetInstance() { return sInstance; }  // the one made last; null without one
    static void ExecuteCommandIfEnabled(char const* commandName);
    // The result is empty for every kind.
    Ptr<UI_Node> CreateCustomNode(UTF16String const&) const { return {}; }

    class TabCreator : public qelworkspace::workspace::TabCreator {
    public:
        explicit TabCreator(qelworkspace::workspace::ManagerBase& manager) : mManager(manager) {}
        Ptr<qelworkspace::workspace::TabPanel> CreateTabPanel(
            qelworkspace::workspace::Workspace* workspace,
            qelworkspace::workspace::WorkspaceFrameBase* frame) const override;

    private:
        // Only a reference: the manager must outlive the creator, which passes it to each panel it
        // makes.
        qelworkspace::workspace::ManagerBase& mManager;
    };

protected:
    ~ToolsPanel() override { sInstance = nullptr; }

private:
    static ToolsPanel* sInstance;
};

}  // namespace RWT::Frontend
