/*
 * Works out how one shape looks and builds its graphics. parseGraphic fills a Look in two passes,
 * first from attributes and inherited values, then from the style text, so that the style wins;
 * afterwards it makes a fill leaf, a stroke leaf and the group around them. parseColor turns texts
 * into paints, and an empty paint means that no leaf is made. TransformReader moves one position
 * through a transform text and multiplies what it recognises into the matrix.
 */
#include <array>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <stdexcept>
#include <string_view>

#include "svgrdx/Reading.h"
#include "svgrdx/RealSVGDocument.h"
#include "svgrdx/SceneParts.h"

using namespace QOB_T_MT;
using StyleSheet::CssDocument, StyleSheet::CssPropertySet;

namespace {
// Caps and joins have the same order: a word that is not listed changes nothing.
void SetWord(std::uint32_t& value, std::array<char const*, 3> const& words, char const* text) {
    // The index is the stored value, so the order of the words must not change: "round" gives 1 in
    // both lists, "square" and "bevel" give 2.
    for (std::uint32_t i = 0; i < words.size(); ++i)
        if (!std::strcmp(words[i], text)) value = i;
}
constexpr std::array kCaps{"butt", "round", "square"};
constexpr std::array kJoins{"miter", "round", "bevel"};
}  // namespace

void StrokeStyle::SetDashes(char const* text) {
    // The parameters point into this vector, so count and pointer are set anew after each change
    // of it. "5 3" gives a count of 2; "none" begins no number and gives 0.
    dashes = ReadNumberList(text);
    parameters.dashCount = static_cast<std::uint32_t>(dashes.size());
    parameters.dashes = dashes.data();
}

void StrokeStyle::ReadAttributes(XmlNode const* node) {
    // An attribute that is missing leaves its parameter alone, so defaults stay in force.
    if (auto* text = GetAttr(node, "stroke-width")) parameters.width = ReadNumber(text);
    if (auto* text = GetAttr(node, "stroke-linecap")) SetWord(parameters.cap, kCaps, text);
    if (auto* text = GetAttr(node, "stroke-linejoin")) SetWord(parameters.join, kJoins, text);
    if (auto* text = GetAttr(node, "stroke-miterlimit")) parameters.miterLimit = ReadNumber(text);
    if (auto* text = GetAttr(node, "stroke-dasharray")) SetDashes(text);
}

bool StrokeStyle::ReadProperties(CssPropertySet const& properties) {
    auto const& width = properties.Find("stroke-width").mValue;
    auto const& join = properties.Find("stroke-linejoin").mValue;
    auto const& miterLimit = properties.Find("stroke-miterlimit").mValue;
    auto const& dashArray = properties.Find("stroke-dasharray").mValue;
    if (!width.empty()) parameters.width = ReadNumber(width.c_str());
    // Needs no check for an empty text, which equals none of the words.
    SetWord(parameters.join, kJoins, join.c_str());
    if (!miterLimit.empty()) parameters.miterLimit = ReadNumber(miterLimit.c_str());
    if (!dashArray.empty()) SetDashes(dashArray.c_str());
    // Tells whether a property was given, not whether it was understood: an unknown join word
    // counts as well.
    return !width.empty() || !join.empty() || !miterLimit.empty() || !dashArray.empty();
}

// How one shape is to look, from its attributes, its "style" text and what the groups around it hand down.
struct RealSVGDocument::Look {
    // The first paint of a pair is the colour, the second that of the alpha. Without a first one,
    // parseGraphic leaves out the leaf.
    Paints fill;
    Paints stroke;
    bool evenOdd = false;
    float fillOpacity = 1;
    float strokeOpacity = 1;
    float opacity = 1;
    StrokeStyle line;
};

void RealSVGDocument::ReadAttributes(XmlNode const* node, bool invert, Look& look) {
    if (auto* text = GetAttr(node, "fill")) {
        look.fill = parseColor(text, invert);
        auto* const rule = GetAttr(node, "fill-rule");
        look.evenOdd = rule && !std::strcmp(rule, "evenodd");
    } else {
        // A missing fill differs from "none": it takes the inherited paint or black, while "none"
        // makes parseColor return empty paints and the shape stays unfilled.
        look.fill.first = mInheritedFill ? mInheritedFill : mDefaultPaint;
    }
    if (auto* text = GetAttr(node, "fill-opacity")) look.fillOpacity = ReadNumber(text);
    if (auto* text = GetAttr(node, "stroke")) {
        look.stroke = parseColor(text, invert);
        look.line.ReadAttributes(node);
        if (auto* opacity = GetAttr(node, "stroke-opacity")) look.strokeOpacity = ReadNumber(opacity);
    } else if (mInheritedStroke) {
        look.stroke.first = mInheritedStroke;
        // Copies the dash pointer along with the numbers, but not the dashes. The memory behind it
        // belongs to another record, which must live until this shape is built.
        look.line.parameters = mInheritedStrokeParameters;
    }
    if (auto* text = GetAttr(node, "opacity")) look.opacity = ReadNumber(text);
}

