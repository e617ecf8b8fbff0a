/*
 * Paints shapes, text and pictures through Qt behind abstract drawing interfaces. Supplier hands
 * out pens, brushes, paths, fonts and images, each a thin wrapper around the Qt object;
 * PainterSketchling gets them back, casts them to the types here and paints with the QPainter it
 * was given, and a null or foreign one draws nothing. SaveState and RestoreState work on a stack
 * of flags, so that the QPainter is saved only at levels that ask for Painter(). The free
 * functions make icons, fonts and pictures and convert colours and rectangles.
 */
#include "platform/toolkit/native/Painting.h"

#include <QFontMetricsF>
#include <QGuiApplication>
#include <QIconEngine>
#include <QImageReader>
#include <QPainter>
#include <QPainterPath>
#include <algorithm>
#include <cmath>
#include <string_view>

#include "platform/toolkit/native/Native.h"

namespace qelui::native {
namespace {

using namespace sketchling;

struct Path final : PathInterface {
    // Counted in path elements, of which one curve takes three.
    Path() { path.reserve(32); }  // enough for most icons

    void MoveTo(PointF p) override { path.moveTo(p.x, p.y); }
    void LineTo(PointF p) override { path.lineTo(p.x, p.y); }
    void CurveTo(PointF a, PointF b, PointF end) override { path.cubicTo(a.x, a.y, b.x, b.y, end.x, end.y); }
    void Close() override { path.closeSubpath(); }

    QPainterPath path;
};

// Starts with flat caps and mitred corners, which stay unless a setter is called. StrokePath hands
// the whole QPen to a stroker.
struct Pen final : PenInterface {
    Pen(ColorRGBA color, float width) : pen(ToQt(color), width, Qt::SolidLine, Qt::FlatCap, Qt::SvgMiterJoin) {}

    void SetMiterLimit(float limit) override { pen.setMiterLimit(limit); }
    void SetLineJoin(int join) override {
        // Any other number, 0 included, gives the mitred corner. The numbers differ from those of
        // the caps: 1 is a bevel here, but round there.
        pen.setJoinStyle(join == 1 ? Qt::BevelJoin : join == 2 ? Qt::RoundJoin : Qt::SvgMiterJoin);
    }
    void SetLineCap(int cap) override {
        pen.setCapStyle(cap == 1 ? Qt::RoundCap : cap == 2 ? Qt::SquareCap : Qt::FlatCap);
    }

    QPen pen;
};

struct Brush final : BrushInterface {
    explicit Brush(ColorRGBA c) : color(ToQt(c)) {}

    QColor color;
};

// The metrics belong to the same font that DrawText later sets, so measured and drawn text agree.
// Change one and the other must follow.
struct Font final : FontInterface {
    explicit Font(QFont const& f) : font(f), metrics(f) {}

    float MeasureWidth(UTF16String const& text) override { return float(metrics.horizontalAdvance(ToQt(text))); }
    float MeasureHeight(UTF16String const& text, float wrapWidth) override {
        // Only the width limits the text; the height is large enough that the lines never run out
        // of room.
        QRectF const space(0, 0, wrapWidth, 1e6);
        return float(metrics.boundingRect(space, Qt::TextWordWrap, ToQt(text)).height());
    }

    QFont font;
    QFontMetricsF metrics;
};

// `disabled` may be null; GetImage then derives a faded picture from `image`.
struct Image final : ImageInterface {
    explicit Image(QImage i, QImage d = {}) : image(std::move(i)), disabled(std::move(d)) {}

    SizeF GetSize() const override {
        // In logical units, not pixels: a picture of 64 pixels with a device pixel ratio of 2 is
        // 32 wide.
        QSizeF const size = image.deviceIndependentSize();
        return {float(size.width()), float(size.height())};
    }

    QImage image, disabled;
};

// Runs the paint function anew for the size wanted instead of scaling a finished picture, so the
// icon stays sharp.
class PaintedIcon : public QIconEngine {
public:
    using Paint = std::function<void(QPainter&, QRect const&, bool enabled)>;
    explicit PaintedIcon(Paint paint) : mPaint(std::move(paint)) {}

