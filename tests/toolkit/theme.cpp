/*
 * Checks that the theme's text colours stand out from its backgrounds over a range of brightness
 * and highlight settings, and that a theme change reaches listeners and the application's palette.
 * Both tests set up the one theme object from Theme::Get() and read the resulting colours with
 * GetColor.
 */
#include <gtest/gtest.h>

#include <QApplication>
#include <QPalette>
#include <algorithm>
#include <cmath>

#include "platform/core/qelcore/Error.h"
#include "platform/toolkit/native/Painting.h"
#include "platform/toolkit/qelui/ui/NodeManager.h"
#include "platform/toolkit/qelui/ui/Theme.h"

using namespace qelui;

namespace {

double Luminance(sketchling::ColorRGBA const& color) {
    auto const linear = [](double part) {
        return part <= 0.03928 ? part / 12.92 : std::pow((part + 0.055) / 1.055, 2.4);
    };
    return 0.2126 * linear(color.r) + 0.7152 * linear(color.g) + 0.0722 * linear(color.b);
}

double Contrast(sketchling::ColorRGBA const& a, sketchling::ColorRGBA const& b) {
    // The 0.05 keeps black from dividing by zero: white on black gives 1.05 / 0.05 = 21, whichever
    // colour comes first.
    double const first = Luminance(a) + 0.05, second = Luminance(b) + 0.05;
    return std::max(first, second) / std::min(first, second);
}

}  // namespace

TEST(Theme, TextsCanBeReadAtEveryBrightnessAndHighlight) {
    for (char const* highlight : {"", "#c88800", "#e62d42", "#9141ac", "#808080"}) {
        QColor const color(highlight);
        ui::Theme::Get()->SetHighlight(color.isValid() ? std::optional(native::FromQt(color)) : std::nullopt);
        for (float brightness = 0; brightness <= 0.5f; brightness += 0.025f) {
            SCOPED_TRACE(highlight + std::to_string(brightness));
            ui::Theme::Get()->SetBrightness(brightness);
            // At 4.5, white text allows the accent a luminance of at most 1.05 / 4.5 - 0.05, about
            // 0.18.
            EXPECT_GE(Contrast({1, 1, 1, 1}, ui::GetColor(ui::kAccentColor)), 4.5);
            for (auto const background : {ui::kWindowColor, ui::kContentColor, ui::kButtonColor, ui::kSelectionColor}) {
                EXPECT_GE(Contrast(ui::GetColor(ui::kTextColor), ui::GetColor(background)), 4.5) << background;
                EXPECT_GE(Contrast(ui::GetColor(ui::kLinkColor), ui::GetColor(background)), 4.5) << background;
            }
        }
    }
}

TEST(Theme, ChangesReachEveryWindowAndFunction) {
    ui::UI_NodeManager::Get();
    std::string reported;
    qelcore::debug::SetErrorReport([&](std::string const& line) { reported += line; });
    int calls = 0;
    auto const function = std::make_shared<std::function<void()>>([&] { ++calls; });
    auto const bad = std::make_shared<std::function<void()>>([] { throw std::runtime_error("a listener"); });
    // This listener throws, and the counting one must still be called; the exception ends up in
    // the error report instead of leaving NotifyThemeChanged.
    ui::InstallThemeChangedFunction(bad);
    ui::InstallThemeChangedFunction(function);

    ui::Theme::Get()->SetBrightness(0.5f);
    // Setting the brightness alone tells nobody; listeners wait for NotifyThemeChanged.
    EXPECT_EQ(calls, 0);
    ui::Theme::Get()->NotifyThemeChanged();
    EXPECT_EQ(calls, 1);
    EXPECT_NE(reported.find("a listener"), std::string::npos);
    EXPECT_EQ(QApplication::palette().color(QPalette::Window), native::ToQt(ui::GetColor(ui::kWindowColor)));
    *function = nullptr;
    // The installed function is empty now. Calling an empty std::function throws, so it has to be
    // passed over, and the count stays at 1.
    ui::Theme::Get()->NotifyThemeChanged();
    EXPECT_EQ(calls, 1);
    // The report function refers to the local string and must be gone before that is.
    qelcore::debug::SetErrorReport({});
}
