#pragma once

#include "platform/services/qelmediabrowser/MenuEntry.h"

namespace RWT::Frontend {

// The entries of the media browser's context menu. What the browser's provider answers or does itself comes first.
class MenuEntryHandlerImpl : public qelmediabrowser::MenuEntryHandler {
public:
    bool OnMenuEntry(MBC::MenuEntry const& entry, std::vector<UTF16String> const& paths,
                     MBC::ProviderWrapper const* provider) override;
    bool OnMenuEntryStatus(MBC::MenuEntry const& entry, std::vector<UTF16String> const& paths,
                           MBC::ProviderWrapper const* provider) override;
    std::vector<MBC::MenuEntry> GetDefaultContextMenuEntries() const override;
    std::shared_ptr<MBC::MenuEntry> GetMenuEntryByID(unsigned id) const override;
};

}  // namespace RWT::Frontend
