#pragma once

#include <QWidget>
#include <functional>
#include <memory>

#include "platform/services/HS/Film.h"

namespace HS::native {
// Where the pictures are shown.
class Screen : public QWidget {
public:
    Screen();

    // In pixels of the screen; empty while nobody sees it.
    std::function<void(QSize)> sizeChanged;
    // True: it has used the key.
    std::function<bool(QKeyEvent const&)> keyPressed;

    // Without a picture: the message, the sign of sound, or nothing.
    void Show(std::shared_ptr<Picture const> picture, bool isSound, QString const& message);

protected:
    bool event(QEvent* event) override;
    void paintEvent(QPaintEvent*) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    QSize mPixels;
    std::shared_ptr<Picture const> mPicture;
    bool mIsSound = false;
    QString mMessage;
};

// The length of the film, with the marked stretch and the present place. The user pulls it there.
class Timeline : public QWidget {
public:
    Timeline();

    std::function<void(double place)> pulled;

    // All from 0 to 1. An empty stretch: nothing is marked.
    void Show(double place, double in, double out);

    QSize sizeHint() const override { return {100, 20}; }
    QSize minimumSizeHint() const override { return {40, 20}; }

protected:
    void paintEvent(QPaintEvent*) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;

private:
    QRectF Track() const;
    void Pull(QMouseEvent const& event);

    double mPlace = 0, mIn = 0, mOut = 0;
};
}  // namespace HS::native
