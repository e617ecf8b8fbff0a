/*
 * Builds an outline in two vectors that grow together in Append, one type and two floats per
 * point, so that point i lies at floats 2i and 2i + 1. MoveTo notes the index where a subpath
 * starts, and ClosePath goes back to it.
 */
#include "sorvik/public/include/source/ZUVBezierPath.h"

#include "sorvik/public/include/source/QOBError.h"

namespace QOB_T_MT {
CZUVBezierPath::CZUVBezierPath(float x0, float y0, float x1, float y1) { Rect({x0, y0, x1, y1}); }
CZUVBezierPath::CZUVBezierPath(SVKRealCoordRect const& rectangle) { Rect(rectangle); }

void CZUVBezierPath::MoveTo(float x, float y) {
    // Taken before Append, so that it is the index of the move point itself.
    mSubpathStart = Count();
    Append(x, y, ZUVPointType::kMove);
}

void CZUVBezierPath::LineTo(float x, float y) {
    RequireCurrentPoint();
    Append(x, y, ZUVPointType::kLine);
}

void CZUVBezierPath::CurveTo(float x1, float y1, float x2, float y2, float x3, float y3) {
    RequireCurrentPoint();
    Append(x1, y1, ZUVPointType::kCurve);
    Append(x2, y2, ZUVPointType::kCurve);
    Append(x3, y3, ZUVPointType::kCurve);
}

void CZUVBezierPath::CurveToV(float x2, float y2, float x3, float y3) {
    RequireCurrentPoint();
    // The check above must come first: reading back from the end of an empty vector is undefined.
    CurveTo(mPoints.end()[-2], mPoints.end()[-1], x2, y2, x3, y3);
}

void CZUVBezierPath::ClosePath() {
    if (mTypes.empty() || mTypes.back() == ZUVPointType::kClose) return;
    // Closing stores a point too, so Rect gives five points and ten floats.
    Append(mPoints[2 * mSubpathStart], mPoints[2 * mSubpathStart + 1], ZUVPointType::kClose);
}

void CZUVBezierPath::Rect(SVKRealCoordRect const& r) {
    MoveTo(r.left, r.top);
    LineTo(r.right, r.top);
    LineTo(r.right, r.bottom);
    LineTo(r.left, r.bottom);
    ClosePath();
}

void CZUVBezierPath::Append(float x, float y, ZUVPointType type) {
    mPoints.insert(mPoints.end(), {x, y});
    mTypes.push_back(type);
}

void CZUVBezierPath::RequireCurrentPoint() const {
    if (mTypes.empty()) CQOBError::ThrowError("no current point", "", 0);
}
}  // namespace QOB_T_MT
