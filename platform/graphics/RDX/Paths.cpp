/*
 * Stores paths as two flat arrays, coordinates and point types, with an optional stroke record,
 * and derives boxes and new paths from them. AddPoints keeps the arrays in step, two floats for
 * each type. Transform and Union work on a copy and hand that out, so the paths they are given
 * stay as they were.
 */
#include <algorithm>

#include "platform/graphics/RDX/Procs.h"
#include "platform/graphics/RDX/Scene.h"

namespace QOB_T_MT {
namespace {
// Here count is in points, not floats: 3 points append 6 floats and 3 types.
void AddPoints(RDXPath& path, std::size_t count, float const* points, ZUVPointType const* types) {
    path.points.insert(path.points.end(), points, points + 2 * count);
    path.types.insert(path.types.end(), types, types + count);
}

void SetStroke(RDXPath& path, _t_RDXStrokeParameters const& stroke) {
    path.stroke = stroke;
    path.dashes.assign(stroke.dashes, stroke.dashes + stroke.dashCount);
    // The record copied above still holds the caller's dash pointer; it has to lead to the path's
    // own copy, as the caller's array may go away.
    path.stroke.dashes = path.dashes.data();
    path.flags |= kPathIsStroke;
}

SVKRealCoordRect Bounds(RDXPath const& path) {
    if (path.types.empty()) return {};
    // Starts from the first point, not from zeros: (2, 3) and (5, 1) give left 2, top 1, right 5,
    // bottom 3.
    SVKRealCoordRect box{path.points[0], path.points[1], path.points[0], path.points[1]};
    for (std::size_t i = 0; i < path.points.size(); i += 2) {
        box.left = std::min(box.left, path.points[i]);
        box.right = std::max(box.right, path.points[i]);
        box.top = std::min(box.top, path.points[i + 1]);
        box.bottom = std::max(box.bottom, path.points[i + 1]);
    }
    return box;
}
}  // namespace

RDXPath::RDXPath(RDXPath const& other)
    : points(other.points), types(other.types), stroke(other.stroke), dashes(other.dashes), flags(other.flags) {
    // The copied record points at the dashes of other and would dangle once other is gone.
    stroke.dashes = dashes.data();
}

void ProvidePaths() {
    Provide(Path::NewPath, [](RDXPath*& made, std::size_t count, float const* points, ZUVPointType const* types,
                              _t_RDXStrokeParameters const* stroke, std::uint32_t options, auto...) {
        Kept<RDXPath> path(new RDXPath, false);
        AddPoints(*path, count, points, types);
        if (options & kMakeEvenOdd) path->flags |= kPathIsEvenOdd;
        if (stroke) SetStroke(*path, *stroke);
        made = path.detach();
    });
    Provide(Path::GetPathPoints, [](RDXPath& path, std::size_t* count, float const** points, ZUVPointType const** types,
                                    _t_RDXStrokeParameters* stroke, std::uint32_t* flags) {
        if (count) *count = path.types.size();
        if (points) *points = path.points.data();
        if (types) *types = path.types.data();
        // The dash pointer inside the copied record still leads into the path.
        if (stroke && path.flags & kPathIsStroke) *stroke = path.stroke;
        if (flags) *flags = path.flags;
    });
    Provide(Path::GetBoundingBox, [](RDXPath& path, SVKRealCoordRect& box, auto...) { box = Bounds(path); });
    Provide(Path::Transform, [](RDXPath*& made, RDXPath& path, SVKCoordMatrix const& m) {
        Kept<RDXPath> moved(new RDXPath(path), false);
        for (std::size_t i = 0; i < moved->points.size(); i += 2) {
            float const x = path.points[i];
            float const y = path.points[i + 1];
            moved->points[i] = m.a * x + m.c * y + m.tx;
            moved->points[i + 1] = m.b * x + m.d * y + m.ty;
        }
        made = moved.detach();
    });
    Provide(Path::Union, [](RDXPath*& made, RDXPath& path, RDXPath& other) {
        Kept<RDXPath> both(new RDXPath(path), false);
        // Appending to a copy also keeps this sound when path and other are the same object, since
        // the source array does not grow while it is read.
        AddPoints(*both, other.types.size(), other.points.data(), other.types.data());
        made = both.detach();
    });
}
}  // namespace QOB_T_MT
