#pragma once

#include <QImage>
#include <string>

namespace qelui::native {

// An SVG text as a picture, sharp on the finest screen there is. Null without an SVG handler, or when it cannot be
// read.
QImage RenderPicture(std::string const& svg, std::string const& styleSheet);
// Gives the classes that our icons use the theme's colours.
std::string ThemeStyleSheet();

}  // namespace qelui::native
