#include "platform/toolkit/native/ScreenFit.h"

#include <QPointer>
#include <QScreen>
#include <QScrollBar>
#include <QVBoxLayout>
#include <algorithm>

#include "platform/toolkit/native/Widgets.h"

namespace qelui::native {
namespace {

bool Fits(QSize size, QSize room) { return size.width() <= room.width() && size.height() <= room.height(); }

// Hidden widgets do not tell the layouts around them what they need by now.
void Measure(QWidget& window) {
    QList<QWidget*> widgets = window.findChildren<QWidget*>();
    widgets.prepend(&window);
    for (auto widget = widgets.crbegin(); widget != widgets.crend(); ++widget)
        if (QLayout* const layout = (*widget)->layout()) layout->activate();
}

// A dialog that comes from a layout file has one widget, and that has the rows.
QVBoxLayout* RowsOf(QWidget& window) {
    QLayout* rows = window.layout();
    while (rows && rows->count() == 1 && rows->itemAt(0)->widget()) rows = rows->itemAt(0)->widget()->layout();
    return qobject_cast<QVBoxLayout*>(rows);
}

// All rows but the last one, in a widget that takes their place.
QWidget* GatherUpperRows(QVBoxLayout& rows) {
    auto* const upper = new QWidget(rows.parentWidget());
    auto* const inner = new QVBoxLayout(upper);
    inner->setContentsMargins(0, 0, 0, 0);
    inner->setSpacing(rows.spacing());
    while (rows.count() > 1) {
        int const stretch = rows.stretch(0);
        QLayoutItem* const item = rows.takeAt(0);
        if (item->layout()) {
            inner->addLayout(item->layout(), stretch);
        } else if (item->widget()) {
            inner->addWidget(item->widget(), stretch, item->alignment());
            delete item;
        } else {
            inner->addItem(item);
        }
    }
    rows.insertWidget(0, upper, 1);
    upper->show();
    return upper;
}

void LetScroll(QWidget& window, QWidget& part, QSize room) {
    auto* const area = new ScrollArea(part.parentWidget());
    area->setFocusPolicy(Qt::NoFocus);
    delete part.parentWidget()->layout()->replaceWidget(&part, area);
    int const needed = part.minimumSizeHint().width();
    area->setWidgetResizable(true);
    area->setWidget(&part);
    part.setAutoFillBackground(false);
    area->show();
    // Sideways only when there is no other way.
    area->setMinimumWidth(needed + area->verticalScrollBar()->sizeHint().width());
    Measure(window);
    int const excess = window.layout()->totalMinimumSize().width() - room.width();
    if (excess > 0) area->setMinimumWidth(std::max(0, area->minimumWidth() - excess));
}

}  // namespace

QSize RoomOnScreen(QWidget const& window) {
    constexpr QSize kFrame(12, 40);
    QWidget const* const owner = window.parentWidget();
    return (owner ? owner : &window)->screen()->availableSize() - kFrame;
}

void FitScreen(QWidget& window, QWidget* part) {
    QSize const room = RoomOnScreen(window);
    Measure(window);
    QSize const wanted = window.testAttribute(Qt::WA_Resized) ? window.size() : window.sizeHint();
    if (QLayout* const layout = window.layout(); layout && !Fits(layout->totalMinimumSize(), room)) {
        QVBoxLayout* const rows = part ? nullptr : RowsOf(window);
        QPointer<QWidget> const chosen = window.focusWidget();
        if (rows && rows->count() > 1) part = GatherUpperRows(*rows);
        if (part) LetScroll(window, *part, room);
        // A widget that gets another parent loses the keyboard.
        if (chosen) chosen->setFocus();
        Measure(window);
    }
    if (!Fits(window.minimumSize(), room)) window.setMinimumSize(window.minimumSize().boundedTo(room));
    if (!Fits(wanted, room)) window.resize(wanted.boundedTo(room));
}

static QScrollArea* AreaAround(QWidget const& part) {
    QWidget const* const viewport = part.parentWidget();
    return qobject_cast<QScrollArea*>(viewport ? viewport->parentWidget() : nullptr);
}

bool Scrolls(QWidget const& part) { return AreaAround(part) != nullptr; }

void ShowFromTop(QWidget const& part) {
    if (QScrollArea* const area = AreaAround(part)) area->ensureVisible(0, 0, 0, 0);
}

}  // namespace qelui::native
