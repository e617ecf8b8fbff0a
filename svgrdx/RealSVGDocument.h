#pragma once

#include <boost/property_tree/detail/rapidxml.hpp>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/toolkit/qelui/sketchling/Sketchling.h"
#include "sorvik/public/include/source/RDXGraphic.h"
#include "svgrdx/StyleSheet.h"

using XmlNode = boost::property_tree::detail::rapidxml::xml_node<char>;

// The text of an attribute, null without one, and its number, 0 without one.
char const* GetAttr(XmlNode const* node, char const* name);
float GetAttrAsFloat(XmlNode const* node, char const* name);

// How a line is drawn. The dashes belong to the record, so it is not copied.
struct StrokeStyle {
    StrokeStyle() = default;
    StrokeStyle(StrokeStyle const&) = delete;
    StrokeStyle& operator=(StrokeStyle const&) = delete;

    void SetDashes(char const* text);
    void ReadAttributes(XmlNode const* node);
    bool ReadProperties(StyleSheet::CssPropertySet const& properties);  // true when there were any of a line

    QOB_T_MT::_t_RDXStrokeParameters parameters;
    std::vector<float> dashes;
};

// Composes the transforms that the text lists into the matrix. Gives null for null, else the matrix.
SVKCoordMatrix const* parseTransform(char const* text, SVKCoordMatrix& matrix);

// What stands behind SVGDocument: the tree of graphics that one image became, and what its elements share while it is
// read. Every shape is a group, tagged "Node", of a leaf tagged "fill" and one tagged "stroke", each where there is
// one.
class RealSVGDocument {
public:
    RealSVGDocument();

    void ConstructRDXTree(XmlNode const* xml, bool invert);
    void render(qelui::sketchling::Sketchling* sketchling, int width, int height);

    std::vector<int> const& ViewBox() const { return mViewBox; }

    void AddCSSClass(char const* className, char const* declarations);
    void RemoveCSSClass(char const* className);
    void AddCustomCSSClass(char const* className, char const* declarations);
    void RemoveCustomCSSClass(char const* className);
    void AddCustomCSS(StyleSheet::CssDocument const& css) { mCustomCss.Replace(css); }
    void ClearCustomCSS() { mCustomCss.Clear(); }
    StyleSheet::CssDocument const& DocumentCss() const { return mDocumentCss; }

    std::unique_ptr<RealSVGDocument> ConstructTestDocument();

private:
    using Paints = std::pair<QOB_T_MT::CRDXPaint, QOB_T_MT::CRDXPaint>;  // the colours, and those of the alpha

    // Elements become graphics, or something that others refer to.
    void ReadViewBox(XmlNode const* svg);
    void parseChildren(XmlNode const* node, QOB_T_MT::CRDXGraphicGroup const& group, bool invert);
    QOB_T_MT::CRDXGraphicBase parseChildWithClip(XmlNode const* node, bool invert);
    QOB_T_MT::CRDXGraphicBase parseChild(XmlNode const* node, bool invert);
    QOB_T_MT::CRDXGraphicBase parseContainer(XmlNode const* node, std::string_view name, bool invert);
    QOB_T_MT::CRDXGraphicBase parseGroup(XmlNode const* node, bool invert);
    bool AttachReferenced(XmlNode const* use, QOB_T_MT::CRDXGraphicGroup const& group, SVKCoordMatrix const& matrix);
    QOB_T_MT::CRDXGraphicBase Clipped(QOB_T_MT::CRDXGraphicBase const& graphic, char const* reference) const;
    QOB_T_MT::CRDXPath extractPath(QOB_T_MT::CRDXGraphicGroup const& group) const;
    void parseSymbol(XmlNode const* node, bool invert);
    void parseClipPath(XmlNode const* node, bool invert);
    void parseDefs(XmlNode const* node, bool invert);
    void parseGradient(XmlNode const* node, bool invert);
    void parseStyle(XmlNode const* node);
    void parseStyles(XmlNode const* defs);

    // Shapes and their looks.
    struct Look;
    class InheritedState;
    QOB_T_MT::CRDXGraphicBase parseGraphic(XmlNode const* node, QOB_T_MT::CZUVBezierPath const& path, bool invert);
    void ReadAttributes(XmlNode const* node, bool invert, Look& look);
    void ReadStyleText(char const* text, bool invert, Look& look);
    Paints parseColor(std::string const& text, bool invert);
    void ApplyCSS();
    void ApplyRule(StyleSheet::CssPropertySet const& properties, QOB_T_MT::CRDXGraphicBase const& graphic);

    // What a short text can make endlessly large or deep: all of them throw.
    void CountAgainstLimit(std::size_t amount);
    void CountShown(QOB_T_MT::CRDXGraphicGroup const& symbol);
    void CheckDepth(int further) const;

    std::vector<int> mViewBox{0, 0, 320, 200};
    std::map<std::string, QOB_T_MT::CRDXPaint> mPaints;       // gradients by id
    std::map<std::string, QOB_T_MT::CRDXPaint> mAlphaPaints;  // the same, when they have opacities
    std::map<std::string, QOB_T_MT::CRDXGraphicGroup> mDefinitions;
    std::map<std::string, QOB_T_MT::CRDXGraphicGroup> mGroups;  // symbols
    std::map<std::string, QOB_T_MT::CRDXPath> mClipPaths;
    QOB_T_MT::CRDXGraphicGroup mRoot;  // empty when the text is no "svg"
    QOB_T_MT::CRDXColorSpace mRGBColorSpace;
    QOB_T_MT::CRDXColorSpace mGrayColorSpace;
    QOB_T_MT::CRDXPaint mDefaultPaint;  // black

    // What the enclosing groups hand down to the shapes inside them.
    QOB_T_MT::CRDXPaint mInheritedFill;
    QOB_T_MT::CRDXPaint mInheritedStroke;
    QOB_T_MT::_t_RDXStrokeParameters mInheritedStrokeParameters;

    StyleSheet::CssDocument mDocumentCss;
    StyleSheet::CssDocument mCustomCss;
    std::vector<std::string> mClassNames;  // of the element being read and of those around it
    std::map<std::string, std::vector<QOB_T_MT::CRDXGraphicBase>> mClassGraphics;
    std::vector<QOB_T_MT::CRDXGraphicGroup> mOpenSymbols;  // whose content is being read
    int mDepth = 0;
    std::size_t mCounted = 0;
};