    QIconEngine* clone() const override { return new PaintedIcon(mPaint); }
    void paint(QPainter* painter, QRect const& rect, QIcon::Mode mode, QIcon::State) override {
        // Only the disabled mode counts as not enabled; active and selected icons look like normal
        // ones, and on or off makes no difference.
        mPaint(*painter, rect, mode != QIcon::Disabled);
    }
    QPixmap pixmap(QSize const& size, QIcon::Mode mode, QIcon::State state) override {
        return scaledPixmap(size, mode, state, 1);
    }
    QPixmap scaledPixmap(QSize const& size, QIcon::Mode mode, QIcon::State state, qreal scale) override {
        QPixmap pixmap(size);
        pixmap.setDevicePixelRatio(scale);
        pixmap.fill(Qt::transparent);
        QPainter painter(&pixmap);
        // `size` counts device pixels while the painter works in logical units: 32 pixels at scale
        // 2 give a rectangle of 16, which fills the pixmap.
        paint(&painter, QRect(QPoint(), size / scale), mode, state);
        return pixmap;
    }

private:
    Paint mPaint;
};

// The copy takes over the device pixel ratio as well; without it a picture for a dense screen
// would be drawn at a fraction of its size into the corner.
QImage Fade(QImage const& image) {
    QImage faded(image.size(), QImage::Format_ARGB32_Premultiplied);
    faded.setDevicePixelRatio(image.devicePixelRatio());
    faded.fill(Qt::transparent);
    QPainter painter(&faded);
    painter.setOpacity(0.4);
    painter.drawImage(QPointF(), image);
    return faded;
}

class Supplier final : public SupplierInterface {
    Ptr<PenInterface> MakePen(ColorRGBA color, float width) override { return new Pen(color, width); }
    Ptr<BrushInterface> MakeBrush(ColorRGBA color) override { return new Brush(color); }
    Ptr<PathInterface> MakePath() override { return new Path; }
    Ptr<FontInterface> MakeFont(std::string const& name, float size, char const* style) override {
        return new Font(native::MakeFont(name, size, style));
    }
    Ptr<ImageInterface> MakeImageFromFile(UTF16String const& path) override {
        QImageReader reader(ToQt(path));
        // Turns or mirrors the picture as the orientation stored in the file says.
        reader.setAutoTransform(true);
        QImage const image = reader.read();
        return image.isNull() ? nullptr : new Image(image);
    }
    Ptr<ImageInterface> MakeBufferImage(int width, int height, int rowBytes, PixelLayout, void const* pixels) override {
        auto const* bytes = static_cast<uchar const*>(pixels);
        // The QImage refers to the caller's pixels and does not copy them, so they must stay in
        // place as long as the image is used. They are read as premultiplied ARGB, whatever layout
        // is passed.
        return new Image(QImage(bytes, width, height, rowBytes, QImage::Format_ARGB32_Premultiplied));
    }
};

// The narrowest area in the middle of `room` in which the text needs no further line: no word stands there alone.
QRectF EvenLines(QPainter& painter, QRectF const& room, QString const& text) {
    auto const measure = [&](double width) {
        constexpr double kAnyHeight = 1e6;
        return painter.boundingRect(QRectF(0, 0, width, kAnyHeight), Qt::TextWordWrap, text);
    };
    // The height at full width sets the number of lines that a narrower area must keep.
    double const height = measure(room.width()).height();
    double tooNarrow = 0, width = room.width();
    // Halves the range until it is at most 1 wide; `width` is always one that fits. If the room is
    // 200 and the text needs 120, the tries 100, 150, 125, 112.5, 118.75, 121.875, 120.3125 and
    // 119.53 leave 120.3125, a margin of about 39.8 on each side. A word wider than the try sticks
    // out without adding a line, hence the check of the width too.
    while (width - tooNarrow > 1) {
        double const middle = (tooNarrow + width) / 2;
        QRectF const lines = measure(middle);
        (lines.height() > height || lines.width() > middle ? tooNarrow : width) = middle;
    }
    double const margin = (room.width() - width) / 2;
    return room.adjusted(margin, 0, -margin, 0);
}

}  // namespace

// The painter is only referred to and must outlive this object. The first SaveState makes the base
// level, so that Painter() finds a flag on the stack from the start.
PainterSketchling::PainterSketchling(QPainter& painter)
    : Sketchling(GetOSSupplier(), static_cast<SurfaceInterface*>(this)), mPainter(painter) {
    SaveState();
}

// Unwinds the base level and any SaveState that was not matched, so that each save of the QPainter
// gets its restore.
PainterSketchling::~PainterSketchling() {
    while (!mSaved.empty()) Restore();
}

// Every lasting change of transform, clip or hints has to go through here: the first one at a
// level saves the QPainter, later ones find the flag set. A change made directly on mPainter would
// outlive RestoreState.
QPainter& PainterSketchling::Painter() {
    if (!mSaved.back()) mPainter.save();
    mSaved.back() = true;
    return mPainter;
}

void PainterSketchling::SaveState() { mSaved.push_back(false); }

void PainterSketchling::RestoreState() {
    // The base level stays until the destructor, so a surplus call does nothing and mSaved is
    // never empty in between.
    if (mSaved.size() > 1) Restore();
}

void PainterSketchling::Restore() {
    if (mSaved.back()) mPainter.restore();
    mSaved.pop_back();
}

void PainterSketchling::ConcatMatrix(Matrix const& m) {
    // One infinite or NaN value is enough. The empty clip then hides whatever is drawn until the
    // level is restored.
    bool const finite = std::all_of(m.begin(), m.end(), [](auto const& row) {
        return std::all_of(row.begin(), row.end(), [](float value) { return std::isfinite(value); });
    });
    // A picture without a size asks for an endless scale: nothing of it can be seen.
    if (!finite) return ClipRect({});
    // Combined with the present transform, and applied to points before it. With the rows (2, 0),
    // (0, 2) and (10, 5) the point (1, 1) lands on (12, 7) in the coordinates used so far.
    Painter().setTransform(QTransform(m[0][0], m[0][1], m[1][0], m[1][1], m[2][0], m[2][1]), true);
}

// Intersects with the clip in force, so within a level the visible area can only shrink;
// RestoreState brings the larger one back.
void PainterSketchling::ClipRect(RectF const& rect) { Painter().setClipRect(ToQt(rect), Qt::IntersectClip); }

void PainterSketchling::SetOption(int option) {
    // 2 turns smoothing of edges and pictures on, any other number turns both off.
    Painter().setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform, option == 2);
}

