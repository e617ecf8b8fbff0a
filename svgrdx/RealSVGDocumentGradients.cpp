/*
 * Reads gradients into paints stored by id, and the contents of "defs" into groups stored by id. A
 * gradient's stops become straight ramps between neighbours, which are stitched into one function
 * over the offsets and wrapped in an axial or radial shading. Opacity follows the same path as a
 * second, gray paint, made when some stop states one. Definitions pass through parseChild, so
 * gradients inside them register themselves.
 */
#include <algorithm>
#include <array>
#include <cstdlib>
#include <cstring>
#include <string_view>
#include <vector>

#include "svgrdx/Reading.h"
#include "svgrdx/RealSVGDocument.h"
#include "svgrdx/SceneParts.h"

using namespace QOB_T_MT;

namespace {
using Color = std::array<float, 3>;

// A stop's style is expected to begin with "stop-color:#" and six digits.
Color StopColor(std::string_view style, bool invert) {
    // The length of "stop-color:#". The min below keeps substr from throwing on a shorter style,
    // which then reads as black.
    constexpr std::size_t kPrefix = 12;
    std::string const digits(style.substr(std::min(kPrefix, style.size())));
    // Reading ends at the first character that is no hex digit, such as a semicolon. FF8000 is
    // 16744448 and splits into 255, 128 and 0, or 1, 0.502 and 0 after scaling; inverted, that is
    // 0, 0.498 and 1.
    auto const number = static_cast<std::int32_t>(std::strtol(digits.c_str(), nullptr, 16));
    Color color{static_cast<float>(number / 65536), static_cast<float>(number / 256 % 256),
                static_cast<float>(number % 256)};
    for (float& value : color) {
        value /= 255.0f;
        if (invert) value = 1 - value;
    }
    return color;
}

// Straight ramps from one stop to the next, for three colours or one opacity.
class Ramps {
public:
    explicit Ramps(unsigned outputs) : mOutputs(outputs), mList(CRDXNewFunctionList::NewFunctionList(nullptr), true) {}

    void Add(float const* start, float const* end) {
        // The exponent 1 makes the change from start to end linear.
        RDXInterpFunction_t const ramp{start, end, 1.0f};
        CRDXFunction const function(CRDXNewFunction::NewInterpFunction(1, nullptr, mOutputs, nullptr, &ramp), true);
        // While there is no list yet, the first ramp has to create it; later ramps are appended in
        // the order of the stops.
        if (mList)
            mList.AddFunction(function);
        else
            mList = CRDXFunctionList(CRDXNewFunctionList::NewFunctionList(function), true);
    }

    // As a list of its own, as paints want it.
    CRDXFunctionList Stitched(std::vector<float> const& offsets) const {
        // Stops at 0, 0.5 and 1 give two ramps and the offsets 0.5 and 1; the first ramp hands
        // over to the second at 0.5.
        RDXStitchFunction_t const stitches{mList, offsets.data(), nullptr};
        CRDXFunction const function(CRDXNewFunction::NewStitchFunction(1, nullptr, mOutputs, nullptr, &stitches), true);
        return CRDXFunctionList(CRDXNewFunctionList::NewFunctionList(function), true);
    }

private:
    unsigned mOutputs;
    CRDXFunctionList mList;
};

// Colour ramps grow while the stops are read. Opacity ramps wait until the end, since only then is
// it known whether any stop has an opacity.
struct Stops {
    Stops(XmlNode const* gradient, bool invert) {
        for (auto const* stop = gradient->first_node(); stop; stop = stop->next_sibling())
            Read(stop, stop == gradient->first_node(), invert);
        // Built after the last push_back, so the addresses taken here are not moved by a growing
        // vector.
        for (std::size_t i = 1; hasOpacity && i < opacities.size(); ++i) alphas.Add(&opacities[i - 1], &opacities[i]);
    }

