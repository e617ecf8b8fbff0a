#pragma once

#include <array>
#include <boost/intrusive_ptr.hpp>
#include <map>
#include <vector>

#include "platform/graphics/QOB/Object.h"
#include "platform/graphics/RDX/Types.h"

// What stands behind the handles of the scene. Paths never change once they are made.
namespace QOB_T_MT {
template <class T> using Kept = boost::intrusive_ptr<T>;

struct RDXColorSpace : QOBContainer {
    explicit RDXColorSpace(RDXColorSpaceFamily of) : family(of) {}
    RDXColorSpaceFamily family;
};

// Gradients are never drawn, so their numbers are not kept.
struct RDXFunction : QOBContainer {};

struct RDXFunctionList : QOBContainer {
    std::vector<Kept<RDXFunction>> functions;
};

struct RDXPaint : QOBContainer {
    explicit RDXPaint(RDXPaintType of) : type(of) {}
    RDXPaintType type;
    std::array<float, 3> values{};
};

struct RDXPath : QOBContainer {
    RDXPath() = default;
    RDXPath(RDXPath const& other);

    std::vector<float> points;  // x and y of each
    std::vector<ZUVPointType> types;
    _t_RDXStrokeParameters stroke;
    std::vector<float> dashes;
    std::uint32_t flags = 0;
};

struct ZUVDictionary : QOBContainer {
    std::vector<char const*> MethodTables() const override {
        return {"ZUVDictionaryInterface", "const_ZUVDictionaryInterface"};
    }
    std::map<Kept<QOBStringAtom>, Kept<QOBStringAtom>> values;
};

struct RDXGraphic : QOBContainer {
    explicit RDXGraphic(RDXGraphicType of) : type(of) {}
    RDXGraphicType type;
    RDXGraphic* parent = nullptr;  // a group, or none
    void const* userData = nullptr;
    RDXUserDataCallback userDataCallback = nullptr;
};

struct GraphicLeaf : RDXGraphic {
    GraphicLeaf() : RDXGraphic(RDXGraphicType::kLeaf) {}
    Kept<RDXPaint> paint;
    Kept<RDXPath> path;
    float alpha = 1;
};

struct GraphicGroup : RDXGraphic {
    GraphicGroup() : RDXGraphic(RDXGraphicType::kGroup) {}
    ~GraphicGroup() override;

    SVKCoordMatrix matrix;
    std::vector<Kept<RDXGraphic>> children;
    Kept<RDXGraphic> symbol;   // shown before the children, and shared
    Kept<RDXGraphic> graphic;  // no child: it says how the group is drawn
    std::map<Kept<QOBStringAtom>, Kept<ZUVDictionary>> dictionaries;
};

// Remembers its way down, since a shared symbol has no parent to go back to.
struct RDXGraphicIterator : QOBContainer {
    struct Level {
        std::vector<Kept<RDXGraphic>> graphics;
        std::size_t position = 0;
    };
    RDXGraphic* Current() const;
    std::vector<Level> levels;
};

void ProvidePaints();
void ProvidePaths();
void ProvideGraphics();
}  // namespace QOB_T_MT
