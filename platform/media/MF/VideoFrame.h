#pragma once

#include <cstdint>
#include <vector>

#include "platform/core/ZKL/Interface.h"

namespace MF {
// never changed once it is made: a new picture is a new object
class IVideoFrame : public virtual ZKL::ZKLUnknown {
public:
    IVideoFrame(int width, int height, std::vector<std::uint8_t> pixels);
    ZKL::ParamRect<int> GetBounds() const;
    int GetRowBytes() const;
    // the toolkit's kBGRA; the first row is the BOTTOM row of the picture
    void const* GetPixels() const;
};
}  // namespace MF
