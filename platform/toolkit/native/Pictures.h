#pragma once

#include <QImage>
#include <string>

#include "platform/toolkit/qelui/sketchling/Sketchling.h"

namespace qelui::native {

// An SVG text as a picture, sharp on the finest screen there is. Null without an SVG handler, or when it cannot be
// read.
QImage RenderPicture(std::string const& svg, std::string const& styleSheet);
// Gives the classes that our icons use the theme's colours, or all of them the one of disabled texts.
std::string ThemeStyleSheet(bool enabled = true);
// In the theme's colours, and with a form for disabled controls. Null when there is no such picture.
Ptr<sketchling::ImageInterface> MakeThemeImage(std::string const& svg);

}  // namespace qelui::native