void RealSVGDocument::ReadStyleText(char const* text, bool invert, Look& look) {
    auto const css = CssDocument::parse(text);
    if (css.Rules().empty()) return;
    // Takes the properties of the first rule. They are a reference into css, which therefore has
    // to stay alive to the end of the function.
    auto const& properties = css.Rules().begin()->second.mProperties;
    // A property that is absent keeps what the attributes gave; "none" replaces it with empty
    // paints.
    if (auto const& fill = properties.Find("fill").mValue; !fill.empty()) look.fill = parseColor(fill, invert);
    if (auto const& stroke = properties.Find("stroke").mValue; !stroke.empty())
        look.stroke = parseColor(stroke, invert);
    // Goes over the line that is already there, so a style with a width alone keeps the join and
    // dashes read or inherited before. New dashes change this copy and not the inherited
    // parameters.
    look.line.ReadProperties(properties);
    if (auto const& opacity = properties.Find("opacity").mValue; !opacity.empty())
        look.opacity = ReadNumber(opacity.c_str());
}

CRDXGraphicBase RealSVGDocument::parseGraphic(XmlNode const* node, CZUVBezierPath const& path, bool invert) {
    Look look;
    // Has to run before the style text, since whichever comes last overwrites the other.
    ReadAttributes(node, invert, look);
    if (auto* text = GetAttr(node, "style")) ReadStyleText(text, invert, look);

    CRDXGraphic fill;
    CRDXGraphic stroke;
    if (look.fill.first)
        fill = MakeLeaf(MakePath(path, look.evenOdd), look.fill.first, look.fillOpacity, look.fill.second, kFillTag);
    if (look.stroke.first)
        stroke = MakeLeaf(MakePath(path, look.evenOdd, &look.line.parameters), look.stroke.first, look.strokeOpacity,
                          look.stroke.second, kStrokeTag);

    SVKCoordMatrix matrix;
    // Without the attribute the matrix stays as it was constructed. The returned pointer is not
    // needed, because the group takes the matrix in either case.
    parseTransform(GetAttr(node, "transform"), matrix);
    // An exact comparison is enough: the default and a written "1" are both exactly 1, and these
    // shapes get by with a plain group and no opacity leaf.
    bool const opaque = look.opacity == 1;
    auto const opacityLeaf = opaque ? CRDXGraphic() : MakeOpacityLeaf(kEverywhere, look.opacity);
    auto group =
        opaque ? MakeGroup(kPlainGroup, &matrix) : MakeGroup(kStyledGroup, &matrix, opacityLeaf, mRGBColorSpace);
    group.SetUserData(kShapeTag, &UserDataDummyCallback);
    // The fill goes in before the stroke, and this order decides which of them comes first in the
    // group.
    if (fill) group.AppendGraphic(fill);
    if (stroke) group.AppendGraphic(stroke);
    // Must follow the appending: before it, the group handed over would still be empty.
    if (opacityLeaf) FitOpacityLeaf(opacityLeaf, group);
    return group;
}

