/*
 * Puts sequences of an opened project into the encoding queue. The engine turns the ids into
 * groups, each group gets one output for every preset, and only then do the groups enter the
 * queue. A group with a missing filter or live link media is offered to the live link before its
 * outputs are made. The caller's list grows last, and ids without a sequence are reported once the
 * busy cursor is gone.
 */
#include "frontend/src/Import/ProjectQueueItems.h"

#include "frontend/src/Commands/Command.h"
#include "frontend/src/Core/MessageBoxes.h"
#include "frontend/src/Core/UIUtils.h"
#include "platform/core/qelcore/Debug.h"
#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/BatchFactory.h"
#include "platform/encoding/RWTBatch/BatchItem.h"
#include "platform/encoding/RWTBatch/BatchItemGroup.h"
#include "platform/encoding/RWTBatch/Projects.h"
#include "platform/services/RWTTXClient/RWTTXClient.h"

namespace RWT::Frontend {
using qelcore::ZString;
using qelcore::config::Require;
using RWTBatch::IBatchItemGroupRef;

namespace {
// What cannot be read here comes from the application that made the project.
void HandOverToLiveLink(BE::IProject const& project, IBatchItemGroupRef group) {
    auto const native = group->GetMediaCreator().Query<RWTBatch::IFNKNativeMediaCreator>();
    // Either finding is enough to switch; a group with neither keeps its native reader.
    if (!native->HasMissingFilter() && !native->HasLiveLinkMedia()) return;
    qelcore::debug::Trace("RWTFrontend", 1,
                          native->HasMissingFilter() ? "Found missing filter while importing natively, switching to TX!"
                                                     : "Found TX media while importing natively, switching to TX!");
    if (auto* const logger = qelcore::config::UsageLogger::Get())
        logger->LogEvent("SwitchedToTXFromNative", {}, "True");
    tethrix::SourceInfo source;
    source.file = File(project.GetFilePath());
    source.contentGuid = native->GetSequenceID();
    auto type = RWTBatch::kClient_Editing;
    // Otherwise it stays as it is, and its outputs say what they lack.
    std::ignore = RWTTXClient::RWTTethrixOneManager::Instance().AddProject(source, group, type);
}

// A sequence has no file that could be copied: it gets the usual preset in place of one that only copies.
void ReplaceCopyingPresets(IBatchItemGroupRef group, Presets& presets, Exporters& exporters) {
    // Each format stays and only its preset changes, so the two lists remain paired by index. An
    // empty preset is left empty.
    for (std::size_t index = 0; index < presets.size(); ++index)
        if (presets[index] && !Command::CanTakePreset(*group, *presets[index], true))
            presets[index] = Command::GetDefaultPreset(exporters[index], false, true);
}

// Three ids of which one was found give missing = 2 and so the plural text; exactly one takes the
// singular.
void ShowMissing(std::size_t missing, UTF16String const& project) {
    char const* const text =
        missing == 1 ? "$$$/RWT/Frontend/ProjectLoad/ItemIDNotFoundSingular=@0 sequence identifier is missing in the "
                       "project @1. If you drag and drop sequences from Fennick Pro be sure to save the project first."
                     : "$$$/RWT/Frontend/ProjectLoad/ItemIDNotFound=@0 sequence identifiers are missing in the project "
                       "@1. If you drag and drop sequences from Fennick Pro be sure to save the project first.";
    Dialogs::DisplayStopMessageBox(ZString("$$$/RWT/Frontend/ProjectLoad/ItemIDNotFoundTitle=Source Missing"),
                                   ZString(text, {qelcore::utility::NumberToString(missing), project}));
}
}  // namespace

Result CreateBatchItemsFromGUIDs(Ref<BE::IProject> project, Ref<BE::IProjectLoadStatus> status, Presets const& presets,
                                 Exporters const& exporters, std::list<Guid> const& ids, unsigned& found,
                                 QueuedItems& added) {
    {
        // The inner block ends the busy cursor before ShowMissing opens its message box, and on
        // the early return too.
        UIUtils::BusyCursor const busy;
        std::vector<IBatchItemGroupRef> groups;
        Result const result = RWTBatch::CreateBatchGroupsFromFNKProject(project, status, ids, found, groups);
        if (!ZKL::ResultSucceeded(result)) return result;
        Presets usable = presets;
        Exporters formats = exporters;
        // The first group stands for all: they come from one project, and its answer decides the
        // presets of every group.
        if (!groups.empty()) ReplaceCopyingPresets(groups.front(), usable, formats);
        QueuedItems made;
        // Two sequences and three presets make six pairs, ordered by sequence and then by preset.
        for (IBatchItemGroupRef const& group : groups) {
            HandOverToLiveLink(*project, group);
            for (std::size_t index = 0; index < usable.size(); ++index) {
                auto const item = RWTBatch::BatchFactory::CreateBatchItem(group, formats[index], {}, usable[index]);
                Require(ZKL::ResultSucceeded(group->AddItem(item)), "ZKL::ResultSucceeded(result)");
                made.emplace_back(group, item);
            }
        }
        // A second pass, so that no group is queued before the outputs of all groups exist.
        // Without presets the groups have no items and none is queued.
        for (IBatchItemGroupRef const& group : groups)
            if (group->GetItemCount() > 0)
                Require(ZKL::ResultSucceeded(RWTBatch::GetBatchInstance()->AddItemGroup(group)),
                        "ZKL::ResultSucceeded(result)");
        // Moves the list nodes without copying them; entries that `added` already had stay in
        // front.
        added.splice(added.end(), made);
    }
    // The comparison keeps the unsigned subtraction from wrapping. With an empty id list it is
    // never true, so nothing is reported missing.
    if (found < ids.size()) ShowMissing(ids.size() - found, project->GetName());
    return ZKL::kResult_OK;
}

}  // namespace RWT::Frontend
