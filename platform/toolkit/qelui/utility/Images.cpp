#include "platform/toolkit/qelui/utility/Images.h"

#include "platform/toolkit/native/Painting.h"
#include "platform/toolkit/native/Pictures.h"

namespace qelui::utility {

Ptr<sketchling::ImageInterface> SketchlingImageResourceCache::GetImage(ResourceManager const* resources,
                                                                       std::string const& name) {
    std::string const styleSheet = native::ThemeStyleSheet();
    if (styleSheet != mStyleSheet) {
        mStyleSheet = styleSheet;
        mImages.clear();
    }
    auto const [place, isNew] = mImages.try_emplace({resources, name});
    if (!isNew) return place->second;
    std::string svg;
    if (!resources || !resources->Load(name, "svg", svg)) return nullptr;
    QImage const picture = native::RenderPicture(svg, styleSheet);
    // Without a handler the next drawing may find one.
    if (picture.isNull())
        mImages.erase(place);
    else
        place->second = native::MakeImage(picture);
    return picture.isNull() ? nullptr : mImages[{resources, name}];
}

}  // namespace qelui::utility
