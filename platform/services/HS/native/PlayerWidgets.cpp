/*
 * Draws the picture and the timeline of a player, and passes sizes, keys and pulls on through
 * functions that the owner sets. Screen keeps a share in the picture it was given, as painting
 * reads the pixels in place. Both Show methods store their values and ask for a repaint only if
 * something visible has changed. Neither widget moves the film: Timeline reports a place and waits
 * for Show to bring it back.
 */
#include "platform/services/HS/native/PlayerWidgets.h"

#include <QKeyEvent>
#include <QMouseEvent>
#include <QPainter>
#include <algorithm>
#include <cmath>
#include <utility>

#include "platform/toolkit/native/Pictures.h"
#include "platform/toolkit/native/Style.h"
#include "platform/toolkit/qelui/ui/NodeManager.h"
#include "platform/toolkit/qelui/ui/Theme.h"

namespace HS::native {
using qelui::native::ThemeColor;
namespace ui = qelui::ui;

Screen::Screen() {
    setFocusPolicy(Qt::StrongFocus);
    // Nothing behind it needs to be drawn for each picture.
    setAttribute(Qt::WA_OpaquePaintEvent);
    setMinimumSize(40, 40);
}

void Screen::Show(std::shared_ptr<Picture const> picture, bool isSound, QString const& message) {
    // Compares the pointers and not the pixels, so a new picture has to come as a new object to be
    // drawn.
    if (mPicture == picture && mIsSound == isSound && mMessage == message) return;
    mPicture = std::move(picture);
    mIsSound = isSound;
    if (mMessage != message) setAccessibleDescription(message);
    mMessage = message;
    update();
}

bool Screen::event(QEvent* event) {
    // Whatever has happened: on Wayland a window learns its scale only after it has been shown.
    QSize const pixels = isVisible() ? (QSizeF(size()) * devicePixelRatioF()).toSize() : QSize();
    // The new size is stored before the call, so each change is told once. A widget of 400 by 300
    // at a scale of 1.5 reports 600 by 450.
    if (std::exchange(mPixels, pixels) != pixels && sizeChanged) sizeChanged(pixels);
    if (event->type() == QEvent::FocusIn || event->type() == QEvent::FocusOut) update();
    return QWidget::event(event);
}

void Screen::keyPressEvent(QKeyEvent* event) {
    // A key that is not used goes to QWidget, which lets the parent have it.
    if (!keyPressed || !keyPressed(*event)) QWidget::keyPressEvent(event);
}

void Screen::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    if (mPicture) {
        QImage const image(mPicture->pixels.get(), mPicture->width, mPicture->height, qsizetype(mPicture->rowBytes),
                           QImage::Format_RGB32);
        bool const liesDown = mPicture->quarterTurns % 2 != 0;
        // Divided by the scale, so that one pixel of the picture covers one of the screen.
        QSizeF const stored = QSizeF(image.size()) / devicePixelRatioF();
        QSizeF const upright = liesDown ? stored.transposed() : stored;
        QPoint const corner(int(std::lround((width() - upright.width()) / 2)),
                            int(std::lround((height() - upright.height()) / 2)));
        // The widget promises to paint all of its area, so the rest around the picture has to be
        // filled too.
        QRegion const around = QRegion(rect()) - QRectF(corner, upright).toAlignedRect();
        for (QRect const& edge : around) painter.fillRect(edge, Qt::black);
        painter.save();
        // Turns about the centre. Stored 200 by 100 with one turn stands 100 by 200; in a widget
        // of 300 by 200 its corner is (100, 0) and its centre (150, 100).
        painter.translate(QPointF(corner) + QPointF(upright.width() / 2, upright.height() / 2));
        painter.rotate(90 * mPicture->quarterTurns);
        painter.drawImage(QRectF(QPointF(-stored.width() / 2, -stored.height() / 2), stored), image);
        // The focus frame below needs the coordinates of the widget again.
        painter.restore();
    } else if (!mMessage.isEmpty()) {
        constexpr int kMargin = 12;
        painter.fillRect(rect(), Qt::black);
        painter.setPen(QColor(0xC8, 0xC8, 0xC8));  // on black in every theme
        painter.drawText(rect().adjusted(kMargin, kMargin, -kMargin, -kMargin), Qt::AlignCenter | Qt::TextWordWrap,
                         mMessage);
    } else {
        painter.fillRect(rect(), mIsSound ? ThemeColor(ui::kPreviewColor) : Qt::black);
        std::string icon;
        if (mIsSound && ui::UI_NodeManager::Get()->GetResourceManager()->Load("Audio_64x64", "svg", icon)) {
            QImage const sign = qelui::native::RenderPicture(icon, qelui::native::ThemeStyleSheet());
            QSizeF const size = sign.deviceIndependentSize();
            painter.drawImage(QPointF((width() - size.width()) / 2, (height() - size.height()) / 2), sign);
        }
    }
    if (!hasFocus()) return;
    painter.setPen(ThemeColor(ui::kFocusColor));
    // One less on each side, because the outline would otherwise fall outside on the right and at
    // the bottom.
    painter.drawRect(rect().adjusted(0, 0, -1, -1));
}

