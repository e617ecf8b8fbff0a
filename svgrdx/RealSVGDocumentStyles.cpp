/*
 * Reads the CSS rules of an image and applies them to graphics that are already built. parseStyle
 * and parseStyles fill mDocumentCss; ApplyCSS walks that sheet and then mCustomCss, looks up the
 * selector name of each rule in mClassGraphics and hands the graphics found to ApplyRule.
 * ApplyRule edits the scene in place: it recolours, replaces or adds the leaves of a shape's
 * group. So the graphics must be in mClassGraphics before ApplyCSS runs.
 */
#include <algorithm>
#include <boost/algorithm/string/replace.hpp>
#include <boost/algorithm/string/trim.hpp>
#include <cstring>
#include <stdexcept>

#include "svgrdx/Reading.h"
#include "svgrdx/RealSVGDocument.h"
#include "svgrdx/SceneParts.h"

using namespace QOB_T_MT;
using StyleSheet::CssDocument, StyleSheet::CssElement, StyleSheet::CssPropertySet;

// A "style" element outside "defs": a rule a line, and a later one takes an earlier one's place.
void RealSVGDocument::parseStyle(XmlNode const* node) {
    // Replace keeps no rule without declarations, so a later ".a{}" also removes an earlier
    // ".a{fill:red;}".
    for (auto const& line : Pieces(node->value(), "\r\n")) mDocumentCss.Replace(CssElement::parse(line));
}

namespace {
// Every selector of a list gets the declarations in a line of its own.
std::string SplitSelectors(std::string const& line) {
    if (line.find(',') == std::string::npos) return line + "\n";
    auto const open = line.find('{');
    if (open == std::string::npos) throw std::out_of_range("a list of selectors without declarations");
    auto const close = line.find('}', open);
    // Without a closing brace the rest of the line is the body; with one, what follows it is
    // dropped. ".a,.b{fill:red;} x" becomes ".a {fill:red;}" and ".b {fill:red;}".
    std::string const body = line.substr(open, close == std::string::npos ? close : close + 1 - open);
    std::string lines;
    for (auto const& selector : Pieces(line.substr(0, open), ",")) lines += selector + " " + body + "\n";
    return lines;
}
}  // namespace

// The "style" elements of "defs" may run over lines. Each replaces all rules read before it.
void RealSVGDocument::parseStyles(XmlNode const* defs) {
    using namespace boost::algorithm;
    auto const& plain = std::locale::classic();
    for (auto const* node = defs->first_node("style"); node; node = node->next_sibling("style")) {
        std::string text = node->value();
        replace_all(text, "\r\n", " ");
        replace_all(text, "\r", " ");
        replace_all(text, "\n", " ");
        trim(text, plain);
        // No line breaks are left at this point, so the ones put in here stand only between rules.
        // The text is trimmed before, so its last brace adds none.
        replace_all(text, "} ", "}\n");
        std::string rules;
        for (auto const& line : Pieces(text, "\n")) {
            // Each selector gets its own copy of the declarations, so the text can grow by about
            // the line's length for every comma. That is counted before the copies are made: 100
            // characters with 9 commas count 900, a line without commas counts 0.
            CountAgainstLimit(line.size() * static_cast<std::size_t>(std::count(line.begin(), line.end(), ',')));
            rules += SplitSelectors(trim_copy(line, plain));
        }
        // Unlike parseStyle, this combines rules of one element that share a selector.
        mDocumentCss = CssDocument::parse(rules);
    }
}

// Every rule acts on the graphics of the class that its selector names, whatever kind of selector it is.
void RealSVGDocument::ApplyCSS() {
    // The custom sheet comes second, so its colours are set over those of the image's own rules.
    for (auto const* css : {&mDocumentCss, &mCustomCss})
        for (auto const& [place, rule] : css->Rules())
            if (auto const found = mClassGraphics.find(rule.mSelector.mName); found != mClassGraphics.end())
                for (auto const& graphic : found->second) ApplyRule(rule.mProperties, graphic);
}

