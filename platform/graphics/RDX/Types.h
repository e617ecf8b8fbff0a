#pragma once

#include <cstdint>

// x' = a*x + c*y + tx, y' = b*x + d*y + ty
struct SVKCoordMatrix {
    float a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;
    bool operator==(SVKCoordMatrix const&) const = default;
};

struct SVKRealCoordRect {
    float left = 0, top = 0, right = 0, bottom = 0;
    bool operator==(SVKRealCoordRect const&) const = default;
};

// A curve is three points; a close repeats its subpath's first point.
enum class ZUVPointType : std::uint32_t { kMove = 0, kLine = 1, kCurve = 2, kClose = 3 };

// What makers of paths pass. It changes nothing.
enum class ZUVLineCapType : std::uint32_t { kDefault = 0x40000000 };

enum class SVKRenderIntent : std::uint32_t { kDefault = 0 };

enum RDXGraphicUserDataCallbackMode : std::int32_t {};

namespace QOB_T_MT {
struct QOBSharedBuffer;
struct RDXColorSpace;
struct RDXFunction;
struct RDXFunctionList;
struct RDXPaint;
struct RDXPath;
struct ZUVDictionary;
struct RDXGraphic;
struct RDXGraphicIterator;
struct _t_RDXBounds;

// One value, three values, each 0..1.
enum class RDXColorSpaceFamily : std::uint32_t { kGray = 0, kRGB = 1 };
enum class RDXPaintType : std::uint32_t { kConstant = 0, kAxial = 1, kRadial = 2, kNone = 3 };
enum class RDXBlendingMode : std::uint32_t { kNormal = 0 };
enum class RDXGraphicType : std::uint32_t { kLeaf = 0, kGroup = 1 };

// Kept with a graphic and never called.
using RDXUserDataCallback = void (*)(void* data, RDXGraphicUserDataCallbackMode);

// An option when a path is made, and the flags when it is read.
constexpr std::uint32_t kMakeEvenOdd = 1;
constexpr std::uint32_t kPathIsEvenOdd = 2;
constexpr std::uint32_t kPathIsStroke = 4;

struct _t_RDXStrokeParameters {
    float width = 1;
    std::uint32_t cap = 0;   // 0 butt, 1 round, 2 square
    std::uint32_t join = 0;  // 0 miter, 1 round, 2 bevel
    float miterLimit = 1;
    std::uint32_t dashCount = 0;
    float const* dashes = nullptr;
    std::uint32_t further = 0;
};
}  // namespace QOB_T_MT

// A straight ramp from the values at the start to those at the end, when the exponent is 1.
struct RDXInterpFunction_t {
    float const* start;
    float const* end;
    float exponent;
};

// Functions that follow each other, with the bounds between them.
struct RDXStitchFunction_t {
    QOB_T_MT::RDXFunctionList* functions;
    float const* bounds;
    float const* encode;
};

struct RDXAxialShading_t {
    float x0, y0, x1, y1, t0, t1;
    std::uint32_t extendStart, extendEnd;
};

struct RDXRadialShading_t {
    float x0, y0, r0, x1, y1, r1, t0, t1;
    std::uint32_t extendStart, extendEnd;
};
