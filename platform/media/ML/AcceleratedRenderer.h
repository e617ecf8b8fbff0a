#pragma once

#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/Interface.h"

namespace ML {
// A device of this machine that ffmpeg can decode with.
class IAcceleratedRendererModule : public virtual ZKL::ZKLUnknown {
public:
    // The same order for the whole run; often empty. Waits while the machine is still being asked.
    static std::vector<Ref<IAcceleratedRendererModule>> GetModules();

    // the same on every machine
    virtual Guid GetID() const = 0;
    // "VAAPI"
    virtual UTF16String GetDisplayName() const = 0;
    // "vaapi": what ffmpeg's -hwaccel takes
    virtual UTF8String GetDecoderOption() const = 0;
};

// The empty id means software only. At first the one that the backend's properties hold.
Guid GetCurrentAcceleratedSequenceRendererID();
void SetCurrentAcceleratedSequenceRendererID(Guid const& id);
// Empty when there is no such device.
UTF16String AcceleratedRendererDisplayName(Guid const& id);
}  // namespace ML
