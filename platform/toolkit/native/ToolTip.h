#pragma once

#include <QPoint>

#include "platform/toolkit/qelui/ui/Node.h"

namespace qelui::native {

// Shows the node's own tool tip. False when it has none, or when tool tips are suspended.
bool ShowToolTip(ui::UI_Node const&, QPoint globalPoint);
// Texts from outside stand there as they are. Lines longer than `width` are wrapped.
QString ToolTipMarkup(UTF16String const& text, int width);

void SuspendToolTips(bool suspend);  // counts

}  // namespace qelui::native
