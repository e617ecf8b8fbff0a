#include "platform/encoding/RWTBatch/Preview.h"

extern "C" {
#include <libswscale/swscale.h>
}

#include <algorithm>
#include <cmath>
#include <utility>

namespace RWTBatch {
namespace {
// The largest size of this shape inside the frame; even, as scalers like it.
std::pair<int, int> Fit(double width, double height, int frameWidth, int frameHeight) {
    if (width <= 0 || height <= 0 || frameWidth <= 0 || frameHeight <= 0) return {0, 0};
    double const scale = std::min(frameWidth / width, frameHeight / height);
    auto const even = [](double size) { return std::max(2, int(std::lround(size / 2)) * 2); };
    return {even(width * scale), even(height * scale)};
}
}  // namespace

Preview::Preview(BE::IMediaInfo const& source) {
    constexpr int kWidth = 480, kHeight = 270;
    if (!source.hasVideo) return;
    PixelAspectRatio const ratio = source.pixelAspectRatio;
    double width = source.width, height = source.height;
    if (ratio.numerator && ratio.denominator) width *= double(ratio.numerator) / ratio.denominator;
    if (source.quarterTurns % 2) std::swap(width, height);
    std::tie(mWidth, mHeight) = Fit(width, height, kWidth, kHeight);
}

void Preview::Store(std::vector<std::uint8_t>& pixels) {
    std::scoped_lock const lock(mMutex);
    mPixels.swap(pixels);
    mIsNew = true;
}

Ref<MF::IVideoFrame> Preview::GetFrame(ZKL::ParamRect<int> const& bounds) {
    auto const [width, height] = Fit(mWidth, mHeight, bounds.right - bounds.left, bounds.bottom - bounds.top);
    if (width == 0) return {};
    bool const fits = mFrame && width == mFrameWidth && height == mFrameHeight;
    if (fits && !mIsWanted) return mFrame;
    std::vector<std::uint8_t> pixels;
    {
        std::scoped_lock const lock(mMutex);
        if (mPixels.empty()) return {};
        if (fits && !mIsNew) return mFrame;
        mIsNew = false;
        pixels = mPixels;
    }
    mIsWanted = false;
    mFrameWidth = width;
    mFrameHeight = height;
    std::vector<std::uint8_t> scaled(std::size_t(width) * std::size_t(height) * 4);
    std::uint8_t const* const from[] = {pixels.data()};
    std::uint8_t* const to[] = {scaled.data()};
    int const fromStep[] = {mWidth * 4}, toStep[] = {width * 4};
    SwsContext* const scaler = sws_getContext(mWidth, mHeight, AV_PIX_FMT_BGRA, width, height, AV_PIX_FMT_BGRA,
                                              SWS_BILINEAR, nullptr, nullptr, nullptr);
    if (!scaler) return {};
    sws_scale(scaler, from, fromStep, 0, mHeight, to, toStep);
    sws_freeContext(scaler);
    mFrame = Ref<MF::IVideoFrame>(new MF::IVideoFrame(width, height, std::move(scaled)));
    return mFrame;
}
}  // namespace RWTBatch
