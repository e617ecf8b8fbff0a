#pragma once

#include <string>

#include "platform/core/ShortNames.h"
#include "platform/toolkit/qelui/controls/ControlView.h"
#include "platform/toolkit/qelui/ui/Message.h"

namespace qelui::controls {
class UI_Button : public UI_ControlView {
public:
    void SetText(UTF16String const&);
    UTF16String GetText() const;
    void SetDisplayBorderNever();
    void SetDisplayBorderAlways(bool);
};
class UI_TextButton : public UI_Button {};
// 1 = ticked
class UI_Checkbox : public UI_Button {
public:
    void SetChecked(bool);
    bool IsChecked() const;
    void SetValue(int);
    int GetValue() const;
};
// a click clears the others of the same parent; the program may clear ALL of a group
class UI_RadioButton : public UI_Button {
public:
    void SetChecked(bool);
    bool IsChecked() const;
};
// 1 = open
class UI_DisclosureTriangleButton : public UI_Button {
public:
    void SetValue(int);
    int GetValue() const;
};
// asked at each drawing
class UI_PictureButton : public UI_Button {
public:
    void SetImageSupplyFunction(ui::MessageFunction);
    void SetImageBaseName(std::string);
    std::string const& GetImageBaseName() const;
};
// a picture that opens a menu
class UI_PicturePopup : public UI_Button {
public:
    void SetImageSupplyFunction(ui::MessageFunction);
    // -1 = none
    void AddItem(UTF16String const&);
    int GetValue() const;
    void SetValue(int);
};
// looks like a link
class UI_HotTextButton : public UI_Button {
public:
    void SetTextTruncation(int);
};

}  // namespace qelui::controls
