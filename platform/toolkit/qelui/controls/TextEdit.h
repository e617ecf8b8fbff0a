#pragma once

#include <array>
#include <functional>
#include <memory>
#include <set>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/toolkit/qelui/controls/ControlView.h"
#include "platform/toolkit/qelui/ui/Node.h"

namespace qelui::controls {

enum TextEditSessionEnd { kReturn = 0, kEscape = 1, kFocusLost = 2 };  // Return and a lost focus keep the text

// One line of text. Escape gives it back the text that it had when it got the focus.
class UI_TextEdit : public UI_ControlView {
public:
    void SetValue(UTF16String const&);
    UTF16String GetValue() const { return mText; }
    void SetFontStyleName(char const* style);
    void SetMargins(int left, int top, int right, int bottom);
    void SetMaximumCharacters(int);
    // What is typed next replaces the text, also when the window comes to the front only after this.
    void SelectAll();
    // May come again while the field is being removed.
    void NotifyWhenEditEnds(std::function<void(TextEditSessionEnd, UI_TextEdit*)>);

    void UI_FocusChanged(ui::FocusChangeReason) override;

protected:
    void MakeWidget(native::NodeWidget&) override;
    void WriteState(native::NodeWidget&) const override;
    void ReadState(native::NodeWidget&) override;
    bool IsDrawn() const override { return false; }
    UI_Node* FocusLeaf() override { return FocusLeafInText(); }

    virtual void EndSession(TextEditSessionEnd);

private:
    void BeginSession();
    void Typed(UTF16String const&);
    struct Look {
        std::array<int, 4> margins{};  // left, top, right, bottom
        int maximumCharacters = 0;     // 0: any number
        unsigned char style = 0;
    };
    Look& GetLook();

    UTF16String mText, mTextBefore;
    std::unique_ptr<Look> mLook;
    std::function<void(TextEditSessionEnd, UI_TextEdit*)> mEditEnds;
    bool mInSession = false;
};

// A field to search with. Return, the clear button or an old search that was picked count as its change.
class UI_SearchBox : public UI_TextEdit {
public:
    void SetGhostText(UTF16String const&);
    // A text used is put in front. Ten are kept.
    std::vector<UTF16String> const& GetRecentSearches() const { return mRecent; }
    void SetRecentSearches(std::vector<UTF16String>);
    std::set<UTF16String> const& GetSavedSearches() const { return mSaved; }
    void SetSavedSearches(std::set<UTF16String>);

protected:
    void MakeWidget(native::NodeWidget&) override;
    void WriteState(native::NodeWidget&) const override;
    void ReadState(native::NodeWidget&) override;
    void EndSession(TextEditSessionEnd) override;

private:
    void Remember(UTF16String const&);
    void Search(UTF16String const&);
    void OpenSearches();

    UTF16String mGhostText;
    std::vector<UTF16String> mRecent;
    std::set<UTF16String> mSaved;
};

// The text part of a text field, editable popup or number field. The node with the keyboard focus lies inside it.
class OS_EditText : public ui::UI_Node {
public:
    bool CanCut() const;
    bool CanCopy() const;
    bool CanPaste() const;
    void Cut();
    void Copy();
    void Paste();
    void SelectAll();
    int GetSelectionPosition() const;  // where it begins; without a selection: the cursor
    void SetSelection(int start, int end);
    void NotifyTextChanged();  // tells the field's functions, as if the user had typed the text

    UI_Node* GetLeaf();

private:
    Ptr<UI_Node> mLeaf;
};

}  // namespace qelui::controls