namespace {
// The two leaves of a shape; without any it is no shape.
struct Leaves {
    explicit Leaves(CRDXGraphicGroup const& group) {
        CRDXGraphicIterator const iterator(group);
        iterator.Descend();
        auto const first = iterator.PeekCurGraphic();
        // MakeLeaf stores the tag as user data. A first graphic without one is no leaf of a shape,
        // and both members stay null.
        auto const* const tag = first ? static_cast<char const*>(first.GetUserData()) : nullptr;
        if (!tag) return;
        (std::strcmp(tag, kFillTag) ? stroke : fill) = CRDXGraphic(first);
        // What follows the first leaf counts as the stroke. This relies on the fill standing first
        // in the group, which ApplyRule keeps up by prepending fills and appending strokes.
        iterator.Advance();
        if (auto const second = iterator.PeekCurGraphic()) stroke = CRDXGraphic(second);
    }

    CRDXGraphic fill;
    CRDXGraphic stroke;
};

// Of the flags only the even-odd rule is carried over. A null `stroke` gives an outline to fill.
CRDXPath CopyPath(RDXPathPoints const& outline, _t_RDXStrokeParameters const* stroke) {
    return CRDXPath(
        CRDXNewPath::NewArrayPath(outline.count, outline.points, outline.types, outline.flags & kPathIsEvenOdd, stroke,
                                  false, false, false, ZUVLineCapType::kDefault, CRDXFunction()),
        true);
}

void SetOpacity(float opacity, CRDXGraphicGroup const& group, Leaves const& leaves) {
    CRDXGraphic opacityLeaf(group.GetGroupGraphic());
    // The first opacity makes the group's leaf with the box the group has then; later ones only
    // change its alpha.
    if (!opacityLeaf) {
        opacityLeaf = MakeOpacityLeaf(group.GetBoundingBox(kEverywhere), opacity);
        group.SetGroupGraphic(opacityLeaf);
    }
    opacityLeaf.SetAlpha(opacity);
    if (leaves.stroke) leaves.stroke.SetAlpha(opacity);
    if (leaves.fill) leaves.fill.SetAlpha(opacity);
}
}  // namespace

void RealSVGDocument::ApplyRule(CssPropertySet const& properties, CRDXGraphicBase const& graphic) {
    CRDXGraphicGroup const group(graphic);
    if (!group) return;
    Leaves leaves(group);
    if (!leaves.fill && !leaves.stroke) return;

    // Kept, since the leaf may lose it below.
    CRDXPath const source = (leaves.stroke ? leaves.stroke : leaves.fill).GetPath();
    auto const outline = source.GetPathPoints();
    StrokeStyle line;
    // The line starts from the stroke record that the shape already has, and the rule's properties
    // are read on top of it.
    line.parameters = outline.stroke;
    bool const newLine = line.ReadProperties(properties);
    auto const [fill, fillAlpha] = parseColor(properties.Find("fill").mValue, false);
    auto const [stroke, strokeAlpha] = parseColor(properties.Find("stroke").mValue, false);

    // An existing leaf only changes its colour. A shape without a fill gets a new leaf from the
    // same outline, put first so that the stroke is drawn over it.
    if (fill && leaves.fill) {
        leaves.fill.SetColorServer(fill);
    } else if (fill) {
        leaves.fill = MakeLeaf(CopyPath(outline, nullptr), fill, 1, fillAlpha, kFillTag);
        group.PrependGraphic(leaves.fill);
    }
    // Line properties are part of the path, so a new colour server is not enough when they change:
    // the stroke leaf is then built anew and takes the old one's place.
    if (stroke && leaves.stroke && !newLine) {
        leaves.stroke.SetColorServer(stroke);
    } else if (stroke) {
        auto const leaf = MakeLeaf(CopyPath(outline, &line.parameters), stroke, 1, strokeAlpha, kStrokeTag);
        if (leaves.stroke)
            leaves.stroke.ReplaceThisGraphic(leaf);
        else
            group.AppendGraphic(leaf);
        // SetOpacity must reach the new leaf, not the one just replaced.
        leaves.stroke = leaf;
    }
    // A rule without opacity leaves the alpha as earlier rules have set it.
    if (auto const& opacity = properties.Find("opacity").mValue; !opacity.empty())
        SetOpacity(ReadNumber(opacity.c_str()), group, leaves);
}
