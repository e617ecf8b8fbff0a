/*
 * Reads the text of an SVG path in one pass and appends its segments to a bezier path. Read picks
 * the command, CarryOut sets the origin and chooses the method for it, and that method takes its
 * numbers through ReadPoint and ReadFloat, which move mNext on. The current point, the start of
 * the figure and the last control points pass from one command to the next, since relative and
 * smooth commands count from them.
 */
#include "svgrdx/SVGPathData.h"

#include <cmath>
#include <string>

#include "svgrdx/Reading.h"
#include "svgrdx/SVGParserArcToCurve.h"

namespace {
struct Point {
    float x = 0;
    float y = 0;
    Point operator+(Point other) const { return {x + other.x, y + other.y}; }
    Point operator-(Point other) const { return {x - other.x, y - other.y}; }
};

char const* PassSeparators(char const* text) {
    while (*text == ' ' || *text == ',' || *text == '\t' || *text == '\r' || *text == '\n') ++text;
    return text;
}

// What may begin a further group of numbers for the same command.
bool RepeatsCommand(char c) { return (c >= '0' && c <= '9') || c == ',' || c == '-' || c == '.'; }

class PathReader {
public:
    PathReader(char const* text, QOB_T_MT::CZUVBezierPath& path) : mNext(text), mPath(path) {}

    void Read() {
        while (*mNext) {
            // A character that may begin a number leaves mCommand as it is, so the last command
            // runs again with the next numbers.
            if (!RepeatsCommand(*mNext)) mCommand = *mNext++;
            // After something that is no command, such as a blank, the next character is taken as
            // the command. In "M0 0 L5 5" the move stops at the second blank, 'L' is taken here,
            // and the 5 then makes the next round carry it out.
            if (!CarryOut() && *mNext) mCommand = *mNext++;
        }
    }

private:
    // False: no command.
    bool CarryOut() {
        bool const relative = mCommand >= 'a';
        // Set once for each command, so all points of a relative curve count from where the curve
        // begins. For absolute commands it is (0, 0), and ReadPoint can add it in either case.
        mOrigin = relative ? mCurrent : Point{};
        switch (relative ? mCommand - 'a' + 'A' : mCommand) {
            case 'M': Move(); break;
            case 'L': Line(ReadPoint()); break;
            case 'H': Line({ReadFloat() + mOrigin.x, mCurrent.y}); break;
            case 'V': Line({mCurrent.x, ReadFloat() + mOrigin.y}); break;
            case 'C': Curve(ReadPoint()); break;
            // Reflects the last control point in the current one: (8, 3) at (10, 0) gives (12,
            // -3). Move and Line set mCubic to the current point, so after them the control point
            // is that point itself.
            case 'S': Curve(mCurrent + mCurrent - mCubic); break;
            case 'Q': Quadratic(ReadPoint()); break;
            case 'T': Quadratic(mCurrent + mCurrent - mQuadratic); break;
            case 'A': Arc(); break;
            case 'Z': Close(); break;
            default: return false;
        }
        return true;
    }

    void Move() {
        mCurrent = mCubic = ReadPoint();
        mPath.MoveTo(mCurrent.x, mCurrent.y);
        if (!mHasFigure) mFigureStart = mCurrent;
        mHasFigure = true;
        // Further pairs after a move are lines, relative if the move was: "M0,0,5,5" draws a line
        // to (5, 5).
        mCommand = mCommand == 'M' ? 'L' : 'l';
    }

    void Line(Point end) {
        mPath.LineTo(end.x, end.y);
        mCurrent = mCubic = end;
    }

    // The caller has already read or reflected the first control point, so the text goes on with
    // the second one and the end.
    void Curve(Point control) {
        mCubic = ReadPoint();
        Point const end = ReadPoint();
        mPath.CurveTo(control.x, control.y, mCubic.x, mCubic.y, end.x, end.y);
        mCurrent = end;
    }

    void Quadratic(Point control) {
        mQuadratic = control;
        Point const end = ReadPoint();
        mPath.CurveToV(control.x, control.y, end.x, end.y);
        mCurrent = end;
    }

    void Arc() {
        float const rx = ReadFloat();
        float const ry = ReadFloat();
        float const rotation = ReadFloat();
        bool const largeArc = GetBool(mNext, &mNext);
        bool const sweep = GetBool(mNext, &mNext);
        Point const end = ReadPoint();
        // mCubic is passed by reference, so a smooth curve after an arc continues from the arc's
        // last control point.
        ArcToCurve(mPath, mCurrent.x, mCurrent.y, rx, ry, rotation, largeArc, sweep, end.x, end.y, mCubic.x, mCubic.y);
        mCurrent = end;
    }

    void Close() {
        mPath.ClosePath();
        // Relative commands after a close count from the start of the closed figure.
        if (mHasFigure) mCurrent = mFigureStart;
        mHasFigure = false;
        // A close takes no numbers: what looks like one here would repeat it for ever.
        if (RepeatsCommand(*mNext)) ++mNext;
    }

    float ReadFloat() {
        mNext = PassSeparators(mNext);
        return local_strtof(mNext, &mNext);
    }

    Point ReadPoint() {
        float const x = ReadFloat();
        float const y = ReadFloat();
        return Point{x, y} + mOrigin;
    }

    char const* mNext;
    QOB_T_MT::CZUVBezierPath& mPath;
    // A text that begins with numbers is read as a relative move from (0, 0).
    char mCommand = 'm';
    Point mOrigin;  // what the numbers of the command count from
    Point mCurrent;
    Point mFigureStart;
    bool mHasFigure = false;
    Point mCubic;  // control points that a smooth curve reflects
    Point mQuadratic;
};
}  // namespace

void ReadPathData(char const* text, QOB_T_MT::CZUVBezierPath& path) {
    // The temporary text lives until the end of this statement, and the reader points into it, so
    // building the reader and reading must stay together.
    PathReader(WithoutLineBreaks(text).c_str(), path).Read();
}

bool GetBool(char const* text, char const** end) {
    if (!text) {
        *end = nullptr;
        return false;
    }
    // Rounded to the nearest whole number this is not 0.
    return std::abs(local_strtof(PassSeparators(text), end)) >= 0.5f;
}
