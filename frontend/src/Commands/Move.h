#pragma once

#include "frontend/src/Commands/Command.h"

namespace RWT::Frontend {

// Puts sources into another place of the queue, or outputs into another place of their source, as one block. What
// encodes goes on.
class Move : public Command {
public:
    // In queue order, outputs of one source only. They go in front of `target`, counted as the queue is now.
    Move(std::vector<ItemIDInfo> const& entries, unsigned target, bool groupsMove)
        : mEntries(entries), mTarget(target), mGroupsMove(groupsMove) {}

    Result Execute() override;
    Result RevertAction() override;
    bool IsCurrentlyUndoable() override { return true; }
    bool IsCurrentlyRedoable() override { return true; }
    // False when the entries stand there as one block already.
    bool ChangesOrder() const;

private:
    std::vector<RWTBatch::NewPlace> GetPlaces() const;
    std::vector<RWTBatch::NewPlace> GetPlacesAtTarget(std::vector<RWTBatch::NewPlace> places) const;
    void MoveTo(std::vector<RWTBatch::NewPlace> const& places) const;

    std::vector<ItemIDInfo> mEntries;
    unsigned mTarget;
    bool mGroupsMove;
    std::vector<RWTBatch::NewPlace> mPositionBeforeMove;
};

}  // namespace RWT::Frontend
