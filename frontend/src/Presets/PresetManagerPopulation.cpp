#include <algorithm>
#include <optional>
#include <utility>

#include "frontend/src/Presets/PresetManager.h"
#include "frontend/src/Presets/PresetTree.h"
#include "platform/core/qelcore/Error.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/EncoderHost/PresetManager.h"
#include "platform/encoding/RWTBatch/Presets.h"

// A worker reads presets that have no row yet, or other content than their row says.
namespace RWT::Frontend {
using EncoderHost::ProxyPreset;
using qelcore::threads::Gate;

std::vector<ML::IExporterModuleRef> PresetsUIManager::GetEncoderList(bool withoutHidden) {
    return withoutHidden ? EncoderHost::GetVisibleExporters() : EncoderHost::GetExporters();
}

PresetsUIManager::KnownIDs PresetsUIManager::GetKnownIDs() const {
    KnownIDs known;
    known.reserve(mRowsByID.size());
    for (auto const& [id, row] : mRowsByID) known.insert(id);
    return known;
}

std::vector<ProxyPreset> PresetsUIManager::Without(KnownIDs const& known, std::vector<ProxyPreset> presets) {
    std::erase_if(presets, [&](ProxyPreset const& preset) { return known.contains(preset.GetUniqueID()); });
    return presets;
}

void PresetsUIManager::ReadPresets(std::vector<ProxyPreset> const& presets, bool isSystem, Population const& population,
                                   Manager const& manager) {
    constexpr std::size_t kPortion = 20;
    constexpr int kLongestWait = 1000;
    std::vector<FoundPreset> found;
    // One portion in a turn of the event loop, so that the user's clicks come in between.
    auto const isHandled = std::make_shared<Gate>(true);
    auto const handOn = [&] {
        if (found.empty()) return;
        isHandled->PassThrough(kLongestWait);
        isHandled->Close();
        // Also when the call is dropped.
        std::shared_ptr<void> const end(nullptr, [isHandled](void*) { isHandled->Open(); });
        manager.Tell([found = std::exchange(found, {}), isSystem, end](PresetsUIManager& alive) {
            std::optional<PresetsUI::ScDeferLayoutForOpenAndCloseRow> change;
            if (alive.mPresetsUITree) change.emplace(*alive.mPresetsUITree);
            for (auto const& [preset, info] : found) {
                if (!File(preset.GetPresetFilePath()).Exists()) continue;  // the user may have removed it meanwhile
                if (PresetRow const row = alive.FindRow(preset))
                    row->TakePreset(preset, info);
                else
                    alive.CreateAndAddItem(preset, info.format, isSystem, nullptr, &info);
            }
        });
    };
    for (ProxyPreset const& preset : presets) {
        if (population.stopped) return;
        auto const format = EncoderHost::FindExporter(preset.GetExporterFileType(), preset.GetExporterClassID());
        if (!format || format->IsHidden()) continue;
        FoundPreset next{preset, {}};
        // One that cannot be read does not cost the others.
        qelcore::debug::RunGuarded("Reading a preset", [&] {
            if (ReadPresetInfo(preset, preset.GetPresetName(true), next.info)) found.push_back(next);
        });
        if (found.size() == kPortion) handOn();
    }
    handOn();
    if (presets.empty()) return;
    manager.Tell([](PresetsUIManager& alive) {
        alive.DoSortTree();  // some may have other names now
        alive.SaveTreeStructureSoon();
    });
}

void PresetsUIManager::StartPresetsUpdate() {
    if (mTreeFile != TreeFile::kRead) return ReadTreeStructure();
    StopPresetsUpdate();
    auto const population = mPopulation = std::make_shared<Population>();
    CheckAndRemoveDeletedPresetsUIItems(false);
    population->stepEnded.Close();
    KnownIDs known = std::exchange(mRowsAreOld, false) ? KnownIDs() : GetKnownIDs();
    mUpdateExecutor.AsyncCall([population, known = std::move(known), manager = mReachable.GetLink()] {
        auto const read = [&](bool isSystem, auto const& getPresets) {
            qelcore::debug::RunGuarded("Reading presets",
                                       [&] { ReadPresets(Without(known, getPresets()), isSystem, *population, manager); });
        };
        auto const formats = GetEncoderList(true);
        for (auto const& format : formats) {
            if (population->stopped) break;
            read(true, [&] { return RWTBatch::GetSystemProxyPresets(format); });
            population->progress = population->progress + 0.5f / float(formats.size());
        }
        read(false, EncoderHost::GetAllUserPresets);
        population->progress = 1;
        population->stepEnded.Open();
    });
}

void PresetsUIManager::ReadPresetsAnew() {
    mRowsAreOld = true;
    StartPresetsUpdate();
}

// A folder on a dead drive must not hold up the end of the program for ever.
void PresetsUIManager::StopPresetsUpdate() {
    constexpr int kMilliseconds = 2000;
    mPopulation->stopped = true;
    mPopulation->progress = 1;
    mPopulation->stepEnded.PassThrough(kMilliseconds);
}

PresetRow PresetsUIManager::CreateAndAddItem(ProxyPreset const& preset, UTF16String const& formatName, bool isSystem,
                                             PresetRow parent, PresetInfo const* info) {
    if (FindRow(preset)) return nullptr;
    isSystem = isSystem || CheckIsExtraZorvaneSystemPresetInUserFolder(preset, true);
    PresetRow const row = new PresetsUIItem(mPresetsUITree, preset, formatName, isSystem, PresetsUIItem::kItem_Preset);
    if (info) row->SetPresetInfo(*info);
    return InsertPresetsUIItem(row, FindFolderFor(preset, isSystem, parent)) < 0 ? nullptr : row;
}

PresetRow PresetsUIManager::FindFolderFor(ProxyPreset const& preset, bool isSystem, PresetRow wanted) {
    UTF16String const path = preset.GetFolderDisplayPath();
    if (!isSystem) {
        if (wanted && wanted != mUserPresetsFolder) return wanted;
        PresetRow const folder = GenerateMissingUserFolderFromDisplayPath(path);
        return folder ? folder : mUserPresetsFolder;
    }
    PresetRow folder = wanted ? wanted : GetParentRowForPresetProxy(preset);
    if (!folder) folder = GenerateMissingSystemFolderFromDisplayPath(path);
    if (!folder) folder = mOtherFolder;
    return folder ? folder : mSystemPresetsFolder;
}

void PresetsUIManager::AsyncPresetInfoUpdate(PresetRow row) {
    if (!row || !row->GetNeedsInfoUpdate()) return;
    unsigned const number = ++mLastUpdate;
    mRowsInUpdate[number] = row;
    mUpdateExecutor.AsyncCall(
        [number, preset = row->GetProxyPreset(), name = row->GetAliasName(), manager = mReachable.GetLink()] {
            PresetInfo info;
            bool const known = ReadPresetInfo(preset, name, info);
            manager.Tell([=](PresetsUIManager& alive) {
                auto const update = alive.mRowsInUpdate.extract(number);
                if (!known || !update) return;
                PresetsUIItem& row = *update.mapped();
                // It may stand for another preset by now.
                if (row.GetProxyPreset().GetUniqueID() == preset.GetUniqueID() && row.GetAliasName() == name)
                    row.SetPresetInfo(info);
            });
        });
}

}  // namespace RWT::Frontend
