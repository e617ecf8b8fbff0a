/*
 * Turns times into the text that people read, and such text back into times. Both ways go through
 * a count of frames, which is split into, or put together from, hours, minutes, seconds and
 * frames. Seconds are counted plainly, with dropped numbers, or, for unusual rates, along the
 * clock. One table links rates and displays and is searched from either side.
 */
#include "platform/media/qelmediatypes/Timecode.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <vector>

using namespace qelmediatypes;

namespace {

struct DisplayRow {
    FrameRate rate;
    TimeDisplay display;
    TimeDisplay withDroppedNumbers;
};
constexpr DisplayRow kDisplays[] = {
    {kFrameRate_23976, kTimeDisplay_23976, kTimeDisplay_23976},
    {FrameRate::FromFraction(24, 1), kTimeDisplay_24, kTimeDisplay_24},
    {FrameRate::FromFraction(25, 1), kTimeDisplay_25, kTimeDisplay_25},
    {kFrameRate_VideoNTSC, kTimeDisplay_2997NonDrop, kTimeDisplay_2997Drop},
    {FrameRate::FromFraction(30, 1), kTimeDisplay_30, kTimeDisplay_30},
    {FrameRate::FromFraction(50, 1), kTimeDisplay_50, kTimeDisplay_50},
    {kFrameRate_VideoNTSC_HD, kTimeDisplay_5994NonDrop, kTimeDisplay_5994Drop},
    {FrameRate::FromFraction(60, 1), kTimeDisplay_60, kTimeDisplay_60},
};

// The numbers that a second has: 30 for 29.97 frames.
std::int64_t NumbersPerSecond(FrameRate rate) {
    // A rate of 0.4 would round to 0, and callers divide by the result.
    return std::max<std::int64_t>(1, std::llround(rate.FramesPerSecond()));
}

// Two of 30 numbers, four of 60, are left out at the start of each minute but every tenth.
std::int64_t DroppedEachMinute(std::int64_t perSecond) { return perSecond % 30 == 0 ? perSecond / 15 : 0; }

// With 30 numbers a second, a minute has 1798 frames and ten minutes have 17982. Frame 1799 keeps
// its number, 00:00:59;29; frame 1800 becomes 1802, 00:01:00;02; frame 17982 becomes 18000,
// 00:10:00;00.
std::int64_t NumberOfFrame(std::int64_t frame, std::int64_t perSecond) {
    std::int64_t const dropped = DroppedEachMinute(perSecond);
    std::int64_t const minute = 60 * perSecond - dropped;
    std::int64_t const tenMinutes = 10 * minute + dropped;
    std::int64_t const inTen = frame % tenMinutes;
    // The first of ten minutes keeps all its numbers.
    std::int64_t const minutesInTen = inTen < dropped ? 0 : (inTen - dropped) / minute;
    return frame + dropped * (frame / tenMinutes * 9 + minutesInTen);
}

// The way back: 1802 lies in minute 1 and gives frame 1800, and so does 1800, a number that is
// left out. 18000 loses 2 * (10 - 1) and gives 17982.
std::int64_t FrameOfNumber(std::int64_t number, std::int64_t perSecond) {
    std::int64_t const dropped = DroppedEachMinute(perSecond);
    std::int64_t const minutes = number / (60 * perSecond);
    // A number that does not exist counts as the next one that does.
    if (minutes % 10 != 0) number = std::max(number, minutes * 60 * perSecond + dropped);
    return number - dropped * (minutes - minutes / 10);
}

// Phones and cameras write rates such as 29.83 and 12.5. Numbers of 30 and 13 a second would leave the clock behind, by
// far more than the 0.1 % that everybody knows from 29.97: here each second begins anew.
bool FollowsTheClock(FrameRate rate) {
    return std::abs(rate.FramesPerSecond() / double(NumbersPerSecond(rate)) - 1) > 0.0015;
}

using Wide = __int128;

// The frame that is nearest to the start of that second.
std::int64_t FirstFrameOf(std::int64_t second, FrameRate rate) {
    // Half a frame is added before dividing. At 12.5 frames the seconds start at frames 0, 13, 25
    // and 38. The product would leave 64 bits after some 210 days, hence the wide type.
    return std::int64_t((Wide(2) * second * kTicksPerSecond + rate.ticks) / (Wide(2) * rate.ticks));
}

// Must agree with FirstFrameOf, which rounds halves up. At 12.5 frames, frame 12 reaches exactly
// to the limit of second 1, and the 1 taken off keeps it in second 0; frame 13 gives 1.
std::int64_t SecondOfFrame(std::int64_t frame, FrameRate rate) {
    return std::int64_t(((Wide(2) * frame + 1) * rate.ticks - 1) / (Wide(2) * kTicksPerSecond));
}

}  // namespace

