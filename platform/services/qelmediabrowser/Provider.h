#pragma once

#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/media/BE/Project.h"

namespace MBC {
// Where the items shown come from: a folder (this class), or a project that was opened in the browser.
class ProviderWrapper {
public:
    virtual ~ProviderWrapper() = default;
    // true: has done it. A project reveals its file for 'MBCR'
    virtual bool OnMenuItemID(unsigned id, std::vector<UTF16String> const& paths) const;
    // true: has answered
    virtual bool OnMenuItemIDStatus(unsigned id, std::vector<UTF16String> const& paths, bool& enabled) const;
    // "has a project-item provider"
    virtual bool HasProjectItems() const;
    // sequences and clips, no bins
    virtual bool AcceptsProjectItem(UTF16String const& path) const;
};
}  // namespace MBC
// empty when it holds none
namespace qelmediabrowser {
Ref<BE::IProjectItem> GetProjectItemFromProvider(UTF16String const& address, MBC::ProviderWrapper const* provider);
}
