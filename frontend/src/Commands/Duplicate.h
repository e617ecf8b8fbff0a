#pragma once

#include <functional>

#include "frontend/src/Commands/OutputSnapshots.h"
#include "frontend/src/Core/UIUtils.h"

namespace RWT::Frontend {

// Makes new outputs out of those in the queue. Undo takes them away; redo brings back the very same ones.
class Duplicate : public Command {
public:
    using Groups = std::vector<RWTBatch::IBatchItemGroupRef>;

    // One copy of each, at the end of its source.
    explicit Duplicate(std::vector<ItemIDInfo> const& outputs);
    // Each source with all its outputs, at the end of the queue.
    explicit Duplicate(Groups const& sources);
    // A copy of the first output for each preset, behind it or at the end of its source.
    Duplicate(std::vector<ItemIDInfo> const& outputs, std::vector<Guid> const& presets, bool appendAtEnd);
    // A new output for each preset, at the end of the source; else each at its beginning.
    Duplicate(RWTBatch::IBatchItemGroupRef source, std::vector<Guid> const& presets, bool appendAtEnd);

    // A source whose file has gone ends the first run with a failure. What was made before it stays.
    Result Execute() override;
    Result RevertAction() override;
    bool IsCurrentlyUndoable() override { return !IsAnyEncoding(mMade); }
    bool IsCurrentlyRedoable() override { return true; }

    static int GetCommandId() { return UIUtils::GetCommandID("Edit.Duplicate"); }
    static UTF16String GetCommandName() { return u"Duplicate"; }

private:
    Result DuplicateOutputs(std::vector<ItemIDInfo> const& outputs);
    Result DuplicateGroups(Groups const& sources);
    Result AddPresets(RWTBatch::IBatchItemGroupRef group, RWTBatch::IBatchItemRef like,
                      std::vector<Guid> const& presets, bool appendAtEnd);
    void CreateDuplicateBatchGroup(RWTBatch::IBatchItemGroupRef source);
    void Insert(RWTBatch::IBatchItemGroupRef group, RWTBatch::IBatchItemRef output, unsigned index);
    void Record(RWTBatch::IBatchItemRef output);

    std::function<Result()> mFirstRun;
    std::vector<ItemIDInfo> mMade;
    OutputSnapshots mSnapshots;
};

}  // namespace RWT::Frontend
