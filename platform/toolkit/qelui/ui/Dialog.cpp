/*
 * Runs a window modally and turns the ways to close it into one number. By default the buttons,
 * Escape and the close box lead to Close, which stores the response and posts the end; EndRun then
 * finishes the Qt dialog from the event queue, and RunModal returns mResponse. mIsRunning and
 * mClosePosted decide whether a posted end counts, so a close that was asked for before the run is
 * kept for it. UI_ArchivedDialog adds only the content, built from a layout.
 */
#include "platform/toolkit/qelui/ui/Dialog.h"

#include <QDialog>
#include <QPushButton>
#include <QVBoxLayout>

#include "platform/core/qelcore/Error.h"
#include "platform/toolkit/native/Modal.h"
#include "platform/toolkit/native/Native.h"
#include "platform/toolkit/native/NodeWidget.h"
#include "platform/toolkit/qelui/controls/Choices.h"
#include "platform/toolkit/qelui/controls/Display.h"
#include "platform/toolkit/qelui/ui/NodeManager.h"

namespace qelui::ui {
namespace {

using native::NodeWidget;

// Replaces Qt's own reject, which would hide the window at once. Here the window stays until
// DefaultCloseCancel has led to a close, so an override of that can keep it open.
class DialogWidget : public QDialog {
public:
    using QDialog::QDialog;

