#include "platform/toolkit/qelui/ui/Theme.h"

#include <QApplication>
#include <algorithm>
#include <cmath>

#include "platform/core/qelcore/Error.h"
#include "platform/toolkit/native/Painting.h"
#include "platform/toolkit/native/Style.h"

namespace qelui::ui {
namespace {

sketchling::ColorRGBA Rgb(unsigned rgb) {
    return {float(rgb >> 16 & 0xff) / 255, float(rgb >> 8 & 0xff) / 255, float(rgb & 0xff) / 255, 1};
}

float Luminance(QColor const& color) {
    auto const linear = [](float part) {
        return part <= 0.04045f ? part / 12.92f : std::pow((part + 0.055f) / 1.055f, 2.4f);
    };
    return 0.2126f * linear(color.redF()) + 0.7152f * linear(color.greenF()) + 0.0722f * linear(color.blueF());
}

// The color in another hue, as bright to the eye as before.
sketchling::ColorRGBA WithHueOf(sketchling::ColorRGBA const& highlight, sketchling::ColorRGBA const& color) {
    QColor const from = native::ToQt(highlight), to = native::ToQt(color);
    float const hue = std::max(from.hslHueF(), 0.f), saturation = std::min(from.hslSaturationF(), to.hslSaturationF());
    float darker = 0, lighter = 1;
    for (int i = 0; i < 12; ++i) {
        float const middle = (darker + lighter) / 2;
        (Luminance(QColor::fromHslF(hue, saturation, middle)) < Luminance(to) ? darker : lighter) = middle;
    }
    return native::FromQt(QColor::fromHslF(hue, saturation, lighter));
}

struct TableEntry {
    unsigned long id;
    unsigned dark, bright;
    bool isHighlight = false;
};
constexpr TableEntry kColors[] = {
    {kWindowColor, 0x2b2b2b, 0xececec},
    {kContentColor, 0x232323, 0xffffff},
    {kButtonColor, 0x3c3c3c, 0xe8e8e8},
    {kPreviewColor, 0x161616, 0xc4c4c4},
    {kPreviewBandColor, 0x202020, 0xdadada},
    {kTextColor, 0xdedede, 0x1c1c1c},
    {kDisabledTextColor, 0x8f8f8f, 0x6e6e6e},
    {kDisabledFieldTextColor, 0x8f8f8f, 0x6e6e6e},
    {kDisabledLinkColor, 0x8f8f8f, 0x6e6e6e},
    {kLinkColor, 0x9accf8, 0x0a549d, true},
    {kSelectionColor, 0x294763, 0xb9d7f3, true},
    {kFocusColor, 0x6cb2f5, 0x4493dc, true},
    {kAccentColor, 0x2f74b0, 0x1766b3, true},
    {kDragColor, 0x336a9c, 0x4f9ae0, true},
    {kDividerColor, 0x767676, 0x8c8c8c},
    {kProgressTrackColor, 0x1a1a1a, 0xffffff},
    {kGoIconColor, 0x62b866, 0x23752a},
    {kWarnIconColor, 0xe6a23c, 0x8f5600},
    {kBadIconColor, 0xf27d72, 0xb3261e},
};

}  // namespace

Theme* Theme::Get() {
    static Theme* const theme = new Theme;
    return theme;
}

Theme::Theme() {
    for (TableEntry const& entry : kColors) AddColor(entry.id, Rgb(entry.dark), Rgb(entry.bright));
}

void Theme::SetHighlight(std::optional<sketchling::ColorRGBA> highlight) {
    for (TableEntry const& entry : kColors) {
        if (!entry.isHighlight) continue;
        auto const shown = [&](unsigned rgb) { return highlight ? WithHueOf(*highlight, Rgb(rgb)) : Rgb(rgb); };
        AddColor(entry.id, shown(entry.dark), shown(entry.bright));
    }
}

void Theme::SetBrightness(float brightness) { mBrightness = std::clamp(brightness, 0.f, 0.5f); }

void Theme::NotifyThemeChanged() {
    native::ApplyTheme();
    std::erase_if(mFunctions, [](auto const& function) { return !*function; });
    auto const functions = mFunctions;
    for (auto const& function : functions) {
        if (*function) qelcore::debug::RunGuarded("theme change", *function);
    }
}

sketchling::ColorRGBA Theme::Color(unsigned long id) const {
    auto const found = mColors.find(id);
    Pair const& pair = found != mColors.end() ? found->second : mColors.at(kTextColor);
    // Dark colours get lighter and light ones darker towards the middle, but never into each other: text would vanish.
    // The accent stays, as the white on it does.
    float const step = id == kAccentColor ? 0 : IsDark() ? 0.4f * mBrightness : 0.4f * (0.5f - mBrightness);
    float const aim = IsDark() ? step : 0;
    auto const& color = IsDark() ? pair.dark : pair.bright;
    return {color.r * (1 - step) + aim, color.g * (1 - step) + aim, color.b * (1 - step) + aim, color.a};
}

void Theme::AddColor(unsigned long id, sketchling::ColorRGBA dark, sketchling::ColorRGBA bright) {
    mColors[id] = {dark, bright};
}

void InstallThemeChangedFunction(std::shared_ptr<std::function<void()>> function) {
    if (function) Theme::Get()->mFunctions.push_back(std::move(function));
}

sketchling::ColorRGBA GetColor(unsigned long id) { return Theme::Get()->Color(id); }

int GetIconType() { return 1; }

std::string GetFontName(int) { return QApplication::font().family().toStdString(); }

float GetFontSize(int font) { return font == 2 ? 14.f : 12.f; }

}  // namespace qelui::ui

namespace qelui::skins::core::utilities {
unsigned long GetContentBackgroundColorID() { return ui::kContentColor; }
unsigned long GetFocusColorID() { return ui::kFocusColor; }
unsigned long GetDefaultTextDisabledColorID() { return ui::kDisabledTextColor; }
}  // namespace qelui::skins::core::utilities
