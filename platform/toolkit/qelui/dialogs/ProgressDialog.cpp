/*
 * Puts a text, a bar, a second text and a Cancel button in one column and passes reported progress
 * on to them. The work itself is done by the caller; running, closing and the response come from
 * UI_Dialog.
 */
#include "platform/toolkit/qelui/dialogs/ProgressDialog.h"

#include <QPushButton>
#include <QVBoxLayout>

#include "platform/core/qelcore/Localizer.h"
#include "platform/toolkit/native/Native.h"

namespace qelui::dialogs {

using namespace controls;

UI_ProgressDialog::UI_ProgressDialog(UTF16String const& title, UTF16String const& text, ui::UI_Node* owner)
    : UI_Dialog(title, owner), mText(new UI_StaticText), mBar(new UI_ProgressBar), mExtraText(new UI_StaticText) {
    mText->SetValue(text);
    mExtraText->SetTextTruncation(kCutMiddle);
    // From ChildPushBack on, the list of children keeps the button alive beyond this constructor.
    Ptr<UI_TextButton> const cancel = new UI_TextButton;
    cancel->SetText(qelcore::ZString("$$$/RWT/Dialogs/Cancel=Cancel"));
    SetCancelButton(cancel.get());

    QWidget* const window = native::GetWidget(*this);
    auto* const all = new QVBoxLayout(window);
    for (Ptr<ui::UI_Node> const& node :
         {Ptr<ui::UI_Node>(mText), Ptr<ui::UI_Node>(mBar), Ptr<ui::UI_Node>(mExtraText), Ptr<ui::UI_Node>(cancel)}) {
        // The empty alignment lets texts and bar fill the whole width, while the button keeps its
        // own size at the right.
        all->addWidget(native::GetWidget(*node), 0, node == cancel ? Qt::AlignRight : Qt::Alignment());
        ChildPushBack(node);
    }
    // Enter must not end the work.
    static_cast<QPushButton*>(native::GetWidget(*cancel))->setAutoDefault(false);
    constexpr int kWidth = 420;
    window->setMinimumWidth(kWidth);
    // The resize cannot go below the minimum width, so a hint of 260 x 130 makes a window of 420 x
    // 130.
    window->resize(window->minimumSizeHint());
}

void UI_ProgressDialog::SetProgress(unsigned done, unsigned total, UTF16String const& text) {
    mBar->SetProgress(done, total);
    if (!text.empty()) mText->SetValue(text);
}

void UI_ProgressDialog::SetUnknownProgress() { mBar->SetValueUnknown(); }

void UI_ProgressDialog::SetExtraText(UTF16String const& text) { mExtraText->SetValue(text); }

}  // namespace qelui::dialogs
