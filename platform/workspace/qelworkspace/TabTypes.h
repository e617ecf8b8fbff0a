#pragma once

#include <string>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/workspace/qelworkspace/TabPanel.h"
#include "platform/workspace/qelworkspace/Workspace.h"

namespace qelworkspace::workspace {
class TabCreator {
public:
    virtual ~TabCreator() = default;
    virtual Ptr<TabPanel> CreateTabPanel(Workspace*, WorkspaceFrameBase*) const = 0;
};

struct TabType {
    std::string tabType;
    std::string titleKey;
    int windowMenuId;
    TabCreator const* creator;
};

// Every panel type that can be opened. Filled by static objects before main() and at run time (extensions,
// 7.108).
class TabTypes {
public:
    // made on first use
    static TabTypes& Get();
    // a type already there: the first one stays
    void Add(TabType);
    void Remove(TabCreator const*);
    // in the order of windowMenuId
    std::vector<TabType> const& GetAll() const;
};

}  // namespace qelworkspace::workspace