    // Escape and the close box.
    void reject() override {
        auto* const dialog = dynamic_cast<UI_Dialog*>(NodeWidget::NodeOf(this));
        if (dialog) native::Dispatch("dialog", *dialog, [&] { dialog->DefaultCloseCancel(); });
    }
};

// All that the user can read in it.
void CollectTexts(UI_SubView const& view, std::vector<UTF16String>& texts) {
    for (size_t i = 0; i < view.GetChildCount(); ++i) {
        UI_Node const* const child = view.GetChild(i);
        // A hidden node is left out together with everything inside it.
        if (!child->UI_IsShown()) continue;
        if (auto* const text = dynamic_cast<controls::UI_StaticText const*>(child)) texts.push_back(text->GetValue());
        if (auto* const button = dynamic_cast<controls::UI_Button const*>(child)) texts.push_back(button->GetText());
        if (auto* const popup = dynamic_cast<controls::UI_Popup const*>(child)) {
            texts.insert(texts.end(), popup->GetItems().begin(), popup->GetItems().end());
        }
        if (auto* const inner = dynamic_cast<UI_SubView const*>(child)) CollectTexts(*inner, texts);
    }
}

}  // namespace

// ---- OS_Window

RectI OS_Window::UI_GetGlobalStructureRect() const {
    QWidget const* const window = NodeWidget::NearestWidget(*this);
    if (!window) return {};
    QRect const rect = window->frameGeometry();
    return {rect.x(), rect.y(), rect.width(), rect.height()};
}

void OS_Window::UI_SetGlobalStructureRect(RectI const& rect) {
    QWidget* const window = native::GetWidget(*this);
    // Qt moves a window by its frame but resizes it without. If the frame adds 16 x 39, a wanted
    // 500 x 400 becomes an inner size of 484 x 361.
    QSize const frame = window->frameGeometry().size() - window->size();
    window->move(rect.x, rect.y);
    window->resize(rect.width - frame.width(), rect.height - frame.height());
}

void OS_Window::SetMinimumSize(float width, float height) {
    native::GetWidget(*this)->setMinimumSize(int(width), int(height));
}

// ---- UI_Dialog

UI_Dialog::UI_Dialog(UTF16String const& title, UI_Node* owner) : mOwner(owner) {
    // MakeWidget needs mOwner, so the widget is made here while the owner is known. The pointer is
    // cleared right after, since the owner may not live as long as the dialog.
    NodeWidget::Make(*this);
    mOwner = nullptr;
    SetTitle(title);
}

void UI_Dialog::MakeWidget(NodeWidget& link) {
    auto* const dialog = link.Take(new DialogWidget(native::WindowFor(mOwner)));
    bool const canGrow = UI_NodeManager::Get()->GetCustomSettings().showMaximizeBoxOnModalDialogs;
    dialog->setWindowFlag(Qt::WindowMaximizeButtonHint, canGrow);
    dialog->setWindowFlag(Qt::WindowContextHelpButtonHint, false);
}

UTF16String UI_Dialog::GetTitle() const { return native::FromQt(NodeWidget::Of(*this)->As()->windowTitle()); }

void UI_Dialog::SetTitle(UTF16String const& title) { native::GetWidget(*this)->setWindowTitle(native::ToQt(title)); }

int UI_Dialog::RunModal() {
    native::Hold const hold(*this);
    auto* const widget = static_cast<QDialog*>(native::GetWidget(*this));
    // An end posted before the run may already have had its turn and been ignored by EndRun, so it
    // is posted again. The response given with it stays: after Close(5) the run returns 5.
    // Otherwise the result of an earlier run is wiped out.
    if (mClosePosted)
        PostClose();
    else
        mResponse = 0;
    if (mOkButton) {
        QWidget* const ok = native::GetWidget(*mOkButton);
        if (auto* const button = qobject_cast<QPushButton*>(ok)) button->setDefault(true);
        if (mFocusOkButton) ok->setFocus();
    }

    dialogs::ModalRun run{this, GetTitle(), {}, nullptr, nullptr, {}, {}};
    CollectTexts(*this, run.texts);
    // Must be set before exec, since EndRun ignores a posted end while it is false.
    mIsRunning = true;
    auto const execute = [&] {
        widget->exec();
        return mResponse;
    };
    native::RunModal(*widget, run, execute, [&](int answer) {
        // Stored before the window is finished, because the function above returns mResponse and
        // not the result of exec.
        mResponse = answer;
        widget->done(answer);
    });
    mIsRunning = false;
    return mResponse;
}

void UI_Dialog::PostClose() {
    mClosePosted = true;
    // The dialog may be gone when the call has its turn.
    NodeWidget* const link = NodeWidget::Of(*this);
    // The link is also the context of the queued call, so Qt drops the call if the link is
    // destroyed first. If the link outlives its dialog, Node() is null.
    auto const end = [link] {
        if (link->Node()) static_cast<UI_Dialog*>(link->Node())->EndRun();
    };
    QMetaObject::invokeMethod(link, end, Qt::QueuedConnection);
}

void UI_Dialog::EndRun() {
    // When an end comes before the run the flag stays set, and RunModal posts anew. When two ends
    // were posted, the first clears the flag and the second does nothing.
    if (!mIsRunning || !mClosePosted) return;
    mClosePosted = false;
    static_cast<QDialog*>(native::GetWidget(*this))->done(mResponse);
}

void UI_Dialog::Close(int response) {
    // Only the response changes at once. The code behind a call of Close still runs, and a later
    // SetResponse before the event has its turn replaces this value.
    SetResponse(response);
    PostClose();
}

void UI_Dialog::SetOkButton(controls::UI_Button* button, bool closes) {
    mOkButton = button;
    // With closes false the button is still the one that Enter presses, but the dialog stays open.
    if (button) button->GetRare().dialogAction = closes ? std::function<void()>([this] { Close(1); }) : nullptr;
}

void UI_Dialog::SetCancelButton(controls::UI_Button* button) {
    // Goes through the virtual function, so an override also catches the button.
    if (button) button->GetRare().dialogAction = [this] { DefaultCloseCancel(); };
}

void UI_Dialog::DefaultCloseCancel() { Close(0); }

void UI_Dialog::Center() {
    QWidget* const widget = native::GetWidget(*this);
    if (!widget->parentWidget()) return;
    QRect const around = widget->parentWidget()->window()->frameGeometry();
    // Around a centre of (500, 400) a dialog of 300 x 200, whose own centre is (149, 99), moves to
    // (351, 301).
    widget->move(around.center() - widget->rect().center());
}

// ---- UI_ArchivedDialog

UI_ArchivedDialog::UI_ArchivedDialog(utility::ResourceManager const* resources, std::string const& layout,
                                     UTF16String const& title, UI_Node* owner, NodeFactory const& factory)
    : UI_Dialog(title, owner) {
    std::string text;
    Ptr<UI_Node> const content =
        resources && resources->Load(layout, "xml", text) ? UI_NodeBuilder::Build(text, factory) : nullptr;
    if (!content) {
        qelcore::debug::ReportError("The layout " + layout + " is missing or damaged");
        return;
    }

    QWidget* const window = native::GetWidget(*this);
    QWidget* const widget = native::GetWidget(*content);
    if (title.empty()) window->setWindowTitle(widget->windowTitle());
    // Kept before the layout takes over the widget and may resize it. It is the size the window
    // gets at the end, unless the minimum hint is larger.
    QSize const size = widget->size();
    auto* const all = new QVBoxLayout(window);
    all->setContentsMargins(0, 0, 0, 0);
    all->addWidget(widget);
    ChildPushBack(content);
    window->resize(size.expandedTo(window->minimumSizeHint()));
}

}  // namespace qelui::ui