// Gives a pair of paints for "none", a number after '#' or a reference to a gradient. Other texts,
// such as "red", give two empty paints. With invert, constant colours are turned round, but a
// gradient is returned as it is stored.
RealSVGDocument::Paints RealSVGDocument::parseColor(std::string const& text, bool invert) {
    if (text == "none") return {};
    if (text.starts_with('#')) {
        // Three digits are a fifteenth each; any other number of digits is read like six.
        auto const number = static_cast<std::int32_t>(std::strtol(text.c_str() + 1, nullptr, 16));
        // "#f80" has 4 characters, so the base is 16 and the parts are 15, 8 and 0; divided by 15
        // they become 1, 0.533 and 0. "#336699" has the base 256 and gives 0.2, 0.4 and 0.6, or
        // 0.8, 0.6 and 0.4 when inverted.
        std::int32_t const base = text.size() == 4 ? 16 : 256;
        float values[] = {static_cast<float>(number / (base * base)), static_cast<float>(number / base % base),
                          static_cast<float>(number % base)};
        for (float& value : values) {
            value /= static_cast<float>(base - 1);
            if (invert) value = 1 - value;
        }
        return {CRDXPaint(CRDXNewPaint::NewConstantServer(mRGBColorSpace, values), true), {}};
    }
    if (text.find("url(#") == std::string::npos) return {};
    // Position 5 is the one after "url(#". In "url(#g1)" the name runs from there to the bracket
    // at 7; "url(#)" has nothing but the bracket and throws.
    auto const start = text.find_first_not_of(')', 5);
    if (start == std::string::npos) throw std::invalid_argument("a reference to a paint without its name");
    // Without a closing bracket the length becomes huge, and substr cuts it down to the rest of
    // the text.
    auto const id = text.substr(start, text.find(')', start) - start);
    // An id that is not there yet gets an empty entry and gives an empty paint, so the gradient
    // has to be read before the shape. The alpha paint is also empty for a gradient without
    // opacities.
    return {mPaints[id], mAlphaPaints[id]};
}

namespace {
// Each number begins one character after the end of the one before.
class TransformReader {
public:
    explicit TransformReader(char const* text) : mText(WithoutLineBreaks(text)) {}

    void ComposeInto(SVKCoordMatrix& matrix) {
        // Each round either passes a whole transform or moves on by one character, so blanks,
        // brackets and unknown words are stepped over and the loop comes to an end.
        while (mNext < mText.size()) {
            if (Begins("matrix")) {
                // Separate declarators are evaluated from left to right, which reads the numbers
                // in the order of the text; as function arguments their order would be open.
                float const a = Number(), b = Number(), c = Number(), d = Number(), e = Number(), f = Number();
                Compose(matrix, {a, b, c, d, e, f});
                // Number has gone one past the character that ended the last value. This steps
                // back onto it, and the loop then passes it like other characters that begin no
                // word.
                --mNext;
            } else if (Begins("translate")) {
                // "translate(10,20)" has 16 characters: the word and bracket take 10, "10," three
                // more and "20)" the last three. In "translate(5)" the text is used up after the
                // first number, so y is 0.
                float const x = Number(), y = Number();
                Compose(matrix, {1, 0, 0, 1, x, y});
            } else if (Begins("rotate")) {
                // The factor turns degrees into radians: 90 becomes about 1.5708, the cosine is
                // nearly 0 and the sine 1, so that (1, 0) goes to (0, 1).
                double const angle = Number() * 0.017453292519943295;
                float const cosine = static_cast<float>(std::cos(angle));
                float const sine = static_cast<float>(std::sin(angle));
                Compose(matrix, {cosine, sine, -sine, cosine, 0, 0});
            } else {
                ++mNext;
            }
        }
    }

private:
    bool Begins(std::string_view word) {
        // Needs a position inside the text or at its end, as compare throws beyond it; the
        // condition of the loop sees to that.
        if (mText.compare(mNext, word.size(), word) != 0) return false;
        // The extra character is the opening bracket, which is passed without a look at it.
        mNext += word.size() + 1;
        return true;
    }

    float Number() {
        // The position can lie beyond the end, because one character is added after each word and
        // number. This check keeps the pointer below inside the text.
        if (mNext >= mText.size()) return 0;
        char const* const start = mText.c_str() + mNext;
        char const* end = start;
        float const number = local_strtof(start, &end);
        mNext += static_cast<std::size_t>(end - start) + 1;
        return number;
    }

    // The transform written last acts on the points first.
    static void Compose(SVKCoordMatrix& m, SVKCoordMatrix const& n) {
        // The whole new matrix is built before it is assigned, so the six lines still read the old
        // m. For "translate(10,0) rotate(90)" the result carries (1, 0) first to (0, 1) and then
        // to (10, 1).
        m = {n.a * m.a + n.b * m.c,
             n.a * m.b + n.b * m.d,
             n.c * m.a + n.d * m.c,
             n.c * m.b + n.d * m.d,
             m.tx + (n.tx * m.a + n.ty * m.c),
             m.ty + (n.tx * m.b + n.ty * m.d)};
    }

    std::string const mText;
    std::size_t mNext = 0;
};
}  // namespace

SVKCoordMatrix const* parseTransform(char const* text, SVKCoordMatrix& matrix) {
    if (!text) return nullptr;
    // What the matrix held before is dropped, so transforms do not add up over several calls. For
    // a null text it is left untouched.
    matrix = {};
    TransformReader(text).ComposeInto(matrix);
    return &matrix;
}
