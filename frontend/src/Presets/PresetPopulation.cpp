/*
 * Reads presets on a worker and hands them in portions to the thread that owns the tree. Start
 * makes a new Run, whose flag, progress and gate are shared with the worker, and Stop uses the
 * same Run to end it and wait for it. The worker touches no rows: it filters by a copy of the
 * known IDs, fills FoundPreset entries and sends them through a link to TakePresets.
 * ReadNewPresets takes the same path for user presets that appear later, and UpdateInfo does so
 * for a single row.
 */
#include "frontend/src/Presets/PresetPopulation.h"

#include <optional>
#include <utility>

#include "frontend/src/Presets/PresetManager.h"
#include "frontend/src/Presets/PresetTree.h"
#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/Finally.h"
#include "platform/core/qelcore/FolderChange.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/EncoderHost/PresetManager.h"
#include "platform/encoding/RWTBatch/Presets.h"

namespace RWT::Frontend {
using EncoderHost::ProxyPreset;
using qelcore::debug::RunGuarded;
using qelcore::threads::Gate;

namespace {
std::vector<ProxyPreset> Without(std::unordered_set<Guid> const& known, std::vector<ProxyPreset> presets) {
    std::erase_if(presets, [&](ProxyPreset const& preset) { return known.contains(preset.GetUniqueID()); });
    return presets;
}
}  // namespace

void PresetPopulation::Start() {
    Stop();
    // Each start has its own Run. A worker that outlasts the wait in Stop still sees its own
    // stopped flag and cannot mistake the new run for its own.
    auto const run = mRun = std::make_shared<Run>();
    // Rows of deleted files go before the known IDs are taken, or their presets would be held for
    // present.
    mManager.CheckAndRemoveDeletedPresetsUIItems(false);
    run->stepEnded.Close();
    // When the rows count as old the set is empty, so nothing is filtered out and existing rows
    // are refreshed. The exchange makes this hold for one start only.
    auto known = std::exchange(mRowsAreOld, false) ? std::unordered_set<Guid>() : mManager.GetKnownIDs();
    mExecutor.AsyncCall([run, known = std::move(known), population = mReachable.GetLink()] {
        auto const read = [&](bool isSystem, auto const& getPresets) {
            RunGuarded("Reading presets",
                       [&] { ReadPresets(Without(known, getPresets()), isSystem, *run, population); });
        };
        auto const formats = PresetsUIManager::GetEncoderList(true);
        for (auto const& format : formats) {
            if (run->stopped) break;
            read(true, [&] { return RWTBatch::GetSystemProxyPresets(format); });
            // The formats share the first half: with 5 of them each adds 0.1. The user's presets
            // then bring it from about 0.5 to 1 in one go.
            run->progress = run->progress + 0.5f / float(formats.size());
        }
        read(false, EncoderHost::GetAllUserPresets);
        run->progress = 1;
        run->stepEnded.Open();
    });
}

// A folder on a dead drive must not hold up the end of the program for ever.
void PresetPopulation::Stop() {
    constexpr int kMilliseconds = 2000;
    // The flag has to be set before the wait, as the worker looks at it between presets and opens
    // the gate when it is through.
    mRun->stopped = true;
    mRun->progress = 1;
    mRun->stepEnded.PassThrough(kMilliseconds);
}

void PresetPopulation::ReadNewPresets() {
    // Requests that arrive before the told call has run are covered by it, so a burst of them
    // causes one reading.
    if (std::exchange(mIsAskedForNew, true)) return;
    mReachable.GetLink().Tell([](PresetPopulation& alive) {
        alive.mIsAskedForNew = false;
        alive.mManager.CheckAndRemoveDeletedPresetsUIItems(true);
        // Uses the current Run, so Stop ends this reading too, though it does not wait for it: the
        // gate is closed only in Start.
        alive.mExecutor.AsyncCall(
            [known = alive.mManager.GetKnownIDs(), run = alive.mRun, population = alive.mReachable.GetLink()] {
                ReadPresets(Without(known, EncoderHost::GetAllUserPresets()), false, *run, population);
            });
    });
}

void PresetPopulation::ReadPresets(std::vector<ProxyPreset> const& presets, bool isSystem, Run const& run,
                                   Population const& population) {
    constexpr std::size_t kPortion = 20;
    constexpr int kLongestWait = 1000;
    std::vector<FoundPreset> found;
    // One portion in a turn of the event loop, so that the user's clicks come in between.
    auto const isHandled = std::make_shared<Gate>(true);
    auto const handOn = [&] {
        if (found.empty()) return;
        // Holds the worker back until the previous portion has been taken, but for no more than a
        // second, after which it goes on regardless.
        isHandled->PassThrough(kLongestWait);
        isHandled->Close();
        // Also when the call is dropped.
        auto const end = std::make_shared<qelcore::Finally const>([isHandled] { isHandled->Open(); });
        // The exchange leaves the list empty for the next portion. The call holds the last
        // reference to end, so the gate opens once the call is destroyed.
        population.Tell([found = std::exchange(found, {}), isSystem, end](PresetPopulation& alive) {
            alive.TakePresets(found, isSystem);
        });
    };
    for (ProxyPreset const& preset : presets) {
        // Presets collected but not yet handed on are given up here.
        if (run.stopped) return;
        auto const format = EncoderHost::FindExporter(preset.GetExporterFileType(), preset.GetExporterClassID());
        if (!format || format->IsHidden()) continue;
        FoundPreset next{preset, {}};
        // One that cannot be read does not cost the others.
        RunGuarded("Reading a preset", [&] {
            if (!ReadPresetInfo(preset, preset.GetPresetName(true), next.info)) return;
            // Since the folder was read the user may have put it into another group.
            next.preset = CreateProxyPresetFromPreset(preset.GetPreset(), File(preset.GetPresetFilePath()));
            found.push_back(next);
        });
        // The list grows by one at most in each round, so it cannot jump past 20. For 45 usable
        // presets the portions are 20, 20 and 5, the last sent after the loop.
        if (found.size() == kPortion) handOn();
    }
    handOn();
    if (presets.empty()) return;
    population.Tell([](PresetPopulation& alive) {
        alive.mManager.DoSortTree();  // some may have other names now
        alive.mManager.SaveTreeStructureSoon();
    });
}

void PresetPopulation::TakePresets(std::vector<FoundPreset> const& found, bool isSystem) {
    std::optional<PresetsUI::ScDeferLayoutForOpenAndCloseRow> change;
    if (PresetsUI* const tree = mManager.GetPresetsUITree()) change.emplace(*tree);
    for (auto const& [preset, info] : found) {
        // The user may have changed or removed it meanwhile.
        auto const stamp = qelcore::filesupport::FileStamp::Of(preset.GetPresetFilePath());
        PresetRow const row = mManager.FindRowOfID(preset.GetUniqueID());
        // A file that exists without a row gets one, and a row is refreshed if the file still has
        // the stamp it was read with. In the other cases the find is out of date and dropped.
        if (!row && stamp.Exists())
            mManager.CreateAndAddItem(preset, info.format, isSystem, nullptr, &info);
        else if (row && stamp == info.file)
            mManager.TakePreset(row, preset, info);
    }
}

void PresetPopulation::UpdateInfo(PresetRow row) {
    if (!row || !row->GetNeedsInfoUpdate()) return;
    unsigned const number = ++mLastUpdate;
    // The row waits in this map under a number, and the worker carries only the number.
    mRowsInUpdate[number] = row;
    mExecutor.AsyncCall(
        [number, preset = row->GetProxyPreset(), name = row->GetAliasName(), population = mReachable.GetLink()] {
            PresetInfo info;
            bool const known = ReadPresetInfo(preset, name, info);
            population.Tell([=](PresetPopulation& alive) {
                // Taken out before the checks, so that a failed reading does not leave the row in
                // the map. The extracted entry keeps the row alive until the end of this call.
                auto const update = alive.mRowsInUpdate.extract(number);
                if (!known || !update) return;
                PresetsUIItem& row = *update.mapped();
                // It may stand for another preset by now.
                if (row.GetProxyPreset().GetUniqueID() == preset.GetUniqueID() && row.GetAliasName() == name)
                    row.SetPresetInfo(info);
            });
        });
}

void PresetPopulation::FlushFiles() {
    mExecutor.AsyncCall([] {
        RunGuarded("Writing presets", [] { qelcore::filesupport::FlushDisk(Dir(RWTBatch::GetUserPresetsPath())); });
    });
}

}  // namespace RWT::Frontend
