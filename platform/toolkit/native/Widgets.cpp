#include "platform/toolkit/native/Widgets.h"

#include <QApplication>
#include <QKeyEvent>
#include <QLineEdit>
#include <QPainter>
#include <QPointer>
#include <QScrollBar>
#include <QStyleOption>
#include <QTimer>
#include <algorithm>
#include <cmath>

#include "platform/toolkit/native/Painting.h"
#include "platform/toolkit/native/Style.h"
#include "platform/toolkit/native/TextStyle.h"
#include "platform/toolkit/qelui/ui/NodeManager.h"
#include "platform/toolkit/qelui/ui/Theme.h"
#include "platform/toolkit/qelui/utility/Images.h"

namespace qelui::native {
namespace {

void DrawPicture(QPainter& painter, QWidget const& widget, PictureSupply const& supply) {
    if (supply) DrawFitted(painter, widget.rect(), supply(widget.isEnabled()));
}

void DrawToolFrame(QPainter& painter, QWidget const& widget, bool raised, bool down) {
    QStyleOption option;
    option.initFrom(&widget);
    if (raised) option.state |= QStyle::State_AutoRaise;
    if (down) option.state |= QStyle::State_Sunken;
    widget.style()->drawPrimitive(QStyle::PE_PanelButtonTool, &option, &painter, &widget);
}

}  // namespace

QIcon MakeIcon(PictureSupply supply) {
    return MakeIcon([supply = std::move(supply)](QPainter& painter, QRect const& rect, bool enabled) {
        DrawFitted(painter, rect, supply(enabled));
    });
}

PictureSupply ToolkitPicture(std::string name) {
    static auto& cache = *new utility::SketchlingImageResourceCache;
    static auto& provider = *new utility::ImageProvider(ui::UI_NodeManager::Get()->GetResourceManager(), &cache);
    return [name = std::move(name)](bool enabled) { return GetImage(provider.GetThemeImage(name).get(), enabled); };
}

void DrawFitted(QPainter& painter, QRectF const& in, QImage const& picture) {
    if (picture.isNull()) return;
    QSizeF size = picture.deviceIndependentSize();
    if (size.width() > in.width() || size.height() > in.height()) size.scale(in.size(), Qt::KeepAspectRatio);
    // Whole pixels, or a small icon is blurred.
    QPointF const corner(std::round(in.center().x() - size.width() / 2),
                         std::round(in.center().y() - size.height() / 2));
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawImage(QRectF(corner, size), picture);
}

ScrollArea::ScrollArea(QWidget* parent) : QScrollArea(parent) {
    setFrameShape(NoFrame);
    viewport()->setAutoFillBackground(false);
    for (QScrollBar* const bar : {horizontalScrollBar(), verticalScrollBar()}) {
        QPalette palette;
        palette.setColor(QPalette::Base, Qt::transparent);
        bar->setPalette(palette);
        bar->setAttribute(Qt::WA_OpaquePaintEvent, false);
    }
    connect(qApp, &QApplication::focusChanged, this, [this](QWidget const* before, QWidget const* now) {
        // What the user clicks stays under his mouse, and a window that becomes active again stays where he left it.
        bool const isByKey = before && QApplication::mouseButtons() == Qt::NoButton;
        if (isByKey && now && widget() && widget()->isAncestorOf(now)) Reveal(*now);
    });
}

// Qt's own would show the end of a wide control instead of its beginning, and none that is reached from outside.
bool ScrollArea::focusNextPrevChild(bool next) { return QAbstractScrollArea::focusNextPrevChild(next); }

void ScrollArea::Reveal(QWidget const& control) {
    QRect const place(control.mapTo(widget(), QPoint()), control.size());
    if (viewport()->rect().contains(place.translated(widget()->pos()))) return;
    constexpr int kMargin = 50;
    int const margin = std::clamp((viewport()->height() - place.height()) / 2, 0, kMargin);
    ensureVisible(place.right(), place.bottom(), 0, margin);
    ensureVisible(place.left(), place.top(), kMargin, margin);
}

void PictureButton::SetFrame(Frame frame) {
    mFrame = frame;
    update();
}

void PictureButton::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    if (mFrame != Frame::kNever || hasFocus()) DrawToolFrame(painter, *this, mFrame != Frame::kAlways, isDown());
    DrawPicture(painter, *this, mSupply);
}

