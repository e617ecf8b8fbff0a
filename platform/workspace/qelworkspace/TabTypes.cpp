/*
 * Holds the process-wide list of panel types, sorted by windowMenuId as they are added.
 */
#include "platform/workspace/qelworkspace/TabTypes.h"

#include <algorithm>

namespace qelworkspace::workspace {

TabTypes& TabTypes::Get() {
    // never deleted: creators that are statics take themselves out late
    static TabTypes& types = *new TabTypes;
    return types;
}

void TabTypes::Add(TabType type) {
    if (Find(type.tabType)) return;
    // Equal ids keep the order in which they were added: a second 20 put into 10, 20, 30 lands
    // between 20 and 30.
    mTypes.insert(std::ranges::upper_bound(mTypes, type.windowMenuId, {}, &TabType::windowMenuId), std::move(type));
}

void TabTypes::Remove(TabCreator const* creator) {
    std::erase_if(mTypes, [creator](TabType const& type) { return type.creator == creator; });
}

TabType const* TabTypes::Find(std::string const& tabType) const {
    auto const found = std::ranges::find(mTypes, tabType, &TabType::tabType);
    // Points into the vector, so it is good only until the next Add or Remove.
    return found == mTypes.end() ? nullptr : &*found;
}

}  // namespace qelworkspace::workspace
