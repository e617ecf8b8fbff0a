#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/encoding/EncoderHost/Encoder.h"

namespace RWTBatch {
// What ffmpeg says was wrong, and what of it users can do something with.
class Complaints {
public:
    // From the middle of a film, the first pictures may build on others that were never read. They are not used.
    // Of sound alone no picture matters, be it the cover.
    Complaints(bool beginsInTheMiddle, EncoderHost::Pictures pictures)
        : mBeginsInTheMiddle(beginsInTheMiddle), mPictures(pictures) {}

    // A line as ffmpeg writes it with EncoderHost::kVerbosity. False: it is nothing that matters.
    bool Add(std::string_view line);

    // For the log, as ffmpeg says it. Of a good encode there are none.
    std::vector<std::string> const& GetAll() const { return mAll; }
    // Why the disk gave no more of a source: "Input/output error". Empty: it gave all.
    std::string const& GetReadError() const { return mReadError; }
    // What of the source is damaged, and how often. Empty: nothing.
    UTF16String DescribeDamage() const;
    // Its pictures begin late, or none can be read.
    bool IsWithoutPicturesAtFirst() const { return mIsWithoutPicturesAtFirst; }

private:
    bool IsAboutSource(std::string const& sender);

    bool const mBeginsInTheMiddle;
    EncoderHost::Pictures const mPictures;
    std::vector<std::string> mAll;
    std::string mReadError;
    int mLostPackets = 0, mDamagedPictures = 0;
    int mWords = 0;  // of those who read the source
    bool mInPictures = false, mInSound = false;
    bool mExceedsMaximum = false, mIsWithoutPicturesAtFirst = false;
};
}  // namespace RWTBatch
