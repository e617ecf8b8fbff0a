// icon_sheet OUT.png
// All icons of the program on one picture, to be looked at: in the dark and the bright theme, each at scale 1 and 2.

#include <QApplication>
#include <QPainter>
#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <vector>

#include "platform/toolkit/native/Painting.h"
#include "platform/toolkit/native/Pictures.h"
#include "platform/toolkit/qelui/ui/Theme.h"
#include "svgrdx/SVGRDXHandler.h"
#include "tests/support/TestFolders.h"
#include "tests/svgrdx/Draw.h"

namespace {
// Room for an icon of up to 40 x 32 at both scales: the larger is 64 high, and the name begins at
// 8+40+8+80+8 = 144 at the latest.
constexpr QSize kCell(260, 72);
constexpr int kColumns = 3;

struct Icon {
    QString name;
    std::string svg;
    QSize size;
};

std::vector<Icon> Icons() {
    std::vector<Icon> icons;
    for (auto const& file : std::filesystem::directory_iterator(SOURCE_FOLDER "/resources/icons")) {
        std::string const svg = support::ReadFile(file.path());
        auto const document = svgrdx::RDXSVGHandler::Create(true)->ParseSVG(svg);
        icons.push_back(
            {QString::fromStdString(file.path().stem()), svg, {int(document->GetWidth()), int(document->GetHeight())}});
    }
    // A folder is listed in no particular order; sorting keeps each icon's place the same from run
    // to run.
    std::ranges::sort(icons, {}, &Icon::name);
    return icons;
}

// Width and height are limited separately, so 64x64 becomes 40x32 and smaller icons keep their
// size.
void DrawIcon(QPainter& painter, QRect const& cell, Icon const& icon) {
    // The program's own icon is shown as small as in a list of windows.
    QSize const size = icon.size.boundedTo({40, 32});
    int x = cell.x() + 8;
    for (int const scale : {1, 2}) {
        QImage picture = DrawSvg(icon.svg, qelui::native::ThemeStyleSheet(), size.width(), size.height(), scale);
        // With a ratio of 2 the painter would shrink the larger picture back to the size of the
        // first. At 1 its pixels are shown as they are.
        picture.setDevicePixelRatio(1);
        painter.drawImage(x, cell.center().y() - picture.height() / 2, picture);
        x += picture.width() + 8;
    }
    painter.drawText(cell.adjusted(x - cell.x(), 0, 0, 0), Qt::AlignVCenter, icon.name);
}
}  // namespace

int main(int argc, char** argv) {
    if (argc != 2) {
        std::fprintf(stderr, "icon_sheet OUT.png\n");
        return 2;
    }
    // The last argument keeps a platform that is already set. It has to come before the
    // application, which reads it.
    setenv("QT_QPA_PLATFORM", "offscreen", 0);
    QApplication const application(argc, argv);
    auto const icons = Icons();
    // Rounds up, so that 7 icons get 3 rows.
    int const rows = (int(icons.size()) + kColumns - 1) / kColumns;
    QSize const half(kColumns * kCell.width(), rows * kCell.height());
    // One half for each theme, side by side.
    QImage sheet(2 * half.width(), half.height(), QImage::Format_RGB32);
    QPainter painter(&sheet);
    QFont font = painter.font();
    font.setPixelSize(11);
    painter.setFont(font);
    for (int const theme : {0, 1}) {
        // Has to come first, since the colours and the style sheet below are taken from the theme
        // as it is then.
        qelui::ui::Theme::Get()->SetBrightness(theme * 0.5f);
        QPoint const corner(theme * half.width(), 0);
        painter.fillRect(QRect(corner, half), qelui::native::ToQt(qelui::ui::GetColor(qelui::ui::kWindowColor)));
        painter.setPen(qelui::native::ToQt(qelui::ui::GetColor(qelui::ui::kTextColor)));
        for (int i = 0; i < int(icons.size()); ++i) {
            // Fills row by row: icon 4 goes to column 1 of row 1, at 260, 72.
            QPoint const place(i % kColumns * kCell.width(), i / kColumns * kCell.height());
            DrawIcon(painter, {corner + place, kCell}, icons[i]);
        }
    }
    // The painter must let go of the image before it is saved.
    painter.end();
    // The format follows from the ending of the file name.
    if (sheet.save(argv[1])) return 0;
    std::fprintf(stderr, "%s cannot be written\n", argv[1]);
    return 1;
}
