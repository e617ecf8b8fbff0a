#pragma once

#include <string>
#include <utility>
#include <vector>

#include "platform/toolkit/qelui/ui/Node.h"

// the user's own highlight colours
namespace qelui::sharedui::appearancecustomizer {
class AppearanceCustomizer {
public:
    static AppearanceCustomizer* Get();
    bool CanBeUsed() const;
    // colours as text; what is not understood is left out; live
    std::string GetData() const;
    void SetData(std::string const&);
};
class UI_AppearanceCustomizer : public ui::UI_SubView {
public:
    float GetRecommendedHeight() const;
    // always in the same order; edits go to the customizer at once
    std::vector<std::pair<std::string, float>> GetState() const;
};
}  // namespace qelui::sharedui::appearancecustomizer
