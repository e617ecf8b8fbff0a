// Pictures that must look as every other program draws them. rsvg-convert is the judge.

#include <gtest/gtest.h>

#include <filesystem>
#include <sstream>

#include "tests/support/TestFolders.h"
#include "tests/svgrdx/Judge.h"

namespace {
// Two renderers do not smooth edges alike, so a small difference has to be allowed; one limit
// serves all three tests.
constexpr double kMostDifferent = 0.01;

// The xlink prefix is declared because some of the contents use xlink:href, and a strict XML
// reader refuses a prefix that is unknown. Only a viewBox is given, so the contents must keep to
// 24 by 24 units to be seen.
std::string Image(std::string const& content) {
    return "<svg xmlns=\"http://www.w3.org/2000/svg\" xmlns:xlink=\"http://www.w3.org/1999/xlink\" "
           "viewBox=\"0 0 24 24\">" +
           content + "</svg>";
}

// The name serves only to say which picture failed.
struct Feature {
    char const* name;
    char const* content;
};

// Each entry shows one feature with as little else as possible, so that a failure points to its
// cause. Shapes are placed to stay in view once transformed: the rotated square begins at y -4,
// and its corner 12,-4 lands near 11.3,5.7. The matrix entry takes the corner 8,8 to 8-4+8,
// 4+9.6+4, which is 12,17.6.
constexpr Feature kFeatures[] = {
    {"rect", "<rect x='3' y='5' width='14' height='9.5'/>"},
    {"small round corners", "<rect x='3' y='5' width='14' height='12' rx='2'/>"},
    {"circle", "<circle cx='11' cy='12' r='8.5'/>"},
    {"ellipse", "<ellipse cx='12' cy='11' rx='10' ry='5'/>"},
    {"line", "<line x1='3' y1='4' x2='20' y2='17' stroke='#000'/>"},
    {"polygon", "<polygon points='4,3 20,8 15,20 6 18'/>"},
    {"moves and lines", "<path d='M3,4L20,6L16,20ZM8,9L9,13L13,12Z'/>"},
    {"relative lines", "<path d='m3,4 l17,2-4,14zm5,5l1,4,4-1z'/>"},
    {"straight lines", "<path d='M3,3H20V9H12V20H3Zm2,2v4h4v-4z'/>"},
    {"curves", "<path d='M2,12C2,2,22,2,22,12S14,20,8,20Z'/>"},
    {"relative curves", "<path d='m2,12c0-10,20-10,20,0s-8,8-14,8z'/>"},
    {"arcs", "<path d='M4,12A8,8,0,0,1,20,12A4,4,0,1,1,12,12A6,3,0,0,0,4,12Z'/>"},
    {"relative arcs", "<path d='m4,12a8,8,0,0,1,16,0a4,4,0,1,1-8,0a6,3,0,0,0-8,0z'/>"},
    {"a hole", "<path d='M2,2H22V22H2ZM7,7V17H17V7Z'/>"},
    {"short and long colours",
     "<rect width='12' height='24' fill='#36c'/><rect x='12' width='12' height='24' fill='#d08020'/>"},
    {"no fill", "<circle cx='12' cy='12' r='8' fill='none' stroke='#c33' stroke-width='3'/>"},
    {"translucent fill", "<circle cx='12' cy='12' r='8' fill='#c33' fill-opacity='0.5'/>"},
    {"translucent stroke",
     "<circle cx='12' cy='12' r='8' fill='none' stroke='#c33' stroke-width='4' stroke-opacity='0.5'/>"},
    {"butt ends", "<line x1='5' y1='12' x2='19' y2='12' stroke='#000' stroke-width='6'/>"},
    {"round ends", "<line x1='5' y1='12' x2='19' y2='12' stroke='#000' stroke-width='6' stroke-linecap='round'/>"},
    {"square ends", "<line x1='5' y1='12' x2='19' y2='12' stroke='#000' stroke-width='6' stroke-linecap='square'/>"},
    {"mitered corners",
     "<polygon points='6,18 12,6 18,18' fill='none' stroke='#000' stroke-width='4' stroke-miterlimit='4'/>"},
    {"round corners",
     "<polygon points='6,18 12,6 18,18' fill='none' stroke='#000' stroke-width='4' stroke-linejoin='round'/>"},
    {"cut corners",
     "<polygon points='6,18 12,6 18,18' fill='none' stroke='#000' stroke-width='4' stroke-linejoin='bevel'/>"},
    {"translate",
     "<rect width='8' height='8' transform='translate(9,4)'/><rect width='4' height='4' transform='translate(2)'/>"},
    {"rotate", "<rect x='12' y='-4' width='8' height='8' transform='rotate(45)'/>"},
    {"matrix", "<rect width='8' height='8' transform='matrix(1 .5 -.5 1.2 8 4)'/>"},
    {"several transforms", "<rect width='8' height='8' transform='translate(12,2) rotate(30)'/>"},
    {"group's fill", "<g fill='#36c'><rect width='9' height='9'/><rect x='12' width='9' height='9' fill='#c33'/></g>"},
    {"group's stroke",
     "<g stroke='#c33' stroke-width='3' stroke-linecap='round'><line x1='4' y1='4' x2='20' y2='18'/></g>"},
    {"groups in groups",
     "<g fill='#36c' transform='translate(4,4)'><g transform='rotate(10)'><rect width='12' height='9'/></g></g>"},
    {"symbol",
     "<symbol id='s'><circle cx='5' cy='5' r='4'/></symbol><use xlink:href='#s'/><use xlink:href='#s' x='10' y='9'/>"},
    {"definition",
     "<defs><g id='d' fill='#36c'><rect width='6' height='9'/></g></defs><use xlink:href='#d' "
     "transform='translate(12,4)' x='3' y='2'/>"},
    {"style attribute",
     "<rect x='4' y='4' width='14' height='14' style='fill:#36c;stroke:#c33;stroke-width:3;stroke-linejoin:round;'/>"},
    {"style attribute without fill",
     "<rect x='4' y='4' width='14' height='14' style='fill:none;stroke:#c33;stroke-width:3;stroke-miterlimit:4;'/>"},
    {"classes",
     "<style>.a { fill: #36c; }\n.b { stroke: #c33; stroke-width: 3; stroke-linejoin: round; }</style>"
     "<rect class='a' width='9' height='9'/><circle class='a b' cx='15' cy='15' r='6'/>"},
    {"classes of a definition",
     "<defs><style>\n  .a, .b {\n    fill: #36c;\n  }\n  .b { stroke: #c33; }\n</style></defs>"
     "<rect class='a' width='9' height='9'/><circle class='b' cx='15' cy='15' r='6'/>"},
};
}  // namespace

