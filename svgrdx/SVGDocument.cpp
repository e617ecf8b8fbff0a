/*
 * Forwards the calls of the public image class to the RealSVGDocument it owns, taking sizes from
 * its view box and answering questions about styles from the image's own sheet, not from rules
 * added later.
 */
#include "svgrdx/SVGDocument.h"

#include "svgrdx/RealSVGDocument.h"

// The constructors and the destructor stand here because unique_ptr needs the complete
// RealSVGDocument to delete it, and the header only declares that class.
SVGDocument::SVGDocument() = default;
SVGDocument::SVGDocument(std::unique_ptr<RealSVGDocument> image) : mRealDocument(std::move(image)) {}
SVGDocument::~SVGDocument() = default;

void SVGDocument::Render(qelui::sketchling::Sketchling* sketchling, int width, int height) {
    if (mRealDocument) mRealDocument->render(sketchling, width, height);
}

int SVGDocument::getWidth() const { return mRealDocument->ViewBox()[2]; }
int SVGDocument::getHeight() const { return mRealDocument->ViewBox()[3]; }
std::vector<int> SVGDocument::getViewBox() const { return mRealDocument->ViewBox(); }

void SVGDocument::AddCustomCSSClass(char const* className, char const* declarations) {
    mRealDocument->AddCustomCSSClass(className, declarations);
}
void SVGDocument::RemoveCustomCSSClass(char const* className) { mRealDocument->RemoveCustomCSSClass(className); }
void SVGDocument::AddCustomCSS(StyleSheet::CssDocument const& css) { mRealDocument->AddCustomCSS(css); }
void SVGDocument::ClearCustomCSS() { mRealDocument->ClearCustomCSS(); }

std::vector<std::string> SVGDocument::GetDocumentClasses() const {
    std::vector<std::string> selectors;
    for (auto const& [place, rule] : mRealDocument->DocumentCss().Rules())
        selectors.push_back(rule.mSelector.toString());
    return selectors;
}

// Compares the written form, so `selector` needs its mark, as GetDocumentClasses returns it: ".a"
// finds a class, "#a" an id, "a" an element. An unknown selector gives an empty text.
std::string SVGDocument::GetDocumentStyleForClass(std::string selector) const {
    for (auto const& [place, rule] : mRealDocument->DocumentCss().Rules())
        if (rule.mSelector.toString() == selector) return rule.mProperties.toString();
    return {};
}

SVGDocument* SVGDocument::ConstructTestDocument() { return new SVGDocument(mRealDocument->ConstructTestDocument()); }
