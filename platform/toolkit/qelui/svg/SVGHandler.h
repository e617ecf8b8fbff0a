#pragma once

#include <string>

#include "platform/core/ShortNames.h"
#include "platform/toolkit/qelui/sketchling/Sketchling.h"

// What draws the toolkit's icons. UI_NodeManager::SetSVGHandler installs one.
namespace qelui::svg {

class ISVGDocument : public virtual RefCountedObject {
public:
    virtual float GetWidth() const = 0;
    virtual float GetHeight() const = 0;
};

class ICSSData : public virtual RefCountedObject {};

class ISVGHandler {
public:
    virtual ~ISVGHandler() = default;
    // Size 0 for a text that cannot be read; may be null after the handler's end.
    virtual Ptr<ISVGDocument> ParseSVG(std::string const&) = 0;
    // Throws on a text that cannot be read.
    virtual Ptr<ICSSData> ParseCSS(std::string const&) = 0;
    // Into the top left corner of the given space. May throw.
    virtual void Render(sketchling::Sketchling*, Ptr<ISVGDocument>, Ptr<ICSSData>, int width, int height) = 0;
};

}  // namespace qelui::svg
