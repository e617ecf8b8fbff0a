#pragma once

#include <cstdint>

#include "platform/core/ShortNames.h"
#include "platform/media/qelmediatypes/Time.h"

namespace qelmediatypes {
// How a time is written. Stored as a number under "IndeterminateTimeBaseKey".
enum TimeDisplay : std::int32_t {
    kTimeDisplay_24 = 100,
    kTimeDisplay_25 = 101,
    kTimeDisplay_2997Drop = 102,
    kTimeDisplay_2997NonDrop = 103,
    kTimeDisplay_30 = 104,
    kTimeDisplay_50 = 105,
    kTimeDisplay_5994Drop = 106,
    kTimeDisplay_5994NonDrop = 107,
    kTimeDisplay_60 = 108,
    kTimeDisplay_Frames = 109,
    kTimeDisplay_23976 = 110,
    kTimeDisplay_None = 999
};
// No rate: kTimeDisplay_None. A rate that has no display of its own: the fallback.
TimeDisplay GetTimeDisplayForFrameRate(FrameRate rate, bool dropFrame, TimeDisplay fallback);
// For media without a rate of its own, such as stills. Displays that name no rate give 29.97.
FrameRate GetFrameRateForTimeDisplay(TimeDisplay display);
}  // namespace qelmediatypes

namespace ZKL {
// A time as people read it: counts frames of `rate`; `display` decides about dropped numbers.
class Timecode {
public:
    Timecode(qelmediatypes::TickTime time, qelmediatypes::FrameRate rate, qelmediatypes::TimeDisplay display);

    // "01:00:10:12", with dropped numbers "01:00:10;12": also what ffmpeg's -timecode takes. kTimeDisplay_Frames:
    // "90312". An invalid time has no text.
    UTF16String GetString() const;
    // Reads both forms. Unreadable: kTime_Invalid.
    static qelmediatypes::TickTime FromString(UTF16String const& text, qelmediatypes::FrameRate rate);

private:
    qelmediatypes::TickTime mTime;
    qelmediatypes::FrameRate mRate;
    qelmediatypes::TimeDisplay mDisplay;
};
}  // namespace ZKL
