#pragma once

#include "sorvik/public/include/source/ZUVBezierPath.h"

// Elliptical arcs as cubic curves. The axes of the ellipse are always those of the coordinate system, so the rotation
// has no effect.

// From (x1, y1) to (x2, y2). Appends a line for a radius of 0, nothing for an arc that ends where it starts, and else
// one to three curves; only then (controlX, controlY) becomes the second control point of the last one.
void ArcToCurve(QOB_T_MT::CZUVBezierPath& path, float x1, float y1, float rx, float ry, float rotation, bool largeArc,
                bool sweep, float x2, float y2, float& controlX, float& controlY);

// From (x, y) at the start angle to (endX, endY) at the end angle around the centre.
void ArcToCurve(QOB_T_MT::CZUVBezierPath& path, float x, float y, float rx, float ry, float rotation, bool sweep,
                float endX, float endY, float startAngle, float endAngle, float centreX, float centreY, float& controlX,
                float& controlY);

// One curve of at most a third of a turn.
void AddArcToCurve(QOB_T_MT::CZUVBezierPath& path, float x, float y, float rx, float ry, float rotation, float endX,
                   float endY, float startAngle, float endAngle, float& controlX, float& controlY);
