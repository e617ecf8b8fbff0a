#pragma once

#include <compare>
#include <cstdint>
#include <limits>

namespace qelmediatypes {
// Every usual frame, sample and microsecond is a whole number of ticks.
constexpr std::int64_t kTicksPerSecond = 254016000000, kTicksPerMicrosecond = kTicksPerSecond / 1'000'000;

struct TickTime {
    // Too large for a time, or no number at all: kTime_Invalid.
    static TickTime FromSeconds(double seconds);
    double Seconds() const;
    friend constexpr auto operator<=>(TickTime, TickTime) = default;

    std::int64_t ticks = 0;
};
constexpr TickTime kTime_Zero{};
constexpr TickTime kTime_Invalid{std::numeric_limits<std::int64_t>::min()};

// Invalid when one of them is, or when the result is no time any more.
constexpr TickTime operator+(TickTime a, TickTime b) {
    TickTime sum;
    bool const usable = a != kTime_Invalid && b != kTime_Invalid;
    return usable && !__builtin_add_overflow(a.ticks, b.ticks, &sum.ticks) ? sum : kTime_Invalid;
}
constexpr TickTime operator-(TickTime a, TickTime b) {
    return b == kTime_Invalid ? kTime_Invalid : a + TickTime{-b.ticks};
}

// Frames or samples for each second, kept as the length of one of them.
struct FrameRate {
    // 30000, 1001. No positive numbers: "no rate".
    static constexpr FrameRate FromFraction(std::int64_t frames, std::int64_t seconds) {
        std::int64_t length = 0;
        if (frames <= 0 || seconds <= 0 || __builtin_mul_overflow(kTicksPerSecond, seconds, &length)) return {};
        return {length / frames};
    }
    // 0 for "no rate" and for 0 ticks
    double FramesPerSecond() const;
    friend constexpr bool operator==(FrameRate, FrameRate) = default;

    // The default means "no rate".
    std::int64_t ticks = std::numeric_limits<std::int64_t>::max();
};
constexpr FrameRate kFrameRate_None{};
constexpr FrameRate kFrameRate_Zero{0};
constexpr FrameRate kFrameRate_23976{10594584000};
constexpr FrameRate kFrameRate_VideoNTSC{8475667200};
constexpr FrameRate kFrameRate_VideoNTSC_HD{4237833600};
}  // namespace qelmediatypes
