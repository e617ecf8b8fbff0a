#pragma once

#include <QImage>
#include <string>

// Draws the text of an SVG file as the toolkit does: with its renderer, over the real drawing surface. The style sheet
// may be empty. The picture is as large as asked, and transparent where nothing is drawn.
QImage DrawSvg(std::string const& svg, std::string const& css, int width, int height, double scale = 1);
