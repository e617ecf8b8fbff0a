#pragma once

#include <QAbstractButton>
#include <QComboBox>
#include <QDoubleSpinBox>
#include <QIcon>
#include <QImage>
#include <QLabel>
#include <QLineEdit>
#include <QProgressBar>
#include <QScrollArea>
#include <QToolButton>
#include <functional>
#include <string>

// Widgets that Qt lacks. They know no nodes.
namespace qelui::native {

// In its natural size in the middle, or smaller when there is less room. An empty picture: nothing.
void DrawFitted(QPainter&, QRectF const& in, QImage const& picture);

using PictureSupply = std::function<QImage(bool enabled)>;  // asked at each drawing; may be null
QIcon MakeIcon(PictureSupply);
PictureSupply ToolkitPicture(std::string name);  // from the toolkit's resources, in the theme's colours

// What lies behind it shows through, also at its scroll bars. The control to which the keyboard goes comes into sight,
// from its beginning.
class ScrollArea : public QScrollArea {
public:
    explicit ScrollArea(QWidget* parent = nullptr);

protected:
    bool focusNextPrevChild(bool next) override;

private:
    void Reveal(QWidget const& control);
};

// A button with a picture in its middle.
class PictureButton : public QToolButton {
public:
    explicit PictureButton(PictureSupply supply) : mSupply(std::move(supply)) { setFocusPolicy(Qt::TabFocus); }

    enum class Frame { kUnderPointer, kNever, kAlways };
    void SetFrame(Frame);

    QSize sizeHint() const override { return QSize(24, 24); }
    QSize minimumSizeHint() const override { return QSize(16, 16); }

protected:
    void paintEvent(QPaintEvent*) override;
    void keyPressEvent(QKeyEvent*) override;

private:
    PictureSupply mSupply;
    Frame mFrame = Frame::kUnderPointer;
};

// A picture that opens a menu. It is a combo box so that a layout file can give it its entries.
class PicturePopup : public QComboBox {
public:
    PicturePopup(PictureSupply supply, std::function<void()> open)
        : mSupply(std::move(supply)), mOpen(std::move(open)) {}

    QSize sizeHint() const override { return QSize(32, 24); }
    QSize minimumSizeHint() const override { return QSize(24, 16); }
    void showPopup() override { mOpen(); }

protected:
    void paintEvent(QPaintEvent*) override;
    void keyPressEvent(QKeyEvent*) override;

private:
    PictureSupply mSupply;
    std::function<void()> mOpen;
};

// A triangle that points right, or down when it is checked.
class DisclosureTriangle : public QToolButton {
public:
    DisclosureTriangle() {
        setCheckable(true);
        setFocusPolicy(Qt::TabFocus);
    }

    QSize sizeHint() const override { return QSize(16, 16); }
    QSize minimumSizeHint() const override { return sizeHint(); }

protected:
    void paintEvent(QPaintEvent*) override;
};

// A text that can be clicked.
class Link : public QAbstractButton {
public:
    explicit Link(std::function<QColor(bool enabled)> color);

    int truncation = 0;  // one of controls::TextTruncation

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override { return QSize(1, sizeHint().height()); }

protected:
    bool event(QEvent*) override;
    void paintEvent(QPaintEvent*) override;
    void keyPressEvent(QKeyEvent*) override;

private:
    std::function<QColor(bool enabled)> mColor;
};

// Takes any typed number, and keeps the limits when it is stepped. It shows numbers as all texts of the program do,
// with a "." and nothing between thousands. Typed or pasted, "," begins the decimals too, as many people know it. Where
// its line has a placeholder, that text stands for 0, and so does an empty field.
class NumberBox : public QDoubleSpinBox {
public:
    static constexpr double kAnyNumber = 1e9;

    NumberBox();

    double least = 0, most = 100;
    bool IsTyping() const;
    void LookLikeLink();

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override { return sizeHint(); }
    void stepBy(int steps) override;
    QValidator::State validate(QString& text, int& cursor) const override;
    double valueFromText(QString const& text) const override;
    QString textFromValue(double value) const override;

protected:
    StepEnabled stepEnabled() const override;
    void focusInEvent(QFocusEvent*) override;
    bool eventFilter(QObject*, QEvent*) override;

private:
    bool ShowsTextForZero() const { return !lineEdit()->placeholderText().isEmpty(); }

    quint64 mDoubleClick = 0;  // its time, unless another click came later
};

// A text field that tells when the user gives up.
class TextField : public QLineEdit {
public:
    std::function<void()> escaped;

protected:
    void keyPressEvent(QKeyEvent*) override;
};

// A thin bar without a text.
class ProgressLine : public QProgressBar {
public:
    ProgressLine() {
        setTextVisible(false);
        setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    }

    QSize sizeHint() const override { return QSize(120, 8); }
    QSize minimumSizeHint() const override { return QSize(20, 8); }
};

// A label that a layout may make narrower than its text, when the text can be cut.
class TextLabel : public QLabel {
public:
    bool canBeCut = false;

    QSize minimumSizeHint() const override {
        QSize const size = QLabel::minimumSizeHint();
        return canBeCut ? QSize(1, size.height()) : size;
    }
};

}  // namespace qelui::native
