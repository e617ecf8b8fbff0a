#pragma once

#include <string>
#include <utility>
#include <vector>

#include "platform/toolkit/qelui/controls/Buttons.h"
#include "platform/toolkit/qelui/ui/Node.h"

namespace qelui::sharedui::appearancecustomizer {

// The user's own highlight colour, for all windows.
class AppearanceCustomizer {
public:
    static AppearanceCustomizer* Get();

    bool CanBeUsed() const { return true; }
    std::string GetData() const;                          // "highlight=#4493dc"
    void SetData(std::string const&);                     // shown at once. What it does not understand is left out
    unsigned GetHighlight() const { return mHighlight; }  // 0xrrggbb
    void SetHighlight(unsigned rgb);

private:
    AppearanceCustomizer();

    unsigned mHighlight;
};

// Where the user picks it. What is picked goes to the customizer at once.
class UI_AppearanceCustomizer : public ui::UI_SubView {
public:
    UI_AppearanceCustomizer();

    float GetRecommendedHeight() const;
    // What can be set here, always in the same order.
    std::vector<std::pair<std::string, float>> GetState() const;
};

}  // namespace qelui::sharedui::appearancecustomizer
