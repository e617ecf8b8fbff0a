/*
 * Takes over the pixel buffer and insists on its exact size: 320 by 180 needs 230,400 bytes.
 */
#include "platform/media/MF/VideoFrame.h"

#include "platform/core/qelcore/Error.h"

namespace MF {

IVideoFrame::IVideoFrame(int width, int height, std::vector<std::uint8_t> pixels)
    : mWidth(width), mHeight(height), mPixels(std::move(pixels)) {
    // Checks the member, since the parameter has already been moved from.
    qelcore::config::Require(mPixels.size() == std::size_t(mWidth) * mHeight * 4,
                             "pixels.size() == width * height * 4");
}

}  // namespace MF