void PainterSketchling::FillPath(BrushInterface* brush, PathInterface* path, int fillMode) {
    auto* const ours = dynamic_cast<Path*>(path);
    auto* const color = dynamic_cast<Brush*>(brush);
    if (!ours || !color) return;
    // The rule is written into the caller's path at each fill, so nothing remains from an earlier
    // one. Of two nested squares, odd-even leaves the inner one open; winding does so only if they
    // run in opposite directions.
    ours->path.setFillRule(fillMode == 1 ? Qt::WindingFill : Qt::OddEvenFill);
    mPainter.fillPath(ours->path, color->color);
}

void PainterSketchling::StrokePath(PenInterface* pen, PathInterface* path) {
    auto* const ours = dynamic_cast<Path*>(path);
    auto* const with = dynamic_cast<Pen*>(pen);
    // Qt takes the width 0 for a hairline.
    if (!ours || !with || !(with->pen.widthF() > 0)) return;
    // Qt's own strokes leave a curve by up to half a pixel, which shows on a ring.
    constexpr qreal kFarthest = 0.05;
    // The root of the determinant is the mean scale to device pixels: scales of 2 and 8 give 4,
    // and the threshold becomes 0.05 / 4 = 0.0125 in units of the path. A flattened transform has
    // scale 0 and keeps the stroker's default, which avoids a division by zero.
    qreal const scale = std::sqrt(std::abs(mPainter.combinedTransform().determinant()));
    QPainterPathStroker stroker(with->pen);
    if (scale > 0) stroker.setCurveThreshold(kFarthest / scale);
    mPainter.fillPath(stroker.createStroke(ours->path), with->pen.color());
}

void PainterSketchling::FillRect(RectF const& rect, ColorRGBA color) { mPainter.fillRect(ToQt(rect), ToQt(color)); }

void PainterSketchling::DrawImage(ImageInterface* image, PointF topLeft, float opacity) {
    QImage const picture = GetImage(image);
    if (picture.isNull()) return;
    qreal const before = mPainter.opacity();
    // Multiplies with the opacity in force: 0.5 and 0.4 give 0.2. It is put back by hand below, so
    // no level needs saving.
    mPainter.setOpacity(before * opacity);
    mPainter.drawImage(QPointF(topLeft.x, topLeft.y), picture);
    mPainter.setOpacity(before);
}

void PainterSketchling::DrawText(UTF16String const& text, BrushInterface* brush, FontInterface* font, RectF const& rect,
                                 bool wrap) {
    auto* const with = dynamic_cast<Font*>(font);
    auto* const color = dynamic_cast<Brush*>(brush);
    if (!with || !color) return;
    // Must come before EvenLines, which measures with the font of the painter.
    mPainter.setFont(with->font);
    mPainter.setPen(color->color);
    QString const words = ToQt(text);
    if (wrap)
        mPainter.drawText(EvenLines(mPainter, ToQt(rect), words), Qt::AlignHCenter | Qt::TextWordWrap, words);
    else
        mPainter.drawText(ToQt(rect), Qt::AlignLeft | Qt::AlignTop, words);
}

