#pragma once

#include <array>
#include <string>

#include "platform/core/ShortNames.h"

// The drawing surface of the toolkit. Interfaces throughout, so that a test can watch every call.
namespace qelui::sketchling {

// Each part from 0 to 1, alpha not multiplied in.
struct ColorRGBA {
    float r{}, g{}, b{}, a{};
};

// Row vectors: x' = x * m[0][0] + y * m[1][0] + m[2][0].
using Matrix = std::array<std::array<float, 3>, 3>;

// Four bytes a pixel, alpha multiplied in.
enum PixelLayout { kBGRA = 3 };

class PathInterface : public virtual RefCountedObject {
public:
    virtual void MoveTo(PointF) = 0;
    virtual void LineTo(PointF) = 0;
    virtual void CurveTo(PointF control1, PointF control2, PointF end) = 0;
    virtual void Close() = 0;
};

class PenInterface : public virtual RefCountedObject {
public:
    virtual void SetMiterLimit(float) = 0;
    virtual void SetLineJoin(int) = 0;  // 0 miter, 1 bevel, 2 round
    virtual void SetLineCap(int) = 0;   // 0 butt, 1 round, 2 square
};

class BrushInterface : public virtual RefCountedObject {};

class FontInterface : public virtual RefCountedObject {
public:
    virtual float MeasureWidth(UTF16String const& text) = 0;
    virtual float MeasureHeight(UTF16String const& text, float wrapWidth) = 0;
};

class ImageInterface : public virtual RefCountedObject {
public:
    virtual SizeF GetSize() const = 0;
};

// Makes what is drawn with.
class SupplierInterface {
public:
    virtual ~SupplierInterface() = default;
    virtual Ptr<PenInterface> MakePen(ColorRGBA, float width) = 0;  // a width of 0 draws nothing
    virtual Ptr<BrushInterface> MakeBrush(ColorRGBA) = 0;
    virtual Ptr<PathInterface> MakePath() = 0;
    // The style is made of the words "Bold" and "Italic"; any other text is the regular one.
    virtual Ptr<FontInterface> MakeFont(std::string const& name, float size, char const* style = "") = 0;
    // Null when the file is missing or no picture.
    virtual Ptr<ImageInterface> MakeImageFromFile(UTF16String const& path) = 0;
    // The pixels are not copied and must outlive the image.
    virtual Ptr<ImageInterface> MakeBufferImage(int width, int height, int rowBytes, PixelLayout,
                                                void const* pixels) = 0;
};

// Where it is drawn. The state is matrix, clip and option.
class SurfaceInterface {
public:
    virtual ~SurfaceInterface() = default;
    virtual void SaveState() = 0;
    virtual void RestoreState() = 0;
    virtual void ConcatMatrix(Matrix const&) = 0;  // acts before the matrices already there
    virtual void ClipRect(RectF const&) = 0;       // within the clip already there
    virtual void SetOption(int) = 0;               // 2: smooth edges and pictures; 0: neither

    virtual void FillPath(BrushInterface*, PathInterface*, int fillMode) = 0;  // 1: non-zero winding, else even-odd
    virtual void StrokePath(PenInterface*, PathInterface*) = 0;
    virtual void FillRect(RectF const&, ColorRGBA) = 0;
    virtual void DrawImage(ImageInterface*, PointF topLeft, float opacity) = 0;  // in its natural size
    // From the top left corner, cut off at the rectangle's edges. Wrapped lines are about equally long, and centred.
    virtual void DrawText(UTF16String const&, BrushInterface*, FontInterface*, RectF const&, bool wrap) = 0;
    // One line, which loses its middle where it is wider than that.
    virtual void DrawText(UTF16String const&, BrushInterface*, FontInterface*, PointF baseLine, float width) = 0;
};

// What a draw function gets.
class Sketchling {
public:
    Sketchling(SupplierInterface* supplier, SurfaceInterface* surface) : mSupplier(supplier), mSurface(surface) {}
    virtual ~Sketchling() = default;

    SupplierInterface* GetSupplier() const { return mSupplier; }
    SurfaceInterface* GetSurface() const { return mSurface; }

private:
    SupplierInterface* mSupplier;
    SurfaceInterface* mSurface;
};

// Gives a surface its state back at the end of a scope.
class SaveAndRestoreStateStack {
public:
    explicit SaveAndRestoreStateStack(SurfaceInterface* surface) : mSurface(surface) { mSurface->SaveState(); }
    ~SaveAndRestoreStateStack() { mSurface->RestoreState(); }
    SaveAndRestoreStateStack(SaveAndRestoreStateStack const&) = delete;
    SaveAndRestoreStateStack& operator=(SaveAndRestoreStateStack const&) = delete;

private:
    SurfaceInterface* mSurface;
};

// The one supplier of the process; never null.
SupplierInterface* GetOSSupplier();

}  // namespace qelui::sketchling
