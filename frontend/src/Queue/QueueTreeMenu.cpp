/*
 * Builds the context menu of the queue for the row under the pointer and finds the paths for
 * revealing files. A step row gets its own two entries, whose choice is handled here for the
 * selected steps. A stitch row gets Remove, and other rows get the full table; their choices go to
 * the command chain by number. Since the commands work on the selection, it is put right before
 * the menu is built.
 */
#include <algorithm>

#include "frontend/src/Core/TextKeys.h"
#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/Panels/MediaBrowserUIManager.h"
#include "frontend/src/Queue/PostEncodeRow.h"
#include "frontend/src/Queue/QueueRow.h"
#include "frontend/src/Queue/QueueTree.h"
#include "platform/core/qelcore/AskDisk.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/toolkit/qelui/utility/Desktop.h"
#include "platform/workspace/ulk/Commands.h"

// The context menu, and what it reveals.
namespace RWT::Frontend {
using namespace RWTBatch;
using qelcore::ZString;

namespace {
// The order here is the order in the menu. The third value marks the start of a group; entries
// without it get false.
constexpr UIUtils::ContextMenuEntry kQueueMenu[] = {
    {ZMenu_Item_EncodeSettings, "Edit.ExportSettings"},
    {ZMenu_Item_SourceSettings, "File.SourceSettings"},
    {ZMenu_Item_InterpretFootages, "File.InterpretFootage"},
    {ZMenu_Item_ResetStatus, "Edit.ResetStatus", true},
    {ZMenu_Item_SkipSelection, "Edit.SkipSelection"},
    {ZMenu_Item_RevealSourceFile, "File.RevealSource", true},
    {ZMenu_Item_RevealInMediaBrowser, "File.RevealInMediaBrowser"},
    {ZMenu_Item_Duplicate, "Edit.Duplicate", true},
    {ZMenu_Item_Remove_ShortCut, "Edit.Remove"},
    {ZMenu_Item_RevealOutputFile, "File.RevealOutput"},
};
}  // namespace

// The commands mean the selection, so a row that is not in it becomes the only one.
void BatchUI::OnInvokeContextMenu(Row row, PointF treePoint) {
    if (!row) return;
    if (!IsRowSelected(row)) SelectRow(row, true);
    Ptr<OS_Menu> const menu = qelui::utility::CreateOSMenu();
    if (AsStepRow(row)) {
        // One selected step in the right state is enough for an entry: of two uploads, one running
        // and one done, both entries apply.
        menu->AppendItem(ZString(ZMenu_Item_PostProc_StopUpload), kStopUpload,
                         OneOrMoreSelectedPostProcessorsHasStatus(PostProcess::kRunning));
        menu->AppendItem(ZString(ZMenu_Item_PostProc_CopyToClipboard), kCopyToClipboard,
                         OneOrMoreSelectedPostProcessorsHasStatus(PostProcess::kDone));
        int const command = qelui::ui::UI_DoContextMenu(*menu, *this, treePoint);
        // Returns here, so that the choice does not reach the command chain below, which has other
        // numbers.
        return OnPostprocessorCommand(PostProcessorContextMenuCommands(command));
    }
    if (AsStitchRow(row))
        UIUtils::AppendContextMenuWithCommand(*menu, ZMenu_Item_Remove_ShortCut, "Edit.Remove");
    else
        for (UIUtils::ContextMenuEntry const& entry : kQueueMenu)
            UIUtils::AppendContextMenuWithCommand(*menu, entry.text, entry.command,
                                                  entry.startsGroup && !menu->GetItems().empty());
    // Zero means that nothing was chosen, and no command is called.
    if (int const command = qelui::ui::UI_DoContextMenu(*menu, *this, treePoint))
        ulk::uisupport::CommandHandler::CallCommandChain(command);
}

// ---- steps after the encode

std::vector<Ref<IPostProcessItem>> BatchUI::GetSelectedPostProcessors() const {
    // The steps come in the order of their rows; selected sources, outputs and stitch rows are
    // passed over.
    std::vector<Ref<IPostProcessItem>> steps;
    for (Row const& row : GetSelectedRowsSortByRowIndex())
        if (auto const* const step = AsStepRow(row)) steps.push_back(step->GetPostProcessItem());
    return steps;
}

bool BatchUI::OneOrMoreSelectedPostProcessorsHasStatus(PostProcess::ProcessState state) const {
    return std::ranges::any_of(GetSelectedPostProcessors(),
                               [state](auto const& step) { return step->GetProcessState() == state; });
}

void BatchUI::OnPostprocessorCommand(PostProcessorContextMenuCommands command) {
    for (Ref<IPostProcessItem> const& step : GetSelectedPostProcessors()) {
        // Goes to each selected step, whatever its state, not just to the running one that made
        // the entry available.
        if (command == kStopUpload) GetBatchInstance()->GetPostProcessManager()->StopPostProcess(step);
        // Of several the last one stays there.
        if (command == kCopyToClipboard) qelui::datatransfer::PutTextOnClipboard(step->GetDestination());
    }
}

// ---- files

void BatchUI::RevealBatchSource(IBatchItemGroupRef group, bool inMediaBrowser) {
    if (group) MediaBrowserUIManager::Reveal(group->GetSourceFile(), inMediaBrowser);
}

void BatchUI::RevealBatchOutput(IBatchItemRef item, bool inMediaBrowser) {
    // The media browser gets the parent folder if the file is missing; otherwise the path of the
    // file is passed on even then. The item must not be null, as its file lists are read.
    MediaBrowserUIManager::Reveal(GetOutputFilePath(item, inMediaBrowser, false), inMediaBrowser);
}

UTF16String BatchUI::GetOutputFilePath(IBatchItemRef item, bool parentFolderIfMissing, bool destinationFiles) {
    std::vector<UTF16String> const files =
        destinationFiles ? item->GetDestinationFileList() : item->GetOutputFileList();
    // The first file of the list stands for them all. An empty list falls back to the path set for
    // the output.
    File const file(files.empty() ? item->GetOutputPath() : files.front());
    // The disk is asked only if the caller accepts the folder, and false as the substitute answer
    // keeps the path of the file. If /out/a.mp4 is missing, the result is /out.
    bool const isMissing =
        parentFolderIfMissing && qelcore::threads::AskDiskOr(false, file.FullPath(), [file] { return !file.Exists(); });
    return isMissing ? file.Parent().FullPath() : file.FullPath();
}

}  // namespace RWT::Frontend
