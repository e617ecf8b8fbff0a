#pragma once

#include <cstdint>
#include <vector>

#include "platform/core/ZKL/Interface.h"

namespace MF {
// A picture in memory. Never changed once it is made: a new picture is a new object.
class IVideoFrame : public virtual ZKL::ZKLUnknown {
public:
    // Four bytes a pixel, blue first and alpha last; the first row is the bottom row of the picture.
    IVideoFrame(int width, int height, std::vector<std::uint8_t> pixels);

    ZKL::ParamRect<int> GetBounds() const { return {0, 0, mWidth, mHeight}; }
    int GetRowBytes() const { return mWidth * 4; }
    void const* GetPixels() const { return mPixels.data(); }

private:
    int const mWidth;
    int const mHeight;
    std::vector<std::uint8_t> const mPixels;
};
}  // namespace MF
