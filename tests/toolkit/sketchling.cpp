/*
 * Draws through a QPainter-backed interface into small images and reads single pixels back. Most
 * tests give Draw a function, which gets a supplier to make paths, brushes and pictures and a
 * surface to put them on; IsRed then probes the returned image. The exception test keeps its own
 * painter to inspect its state afterwards.
 */
#include <gtest/gtest.h>

#include <QPainter>
#include <limits>
#include <stdexcept>

#include "platform/toolkit/native/Painting.h"

using namespace qelui;
using sketchling::ColorRGBA;

namespace {

constexpr ColorRGBA kRed{1, 0, 0, 1};

QImage Draw(std::function<void(sketchling::SupplierInterface&, sketchling::SurfaceInterface&)> const& draw) {
    QImage image(20, 20, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::white);
    QPainter painter(&image);
    native::PainterSketchling sketchling(painter);
    draw(*sketchling.GetSupplier(), *sketchling.GetSurface());
    return image;
}

bool IsRed(QImage const& image, int x, int y) { return image.pixelColor(x, y) == QColor(Qt::red); }

}  // namespace

TEST(Sketchling, MatricesActInnermostFirst) {
    QImage const image = Draw([](auto&, auto& surface) {
        surface.ConcatMatrix({{{2, 0, 0}, {0, 2, 0}, {0, 0, 1}}});
        surface.ConcatMatrix({{{1, 0, 0}, {0, 1, 0}, {3, 5, 1}}});
        // The matrix added last acts first: (0, 0) goes to (3, 5) and is then doubled to (6, 10),
        // where the unit square covers 2x2 pixels. The other order would put it at (3, 5).
        surface.FillRect({0, 0, 1, 1}, kRed);
    });
    EXPECT_TRUE(IsRed(image, 6, 10));
    EXPECT_TRUE(IsRed(image, 7, 11));
    EXPECT_FALSE(IsRed(image, 5, 10));
    EXPECT_FALSE(IsRed(image, 3, 5));
}

TEST(Sketchling, RestoringGivesMatrixAndClipBack) {
    QImage const image = Draw([](auto&, auto& surface) {
        {
            sketchling::SaveAndRestoreStateStack const state(&surface);
            surface.ClipRect({0, 0, 2, 2});
            surface.ConcatMatrix({{{1, 0, 0}, {0, 1, 0}, {9, 9, 1}}});
        }
        // A clip left behind would cut this square off at x = 2, and a matrix left behind would
        // move it to (19, 9).
        surface.FillRect({10, 0, 1, 1}, kRed);
    });
    EXPECT_TRUE(IsRed(image, 10, 0));
}

TEST(Sketchling, LeavesThePainterAsItWasWhenADrawFunctionThrows) {
    QImage image(4, 4, QImage::Format_ARGB32_Premultiplied);
    QPainter painter(&image);
    // Both saves are still open when the exception leaves the block, so the sketchling's
    // destructor has to undo two levels and the scale. The painter stands outside and outlives it.
    EXPECT_THROW(
        {
            native::PainterSketchling const sketchling(painter);
            sketchling.GetSurface()->SaveState();
            sketchling.GetSurface()->SaveState();
            sketchling.GetSurface()->ConcatMatrix({{{7, 0, 0}, {0, 7, 0}, {0, 0, 1}}});
            throw std::runtime_error("a draw function");
        },
        std::runtime_error);
    EXPECT_TRUE(painter.transform().isIdentity());
}

TEST(Sketchling, FillModeDecidesAboutHoles) {
    for (int const mode : {0, 1}) {
        QImage const image = Draw([&](auto& supplier, auto& surface) {
            auto const path = supplier.MakePath();
            // Both squares run the same way round, so the centre has winding number 2: the nonzero
            // rule of mode 1 fills it, the even-odd rule of mode 0 leaves a hole.
            for (float const inset : {0.0f, 5.0f}) {
                path->MoveTo({inset, inset});
                path->LineTo({20 - inset, inset});
                path->LineTo({20 - inset, 20 - inset});
                path->LineTo({inset, 20 - inset});
                path->Close();
            }
            surface.FillPath(supplier.MakeBrush(kRed).get(), path.get(), mode);
        });
        EXPECT_TRUE(IsRed(image, 2, 2));
        EXPECT_EQ(IsRed(image, 10, 10), mode == 1);
    }
}

TEST(Sketchling, ALineWithoutWidthDrawsNothing) {
    // A QPen of width 0 still draws a line one pixel wide, so zero needs its own treatment.
    for (float const width : {0.0f, 4.0f}) {
        QImage const image = Draw([&](auto& supplier, auto& surface) {
            auto const path = supplier.MakePath();
            path->MoveTo({0, 10});
            path->LineTo({20, 10});
            surface.StrokePath(supplier.MakePen(kRed, width).get(), path.get());
        });
        EXPECT_EQ(IsRed(image, 10, 10), width > 0);
    }
}

TEST(Sketchling, AnEndlessScaleDrawsNothing) {
    QImage const image = Draw([](auto&, auto& surface) {
        float const endless = std::numeric_limits<float>::infinity();
        surface.ConcatMatrix({{{endless, 0, 0}, {0, endless, 0}, {0, 0, 1}}});
        surface.FillRect({0, 0, 20, 20}, kRed);
    });
    EXPECT_FALSE(IsRed(image, 10, 10));
}

TEST(Sketchling, BufferImagesAreDrawnFromTheCallersPixels) {
    std::uint32_t const pixels[4] = {0xFFFF0000, 0xFF0000FF, 0, 0x80800000};
    QImage const image = Draw([&](auto& supplier, auto& surface) {
        auto const picture = supplier.MakeBufferImage(2, 2, 8, sketchling::kBGRA, pixels);
        EXPECT_EQ(picture->GetSize(), (SizeF{2, 2}));
        surface.DrawImage(picture.get(), {4, 4}, 1);
    });
    EXPECT_TRUE(IsRed(image, 4, 4));
    EXPECT_EQ(image.pixelColor(5, 4), QColor(Qt::blue));
    EXPECT_EQ(image.pixelColor(4, 5), QColor(Qt::white));
    // Half-transparent red over white keeps 255 * (1 - 128 / 255) = 127 of the green, give or take
    // rounding.
    EXPECT_NEAR(image.pixelColor(5, 5).green(), 127, 1);
}

TEST(Sketchling, WrappedTextNeedsMoreLines) {
    auto const font = sketchling::GetOSSupplier()->MakeFont("", 12);
    float const line = font->MeasureHeight(u"queue", 1000);
    float const wide = font->MeasureWidth(u"queue queue queue");
    EXPECT_GT(wide, 3 * font->MeasureWidth(u"queue") * 0.99f);
    // Four fifths of the width hold two words but not three, hence two lines; the tolerance still
    // tells them from one or three.
    EXPECT_NEAR(font->MeasureHeight(u"queue queue queue", wide * 0.8f), 2 * line, line / 2);
}
