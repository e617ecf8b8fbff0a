#pragma once

#include <QColor>
#include <QFont>
#include <QIcon>
#include <QImage>
#include <QRectF>
#include <functional>
#include <string>
#include <vector>

#include "platform/toolkit/qelui/sketchling/Sketchling.h"

class QPainter;

namespace qelui::native {

// The drawing surface over a painter: of a widget, of an image in tests. The painter must live longer, and is left as
// it was, also when a draw function threw between a save and its restore.
class PainterSketchling : private sketchling::SurfaceInterface, public sketchling::Sketchling {
public:
    explicit PainterSketchling(QPainter&);
    ~PainterSketchling() override;

    // To draw with and to change: what is changed goes with the state that was saved last.
    QPainter& Painter();

private:
    void SaveState() override;
    void RestoreState() override;
    void ConcatMatrix(sketchling::Matrix const&) override;
    void ClipRect(RectF const&) override;
    void SetOption(int) override;
    void FillPath(sketchling::BrushInterface*, sketchling::PathInterface*, int fillMode) override;
    void StrokePath(sketchling::PenInterface*, sketchling::PathInterface*) override;
    void FillRect(RectF const&, sketchling::ColorRGBA) override;
    void DrawImage(sketchling::ImageInterface*, PointF topLeft, float opacity) override;
    void DrawText(UTF16String const&, sketchling::BrushInterface*, sketchling::FontInterface*, RectF const&,
                  bool wrap) override;
    void DrawText(UTF16String const&, sketchling::BrushInterface*, sketchling::FontInterface*, PointF baseLine,
                  float width) override;

    void Restore();

    QPainter& mPainter;
    // Of each saved state, whether the painter holds it: saving is dear, and most states change nothing. The first is
    // the one that the painter came with.
    std::vector<bool> mSaved;
};

// Null when the sketchling is somebody's own and draws on no painter.
QPainter* GetPainter(sketchling::Sketchling*);

// Transparent, and sharp on the finest screen there is. Painters count in pixels of a screen at scale 1.
QImage EmptyPicture(QSize);
// An icon that is painted anew for each size and state.
QIcon MakeIcon(std::function<void(QPainter&, QRect const&, bool enabled)> paint);

// Sizes are in pixels of a screen at scale 1. A missing family gives the application's.
QFont MakeFont(std::string const& name, float size, char const* style = "");

// Its size follows from the picture's own scale, so that it can stay sharp on fine screens.
Ptr<sketchling::ImageInterface> MakeImage(QImage const&, QImage const& disabled = {});
// Empty for null and for images of other makers. A disabled control shows the picture's own form for it, or a faded
// one.
QImage GetImage(sketchling::ImageInterface const*, bool enabled = true);

QColor ToQt(sketchling::ColorRGBA);
sketchling::ColorRGBA FromQt(QColor const&);
QRectF ToQt(RectF const&);
RectF FromQt(QRectF const&);

}  // namespace qelui::native
