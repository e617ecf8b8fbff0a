/*
 * Turns an elliptical arc given by its end points into cubic curves appended to a path. The first
 * ArcToCurve finds the centre and the two angles and passes them to the second, which cuts the arc
 * into pieces of at most a third of a turn; AddArcToCurve writes each piece as one curve. The
 * control point goes through all three by reference, so it ends as that of the last curve.
 */
#include "svgrdx/SVGParserArcToCurve.h"

#include <algorithm>
#include <cmath>

// Sums are taken in single precision and functions of angles in double, each result narrowed at once: the outlines must
// not depend on how the compiler keeps intermediate values.
namespace {
constexpr double kHalfTurn = 3.14159265;
constexpr double kFullTurn = 6.2831853;
constexpr double kLongestPiece = 2.0943951;

// The arcsine covers only the right half of the ellipse, so points left of the centre are
// mirrored, and a negative angle gets a full turn added. For (0, -1) around (0, 0) with ry 1 the
// arcsine is -1.5708 and the result 4.7124. The clamp is needed because rounding can push the
// quotient past 1, where asin gives no number.
float AngleOf(float x, float y, float centreX, float centreY, float ry) {
    float const sine = std::clamp((y - centreY) / ry, -1.0f, 1.0f);
    float angle = static_cast<float>(std::asin(static_cast<double>(sine)));
    if (centreX > x) angle = static_cast<float>(kHalfTurn - angle);
    return angle < 0 ? static_cast<float>(angle + kFullTurn) : angle;
}
}  // namespace

void ArcToCurve(QOB_T_MT::CZUVBezierPath& path, float x1, float y1, float rx, float ry, float rotation, bool largeArc,
                bool sweep, float x2, float y2, float& controlX, float& controlY) {
    if (rx == 0 || ry == 0) {
        path.LineTo(x2, y2);
        return;
    }
    // Equal ends would also make the divisor of `quotient` 0.
    if (x1 == x2 && y1 == y2) return;

    float const hx = (x1 - x2) * 0.5f;
    float const hy = (y1 - y2) * 0.5f;
    float const tooFar = hx * hx / (rx * rx) + hy * hy / (ry * ry);
    // Above 1 no ellipse with these radii reaches both points, so both grow by the same factor
    // until one just does. From (0, 0) to (4, 0) with radii of 1, tooFar is 4, the radii become 2
    // and the centre is (2, 0).
    if (tooFar > 1) {
        double const scale = std::sqrt(static_cast<double>(tooFar));
        rx = static_cast<float>(rx * scale);
        ry = static_cast<float>(ry * scale);
    }
    float const awayX = ry * ry * (hx * hx);
    float const awayY = rx * rx * (hy * hy);
    // With radii that have just grown the numerator is about 0 and may round to below it; abs
    // keeps the square root defined.
    float const quotient = std::abs((rx * rx * (ry * ry) - awayY - awayX) / (awayY + awayX));
    // Two such ellipses pass through both points, with centres on either side of the line between
    // them. The flags choose one.
    float const side = static_cast<float>(std::sqrt(static_cast<double>(quotient)) * (largeArc != sweep ? 1 : -1));
    float const centreX = (x1 + x2) * 0.5f + hy * rx / ry * side;
    float const centreY = (y1 + y2) * 0.5f - hx * ry / rx * side;

    float start = AngleOf(x1, y1, centreX, centreY, ry);
    float end = AngleOf(x2, y2, centreX, centreY, ry);
    // Both angles lie within one turn from 0, so one may have to move for the arc to run the right
    // way. With sweep, a start of 4.7124 and an end of 0 become -1.5708 and 0, a quarter turn
    // forward.
    if (start > end && sweep) start = static_cast<float>(start - kFullTurn);
    if (end > start && !sweep) end = static_cast<float>(end - kFullTurn);
    ArcToCurve(path, x1, y1, rx, ry, rotation, sweep, x2, y2, start, end, centreX, centreY, controlX, controlY);
}

void ArcToCurve(QOB_T_MT::CZUVBezierPath& path, float x, float y, float rx, float ry, float rotation, bool sweep,
                float endX, float endY, float startAngle, float endAngle, float centreX, float centreY, float& controlX,
                float& controlY) {
    float angle = startAngle;
    while (std::abs(endAngle - angle) > kLongestPiece) {
        bool const forward = sweep && endAngle > angle;
        float const next = static_cast<float>(forward ? angle + kLongestPiece : angle - kLongestPiece);
        float const nextX = static_cast<float>(centreX + rx * std::cos(static_cast<double>(next)));
        float const nextY = static_cast<float>(centreY + ry * std::sin(static_cast<double>(next)));
        AddArcToCurve(path, x, y, rx, ry, rotation, nextX, nextY, angle, next, controlX, controlY);
        x = nextX;
        y = nextY;
        angle = next;
    }
    // The last piece ends at the given point, not at a computed one, so rounding leaves no gap.
    // Half a turn from 0 gives a piece up to 2.0944 and this one for the remaining 1.0472.
    AddArcToCurve(path, x, y, rx, ry, rotation, endX, endY, angle, endAngle, controlX, controlY);
}

void AddArcToCurve(QOB_T_MT::CZUVBezierPath& path, float x, float y, float rx, float ry, float, float endX, float endY,
                   float startAngle, float endAngle, float& controlX, float& controlY) {
    // The handles of a curve have 4/3 of the tangent of a quarter of its angle as length, times
    // the radius. A quarter turn gives t = 0.4142 and kx = 0.5523 * rx. For an arc that runs
    // backwards t is negative, which turns both handles round.
    float const t = static_cast<float>(std::tan(static_cast<double>((endAngle - startAngle) * 0.25f)));
    float const kx = rx * t * 4.0f / 3.0f;
    float const ky = ry * t * 4.0f / 3.0f;
    float const mirroredX = static_cast<float>(x + kx * std::sin(static_cast<double>(startAngle)));
    float const mirroredY = static_cast<float>(y - ky * std::cos(static_cast<double>(startAngle)));
    controlX = static_cast<float>(endX + kx * std::sin(static_cast<double>(endAngle)));
    controlY = static_cast<float>(endY - ky * std::cos(static_cast<double>(endAngle)));
    // The mirrored point lies behind the start; reflecting it in the start gives the first control
    // point. On the unit circle from (1, 0) a quarter turn has (1, -0.5523) there and so (1,
    // 0.5523) as control point.
    path.CurveTo(x + x - mirroredX, y + y - mirroredY, controlX, controlY, endX, endY);
}
