// render_icon OUT.png THEME SIZE SCALE FILE.svg...
// Draws the files as the program does, side by side, in the colours of a theme: dark, light, dark-disabled or
// light-disabled. A size of 0 takes that of each file's view box.

#include <QGuiApplication>
#include <QPainter>
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <map>
#include <vector>

#include "svgrdx/SVGRDXHandler.h"
#include "tests/support/TestFolders.h"
#include "tests/svgrdx/Draw.h"

namespace {
// The colours of one theme: the background fills the sheet, and the css goes to DrawSvg with each
// file and sets the fill of the classes i, go, warn and bad. The two disabled themes give all four
// classes one grey, on the background of their enabled counterpart.
struct Theme {
    char const* background;
    char const* css;
};
std::map<std::string, Theme> const kThemes{
    {"dark",
     {"#2b2b2b", ".i { fill: #dedede; }\n.go { fill: #62b866; }\n.warn { fill: #e6a23c; }\n.bad { fill: #f27d72; }"}},
    {"light",
     {"#ececec", ".i { fill: #1c1c1c; }\n.go { fill: #23752a; }\n.warn { fill: #8f5600; }\n.bad { fill: #b3261e; }"}},
    {"dark-disabled",
     {"#2b2b2b", ".i { fill: #8f8f8f; }\n.go { fill: #8f8f8f; }\n.warn { fill: #8f8f8f; }\n.bad { fill: #8f8f8f; }"}},
    {"light-disabled",
     {"#ececec", ".i { fill: #6e6e6e; }\n.go { fill: #6e6e6e; }\n.warn { fill: #6e6e6e; }\n.bad { fill: #6e6e6e; }"}},
};

// The size of the view box, from the handler itself; nothing for a file that it cannot read.
QSize SizeOf(std::string const& svg) {
    auto const document = svgrdx::RDXSVGHandler::Create(true)->ParseSVG(svg);
    // The casts cut off fractions, so 23.9 becomes 23 and a side below 1 becomes 0, which main
    // takes for no readable image.
    return {static_cast<int>(document->GetWidth()), static_cast<int>(document->GetHeight())};
}
}  // namespace

int main(int argc, char** argv) {
    if (argc < 6 || !kThemes.contains(argv[2])) {
        std::fprintf(stderr, "render_icon OUT.png dark|light|dark-disabled|light-disabled SIZE SCALE FILE.svg...\n");
        return 2;
    }
    // The last 0 keeps a platform already set in the environment. This must come before the
    // application object, which chooses its platform plugin when it is built; offscreen needs no
    // display.
    setenv("QT_QPA_PLATFORM", "offscreen", 0);
    QGuiApplication const application(argc, argv);
    auto const& theme = kThemes.at(argv[2]);
    int const size = std::atoi(argv[3]);
    double const scale = std::atof(argv[4]);

    std::vector<QImage> icons;
    QSize cell(1, 1);
    for (int i = 5; i < argc; ++i) {
        auto const svg = support::ReadFile(argv[i]);
        QSize const own = SizeOf(svg);
        if (own.isEmpty()) {
            std::fprintf(stderr, "%s: no readable image\n", argv[i]);
            return 1;
        }
        QSize const wanted = size ? QSize(size, size) : own;
        icons.push_back(DrawSvg(svg, theme.css, wanted.width(), wanted.height(), scale));
        cell = cell.expandedTo(icons.back().size());
    }

    // As near to a square as the count allows: five icons have a root of 2.24, hence 3 columns,
    // and (5 + 3 - 1) / 3 = 2 rows.
    int const columns = static_cast<int>(std::ceil(std::sqrt(icons.size())));
    int const rows = (static_cast<int>(icons.size()) + columns - 1) / columns;
    // A single icon gets no margin, so that the sheet has just its size.
    int const gap = icons.size() > 1 ? qRound(8 * scale) : 0;
    QImage sheet(columns * (cell.width() + gap) + gap, rows * (cell.height() + gap) + gap, QImage::Format_RGB32);
    sheet.fill(QColor(theme.background));
    QPainter painter(&sheet);
    for (int i = 0; i < static_cast<int>(icons.size()); ++i) {
        // Without this, drawImage would divide the size of an image by its pixel ratio and leave
        // it too small in its cell, which is counted in pixels.
        icons[i].setDevicePixelRatio(1);
        painter.drawImage(gap + i % columns * (cell.width() + gap), gap + i / columns * (cell.height() + gap),
                          icons[i]);
    }
    painter.end();
    if (sheet.save(argv[1])) return 0;
    std::fprintf(stderr, "%s cannot be written\n", argv[1]);
    return 1;
}
