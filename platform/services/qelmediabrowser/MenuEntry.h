#pragma once

#include <functional>
#include <list>
#include <memory>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/media/BE/Project.h"
#include "platform/services/qelmediabrowser/Provider.h"

namespace MBC {
struct MenuEntry {
    unsigned id;
    UTF16String text;
    // all three may be empty
    std::function<bool(std::vector<UTF16String> const& paths)> enabledCheck;
    std::function<void(std::vector<UTF16String> const& paths)> pathHandler;
    // nobody calls it
    std::function<void(std::list<Ref<BE::IProjectItem>> const&)> projectItemHandler;
};
}  // namespace MBC
namespace qelmediabrowser {
// the frontend's entries of the context menu
class MenuEntryHandler : public virtual qelcore::utility::RefCountedObject {
public:
    // shown in this order
    virtual std::vector<MBC::MenuEntry> GetDefaultContextMenuEntries() const = 0;
    // the entry chosen; empty: unknown
    virtual std::shared_ptr<MBC::MenuEntry> GetMenuEntryByID(unsigned id) const = 0;
    virtual bool OnMenuEntryStatus(MBC::MenuEntry const&, std::vector<UTF16String> const& paths,
                                   MBC::ProviderWrapper const*) = 0;
    virtual bool OnMenuEntry(MBC::MenuEntry const&, std::vector<UTF16String> const& paths,
                             MBC::ProviderWrapper const*) = 0;
};
}  // namespace qelmediabrowser
