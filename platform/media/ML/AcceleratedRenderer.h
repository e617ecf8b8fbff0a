#pragma once

#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/Interface.h"

namespace ML {
// a device that ffmpeg can decode with
class IAcceleratedRendererModule : public virtual ZKL::ZKLUnknown {
public:
    // the same order for the whole run; often empty
    static std::vector<Ref<IAcceleratedRendererModule>> GetModules();
    // the same on every machine
    virtual Guid GetID() const = 0;
    // "VAAPI"
    virtual UTF16String GetDisplayName() const = 0;
    // "vaapi": EncoderHost puts -hwaccel with it before each film's -i
    virtual UTF8String GetDecoderOption() const = 0;
};
// at first the stored one; empty id: software only
Guid GetCurrentAcceleratedSequenceRendererID();
void SetCurrentAcceleratedSequenceRendererID(Guid const& id);
// Part 8.104 gives it
UTF16String AcceleratedRendererDisplayName(Guid const& id);
}  // namespace ML
