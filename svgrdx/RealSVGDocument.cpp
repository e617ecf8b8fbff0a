/*
 * Turns a parsed XML tree into a tree of graphics and keeps the style rules that go with it.
 * ConstructRDXTree reads the view box, makes the root group and sends the children through
 * parseChildren to parseChildWithClip, which surrounds parseChild with the handling of class names
 * and clipping. During this walk mClassNames works as a stack, while mClassGraphics collects the
 * graphics that a class reaches. Clip paths are looked up at the moment of use, so they must be
 * known before an element refers to them.
 */
#include "svgrdx/RealSVGDocument.h"

#include <cstring>
#include <stdexcept>

#include "svgrdx/Reading.h"
#include "svgrdx/SceneParts.h"

using namespace QOB_T_MT;
using StyleSheet::CssElement, StyleSheet::CssPropertySet, StyleSheet::CssSelector;

// The pointer leads into the XML tree and is good for as long as that tree. An attribute that is
// present but empty gives an empty text, not null.
char const* GetAttr(XmlNode const* node, char const* name) {
    auto const* const attribute = node->first_attribute(name);
    return attribute ? attribute->value() : nullptr;
}

float GetAttrAsFloat(XmlNode const* node, char const* name) {
    char const* const text = GetAttr(node, name);
    return text ? ReadNumber(text) : 0;
}

RealSVGDocument::RealSVGDocument()
    : mRGBColorSpace(CRDXNewColorSpace::NewBaseColorSpace(RDXColorSpaceFamily::kRGB, false, true, false, false, false),
                     true),
      mGrayColorSpace(
          CRDXNewColorSpace::NewBaseColorSpace(RDXColorSpaceFamily::kGray, false, true, false, false, false), true) {
    // Must come before the default paint, which is made in this colour space.
    if (!mRGBColorSpace) throw std::runtime_error("the graphics stack is not running");
    constexpr float kBlack[3] = {0, 0, 0};
    mDefaultPaint = CRDXPaint(CRDXNewPaint::NewConstantServer(mRGBColorSpace, kBlack), true);
}

void RealSVGDocument::ConstructRDXTree(XmlNode const* xml, bool invert) {
    if (!xml || std::strcmp(xml->name(), "svg") != 0) return;
    ReadViewBox(xml);
    // Carries the unit square onto the view box: with "10 20 300 150", (0, 0) goes to (10, 20) and
    // (1, 1) to (310, 170). The view box must therefore have been read.
    SVKCoordMatrix const matrix{
        static_cast<float>(mViewBox[2]), 0, 0, static_cast<float>(mViewBox[3]), static_cast<float>(mViewBox[0]),
        static_cast<float>(mViewBox[1])};
    mRoot = MakeGroup(kPlainGroup, &matrix);
    parseChildren(xml, mRoot, invert);
}

// The single numbers count until there is a view box.
void RealSVGDocument::ReadViewBox(XmlNode const* svg) {
    constexpr char const* kNames[] = {"x", "y", "width", "height"};
    bool found = false;
    for (auto const* attribute = svg->first_attribute(); attribute; attribute = attribute->next_attribute()) {
        if (!std::strcmp(attribute->name(), "viewBox")) {
            auto pieces = Pieces(attribute->value(), " ");
            // "0,0,24,24" is a single piece when split at blanks, so commas get their turn. "0, 0,
            // 24, 24" passes the first split, and ReadInteger cuts off the commas.
            if (pieces.size() < 4) pieces = Pieces(attribute->value(), " ,\t\r\n");
            if (pieces.size() < 4) continue;
            for (int i = 0; i < 4; ++i) mViewBox[i] = ReadInteger(pieces[i].c_str());
            // From here on the single numbers are ignored; those read earlier have just been
            // overwritten, so the order of the attributes does not matter.
            found = true;
        }
        for (int i = 0; i < 4 && !found; ++i)
            if (!std::strcmp(attribute->name(), kNames[i])) mViewBox[i] = ReadInteger(attribute->value());
    }
}

void RealSVGDocument::parseChildren(XmlNode const* node, CRDXGraphicGroup const& group, bool invert) {
    for (auto const* child = node->first_node(); child; child = child->next_sibling())
        if (auto const graphic = parseChildWithClip(child, invert)) group.AppendGraphic(graphic);
}

CRDXGraphicBase RealSVGDocument::parseChildWithClip(XmlNode const* node, bool invert) {
    // Remembers the height of the stack. The names go on before parseChild, so that elements read
    // inside this one are listed under its classes too.
    std::size_t const outerClasses = mClassNames.size();
    if (char const* const classes = GetAttr(node, "class"))
        for (auto& name : Pieces(classes, " \t\r\n")) mClassNames.push_back(std::move(name));

    auto graphic = parseChild(node, invert);
    char const* const reference = GetAttr(node, "clip-path");
    if (graphic && reference) graphic = Clipped(graphic, reference);

    // Counted before the lists grow, because nesting multiplies the entries: three elements inside
    // each other with one class each make 1 + 2 + 3 = 6.
    CountAgainstLimit(mClassNames.size());
    // Comes after the clipping, so that the lists hold the group with the clip and not the bare
    // graphic.
    for (auto const& name : mClassNames) mClassGraphics[name].push_back(graphic);
    mClassNames.resize(outerClasses);
    return graphic;
}

CRDXGraphicBase RealSVGDocument::Clipped(CRDXGraphicBase const& graphic, char const* reference) const {
    std::string const text = reference;  // "url(#" id ")"
    // Shorter texts would make the length below wrap around. "url(#a)" has 7 characters, so one
    // character from position 5 is the id "a".
    if (text.size() < 6) return graphic;
    auto const clip = mClipPaths.find(text.substr(5, text.size() - 6));
    // An unknown id or an empty clip path leaves the graphic unclipped.
    if (clip == mClipPaths.end() || !clip->second) return graphic;
    CRDXGraphic const outline(CRDXNewGraphic::NewRDXGraphicLeaf(CRDXPaint(), nullptr, clip->second, nullptr), true);
    auto group = MakeGroup(kPlainGroup, nullptr, outline);
    group.AppendGraphic(graphic);
    return group;
}

void RealSVGDocument::CountAgainstLimit(std::size_t amount) {
    constexpr std::size_t kMost = 1'000'000;
    // A running total over separate calls: exactly a million still passes, one more throws.
    mCounted += amount;
    if (mCounted > kMost) throw std::length_error("an image that grows far beyond its text");
}

namespace {
CssElement ClassRule(char const* className, char const* declarations) {
    auto selector = CssSelector::CssClassSelector(className);
    return {std::move(selector), CssPropertySet::parse(declarations)};
}
}  // namespace

void RealSVGDocument::AddCSSClass(char const* className, char const* declarations) {
    // Changes the style sheet and touches no graphic by itself. The custom rules below are kept in
    // a sheet of their own, so a class can have a rule in both.
    mDocumentCss.Replace(ClassRule(className, declarations));
}
void RealSVGDocument::RemoveCSSClass(char const* className) {
    mDocumentCss.Remove(CssSelector::CssClassSelector(className));
}
void RealSVGDocument::AddCustomCSSClass(char const* className, char const* declarations) {
    mCustomCss.Replace(ClassRule(className, declarations));
}
void RealSVGDocument::RemoveCustomCSSClass(char const* className) {
    mCustomCss.Remove(CssSelector::CssClassSelector(className));
}
