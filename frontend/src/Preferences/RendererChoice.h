#pragma once

#include "platform/core/ShortNames.h"
#include "platform/toolkit/qelui/controls/Choices.h"

// The choice of the device that decodes films, as the queue panel and the preferences offer it. The null id stands for
// software only.
namespace RWT::Frontend {

void FillRendererPopup(qelui::controls::UI_Popup& popup, Guid const& current);
Guid GetChosenRenderer(qelui::controls::UI_Popup const& popup);
void ApplyRendererChoice(Guid const& renderer);

}  // namespace RWT::Frontend
