/*
 * Draws the scene graph of a document on a surface, flattens groups into single outlines and
 * builds a test sheet out of scaled copies. Drawing starts in render, which fits the view box to
 * the target; DrawGroup then walks the tree depth first with one shared iterator and hands leaves
 * to the fill or stroke code. Each group brackets its matrix with a saved surface state. The
 * outline and test sheet code works on the graph alone and needs no surface.
 */
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>

#include "svgrdx/RealSVGDocument.h"
#include "svgrdx/SceneParts.h"

using namespace QOB_T_MT;
using namespace qelui::sketchling;

namespace {
// Numbers of the drawing surface.
constexpr int kSmooth = 2;
constexpr int kNonZeroWinding = 1;
constexpr int kMiterJoin = 0;
constexpr int kSurfaceJoins[] = {kMiterJoin, 2, 1};  // by the join of a stroke: miter, round, bevel

// Points are row vectors here, so the translation sits in the third row and the last column stays
// 0, 0, 1.
Matrix ToSurface(SVKCoordMatrix const& m) { return {{{m.a, m.b, 0}, {m.c, m.d, 0}, {m.tx, m.ty, 1}}}; }

// The tolerance is about 0.0000019 per entry. The comparison is negated so that a NaN entry counts
// as different and the matrix is still applied.
bool IsNearIdentity(SVKCoordMatrix const& m) {
    constexpr float kNear = 1.0f / (1 << 19);
    for (float const difference : {m.a - 1, m.b, m.c, m.d - 1, m.tx, m.ty})
        if (!(std::abs(difference) < kNear)) return false;
    return true;
}

// Points are x, y pairs, one pair for each type entry. A curve uses three entries: with a move and
// one curve, count is 4, the curve at i = 1 reads points 1 to 3, and i then skips to 3 before the
// loop adds one. A curve cut short ends the path with what was built so far.
void BuildPath(RDXPathPoints const& outline, PathInterface& path) {
    auto const point = [&](std::size_t i) { return PointF{outline.points[2 * i], outline.points[2 * i + 1]}; };
    for (std::size_t i = 0; i < outline.count; ++i) {
        switch (outline.types[i]) {
            case ZUVPointType::kMove: path.MoveTo(point(i)); break;
            case ZUVPointType::kLine: path.LineTo(point(i)); break;
            case ZUVPointType::kCurve:
                if (i + 2 >= outline.count) return;
                path.CurveTo(point(i), point(i + 1), point(i + 2));
                i += 2;
                break;
            case ZUVPointType::kClose: path.Close(); break;
        }
    }
}

// Caps and joins above 2 fall back to cap 0 and the miter join, which also keeps the table lookup
// in range. The limit is set for miter joins alone.
Ptr<PenInterface> MakePen(SupplierInterface& supplier, ColorRGBA const& color, _t_RDXStrokeParameters const& stroke) {
    auto pen = supplier.MakePen(color, stroke.width);
    pen->SetLineCap(stroke.cap <= 2 ? static_cast<int>(stroke.cap) : 0);
    int const join = stroke.join <= 2 ? kSurfaceJoins[stroke.join] : kMiterJoin;
    pen->SetLineJoin(join);
    if (join == kMiterJoin) pen->SetMiterLimit(stroke.miterLimit);
    return pen;
}

// Only constant colours are drawn, and dashes as solid lines.
void DrawGraphicInSketchling(Sketchling* sketchling, CRDXGraphic const& leaf) {
    auto const paint = leaf.GetColorServer();
    // This test has to come before the colour values are read, since other kinds of paint are not
    // drawn here.
    if (paint.GetType() != RDXPaintType::kConstant) return;
    float const* const values = paint.GetConstantColorValues();
    ColorRGBA const color{values[0], values[1], values[2], leaf.GetAlpha()};
    auto const path = leaf.GetPath();
    auto const outline = path.GetPathPoints();
    auto& supplier = *sketchling->GetSupplier();
    if (outline.flags & kPathIsStroke) {
        auto const pen = MakePen(supplier, color, outline.stroke);
        auto const shape = supplier.MakePath();
        BuildPath(outline, *shape);
        sketchling->GetSurface()->StrokePath(pen.get(), shape.get());
    } else {
        auto const brush = supplier.MakeBrush(color);
        auto const shape = supplier.MakePath();
        BuildPath(outline, *shape);
        sketchling->GetSurface()->FillPath(brush.get(), shape.get(), kNonZeroWinding);
    }
}

// Draws the group at the iterator's place and leaves the iterator there.
void DrawGroup(Sketchling* sketchling, CRDXGraphicIterator const& iterator, SVKCoordMatrix const& matrix) {
    // Restores the surface when the function returns, so the matrix below reaches this group's
    // children but not its siblings.
    SaveAndRestoreStateStack const state(sketchling->GetSurface());
    if (!IsNearIdentity(matrix)) sketchling->GetSurface()->ConcatMatrix(ToSurface(matrix));
    // The iterator is shared with the recursive calls although it is passed as const. Every
    // Descend needs its Ascend, or the caller's Advance would step on the wrong level.
    iterator.Descend();
    while (auto const graphic = iterator.PeekCurGraphic()) {
        if (CRDXGraphic const leaf(graphic); leaf)
            DrawGraphicInSketchling(sketchling, leaf);
        else if (CRDXGraphicGroup const group(graphic); group)
            DrawGroup(sketchling, iterator, group.GetGroupMatrix());
        iterator.Advance();
    }
    iterator.Ascend();
}
}  // namespace