void PictureButton::keyPressEvent(QKeyEvent* event) {
    auto const& settings = ui::UI_NodeManager::Get()->GetCustomSettings();
    bool const isReturn = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    if (isReturn && settings.pressPictureButtonOnReturn)
        click();
    else if (event->key() == Qt::Key_Escape && settings.loseFocusFromButtonOnEscape)
        clearFocus();
    else
        QToolButton::keyPressEvent(event);
}

void PicturePopup::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    DrawToolFrame(painter, *this, true, false);
    DrawPicture(painter, *this, mSupply);
}

void PicturePopup::keyPressEvent(QKeyEvent* event) {
    switch (event->key()) {
        case Qt::Key_Space:
        case Qt::Key_Return:
        case Qt::Key_Enter:
        case Qt::Key_Up:
        case Qt::Key_Down:
        case Qt::Key_F4: return mOpen();
        default: event->ignore();
    }
}

void DisclosureTriangle::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    DrawToolFrame(painter, *this, true, isDown());
    QColor const color = ThemeColor(isEnabled() ? ui::kTextColor : ui::kDisabledTextColor);
    DrawArrow(painter, rect(), isChecked() ? Qt::DownArrow : Qt::RightArrow, color);
}

Link::Link(std::function<QColor(bool enabled)> color) : mColor(std::move(color)) {
    setFocusPolicy(Qt::StrongFocus);
    setCursor(Qt::PointingHandCursor);
    setAttribute(Qt::WA_Hover);
}

QSize Link::sizeHint() const {
    QFontMetrics const metrics = fontMetrics();
    return QSize(metrics.horizontalAdvance(text()) + 2, metrics.height() + 2);
}

// Qt's disabled buttons swallow the mouse. A disabled link is plain text, so what lies under it has to hear the click:
// a row is selected, dragged and asked for its menu there too.
bool Link::event(QEvent* event) { return isEnabled() ? QAbstractButton::event(event) : QWidget::event(event); }

void Link::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    QFont font = this->font();
    font.setUnderline(isEnabled() && (underMouse() || isDown()));
    painter.setFont(font);
    painter.setPen(mColor(isEnabled()));
    QString const shown = CutText(text(), font, width() - 2, truncation);
    painter.drawText(rect().adjusted(1, 0, -1, 0), Qt::AlignLeft | Qt::AlignVCenter | Qt::TextSingleLine, shown);
    if (!hasFocus()) return;
    QStyleOptionFocusRect option;
    option.initFrom(this);
    option.rect.setWidth(std::min(width(), fontMetrics().horizontalAdvance(shown) + 3));
    style()->drawPrimitive(QStyle::PE_FrameFocusRect, &option, &painter, this);
}

void Link::keyPressEvent(QKeyEvent* event) {
    switch (event->key()) {
        case Qt::Key_Return:
        case Qt::Key_Enter: return click();
        case Qt::Key_Up:
        case Qt::Key_Down: return event->ignore();  // for the rows in which it stands
        default: QAbstractButton::keyPressEvent(event);
    }
}

NumberBox::NumberBox() {
    setRange(-kAnyNumber, kAnyNumber);
    setKeyboardTracking(true);
    QLocale numbers = QLocale::c();
    numbers.setNumberOptions(QLocale::OmitGroupSeparator | QLocale::RejectGroupSeparator);
    setLocale(numbers);
    lineEdit()->installEventFilter(this);
}

