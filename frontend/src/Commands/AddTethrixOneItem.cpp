#include "frontend/src/Commands/AddTethrixOneItem.h"

#include "frontend/src/Commands/Undo.h"
#include "frontend/src/Core/Frontend.h"
#include "frontend/src/Core/TextKeys.h"
#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/Import/TXSourceImporter.h"
#include "platform/toolkit/qelui/ui/NodeManager.h"

namespace RWT::Frontend {

Result AddTethrixOneItem::Execute() {
    UIUtils::BusyCursor const busy;
    Presets presets;
    Exporters exporters;
    GetPresets(mPresetGuids, presets, exporters);
    QueuedItems added;
    Result const result = TXSourceImporter(UIUtils::GetTopLevelModalOrMainWindow())
                              .ImportFromTXClip(mClipData, presets, exporters, added);
    Record(added);
    return result;
}

void AddTethrixOneItemAfterDrop(UTF8String const& clipData, std::vector<Guid> const& presets) {
    constexpr int kMilliseconds = 100;
    qelui::ui::UI_NodeManager::Get()->GetExecutor()->Post(
        [=] {
            if (!GetFrontendMain()) return;
            Ptr<AddTethrixOneItem> const command = new AddTethrixOneItem(clipData, presets);
            if (ZKL::ResultSucceeded(command->Execute()) && command->HasAdded())
                UIUtils::PostUndoRedoCmd(command.get(), true, ZDeed_AddTethrixOne);
        },
        kMilliseconds);
}

}  // namespace RWT::Frontend
