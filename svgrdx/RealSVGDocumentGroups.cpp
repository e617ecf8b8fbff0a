/*
 * Builds the scene's groups from "g", "use", "text", "symbol" and "clipPath". Groups parse their
 * children with inherited paint and stroke settings that are put back on leaving, while a "use"
 * attaches a symbol or definition found by id. Symbols are registered before their children are
 * read, so a list of open symbols prevents cycles, and the contents of each shown symbol are
 * counted against limits.
 */
#include <algorithm>
#include <cstring>

#include "svgrdx/Reading.h"
#include "svgrdx/RealSVGDocument.h"
#include "svgrdx/SceneParts.h"

using namespace QOB_T_MT;

namespace {
CRDXGraphicGroup PlainGroup() {
    return CRDXGraphicGroup(CRDXNewGraphicGroup::NewStreamPathGroup(CQOBPositionableStream(nullptr), nullptr, 0, nullptr),
                            true);
}

// From the first rule that the text makes; a group takes nothing else from it.
char const* OpacityIn(StyleSheet::CssDocument const& css) {
    if (css.Rules().empty()) return nullptr;
    auto const& opacity = css.Rules().begin()->second.mProperties.Find("opacity").mValue;
    return opacity.empty() ? nullptr : opacity.c_str();
}
}  // namespace

// Puts the state back that the enclosing groups hand down. Dashes do not pass into a group.
class RealSVGDocument::InheritedState {
public:
    // The initialisers copy the settings first, dashes included; only then are the document's
    // dashes cleared. Fill and stroke paints stay in force for the children.
    explicit InheritedState(RealSVGDocument& document)
        : mDocument(document),
          mFill(document.mInheritedFill),
          mStroke(document.mInheritedStroke),
          mParameters(document.mInheritedStrokeParameters) {
        document.mInheritedStrokeParameters.dashCount = 0;
        document.mInheritedStrokeParameters.dashes = nullptr;
    }
    // Runs on every way out of parseGroup, including the early return of a "use" that finds
    // nothing.
    ~InheritedState() {
        mDocument.mInheritedFill = std::move(mFill);
        mDocument.mInheritedStroke = std::move(mStroke);
        mDocument.mInheritedStrokeParameters = mParameters;
    }

private:
    RealSVGDocument& mDocument;
    CRDXPaint mFill;
    CRDXPaint mStroke;
    _t_RDXStrokeParameters mParameters;
};

// "g", "use" and "text".
CRDXGraphicBase RealSVGDocument::parseGroup(XmlNode const* node, bool invert) {
    bool const isGroup = !std::strcmp(node->name(), "g");
    bool const isUse = !std::strcmp(node->name(), "use");
    char const* const opacityText = GetAttr(node, "opacity");
    char const* const style = GetAttr(node, "style");
    char const* const transform = GetAttr(node, "transform");

    float opacity = 1;
    CRDXGraphic opacityLeaf;
    auto const setOpacity = [&](char const* text) {
        if (!text) return;
        opacity = ReadNumber(text);
        opacityLeaf = MakeOpacityLeaf(kEverywhere, opacity);
    };
    setOpacity(opacityText);
    // Read after the attribute, so an opacity in the style wins. The parsed style lives only until
    // this statement ends, so the text has to be turned into a number within it.
    if (style) setOpacity(OpacityIn(StyleSheet::CssDocument::parse(style)));

    SVKCoordMatrix matrix;
    // A "g" without transform, style and opacity needs none of the extras of MakeGroup.
    auto group = isGroup && !transform && !style && !opacityText
                     ? PlainGroup()
                     : MakeGroup(style ? kStyledGroup : kPlainGroup, parseTransform(transform, matrix), opacityLeaf,
                                 mRGBColorSpace);

    // Declared before the state guard and so destroyed after it: the document gives up the
    // parameters taken from here, with their pointer to dashes, before this object goes.
    StrokeStyle line;
    InheritedState const outer(*this);
    if (isGroup) {
        if (auto* text = GetAttr(node, "fill")) mInheritedFill = parseColor(text, invert).first;
        if (auto* text = GetAttr(node, "stroke")) {
            mInheritedStroke = parseColor(text, invert).first;
            line.ReadAttributes(node);
            mInheritedStrokeParameters = line.parameters;
        }
    }
    if (!isUse)
        parseChildren(node, group, invert);
    else if (!AttachReferenced(node, group, matrix))
        return {};
    // The leaf was made to cover everything because the group was still empty; its extent can be
    // fitted only now that the content is in place.
    if (opacity != 1) FitOpacityLeaf(opacityLeaf, group);
    return group;
}