// Two or three clicks mean the whole number. Qt would stop at the ".", or where the mouse moves meanwhile.
bool NumberBox::eventFilter(QObject* line, QEvent* event) {
    auto const time = [event] { return static_cast<QMouseEvent*>(event)->timestamp(); };
    switch (event->type()) {
        case QEvent::MouseButtonDblClick: mDoubleClick = time(); break;
        case QEvent::MouseButtonPress:
            if (time() - mDoubleClick > quint64(QApplication::doubleClickInterval())) mDoubleClick = 0;
            break;
        case QEvent::MouseButtonRelease:
            if (mDoubleClick) selectAll();
            break;
        default: break;
    }
    return QDoubleSpinBox::eventFilter(line, event);
}

QValidator::State NumberBox::validate(QString& text, int& cursor) const {
    if (text.isEmpty() && ShowsTextForZero()) return QValidator::Acceptable;
    // The unit behind the number keeps its letters.
    qsizetype const end = text.endsWith(suffix()) ? text.size() - suffix().size() : text.size();
    for (qsizetype i = 0; i < end; ++i) {
        if (text[i] == u',') text[i] = u'.';
    }
    return QDoubleSpinBox::validate(text, cursor);
}

double NumberBox::valueFromText(QString const& text) const {
    if (text.isEmpty()) return 0;
    QString number = text;
    int cursor = 0;
    validate(number, cursor);
    return QDoubleSpinBox::valueFromText(number);
}

QString NumberBox::textFromValue(double value) const {
    return value == 0 && ShowsTextForZero() ? QString() : QDoubleSpinBox::textFromValue(value);
}

bool NumberBox::IsTyping() const { return lineEdit()->isModified(); }

void NumberBox::LookLikeLink() {
    setButtonSymbols(NoButtons);
    setFrame(false);
    setCursor(Qt::PointingHandCursor);
    setProperty("looksLikeLink", true);
    connect(lineEdit(), &QLineEdit::textChanged, this, [this] { updateGeometry(); });
    // At the end of an edit Qt writes the number anew, and the line does not tell of it.
    connect(this, &QAbstractSpinBox::editingFinished, this, [this] { updateGeometry(); });
}

QSize NumberBox::sizeHint() const {
    // A link is a part of its sentence, so the next word follows at once.
    bool const isLink = property("looksLikeLink").toBool();
    int text = isLink ? fontMetrics().horizontalAdvance(lineEdit()->text()) : 0;
    // A field has room for the numbers between the limits, not for all that can be typed.
    if (text == 0)
        for (double const number : {least, most})
            text = std::max(text, fontMetrics().horizontalAdvance(textFromValue(number) + suffix()));
    int const buttons = buttonSymbols() == NoButtons ? 0 : 16;
    return QSize(text + buttons + (isLink ? 8 : 16),
                 style()->sizeFromContents(QStyle::CT_SpinBox, nullptr, QSize(text, 18), this).height());
}

void NumberBox::stepBy(int steps) {
    setValue(std::clamp(value() + steps * singleStep(), std::min(least, most), std::max(least, most)));
    updateGeometry();
    selectAll();
}

// Who clicks a link, or chooses the option that the number belongs to, wants to type another number. The click itself
// would take the selection away again.
void NumberBox::focusInEvent(QFocusEvent* event) {
    QDoubleSpinBox::focusInEvent(event);
    if (event->reason() == Qt::OtherFocusReason) selectAll();
    if (event->reason() == Qt::MouseFocusReason && property("looksLikeLink").toBool())
        QTimer::singleShot(0, this, &QAbstractSpinBox::selectAll);
}

QAbstractSpinBox::StepEnabled NumberBox::stepEnabled() const {
    return (value() < most ? StepUpEnabled : StepNone) | (value() > least ? StepDownEnabled : StepNone);
}

void TextField::keyPressEvent(QKeyEvent* event) {
    QPointer<TextField> const self(this);
    if (event->key() == Qt::Key_Escape && escaped) escaped();
    // A dialog closes with the same key.
    if (self) QLineEdit::keyPressEvent(event);
}

}  // namespace qelui::native
