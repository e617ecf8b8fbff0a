#pragma once

#include <memory>
#include <string>
#include <vector>

#include "platform/toolkit/qelui/sketchling/Sketchling.h"
#include "svgrdx/StyleSheet.h"

class RealSVGDocument;

// One parsed image. Everything but the constructors and Render needs an image inside.
class SVGDocument {
public:
    SVGDocument();
    explicit SVGDocument(std::unique_ptr<RealSVGDocument> image);
    ~SVGDocument();

    // Draws the image from the origin on, as large as fits.
    void Render(qelui::sketchling::Sketchling* sketchling, int width, int height);

    int getWidth() const;
    int getHeight() const;
    std::vector<int> getViewBox() const;  // x, y, width, height

    // Rules from outside the image come after its own. What a rule has changed stays changed when the rule goes.
    void AddCustomCSSClass(char const* className, char const* declarations);
    void RemoveCustomCSSClass(char const* className);
    void AddCustomCSS(StyleSheet::CssDocument const& css);
    void ClearCustomCSS();

    // The image's own rules: their selectors, and the declarations of one.
    std::vector<std::string> GetDocumentClasses() const;
    std::string GetDocumentStyleForClass(std::string selector) const;

    // A new document that shows this one at four sizes, over nothing and over black. For the caller to delete.
    SVGDocument* ConstructTestDocument();

private:
    std::unique_ptr<RealSVGDocument> mRealDocument;
};
