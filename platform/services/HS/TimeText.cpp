/*
 * Writes a time as timecode when there is a video frame rate, and otherwise as whole seconds in
 * timecode form with a rounded tenth behind them.
 */
#include "platform/services/HS/TimeText.h"

namespace HS {

UTF16String MakeTimeText(TickTime time, BE::IMediaInfo const& info) {
    if (info.hasVideo && info.frameRate != kFrameRate_None)
        return ZKL::Timecode(time, info.frameRate, info.timeDisplay).GetString();
    constexpr FrameRate kWhole = FrameRate::FromFraction(1, 1);
    constexpr std::int64_t kTenth = kTicksPerSecond / 10;
    // Rounds before it splits, so that a tenth can carry over: 1.97 s becomes 20 tenths and ends
    // in 2.0.
    std::int64_t const tenths = (time.ticks + kTenth / 2) / kTenth;
    TickTime const whole{tenths / 10 * kTicksPerSecond};
    UTF16String const seconds = ZKL::Timecode(whole, kWhole, kTimeDisplay_None).GetString();
    // Without the number of the picture, which is always 0.
    return seconds.substr(0, seconds.rfind(u':')) + u"." + qelcore::utility::NumberToString(tenths % 10);
}

}  // namespace HS
