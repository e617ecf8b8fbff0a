/*
 * Builds style bits from names, turns them into a font, and measures and shortens texts.
 * MeasureText takes its font from TextFont, so a size fits a text drawn with that same font.
 */
#include "platform/toolkit/native/TextStyle.h"

#include <QApplication>
#include <QFontMetricsF>
#include <cmath>
#include <string_view>

#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/qelui/controls/Display.h"

namespace qelui::native {

unsigned char AddTextStyle(unsigned char style, char const* name) {
    std::string_view const text = name ? name : "";
    unsigned char added = kRegular;
    if (text.find("Bold") != text.npos) added |= kBold;
    if (text.find("Italic") != text.npos) added |= kItalic;
    // Bold (1) and then "Italic" (2) give 3; a name with neither word, or null, gives 0 again.
    return added == kRegular ? kRegular : style | added;
}

QFont TextFont(unsigned char style) {
    QFont font = QApplication::font();
    font.setBold(style & kBold);
    font.setItalic(style & kItalic);
    return font;
}

SizeF MeasureText(UTF16String const& text, unsigned char style) {
    QSizeF const size = QFontMetricsF(TextFont(style)).size(0, ToQt(text));
    // Rounded up, so that 41.2 becomes 42 and the last letter keeps its room.
    return {std::ceil(float(size.width())), std::ceil(float(size.height()))};
}

QString CutText(QString const& text, QFont const& font, double width, int truncation) {
    auto const cut = [&, metrics = QFontMetricsF(font)](QString const& whole, Qt::TextElideMode where) {
        return metrics.elidedText(whole, where, width, Qt::TextSingleLine);
    };
    switch (truncation) {
        case controls::kDontCut: return text;
        case controls::kCutMiddle: return cut(text, Qt::ElideMiddle);
        case controls::kCutPath: {
            // Without a slash lastIndexOf gives -1, so the name begins at 0 and is the whole text.
            QString const name = text.sliced(text.lastIndexOf(u'/') + 1), end = cut(text, Qt::ElideLeft);
            // Too narrow even for the name: the folders go and the name is cut.
            return end.endsWith(name) ? end : cut(name, Qt::ElideMiddle);
        }
        default: return cut(text, Qt::ElideRight);
    }
}

}  // namespace qelui::native
