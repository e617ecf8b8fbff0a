/*
 * Names the procs of the scene and fixes their signatures. Each constant pairs a function type
 * with an interface name and a proc name, and Paints.cpp, Paths.cpp and Graphics.cpp pass it to
 * Provide with the lambda that does the work, so a signature and its lambda must change together.
 * Makers write the new object to their first parameter: colour spaces go into paints, paints and
 * paths into leaves, leaves into groups, and an iterator walks the result.
 */
#pragma once

#include <cstddef>
#include <cstdint>

#include "platform/graphics/QOB/Procs.h"
#include "platform/graphics/RDX/Types.h"

// The procs of the scene. What a proc makes carries a reference for the caller; what it gets or peeks is lent. What a
// group, leaf, list or dictionary is given, it keeps alive by itself.
namespace QOB_T_MT {
namespace ColorSpace {
// The family decides how many values NewConstantServer reads, one for gray and three for RGB. The
// options are ignored.
inline constexpr Proc<QOBError*(RDXColorSpace** made, RDXColorSpaceFamily, std::uint32_t options)> NewBaseColorSpace{
    "RDXNewColorSpaceInterface", "NewBaseColorSpace"};
}

namespace Function {
// Nothing that is passed in is kept, so the arrays need not outlive the call.
inline constexpr Proc<QOBError*(RDXFunction** made, std::uint32_t inputs, _t_RDXBounds const* domain,
                                std::uint32_t outputs, _t_RDXBounds const* range, RDXInterpFunction_t const*)>
    NewInterpFunction{"RDXNewFunctionInterface", "NewInterpFunction"};
inline constexpr Proc<QOBError*(RDXFunction** made, std::uint32_t inputs, _t_RDXBounds const* domain,
                                std::uint32_t outputs, _t_RDXBounds const* range, RDXStitchFunction_t const*)>
    NewStitchFunction{"RDXNewFunctionInterface", "NewStitchFunction"};
// With null the list starts empty, otherwise with that one function.
inline constexpr Proc<QOBError*(RDXFunctionList** made, RDXFunction* firstOrNull)> NewFunctionList{
    "RDXNewFunctionListInterface", "NewFunctionList"};
inline constexpr Proc<QOBError*(RDXFunctionList*, RDXFunction*)> AddFunction{"RDXFunctionListInterface", "AddFunction"};
}  // namespace Function

namespace Paint {
// The values must not be null and are copied. The colour space is asked for its family and not
// kept.
inline constexpr Proc<QOBError*(RDXPaint** made, RDXColorSpace*, float const* values)> NewConstantServer{
    "RDXNewPaintInterface", "NewConstantServer"};
// The paint remembers only that it is axial; shading, functions, matrix and background are
// dropped.
inline constexpr Proc<QOBError*(RDXPaint** made, RDXColorSpace*, RDXAxialShading_t const*, RDXFunctionList*,
                                SVKCoordMatrix const*, float const* background, SVKRealCoordRect const*, bool)>
    NewAxialShadingServer{"RDXNewPaintInterface", "NewAxialShadingServer"};
inline constexpr Proc<QOBError*(RDXPaint** made, RDXColorSpace*, RDXRadialShading_t const*, RDXFunctionList*,
                                SVKCoordMatrix const*, float const* background, SVKRealCoordRect const*, bool)>
    NewRadialShadingServer{"RDXNewPaintInterface", "NewRadialShadingServer"};
// Returns the type itself and no error. Null is a valid argument and gives kNone.
inline constexpr Proc<RDXPaintType(RDXPaint* orNull)> GetType{"RDXPaintInterface", "GetType"};
// Always three, and the paint's own.
inline constexpr Proc<float const*(RDXPaint*)> GetConstantColorValues{"RDXPaintInterface", "GetConstantColorValues"};
}  // namespace Paint

namespace Path {
// All arrays are copied, the dashes too. The option and the flag for even-odd differ: options 1
// with a stroke record reads back from GetPathPoints as flags 2 + 4 = 6. The cap and the width
// function are ignored.
inline constexpr Proc<QOBError*(RDXPath** made, std::size_t count, float const* points, ZUVPointType const* types,
                                _t_RDXStrokeParameters const* strokeOrNull, std::uint32_t options, ZUVLineCapType cap,
                                RDXFunction* width)>
    NewPath{"RDXNewPathInterface", "NewPath"};
// The arrays are the path's own. Any output may be null. A path that was made without a stroke record leaves the
// caller's as it is.
inline constexpr Proc<QOBError*(RDXPath*, std::size_t* count, float const** points, ZUVPointType const** types,
                                _t_RDXStrokeParameters*, std::uint32_t* flags)>
    GetPathPoints{"RDXPathInterface", "GetPathPoints"};
// Covers control points too but not the line width. A path without points gives four zeros.
inline constexpr Proc<QOBError*(RDXPath*, SVKRealCoordRect*, void* null)> GetBoundingBox{"RDXPathInterface",
                                                                                         "GetBoundingBox"};
// Only the points are transformed: line width and dashes keep their numbers even when the matrix
// scales.
inline constexpr Proc<QOBError*(RDXPath** made, RDXPath*, SVKCoordMatrix const*)> Transform{"RDXPathInterface",
                                                                                            "Transform"};
// Puts the points of other after those of the first path and works out no geometry. Stroke and
// flags come from the first path alone.
inline constexpr Proc<QOBError*(RDXPath** made, RDXPath*, RDXPath* other)> Union{"RDXPathInterface", "Union"};
}  // namespace Path

namespace Dictionary {
inline constexpr Proc<QOBError*(ZUVDictionary** made)> NewDictionary{"RDXNewDictionaryInterface", "NewDictionary"};
// Setting a key again replaces its value. The two numbers are ignored.
inline constexpr Method<QOBError*(ZUVDictionary*, QOBStringAtom* key, QOBStringAtom* value, int, int)> Set{
    "ZUVDictionaryInterface", "Set"};
// This interface name and the one of Set are the two that ZUVDictionary lists in MethodTables;
// they have to stay the same in both places.
inline constexpr Method<QOBError*(ZUVDictionary*, QOBStringAtom* key, QOBStringAtom** value)> Get{
    "const_ZUVDictionaryInterface", "Get"};
}  // namespace Dictionary

namespace Graphic {
// Neither matrix is kept, so the points of a leaf are measured with the matrices of its groups
// alone.
inline constexpr Proc<QOBError*(RDXGraphic** made, RDXPaint*, SVKCoordMatrix const*, RDXPath*, SVKCoordMatrix const*)>
    NewRDXGraphicLeaf{"RDXNewGraphicInterface", "NewRDXGraphicLeaf"};
// Takes the path before the paint, the reverse of NewRDXGraphicLeaf. Of the other arguments only
// alpha is kept.
inline constexpr Proc<QOBError*(RDXGraphic** made, RDXPath*, SVKCoordMatrix const*, RDXPaint*, SVKCoordMatrix const*,
                                bool, float alpha, RDXPaint* alphaPaint, SVKCoordMatrix const*, bool, bool, bool, bool,
                                RDXBlendingMode, SVKRenderIntent, RDXFunction*, RDXFunction*, RDXFunctionList*,
                                QOBSharedBuffer* buffer, std::uint32_t)>
    NewRDXFullGraphicLeaf{"RDXNewGraphicInterface", "NewRDXFullGraphicLeaf"};
// Tells which procs fit a handle: those for colour, alpha and path refuse a group, and those of
// the Group namespace refuse a leaf.
inline constexpr Proc<QOBError*(RDXGraphic*, RDXGraphicType*)> GetType{"RDXGraphicInterface", "GetType"};
inline constexpr Proc<QOBError*(RDXGraphic*, RDXPaint*, SVKCoordMatrix const*)> SetColorServer{"RDXGraphicInterface",
                                                                                               "SetColorServer"};
// The leaf's reference keeps the paint alive, so a later SetColorServer may end the lent pointer.
inline constexpr Proc<QOBError*(RDXGraphic*, RDXPaint** lentOrNull, SVKCoordMatrix*)> GetColorServer{
    "RDXGraphicInterface", "GetColorServer"};
// Stored as given, without a clamp to 0..1.
inline constexpr Proc<QOBError*(RDXGraphic*, float)> SetAlpha{"RDXGraphicInterface", "SetAlpha"};
// 1 until it is set.
inline constexpr Proc<QOBError*(RDXGraphic*, float*)> GetAlpha{"RDXGraphicInterface", "GetAlpha"};
// Shows in the next box of each group above, since boxes are worked out anew on every call.
inline constexpr Proc<QOBError*(RDXGraphic*, RDXPath*, SVKCoordMatrix const*)> SetPath{"RDXGraphicInterface",
                                                                                       "SetPath"};
inline constexpr Proc<QOBError*(RDXGraphic*, RDXPath** lentOrNull, SVKCoordMatrix*)> GetPath{"RDXGraphicInterface",
                                                                                             "GetPath"};
// The pointer itself, no copy; null until it is set.
inline constexpr Proc<QOBError*(RDXGraphic*, void const* data, RDXUserDataCallback)> SetUserData{
    "RDXGraphicBaseInterface", "SetUserData"};
inline constexpr Proc<QOBError*(RDXGraphic*, void const** data, RDXUserDataCallback*)> GetUserData{
    "RDXGraphicBaseInterface", "GetUserData"};
// In the group that took the graphic last.
inline constexpr Proc<QOBError*(RDXGraphic*, RDXGraphic* replacement)> ReplaceThisGraphic{"RDXGraphicBaseInterface",
                                                                                          "ReplaceThisGraphic"};
}  // namespace Graphic

// A group is an RDXGraphic too.
namespace Group {
// Keeps the matrix and the group graphic only. A dictionary passed here is not found by
// GetGroupNamedDict; it has to be given with SetGroupNamedDict.
inline constexpr Proc<QOBError*(RDXGraphic** made, RDXPath*, SVKCoordMatrix const*, std::uint32_t options,
                                RDXGraphic* groupGraphic, RDXColorSpace*, QOBStringAtom* name, ZUVDictionary*,
                                QOBContainer* stream)>
    NewGroup{"RDXNewGraphicGroupInterface", "NewGroup"};
// Replaces the old matrix and is not multiplied with it. The group's own box stays the same, while
// the boxes of groups above it follow.
inline constexpr Proc<QOBError*(RDXGraphic*, SVKCoordMatrix const*)> SetGroupMatrix{"RDXGraphicGroupInterface",
                                                                                    "SetGroupMatrix"};
// The identity when the group was made without one.
inline constexpr Proc<QOBError*(RDXGraphic*, SVKCoordMatrix*)> GetGroupMatrix{"RDXGraphicGroupInterface",
                                                                              "GetGroupMatrix"};
// This graphic is no child: iterators do not visit it and boxes leave it out.
inline constexpr Proc<QOBError*(RDXGraphic*, RDXGraphic*)> SetGroupGraphic{"RDXGraphicGroupInterface",
                                                                           "SetGroupGraphic"};
inline constexpr Proc<QOBError*(RDXGraphic*, RDXGraphic** lentOrNull)> GetGroupGraphic{"RDXGraphicGroupInterface",
                                                                                       "GetGroupGraphic"};
inline constexpr Proc<QOBError*(RDXGraphic*, QOBStringAtom* name, ZUVDictionary*)> SetGroupNamedDict{
    "RDXGraphicGroupInterface", "SetGroupNamedDict"};
inline constexpr Proc<QOBError*(RDXGraphic*, QOBStringAtom* name, ZUVDictionary** lentOrNull)> GetGroupNamedDict{
    "RDXGraphicGroupInterface", "GetGroupNamedDict"};
// Of all points below, control points too, without line widths and without the group's own matrix.
inline constexpr Proc<QOBError*(RDXGraphic*, SVKRealCoordRect*)> GetBoundingBox{"RDXGraphicGroupInterface",
                                                                                "GetBoundingBox"};
inline constexpr Proc<QOBError*(RDXGraphic*, RDXGraphic* child)> AppendGraphic{"RDXGraphicGroupInterface",
                                                                               "AppendGraphic"};
// The child goes before the other children, but an attached symbol still comes first.
inline constexpr Proc<QOBError*(RDXGraphic*, RDXGraphic* child)> PrependGraphic{"RDXGraphicGroupInterface",
                                                                                "PrependGraphic"};
// The symbol is shared: each group shows it before its own children.
inline constexpr Proc<QOBError*(RDXGraphic*, RDXGraphic* symbol)> AttachSymbol{"RDXGraphicGroupInterface",
                                                                               "AttachSymbol"};
}  // namespace Group

// Starts on the group itself; empty when made over null. Past the last child there is no current graphic.
namespace Iterator {
// The filter and its data are ignored, so no graphic is left out. Call Descend once to reach the
// children.
inline constexpr Proc<QOBError*(RDXGraphicIterator** made, RDXGraphic* groupOrNull, std::uint32_t (*filter)(void*),
                                void* data)>
    NewRDXGraphicIterator{"RDXNewGraphicIteratorInterface", "NewRDXGraphicIterator"};
// The current graphic must be a group. On a leaf or past the end the call is refused and the
// iterator stays where it was.
inline constexpr Proc<QOBError*(RDXGraphicIterator*)> Descend{"RDXGraphicIteratorInterface", "Descend"};
// Comes back to the group that was entered, not to the graphic after it, so Advance has to follow
// or Descend enters the same group again.
inline constexpr Proc<QOBError*(RDXGraphicIterator*)> Ascend{"RDXGraphicIteratorInterface", "Ascend"};
inline constexpr Proc<QOBError*(RDXGraphicIterator*)> Advance{"RDXGraphicIteratorInterface", "Advance"};
// The iterator's level holds a reference, so the pointer is good at least until Ascend leaves that
// level or the iterator ends.
inline constexpr Proc<QOBError*(RDXGraphicIterator*, RDXGraphic** lentOrNull)> PeekCurGraphic{
    "RDXGraphicIteratorInterface", "PeekCurGraphic"};
}  // namespace Iterator
}  // namespace QOB_T_MT