// False when the "use" finds nothing: only what stands earlier in the text and is complete can be shown.
bool RealSVGDocument::AttachReferenced(XmlNode const* use, CRDXGraphicGroup const& group, SVKCoordMatrix const& m) {
    char const* const reference = GetAttr(use, "xlink:href");
    if (!reference) return false;
    // Drops the first character, so "#star" looks up "star". An empty reference has nothing to
    // skip and must not be read past its end.
    std::string const id = *reference ? reference + 1 : "";
    CRDXGraphicGroup shown;
    // Symbols are searched first and win over a definition with the same id.
    for (auto const* groups : {&mGroups, &mDefinitions})
        if (auto const found = groups->find(id); !shown && found != groups->end()) shown = found->second;
    // A symbol still being read is already in the table; attaching it inside itself would make a
    // cycle.
    if (!shown || std::find(mOpenSymbols.begin(), mOpenSymbols.end(), shown) != mOpenSymbols.end()) return false;
    CountShown(shown);

    float const x = GetAttrAsFloat(use, "x");
    float const y = GetAttrAsFloat(use, "y");
    // The offset x, y applies before the transform, so it is scaled along with it. With scale 2,
    // tx 10 and ty 0, the place 5, 3 gives 2 * 5 + 10 = 20 and 2 * 3 = 6.
    group.SetGroupMatrix({m.a, m.b, m.c, m.d, m.a * x + m.c * y + m.tx, m.b * x + m.d * y + m.ty});
    group.AttachSymbol(shown);
    CZUVDictionary const info(CRDXNewDictionary::NewDictionary(), true);
    info.Set(CQOBStringAtom("id"), CQOBStringAtom(id.c_str()));
    group.SetGroupNamedDict(CQOBStringAtom("symbolInfo"), info);
    return true;
}

// Symbols that show others many times over grow without limit, and so do chains of them.
void RealSVGDocument::CountShown(CRDXGraphicGroup const& symbol) {
    // Walks the tree without recursion, starting at the symbol itself. A symbol with one path of
    // four points counts 1 for the group and 1 + 4 for the path, 6 in all.
    CRDXGraphicIterator const iterator(symbol);
    int depth = 0;
    do {
        auto const graphic = iterator.PeekCurGraphic();
        if (!graphic) {
            // The end of a level: back to the group that was entered, which the Advance below then
            // steps past.
            iterator.Ascend();
            --depth;
        } else if (graphic.GetType() == RDXGraphicType::kGroup) {
            CountAgainstLimit(1);
            iterator.Descend();
            CheckDepth(++depth);
            // Goes to the loop's test, which holds since depth has just grown, and skips Advance
            // so that the first child is not missed.
            continue;
        } else if (auto const path = CRDXGraphic(graphic).GetPath()) {
            CountAgainstLimit(1 + path.GetPathPoints().count);
        }
        iterator.Advance();
    } while (depth > 0);
}

void RealSVGDocument::parseSymbol(XmlNode const* node, bool invert) {
    char const* const id = GetAttr(node, "id");
    if (!id) return;
    CRDXGraphicGroup group;
    if (char const* const viewBox = GetAttr(node, "viewBox")) {
        auto box = ReadNumberList(viewBox);
        // Missing numbers become 0 and surplus ones are dropped, so the four reads below stay in
        // range.
        box.resize(4);
        float const left = std::min(box[0], box[2]);
        float const top = std::min(box[1], box[3]);
        // Moves the box's corner to the origin. For "10 20 100 50" the outline runs from 10, 20 to
        // 110, 70 and the matrix shifts it by -10, -20.
        SVKCoordMatrix const matrix{1, 0, 0, 1, -left, -top};
        auto const outline = MakePath(CZUVBezierPath(left, top, left + box[2], top + box[3]));
        group = CRDXGraphicGroup(CRDXNewGraphicGroup::NewPathGroup(outline, kPlainGroup, &matrix), true);
    } else {
        group = MakeGroup();
    }
    mGroups[id] = group;
    // Pushed and popped around the children as a stack, since symbols can be nested.
    mOpenSymbols.push_back(group);
    parseChildren(node, group, invert);
    mOpenSymbols.pop_back();
}

void RealSVGDocument::parseClipPath(XmlNode const* node, bool invert) {
    char const* const id = GetAttr(node, "id");
    if (!id) return;
    auto const group = MakeGroup();
    parseChildren(node, group, invert);
    // The group is only a holder for the children; what is kept is their outlines joined into one
    // path.
    mClipPaths[id] = extractPath(group);
}
