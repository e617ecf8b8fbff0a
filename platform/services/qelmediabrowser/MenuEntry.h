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
    // Each of the functions may be empty.
    std::function<bool(std::vector<UTF16String> const& paths)> enabledCheck;
    std::function<void(std::vector<UTF16String> const& paths)> pathHandler;
    std::function<void(std::list<Ref<BE::IProjectItem>> const&)> projectItemHandler;
};
}  // namespace MBC
namespace qelmediabrowser {
constexpr unsigned kImportToQueue = 0x4D424349;  // 'MBCI'

// The frontend's entries in the context menu.
class MenuEntryHandler : public virtual qelcore::utility::RefCountedObject {
public:
    // They are shown in this order.
    virtual std::vector<MBC::MenuEntry> GetDefaultContextMenuEntries() const = 0;
    // The entry that the user chose, or empty for an unknown id.
    virtual std::shared_ptr<MBC::MenuEntry> GetMenuEntryByID(unsigned id) const = 0;
    virtual bool OnMenuEntryStatus(MBC::MenuEntry const&, std::vector<UTF16String> const& paths,
                                   MBC::ProviderWrapper const*) = 0;
    virtual bool OnMenuEntry(MBC::MenuEntry const&, std::vector<UTF16String> const& paths,
                             MBC::ProviderWrapper const*) = 0;
};
}  // namespace qelmediabrowser
