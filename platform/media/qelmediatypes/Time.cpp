#include "platform/media/qelmediatypes/Time.h"

#include <cmath>

namespace qelmediatypes {

TickTime TickTime::FromSeconds(double seconds) {
    double const ticks = std::round(seconds * kTicksPerSecond);
    // 2^63 is the first number that does not fit. NaN fails the comparison, too.
    return std::abs(ticks) < 0x1p63 ? TickTime{static_cast<std::int64_t>(ticks)} : kTime_Invalid;
}

double TickTime::Seconds() const { return static_cast<double>(ticks) / kTicksPerSecond; }

double FrameRate::FramesPerSecond() const {
    return ticks <= 0 || *this == kFrameRate_None ? 0 : static_cast<double>(kTicksPerSecond) / ticks;
}

}  // namespace qelmediatypes
