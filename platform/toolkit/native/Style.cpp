#include "platform/toolkit/native/Style.h"

#include <QAbstractButton>
#include <QAbstractSpinBox>
#include <QApplication>
#include <QComboBox>
#include <QFontDatabase>
#include <QLineEdit>
#include <QPainter>
#include <QPainterPath>
#include <QScrollArea>
#include <QScrollBar>
#include <QStyleOption>
#include <QToolTip>
#include <algorithm>
#include <cmath>

#include "platform/core/qelcore/Desktop.h"
#include "platform/toolkit/native/Painting.h"
#include "platform/toolkit/native/StandardIcons.h"
#include "platform/toolkit/qelui/ui/Theme.h"

namespace qelui::native {
namespace {

using namespace ui;

constexpr qreal kRadius = 3.5;

bool IsDark() { return Theme::Get()->IsDark(); }
QColor Text(bool enabled) { return ThemeColor(enabled ? kTextColor : kDisabledTextColor); }
// Lines around and between things: seen, but never louder than what they hold.
QColor Line() { return Mix(ThemeColor(kWindowColor), ThemeColor(kTextColor), IsDark() ? 0.26 : 0.30); }
QColor Accent() { return ThemeColor(kAccentColor); }
QColor Hover(QColor const& color) { return Mix(color, ThemeColor(kTextColor), 0.10); }
QColor Pressed(QColor const& color) { return Mix(color, IsDark() ? Qt::black : ThemeColor(kTextColor), 0.22); }

class Smooth {
public:
    explicit Smooth(QPainter& painter) : mPainter(painter) {
        painter.save();
        painter.setRenderHint(QPainter::Antialiasing);
    }
    ~Smooth() { mPainter.restore(); }

private:
    QPainter& mPainter;
};

// The frame lies on whole pixels and so stays sharp.
void DrawBox(QPainter& painter, QRectF const& rect, QColor const& fill, QColor const& line, qreal radius = kRadius,
             qreal width = 1) {
    Smooth const smooth(painter);
    painter.setPen(width > 0 ? QPen(line, width) : QPen(Qt::NoPen));
    painter.setBrush(fill);
    qreal const inset = width / 2;
    painter.drawRoundedRect(rect.adjusted(inset, inset, -inset, -inset), radius, radius);
}

void DrawFieldFrame(QPainter& painter, QRectF const& rect, bool focus, bool enabled) {
    QColor const fill = ThemeColor(enabled ? kContentColor : kWindowColor);
    if (focus) return DrawBox(painter, rect, fill, ThemeColor(kFocusColor), kRadius, 1.5);
    DrawBox(painter, rect, fill, enabled ? Line() : Mix(ThemeColor(kWindowColor), Line(), 0.6));
}

void DrawCheck(QPainter& painter, QStyleOption const& option, bool round) {
    bool const enabled = option.state & QStyle::State_Enabled;
    bool const on = option.state & QStyle::State_On, partly = option.state & QStyle::State_NoChange;
    bool const hover = enabled && option.state & QStyle::State_MouseOver, down = option.state & QStyle::State_Sunken;
    int const side = std::min({option.rect.width(), option.rect.height(), 14});
    QRectF box(0, 0, side, side);
    box.moveTopLeft(QPointF(option.rect.x() + (option.rect.width() - side) / 2,
                            option.rect.y() + (option.rect.height() - side) / 2));

    QColor fill = on || partly ? Accent() : ThemeColor(kContentColor);
    if (!enabled) fill = on || partly ? ThemeColor(kDisabledTextColor) : ThemeColor(kWindowColor);
    if (hover) fill = Hover(fill);
    if (down) fill = Pressed(fill);
    QColor const line = on || partly ? fill : Mix(Line(), ThemeColor(kTextColor), enabled ? 0.3 : 0);
    DrawBox(painter, box, fill, line, round ? side / 2.0 : 2.5);
    if (option.state & QStyle::State_HasFocus && option.state & QStyle::State_KeyboardFocusChange) {
        DrawBox(painter, box.adjusted(-2, -2, 2, 2), Qt::transparent, ThemeColor(kFocusColor), round ? 9 : 4, 1.5);
    }

    Smooth const smooth(painter);
    QColor const mark = enabled ? Qt::white : ThemeColor(kWindowColor);
    QPointF const center = box.center();
    if (partly) {
        painter.fillRect(QRectF(center.x() - 3.5, center.y() - 1, 7, 2), mark);
    } else if (on && round) {
        painter.setPen(Qt::NoPen);
        painter.setBrush(mark);
        painter.drawEllipse(center, 2.6, 2.6);
    } else if (on) {
        painter.setPen(QPen(mark, 1.8, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
        painter.drawPolyline(
            QPolygonF({center + QPointF(-3.4, 0.2), center + QPointF(-1, 2.6), center + QPointF(3.5, -2.8)}));
    }
}

void DrawSlider(QPainter& painter, QStyleOptionSlider const& option, QRect const& groove, QRect const& handle) {
    bool const enabled = option.state & QStyle::State_Enabled, wide = option.orientation == Qt::Horizontal;
    QPointF const center = QRectF(handle).center();
    QRectF track = groove;
    if (wide)
        track = QRectF(track.left(), center.y() - 2, track.width(), 4);
    else
        track = QRectF(center.x() - 2, track.top(), 4, track.height());
    DrawBox(painter, track, Mix(ThemeColor(kWindowColor), ThemeColor(kTextColor), 0.25), {}, 2, 0);
    QRectF done = track;
    if (wide)
        (option.upsideDown ? done.setLeft(center.x()) : done.setRight(center.x()));
    else
        (option.upsideDown ? done.setTop(center.y()) : done.setBottom(center.y()));
    if (enabled) DrawBox(painter, done, ThemeColor(kFocusColor), {}, 2, 0);

    Smooth const smooth(painter);
    QColor knob = enabled ? Mix(ThemeColor(kTextColor), Qt::white, IsDark() ? 0.3 : 1) : ThemeColor(kDisabledTextColor);
    if (option.activeSubControls & QStyle::SC_SliderHandle && option.state & QStyle::State_Sunken)
        knob = Mix(knob, Qt::black, 0.12);
    bool const focus = option.state & QStyle::State_HasFocus;
    painter.setPen(QPen(focus ? ThemeColor(kFocusColor) : Mix(Line(), Qt::black, 0.2), focus ? 2 : 1));
    painter.setBrush(knob);
    painter.drawEllipse(center, 6, 6);
}

// A scroll view has no frame that could show it.
bool ScrollsFocusedView(QWidget const* bar) {
    QWidget const* const container = bar ? bar->parentWidget() : nullptr;
    auto const* const view = qobject_cast<QScrollArea const*>(container ? container->parentWidget() : nullptr);
    return view && view->hasFocus();
}

void DrawScrollBar(QPainter& painter, QStyleOptionSlider const& option, QRect const& handle, bool focus) {
    painter.fillRect(option.rect, option.palette.color(QPalette::Base));
    if (option.maximum <= option.minimum) return;
    bool const busy = option.activeSubControls & QStyle::SC_ScrollBarSlider &&
                      option.state & (QStyle::State_MouseOver | QStyle::State_Sunken);
    QColor const color =
        focus ? ThemeColor(kFocusColor) : Mix(ThemeColor(kContentColor), ThemeColor(kTextColor), busy ? 0.5 : 0.32);
    QRectF const bar = QRectF(handle).adjusted(3, 3, -3, -3);
    DrawBox(painter, bar, color, {}, std::min(bar.width(), bar.height()) / 2, 0);
}

void DrawTab(QPainter& painter, QStyleOptionTab const& option) {
    bool const selected = option.state & QStyle::State_Selected, hover = option.state & QStyle::State_MouseOver;
    QRect const rect = option.rect;
    if (selected)
        painter.fillRect(rect, ThemeColor(kWindowColor));
    else if (hover && option.state & QStyle::State_Enabled)
        painter.fillRect(rect, Mix(ThemeColor(kWindowColor), ThemeColor(kTextColor), 0.07));
    if (!selected) return;
    bool const below = option.shape == QTabBar::RoundedSouth || option.shape == QTabBar::TriangularSouth;
    QRect const mark(rect.left(), below ? rect.top() : rect.bottom() - 1, rect.width(), 2);
    painter.fillRect(mark, ThemeColor(kFocusColor));
}

void DrawMenuItem(QPainter& painter, QStyleOptionMenuItem const& option) {
    QRect const rect = option.rect;
    if (option.menuItemType == QStyleOptionMenuItem::Separator) {
        painter.fillRect(rect.left() + 8, rect.center().y(), rect.width() - 16, 1, Line());
        return;
    }
    bool const enabled = option.state & QStyle::State_Enabled, selected = option.state & QStyle::State_Selected;
    if (selected && enabled) DrawBox(painter, rect.adjusted(3, 0, -3, 0), ThemeColor(kSelectionColor), {}, 3, 0);
    QColor const color = Text(enabled);
    QRect const left(rect.left() + 8, rect.top(), 16, rect.height());
    if (option.checked) {
        Smooth const smooth(painter);
        QPointF const center = QRectF(left).center();
        painter.setPen(QPen(color, 1.6, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
        if (option.checkType == QStyleOptionMenuItem::Exclusive) {
            painter.setBrush(color);
            painter.drawEllipse(center, 2, 2);
        } else {
            painter.drawPolyline(
                QPolygonF({center + QPointF(-3.5, 0.2), center + QPointF(-1, 2.8), center + QPointF(3.8, -3)}));
        }
    } else if (!option.icon.isNull()) {
        option.icon.paint(&painter, left, Qt::AlignCenter, enabled ? QIcon::Normal : QIcon::Disabled);
    }
    painter.setFont(option.font);
    painter.setPen(color);
    QStringList const parts = option.text.split(u'\t');
    QRect const text = rect.adjusted(30, 0, -26, 0);
    painter.drawText(text, Qt::AlignVCenter | Qt::TextSingleLine | Qt::TextShowMnemonic, parts[0]);
    if (parts.size() > 1) {
        painter.setPen(
            Mix(color, ThemeColor(selected && enabled ? kSelectionColor : kButtonColor), enabled ? 0.15 : 0));
        painter.drawText(text.adjusted(0, 0, 14, 0), Qt::AlignVCenter | Qt::AlignRight | Qt::TextSingleLine, parts[1]);
    }
    if (option.menuItemType == QStyleOptionMenuItem::SubMenu) {
        DrawArrow(painter, QRectF(rect.right() - 20, rect.top(), 14, rect.height()), Qt::RightArrow, color);
    }
}

QColor MenuColor() { return IsDark() ? Mix(ThemeColor(kWindowColor), Qt::white, 0.05) : ThemeColor(kContentColor); }

QPalette MakePalette() {
    QPalette palette;
    QColor const window = ThemeColor(kWindowColor), text = ThemeColor(kTextColor), content = ThemeColor(kContentColor);
    palette.setColor(QPalette::Window, window);
    palette.setColor(QPalette::WindowText, text);
    palette.setColor(QPalette::Base, content);
    palette.setColor(QPalette::AlternateBase, Mix(content, text, 0.04));
    palette.setColor(QPalette::Text, text);
    palette.setColor(QPalette::Button, ThemeColor(kButtonColor));
    palette.setColor(QPalette::ButtonText, text);
    palette.setColor(QPalette::BrightText, Qt::white);
    palette.setColor(QPalette::Highlight, ThemeColor(kSelectionColor));
    palette.setColor(QPalette::HighlightedText, text);
    palette.setColor(QPalette::Link, ThemeColor(kLinkColor));
    palette.setColor(QPalette::LinkVisited, ThemeColor(kLinkColor));
    palette.setColor(QPalette::ToolTipBase, MenuColor());
    palette.setColor(QPalette::ToolTipText, text);
    palette.setColor(QPalette::PlaceholderText, ThemeColor(kDisabledTextColor));
    palette.setColor(QPalette::Light, Mix(window, Qt::white, 0.15));
    palette.setColor(QPalette::Midlight, Mix(window, Qt::white, 0.07));
    palette.setColor(QPalette::Mid, Mix(window, Qt::black, 0.15));
    palette.setColor(QPalette::Dark, Mix(window, Qt::black, 0.3));
    palette.setColor(QPalette::Shadow, Mix(window, Qt::black, 0.6));
    for (auto role :
         {QPalette::WindowText, QPalette::Text, QPalette::ButtonText, QPalette::HighlightedText, QPalette::Link}) {
        palette.setColor(QPalette::Disabled, role, ThemeColor(kDisabledTextColor));
    }
    palette.setColor(QPalette::Disabled, QPalette::Base, window);
    palette.setColor(QPalette::Disabled, QPalette::Highlight, Mix(window, text, 0.12));
    return palette;
}

}  // namespace

QColor ThemeColor(unsigned long id) { return ToQt(ui::GetColor(id)); }

QColor Mix(QColor const& from, QColor const& to, qreal part) {
    auto const mix = [&](qreal a, qreal b) { return a + (b - a) * part; };
    return QColor::fromRgbF(float(mix(from.redF(), to.redF())), float(mix(from.greenF(), to.greenF())),
                            float(mix(from.blueF(), to.blueF())), float(mix(from.alphaF(), to.alphaF())));
}

void DrawArrow(QPainter& painter, QRectF const& in, Qt::ArrowType direction, QColor const& color) {
    Smooth const smooth(painter);
    painter.setPen(QPen(color, 1.5, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    painter.translate(std::round(in.center().x()), std::round(in.center().y()));
    painter.rotate(direction == Qt::DownArrow   ? 0
                   : direction == Qt::UpArrow   ? 180
                   : direction == Qt::LeftArrow ? 90
                                                : -90);
    painter.drawPolyline(QPolygonF({QPointF(-3.5, -1.5), QPointF(0, 2), QPointF(3.5, -1.5)}));
}

void DrawButtonFrame(QPainter& painter, QRectF const& rect, bool hover, bool down, bool focus, bool enabled) {
    QColor fill = ThemeColor(kButtonColor);
    if (!enabled) fill = Mix(fill, ThemeColor(kWindowColor), 0.6);
    if (hover && enabled) fill = Hover(fill);
    if (down) fill = Pressed(fill);
    if (focus) return DrawBox(painter, rect, fill, ThemeColor(kFocusColor), kRadius, 1.5);
    DrawBox(painter, rect, fill, enabled ? Line() : Mix(ThemeColor(kWindowColor), Line(), 0.6));
}

void DrawGroupFrame(QPainter& painter, QRectF const& rect) { DrawBox(painter, rect, Qt::transparent, Line()); }

// A pill whose ends stay round at every fraction.
static QPainterPath Pill(QRectF const& rect) {
    QPainterPath path;
    qreal const radius = std::min({rect.height() / 2, rect.width() / 2, 4.0});
    path.addRoundedRect(rect, radius, radius);
    return path;
}

void DrawProgress(QPainter& painter, QRectF const& rect, QColor const& track, qreal fraction, bool enabled) {
    Smooth const smooth(painter);
    QPainterPath const pill = Pill(rect);
    painter.fillPath(pill, track);
    painter.setClipPath(pill, Qt::IntersectClip);
    QRectF done = rect;
    done.setWidth(rect.width() * std::clamp(fraction, 0.0, 1.0));
    if (done.width() > 0) painter.fillRect(done, ThemeColor(enabled ? kFocusColor : kDisabledTextColor));
    painter.setClipping(false);
    // A white track on a white ground needs an edge.
    painter.setPen(QPen(Line(), 1));
    painter.setBrush(Qt::NoBrush);
    painter.drawPath(Pill(rect.adjusted(0.5, 0.5, -0.5, -0.5)));
}

void DrawBusyProgress(QPainter& painter, QRectF const& rect, QColor const& track) {
    DrawProgress(painter, rect, track, 0, true);
    qreal const phase = qreal(qelcore::utility::UpTime() / 1'000'000 % 1600) / 1600;
    qreal const width = rect.width() * 0.3;
    QRectF const moving(rect.left() - width + (rect.width() + width) * phase, rect.top(), width, rect.height());
    Smooth const smooth(painter);
    painter.setClipPath(Pill(rect.adjusted(1, 1, -1, -1)), Qt::IntersectClip);
    painter.fillRect(moving, ThemeColor(kFocusColor));
}

void Style::polish(QPalette& palette) { palette = MakePalette(); }

void Style::polish(QWidget* widget) {
    QProxyStyle::polish(widget);
    if (qobject_cast<QAbstractButton*>(widget) || qobject_cast<QComboBox*>(widget) ||
        qobject_cast<QAbstractSpinBox*>(widget) || qobject_cast<QScrollBar*>(widget) ||
        qobject_cast<QSlider*>(widget)) {
        widget->setAttribute(Qt::WA_Hover);
    }
    if (qobject_cast<QLineEdit*>(widget) && widget->parentWidget() &&
        widget->parentWidget()->property("looksLikeLink").toBool()) {
        QPalette palette = MakePalette();
        palette.setColor(QPalette::Active, QPalette::Text, ThemeColor(kLinkColor));
        palette.setColor(QPalette::Inactive, QPalette::Text, ThemeColor(kLinkColor));
        widget->setPalette(palette);
    }
}

void Style::drawPrimitive(PrimitiveElement element, QStyleOption const* option, QPainter* painter,
                          QWidget const* widget) const {
    bool const enabled = option->state & State_Enabled, hover = enabled && option->state & State_MouseOver;
    bool const down = option->state & (State_Sunken | State_On), focus = option->state & State_HasFocus;
    QRect const rect = option->rect;
    switch (element) {
        case PE_PanelButtonCommand: {
            auto const* button = qstyleoption_cast<QStyleOptionButton const*>(option);
            if (button && button->features & QStyleOptionButton::Flat && !hover && !down) return;
            if (!button || !(button->features & QStyleOptionButton::DefaultButton) || !enabled) {
                return DrawButtonFrame(*painter, rect, hover, down, focus, enabled);
            }
            QColor const fill = down    ? Mix(Accent(), Qt::black, 0.25)
                                : hover ? Mix(Accent(), Qt::black, 0.1)
                                        : Accent();
            return DrawBox(*painter, rect, fill, focus ? ThemeColor(kTextColor) : fill, kRadius, focus ? 1.5 : 1);
        }
        case PE_PanelButtonTool:
            if (!(option->state & State_AutoRaise)) return DrawButtonFrame(*painter, rect, hover, down, focus, enabled);
            if (!enabled || !(hover || down || focus)) return;
            return DrawBox(*painter, rect,
                           hover || down ? Mix(ThemeColor(kWindowColor), ThemeColor(kTextColor), down ? 0.22 : 0.12)
                                         : Qt::transparent,
                           ThemeColor(kFocusColor), kRadius, focus ? 1.5 : 0);
        case PE_FrameDefaultButton:
        case PE_FrameButtonBevel:
        case PE_FrameButtonTool: return;
        case PE_IndicatorCheckBox:
        case PE_IndicatorItemViewItemCheck: return DrawCheck(*painter, *option, false);
        case PE_IndicatorRadioButton: return DrawCheck(*painter, *option, true);
        case PE_PanelLineEdit:
            // Inside of spin and combo boxes the box has the frame.
            if (auto const* frame = qstyleoption_cast<QStyleOptionFrame const*>(option);
                frame && frame->lineWidth > 0) {
                DrawFieldFrame(*painter, rect, focus, enabled);
            }
            return;
        case PE_FrameLineEdit: return DrawFieldFrame(*painter, rect, focus, enabled);
        case PE_Frame: return DrawBox(*painter, rect, Qt::transparent, focus ? ThemeColor(kFocusColor) : Line(), 0);
        case PE_FrameGroupBox: return DrawBox(*painter, rect, Qt::transparent, Line());
        case PE_FrameFocusRect:
            // A selected entry is seen without it.
            if (option->state & State_Item && option->state & State_Selected) return;
            return DrawBox(*painter, rect, Qt::transparent, ThemeColor(kFocusColor), 2);
        case PE_PanelMenu: return painter->fillRect(rect, MenuColor());
        case PE_FrameMenu: return DrawBox(*painter, rect, Qt::transparent, Line(), 0);
        case PE_PanelTipLabel: return DrawBox(*painter, rect, MenuColor(), Line(), 0);
        case PE_FrameTabWidget:
        case PE_FrameTabBarBase:
        case PE_PanelMenuBar: return;
        case PE_FrameDockWidget: return;
        case PE_PanelScrollAreaCorner:
            // Scroll views have no background of their own.
            if (!qobject_cast<QScrollArea const*>(widget)) painter->fillRect(rect, ThemeColor(kContentColor));
            return;
        case PE_IndicatorArrowDown:
        case PE_IndicatorHeaderArrow:
            if (auto const* header = qstyleoption_cast<QStyleOptionHeader const*>(option)) {
                // Qt's "sort up" is the arrow for Z to A.
                bool const up = header->sortIndicator == QStyleOptionHeader::SortDown;
                return DrawArrow(*painter, rect, up ? Qt::UpArrow : Qt::DownArrow, Text(enabled));
            }
            return DrawArrow(*painter, rect, Qt::DownArrow, Text(enabled));
        case PE_IndicatorArrowUp: return DrawArrow(*painter, rect, Qt::UpArrow, Text(enabled));
        case PE_IndicatorArrowRight: return DrawArrow(*painter, rect, Qt::RightArrow, Text(enabled));
        case PE_IndicatorArrowLeft: return DrawArrow(*painter, rect, Qt::LeftArrow, Text(enabled));
        case PE_IndicatorBranch:
            if (option->state & State_Children) {
                DrawArrow(*painter, rect, option->state & State_Open ? Qt::DownArrow : Qt::RightArrow, Text(enabled));
            }
            return;
        case PE_PanelItemViewRow: return;
        case PE_PanelItemViewItem:
            if (auto const* item = qstyleoption_cast<QStyleOptionViewItem const*>(option)) {
                if (item->backgroundBrush.style() != Qt::NoBrush) painter->fillRect(rect, item->backgroundBrush);
            }
            if (option->state & State_Selected) return painter->fillRect(rect, option->palette.highlight());
            if (hover) painter->fillRect(rect, Mix(ThemeColor(kContentColor), ThemeColor(kTextColor), 0.06));
            return;
        case PE_IndicatorDockWidgetResizeHandle:
            return painter->fillRect(rect, Mix(ThemeColor(kWindowColor), Qt::black, IsDark() ? 0.4 : 0.12));
        case PE_IndicatorToolBarSeparator:
            if (option->state & State_Horizontal)
                return painter->fillRect(QRect(rect.center().x(), rect.top() + 4, 1, rect.height() - 8), Line());
            return painter->fillRect(QRect(rect.left() + 4, rect.center().y(), rect.width() - 8, 1), Line());
        default: QProxyStyle::drawPrimitive(element, option, painter, widget);
    }
}

void Style::drawControl(ControlElement element, QStyleOption const* option, QPainter* painter,
                        QWidget const* widget) const {
    bool const enabled = option->state & State_Enabled;
    QRect const rect = option->rect;
    switch (element) {
        case CE_PushButtonLabel: {
            auto const* button = qstyleoption_cast<QStyleOptionButton const*>(option);
            if (!button || !(button->features & QStyleOptionButton::DefaultButton) || !enabled) break;
            QStyleOptionButton white = *button;
            white.palette.setColor(QPalette::ButtonText, Qt::white);
            return QProxyStyle::drawControl(element, &white, painter, widget);
        }
        case CE_CheckBoxLabel:
            // In a narrow panel Qt would cut the text within a letter.
            if (auto const* box = qstyleoption_cast<QStyleOptionButton const*>(option)) {
                QStyleOptionButton label = *box;
                constexpr int kRounding = 2;
                label.text = box->fontMetrics.elidedText(box->text, Qt::ElideRight, rect.width() + kRounding,
                                                         Qt::TextShowMnemonic);
                return QProxyStyle::drawControl(element, &label, painter, widget);
            }
            break;
        case CE_HeaderSection:
        case CE_HeaderEmptyArea:
            painter->fillRect(rect, ThemeColor(kWindowColor));
            painter->fillRect(QRect(rect.left(), rect.bottom(), rect.width(), 1), Line());
            if (element == CE_HeaderSection) {
                if (option->state & State_MouseOver && enabled)
                    painter->fillRect(rect.adjusted(0, 0, 0, -1), Hover(ThemeColor(kWindowColor)));
                painter->fillRect(QRect(rect.right(), rect.top() + 5, 1, rect.height() - 10), Line());
            }
            return;
        case CE_HeaderLabel:
            if (auto const* header = qstyleoption_cast<QStyleOptionHeader const*>(option)) {
                QStyleOptionHeader label = *header;
                label.rect.adjust(3, 0, 0, 0);  // as far in as the texts in the cells below it
                return QProxyStyle::drawControl(element, &label, painter, widget);
            }
            break;
        case CE_MenuItem:
            if (auto const* item = qstyleoption_cast<QStyleOptionMenuItem const*>(option))
                return DrawMenuItem(*painter, *item);
            break;
        case CE_MenuEmptyArea: return;
        case CE_MenuBarEmptyArea: return painter->fillRect(rect, ThemeColor(kWindowColor));
        case CE_MenuBarItem: {
            painter->fillRect(rect, ThemeColor(kWindowColor));
            bool const open = option->state & State_Selected && enabled;
            if (open) DrawBox(*painter, rect.adjusted(1, 2, -1, -2), ThemeColor(kSelectionColor), {}, 3, 0);
            auto const* item = qstyleoption_cast<QStyleOptionMenuItem const*>(option);
            if (item)
                drawItemText(painter, rect, Qt::AlignCenter | Qt::TextShowMnemonic | Qt::TextSingleLine, item->palette,
                             enabled, item->text, QPalette::WindowText);
            return;
        }
        case CE_TabBarTabShape:
            if (auto const* tab = qstyleoption_cast<QStyleOptionTab const*>(option)) return DrawTab(*painter, *tab);
            break;
        case CE_ProgressBar:
            if (auto const* bar = qstyleoption_cast<QStyleOptionProgressBar const*>(option)) {
                QColor const track = ThemeColor(kProgressTrackColor);
                if (bar->maximum <= bar->minimum) return DrawBusyProgress(*painter, rect, track);
                return DrawProgress(*painter, rect, track,
                                    qreal(bar->progress - bar->minimum) / (bar->maximum - bar->minimum), enabled);
            }
            break;
        case CE_DockWidgetTitle:
            if (auto const* title = qstyleoption_cast<QStyleOptionDockWidget const*>(option)) {
                painter->fillRect(rect, Mix(ThemeColor(kWindowColor), Qt::black, IsDark() ? 0.25 : 0.06));
                QRect const text = subElementRect(SE_DockWidgetTitleBarText, option, widget).adjusted(6, 0, 0, 0);
                QString const cut = option->fontMetrics.elidedText(title->title, Qt::ElideRight, text.width());
                drawItemText(painter, text, Qt::AlignLeft | Qt::AlignVCenter, title->palette, enabled, cut,
                             QPalette::WindowText);
                return;
            }
            break;
        case CE_Splitter:
            return painter->fillRect(rect, Mix(ThemeColor(kWindowColor), Qt::black, IsDark() ? 0.4 : 0.12));
        case CE_RubberBand: {
            QColor fill = ThemeColor(kFocusColor);
            fill.setAlphaF(0.2f);
            return DrawBox(*painter, rect, fill, ThemeColor(kFocusColor), 0);
        }
        default: break;
    }
    QProxyStyle::drawControl(element, option, painter, widget);
}

void Style::drawComplexControl(ComplexControl control, QStyleOptionComplex const* option, QPainter* painter,
                               QWidget const* widget) const {
    bool const enabled = option->state & State_Enabled, hover = enabled && option->state & State_MouseOver;
    bool const focus = option->state & State_HasFocus, down = option->state & (State_Sunken | State_On);
    switch (control) {
        case CC_ComboBox: {
            auto const* box = qstyleoption_cast<QStyleOptionComboBox const*>(option);
            if (!box) break;
            bool const arrowOnly = box->rect.width() <= kArrowWidth + 1;
            if (box->editable)
                DrawFieldFrame(*painter, box->rect, focus, enabled);
            else if (!arrowOnly)
                DrawButtonFrame(*painter, box->rect, hover, down, focus, enabled);
            else if (enabled && (hover || down || focus)) {
                DrawBox(*painter, box->rect, Mix(ThemeColor(kWindowColor), ThemeColor(kTextColor), 0.15),
                        ThemeColor(kFocusColor), 3, focus ? 1.5 : 0);
            }
            QRectF const arrow = arrowOnly ? box->rect : subControlRect(control, option, SC_ComboBoxArrow, widget);
            return DrawArrow(*painter, arrow, Qt::DownArrow, Text(enabled));
        }
        case CC_SpinBox: {
            auto const* box = qstyleoption_cast<QStyleOptionSpinBox const*>(option);
            if (!box) break;
            if (box->frame) DrawFieldFrame(*painter, box->rect, focus, enabled);
            if (box->buttonSymbols == QAbstractSpinBox::NoButtons) return;
            for (auto const part : {SC_SpinBoxUp, SC_SpinBoxDown}) {
                QRectF const rect = subControlRect(control, option, part, widget);
                bool const over = hover && box->activeSubControls == part;
                bool const can =
                    enabled && box->stepEnabled & (part == SC_SpinBoxUp ? QAbstractSpinBox::StepUpEnabled
                                                                        : QAbstractSpinBox::StepDownEnabled);
                if (over && can)
                    DrawBox(*painter, rect.adjusted(1, 1, -2, -1),
                            Mix(ThemeColor(kContentColor), ThemeColor(kTextColor), down ? 0.25 : 0.14), {}, 2, 0);
                painter->save();
                painter->translate(rect.center());
                painter->scale(0.8, 0.8);
                DrawArrow(*painter, QRectF(-5, -5, 10, 10), part == SC_SpinBoxUp ? Qt::UpArrow : Qt::DownArrow,
                          Text(can));
                painter->restore();
            }
            return;
        }
        case CC_Slider:
            if (auto const* slider = qstyleoption_cast<QStyleOptionSlider const*>(option)) {
                return DrawSlider(*painter, *slider, subControlRect(control, option, SC_SliderGroove, widget),
                                  subControlRect(control, option, SC_SliderHandle, widget));
            }
            break;
        case CC_ScrollBar:
            if (auto const* bar = qstyleoption_cast<QStyleOptionSlider const*>(option)) {
                return DrawScrollBar(*painter, *bar, subControlRect(control, option, SC_ScrollBarSlider, widget),
                                     ScrollsFocusedView(widget));
            }
            break;
        default: break;
    }
    QProxyStyle::drawComplexControl(control, option, painter, widget);
}

QIcon Style::standardIcon(StandardPixmap icon, QStyleOption const* option, QWidget const* widget) const {
    QIcon const own = StandardIcon(icon);
    return own.isNull() ? QProxyStyle::standardIcon(icon, option, widget) : own;
}

void ApplyTheme() {
    if (!qobject_cast<QApplication*>(QCoreApplication::instance())) return;
    // A new style gives widgets the desktop's font again.
    QApplication::setStyle(new Style);
    QFont font = QFontDatabase::systemFont(QFontDatabase::GeneralFont);
    font.setPixelSize(int(GetFontSize(0)));
    QApplication::setFont(font);
    QToolTip::setFont(font);
    QApplication::setPalette(MakePalette());
    QToolTip::setPalette(MakePalette());
    for (QWidget* const window : QApplication::topLevelWidgets()) window->update();
}

}  // namespace qelui::native
