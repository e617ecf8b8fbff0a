/*
 * Keeps the settings in a sorted map that never stores an empty text, so an empty result from Get
 * can only mean that the setting is absent.
 */
#include "platform/media/MF/ExporterParams.h"

namespace MF {

UTF8String IExporterParamContainer::Get(UTF8String const& id) const {
    auto const found = mTexts.find(id);
    return found == mTexts.end() ? UTF8String() : found->second;
}

void IExporterParamContainer::Set(UTF8String const& id, UTF8String const& value) {
    if (value.empty())
        mTexts.erase(id);
    else
        mTexts.insert_or_assign(id, value);
}

std::vector<UTF8String> IExporterParamContainer::GetIDs() const {
    std::vector<UTF8String> ids;
    ids.reserve(mTexts.size());
    for (auto const& [id, text] : mTexts) ids.push_back(id);
    return ids;
}

Ref<IExporterParamContainer> IExporterParamContainer::Copy() const {
    // The copy has a map of its own, so later changes to one do not reach the other.
    return Ref<IExporterParamContainer>(new IExporterParamContainer(*this));
}

}  // namespace MF
