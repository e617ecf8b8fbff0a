#pragma once

#include <atomic>
#include <memory>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "frontend/src/Presets/PresetRow.h"
#include "platform/core/qelcore/Reachable.h"

namespace RWT::Frontend {

class PresetsUIManager;

// Reads presets on a worker, so that each has a row, and each row says what its file holds. It belongs to the manager.
class PresetPopulation {
public:
    explicit PresetPopulation(PresetsUIManager& manager) : mManager(manager) {}

    // Looks at the files of all rows, and for presets that have none yet.
    void Start();
    void Stop();
    float GetProgress() const { return mRun->progress; }  // 0 to 1
    // The next start reads all presets, also those of rows that are there.
    void TakeRowsAsOld() { mRowsAreOld = true; }
    // Of the user. Calls that come together are answered together: the folder is read once.
    void ReadNewPresets();
    // Of the rows in these groups. `folderNode` is that of the user's presets when there were some.
    void LookAtFiles(PresetRows const& groups, std::int64_t folderNode);
    void UpdateInfo(PresetRow row);
    // Presets were written, and nobody has waited for the disk.
    void FlushFiles();

private:
    // What a worker and the manager both know. The worker never touches the manager.
    struct Run {
        std::atomic<bool> stopped{false};
        std::atomic<float> progress{0};
        qelcore::threads::Gate stepEnded{true};
    };
    // For workers: the call runs on the user-interface thread, unless the manager has gone.
    using Population = qelcore::threads::Link<PresetPopulation>;
    // A preset that a worker has found, with what its row will say.
    struct FoundPreset {
        EncoderHost::ProxyPreset preset;
        PresetInfo info;
    };

    // For a worker: the rows of these presets get their texts, and new presets get rows.
    static void ReadPresets(std::vector<EncoderHost::ProxyPreset> const& presets, bool isSystem, Run const& run,
                            Population const& population);
    void TakePresets(std::vector<FoundPreset> const& found, bool isSystem);

    // ---- PresetPopulationFiles.cpp
    void RemoveRowsOfPresets(std::unordered_set<Guid> const& gone, std::unordered_set<UTF16String> const& files);

    PresetsUIManager& mManager;
    std::shared_ptr<Run> mRun = std::make_shared<Run>();
    bool mRowsAreOld = false;
    bool mIsAskedForNew = false;  // and has not looked yet
    // Rows whose columns a worker fills, by number: a row must not end on a worker.
    std::unordered_map<unsigned, PresetRow> mRowsInUpdate;
    unsigned mLastUpdate = 0;
    qelcore::threads::AsyncExecutor mExecutor;
    qelcore::threads::Reachable<PresetPopulation> mReachable{*this};
};

}  // namespace RWT::Frontend
