#include <memory>

#include "frontend/src/Core/DragCursor.h"
#include "frontend/src/Core/FileAssetLists.h"
#include "frontend/src/Queue/QueueTree.h"
#include "platform/core/qelcore/Threads.h"
#include "platform/toolkit/qelui/utility/BusyWait.h"

// What can be dropped on the queue.
namespace RWT::Frontend {
namespace {
// Clips of the media browser with their in and out points, and whatever else is a file.
void AddDroppedFiles(qelui::datatransfer::OS_ReceiveData const& data) {
    auto const assets = std::make_shared<FileAssets>(FileAssetsReadFrom(&data, false));
    std::vector<File> files;
    std::vector<Dir> folders;
    data.GetFiles(files, folders);
    // The program from which they come waits until the drop has ended.
    qelcore::threads::AsyncCallFromMainThread([assets, files, folders] {
        bool const isDone = qelui::utility::WaitForWork([assets, files, folders] {
            if (!assets->empty()) {
                RecursiveResolveDirs(*assets);
                return;
            }
            *assets = FilesToFileAssetContainers(files);
            AddDirectoryContentToFileAssetContainers(folders, *assets);
        });
        if (auto const frontend = GetFrontendMain(); frontend && isDone) frontend->AddFilesToBatch(*assets);
    });
}
}  // namespace

bool BatchUI::OnSelectedRowsBeingDropped(DropAction action, DropSupportData& drop) {
    if (mIsDraggingRows) return OnRowsDragged(action, drop);
    bool const isLeft = action == left;
    drop.accept = !isLeft && drop.data->HasType(qelui::datatransfer::kFilesType);
    drop.effect = drop.accept ? qelui::datatransfer::kCopy : qelui::datatransfer::kNoDrop;
    // They join the queue at its end, wherever they are dropped.
    SetDragOverRow(nullptr);
    SetDragBetweenIndex(-2);
    ShowDragFeedback(drop.accept && action != DropAction::drop);
    if (isLeft || action == DropAction::drop)
        UIUtils::EndDragCursor();
    else
        UIUtils::ShowDragCursor(drop.accept ? UIUtils::kCursor_Add : UIUtils::kCursor_Refused);
    if (drop.accept && action == DropAction::drop) AddDroppedFiles(*drop.data);
    return drop.accept;
}

}  // namespace RWT::Frontend