void RealSVGDocument::render(Sketchling* sketchling, int width, int height) {
    // Runs before the size test, so styles are applied even when an empty view box stops the
    // drawing and avoids a division by zero.
    ApplyCSS();
    if (mViewBox[2] == 0 || mViewBox[3] == 0) return;
    auto* const surface = sketchling->GetSurface();
    SaveAndRestoreStateStack const state(surface);
    surface->SetOption(kSmooth);
    // The smaller ratio keeps the proportions and fits both sides: a 100 by 50 view box in a 200
    // by 200 target gives min(2, 4) = 2 and fills 200 by 100 from the origin, without centring.
    float const scale = std::min(static_cast<float>(width) / static_cast<float>(mViewBox[2]),
                                 static_cast<float>(height) / static_cast<float>(mViewBox[3]));
    surface->ConcatMatrix({{{scale, 0, 0}, {0, scale, 0}, {0, 0, 1}}});
    // The matrix of the root is the view box, which moves nothing.
    if (mRoot) DrawGroup(sketchling, CRDXGraphicIterator(mRoot), {});
}

// All outlines below the group as one. Joined in pairs, since every union copies both.
CRDXPath RealSVGDocument::extractPath(CRDXGraphicGroup const& group) const {
    std::vector<CRDXPath> outlines;
    CRDXGraphicIterator const iterator(group);
    iterator.Descend();
    while (auto const graphic = iterator.PeekCurGraphic()) {
        CRDXGraphicGroup const inner(graphic);
        if (auto path = inner ? extractPath(inner) : CRDXGraphic(graphic).GetPath())
            outlines.push_back(std::move(path));
        iterator.Advance();
    }
    if (outlines.empty()) return {};
    // The result gathers in the first entry. With five outlines, step 1 joins 0 with 1 and 2 with
    // 3, step 2 joins 0 with 2, and step 4 joins 0 with 4.
    for (std::size_t step = 1; step < outlines.size(); step *= 2)
        for (std::size_t i = 0; i + step < outlines.size(); i += 2 * step)
            outlines[i] = outlines[i].Union(outlines[i + step]);
    // Inner groups have already applied their own matrices, so each level adds just its own and
    // returns the outline in its parent's coordinates.
    return outlines[0].Transform(group.GetGroupMatrix());
}

namespace {
// Multiplies in 64 bits and clamps: 7 times 400,000,000 gives 2,147,483,647 instead of
// overflowing.
int Times(int factor, int size) {
    constexpr std::int64_t kMost = std::numeric_limits<int>::max();
    return static_cast<int>(std::clamp(std::int64_t{size} * factor, -kMost, kMost));
}
}  // namespace

// The image at four sizes in two rows; the lower row stands on a black band.
std::unique_ptr<RealSVGDocument> RealSVGDocument::ConstructTestDocument() {
    auto sheet = std::make_unique<RealSVGDocument>();
    sheet->mDocumentCss = mDocumentCss;
    sheet->mCustomCss = mCustomCss;
    sheet->mClassNames = mClassNames;
    sheet->mClassGraphics = mClassGraphics;
    sheet->mViewBox = mViewBox;

    constexpr int kColumns = 7;
    constexpr int kRows = 5;
    SVKCoordMatrix const box = mRoot.GetGroupMatrix();
    // The copies below attach this root, so its view box matrix is saved and cleared first;
    // otherwise it would act on every copy. It stays cleared in this document.
    mRoot.SetGroupMatrix({});
    sheet->mRoot = MakeGroup(0);
    sheet->mRoot.SetGroupMatrix({box.a * kColumns, box.b * kColumns, box.c * kRows, box.d * kRows, box.tx, box.ty});

    double const w = static_cast<float>(mViewBox[2]);
    double const h = static_cast<float>(mViewBox[3]);
    auto const addRow = [&](double y) {
        // Scale and left edge of each copy. For w = 100 the copies start at 10, 70, 165 and 285
        // and the last ends at 485, within the 700 of the sheet.
        std::pair<float, double> const copies[] = {
            {0.5f, 10}, {0.75f, 0.5 * w + 20}, {1.0f, 1.25 * w + 40}, {2.0f, 2.25 * w + 60}};
        for (auto const& [scale, x] : copies) {
            SVKCoordMatrix const matrix{scale, 0, 0, scale, static_cast<float>(x), static_cast<float>(y)};
            auto const copy = MakeGroup(0, &matrix);
            copy.AttachSymbol(mRoot);
            sheet->mRoot.AppendGraphic(copy);
        }
    };
    addRow(5);
    float const right = static_cast<float>(kColumns * w);
    float const bottom = static_cast<float>(kRows * h);
    float const middle = static_cast<float>(2.5 * h);
    // Appended between the two rows because later graphics cover earlier ones. For h = 100 it
    // spans 250 to 500; the min calls keep the corners in order when a size is negative.
    CZUVBezierPath const band(std::min(0.0f, right), std::min(middle, bottom), right, bottom);
    sheet->mRoot.AppendGraphic(
        CRDXGraphic(CRDXNewGraphic::NewRDXGraphicLeaf(mDefaultPaint, nullptr, MakePath(band), nullptr), true));
    addRow(2.5 * h + 5);

    sheet->mViewBox[2] = Times(kColumns, mViewBox[2]);
    sheet->mViewBox[3] = Times(kRows, mViewBox[3]);
    return sheet;
}
