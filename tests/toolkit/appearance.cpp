/*
 * Checks that a change of the highlight colour takes effect, through clicks on the customizer's
 * view and through its data as text.
 */
#include <gtest/gtest.h>

#include <QColor>

#include "platform/toolkit/TestHelp.h"
#include "platform/toolkit/native/Style.h"
#include "platform/toolkit/qelui/sharedui/AppearanceCustomizer.h"
#include "platform/toolkit/qelui/ui/Theme.h"
#include "tests/toolkit/ShownWindow.h"

using namespace qelui;
using namespace qelui::sharedui::appearancecustomizer;

TEST(Appearance, APickedHighlightIsShownAtOnce) {
    ShownWindow window;
    Ptr<UI_AppearanceCustomizer> const view = new UI_AppearanceCustomizer;
    window.Add(view, view->GetRecommendedHeight())->UI_SetLocalRectF({0, 0, 380, view->GetRecommendedHeight()});
    auto const stateBefore = view->GetState();
    QColor const blue = native::ThemeColor(ui::kSelectionColor);
    // From the last child down to child 1; child 0 is not clicked. Child 1 brings back the first
    // colour, so it comes last and leaves the theme as the test found it.
    for (size_t i = view->GetChildCount() - 1; i > 0; --i) {
        testhelp::User::Click(*view->GetChild(i));
        EXPECT_EQ(view->GetState() != stateBefore, i > 1);
        EXPECT_EQ(native::ThemeColor(ui::kSelectionColor) != blue, i > 1);
    }
}

TEST(Appearance, TheHighlightIsKeptAsText) {
    auto* const customizer = AppearanceCustomizer::Get();
    std::string const before = customizer->GetData();
    int changes = 0;
    // The function refers to a local of this test, so it is emptied at the end.
    auto const changed = std::make_shared<std::function<void()>>([&] { ++changes; });
    ui::InstallThemeChangedFunction(changed);
    // The unknown key is passed over, and the highlight after it is still taken.
    customizer->SetData("future=1;highlight=#3a944a");
    std::string const green = customizer->GetData();
    // None of these changes the colour: five hold no valid one, and the green is already set. So
    // the count below is still 1, from the first call alone.
    for (char const* text : {"", "highlight=", "highlight=#12", "other", "highlight=#3a944a", "highlight=#zzzzzz"}) {
        customizer->SetData(text);
        EXPECT_EQ(customizer->GetData(), green) << text;
    }
    EXPECT_EQ(changes, 1);
    customizer->SetData(before);
    EXPECT_EQ(customizer->GetData(), before);
    EXPECT_EQ(changes, 2);
    *changed = nullptr;
}
