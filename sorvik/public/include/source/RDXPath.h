/*
 * Makes paths from point arrays, Bezier paths or text, and reads, transforms and joins them. The
 * factories return bare pointers with a reference, while Transform and Union already wrap theirs.
 * Bezier paths take the way through NewArrayPath, so the flags are packed in one place for both.
 */
#pragma once

#include "sorvik/public/include/source/RDXColor.h"
#include "sorvik/public/include/source/ZUVBezierPath.h"

namespace QOB_T_MT {
// The points of a path as it holds them: valid as long as the path.
struct RDXPathPoints {
    std::size_t count = 0;
    float const* points = nullptr;
    ZUVPointType const* types = nullptr;
    _t_RDXStrokeParameters stroke;  // as it was before when the path is no stroke
    std::uint32_t flags = 0;
};

using CRDXPathBase = Handle<RDXPath>;
class CRDXPath : public CRDXPathBase {
public:
    using CRDXPathBase::CRDXPathBase;

    RDXPathPoints GetPathPoints() const {
        // The record starts with its defaults, so whatever the call does not write stays zero,
        // null or the default stroke.
        RDXPathPoints all;
        Call(Path::GetPathPoints, *this, &all.count, &all.points, &all.types, &all.stroke, &all.flags);
        return all;
    }
    SVKRealCoordRect GetBoundingBox() const {
        SVKRealCoordRect box;
        // The last argument is a second output that is not wanted here, hence null.
        Call(Path::GetBoundingBox, *this, &box, nullptr);
        return box;
    }
    CRDXPath Transform(SVKCoordMatrix const& matrix) const {
        // New gives a reference along with the path, and true makes the handle take it over.
        // Without it the handle would count one more and the path would never be freed.
        return CRDXPath(New(Path::Transform, *this, &matrix), true);
    }
    CRDXPath Union(CRDXPath const& other) const { return CRDXPath(New(Path::Union, *this, other), true); }
};

struct CRDXNewPath {
    static bool Init() { return GetGlobalRDXNewPathInterfaceProcs(); }

    static RDXPath* NewArrayPath(std::size_t count, float const* points, ZUVPointType const* types, bool evenOdd,
                                 _t_RDXStrokeParameters const* stroke, bool b, bool c, bool d, ZUVLineCapType cap,
                                 CRDXFunction const& width) {
        // The order changes on the way: d moves ahead of b and c. With only d set, this is
        // Packed(false, true, false, false).
        return New(Path::NewPath, count, points, types, stroke, Packed(evenOdd, d, b, c), cap, width);
    }
    static RDXPath* NewBezierPath(CZUVBezierPath const& path, bool evenOdd, _t_RDXStrokeParameters const* stroke,
                                  bool b, bool c, bool d, ZUVLineCapType cap, CRDXFunction const& width) {
        return NewArrayPath(path.Count(), path.Points(), path.Types(), evenOdd, stroke, b, c, d, cap, width);
    }
    static RDXPath* NewTextPath(CQXTextListBase const& text, unsigned option, SVKCoordMatrix const* matrix,
                                _t_RDXStrokeParameters const* stroke, bool a, bool b, ZUVLineCapType cap,
                                CRDXFunction const& width) {
        // Text has no even-odd choice, so the first flag is fixed. Here b takes the place that d
        // has above, and a that of b.
        return Make<RDXPath>(At("RDXNewPathInterface", "NewTextPath"), text, option, matrix, stroke,
                             Packed(false, b, a), cap, width);
    }
};
}  // namespace QOB_T_MT
