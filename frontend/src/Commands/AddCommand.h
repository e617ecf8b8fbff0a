#pragma once

#include <cstddef>
#include <functional>
#include <vector>

#include "frontend/src/Commands/AddBatchProgressOperation.h"
#include "frontend/src/Commands/Command.h"
#include "platform/encoding/RWTBatch/MediaSource.h"

namespace RWT::Frontend {

// Puts sources into the queue, each with one output in the format and preset that were used last. Held by its caller.
class AddCommand : public Command {
public:
    using MediaSources = std::vector<Ref<RWTBatch::IMediaSource>>;
    void SetMediaSources(MediaSources const& sources) { mMediaSources = sources; }
    MediaSources const& GetMediaSources() const { return mMediaSources; }

    // Returns when the work is done and the user has read what went wrong. Always 0: ask HasAdded.
    Result Execute() override;
    Result RevertAction() override;
    bool IsCurrentlyUndoable() override { return !IsAnyEncoding(mItemIDVec); }
    bool IsCurrentlyRedoable() override { return true; }
    bool HasAdded() const { return !mSnapshots.empty(); }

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
    void ForEachSource(IAddBatchProgressOperation& operation, foundation::FileErrorItemData& errors,
                       std::function<void(std::size_t index)> const& add);
    // Empty when the source cannot be read; then the errors say why.
    static RWTBatch::IBatchItemGroupRef CreateNewBatchGroup(Ref<RWTBatch::IMediaSource> source,
                                                            foundation::FileErrorItemData& errors);
    // The group joins the queue with its first output.
    void AddOutput(RWTBatch::IBatchItemGroupRef group, Encoding const& encoding);

private:
    void Import();
    void RedoAdd();

    // A group with the outputs that it got here, so that redo can bring it back.
    struct Snapshot {
        Guid group;
        UTF8String xml;
    };
    MediaSources mMediaSources;
    std::vector<Snapshot> mSnapshots;    // filled by the first run
    std::vector<ItemIDInfo> mItemIDVec;  // what is in the queue now
};
using Add = AddCommand;

}  // namespace RWT::Frontend
