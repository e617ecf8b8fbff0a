#include "platform/services/qelmediabrowser/Provider.h"

#include "platform/services/qelmediabrowser/Folder.h"

namespace MBC {
bool ProviderWrapper::OnMenuItemID(unsigned, std::vector<UTF16String> const&) const { return false; }
bool ProviderWrapper::OnMenuItemIDStatus(unsigned, std::vector<UTF16String> const&, bool&) const { return false; }
bool ProviderWrapper::HasProjectItems() const { return false; }
bool ProviderWrapper::AcceptsProjectItem(UTF16String const&) const { return false; }
}  // namespace MBC

namespace qelmediabrowser {
Ref<BE::IProjectItem> GetProjectItemFromProvider(UTF16String const& address, MBC::ProviderWrapper const* provider) {
    auto const* const folder = dynamic_cast<Folder const*>(provider);
    return folder ? folder->FindItem(address) : Ref<BE::IProjectItem>();
}
}  // namespace qelmediabrowser
