#pragma once

#include <QColor>
#include <QFont>
#include <QProxyStyle>

namespace qelui::native {

// The look of every Qt control, in the theme's colours. It draws what the toolkit's windows use and leaves the rest,
// and all behaviour, to Fusion.
class Style : public QProxyStyle {
public:
    Style() : QProxyStyle(QStringLiteral("fusion")) {}

    void polish(QPalette&) override;
    void polish(QWidget*) override;
    void drawPrimitive(PrimitiveElement, QStyleOption const*, QPainter*, QWidget const*) const override;
    void drawControl(ControlElement, QStyleOption const*, QPainter*, QWidget const*) const override;
    void drawComplexControl(ComplexControl, QStyleOptionComplex const*, QPainter*, QWidget const*) const override;
    QRect subElementRect(SubElement, QStyleOption const*, QWidget const*) const override;
    QRect subControlRect(ComplexControl, QStyleOptionComplex const*, SubControl, QWidget const*) const override;
    QSize sizeFromContents(ContentsType, QStyleOption const*, QSize const&, QWidget const*) const override;
    int pixelMetric(PixelMetric, QStyleOption const*, QWidget const*) const override;
    int styleHint(StyleHint, QStyleOption const*, QWidget const*, QStyleHintReturn*) const override;
    QIcon standardIcon(StandardPixmap, QStyleOption const*, QWidget const*) const override;

private:
    static constexpr int kArrowWidth = 18;  // of popups
};

// Gives the application style, palette and font. Nothing without an application.
void ApplyTheme();

QColor ThemeColor(unsigned long id);
// A colour `part` of the way from one to the other.
QColor Mix(QColor const& from, QColor const& to, qreal part);

// What of the look that the toolkit's own drawing shares.
void DrawArrow(QPainter&, QRectF const& in, Qt::ArrowType, QColor const&);
void DrawProgress(QPainter&, QRectF const& rect, QColor const& track, qreal fraction, bool enabled);
void DrawBusyProgress(QPainter&, QRectF const& rect, QColor const& track);
void DrawGroupFrame(QPainter&, QRectF const& rect);
void DrawButtonFrame(QPainter&, QRectF const& rect, bool hover, bool down, bool focus, bool enabled);

}  // namespace qelui::native
