#pragma once

#include <functional>
#include <set>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/toolkit/qelui/controls/ControlView.h"
#include "platform/toolkit/qelui/ui/Node.h"

namespace qelui::controls {
// 0 and 2 keep the text
enum TextEditSessionEnd { kReturn = 0, kEscape = 1, kFocusLost = 2 };
class UI_TextEdit : public UI_ControlView {
public:
    void SetValue(UTF16String const&);
    UTF16String GetValue() const;
    void SetFontStyleName(char const*);
    void SetMargins(int left, int top, int right, int bottom);
    void SetMaximumCharacters(int);
    // may come again while the field is being removed
    void NotifyWhenEditEnds(std::function<void(TextEditSessionEnd, UI_TextEdit*)>);
};
// clear button; changed = Return, clear or an old search picked
class UI_SearchBox : public UI_TextEdit {
public:
    void SetGhostText(UTF16String const&);
    // a text used is put in front; 10 are kept
    std::vector<UTF16String> const& GetRecentSearches() const;
    void SetRecentSearches(std::vector<UTF16String>);
    std::set<UTF16String> const& GetSavedSearches() const;
    void SetSavedSearches(std::set<UTF16String>);
};
// The text part of a text field, editable popup or number field. The focused leaf node lies INSIDE it (1.160
// starts at the leaf's parent).
class OS_EditText : public ui::UI_Node {
public:
    bool CanCut() const, CanCopy() const, CanPaste() const;
    void Cut(), Copy(), Paste(), SelectAll();
    int GetSelectionPosition() const;
    void SetSelection(int, int);
    void NotifyTextChanged();
};

}  // namespace qelui::controls
