/*
 * Backs a drop-down list, a list box, a slider and a number field with Qt widgets. Each control
 * keeps its own copy of items, value and limits: setters change that copy and report it with
 * StateChanged, WriteState brings it to the widget, and ReadState fills it from a widget. What the
 * user does arrives as a Qt signal, which updates the copy first and then notifies. The slider and
 * the number field also send interactive changes ahead of the final message.
 */
#include "platform/toolkit/qelui/controls/Choices.h"

#include <QComboBox>
#include <QCompleter>
#include <QLineEdit>
#include <QListWidget>
#include <QSlider>
#include <algorithm>
#include <cmath>

#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/native/NodeWidget.h"
#include "platform/toolkit/native/Widgets.h"

namespace qelui::controls {

using native::NodeWidget;
using Change = UI_InteractiveControlChangedMessage;

// ---- UI_Popup

void UI_Popup::SetPopupType(int type) {
    mType = type;
    StateChanged();
}

void UI_Popup::AddItem(UTF16String const& item) {
    mItems.push_back(item);
    StateChanged();
}

void UI_Popup::DeleteItem(int index) {
    if (index < 0 || index >= int(mItems.size())) return;
    mItems.erase(mItems.begin() + index);
    // Keeps the value on the same item. With value 2, deleting item 0 makes it 1, deleting item 3
    // leaves it, and deleting item 2 makes it -1, which the next line does not touch because index
    // is at least 0.
    if (mValue == index) mValue = -1;
    if (mValue > index) --mValue;
    StateChanged();
}

void UI_Popup::DeleteAllItems() {
    mItems.clear();
    mValue = -1;
    StateChanged();
}

UTF16String UI_Popup::GetItemString(int index) const {
    return index >= 0 && index < int(mItems.size()) ? mItems[size_t(index)] : UTF16String();
}

int UI_Popup::FindStringExact(UTF16String const& text) const {
    // Of equal texts the first one is found, so a typed or set text never leads to a later twin.
    auto const found = std::find(mItems.begin(), mItems.end(), text);
    return found == mItems.end() ? -1 : int(found - mItems.begin());
}

void UI_Popup::SetValue(int index) {
    int const value = index >= 0 && index < int(mItems.size()) ? index : -1;
    // The test of mTyped matters when the value is -1 already: a typed text must still be cleared.
    if (value == mValue && mTyped.empty()) return;
    mValue = value;
    mTyped.clear();
    StateChanged();
}

// mTyped counts only while no item is chosen. SetValue, Picked and Typed empty it as soon as one
// is.
UTF16String UI_Popup::GetValueString() const { return mValue < 0 ? mTyped : GetItemString(mValue); }

void UI_Popup::SetValueString(UTF16String const& text) {
    // Also drops an earlier typed text. With the items "Red" and "Blue", "Blue" gives value 1.
    // "Green" gives -1 and is kept as typed text if the type is not 0, otherwise it is lost.
    SetValue(FindStringExact(text));
    if (mType == 0 || mValue >= 0) return;
    mTyped = text;
    StateChanged();
}

namespace {
class ComboBox : public QComboBox {
    // Qt does not hear that the pointer leaves while the list is open.
    void initStyleOption(QStyleOptionComboBox* option) const override {
        QComboBox::initStyleOption(option);
        if (!rect().contains(mapFromGlobal(QCursor::pos()))) option->state &= ~QStyle::State_MouseOver;
        // It would cut a long text in the middle of a letter.
        constexpr int kMargins = 2;
        int const room =
            style()->subControlRect(QStyle::CC_ComboBox, option, QStyle::SC_ComboBoxEditField, this).width();
        // With a field 80 wide the text is shortened to fit 78. A box so small that only the arrow
        // shows has no room, and its text is left alone.
        if (room > kMargins)
            option->currentText = fontMetrics().elidedText(option->currentText, Qt::ElideRight, room - kMargins);
    }
};
}  // namespace

void UI_Popup::MakeWidget(NodeWidget& link) {
    auto* const box = link.Take(new ComboBox);
    // Otherwise Enter would add the typed text to Qt's list, which would then no longer match
    // mItems.
    box->setInsertPolicy(QComboBox::NoInsert);
    // Qt sends activated for the user's picks only, so setCurrentIndex in WriteState does not end
    // up in Picked.
    link.Hear(box, &QComboBox::activated, [this](int index) { Picked(index); });
    link.Hear(box, &QComboBox::editTextChanged, [this, box](QString const& text) {
        // Qt says so for a pick too, which has a signal of its own.
        if (box->lineEdit() && box->lineEdit()->isModified()) Typed(native::FromQt(text));
    });
}

void UI_Popup::WriteState(NodeWidget& link) const {
    auto* const box = link.As<QComboBox>();
    if (box->isEditable() != (mType == 1)) {
        // Becoming editable gives the box a new line edit with a completer, so the completer has
        // to be removed after the switch.
        box->setEditable(mType == 1);
        box->setCompleter(nullptr);  // what is typed counts, not what it might become
    }
    // Popups with hundreds of entries change their value often and their entries seldom. Dividers of a layout file come
    // as entries without a text.
    bool same = box->count() == int(mItems.size());
    for (int i = 0; same && i < box->count(); ++i) {
        // Qt marks its separators with this role. An empty entry without the mark counts as
        // different, so the list is rebuilt and the entry becomes a real separator.
        bool const isDivider = box->itemData(i, Qt::AccessibleDescriptionRole) == QStringLiteral("separator");
        same = native::FromQt(box->itemText(i)) == mItems[size_t(i)] && isDivider == mItems[size_t(i)].empty();
    }
    if (!same) {
        box->clear();
        for (UTF16String const& item : mItems) {
            // A separator takes up an index in the box as well, so positions in the box and in
            // mItems stay equal.
            if (item.empty())
                box->insertSeparator(box->count());
            else
                box->addItem(native::ToQt(item));
        }
    }
    box->setCurrentIndex(mValue);
    // Comes after setCurrentIndex, which replaces the text of the line edit and would wipe out a
    // typed one.
    if (mType == 1) box->setEditText(native::ToQt(GetValueString()));
}

void UI_Popup::ReadState(NodeWidget& link) {
    auto const* const box = link.As<QComboBox>();
    mItems.clear();
    for (int i = 0; i < box->count(); ++i) mItems.push_back(native::FromQt(box->itemText(i)));
    mValue = box->currentIndex();
    mType = box->isEditable();
}

ui::UI_Node* UI_Popup::FocusLeaf() { return mType == 1 ? FocusLeafInText() : this; }

void UI_Popup::Picked(int index) {
    mValue = index;
    mTyped.clear();
    UI_ControlChangedMessage message(this);
    NotifyChanged(message);
}

void UI_Popup::Typed(UTF16String const& text) {
    // Typing "Blue" letter by letter gives -1 with "Blu" kept in mTyped, then the index of "Blue"
    // with mTyped empty. Each edit sends a message. StateChanged is not called, since the box
    // shows the text already.
    mValue = FindStringExact(text);
    mTyped = mValue < 0 ? text : UTF16String();
    UI_ControlChangedMessage message(this);
    NotifyChanged(message);
}

// ---- UI_ListBox

void UI_ListBox::AppendItem(UTF16String const& item) {
    mItems.push_back(item);
    StateChanged();
}

void UI_ListBox::SelectItem(int index) {
    std::set<int> selected;
    // An index out of range leaves the set empty, which deselects all.
    if (index >= 0 && index < int(mItems.size())) selected.insert(index);
    Select(std::move(selected));
}

void UI_ListBox::SetItemSelectedCallback(std::function<void()> callback) { mItemSelected = std::move(callback); }

// Both SelectItem and the widget's signal end here. The new set is stored before the callback
// runs, so GetSelectedItems is up to date in it.
void UI_ListBox::Select(std::set<int> selected) {
    if (selected == mSelected) return;
    mSelected = std::move(selected);
    StateChanged();
    if (!mItemSelected) return;
    // A copy, as the callback may set another one while it runs.
    auto const callback = mItemSelected;
    native::Dispatch("list selection", *this, callback);
}

namespace {
std::set<int> ReadSelection(QListWidget const& list) {
    std::set<int> selected;
    for (QModelIndex const& index : list.selectionModel()->selectedIndexes()) selected.insert(index.row());
    return selected;
}
}  // namespace

void UI_ListBox::MakeWidget(NodeWidget& link) {
    auto* const list = link.Take(new QListWidget);
    link.Hear(list, &QListWidget::itemSelectionChanged, [this, list] { Select(ReadSelection(*list)); });
}

void UI_ListBox::WriteState(NodeWidget& link) const {
    auto* const list = link.As<QListWidget>();
    // Only adds what is missing at the end: with 3 rows in the widget and 5 items, items 3 and 4
    // are added. This suffices because items are only ever appended; a changed or removed item
    // would need more.
    for (size_t i = size_t(list->count()); i < mItems.size(); ++i) list->addItem(native::ToQt(mItems[i]));
    // Each new item comes here, and lists may have very many: only what differs is touched.
    std::set<int> const selected = ReadSelection(*list);
    if (selected == mSelected) return;
    for (int const row : selected)
        if (!mSelected.contains(row)) list->item(row)->setSelected(false);
    // The rows exist by now: SelectItem accepts only indexes of mItems, and the loop above has
    // added all of those.
    for (int const row : mSelected) list->item(row)->setSelected(true);
    // A single selected row also becomes the current one and is scrolled into view. With several,
    // the view stays where it is.
    if (mSelected.size() == 1) {
        list->setCurrentRow(*mSelected.begin());
        list->scrollToItem(list->item(*mSelected.begin()));
    }
}

void UI_ListBox::ReadState(NodeWidget& link) {
    auto const* const list = link.As<QListWidget>();
    mItems.clear();
    for (int i = 0; i < list->count(); ++i) mItems.push_back(native::FromQt(list->item(i)->text()));
}

// ---- UI_Slider

// Qt's sliders know whole numbers only. A range of whole numbers is taken as it is, any other one in a thousand steps.
int UI_Slider::Steps() const {
    double const range = mMost - mLeast;
    // 0 to 99 gives 99 steps. 0 to 1 gives 1000, since a range below 2 would leave the handle
    // hardly any positions, and so does 0 to 2.5. The result is never 0, so it can be divided by.
    return range >= 2 && range <= 1e6 && range == std::floor(range) ? int(range) : 1000;
}

int UI_Slider::StepOf(double value) const {
    double const range = mMost - mLeast;
    // From 10 to 20 there are 10 steps, and 12.6 rounds to step 3. An empty range gives 0 instead
    // of a division by zero.
    return range > 0 ? int(std::lround((value - mLeast) / range * Steps())) : 0;
}

void UI_Slider::SetRange(double least, double most) {
    mLeast = least;
    // std::clamp in SetValue needs limits in order, so a most below least is raised to it.
    mMost = std::max(least, most);
    SetValue(mValue);
    // SetValue returns early when the old value still fits, but the handle has to move for the new
    // range all the same.
    StateChanged();
}

void UI_Slider::SetValue(double value) {
    value = std::clamp(value, mLeast, mMost);
    if (value == mValue) return;
    mValue = value;
    StateChanged();
}

void UI_Slider::MakeWidget(NodeWidget& link) {
    auto* const slider = link.Take(new QSlider(Qt::Horizontal));
    link.Hear(slider, &QSlider::sliderPressed, [this] { NotifyChangedInteractively(Change::kBegin); });
    link.Hear(slider, &QSlider::valueChanged, [this, slider](int step) {
        // The reverse of StepOf: step 250 of 1000 between 0 and 1 gives 0.25.
        mValue = mLeast + (mMost - mLeast) * step / Steps();
        // A key press is a whole change of its own.
        bool const dragged = slider->isSliderDown();
        if (!dragged) NotifyChangedInteractively(Change::kBegin);
        NotifyChangedInteractively(Change::kChange);
        if (!dragged) Released();
    });
    link.Hear(slider, &QSlider::sliderReleased, [this] { Released(); });
}

void UI_Slider::Released() {
    NotifyChangedInteractively(Change::kEnd);
    UI_ControlChangedMessage message(this);
    NotifyChanged(message);
}

void UI_Slider::WriteState(NodeWidget& link) const {
    auto* const slider = link.As<QSlider>();
    int const steps = Steps();
    // The range comes before the value, which Qt would otherwise clamp to the old range.
    slider->setRange(0, steps);
    // 1000 steps give 20 for a key and 100 for a page. Short ranges would give 0, hence at least
    // 1.
    slider->setSingleStep(std::max(steps / 50, 1));
    slider->setPageStep(std::max(steps / 10, 1));
    slider->setValue(StepOf(mValue));
}

void UI_Slider::ReadState(NodeWidget& link) {
    auto const* const slider = link.As<QSlider>();
    mLeast = slider->minimum();
    mMost = slider->maximum();
    mValue = slider->value();
}

// ---- UI_NumberEdit

void UI_NumberEdit::SetLimits(double least, double most) {
    mLeast = least;
    mMost = most;
    StateChanged();
}

void UI_NumberEdit::SetDecimals(int decimals) {
    mDecimals = decimals;
    StateChanged();
}

void UI_NumberEdit::SetSuffix(UTF16String const& unit) {
    mSuffix = unit;
    StateChanged();
}

void UI_NumberEdit::SetValue(double value) {
    // Must come before the early return. If the user has typed 5 and the program then sets 5, that
    // value is known to the program and Finished stays silent.
    mNotified = value;
    if (value == mValue) return;
    mValue = value;
    StateChanged();
}

void UI_NumberEdit::MakeWidget(NodeWidget& link) {
    auto* const box = link.Take(new native::NumberBox);
    link.Hear(box, &QDoubleSpinBox::valueChanged, [this, box](double value) {
        mValue = value;
        NotifyChangedInteractively(Change::kChange);
        // A step is done at once, typing when the field is left.
        if (!box->IsTyping()) Finished();
    });
    link.Hear(box, &QAbstractSpinBox::editingFinished, [this] { Finished(); });
}

void UI_NumberEdit::Finished() {
    // A step calls this at once and leaving the field calls it again, so a value told already is
    // not told twice. Typing 70 sends interactive changes on the way and one final message at the
    // end.
    if (mValue == mNotified) return;
    mNotified = mValue;
    UI_ControlChangedMessage message(this);
    NotifyChanged(message);
}

void UI_NumberEdit::WriteState(NodeWidget& link) const {
    auto* const box = link.As<native::NumberBox>();
    // The box's own fields, not Qt's range, which would refuse typed numbers outside the limits.
    box->least = mLeast;
    box->most = mMost;
    // Comes before setValue, because the spin box rounds a value to its present number of
    // decimals.
    box->setDecimals(mDecimals);
    box->setSingleStep(mStep);
    box->setSuffix(native::ToQt(mSuffix));
    if (box->value() != mValue) box->setValue(mValue);
    box->updateGeometry();
}

void UI_NumberEdit::ReadState(NodeWidget& link) {
    auto* const box = link.As<native::NumberBox>();
    // A bound of kAnyNumber means that the widget has no limit, so the present one stays.
    if (box->minimum() != -native::NumberBox::kAnyNumber) mLeast = box->minimum();
    if (box->maximum() != native::NumberBox::kAnyNumber) mMost = box->maximum();
    // mNotified follows, so that the value read is not told as a change.
    mValue = mNotified = box->value();
    mStep = box->singleStep();
    mDecimals = box->decimals();
    mSuffix = native::FromQt(box->suffix());
    // Opens Qt's range once the limits have been read; from then on they are kept by least and
    // most.
    box->setRange(-native::NumberBox::kAnyNumber, native::NumberBox::kAnyNumber);
}

void UI_HotTextNumber::MakeWidget(NodeWidget& link) {
    // The base version has to create the box before it can be restyled.
    UI_NumberEdit::MakeWidget(link);
    link.As<native::NumberBox>()->LookLikeLink();
}

}  // namespace qelui::controls
