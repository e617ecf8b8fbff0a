/*
 * Feeds path texts to ReadPathData and compares the Bezier path that comes out, printed by Outline
 * as one short string. The first table fixes what the commands mean, the second how numbers and
 * commands are told apart, and the last case what happens without a starting point. The tables
 * record this reader's own behaviour, which is narrower than the general SVG grammar.
 */
#include <gtest/gtest.h>

#include <cstdio>

#include "sorvik/public/include/source/QOBError.h"
#include "svgrdx/SVGPathData.h"
#include "svgrdx/SVGRDXHandler.h"

namespace {
// The letters are picked by the numeric value of the point type, so their order must match that
// enum: move, line, curve, close. Points lie as x, y pairs, hence 2 * i. A curve prints three C
// entries, two controls and its end, and a Z prints the point to which it returns. With %g numbers
// are cut to six digits, as in 18.3333.
std::string Outline(char const* text) {
    QOB_T_MT::CZUVBezierPath path;
    ReadPathData(text, path);
    std::string outline;
    for (std::size_t i = 0; i < path.Count(); ++i) {
        char point[64];
        std::snprintf(point, sizeof point, "%c%g,%g", "MLCZ"[static_cast<int>(path.Types()[i])], path.Points()[2 * i],
                      path.Points()[2 * i + 1]);
        outline += point;
    }
    return outline;
}

struct Text {
    char const* data;
    char const* outline;
};
}  // namespace

TEST(PathData, ReadsEveryCommand) {
    // Smooth commands mirror the last control point about the current point: after Q1,2,3,5 a T
    // gets 2*3-1, 2*5-2, which is 5,8, and after C1,2,3,5,7,11 an S gets 11,17. Extra numbers
    // repeat the command, so h30,40 from x 10 goes to 40 and then to 80.
    constexpr Text kTexts[] = {
        {"10,20,30,40", "M10,20L40,60"},
        {"m10,20,30,40,50,60", "M10,20L40,60L90,120"},
        {"M10,20H30", "M10,20L30,20"},
        {"M10,20h30,40", "M10,20L40,20L80,20"},
        {"M10,20v30V7", "M10,20L10,50L10,7"},
        {"M10,20Q1,2,3,4", "M10,20C10,20C1,2C3,4"},
        {"M10,20T19,23", "M10,20C10,20C20,40C19,23"},
        {"M10,20Q1,2,3,5T19,23", "M10,20C10,20C1,2C3,5C3,5C5,8C19,23"},
        {"M10,20C1,2,3,5,7,11S13,17,19,23", "M10,20C1,2C3,5C7,11C11,17C13,17C19,23"},
        {"M10,20L30,50S13,17,19,23", "M10,20L30,50C30,50C13,17C19,23"},
        {"M10,20Q1,2,3,5S13,17,19,23", "M10,20C10,20C1,2C3,5C-4,-10C13,17C19,23"},
        {"M10,20L30,40M50,60L70,80Zl1,1", "M10,20L30,40M50,60L70,80Z50,60L11,21"},
        {"M10,20L30,40Zl1,1Zl1,1", "M10,20L30,40Z10,20L11,21Z10,20L12,22"},
        {"M10,20L30,40ZZ", "M10,20L30,40Z10,20"},
        {"M10,20A5,5,0,0,1,30,20", "M10,20C10,12.302C18.3333,7.49074C25,11.3397C28.094,13.1261C30,16.4273C30,20"},
        {"M10,20A5,5,0,0,0,30,20", "M10,20C10,27.698C18.3333,32.5093C25,28.6603C28.094,26.8739C30,23.5727C30,20"},
        {"M10,20A15,15,0,0,1,30,20", "M10,20C15.694,14.9071C24.306,14.9071C30,20"},
        {"M10,20A15,15,45,0,0,30,20", "M10,20C15.694,25.0929C24.306,25.0929C30,20"},
        {"M10,20C1,2,3,5,7,11A0,5,0,0,1,30,40S13,17,19,23", "M10,20C1,2C3,5C7,11L30,40C57,75C13,17C19,23"},
        {"M10,20A0,6,7,11,20,30", "M10,20L30,0"},
        // an arc to where it starts has no ellipse
        {"M10,20A5,5,0,0,1,10,20l1,1", "M10,20L11,21"},
    };
    for (auto const& text : kTexts) EXPECT_EQ(Outline(text.data), text.outline) << text.data;
}

TEST(PathData, SeparatesNumbersAndCommandsItsOwnWay) {
    // A number that is missing counts as 0, so L30 goes to 30,0. A sign or a second dot begins a
    // new number: 1.5.5,40 reads as 1.5, 0.5 and 40, and the lone 40 is paired with 0.
    constexpr Text kTexts[] = {
        {"", ""},
        {"Z", ""},
        {"M10,20,,30,40", "M10,20L30,40"},
        {"M10,20,L30,40", "M10,20L0,0L30,40"},
        {"M10,20L30,40,", "M10,20L30,40L0,0"},
        {"M10,20L5,5-6-6", "M10,20L5,5L-6,-6"},
        {"M10,20L1.5.5,40", "M10,20L1.5,0.5L40,0"},
        {"M10,20L30", "M10,20L30,0"},
        {"M10,20 L30,40", "M10,20L30,40"},
        {"M10,20 L 30,40", "M10,20"},
        {"M10,20  L 30,40", "M10,20L30,40"},
        {"M 10 10 L 20 20", "M10,10"},
        {"M10,20L5,5 6,6", "M10,20L5,5"},
        {"M10,20L30,40 Z", "M10,20L30,40"},
        {"M10,20L30,40  Z", "M10,20L30,40Z10,20"},
        {"M10,20L30,4\n0", "M10,20L30,40"},
        {"M1e2,20", "M100,20"},
        // a close takes no numbers and goes on behind them
        {"M10,20L30,40Z5,-5.5L1,1", "M10,20L30,40Z10,20L1,1"},
    };
    for (auto const& text : kTexts) EXPECT_EQ(Outline(text.data), text.outline) << text.data;
}

TEST(PathData, NeedsAPointToBeginWith) {
    svgrdx::RDXSVGHandler::Create(true);  // the message comes from the graphics stack
    try {
        Outline("L10,20");
        // Reached only if nothing was thrown; it leaves the test by returning, so the catch does
        // not see it.
        FAIL();
    } catch (QOB_T_MT::CQOBError const& error) {
        EXPECT_STREQ(error.what(), "no current point");
    }
}
