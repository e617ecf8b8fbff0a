/*
 * Imports dropped clip data into the queue and makes each drop one step of undo.
 * AddTethrixOneItemAfterDrop puts a command in sDrops and posts AddDrops with a delay; AddDrops
 * takes the commands out in order, executes them and posts those that added something. All drops
 * share sDrops and sIsAdding, so a drop that comes during an import is left to the loop already
 * running.
 */
#include "frontend/src/Commands/AddTethrixOneItem.h"

#include <deque>
#include <utility>

#include "frontend/src/Commands/Undo.h"
#include "frontend/src/Core/Frontend.h"
#include "frontend/src/Core/TextKeys.h"
#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/Import/TXSourceImporter.h"
#include "platform/core/qelcore/Error.h"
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
    // The test is for entries, not for the result, since back() needs a list that is not empty.
    if (HasAdded()) RememberLastUsed(GetAdded().back());
    return result;
}

namespace {
// The dialogs of one drop let the time of the next one come: it waits here.
std::deque<Ptr<AddTethrixOneItem>> sDrops;
bool sIsAdding = false;

void AddDrops() {
    // A dialog inside Execute may let this be called again. exchange then gives true, and the
    // inner call leaves its drop to the outer loop instead of importing in the middle of another
    // import.
    if (std::exchange(sIsAdding, true)) return;
    while (!sDrops.empty()) {
        Ptr<AddTethrixOneItem> const command = sDrops.front();
        sDrops.pop_front();
        qelcore::debug::RunGuarded("Adding what was dropped", [&] {
            // A return here ends only this command: the loop goes on with the next drop.
            if (!GetFrontendMain() || !ZKL::ResultSucceeded(command->Execute()) || !command->HasAdded()) return;
            UIUtils::PostUndoRedoCmd(command.get(), true, ZDeed_AddTethrixOne);
        });
    }
    sIsAdding = false;
}
}  // namespace

void AddTethrixOneItemAfterDrop(UTF8String const& clipData, std::vector<Guid> const& presets) {
    constexpr int kMilliseconds = 100;
    sDrops.push_back(new AddTethrixOneItem(clipData, presets));
    qelui::ui::UI_NodeManager::Get()->GetExecutor()->Post(AddDrops, kMilliseconds);
}

}  // namespace RWT::Frontend
