#pragma once

#include <array>
#include <string>

#include "platform/core/ShortNames.h"

namespace qelui::sketchling {
struct ColorRGBA {
    float r{}, g{}, b{}, a{};
};
// row vectors: x' = x*m[0][0] + y*m[1][0] + m[2][0]; a new one acts before those there
using Matrix = std::array<std::array<float, 3>, 3>;
// 8 bits each, alpha multiplied in
enum PixelLayout { kBGRA = 3 };

class PathInterface : public virtual RefCountedObject {
public:
    virtual void MoveTo(PointF) = 0, LineTo(PointF) = 0, CurveTo(PointF, PointF, PointF end) = 0, Close() = 0;
};
// 0 miter 1 bevel 2 round; 0 butt 1 round 2 square
class PenInterface : public virtual RefCountedObject {
public:
    virtual void SetMiterLimit(float) = 0, SetLineJoin(int) = 0, SetLineCap(int) = 0;
};
class BrushInterface : public virtual RefCountedObject {};
class FontInterface : public virtual RefCountedObject {
public:
    virtual float MeasureWidth(UTF16String const&) = 0, MeasureHeight(UTF16String const&, float wrapWidth) = 0;
};
class ImageInterface : public virtual RefCountedObject {
public:
    virtual SizeF GetSize() const = 0;
};

class SupplierInterface {
public:
    virtual Ptr<PenInterface> MakePen(ColorRGBA, float width) = 0;
    virtual Ptr<BrushInterface> MakeBrush(ColorRGBA) = 0;
    virtual Ptr<PathInterface> MakePath() = 0;
    virtual Ptr<FontInterface> MakeFont(std::string const& name, float size, char const* style = "") = 0;
    // thumbnails; null when unreadable
    virtual Ptr<ImageInterface> MakeImageFromFile(UTF16String const& path) = 0;
    // no copy: the pixels outlive it
    virtual Ptr<ImageInterface> MakeBufferImage(int width, int height, int rowBytes, PixelLayout,
                                                void const* pixels) = 0;
};
class SurfaceInterface {
public:
    virtual void SaveState() = 0, RestoreState() = 0, ConcatMatrix(Matrix const&) = 0, ClipRect(RectF const&) = 0;
    // 2 = smooth edges and pictures
    virtual void SetOption(int) = 0;
    // 1 = non-zero winding
    virtual void FillPath(BrushInterface*, PathInterface*, int fillMode) = 0;
    virtual void StrokePath(PenInterface*, PathInterface*) = 0, FillRect(RectF const&, ColorRGBA) = 0;
    // natural size
    virtual void DrawImage(ImageInterface*, PointF, float opacity) = 0;
    // from the top left
    virtual void DrawText(UTF16String const&, BrushInterface*, FontInterface*, RectF const&, bool wrap) = 0;
    virtual void DrawText(UTF16String const&, BrushInterface*, FontInterface*, PointF baseLine) = 0;
};
class Sketchling {
public:
    Sketchling(SupplierInterface*, SurfaceInterface*);
    virtual ~Sketchling();
    // what a draw function gets
    SupplierInterface* GetSupplier() const;
    SurfaceInterface* GetSurface() const;
};
class SaveAndRestoreStateStack {
public:
    explicit SaveAndRestoreStateStack(SurfaceInterface*);
    ~SaveAndRestoreStateStack();
};
// the one supplier of the process; never null
SupplierInterface* GetOSSupplier();
}  // namespace qelui::sketchling
