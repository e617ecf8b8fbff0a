#include "platform/services/HS/TimeText.h"

namespace HS {

UTF16String MakeTimeText(TickTime time, BE::IMediaInfo const& info) {
    if (info.hasVideo && info.frameRate != kFrameRate_None)
        return ZKL::Timecode(time, info.frameRate, info.timeDisplay).GetString();
    constexpr FrameRate kWhole = FrameRate::FromFraction(1, 1);
    TickTime const whole{time.ticks / kTicksPerSecond * kTicksPerSecond};
    UTF16String const seconds = ZKL::Timecode(whole, kWhole, kTimeDisplay_None).GetString();
    auto const tenth = time.ticks % kTicksPerSecond * 10 / kTicksPerSecond;
    // Without the number of the picture, which is always 0.
    return seconds.substr(0, seconds.rfind(u':')) + u"." + qelcore::utility::NumberToString(tenth);
}

}  // namespace HS
