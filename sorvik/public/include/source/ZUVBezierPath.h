#pragma once

#include <vector>

#include "platform/graphics/RDX/Types.h"

namespace QOB_T_MT {
// An outline that is being put together, point by point. A curve is three points.
class CZUVBezierPath {
public:
    CZUVBezierPath() = default;
    CZUVBezierPath(float x0, float y0, float x1, float y1);  // a closed rectangle
    explicit CZUVBezierPath(SVKRealCoordRect const& rectangle);

    // Everything but MoveTo, Rect and ClosePath needs a point to go on from: else "no current point".
    void MoveTo(float x, float y);
    void LineTo(float x, float y);
    void CurveTo(float x1, float y1, float x2, float y2, float x3, float y3);
    void CurveToV(float x2, float y2, float x3, float y3);  // the first control point is the current point
    void ClosePath();                                       // nothing when there is no open subpath
    void Rect(SVKRealCoordRect const& rectangle);

    std::size_t Count() const { return mTypes.size(); }
    float const* Points() const { return mPoints.data(); }
    ZUVPointType const* Types() const { return mTypes.data(); }

private:
    void Append(float x, float y, ZUVPointType type);
    void RequireCurrentPoint() const;

    std::vector<float> mPoints;
    std::vector<ZUVPointType> mTypes;
    std::size_t mSubpathStart = 0;
};
}  // namespace QOB_T_MT
