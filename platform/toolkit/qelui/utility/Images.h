#pragma once

#include <string>

#include "platform/core/ShortNames.h"
#include "platform/toolkit/qelui/controls/ControlView.h"
#include "platform/toolkit/qelui/sketchling/Sketchling.h"
#include "platform/toolkit/qelui/utility/ResourceManager.h"

namespace qelui::utility {
// null when absent
class SketchlingImageResourceCache {
public:
    Ptr<sketchling::ImageInterface> GetImage(ResourceManager const*, std::string const& name);
};
// dies before the two that it points to
class ImageProvider {
public:
    ImageProvider(ResourceManager const*, SketchlingImageResourceCache*);
    // in the theme's colours
    Ptr<sketchling::ImageInterface> GetThemeImage(std::string const& name);
    void ProvideImage(std::string const& name, controls::UI_PictureSupplyMessage*);
};

}  // namespace qelui::utility
