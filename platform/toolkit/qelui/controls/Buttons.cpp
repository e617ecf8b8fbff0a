/*
 * Connects the program's button objects to Qt widgets. Setters store a value in the control and
 * call StateChanged or UI_Invalidate; MakeWidget creates the widget and hears its signal,
 * WriteState carries the stored fields to it and ReadState takes them from it. A click ends in
 * NotifyPressed, for toggles by way of Clicked, which stores the new state first. Picture controls
 * don't hold an image: their widget calls back into AskForPicture when it needs one.
 */
#include "platform/toolkit/qelui/controls/Buttons.h"

#include <QCheckBox>
#include <QPushButton>
#include <QRadioButton>
#include <algorithm>

#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/native/NodeWidget.h"
#include "platform/toolkit/native/Painting.h"
#include "platform/toolkit/native/TextStyle.h"
#include "platform/toolkit/native/Widgets.h"
#include "platform/toolkit/qelui/controls/Display.h"
#include "platform/toolkit/qelui/controls/MultiColumnTree.h"
#include "platform/toolkit/qelui/ui/Theme.h"
#include "platform/toolkit/qelui/utility/Desktop.h"
#include "platform/toolkit/qelui/utility/Menu.h"

namespace qelui::controls {

using native::NodeWidget;

namespace {

// A supply function wins over the base name. With neither, the result is a null QImage.
QImage AskForPicture(ui::UI_Node* control, ui::MessageFunction const& supply, ImmutableString baseName, bool enabled) {
    if (!supply) return baseName == ImmutableString() ? QImage() : native::ToolkitPicture(baseName.AsString())(enabled);
    UI_PictureSupplyMessage message(control);
    // A copy, as supply refers to the control's own member, which the function may replace while
    // it runs.
    auto const function = supply;
    native::Dispatch("picture supply", *control, [&] { function(&message); });
    return native::GetImage(message.GetImage().get(), enabled);
}

// The name travels as a dynamic Qt property. A widget without it gives an empty string.
ImmutableString BaseName(QWidget const& widget) {
    return ImmutableString(widget.property("imageBaseName").toString().toStdString());
}

}  // namespace

// ---- UI_Button

void UI_Button::SetText(UTF16String const& text) {
    if (mText == text) return;
    mText = text;
    StateChanged();
}

void UI_Button::SetDisplayBorderNever() {
    mBorder = Border::kNever;
    StateChanged();
}

void UI_Button::SetDisplayBorderAlways(bool always) {
    // False goes back to the usual border, so it also undoes SetDisplayBorderNever.
    mBorder = always ? Border::kAlways : Border::kAsUsual;
    StateChanged();
}

void UI_Button::WriteState(NodeWidget& link) const {
    // A widget that is no QAbstractButton is passed over, since qobject_cast gives null for it.
    if (auto* const button = qobject_cast<QAbstractButton*>(link.As())) button->setText(native::ToLabel(mText));
}

void UI_Button::ReadState(NodeWidget& link) {
    if (auto* const button = qobject_cast<QAbstractButton*>(link.As())) mText = native::FromQt(button->text());
}

void UI_Button::NotifyPressed() {
    UI_ButtonChangedMessage message(this);
    NotifyChanged(message);
}

void UI_TextButton::MakeWidget(NodeWidget& link) {
    link.Hear(link.Take(new QPushButton), &QAbstractButton::clicked, [this](bool) { NotifyPressed(); });
}

// ---- buttons that are on or off

void UI_ToggleButton::SetValue(int value) {
    // Any value but 0 means on: after SetValue(5), GetValue gives 1, and SetValue(7) then changes
    // nothing.
    if (mOn == (value != 0)) return;
    mOn = value != 0;
    StateChanged();
}

void UI_ToggleButton::WriteState(NodeWidget& link) const {
    UI_Button::WriteState(link);
    // Qt sends clicked for the user's actions but not for setChecked, so writing the state does
    // not come back as a press.
    link.As<QAbstractButton>()->setChecked(mOn);
}

void UI_ToggleButton::ReadState(NodeWidget& link) {
    UI_Button::ReadState(link);
    mOn = link.As<QAbstractButton>()->isChecked();
}

void UI_ToggleButton::Clicked(bool on) {
    // Stored before the message goes out, so that a listener asking GetValue gets the new state.
    mOn = on;
    NotifyPressed();
}

void UI_Checkbox::MakeWidget(NodeWidget& link) {
    link.Hear(link.Take(new QCheckBox), &QAbstractButton::clicked, [this](bool on) { Clicked(on); });
}

void UI_RadioButton::MakeWidget(NodeWidget& link) {
    link.Hear(link.Take(new QRadioButton), &QAbstractButton::clicked, [this](bool on) { Clicked(on); });
}

void UI_RadioButton::WriteState(NodeWidget& link) const {
    // Qt clears the last one of a group only while it is in none.
    auto* const button = link.As<QRadioButton>();
    button->setAutoExclusive(false);
    UI_ToggleButton::WriteState(link);
    // Must be on again afterwards: an exclusive button that is on stays on when the user clicks it
    // once more.
    button->setAutoExclusive(true);
}

// Clears the siblings before its own state is set and told, so a listener finds one button of the
// parent on. With A on and C clicked, A goes off, B returns early from SetValue, then C goes on.
// The cleared ones send no message of their own, as SetValue does not call NotifyPressed. Only
// direct children of the same parent count.
void UI_RadioButton::Clicked(bool on) {
    if (auto* const parent = dynamic_cast<ui::UI_SubView*>(UI_GetParentNode())) {
        for (size_t i = 0; i < parent->GetChildCount(); ++i) {
            auto* const other = dynamic_cast<UI_RadioButton*>(parent->GetChild(i));
            if (other && other != this) other->SetChecked(false);
        }
    }
    UI_ToggleButton::Clicked(on);
}

void UI_DisclosureTriangleButton::MakeWidget(NodeWidget& link) {
    link.Hear(link.Take(new native::DisclosureTriangle), &QAbstractButton::clicked, [this](bool on) { Clicked(on); });
}

// ---- UI_PictureButton

void UI_PictureButton::SetImageSupplyFunction(ui::MessageFunction supply) {
    mSupply = std::move(supply);
    UI_Invalidate();
}

void UI_PictureButton::SetImageBaseName(std::string const& name) {
    mImageBaseName = ImmutableString(name);
    UI_Invalidate();
}

void UI_PictureButton::MakeWidget(NodeWidget& link) {
    auto* const button = new native::PictureButton(
        [this](bool enabled) { return AskForPicture(this, mSupply, mImageBaseName, enabled); });
    link.Hear(link.Take(button), &QAbstractButton::clicked, [this](bool) { NotifyPressed(); });
}

// Only the frame goes to the widget. The base version, which would set the text, is not called.
void UI_PictureButton::WriteState(NodeWidget& link) const {
    using Frame = native::PictureButton::Frame;
    Frame const frame = GetBorder() == Border::kNever    ? Frame::kNever
                        : GetBorder() == Border::kAlways ? Frame::kAlways
                                                         : Frame::kUnderPointer;
    link.As<native::PictureButton>()->SetFrame(frame);
}

void UI_PictureButton::ReadState(NodeWidget& link) { mImageBaseName = BaseName(*link.As()); }

SizeF UI_PictureButton::MeasureContent() const { return {24, 24}; }

// ---- UI_PicturePopup

void UI_PicturePopup::SetImageSupplyFunction(ui::MessageFunction supply) {
    mSupply = std::move(supply);
    UI_Invalidate();
}

// Needs no StateChanged: OpenMenu reads the items afresh each time.
void UI_PicturePopup::AddItem(UTF16String const& item) { mItems.push_back(item); }

// Checked against the items present now, so they must be added first. With three items, 0 to 2 are
// taken; 3 gives -1.
void UI_PicturePopup::SetValue(int value) { mValue = value >= 0 && value < int(mItems.size()) ? value : -1; }

void UI_PicturePopup::MakeWidget(NodeWidget& link) {
    link.Take(
        new native::PicturePopup([this](bool enabled) { return AskForPicture(this, mSupply, mImageBaseName, enabled); },
                                 [this] { native::Dispatch("menu", *this, [this] { OpenMenu(); }); }));
}

void UI_PicturePopup::ReadState(NodeWidget& link) {
    mImageBaseName = BaseName(*link.As());
    auto* const box = link.As<native::PicturePopup>();
    for (int i = 0; i < box->count(); ++i) mItems.push_back(native::FromQt(box->itemText(i)));
}

SizeF UI_PicturePopup::MeasureContent() const { return {32, 24}; }

// Menu ids are positions plus 1, because 0 and below count as no choice. With the items "A", ""
// and "B", A gets 1, the separator uses up 2 and B gets 3, so picking B stores 2. The menu opens
// at the lower left corner of the control.
void UI_PicturePopup::OpenMenu() {
    Ptr<utility::OS_Menu> const menu = utility::CreateOSMenu();
    for (size_t i = 0; i < mItems.size(); ++i) {
        if (mItems[i].empty())
            menu->AppendSeparator();
        else
            menu->AppendItem(mItems[i], int(i) + 1);
    }
    int const chosen = ui::UI_DoContextMenu(*menu, *this, {0, UI_GetLocalRectF().height});
    if (chosen <= 0 || chosen > int(mItems.size())) return;
    mValue = chosen - 1;
    NotifyPressed();
}

// ---- UI_HotTextButton

void UI_HotTextButton::SetTextTruncation(int truncation) {
    mTruncation = static_cast<unsigned char>(truncation);
    StateChanged();
}

void UI_HotTextButton::MakeWidget(NodeWidget& link) {
    // Goes through GetColor of the control, so colors swapped by ReplaceColor hold here too. A
    // disabled link in a selected row takes the plain text color.
    auto* const button = new native::Link([this](bool enabled) {
        unsigned long const color = enabled                                      ? ui::kLinkColor
                                    : UI_MultiColumnTree::IsInSelectedRow(*this) ? ui::kTextColor
                                                                                 : ui::kDisabledLinkColor;
        return native::ToQt(GetColor(color));
    });
    link.Hear(link.Take(button), &QAbstractButton::clicked, [this](bool) { NotifyPressed(); });
}

void UI_HotTextButton::WriteState(NodeWidget& link) const {
    auto* const button = link.As<native::Link>();
    // Drawn by ourselves, so an "&" is one.
    button->setText(native::ToQt(GetText()));
    button->truncation = mTruncation;
    // Writing the truncation field tells Qt nothing, so layouts must be told to ask for the size
    // again.
    button->updateGeometry();
}

SizeF UI_HotTextButton::MeasureContent() const {
    SizeF const text = native::MeasureText(GetText(), native::kRegular);
    // A spare unit on each side: a text of 50 x 14 measures 52 x 16.
    return {text.width + 2, text.height + 2};
}

}  // namespace qelui::controls