    // The first stop adds neither an offset nor a ramp, as a ramp needs two ends: three stops give
    // two of each. A later stop without an offset counts as 1.
    void Read(XmlNode const* stop, bool first, bool invert) {
        if (!first) {
            char const* const offset = GetAttr(stop, "offset");
            offsets.push_back(offset ? ReadNumber(offset) : 1.0f);
        }
        // A stop without a style keeps the colour of the stop before it, or black if it is the
        // first.
        if (char const* const style = GetAttr(stop, "style")) {
            color = StopColor(style, invert);
            char const* const opacity = std::strstr(style, kOpacity);
            opacities.push_back(opacity ? ReadNumber(opacity + std::strlen(kOpacity)) : 1.0f);
            hasOpacity |= opacity != nullptr;
        }
        if (!first) colors.Add(previous.data(), color.data());
        // Has to follow the Add above, which still needs the colour of the preceding stop.
        previous = color;
    }

    static constexpr char kOpacity[] = "stop-opacity:";
    Ramps colors{3};
    Ramps alphas{1};
    std::vector<float> offsets;  // of all but the first
    std::vector<float> opacities;
    bool hasOpacity = false;
    Color previous{};
    Color color{};
};

// An axis or a pair of circles in the units of the image, going on beyond both ends.
CRDXPaint Shading(XmlNode const* gradient, CRDXColorSpace const& colorSpace, CRDXFunctionList const& ramps,
                  SVKCoordMatrix const* matrix) {
    // Whatever is not linear is read as radial; parseContainer sends no other names here.
    if (!std::strcmp(gradient->name(), "linearGradient")) {
        RDXAxialShading_t const axis{GetAttrAsFloat(gradient, "x1"),
                                     GetAttrAsFloat(gradient, "y1"),
                                     GetAttrAsFloat(gradient, "x2"),
                                     GetAttrAsFloat(gradient, "y2"),
                                     0,
                                     1,
                                     1,
                                     1};
        return CRDXPaint(CRDXNewPaint::NewAxialShadingServer(colorSpace, &axis, ramps, matrix, nullptr, nullptr, false),
                         true);
    }
    float const x = GetAttrAsFloat(gradient, "cx");
    float const y = GetAttrAsFloat(gradient, "cy");
    // Both circles share one centre and the first has radius 0, so the ramp runs from the centre
    // out to r.
    RDXRadialShading_t const circles{x, y, 0, x, y, GetAttrAsFloat(gradient, "r"), 0, 1, 1, 1};
    return CRDXPaint(CRDXNewPaint::NewRadialShadingServer(colorSpace, &circles, ramps, matrix, nullptr, nullptr, false),
                     true);
}
}  // namespace

void RealSVGDocument::parseGradient(XmlNode const* node, bool invert) {
    Stops const stops(node, invert);
    auto const colors = stops.colors.Stitched(stops.offsets);
    auto const alphas = stops.hasOpacity ? stops.alphas.Stitched(stops.offsets) : CRDXFunctionList();
    SVKCoordMatrix matrix;
    auto const* const transform = parseTransform(GetAttr(node, "gradientTransform"), matrix);
    char const* const id = GetAttr(node, "id");
    // Paints are stored by id, so a gradient without one is dropped.
    if (!id) return;
    mPaints[id] = Shading(node, mRGBColorSpace, colors, transform);
    // Same id, geometry and transform as the colour paint, so that opacity and colour line up
    // point by point.
    if (stops.hasOpacity) mAlphaPaints[id] = Shading(node, mGrayColorSpace, alphas, transform);
}

void RealSVGDocument::parseDefs(XmlNode const* node, bool invert) {
    for (auto const* child = node->first_node(); child; child = child->next_sibling()) {
        char const* const id = GetAttr(child, "id");
        // A child without an id is not even parsed here.
        if (!id) continue;
        auto const graphic = parseChild(child, invert);
        // Gradients, symbols and clip paths come back empty because they have filled their own
        // tables.
        if (!graphic) continue;
        CRDXGraphicGroup group(graphic);
        // The table holds groups, which "use" attaches, so a single shape is wrapped in one.
        if (!group) {
            group = MakeGroup();
            group.AppendGraphic(graphic);
        }
        // Stored after the child is complete, so a "use" inside it cannot find the child itself. A
        // later child with the same id replaces the earlier one.
        mDefinitions[id] = group;
    }
    parseStyles(node);
}
