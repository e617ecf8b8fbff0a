#include "platform/toolkit/native/StandardIcons.h"

#include <QPainter>
#include <algorithm>
#include <map>
#include <vector>

#include "platform/toolkit/native/Painting.h"
#include "platform/toolkit/native/Style.h"
#include "platform/toolkit/qelui/ui/Theme.h"

namespace qelui::native {
namespace {

// On a field of 16 x 16. Without a ground the lines have the colour of texts, else they are cut out of it.
struct Sign {
    std::vector<QPolygonF> lines;
    QPolygonF ground = {};  // two points: the disc between them
    unsigned long groundColor = ui::kTextColor;
};

std::map<QStyle::StandardPixmap, Sign> MakeSigns() {
    QPolygonF const disc{{1, 1}, {15, 15}}, triangle{{8, 1.5}, {15, 14}, {1, 14}};
    QPolygonF const folder{{1.5, 13}, {1.5, 3.5}, {6, 3.5}, {7.5, 5.5}, {14.5, 5.5}, {14.5, 13}, {1.5, 13}};
    QPolygonF const sheet{{3.5, 14.5}, {3.5, 1.5}, {9.5, 1.5}, {12.5, 4.5}, {12.5, 14.5}, {3.5, 14.5}};
    QPolygonF const corner{{9.5, 1.5}, {9.5, 4.5}, {12.5, 4.5}};
    return {
        {QStyle::SP_MessageBoxCritical,
         {{{{5.5, 5.5}, {10.5, 10.5}}, {{10.5, 5.5}, {5.5, 10.5}}}, disc, ui::kBadIconColor}},
        {QStyle::SP_MessageBoxWarning, {{{{8, 6}, {8, 9.5}}, {{8, 11.9}, {8, 12}}}, triangle, ui::kWarnIconColor}},
        {QStyle::SP_MessageBoxInformation, {{{{8, 4.7}, {8, 4.8}}, {{8, 7.5}, {8, 11.5}}}, disc, ui::kFocusColor}},
        {QStyle::SP_LineEditClearButton, {{{{4.5, 4.5}, {11.5, 11.5}}, {{11.5, 4.5}, {4.5, 11.5}}}}},
        {QStyle::SP_ArrowBack, {{{{13.5, 8}, {3, 8}}, {{7, 4}, {3, 8}, {7, 12}}}}},
        {QStyle::SP_ArrowForward, {{{{2.5, 8}, {13, 8}}, {{9, 4}, {13, 8}, {9, 12}}}}},
        {QStyle::SP_FileDialogToParent, {{{{8, 13.5}, {8, 3}}, {{4, 7}, {8, 3}, {12, 7}}}}},
        {QStyle::SP_FileDialogNewFolder, {{folder, {{8, 7}, {8, 11.5}}, {{5.75, 9.25}, {10.25, 9.25}}}}},
        {QStyle::SP_FileDialogDetailedView, {{{{2, 4}, {14, 4}}, {{2, 8}, {14, 8}}, {{2, 12}, {14, 12}}}}},
        {QStyle::SP_FileDialogListView,
         {{{{2.5, 2.5}, {6.5, 2.5}, {6.5, 6.5}, {2.5, 6.5}, {2.5, 2.5}},
           {{9.5, 2.5}, {13.5, 2.5}, {13.5, 6.5}, {9.5, 6.5}, {9.5, 2.5}},
           {{2.5, 9.5}, {6.5, 9.5}, {6.5, 13.5}, {2.5, 13.5}, {2.5, 9.5}},
           {{9.5, 9.5}, {13.5, 9.5}, {13.5, 13.5}, {9.5, 13.5}, {9.5, 9.5}}}}},
        {QStyle::SP_DirIcon, {{folder}}},
        {QStyle::SP_DirClosedIcon, {{folder}}},
        {QStyle::SP_DirOpenIcon, {{folder}}},
        {QStyle::SP_DirLinkIcon, {{folder}}},
        {QStyle::SP_DirHomeIcon, {{{{2, 8}, {8, 2.5}, {14, 8}}, {{4, 6.5}, {4, 13.5}, {12, 13.5}, {12, 6.5}}}}},
        {QStyle::SP_FileIcon, {{sheet, corner}}},
        {QStyle::SP_FileLinkIcon, {{sheet, corner}}},
        {QStyle::SP_ComputerIcon,
         {{{{1.5, 11}, {1.5, 2.5}, {14.5, 2.5}, {14.5, 11}, {1.5, 11}}, {{5, 13.5}, {11, 13.5}}}}},
        {QStyle::SP_DriveHDIcon,
         {{{{1.5, 12}, {1.5, 4.5}, {14.5, 4.5}, {14.5, 12}, {1.5, 12}}, {{11, 9.5}, {12, 9.5}}}}},
    };
}

void DrawSign(QPainter& painter, QRect const& rect, Sign const& sign, bool enabled) {
    bool const hasGround = !sign.ground.isEmpty();
    qreal const scale = std::min(rect.width(), rect.height()) / 16.0;
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.translate(QRectF(rect).center() - QPointF(8, 8) * scale);
    painter.scale(scale, scale);
    painter.setPen(Qt::NoPen);
    painter.setBrush(ThemeColor(enabled ? sign.groundColor : ui::kDisabledTextColor));
    if (sign.ground.size() == 2)
        painter.drawEllipse(QRectF(sign.ground[0], sign.ground[1]));
    else
        painter.drawPolygon(sign.ground);
    painter.setBrush(Qt::NoBrush);
    QColor const color = ThemeColor(hasGround ? ui::kWindowColor : enabled ? ui::kTextColor : ui::kDisabledTextColor);
    painter.setPen(QPen(color, hasGround ? 1.6 : 1.2, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    for (QPolygonF const& line : sign.lines) painter.drawPolyline(line);
    painter.restore();
}

}  // namespace

QIcon StandardIcon(QStyle::StandardPixmap icon) {
    static auto const& signs = *new std::map(MakeSigns());
    auto const found = signs.find(icon);
    if (found == signs.end()) return {};
    return MakeIcon([&sign = found->second](QPainter& painter, QRect const& rect, bool enabled) {
        DrawSign(painter, rect, sign, enabled);
    });
}

}  // namespace qelui::native
