#include "platform/media/qelmediatypes/Timecode.h"

#include <gtest/gtest.h>

#include "platform/media/ShortNames.h"

namespace {

struct TimecodeCase {
    std::int64_t frame;
    FrameRate rate;
    TimeDisplay display;
    char16_t const* text;
};

TEST(Timecode, WritesAndReadsFrames) {
    constexpr FrameRate k25 = FrameRate::FromFraction(25, 1);
    TimecodeCase const cases[] = {
        {0, k25, kTimeDisplay_25, u"00:00:00:00"},
        {90262, k25, kTimeDisplay_25, u"01:00:10:12"},
        {90262, k25, kTimeDisplay_Frames, u"90262"},
        {1799, kFrameRate_VideoNTSC, kTimeDisplay_2997Drop, u"00:00:59;29"},
        {1800, kFrameRate_VideoNTSC, kTimeDisplay_2997Drop, u"00:01:00;02"},
        {17981, kFrameRate_VideoNTSC, kTimeDisplay_2997Drop, u"00:09:59;29"},
        {17982, kFrameRate_VideoNTSC, kTimeDisplay_2997Drop, u"00:10:00;00"},
        {107892, kFrameRate_VideoNTSC, kTimeDisplay_2997Drop, u"01:00:00;00"},
        {107892, kFrameRate_VideoNTSC, kTimeDisplay_2997NonDrop, u"00:59:56:12"},
        {3600, kFrameRate_VideoNTSC_HD, kTimeDisplay_5994Drop, u"00:01:00;04"},
        // Other rates have all their numbers, also when 29.97 stands in for their display.
        {1800, FrameRate::FromFraction(15, 1), kTimeDisplay_2997Drop, u"00:02:00:00"},
        // Those that are no rate of films stay with the clock.
        {500, FrameRate::FromFraction(25, 2), kTimeDisplay_25, u"00:00:40:00"},
        {499, FrameRate::FromFraction(25, 2), kTimeDisplay_25, u"00:00:39:11"},
        {107399, FrameRate::FromFraction(29833, 1000), kTimeDisplay_2997Drop, u"01:00:00:00"},
        {107398, FrameRate::FromFraction(29833, 1000), kTimeDisplay_2997Drop, u"00:59:59:29"},
        {-25, k25, kTimeDisplay_25, u"-00:00:01:00"},
    };
    for (auto const& [frame, rate, display, text] : cases) {
        TickTime const time{frame * rate.ticks};
        EXPECT_EQ(ZKL::Timecode(time, rate, display).GetString(), text);
        EXPECT_EQ(ZKL::Timecode::FromString(text, rate).ticks, time.ticks) << frame;
    }
    // Containers round to their own clocks.
    EXPECT_EQ(ZKL::Timecode({k25.ticks * 3 - 5}, k25, kTimeDisplay_25).GetString(), u"00:00:00:03");
    EXPECT_EQ(ZKL::Timecode(kTime_Invalid, k25, kTimeDisplay_25).GetString(), u"");
    for (char16_t const* text :
         {u"", u"one", u"01:00:00", u"00:61:00:00", u"00:00:00:25", u"1::2:3", u"99999999999999999999"})
        EXPECT_EQ(ZKL::Timecode::FromString(text, k25), kTime_Invalid);
}

TEST(TimeDisplay, BelongsToItsRate) {
    for (int display = kTimeDisplay_24; display <= kTimeDisplay_23976; ++display) {
        if (display == kTimeDisplay_Frames) continue;
        auto const value = static_cast<TimeDisplay>(display);
        bool const drops = value == kTimeDisplay_2997Drop || value == kTimeDisplay_5994Drop;
        EXPECT_EQ(GetTimeDisplayForFrameRate(GetFrameRateForTimeDisplay(value), drops, kTimeDisplay_None), value);
    }
    EXPECT_EQ(GetFrameRateForTimeDisplay(kTimeDisplay_Frames), kFrameRate_VideoNTSC);
    EXPECT_EQ(GetTimeDisplayForFrameRate(kFrameRate_None, false, kTimeDisplay_25), kTimeDisplay_None);
    EXPECT_EQ(GetTimeDisplayForFrameRate(FrameRate::FromFraction(15, 1), false, kTimeDisplay_25), kTimeDisplay_25);
}

}  // namespace
