#pragma once

#include <cstdint>
#include <mutex>
#include <vector>

#include "platform/core/ZKL/Interface.h"
#include "platform/media/BE/MediaInfo.h"
#include "platform/media/MF/VideoFrame.h"

namespace RWTBatch {
// The newest picture of an encode. The encoder's thread fills it, the main thread looks.
class Preview {
public:
    // Square pixels, upright, fitted into a small frame. Without a picture all is 0.
    explicit Preview(BE::IMediaInfo const& source);

    int GetWidth() const { return mWidth; }
    int GetHeight() const { return mHeight; }
    // kBGRA, the lowest row first.
    void Store(std::vector<std::uint8_t>& pixels);

    // Somebody looks: GetFrame may make one new picture.
    void Want() { mIsWanted = true; }
    // Scaled to fit into the bounds; empty: none yet. The same object until a newer picture is wanted and there.
    Ref<MF::IVideoFrame> GetFrame(ZKL::ParamRect<int> const& bounds);

private:
    int mWidth = 0, mHeight = 0;
    std::mutex mMutex;
    std::vector<std::uint8_t> mPixels;
    bool mIsNew = false;

    // Of the main thread.
    bool mIsWanted = true;
    Ref<MF::IVideoFrame> mFrame;
    int mFrameWidth = 0, mFrameHeight = 0;
};
}  // namespace RWTBatch
