/*
 * Offers the accelerated renderers in a popup, reads the choice back and applies it. An entry's
 * place in the popup is its place in the module list, so filling and reading rely on GetModules
 * giving the same list.
 */
#include "frontend/src/Preferences/RendererChoice.h"

#include "platform/media/BE/Backend.h"
#include "platform/media/ML/AcceleratedRenderer.h"

namespace RWT::Frontend {
using qelui::controls::UI_Popup;

// The devices in the media layer's order, then software only.
void FillRendererPopup(UI_Popup& popup, Guid const& current) {
    popup.DeleteAllItems();
    auto const modules = ML::IAcceleratedRendererModule::GetModules();
    // Starts on the software entry, which follows the devices: with two devices that is 2. It
    // stays there when no device has the current id.
    std::size_t chosen = modules.size();
    for (std::size_t index = 0; index < modules.size(); ++index) {
        popup.AddItem(modules[index]->GetDisplayName());
        if (modules[index]->GetID() == current) chosen = index;
    }
    popup.AddItem(ML::AcceleratedRendererDisplayName({}));
    popup.SetValue(int(chosen));
    popup.UI_SetDisabled(modules.empty());
}

Guid GetChosenRenderer(UI_Popup const& popup) {
    auto const modules = ML::IAcceleratedRendererModule::GetModules();
    auto const chosen = std::size_t(popup.GetValue());
    return chosen < modules.size() ? modules[chosen]->GetID() : Guid();
}

void ApplyRendererChoice(Guid const& renderer) {
    ML::SetCurrentAcceleratedSequenceRendererID(renderer);
    BE::GetBackend()->SetValue(BE::kPrefsAcceleratedRendererOverridenIdentifier, renderer, 1);
}

}  // namespace RWT::Frontend
