#pragma once

#include <map>
#include <string>

#include "platform/core/ShortNames.h"
#include "platform/toolkit/qelui/controls/ControlView.h"
#include "platform/toolkit/qelui/sketchling/Sketchling.h"
#include "platform/toolkit/qelui/utility/ResourceManager.h"

namespace qelui::utility {

// Pictures of the resources, drawn once for each theme.
class SketchlingImageResourceCache {
public:
    Ptr<sketchling::ImageInterface> GetImage(ResourceManager const*, std::string const& name);  // null when absent

private:
    std::string mStyleSheet;
    std::map<std::pair<ResourceManager const*, std::string>, Ptr<sketchling::ImageInterface>> mImages;
};

// Answers picture buttons. It dies before the two that it points to.
class ImageProvider {
public:
    ImageProvider(ResourceManager const* resources, SketchlingImageResourceCache* cache)
        : mResources(resources), mCache(cache) {}

    Ptr<sketchling::ImageInterface> GetThemeImage(std::string const& name) {
        return mCache->GetImage(mResources, name);
    }
    void ProvideImage(std::string const& name, controls::UI_PictureSupplyMessage* message) {
        message->SetImage(GetThemeImage(name));
    }

private:
    ResourceManager const* mResources;
    SketchlingImageResourceCache* mCache;
};

}  // namespace qelui::utility