Timeline::Timeline() { setCursor(Qt::PointingHandCursor); }

void Timeline::Show(double place, double in, double out) {
    // Most pictures move it by less than a pixel.
    auto const toPixel = [&](double part) { return std::lround(part * Track().width() * devicePixelRatioF()); };
    // Rounds the places and not their difference, so many small moves still show once they cross a
    // pixel. On 88 pixels, 0.500 and 0.504 both give 44, while 0.51 gives 45.
    bool const isSeen = toPixel(place) != toPixel(mPlace) || in != mIn || out != mOut;
    mPlace = place;
    mIn = in;
    mOut = out;
    if (isSeen) update();
}

// A bar 4 high in the middle: at a height of 20 it runs from 8 to 12. The 6 at either end leave
// room for the knob, whose radius is 5.
QRectF Timeline::Track() const { return QRectF(rect()).adjusted(6, height() / 2.0 - 2, -6, 2 - height() / 2.0); }

void Timeline::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    QRectF const track = Track();
    painter.setBrush(ThemeColor(ui::kProgressTrackColor));
    painter.drawRoundedRect(track, 2, 2);
    auto const toX = [&](double part) { return track.left() + part * track.width(); };
    if (mOut > mIn) {
        painter.setBrush(ThemeColor(ui::kFocusColor));
        painter.drawRect(QRectF(QPointF(toX(mIn), track.top()), QPointF(toX(mOut), track.bottom())));
        // The edges stand out by 4 above and below the bar, and the knob is drawn over them.
        for (double const edge : {mIn, mOut}) painter.drawRect(QRectF(toX(edge) - 1, track.top() - 4, 2, 12));
    }
    painter.setBrush(ThemeColor(isEnabled() ? ui::kTextColor : ui::kDisabledTextColor));
    painter.drawEllipse(QPointF(toX(mPlace), track.center().y()), 5, 5);
}

void Timeline::Pull(QMouseEvent const& event) {
    QRectF const track = Track();
    // A widget narrower than its margins has no track to divide by. Pulling beyond an end gives 0
    // or 1.
    if (pulled && track.width() > 0)
        pulled(std::clamp((event.position().x() - track.left()) / track.width(), 0.0, 1.0));
}

void Timeline::mousePressEvent(QMouseEvent* event) {
    if (event->button() == Qt::LeftButton) Pull(*event);
}

void Timeline::mouseMoveEvent(QMouseEvent* event) {
    // A move has no button of its own, so this asks which ones are held down.
    if (event->buttons() & Qt::LeftButton) Pull(*event);
}

}  // namespace HS::native
