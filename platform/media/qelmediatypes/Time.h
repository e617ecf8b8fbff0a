#pragma once

#include <cstdint>
#include <limits>

namespace qelmediatypes {
// every usual frame, sample and microsecond is a whole number of ticks
constexpr std::int64_t kTicksPerSecond = 254016000000;

struct TickTime {
    std::int64_t ticks = 0;
    static TickTime FromSeconds(double seconds);
    double Seconds() const;
    friend constexpr auto operator<=>(TickTime, TickTime) = default;
};
constexpr TickTime kTime_Zero{}, kTime_Invalid{std::numeric_limits<std::int64_t>::min()};
// and -: invalid when one of them is
constexpr TickTime operator+(TickTime a, TickTime b);
constexpr TickTime operator-(TickTime a, TickTime b);

struct FrameRate {
    // one frame or sample lasts so long; the default means "no rate"
    std::int64_t ticks = std::numeric_limits<std::int64_t>::max();
    // 30000, 1001
    static constexpr FrameRate FromFraction(std::int64_t frames, std::int64_t seconds);
    // 0 for "no rate" and for 0 ticks
    double FramesPerSecond() const;
    friend constexpr bool operator==(FrameRate, FrameRate) = default;
};
constexpr FrameRate kFrameRate_None{}, kFrameRate_Zero{0}, kFrameRate_23976{10594584000},
    kFrameRate_VideoNTSC{8475667200}, kFrameRate_VideoNTSC_HD{4237833600};
}  // namespace qelmediatypes
