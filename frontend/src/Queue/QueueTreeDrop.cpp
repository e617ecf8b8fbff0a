#include "frontend/src/Queue/QueueTree.h"

// What can be dropped on the queue.
namespace RWT::Frontend {

bool BatchUI::OnSelectedRowsBeingDropped(DropAction action, DropSupportData& drop) {
    return mIsDraggingRows && OnRowsDragged(action, drop);
}

}  // namespace RWT::Frontend
