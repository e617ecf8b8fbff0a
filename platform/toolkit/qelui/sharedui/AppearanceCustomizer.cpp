/*
 * Keeps one highlight colour for the process, turns it into text and back, and offers a row of
 * swatches to pick it from. A click on a swatch and a colour read by SetData both end in
 * SetHighlight, which stores the colour, hands it to the theme and announces the change. The
 * swatches ask the customizer for the current colour whenever they are drawn, so they keep no
 * selection of their own.
 */
#include "platform/toolkit/qelui/sharedui/AppearanceCustomizer.h"

#include <QApplication>
#include <QPainter>
#include <sstream>
#include <string_view>

#include "platform/core/qelcore/Localizer.h"
#include "platform/toolkit/native/Painting.h"
#include "platform/toolkit/native/Style.h"
#include "platform/toolkit/qelui/controls/Display.h"
#include "platform/toolkit/qelui/ui/Theme.h"

namespace qelui::sharedui::appearancecustomizer {
namespace {

struct Swatch {
    unsigned rgb;
    char const* name;
};
// The first is the theme's own.
constexpr Swatch kSwatches[] = {
    {0x4493dc, "$$$/RWT/Appearance/Blue=Blue"},     {0x2190a4, "$$$/RWT/Appearance/Teal=Teal"},
    {0x3a944a, "$$$/RWT/Appearance/Green=Green"},   {0xc88800, "$$$/RWT/Appearance/Yellow=Yellow"},
    {0xe66100, "$$$/RWT/Appearance/Orange=Orange"}, {0xe62d42, "$$$/RWT/Appearance/Red=Red"},
    {0xd56199, "$$$/RWT/Appearance/Pink=Pink"},     {0x9141ac, "$$$/RWT/Appearance/Purple=Purple"},
    {0x6f8396, "$$$/RWT/Appearance/Gray=Gray"},
};
constexpr std::string_view kHighlightKey = "highlight=";
// Nine swatches take 9 * 28 + 8 * 4 = 284, which is within the label's width of 300.
constexpr float kLabelHeight = 18, kSwatchSize = 28, kGap = 4;

// A disc of the colour; the one in use has a ring.
QImage DrawSwatch(unsigned rgb) {
    QImage picture = native::EmptyPicture(QSize(kSwatchSize, kSwatchSize));
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(QColor(rgb));
    QPointF const center(kSwatchSize / 2, kSwatchSize / 2);
    painter.drawEllipse(center, 8, 8);
    // Compared by value, so a colour from SetData that is not in the table leaves all swatches
    // without a ring. The ring reaches out to 10.5 + 0.75 = 11.25 from the centre, inside the 14
    // that there are.
    if (rgb == AppearanceCustomizer::Get()->GetHighlight()) {
        painter.setBrush(Qt::NoBrush);
        painter.setPen(QPen(native::ThemeColor(ui::kTextColor), 1.5));
        painter.drawEllipse(center, 10.5, 10.5);
    }
    return picture;
}

}  // namespace

AppearanceCustomizer* AppearanceCustomizer::Get() {
    // It is not deleted, so it can still be used while other static objects are being destroyed.
    static auto* const customizer = new AppearanceCustomizer;
    return customizer;
}

// The theme need not be told, since this is the colour it has without an override.
AppearanceCustomizer::AppearanceCustomizer() : mHighlight(kSwatches[0].rgb) {}

std::string AppearanceCustomizer::GetData() const {
    return std::string(kHighlightKey) + QColor(mHighlight).name().toStdString();
}

void AppearanceCustomizer::SetData(std::string const& data) {
    // From "size=2;highlight=#e66100" the first entry is skipped and the second sets 0xe66100. Of
    // several valid highlight entries the last one wins. Blanks are not trimmed, so an entry that
    // begins with one is skipped.
    std::istringstream entries(data);
    for (std::string entry; std::getline(entries, entry, ';');) {
        if (!entry.starts_with(kHighlightKey)) continue;
        QColor const color(QString::fromStdString(entry.substr(kHighlightKey.size())));
        // QColor puts the alpha into the top byte. The mask makes 0xffe66100 into 0xe66100,
        // without which no comparison with the swatches would match.
        if (color.isValid()) SetHighlight(color.rgb() & 0xffffff);
    }
}

void AppearanceCustomizer::SetHighlight(unsigned rgb) {
    if (rgb == mHighlight) return;
    mHighlight = rgb;
    bool const isOwn = rgb == kSwatches[0].rgb;
    // For the first swatch the override is taken away instead of being set to the same colour. The
    // notice comes afterwards, so that whoever gets it finds the new value.
    ui::Theme::Get()->SetHighlight(isOwn ? std::nullopt : std::optional(native::FromQt(QColor(rgb))));
    ui::Theme::Get()->NotifyThemeChanged();
}

UI_AppearanceCustomizer::UI_AppearanceCustomizer() {
    Ptr<controls::UI_StaticText> const label = new controls::UI_StaticText;
    label->SetValue(qelcore::ZString("$$$/RWT/Appearance/Highlight=Highlight color:"));
    label->UI_SetLocalRectF({0, 0, 300, kLabelHeight});
    ChildPushBack(label);
    float x = 0;
    for (Swatch const& swatch : kSwatches) {
        Ptr<controls::UI_PictureButton> const button = new controls::UI_PictureButton;
        button->UI_SetToolTip(qelcore::ZString(swatch.name));
        // The reference may be captured because it points into the static table, which outlives
        // the buttons.
        button->SetImageSupplyFunction([&swatch](ui::Message* message) {
            auto* const supply = dynamic_cast<controls::UI_PictureSupplyMessage*>(message);
            if (supply) supply->SetImage(native::MakeImage(DrawSwatch(swatch.rgb)));
        });
        button->NotifyWhenChanged([&swatch](ui::Message*) { AppearanceCustomizer::Get()->SetHighlight(swatch.rgb); });
        button->UI_SetLocalRectF({x, kLabelHeight + kGap, kSwatchSize, kSwatchSize});
        ChildPushBack(button);
        x += kSwatchSize + kGap;
    }
}

float UI_AppearanceCustomizer::GetRecommendedHeight() const { return kLabelHeight + kGap + kSwatchSize; }

// A gray without any tint has no hue, and Qt gives -1 for it. Lightness is not part of the state,
// so two colours that differ only in that give the same values.
std::vector<std::pair<std::string, float>> UI_AppearanceCustomizer::GetState() const {
    QColor const highlight(AppearanceCustomizer::Get()->GetHighlight());
    return {{"highlightHue", highlight.hslHueF()}, {"highlightSaturation", highlight.hslSaturationF()}};
}

}  // namespace qelui::sharedui::appearancecustomizer
