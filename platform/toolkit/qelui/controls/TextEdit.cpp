#include "platform/toolkit/qelui/controls/TextEdit.h"

#include <QAction>
#include <QApplication>
#include <QClipboard>
#include <QLineEdit>
#include <algorithm>

#include "platform/core/qelcore/Localizer.h"
#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/native/NodeWidget.h"
#include "platform/toolkit/native/TextStyle.h"
#include "platform/toolkit/native/Widgets.h"
#include "platform/toolkit/qelui/utility/Desktop.h"
#include "platform/toolkit/qelui/utility/Menu.h"

namespace qelui::controls {

using native::NodeWidget;
using Change = UI_InteractiveControlChangedMessage;

// ---- UI_TextEdit

void UI_TextEdit::SetValue(UTF16String const& text) {
    if (mText == text) return;
    mText = text;
    StateChanged();
}

void UI_TextEdit::SetFontStyleName(char const* style) {
    GetLook().style = native::AddTextStyle(GetLook().style, style);
    StateChanged();
}

void UI_TextEdit::SetMargins(int left, int top, int right, int bottom) {
    GetLook().margins = {left, top, right, bottom};
    StateChanged();
}

void UI_TextEdit::SetMaximumCharacters(int count) {
    GetLook().maximumCharacters = count;
    StateChanged();
}

void UI_TextEdit::SelectAll() {
    NodeWidget* const link = NodeWidget::Of(*this);
    if (link && link->As()) link->As<QLineEdit>()->selectAll();
}

void UI_TextEdit::NotifyWhenEditEnds(std::function<void(TextEditSessionEnd, UI_TextEdit*)> function) {
    mEditEnds = std::move(function);
}

UI_TextEdit::Look& UI_TextEdit::GetLook() {
    if (!mLook) mLook = std::make_unique<Look>();
    return *mLook;
}

void UI_TextEdit::MakeWidget(NodeWidget& link) {
    auto* const field = link.Take(new native::TextField);
    link.Hear(field, &QLineEdit::textEdited, [this](QString const& text) { Typed(native::FromQt(text)); });
    link.Hear(field, &QLineEdit::returnPressed, [this] { EndSession(kReturn); });
    field->escaped = [this] { native::Dispatch("text field", *this, [this] { EndSession(kEscape); }); };
}

void UI_TextEdit::WriteState(NodeWidget& link) const {
    auto* const field = link.As<QLineEdit>();
    if (mLook) {
        field->setFont(native::TextFont(mLook->style));
        field->setTextMargins(mLook->margins[0], mLook->margins[1], mLook->margins[2], mLook->margins[3]);
        if (mLook->maximumCharacters > 0) field->setMaxLength(mLook->maximumCharacters);
    }
    QString const text = native::ToQt(mText);
    if (field->text() != text) field->setText(text);
}

void UI_TextEdit::ReadState(NodeWidget& link) { mText = native::FromQt(link.As<QLineEdit>()->text()); }

void UI_TextEdit::BeginSession() {
    if (mInSession) return;
    mInSession = true;
    mTextBefore = mText;
    NotifyChangedInteractively(Change::kBegin);
}

void UI_TextEdit::Typed(UTF16String const& text) {
    if (text == mText) return;
    BeginSession();  // again after Return, which leaves the focus here
    mText = text;
    NotifyChangedInteractively(Change::kChange);
}

void UI_TextEdit::EndSession(TextEditSessionEnd end) {
    if (!mInSession) return;
    mInSession = false;
    bool const changed = mText != mTextBefore;
    if (end == kEscape) SetValue(mTextBefore);
    NotifyChangedInteractively(end == kEscape ? Change::kCancel : Change::kEnd);
    if (changed && end != kEscape) {
        UI_ControlChangedMessage message(this);
        NotifyChanged(message);
    }
    if (!mEditEnds) return;
    auto const ends = mEditEnds;
    ends(end, this);
}

void UI_TextEdit::UI_FocusChanged(ui::FocusChangeReason reason) {
    if (reason == ui::kGained) return BeginSession();
    // Another program's window in front: the user comes back to the same text.
    NodeWidget* const link = NodeWidget::Of(*this);
    bool const keepsPlace =
        link && link->As() && link->As()->isVisible() && link->As()->window()->focusWidget() == link->As();
    if (!keepsPlace) EndSession(kFocusLost);
}

// ---- UI_SearchBox

void UI_SearchBox::SetGhostText(UTF16String const& text) {
    mGhostText = text;
    UI_SetAccessibleName(text);
    StateChanged();
}

void UI_SearchBox::SetRecentSearches(std::vector<UTF16String> searches) { mRecent = std::move(searches); }

void UI_SearchBox::SetSavedSearches(std::set<UTF16String> searches) { mSaved = std::move(searches); }

void UI_SearchBox::MakeWidget(NodeWidget& link) {
    UI_TextEdit::MakeWidget(link);
    auto* const field = link.As<QLineEdit>();
    field->setClearButtonEnabled(true);
    auto* const searches =
        field->addAction(native::MakeIcon(native::ToolkitPicture("Search_Sm")), QLineEdit::LeadingPosition);
    searches->setText(native::ToQt(qelcore::ZString("$$$/RWT/Toolkit/Searches=Earlier searches")));
    link.Hear(searches, &QAction::triggered, [this](bool) { OpenSearches(); });
    // The clear button has no signal of its own.
    if (auto* const clear = field->findChild<QAction*>(QStringLiteral("_q_qlineeditclearaction"))) {
        clear->setText(native::ToQt(qelcore::ZString("$$$/RWT/Toolkit/ClearSearch=Clear")));
        link.Hear(clear, &QAction::triggered, [this](bool) { Search({}); });
    }
}

void UI_SearchBox::WriteState(NodeWidget& link) const {
    UI_TextEdit::WriteState(link);
    link.As<QLineEdit>()->setPlaceholderText(native::ToQt(mGhostText));
}

void UI_SearchBox::ReadState(NodeWidget& link) {
    UI_TextEdit::ReadState(link);
    UTF16String const ghost = native::FromQt(link.As<QLineEdit>()->placeholderText());
    if (!ghost.empty()) SetGhostText(ghost);
}

void UI_SearchBox::EndSession(TextEditSessionEnd end) {
    if (end == kReturn) Remember(GetValue());
    UI_TextEdit::EndSession(end);
}

void UI_SearchBox::Remember(UTF16String const& text) {
    if (text.empty()) return;
    constexpr size_t kKept = 10;
    std::erase(mRecent, text);
    mRecent.insert(mRecent.begin(), text);
    if (mRecent.size() > kKept) mRecent.resize(kKept);
}

void UI_SearchBox::Search(UTF16String const& text) {
    SetValue(text);
    Remember(text);
    UI_ControlChangedMessage message(this);
    NotifyChanged(message);
}

void UI_SearchBox::OpenSearches() {
    std::vector<UTF16String> offered(mSaved.begin(), mSaved.end());
    size_t const saved = offered.size();
    offered.insert(offered.end(), mRecent.begin(), mRecent.end());

    constexpr int kSave = 1, kFirst = 2;
    Ptr<utility::OS_Menu> const menu = utility::CreateOSMenu();
    for (size_t i = 0; i < offered.size(); ++i) {
        if (i == saved && saved > 0) menu->AppendSeparator();
        menu->AppendItem(offered[i], kFirst + int(i));
    }
    if (!offered.empty()) menu->AppendSeparator();
    bool const isSaved = mSaved.count(GetValue()) != 0;
    menu->AppendItem(qelcore::ZString("$$$/RWT/Toolkit/SaveSearch=Keep This Search"), kSave, !GetValue().empty(),
                     isSaved);

    int const chosen = ui::UI_DoContextMenu(*menu, *this, {0, UI_GetLocalRectF().height});
    if (chosen == kSave) {
        if (isSaved)
            mSaved.erase(GetValue());
        else
            mSaved.insert(GetValue());
    } else if (chosen >= kFirst && chosen - kFirst < int(offered.size())) {
        Search(offered[size_t(chosen - kFirst)]);
    }
}

// ---- OS_EditText

// The line of Qt's that it stands for: the field itself, or the one inside a popup or number field.
static QLineEdit* FieldOf(OS_EditText const& editText) {
    QWidget* const control = NodeWidget::NearestWidget(editText);
    if (!control) return nullptr;
    auto* const field = qobject_cast<QLineEdit*>(control);
    return field ? field : control->findChild<QLineEdit*>();
}

bool OS_EditText::CanCut() const { return CanCopy() && !FieldOf(*this)->isReadOnly(); }

bool OS_EditText::CanCopy() const {
    QLineEdit const* const field = FieldOf(*this);
    return field && field->hasSelectedText() && field->echoMode() == QLineEdit::Normal;
}

bool OS_EditText::CanPaste() const {
    QLineEdit const* const field = FieldOf(*this);
    return field && !field->isReadOnly() && !QApplication::clipboard()->text().isEmpty();
}

void OS_EditText::Cut() {
    if (CanCut()) FieldOf(*this)->cut();
}

void OS_EditText::Copy() {
    if (CanCopy()) FieldOf(*this)->copy();
}

void OS_EditText::Paste() {
    if (CanPaste()) FieldOf(*this)->paste();
}

void OS_EditText::SelectAll() {
    if (QLineEdit* const field = FieldOf(*this)) field->selectAll();
}

int OS_EditText::GetSelectionPosition() const {
    QLineEdit const* const field = FieldOf(*this);
    if (!field) return 0;
    return field->hasSelectedText() ? field->selectionStart() : field->cursorPosition();
}

void OS_EditText::SetSelection(int start, int end) {
    if (QLineEdit* const field = FieldOf(*this)) field->setSelection(start, end - start);
}

void OS_EditText::NotifyTextChanged() {
    if (QLineEdit* const field = FieldOf(*this)) emit field->textEdited(field->text());
}

ui::UI_Node* OS_EditText::GetLeaf() {
    if (!mLeaf) {
        mLeaf = new UI_Node;
        NodeWidget::SetParent(*mLeaf, this);
    }
    return mLeaf.get();
}

}  // namespace qelui::controls
