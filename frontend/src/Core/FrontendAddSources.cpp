#include <algorithm>
#include <map>

#include "frontend/src/Commands/AddWithPreset.h"
#include "frontend/src/Commands/Undo.h"
#include "frontend/src/Core/FileOpenDialog.h"
#include "frontend/src/Core/FrontendMain.h"
#include "frontend/src/Core/TextKeys.h"
#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/Presets/PresetManager.h"
#include "frontend/src/Queue/QueueTree.h"
#include "platform/encoding/RWTBatch/Batch.h"

namespace RWT::Frontend {
using ImportUtils::BuildMediaSourceForFiles;
using ImportUtils::MediaSources;

namespace {
void AddWithUndo(MediaSources const& sources, std::vector<Guid> const& presets) {
    Ptr<AddWithPreset> const command = new AddWithPreset(presets);
    command->SetMediaSources(sources);
    if (!ZKL::ResultSucceeded(command->Execute())) return;
    UIUtils::PostUndoRedoCmd(command.get(), true, sources.size() == 1 ? ZDeed_AddFile : ZDeed_AddFiles);
}

RWTBatch::IBatchItemGroupRef GetLastSource() {
    RWTBatch::IBatchRef const queue = RWTBatch::GetBatchInstance();
    unsigned const count = queue->GetItemGroupCount();
    return count == 0 ? RWTBatch::IBatchItemGroupRef() : queue->GetItemGroupAt(count - 1);
}

// A clip of several files can't be copied as one: it is encoded.
Guid GetPresetForStitchedClips(Guid const& usual) {
    auto const preset = Command::GetPreset(usual);
    if (!preset || !preset->IsIngestPreset() || preset->Transcodes()) return usual;
    auto const builtIn = PresetsUIManager::GetDefaultBuildInPreset();
    return builtIn ? builtIn->GetUniqueID() : usual;
}
}  // namespace

void RWTFrontendMain::AddFilesToBatch(std::vector<FileAssetContainer> const& files) {
    DoAddFilesToBatch(
        BuildMediaSourceForFiles(files, {.importAsSequence = ImportUtils::GetPref_ImportAsImageSequence()}));
}

void RWTFrontendMain::AddStitchedFilesToBatch(std::vector<FileAssetContainer> const& files) {
    RWTBatch::IBatchItemGroupRef const before = GetLastSource();
    DoAddFilesToBatch(BuildMediaSourceForFiles(files, {.stitchClips = true}));
    RWTBatch::IBatchItemGroupRef const clip = GetLastSource();
    if (mBatchTree && clip && clip != before) mBatchTree->EditNewStitchClipName(clip->GetGuid());
}

// presets[i] belongs to files[i]. A file that was dropped on several presets comes once for each.
void RWTFrontendMain::AddFilesToBatchWithPresets(std::vector<FileAssetContainer> const& files,
                                                 std::vector<Guid> const& presets) {
    // Sources are built for each preset alone: stills that are joined then always share theirs.
    std::vector<std::pair<Guid, FileAssets>> filesOfPresets;
    for (std::size_t index = 0; index < files.size(); ++index) {
        Guid const preset = index < presets.size() ? presets[index] : PresetsUIManager::GetDefaultPresetID();
        auto place = std::ranges::find(filesOfPresets, preset, &std::pair<Guid, FileAssets>::first);
        if (place == filesOfPresets.end()) place = filesOfPresets.insert(place, {preset, {}});
        place->second.push_back(files[index]);
    }
    struct Pair {
        Ref<RWTBatch::IMediaSource> source;
        Guid preset;
        std::size_t place;
    };
    std::vector<Pair> pairs;
    std::map<UTF16String, std::size_t> places;
    bool const asSequence = ImportUtils::GetPref_ImportAsImageSequence();
    for (auto const& [preset, filesOfPreset] : filesOfPresets)
        for (auto const& source : BuildMediaSourceForFiles(filesOfPreset, {.importAsSequence = asSequence}))
            pairs.push_back({source, preset, places.try_emplace(source->GetFullPath(), places.size()).first->second});
    // The outputs of one source belong together.
    std::ranges::stable_sort(pairs, {}, &Pair::place);

    if (mBatchTree) mBatchTree->DeselectAllRows();
    if (pairs.empty()) return;
    MediaSources sources;
    std::vector<Guid> presetsOfSources;
    for (Pair const& pair : pairs) {
        sources.push_back(pair.source);
        presetsOfSources.push_back(pair.preset);
    }
    AddWithUndo(sources, presetsOfSources);
}

void RWTFrontendMain::DoAddFilesToBatch(MediaSources const& sources) {
    // An open panel attaches its tree.
    if (!mBatchTree) UIUtils::ShowQueueTabPanelFront();
    if (sources.empty() || !mBatchTree || !GetPresetsUIManager()) return;
    mBatchTree->DeselectAllRows();
    Guid const usual = PresetsUIManager::GetDefaultPresetID();
    std::vector<Guid> presets(sources.size(), usual);
    for (std::size_t index = 0; index < sources.size(); ++index)
        if (sources[index]->GetKind() == RWTBatch::kMedia_StitchClip) presets[index] = GetPresetForStitchedClips(usual);
    AddWithUndo(sources, presets);
    UIUtils::SetQueueTabPanelFocus(mBatchTree.get());
}

void RWTFrontendMain::DoAdd() { DoAddFilesToBatch(Dialogs::DisplayFileOpenDialog()); }

bool RWTFrontendMain::OnCommandFileAdd(int) {
    DoAdd();
    return true;
}

}  // namespace RWT::Frontend
