#include "tests/svgrdx/Judge.h"

#include <QImage>
#include <algorithm>
#include <cstdlib>

#include "tests/support/Clips.h"
#include "tests/support/TestFolders.h"
#include "tests/svgrdx/Draw.h"

double DifferenceFromStandard(std::string const& svg) {
    constexpr int kSize = 96;
    constexpr int kVisible = 80;
    support::TempFolder const folder;
    std::string const source = folder.Path() + "/image.svg";
    std::string const picture = folder.Path() + "/image.png";
    support::WriteFile(source, svg);
    support::RunProgram(
        {"rsvg-convert", "-a", "-w", std::to_string(kSize), "-h", std::to_string(kSize), "-o", picture, source});

    auto const format = QImage::Format_ARGB32_Premultiplied;
    // A picture that is no square leaves the rest transparent.
    QImage const standard = QImage(QString::fromStdString(picture)).convertToFormat(format).copy(0, 0, kSize, kSize);
    QImage const ours = DrawSvg(svg, "", kSize, kSize);
    int painted = 0;
    int different = 0;
    for (int y = 0; y < kSize; ++y)
        for (int x = 0; x < kSize; ++x) {
            QRgb const a = standard.pixel(x, y);
            QRgb const b = ours.pixel(x, y);
            if (!qAlpha(a) && !qAlpha(b)) continue;
            ++painted;
            different += std::max({std::abs(qRed(a) - qRed(b)), std::abs(qGreen(a) - qGreen(b)),
                                   std::abs(qBlue(a) - qBlue(b)), std::abs(qAlpha(a) - qAlpha(b))}) > kVisible;
        }
    return painted ? static_cast<double>(different) / painted : 1;
}
