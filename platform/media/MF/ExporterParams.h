#pragma once

#include <map>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/Interface.h"

namespace MF {
// Settings of a format: texts under ids such as "video.width". EncoderHost knows what they mean.
class IExporterParamContainer : public virtual ZKL::ZKLUnknown {
public:
    // empty when absent
    UTF8String Get(UTF8String const& id) const;
    // An empty text takes the setting away.
    void Set(UTF8String const& id, UTF8String const& value);
    // in alphabetical order
    std::vector<UTF8String> GetIDs() const;
    Ref<IExporterParamContainer> Copy() const;
    bool operator==(IExporterParamContainer const& other) const { return mTexts == other.mTexts; }

private:
    std::map<UTF8String, UTF8String> mTexts;
};
}  // namespace MF
