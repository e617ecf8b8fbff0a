#pragma once

#include <string>

#include "platform/core/ShortNames.h"
#include "platform/toolkit/qelui/sketchling/Sketchling.h"

// 11.101 implements them; destructors are the compiler's
namespace qelui::svg {
class ISVGDocument : public virtual RefCountedObject {
public:
    virtual float GetWidth() const = 0;
    virtual float GetHeight() const = 0;
};
class ICSSData : public virtual RefCountedObject {};
class ISVGHandler {
public:
    virtual ~ISVGHandler();
    // may be empty after the handler's end; size 0 when unreadable
    virtual Ptr<ISVGDocument> ParseSVG(std::string const&) = 0;
    // throws on bad text
    virtual Ptr<ICSSData> ParseCSS(std::string const&) = 0;
    // may throw; into the top left corner
    virtual void Render(sketchling::Sketchling*, Ptr<ISVGDocument>, Ptr<ICSSData>, int width, int height) = 0;
};
}  // namespace qelui::svg
