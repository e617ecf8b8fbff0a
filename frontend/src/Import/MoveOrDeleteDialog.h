#pragma once

#include "platform/toolkit/ShortNames.h"

namespace RWT::Frontend {

// What shall happen to the list of cache files when its folder changes? 0: the folder shall not change, 1: move it,
// 2: delete it. Whoever asks does it.
unsigned DoMoveOrDeleteDialog(UI_Node* parent);

}  // namespace RWT::Frontend
