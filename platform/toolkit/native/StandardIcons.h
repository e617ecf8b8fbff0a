#pragma once

#include <QIcon>
#include <QStyle>

namespace qelui::native {

// The signs of message boxes, file choosers and fields, in the theme's colours. Null for those that we don't draw.
QIcon StandardIcon(QStyle::StandardPixmap);

}  // namespace qelui::native
