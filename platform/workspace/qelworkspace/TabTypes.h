#pragma once

#include <string>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/workspace/qelworkspace/TabPanel.h"

namespace qelworkspace::workspace {
// Makes the panels of one type.
class TabCreator {
public:
    virtual ~TabCreator() = default;
    virtual Ptr<TabPanel> CreateTabPanel(Workspace* workspace, WorkspaceFrameBase* frame) const = 0;
};

struct TabType {
    std::string tabType;
    std::string titleKey;
    int windowMenuId;
    TabCreator const* creator;
};

// Every panel type that can be opened. Filled by static objects before main() and at run time, for extensions.
class TabTypes {
public:
    // made on first use
    static TabTypes& Get();
    // a type already there: the first one stays
    void Add(TabType type);
    void Remove(TabCreator const* creator);
    // in the order of windowMenuId
    std::vector<TabType> const& GetAll() const { return mTypes; }
    // null when unknown
    TabType const* Find(std::string const& tabType) const;

private:
    std::vector<TabType> mTypes;
};
}  // namespace qelworkspace::workspace
