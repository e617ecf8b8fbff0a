#pragma once

#include <string>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/workspace/qelworkspace/Workspace.h"

namespace qelworkspace::workspace {
// Where a panel stands at first. `other` is an earlier row of the table.
struct PanelPlace {
    enum Where { Left, Right, Below, Behind };
    std::string tabType;
    Where where;
    std::string other;
    int size;
};

// The saved workspaces, a file each in <PrefDir>/SavedWorkspaces: places and states of the panels as the user
// left them.
class ManagerBase {
public:
    ManagerBase(Workspace&, std::vector<PanelPlace> defaultLayout);
    // "Default" first
    std::vector<UTF16String> GetNames() const;
    UTF16String GetCurrentName() const;
    // panels of both layouts stay alive and move
    void Open(UTF16String const& name);
    // the current one back to the default layout
    void Reset();
    ZKL::Result Save();
    // one plain file name, else a failure
    ZKL::Result SaveAs(UTF16String const& name);
    ZKL::Result Remove(UTF16String const& name);
};
}  // namespace qelworkspace::workspace
