/*
 * Turns one XML element into a piece of the scene, chosen by the element's name. Names in the
 * shape table get their outline from a small function, and parseGraphic makes the graphic from it.
 * Other names go to parseContainer under a nesting count: groups come back as graphics, while
 * gradients, symbols, clip paths, definitions and styles are handled by their own parsers and
 * yield an empty result.
 */
#include <algorithm>
#include <array>
#include <stdexcept>
#include <string_view>

#include "svgrdx/Reading.h"
#include "svgrdx/RealSVGDocument.h"
#include "svgrdx/SVGPathData.h"

using namespace QOB_T_MT;

// The outline of each shape.
namespace {
CZUVBezierPath Rectangle(XmlNode const* node) {
    float const x = GetAttrAsFloat(node, "x");
    float const y = GetAttrAsFloat(node, "y");
    float const width = GetAttrAsFloat(node, "width");
    float const height = GetAttrAsFloat(node, "height");
    // Each radius is cut to half of its side: width 10 with rx 8 gives 5.
    float const rx = std::min(GetAttrAsFloat(node, "rx"), width * 0.5f);
    float const ry = std::min(GetAttrAsFloat(node, "ry"), height * 0.5f);
    if (rx == 0 && ry == 0) return {x, y, x + width, y + height};

    // One radius for both axes, and a corner is one curve that aims at the corner of the rectangle.
    float const r = std::max(rx, ry);
    float const right = x + width;
    float const bottom = y + height;
    CZUVBezierPath path;
    // Starts in the middle of the top edge and runs left, down, right and up again; ClosePath
    // draws the remaining half of the top edge.
    path.MoveTo(x + width / 2, y);
    path.LineTo(x + r, y);
    path.CurveToV(x, y, x, y + r);
    path.LineTo(x, bottom - r);
    path.CurveToV(x, bottom, x + r, bottom);
    path.LineTo(right - r, bottom);
    path.CurveToV(right, bottom, right, bottom - r);
    path.LineTo(right, y + r);
    path.CurveToV(right, y, right - r, y);
    path.ClosePath();
    return path;
}

// Four curves, one per quarter, from the rightmost point over the top. The factor 0.55228 places
// the control points so that a cubic curve comes very close to a quarter circle: for radius 100
// around 0, 0 the first curve leaves 100, 0 with controls 100, -55.228 and 55.228, -100 and ends
// at 0, -100.
CZUVBezierPath Ellipse(XmlNode const* node, char const* radiusX, char const* radiusY) {
    constexpr float kControl = 0.55228f;
    float const rx = GetAttrAsFloat(node, radiusX);
    float const ry = GetAttrAsFloat(node, radiusY);
    float const cx = GetAttrAsFloat(node, "cx");
    float const cy = GetAttrAsFloat(node, "cy");
    float const kx = kControl * rx;
    float const ky = kControl * ry;
    CZUVBezierPath path;
    path.MoveTo(cx + rx, cy);
    path.CurveTo(cx + rx, cy - ky, cx + kx, cy - ry, cx, cy - ry);
    path.CurveTo(cx - kx, cy - ry, cx - rx, cy - ky, cx - rx, cy);
    path.CurveTo(cx - rx, cy + ky, cx - kx, cy + ry, cx, cy + ry);
    path.CurveTo(cx + kx, cy + ry, cx + rx, cy + ky, cx + rx, cy);
    path.ClosePath();
    return path;
}

CZUVBezierPath Line(XmlNode const* node) {
    CZUVBezierPath path;
    path.MoveTo(GetAttrAsFloat(node, "x1"), GetAttrAsFloat(node, "y1"));
    path.LineTo(GetAttrAsFloat(node, "x2"), GetAttrAsFloat(node, "y2"));
    return path;
}

// Closed for a polyline too. A number without its partner is left out.
CZUVBezierPath Polygon(XmlNode const* node) {
    CZUVBezierPath path;
    char const* const points = GetAttr(node, "points");
    auto const numbers = Pieces(points ? points : "", ", \n\r\t");
    // For "0,0 10,0 10" the pairs at 0 and 2 make a move and a line, and the loop stops at 4
    // because no partner follows.
    for (std::size_t i = 0; i + 1 < numbers.size(); i += 2) {
        float const x = ReadNumber(numbers[i].c_str());
        float const y = ReadNumber(numbers[i + 1].c_str());
        i == 0 ? path.MoveTo(x, y) : path.LineTo(x, y);
    }
    path.ClosePath();
    return path;
}

CZUVBezierPath PathData(XmlNode const* node) {
    CZUVBezierPath path;
    if (char const* const text = GetAttr(node, "d")) ReadPathData(text, path);
    return path;
}

// Ties an element name to the function that reads its outline. Circle and ellipse share one
// function and differ in the radius attributes they pass, so a new shape needs just an entry in
// the table.
struct Shape {
    std::string_view name;
    CZUVBezierPath (*outline)(XmlNode const*);
};
constexpr Shape kShapes[] = {
    {"rect", &Rectangle},
    {"polygon", &Polygon},
    {"polyline", &Polygon},
    {"path", &PathData},
    {"line", &Line},
    {"ellipse", [](XmlNode const* node) { return Ellipse(node, "rx", "ry"); }},
    {"circle", [](XmlNode const* node) { return Ellipse(node, "r", "r"); }},
};
}  // namespace

// Nesting may reach 256 levels. The argument is what the caller is about to add: parseChild passes
// 1, so it succeeds at mDepth 255 and throws at 256, while CountShown passes the depth inside a
// shown symbol.
void RealSVGDocument::CheckDepth(int further) const {
    constexpr int kDeepest = 256;
    if (mDepth + further > kDeepest) throw std::length_error("too many elements inside each other");
}

CRDXGraphicBase RealSVGDocument::parseChild(XmlNode const* node, bool invert) {
    std::string_view const name(node->name(), node->name_size());
    for (auto const& shape : kShapes)
        if (shape.name == name) return parseGraphic(node, shape.outline(node), invert);

    // Shapes have returned by now and cost no level. Checking before the increment stops the
    // recursion before it goes one level too deep.
    CheckDepth(1);
    ++mDepth;
    auto graphic = parseContainer(node, name, invert);
    --mDepth;
    return graphic;
}

// An exception ends the whole reading, so nothing needs to be put back for one.
CRDXGraphicBase RealSVGDocument::parseContainer(XmlNode const* node, std::string_view name, bool invert) {
    // These names give something to place in the parent. The branches below fall through to the
    // empty result, as unknown names do.
    if (name == "g" || name == "use" || name == "text") return parseGroup(node, invert);
    if (name == "linearGradient" || name == "radialGradient")
        parseGradient(node, invert);
    else if (name == "defs")
        parseDefs(node, invert);
    else if (name == "symbol")
        parseSymbol(node, invert);
    else if (name == "clipPath")
        parseClipPath(node, invert);
    else if (name == "style")
        parseStyle(node);
    return {};
}
