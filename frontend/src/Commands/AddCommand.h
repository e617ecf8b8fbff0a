#pragma once

#include <cstddef>
#include <functional>
#include <vector>

#include "frontend/src/Commands/AddBatchProgressOperation.h"
#include "frontend/src/Commands/OutputSnapshots.h"
#include "frontend/src/Import/ProjectQueueItems.h"
#include "platform/encoding/RWTBatch/MediaSource.h"

namespace RWT::Frontend {

// Puts sources into the queue, each with one output in the format and preset that were used last. Held by its caller.
class AddCommand : public Command {
public:
    using MediaSources = std::vector<Ref<RWTBatch::IMediaSource>>;
    void SetMediaSources(MediaSources const& sources) { mMediaSources = sources; }
    MediaSources const& GetMediaSources() const { return mMediaSources; }

    // For projects: take the first sequence instead of asking the user; the presets, where the sources have none of
    // their own; and where the result of that first sequence goes.
    void SetSelectFirstItemFromProject(bool selectFirst) { mSelectFirstItemFromProject = selectFirst; }
    void SetPresets(std::vector<Guid> const& presets) { mPresets = presets; }
    void SetOuputPath(UTF8String const& path) { mOutputPath = path; }

    // Hears what went wrong, which else the user reads before Execute returns.
    using ErrorReceiver = std::function<void(foundation::FileErrorItemData const&)>;
    void SetErrorReceiver(ErrorReceiver receive) { mReceiveErrors = std::move(receive); }

    // Returns when the work is done and the user has read what went wrong. Always 0: ask HasAdded.
    Result Execute() override;
    Result RevertAction() override;
    bool IsCurrentlyUndoable() override { return !IsAnyEncoding(mItemIDVec); }
    bool IsCurrentlyRedoable() override { return true; }
    bool HasAdded() const { return !mItemIDVec.empty(); }
    std::vector<ItemIDInfo> const& GetAdded() const { return mItemIDVec; }
    // By the user, while it added.
    bool WasCancelled() const { return mWasCancelled; }

    // The work itself, on the operation's thread.
    virtual void ExecuteAddWith(IAddBatchProgressOperation& operation, foundation::FileErrorItemData& errors);

    static int GetCommandId();
    static UTF16String GetCommandName() { return u"Add"; }

protected:
    struct Encoding {
        EncoderHost::IPresetRef preset;
        ML::IExporterModuleRef exporter;
    };
    // Until the user cancels. What one source throws goes to the errors, and the next one has its turn.
    void ForEachSource(
        IAddBatchProgressOperation& operation, foundation::FileErrorItemData& errors,
        std::function<void(std::size_t index, foundation::FileErrorItemData& errorsOfSource)> const& add);
    // Empty when the source cannot be read; then the errors say why. Or the user has cancelled.
    static RWTBatch::IBatchItemGroupRef CreateNewBatchGroup(Ref<RWTBatch::IMediaSource> source,
                                                            IAddBatchProgressOperation& operation,
                                                            foundation::FileErrorItemData& errors);
    // The group joins the queue with its first output.
    void AddOutput(IAddBatchProgressOperation& operation, RWTBatch::IBatchItemGroupRef group, Encoding const& encoding);

    static bool IsProjectSource(RWTBatch::IMediaSource const& source);
    // Adds what the user chooses in a project, on the main thread, while the caller waits. True when it was anything.
    bool CreateTXBatchItem(IAddBatchProgressOperation& operation, Ref<RWTBatch::IMediaSource> source,
                           std::vector<Guid> const& presets, foundation::FileErrorItemData& errors);
    UTF8String const& GetOutputPath() const { return mOutputPath; }

    // What has come into the queue by this command, so that undo and redo know it.
    void Record(QueuedItems const& added);
    static void AddError(RWTBatch::IMediaSource const& source, Result result, foundation::FileErrorItemData& errors);

private:
    void Import();

    // AddCommandProjects.cpp
    void CreateTXBatchItemIntern(RWTBatch::IMediaSource const& source, std::vector<Guid> const& presetIDs,
                                 foundation::FileErrorItemData& errors, QueuedItems& added);
    void AddChosenSequences(RWTBatch::IMediaSource const& source, Presets const& presets, Exporters const& exporters,
                            foundation::FileErrorItemData& errors, QueuedItems& added);
    void AddFirstSequence(RWTBatch::BatchItemGrClientAppType type, RWTBatch::IMediaSource const& source,
                          Presets const& presets, Exporters const& exporters, foundation::FileErrorItemData& errors,
                          QueuedItems& added);

    // The project that was read last: the next source may be another sequence of it.
    struct LoadedProject {
        UTF16String path;
        Result result;
        Ref<BE::IProject> project;
        Ref<BE::IProjectLoadStatus> status;
    };

    bool mSelectFirstItemFromProject = false, mWasCancelled = false;
    std::vector<Guid> mPresets;
    UTF8String mOutputPath;
    MediaSources mMediaSources;
    ErrorReceiver mReceiveErrors;
    LoadedProject mLoaded;               // only while it adds
    std::vector<ItemIDInfo> mItemIDVec;  // filled by the first run
    OutputSnapshots mSnapshots;
};
using Add = AddCommand;

}  // namespace RWT::Frontend
