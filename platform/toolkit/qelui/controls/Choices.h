#pragma once

#include <functional>
#include <set>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/toolkit/qelui/controls/ControlView.h"

namespace qelui::controls {
// Texts may occur twice. An EMPTY text is a divider, which keeps its position.
class UI_Popup : public UI_ControlView {
public:
    // 0 choose, 1 the user may type as well
    void SetPopupType(int);
    void AddItem(UTF16String const&);
    void DeleteItem(int);
    void DeleteAllItems();
    // empty when out of range
    std::vector<UTF16String> const& GetItems() const;
    UTF16String GetItemString(int) const;
    // -1 when absent
    int FindStringExact(UTF16String const&) const;
    // -1 = none; out of range: none
    int GetValue() const;
    void SetValue(int);
    // type 1: any text
    UTF16String GetValueString() const;
    void SetValueString(UTF16String const&);
    // notifies for every pick, also of the present value. 19 x 16 and smaller: only the arrow
};
class UI_ListBox : public UI_ControlView {
public:
    void AppendItem(UTF16String const&);
    void SelectItem(int);
    // also for SelectItem; the user may deselect all
    std::set<int> GetSelectedItems() const;
    void SetItemSelectedCallback(std::function<void()>);
};
class UI_Slider : public UI_ControlView {
public:
    void SetRange(double, double);
    double GetValue() const;
    void SetValue(double);
};
// limits hold for stepping only: a typed number outside them reaches the OK handler, which refuses it
class UI_NumberEdit : public UI_ControlView {
public:
    void SetLimits(double, double);
    void SetDecimals(int);
    double GetValue() const;
    void SetValue(double);
};
class UI_HotTextNumber : public UI_NumberEdit {};

}  // namespace qelui::controls
