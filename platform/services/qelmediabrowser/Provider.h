#pragma once

#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/media/BE/Project.h"

namespace MBC {
// Where the items shown come from: a folder (this class), or a project that was opened in the browser.
class ProviderWrapper {
public:
    virtual ~ProviderWrapper() = default;
    // True when it has done what the entry stands for. For 'MBCR' a project reveals its own file.
    virtual bool OnMenuItemID(unsigned id, std::vector<UTF16String> const& paths) const;
    // True when it has answered; otherwise the entry itself is asked.
    virtual bool OnMenuItemIDStatus(unsigned id, std::vector<UTF16String> const& paths, bool& enabled) const;
    // Whether it can give project items for what it shows.
    virtual bool HasProjectItems() const;
    // True for sequences and clips, false for bins.
    virtual bool AcceptsProjectItem(UTF16String const& path) const;
};
}  // namespace MBC
// Empty when the provider has no item under that address.
namespace qelmediabrowser {
Ref<BE::IProjectItem> GetProjectItemFromProvider(UTF16String const& address, MBC::ProviderWrapper const* provider);
}
