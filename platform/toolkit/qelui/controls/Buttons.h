#pragma once

#include <string>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/toolkit/qelui/controls/ControlView.h"

namespace qelui::controls {

class UI_Button : public UI_ControlView {
public:
    void SetText(UTF16String const&);
    UTF16String GetText() const { return mText; }
    // Picture buttons show their border only under the pointer, unless told otherwise.
    void SetDisplayBorderNever();
    void SetDisplayBorderAlways(bool always);

protected:
    enum class Border : unsigned char { kAsUsual, kNever, kAlways };
    Border GetBorder() const { return mBorder; }

    void WriteState(native::NodeWidget&) const override;
    void ReadState(native::NodeWidget&) override;
    bool IsDrawn() const override { return false; }
    void NotifyPressed();

private:
    UTF16String mText;
    Border mBorder = Border::kAsUsual;
};

class UI_TextButton : public UI_Button {
protected:
    void MakeWidget(native::NodeWidget&) override;
};

// A button that is on (1) or off (0).
class UI_ToggleButton : public UI_Button {
public:
    void SetValue(int value);
    int GetValue() const { return mOn ? 1 : 0; }

protected:
    void WriteState(native::NodeWidget&) const override;
    void ReadState(native::NodeWidget&) override;
    virtual void Clicked(bool on);

private:
    bool mOn = false;
};

class UI_Checkbox : public UI_ToggleButton {
public:
    void SetChecked(bool checked) { SetValue(checked); }
    bool IsChecked() const { return GetValue() != 0; }

protected:
    void MakeWidget(native::NodeWidget&) override;
};

// A click clears the others of the same parent. The program may clear all of a group.
class UI_RadioButton : public UI_ToggleButton {
public:
    void SetChecked(bool checked) { SetValue(checked); }
    bool IsChecked() const { return GetValue() != 0; }

protected:
    void MakeWidget(native::NodeWidget&) override;
    void WriteState(native::NodeWidget&) const override;
    void Clicked(bool on) override;
};

// 1: open.
class UI_DisclosureTriangleButton : public UI_ToggleButton {
protected:
    void MakeWidget(native::NodeWidget&) override;
};

class UI_PictureButton : public UI_Button {
public:
    void SetImageSupplyFunction(ui::MessageFunction);  // asked at each drawing
    // The name of a picture from the resources, for a button without a supply function.
    void SetImageBaseName(std::string const&);
    std::string const& GetImageBaseName() const { return mImageBaseName.AsString(); }

protected:
    void MakeWidget(native::NodeWidget&) override;
    void WriteState(native::NodeWidget&) const override;
    void ReadState(native::NodeWidget&) override;
    SizeF MeasureContent() const override;

private:
    ui::MessageFunction mSupply;
    ImmutableString mImageBaseName;
};

// A picture that opens a menu.
class UI_PicturePopup : public UI_Button {
public:
    void SetImageSupplyFunction(ui::MessageFunction);
    void AddItem(UTF16String const&);
    std::vector<UTF16String> const& GetItems() const { return mItems; }
    int GetValue() const { return mValue; }  // the item chosen last; -1: none
    void SetValue(int);

protected:
    void MakeWidget(native::NodeWidget&) override;
    void ReadState(native::NodeWidget&) override;
    SizeF MeasureContent() const override;

private:
    void OpenMenu();

    ui::MessageFunction mSupply;
    ImmutableString mImageBaseName;
    std::vector<UTF16String> mItems;
    int mValue = -1;
};

// Looks like a link.
class UI_HotTextButton : public UI_Button {
public:
    void SetTextTruncation(int truncation);  // TextTruncation

protected:
    void MakeWidget(native::NodeWidget&) override;
    void WriteState(native::NodeWidget&) const override;
    SizeF MeasureContent() const override;

private:
    unsigned char mTruncation = 2;
};

}  // namespace qelui::controls
