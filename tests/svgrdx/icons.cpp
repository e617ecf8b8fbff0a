// The program's own icons: there, of the right size, and in the theme's colours.

#include <gtest/gtest.h>

#include <QImage>
#include <filesystem>
#include <regex>
#include <set>

#include "svgrdx/SVGRDXHandler.h"
#include "tests/support/TestFolders.h"
#include "tests/svgrdx/Draw.h"

namespace {
std::filesystem::path const kSource = SOURCE_FOLDER;
std::filesystem::path const kIcons = kSource / "resources/icons";

// A size at the very end of the name wins, so a name ending in _32x16 gives "32x16". Names without
// one, whatever their suffix, mean 16x16, apart from the two exceptions at the top.
std::string SizeThatTheNameSays(std::string const& name) {
    if (name == "reelwright") return "64x64";
    if (name == "AddTri_Md") return "24x16";  // a picture and the triangle of its menu
    std::smatch size;
    if (std::regex_search(name, size, std::regex(R"(_(\d+x\d+)$)"))) return size[1];
    return "16x16";
}
}  // namespace

TEST(Icons, AllThatCodeAndLayoutsNameAreThere) {
    // Finds a name between quotes, as in code, or between > and <, as in a layout; group 1 is the
    // name without them. A name put together at run time is not seen.
    std::regex const name(R"([">]([A-Z]\w*_(Sm|Md|16|\d+x\d+))["<])");
    std::set<std::string> names;
    for (char const* folder : {"app", "frontend", "platform", "resources/layouts"})
        for (auto const& file : std::filesystem::recursive_directory_iterator(kSource / folder)) {
            if (!file.is_regular_file()) continue;
            std::string const text = support::ReadFile(file.path());
            for (std::sregex_iterator match(text.begin(), text.end(), name), end; match != end; ++match)
                names.insert((*match)[1]);
        }
    // Without this, a search that found nothing would let the loop below pass.
    EXPECT_TRUE(names.contains("Add_Sm") && names.contains("Done_Sm"));  // a layout's and the code's
    for (auto const& icon : names) EXPECT_TRUE(std::filesystem::exists(kIcons / (icon + ".svg"))) << icon;
}

TEST(Icons, HaveTheirSizeAndTheThemesColors) {
    // Each class gets the same pure red, so paint that takes its colour from elsewhere stands out.
    std::string const css =
        ".i { fill: #ff0000; }\n.go { fill: #ff0000; }\n.warn { fill: #ff0000; }\n"
        ".bad { fill: #ff0000; }";
    for (auto const& file : std::filesystem::directory_iterator(kIcons)) {
        std::string const name = file.path().stem();
        std::string const svg = support::ReadFile(file.path());
        auto const document = svgrdx::RDXSVGHandler::Create(true)->ParseSVG(svg);
        int const width = int(document->GetWidth()), height = int(document->GetHeight());
        EXPECT_EQ(std::to_string(width) + "x" + std::to_string(height), SizeThatTheNameSays(name)) << name;

        if (name == "reelwright" || name.starts_with("AppIcon_")) continue;  // have colours of their own
        QImage const picture = DrawSvg(svg, css, width, height).convertToFormat(QImage::Format_ARGB32);
        int painted = 0, otherwise = 0;
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x) {
                // Pixels less than half opaque, such as faint edges, count neither as painted nor
                // as wrong.
                if (picture.pixelColor(x, y).alpha() < 128) continue;
                ++painted;
                // A shape that no rule reaches is filled black by default; its red is 0, far below
                // 250, and it is counted here.
                otherwise += picture.pixelColor(x, y).red() < 250;
            }
        EXPECT_GT(painted, 0) << name;
        EXPECT_EQ(otherwise, 0) << name;
    }
}
