#include "tests/svgrdx/Draw.h"

#include <QPainter>

#include "platform/toolkit/native/Painting.h"
#include "svgrdx/SVGRDXHandler.h"

QImage DrawSvg(std::string const& svg, std::string const& css, int width, int height, double scale) {
    auto* const handler = svgrdx::RDXSVGHandler::Create(true);
    QImage image(qRound(width * scale), qRound(height * scale), QImage::Format_ARGB32_Premultiplied);
    image.setDevicePixelRatio(scale);
    image.fill(Qt::transparent);
    QPainter painter(&image);
    qelui::native::PainterSketchling sketchling(painter);
    handler->Render(&sketchling, handler->ParseSVG(svg), handler->ParseCSS(css), width, height);
    return image;
}
