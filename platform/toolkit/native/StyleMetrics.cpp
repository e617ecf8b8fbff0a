/*
 * Answers the questions Qt asks a style while it lays out, paints and hit-tests controls: how
 * large a control wants to be, which rectangle each part gets, and which fixed measures and habits
 * apply. What is not handled here goes on to QProxyStyle and so to Fusion. The functions keep no
 * state, but their numbers depend on each other: the widths that sizeFromContents adds must cover
 * what subControlRect cuts off for arrows and margins, and pixelMetric repeats some of the same
 * measures.
 */
#include <QAbstractItemView>
#include <QComboBox>
#include <QMainWindow>
#include <QStyleOption>
#include <algorithm>

#include "platform/toolkit/native/Style.h"

// How large the parts of controls are, where they lie, and how they behave.
namespace qelui::native {

static constexpr int kControlHeight = 24;

QRect Style::subElementRect(SubElement element, QStyleOption const* option, QWidget const* widget) const {
    if (element == SE_LineEditContents) {
        // Only a field with its own frame is inset. The frameless fields inside editable combo
        // boxes and spin boxes already get their 4 pixels from subControlRect, and would be inset
        // twice.
        auto const* frame = qstyleoption_cast<QStyleOptionFrame const*>(option);
        return option->rect.adjusted(frame && frame->lineWidth > 0 ? 4 : 0, 0, frame && frame->lineWidth > 0 ? -4 : 0,
                                     0);
    }
    if (element == SE_CheckBoxFocusRect || element == SE_RadioButtonFocusRect) {
        return QProxyStyle::subElementRect(element, option, widget).adjusted(-2, 0, 2, 0);
    }
    if (element == SE_HeaderLabel) return option->rect.adjusted(6, 0, -4, -1);
    if (element == SE_ProgressBarGroove || element == SE_ProgressBarContents) return option->rect;
    return QProxyStyle::subElementRect(element, option, widget);
}

QRect Style::subControlRect(ComplexControl control, QStyleOptionComplex const* option, SubControl part,
                            QWidget const* widget) const {
    QRect const rect = option->rect;
    if (control == CC_ComboBox && part == SC_ComboBoxArrow) {
        // QRect::right() is the last column inside, so in a box over columns 0 to 99 the arrow
        // takes 81 to 98 and leaves 99 free. visualRect mirrors this for right-to-left layouts.
        return visualRect(option->direction, rect,
                          QRect(rect.right() - kArrowWidth, rect.top(), kArrowWidth, rect.height()));
    }
    if (control == CC_ComboBox && part == SC_ComboBoxListBoxPopup) {
        // As wide as its entries, also under a box that is only an arrow. A few very long ones must not fill the
        // screen.
        constexpr int kWidest = 480;
        auto const* const box = qobject_cast<QComboBox const*>(widget);
        // The limit holds for the entries alone; scroll bar and margin come on top, and a wider
        // box still wins. Entries of 150 with a scroll bar need 150 + 13 + 8 = 171, so a box of
        // 100 gets a popup of 171.
        int const entries = box ? std::min(box->view()->sizeHintForColumn(0), kWidest) : 0;
        int const bar = box && box->count() > box->maxVisibleItems() ? pixelMetric(PM_ScrollBarExtent, option, box) : 0;
        return QRect(rect.topLeft(), QSize(std::max(rect.width(), entries + bar + 8), rect.height()));
    }
    if (control == CC_ComboBox && part == SC_ComboBoxEditField) {
        // The texts of both kinds begin where those of text fields do.
        auto const* box = qstyleoption_cast<QStyleOptionComboBox const*>(option);
        int const left = box && box->editable ? 4 : 5;
        // In a box over columns 0 to 99 the text ends at 79, just short of the arrow at 81.
        return visualRect(option->direction, rect, rect.adjusted(left, 1, -kArrowWidth - 2, -1));
    }
    if (control == CC_SpinBox) {
        auto const* box = qstyleoption_cast<QStyleOptionSpinBox const*>(option);
        int const buttons = box && box->buttonSymbols == QAbstractSpinBox::NoButtons ? 0 : 16, half = rect.height() / 2;
        // The 1 makes up for right() being inclusive: over columns 0 to 99 the buttons take 84 to
        // 99. With an odd height the bottom row belongs to neither button.
        QRect const up(rect.right() - buttons + 1, rect.top(), buttons, half);
        // Without buttons both rectangles are empty, and the edit field below gets their 16
        // pixels. Parts not named here, such as the frame, fall through to Fusion at the end.
        if (part == SC_SpinBoxUp) return buttons ? visualRect(option->direction, rect, up) : QRect();
        if (part == SC_SpinBoxDown)
            return buttons ? visualRect(option->direction, rect, up.translated(0, half)) : QRect();
        int const frame = box && box->frame ? 4 : 0;
        if (part == SC_SpinBoxEditField)
            return visualRect(option->direction, rect, rect.adjusted(frame, 1, -buttons - 2, -1));
    }
    auto const* bar = qstyleoption_cast<QStyleOptionSlider const*>(option);
    if (control == CC_ScrollBar && bar) {
        bool const wide = bar->orientation == Qt::Horizontal;
        int const length = wide ? rect.width() : rect.height();
        // The whole content: the range plus one page. It is 64 bits wide because the difference of
        // two ints can overflow.
        qint64 const all = qint64(bar->maximum) - bar->minimum + bar->pageStep;
        // The handle is to the bar as a page is to the content: length 200, range 0 to 300 and
        // page 100 give 200 * 100 / 400 = 50. A very long content stops at 28. The inner min keeps
        // the lower bound of clamp from passing the upper on bars shorter than that, and with no
        // content at all the handle fills the bar instead of dividing by zero.
        int const handle =
            all > 0 ? std::clamp(int(length * qint64(bar->pageStep) / all), std::min(28, length), length) : length;
        // The handle travels only over what it leaves free. In the example above position 150
        // lands at 75 of 150, so the handle covers 75 to 125 and the page areas take the rest.
        int const start =
            sliderPositionFromValue(bar->minimum, bar->maximum, bar->sliderPosition, length - handle, bar->upsideDown);
        auto const piece = [&](int from, int to) {
            return wide ? QRect(rect.left() + from, rect.top(), to - from, rect.height())
                        : QRect(rect.left(), rect.top() + from, rect.width(), to - from);
        };
        if (part == SC_ScrollBarSlider) return piece(start, start + handle);
        if (part == SC_ScrollBarGroove) return rect;
        if (part == SC_ScrollBarSubPage) return piece(0, start);
        if (part == SC_ScrollBarAddPage) return piece(start + handle, length);
        // The arrow buttons get no room, which is why the groove can be the full length.
        return QRect();
    }
    return QProxyStyle::subControlRect(control, option, part, widget);
}

QSize Style::sizeFromContents(ContentsType type, QStyleOption const* option, QSize const& contents,
                              QWidget const* widget) const {
    QSize size = QProxyStyle::sizeFromContents(type, option, contents, widget);
    switch (type) {
        // A text of 40 gets the minimum of 72, one of 60 gets 84.
        case CT_PushButton: return QSize(std::max(contents.width() + 24, 72), kControlHeight);
        case CT_LineEdit:
        case CT_SpinBox: return QSize(size.width(), kControlHeight);
        // Contents of 80 give 110, of which the edit field keeps 85, or 86 when editable, after
        // its margins and the arrow.
        case CT_ComboBox: return QSize(contents.width() + kArrowWidth + 12, kControlHeight);
        case CT_MenuItem:
            if (auto const* item = qstyleoption_cast<QStyleOptionMenuItem const*>(option)) {
                if (item->menuItemType == QStyleOptionMenuItem::Separator) return QSize(size.width(), 9);
                int const shortcut = item->text.contains(u'\t') ? item->reservedShortcutWidth + 24 : 0;
                QString const text = item->text.section(u'\t', 0, 0);
                // Only the text before the tab is measured, and the mnemonic flag keeps its & from
                // counting. A text of 60 with a shortcut column of 40 gives 60 + 64 + 56 = 180.
                int const width =
                    QFontMetrics(item->font).size(Qt::TextShowMnemonic | Qt::TextSingleLine, text).width();
                return QSize(width + shortcut + 56, kControlHeight);
            }
            return size;
        case CT_TabBarTab:
            // The title bars of docks name what lies behind them.
            return widget && qobject_cast<QMainWindow*>(widget->parentWidget()) ? QSize(size.width(), 0) : size;
        // These heights are minimums, so a larger font can still make the rows grow.
        case CT_MenuBarItem: return QSize(contents.width() + 16, std::max(size.height(), 24));
        case CT_HeaderSection: return QSize(size.width(), std::max(size.height(), 22));
        case CT_ItemViewItem: return QSize(size.width(), std::max(size.height(), 20));
        case CT_ProgressBar: return QSize(size.width(), 8);
        default: return size;
    }
}

int Style::pixelMetric(PixelMetric metric, QStyleOption const* option, QWidget const* widget) const {
    switch (metric) {
        case PM_ScrollBarExtent: return 13;
        // Must stay equal to the shortest handle in subControlRect.
        case PM_ScrollBarSliderMin: return 28;
        case PM_IndicatorWidth:
        case PM_IndicatorHeight:
        case PM_ExclusiveIndicatorWidth:
        case PM_ExclusiveIndicatorHeight: return 16;
        case PM_CheckBoxLabelSpacing:
        case PM_RadioButtonLabelSpacing: return 6;
        case PM_SliderThickness:
        case PM_SliderControlThickness: return 20;
        case PM_SliderLength: return 14;
        case PM_SplitterWidth:
        case PM_DockWidgetSeparatorExtent: return 4;
        case PM_ButtonShiftHorizontal:
        // The label of a pressed button stays where it is.
        case PM_ButtonShiftVertical: return 0;
        case PM_TabBarTabHSpace: return 24;
        case PM_TabBarTabVSpace: return 10;
        case PM_TabBarTabShiftVertical:
        case PM_TabBarTabShiftHorizontal:
        case PM_TabBarTabOverlap:
        case PM_TabBarBaseOverlap: return 0;
        case PM_FocusFrameHMargin: return 4;
        case PM_MenuVMargin: return 4;
        case PM_MenuHMargin: return 0;
        case PM_MenuPanelWidth: return 1;
        case PM_ToolTipLabelFrameWidth: return 4;
        case PM_LayoutHorizontalSpacing:
        case PM_LayoutVerticalSpacing: return 8;
        case PM_LayoutLeftMargin:
        case PM_LayoutTopMargin:
        case PM_LayoutRightMargin:
        case PM_LayoutBottomMargin: return 12;
        default: return QProxyStyle::pixelMetric(metric, option, widget);
    }
}

int Style::styleHint(StyleHint hint, QStyleOption const* option, QWidget const* widget, QStyleHintReturn* data) const {
    switch (hint) {
        // With 0 the list drops down as a list instead of a menu over the box. Qt heeds
        // maxVisibleItems only then, and the scroll bar test for the popup width relies on it.
        case SH_ComboBox_Popup:
        case SH_EtchDisabledText:
        case SH_DitherDisabledText:
        case SH_ScrollBar_Transient:
        case SH_TabBar_PreferNoArrows:
        case SH_DialogButtonBox_ButtonsHaveIcons:
        case SH_ItemView_ShowDecorationSelected: return 0;
        case SH_ToolTipLabel_Opacity: return 255;
        // A left click on a slider's groove jumps to that point instead of moving by a page.
        case SH_Slider_AbsoluteSetButtons: return Qt::LeftButton;
        case SH_DialogButtonLayout: return 3;  // the button for Enter last
        case SH_ItemView_ActivateItemOnSingleClick: return 0;
        default: return QProxyStyle::styleHint(hint, option, widget, data);
    }
}

}  // namespace qelui::native
