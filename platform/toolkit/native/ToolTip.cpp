#include "platform/toolkit/native/ToolTip.h"

#include <QFontMetrics>
#include <QScreen>
#include <QToolTip>
#include <QWidget>
#include <algorithm>

#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/native/NodeWidget.h"

namespace qelui::native {

static int sSuspended = 0;

QString ToolTipMarkup(UTF16String const& text, int width) {
    constexpr qsizetype kMostCharacters = 2000;  // a text from outside may have a million, and would take seconds
    QString const plain = ToQt(text).left(kMostCharacters);
    QString const lines = plain.toHtmlEscaped().replace(u'\n', QStringLiteral("<br>"));
    int const needed = QFontMetrics(QToolTip::font()).size(0, plain).width();
    if (needed <= width) return QStringLiteral("<p style='white-space:pre'>%1</p>").arg(lines);
    return QStringLiteral("<table width='%1'><tr><td>%2</td></tr></table>").arg(width).arg(lines);
}

bool ShowToolTip(ui::UI_Node const& node, QPoint globalPoint) {
    UTF16String const text = node.UI_GetToolTip();
    if (text.empty() || sSuspended > 0) return false;
    constexpr int kFrame = 20;
    QWidget* const widget = NodeWidget::NearestWidget(node);
    int const room = widget->screen()->availableSize().width() - kFrame;
    // A node that is only drawn shares its widget with others: Qt hides the tip when the pointer leaves this place.
    RectF const size = node.UI_GetLocalRectF();
    QPoint const corner = widget->mapFromGlobal(NodeWidget::ToScreen(node, {0, 0}));
    QRect const place(corner, QSize(int(size.width), int(size.height)));
    QToolTip::showText(globalPoint, ToolTipMarkup(text, std::min(node.UI_GetToolTipWidth(), room)), widget, place);
    return true;
}

void SuspendToolTips(bool suspend) {
    sSuspended += suspend ? 1 : -1;
    if (suspend) QToolTip::hideText();
}

}  // namespace qelui::native