namespace qelmediatypes {

TimeDisplay GetTimeDisplayForFrameRate(FrameRate rate, bool dropFrame, TimeDisplay fallback) {
    if (rate.FramesPerSecond() == 0) return kTimeDisplay_None;
    // Rates must match to the tick: 30000/1001 gives 8475667200 and is found, 29.83 is not.
    for (auto const& row : kDisplays)
        if (row.rate == rate) return dropFrame ? row.withDroppedNumbers : row.display;
    return fallback;
}

FrameRate GetFrameRateForTimeDisplay(TimeDisplay display) {
    for (auto const& row : kDisplays)
        if (row.display == display || row.withDroppedNumbers == display) return row.rate;
    return kFrameRate_VideoNTSC;
}

}  // namespace qelmediatypes

namespace ZKL {

// Leaves mRate with a positive length in every case, because GetString divides by it.
Timecode::Timecode(TickTime time, FrameRate rate, TimeDisplay display)
    : mTime(time), mRate(rate.FramesPerSecond() == 0 ? GetFrameRateForTimeDisplay(display) : rate), mDisplay(display) {}

UTF16String Timecode::GetString() const {
    // This is also the one value whose absolute value does not fit into 64 bits.
    if (mTime == kTime_Invalid) return {};
    // Times in files are rounded to their own clocks, so the nearest frame is meant.
    std::int64_t number = std::llround(static_cast<long double>(std::abs(mTime.ticks)) / mRate.ticks);
    // A time just before 0 can round to frame 0, which gets no minus.
    char const* const sign = mTime.ticks < 0 && number != 0 ? "-" : "";
    char text[64];
    if (mDisplay == kTimeDisplay_Frames) {
        std::snprintf(text, sizeof text, "%s%lld", sign, static_cast<long long>(number));
        return qelcore::utility::UTF8to16(text);
    }
    std::int64_t const perSecond = NumbersPerSecond(mRate);
    bool const followsTheClock = FollowsTheClock(mRate);
    // At 25 frames nothing is dropped, so a drop display changes neither the numbers nor the colon
    // there.
    bool const drops = (mDisplay == kTimeDisplay_2997Drop || mDisplay == kTimeDisplay_5994Drop) && !followsTheClock &&
                       DroppedEachMinute(perSecond) != 0;
    if (drops) number = NumberOfFrame(number, perSecond);
    std::int64_t const seconds = followsTheClock ? SecondOfFrame(number, mRate) : number / perSecond;
    std::int64_t const frame = number - (followsTheClock ? FirstFrameOf(seconds, mRate) : seconds * perSecond);
    std::snprintf(text, sizeof text, "%s%02lld:%02d:%02d%c%02d", sign, static_cast<long long>(seconds / 3600),
                  static_cast<int>(seconds / 60 % 60), static_cast<int>(seconds % 60), drops ? ';' : ':',
                  static_cast<int>(frame));
    return qelcore::utility::UTF8to16(text);
}

// One number is a count of frames; four are hours, minutes, seconds and frames. Other counts are
// refused.
TickTime Timecode::FromString(UTF16String const& text, FrameRate rate) {
    if (rate.FramesPerSecond() == 0) return kTime_Invalid;
    bool const negative = text.starts_with(u'-');
    std::vector<std::int64_t> numbers{0};
    bool drops = false;
    bool digitSeen = false;
    for (char16_t const c : std::u16string_view(text).substr(negative)) {
        // A number that has reached 1000000000 takes no further digit, which keeps the hours in
        // seconds far within 64 bits.
        if (c >= u'0' && c <= u'9' && numbers.back() < 1'000'000'000) {
            numbers.back() = numbers.back() * 10 + (c - u'0');
            digitSeen = true;
        } else if (digitSeen && (c == u':' || c == u';' || c == u'.')) {
            // The last separator decides: "01:00:10;12" has dropped numbers, "01;00;10:12" has
            // not.
            drops = c != u':';
            numbers.push_back(0);
            digitSeen = false;
        } else {
            return kTime_Invalid;
        }
    }
    if (!digitSeen) return kTime_Invalid;

    std::int64_t frames = numbers[0];
    if (numbers.size() != 1) {
        std::int64_t const perSecond = NumbersPerSecond(rate);
        bool const followsTheClock = FollowsTheClock(rate);
        // A second that follows the clock can hold one frame more than the rounded rate: at 12.4
        // frames, second 1 has 13, numbered 0 to 12.
        if (numbers.size() != 4 || numbers[1] > 59 || numbers[2] > 59 || numbers[3] >= perSecond + followsTheClock)
            return kTime_Invalid;
        std::int64_t const second = (numbers[0] * 60 + numbers[1]) * 60 + numbers[2];
        frames = numbers[3] + (followsTheClock ? FirstFrameOf(second, rate) : second * perSecond);
        if (drops && !followsTheClock) frames = FrameOfNumber(frames, perSecond);
    }
    std::int64_t ticks = 0;
    if (__builtin_mul_overflow(negative ? -frames : frames, rate.ticks, &ticks)) return kTime_Invalid;
    return {ticks};
}

}  // namespace ZKL