void PainterSketchling::DrawText(UTF16String const& text, BrushInterface* brush, FontInterface* font, PointF baseLine,
                                 float width) {
    auto* const with = dynamic_cast<Font*>(font);
    auto* const color = dynamic_cast<Brush*>(brush);
    if (!with || !color) return;
    mPainter.setFont(with->font);
    mPainter.setPen(color->color);
    // Text wider than `width` loses its middle, so that start and end, as of a path, stay
    // readable.
    QString const shown = QFontMetricsF(with->font).elidedText(ToQt(text), Qt::ElideMiddle, width, Qt::TextSingleLine);
    mPainter.drawText(QPointF(baseLine.x, baseLine.y), shown);
}

// Null for any other kind of Sketchling. The level is saved first, so the caller may change the
// painter freely until RestoreState. After a further SaveState, ask again: changes through the old
// pointer would not be undone.
QPainter* GetPainter(Sketchling* sketchling) {
    auto* const ours = dynamic_cast<PainterSketchling*>(sketchling);
    return ours ? &ours->Painter() : nullptr;
}

// `size` is in logical units: 10 by 10 at a ratio of 2 gives 20 by 20 pixels, still painted on as
// 10 by 10.
QImage EmptyPicture(QSize size) {
    qreal const scale = qApp->devicePixelRatio();
    QImage picture(size * scale, QImage::Format_ARGB32_Premultiplied);
    picture.setDevicePixelRatio(scale);
    picture.fill(Qt::transparent);
    return picture;
}

// The QIcon owns the engine. `paint` runs whenever the icon is drawn, and is copied with it, so
// what it captures must still be valid then.
QIcon MakeIcon(std::function<void(QPainter&, QRect const&, bool)> paint) {
    return QIcon(new PaintedIcon(std::move(paint)));
}

QFont MakeFont(std::string const& name, float size, char const* style) {
    QFont font = QGuiApplication::font();
    if (!name.empty()) font.setFamily(QString::fromStdString(name));
    // A size of 0 or less keeps that of the application's font. Others are rounded to whole
    // pixels, 12.5 to 13, and 0.3 becomes 1 because Qt refuses a pixel size of 0.
    if (size > 0) font.setPixelSize(std::max(1, int(std::lround(size))));
    std::string_view const words = style ? style : "";
    // Looks for the word anywhere, with this capital, so "Bold Italic" sets both and "SemiBold"
    // counts as bold. A null style clears both, even if the application's font has them.
    font.setBold(words.find("Bold") != words.npos);
    font.setItalic(words.find("Italic") != words.npos);
    return font;
}

Ptr<ImageInterface> MakeImage(QImage const& image, QImage const& disabled) { return new Image(image, disabled); }

// A null QImage for a null, foreign or empty image. The faded picture is made anew at each call
// and not kept.
QImage GetImage(ImageInterface const* image, bool enabled) {
    auto* const ours = dynamic_cast<Image const*>(image);
    if (!ours || ours->image.isNull()) return {};
    if (enabled) return ours->image;
    return ours->disabled.isNull() ? Fade(ours->image) : ours->disabled;
}

QColor ToQt(ColorRGBA color) {
    // Cuts components to the range from 0 to 1, so 1.3 becomes 1 and -0.2 becomes 0.
    auto const part = [](float value) { return std::clamp(value, 0.0f, 1.0f); };
    return QColor::fromRgbF(part(color.r), part(color.g), part(color.b), part(color.a));
}

ColorRGBA FromQt(QColor const& color) {
    return {float(color.redF()), float(color.greenF()), float(color.blueF()), float(color.alphaF())};
}

QRectF ToQt(RectF const& rect) { return {rect.x, rect.y, rect.width, rect.height}; }

RectF FromQt(QRectF const& rect) {
    return {float(rect.x()), float(rect.y()), float(rect.width()), float(rect.height())};
}

}  // namespace qelui::native

namespace qelui::sketchling {

SupplierInterface* GetOSSupplier() {
    // Made at the first call and shared by all callers, who must not delete it.
    static native::Supplier supplier;
    return &supplier;
}

}  // namespace qelui::sketchling