TEST(Standard, FeaturesLookTheSame) {
    // Strokes whose pointed corners matter name a miter limit of 4, because without one the limit
    // here is 1. The tip of the triangle needs about 2.24, so 4 keeps it pointed while 1 would cut
    // it off. A new entry with such corners has to name its limit too.
    for (auto const& feature : kFeatures)
        EXPECT_LE(DifferenceFromStandard(Image(feature.content)), kMostDifferent) << feature.name;
}

TEST(Standard, IconsOfOthersLookTheSame) {
    // Holds one whole image on each line, so that an image must not contain a line break. Lines
    // that start with # are notes.
    std::istringstream lines(support::ReadFile(SOURCE_FOLDER "/tests/svgrdx/material-icons.txt"));
    int icons = 0;
    for (std::string line; std::getline(lines, line);) {
        if (line.starts_with('#')) continue;
        EXPECT_LE(DifferenceFromStandard(line), kMostDifferent) << line;
        // Whatever is not a note counts, an empty line included.
        ++icons;
    }
    // Notices a list that is missing or cut short, which would otherwise pass with few or no
    // comparisons. The number has to change together with the list.
    EXPECT_EQ(icons, 200);
}

TEST(Standard, ImagesOfTheProgramLookTheSame) {
    int images = 0;
    // Goes through all folders below the resources, not the icons alone. The image is passed by
    // itself, without the theme's style sheet, so classes that only the theme defines have no
    // rules here.
    for (auto const& file : std::filesystem::recursive_directory_iterator(SOURCE_FOLDER "/resources")) {
        if (file.path().extension() != ".svg") continue;
        EXPECT_LE(DifferenceFromStandard(support::ReadFile(file.path())), kMostDifferent) << file.path();
        ++images;
    }
    // With no image found the loop would have compared nothing and still passed.
    EXPECT_GT(images, 0);
}
