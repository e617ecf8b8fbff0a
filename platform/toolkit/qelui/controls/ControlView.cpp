/*
 * Gives controls their change notifications, color replacements and a focus node for text. These
 * parts sit in a Rare struct that GetRare creates on first demand, while reading code tests mRare
 * and takes its absence as nothing set. Derived controls call the two Notify methods after storing
 * a new value.
 */
#include "platform/toolkit/qelui/controls/ControlView.h"

#include <memory>

#include "platform/toolkit/native/NodeWidget.h"
#include "platform/toolkit/qelui/controls/TextEdit.h"
#include "platform/toolkit/qelui/ui/Theme.h"

namespace qelui::controls {

UI_ControlView::Rare& UI_ControlView::GetRare() {
    if (!mRare) mRare = std::make_unique<Rare>();
    return *mRare;
}

void UI_ControlView::NotifyWhenChanged(ui::MessageFunction function) { GetRare().changed = std::move(function); }

void UI_ControlView::NotifyWhenChangedInteractively(ui::MessageFunction function) {
    GetRare().interactive = std::move(function);
}

void UI_ControlView::ReplaceColor(unsigned long id, unsigned long replacement) {
    auto& colors = GetRare().colors;
    // Keeps one entry for each id, so the latest replacement holds.
    std::erase_if(colors, [&](auto const& pair) { return pair.first == id; });
    colors.emplace_back(id, replacement);
    StateChanged();
}

sketchling::ColorRGBA UI_ControlView::GetColor(unsigned long id) const {
    if (mRare) {
        for (auto const& [replaced, replacement] : mRare->colors) {
            // Not looked up again: with 1 replaced by 2 and 2 by 3, id 1 gets the color of 2.
            if (replaced == id) return ui::GetColor(replacement);
        }
    }
    return ui::GetColor(id);
}

void UI_ControlView::NotifyChanged(ui::Message& message) {
    if (!mRare) return;
    // Copies: the function may replace itself or take the control away.
    auto const changed = mRare->changed;
    auto const dialogAction = mRare->dialogAction;
    if (changed) changed(&message);
    if (dialogAction) dialogAction();
}

void UI_ControlView::NotifyChangedInteractively(int change) {
    if (!mRare || !mRare->interactive) return;
    auto const interactive = mRare->interactive;
    UI_InteractiveControlChangedMessage message(this, change);
    interactive(&message);
}

SizeF UI_ControlView::MeasureContent() const {
    if (IsDrawn()) return UI_SubView::MeasureContent();
    // Controls that are not drawn here take their size from the native widget.
    return native::NodeWidget::Measure(*this);
}

ui::UI_Node* UI_ControlView::FocusLeafInText() {
    auto& editText = GetRare().editText;
    // Made once and then reused, with this control as its parent.
    if (!editText) {
        editText = new OS_EditText;
        native::NodeWidget::SetParent(*editText, this);
    }
    return static_cast<OS_EditText&>(*editText).GetLeaf();
}

}  // namespace qelui::controls
