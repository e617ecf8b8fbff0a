#pragma once

#include <QFont>
#include <QString>

#include "platform/core/ShortNames.h"

// Texts of controls: their fonts, how much room they need, and how they are cut.
namespace qelui::native {

enum TextStyle : unsigned char { kRegular = 0, kBold = 1, kItalic = 2 };  // a sum

// "Bold" and "Italic" add up with what was set before; "Regular" ends both.
unsigned char AddTextStyle(unsigned char style, char const* name);
QFont TextFont(unsigned char style);
SizeF MeasureText(UTF16String const& text, unsigned char style);  // lines as they stand
QString CutText(QString const& text, QFont const&, double width, int truncation);  // one of TextTruncation

}  // namespace qelui::native
