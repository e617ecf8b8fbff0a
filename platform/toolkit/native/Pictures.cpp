#include "platform/toolkit/native/Pictures.h"

#include <QApplication>
#include <QPainter>
#include <cmath>

#include "platform/core/qelcore/Error.h"
#include "platform/toolkit/native/Painting.h"
#include "platform/toolkit/native/Style.h"
#include "platform/toolkit/qelui/svg/SVGHandler.h"
#include "platform/toolkit/qelui/ui/NodeManager.h"
#include "platform/toolkit/qelui/ui/Theme.h"

namespace qelui::native {

static QImage Render(svg::ISVGHandler& handler, std::string const& svg, std::string const& styleSheet) {
    Ptr<svg::ISVGDocument> const document = handler.ParseSVG(svg);
    if (!document) return {};
    int const width = int(std::ceil(document->GetWidth())), height = int(std::ceil(document->GetHeight()));
    constexpr int kLargest = 4096;
    if (width <= 0 || height <= 0 || width > kLargest || height > kLargest) return {};
    Ptr<svg::ICSSData> const colors = styleSheet.empty() ? nullptr : handler.ParseCSS(styleSheet);

    QImage picture = EmptyPicture(QSize(width, height));
    QPainter painter(&picture);
    PainterSketchling sketchling(painter);
    sketchling.GetSurface()->SetOption(2);
    handler.Render(&sketchling, document, colors, width, height);
    return picture;
}

QImage RenderPicture(std::string const& svg, std::string const& styleSheet) {
    svg::ISVGHandler* const handler = ui::UI_NodeManager::Get()->GetSVGHandler();
    if (!handler || !qApp) return {};
    QImage picture;
    qelcore::debug::RunGuarded("picture", [&] { picture = Render(*handler, svg, styleSheet); });
    return picture;
}

std::string ThemeStyleSheet(bool enabled) {
    std::string rules;
    for (auto const& [name, color] : {std::pair(".i", ui::kTextColor), std::pair(".go", ui::kGoIconColor),
                                      std::pair(".warn", ui::kWarnIconColor), std::pair(".bad", ui::kBadIconColor)}) {
        QColor const fill = ThemeColor(enabled ? color : ui::kDisabledTextColor);
        rules += std::string(name) + " { fill: " + fill.name().toStdString() + "; }\n";
    }
    return rules;
}

Ptr<sketchling::ImageInterface> MakeThemeImage(std::string const& svg) {
    QImage const picture = RenderPicture(svg, ThemeStyleSheet());
    if (picture.isNull()) return nullptr;
    QImage const disabled = RenderPicture(svg, ThemeStyleSheet(false));
    // One with colours of its own fades.
    return MakeImage(picture, disabled == picture ? QImage() : disabled);
}

}  // namespace qelui::native
