/*
 * Loads a project file and turns sequences or a clip of it into queue items.
 * LoadNativeProjectWithProgress comes first and fills `project` and `status`;
 * SelectItemsFromLoadedProjectDialog then needs both to add items, and asks the user if the given
 * id does not settle which. AddMissingMedia reads the same two to report media files that the
 * project lacks.
 */
#include "frontend/src/Import/NativeProjectLoad.h"

#include <algorithm>
#include <set>

#include "frontend/src/Commands/BatchProgressDialog.h"
#include "frontend/src/Core/FileAssetContainer.h"
#include "frontend/src/Core/Frontend.h"
#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/Import/ChooseItemsFromProjectDialog.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/core/qelcore/Threads.h"
#include "platform/encoding/EncoderHost/Import.h"

namespace RWT::Frontend {
namespace {
// By its own id, or by that of its sequence.
Ref<BE::IProjectItem> FindProjectItem(BE::IProjectItemContainer const& container, Guid const& id) {
    for (Ref<BE::IProjectItem> const& item : container.GetItems()) {
        // Goes down depth first: an item is tested before the contents of its bin, and the first
        // match ends the search.
        BE::ISequenceRef const sequence = BE::ProjectItemUtils::GetSequence(item);
        if (item->GetUniqueID() == id || (sequence && sequence->GetID() == id)) return item;
        if (auto const bin = item.Query<BE::IProjectItemContainer>())
            if (auto const found = FindProjectItem(*bin, id)) return found;
    }
    return {};
}

// A film that stands in the project is a source like any other.
void AddMedia(BE::IMasterClip const& clip) {
    UTF16String const path = clip.GetMedia()->GetFilePath();
    // A file that is gone is passed over silently. The clip's in and out points go along with the
    // path.
    if (File(path).Exists())
        GetFrontendMain()->AddFilesToBatch({FileAssetContainer(path, clip.GetInPoint(), clip.GetOutPoint())});
}
}  // namespace

Result LoadNativeProjectWithProgress(UTF16String const& path, Ref<BE::IProject>& project,
                                     Ref<BE::IProjectLoadStatus>& status) {
    Ref<EncoderHost::LoadFNKProjectOperation> const load(new EncoderHost::LoadFNKProjectOperation(path));
    // The dialog needs the main thread and a window. Without them the pointer is null and the load
    // runs right here, with no progress shown.
    UI_Node* const window =
        qelcore::threads::CurrentThreadIsMainThread() ? UIUtils::GetTopLevelModalOrMainWindow() : nullptr;
    if (window) {
        Ptr<BatchProgressDialog> const dialog = new BatchProgressDialog(
            window, qelcore::ZString("$$$/RWT/Frontend/LoadFNKProjectDialog=Creating Queue Items From Project"),
            load->GetDescription(), load);
        if (!dialog->BeginBatchOperation()) return ZKL::kResult_Failed;
    } else {
        load->StartSynchronous();
    }
    // An exception from the load comes out here, whichever way it ran. The two references are set
    // only after success, so a failed load leaves them as they were.
    load->RethrowError();
    if (!ZKL::ResultSucceeded(load->GetResult())) return load->GetResult();
    project = load->GetProject();
    status = load->GetLoadStatus();
    return load->GetResult();
}

void LoadNativeProjectCallback(UTF16String const& path, Result& result, Ref<BE::IProject>& project,
                               Ref<BE::IProjectLoadStatus>& status) {
    result = LoadNativeProjectWithProgress(path, project, status);
}

Result SelectItemsFromLoadedProjectDialog(Ref<BE::IProject> project, Ref<BE::IProjectLoadStatus> status,
                                          Presets const& presets, Exporters const& exporters, Guid const& item,
                                          QueuedItems& added) {
    if (!project) return ZKL::kResult_OK;
    auto const create = [&](std::list<Guid> const& ids) {
        unsigned found = 0;
        return CreateBatchItemsFromGUIDs(project, status, presets, exporters, ids, found, added);
    };
    auto const sequences = project->GetSequences();
    if (sequences.empty()) return ZKL::kResult_OK;
    // A lone sequence is taken without looking at `item`. If its length is zero nothing is added,
    // which is no error.
    if (sequences.size() == 1) return sequences.front()->GetDuration() == kTime_Zero ? ZKL::kResult_OK : create({});
    // The sequences are tried before the project tree. `item` may also be the id of a project
    // item, which then leads to its sequence or, for a clip, to its media file.
    if (std::ranges::any_of(sequences, [&](auto const& sequence) { return sequence->GetID() == item; }))
        return create({item});
    if (item != Guid()) {
        Ref<BE::IProjectItem> const found = FindProjectItem(*project->GetRootItem(), item);
        if (BE::ISequenceRef const sequence = found ? BE::ProjectItemUtils::GetSequence(found) : BE::ISequenceRef())
            return create({sequence->GetID()});
        if (auto const clip = found ? BE::ProjectItemUtils::GetMasterClip(found) : Ref<BE::IMasterClip>()) {
            AddMedia(*clip);
            return ZKL::kResult_OK;
        }
    }
    Ptr<ChooseItemsFromProjectDialog> const dialog =
        new ChooseItemsFromProjectDialog(UIUtils::GetTopLevelModalOrMainWindow(), project);
    // Leaving without OK gives kResult_Cancelled, whereas OK with nothing chosen is a success that
    // adds nothing.
    if (dialog->RunModal() != 1) return ZKL::kResult_Cancelled;
    std::list<Guid> const chosen = dialog->GetChosenSequenceIDs();
    return chosen.empty() ? ZKL::kResult_OK : create(chosen);
}

void AddMissingMedia(BE::IProject const& project, BE::IProjectLoadStatus const& status,
                     foundation::FileErrorItemData& errors) {
    std::set<UTF16String> told;
    // Starts with what `errors` already holds, so a file that two projects miss is told once, with
    // the name of the first.
    for (auto const& [name, error] : errors.entries) told.insert(error.detail);
    for (UTF16String const& path : status.missingFiles) {
        if (!told.insert(path).second) continue;
        UTF16String const name = File(path).Name();
        UTF16String const message = qelcore::ZString(
            "$$$/RWT/Frontend/ProjectLoad/MediaMissing=The project @0 needs the file @1, which is "
            "missing or cannot be read.",
            {File(project.GetFilePath()).Name(), name});
        errors.entries.push_back({name, {path, message, BE::kImport_FileMissing}});
    }
}

}  // namespace RWT::Frontend
