#pragma once

#include <functional>
#include <set>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/toolkit/qelui/controls/ControlView.h"

namespace qelui::controls {

// A list of texts of which one is shown. Texts may occur twice. An empty text is a divider, which keeps its position.
// Tells every pick, also of the present value. At 19 x 16 and smaller only the arrow is there.
class UI_Popup : public UI_ControlView {
public:
    void SetPopupType(int type);  // 0: choose; 1: the user may type as well
    void AddItem(UTF16String const&);
    void DeleteItem(int index);
    void DeleteAllItems();
    std::vector<UTF16String> const& GetItems() const { return mItems; }
    UTF16String GetItemString(int index) const;     // empty when out of range
    int FindStringExact(UTF16String const&) const;  // -1: absent
    int GetValue() const { return mValue; }         // -1: none
    void SetValue(int index);                       // out of range: none
    UTF16String GetValueString() const;
    void SetValueString(UTF16String const&);  // any text when the user may type

protected:
    void MakeWidget(native::NodeWidget&) override;
    void WriteState(native::NodeWidget&) const override;
    void ReadState(native::NodeWidget&) override;
    bool IsDrawn() const override { return false; }
    UI_Node* FocusLeaf() override;

private:
    void Picked(int index);
    void Typed(UTF16String const&);

    std::vector<UTF16String> mItems;
    UTF16String mTyped;
    int mValue = -1;
    int mType = 0;
};

// The selection callback comes for every real change, whoever made it. The user may deselect all.
class UI_ListBox : public UI_ControlView {
public:
    void AppendItem(UTF16String const&);
    void SelectItem(int index);
    std::set<int> GetSelectedItems() const { return mSelected; }
    void SetItemSelectedCallback(std::function<void()>);

protected:
    void MakeWidget(native::NodeWidget&) override;
    void WriteState(native::NodeWidget&) const override;
    void ReadState(native::NodeWidget&) override;
    bool IsDrawn() const override { return false; }

private:
    void Select(std::set<int>);

    std::vector<UTF16String> mItems;
    std::set<int> mSelected;
    std::function<void()> mItemSelected;
};

class UI_Slider : public UI_ControlView {
public:
    void SetRange(double least, double most);
    double GetValue() const { return mValue; }
    void SetValue(double);
    int StepOf(double value) const;  // where the handle stands for it

protected:
    void MakeWidget(native::NodeWidget&) override;
    void WriteState(native::NodeWidget&) const override;
    void ReadState(native::NodeWidget&) override;
    bool IsDrawn() const override { return false; }

private:
    void Released();
    int Steps() const;

    double mLeast = 0, mMost = 99, mValue = 0;  // as in a layout file that does not say
};

// The limits hold for stepping only. A typed number outside them is kept: whoever reads the value judges it.
class UI_NumberEdit : public UI_ControlView {
public:
    void SetLimits(double least, double most);
    void SetDecimals(int);
    void SetSuffix(UTF16String const& unit);  // " GB"
    double GetValue() const { return mValue; }
    void SetValue(double);

protected:
    void MakeWidget(native::NodeWidget&) override;
    void WriteState(native::NodeWidget&) const override;
    void ReadState(native::NodeWidget&) override;
    bool IsDrawn() const override { return false; }
    UI_Node* FocusLeaf() override { return FocusLeafInText(); }

private:
    void Finished();

    double mLeast = 0, mMost = 99.99, mStep = 1;  // as in a layout file that does not say
    double mValue = 0, mNotified = 0;
    int mDecimals = 2;
    UTF16String mSuffix;
};

// Looks like a link until it is edited.
class UI_HotTextNumber : public UI_NumberEdit {
protected:
    void MakeWidget(native::NodeWidget&) override;
};

}  // namespace qelui::controls
