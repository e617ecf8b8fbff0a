/*
 * Loads theme pictures on demand and keeps them until the style sheet of the theme changes, which
 * empties the cache.
 */
#include "platform/toolkit/qelui/utility/Images.h"

#include "platform/toolkit/native/Pictures.h"
#include "platform/toolkit/qelui/ui/NodeManager.h"

namespace qelui::utility {

Ptr<sketchling::ImageInterface> SketchlingImageResourceCache::GetImage(ResourceManager const* resources,
                                                                       std::string const& name) {
    std::string const styleSheet = native::ThemeStyleSheet();
    if (styleSheet != mStyleSheet) {
        mStyleSheet = styleSheet;
        mImages.clear();
    }
    // Without a handler the next drawing may find one.
    if (!ui::UI_NodeManager::Get()->GetSVGHandler()) return nullptr;
    // The entry stays even when nothing could be loaded, so an absent picture is looked for only
    // once until the next change of theme.
    auto const [place, isNew] = mImages.try_emplace({resources, name});
    std::string svg;
    if (isNew && resources && resources->Load(name, "svg", svg)) place->second = native::MakeThemeImage(svg);
    return place->second;
}

}  // namespace qelui::utility
