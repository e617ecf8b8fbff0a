#pragma once

#include <utility>
#include <vector>

#include "frontend/src/Commands/Command.h"

namespace RWT::Frontend {

// Keeps the encoder away from outputs that a dialog is about. At its end they wait again, as they did before; what has
// changed or gone meanwhile is left alone.
class ChangeStatusToSkipFromWaiting {
public:
    explicit ChangeStatusToSkipFromWaiting(std::vector<ItemIDInfo> const& items);
    ~ChangeStatusToSkipFromWaiting();
    ChangeStatusToSkipFromWaiting(ChangeStatusToSkipFromWaiting const&) = delete;
    ChangeStatusToSkipFromWaiting& operator=(ChangeStatusToSkipFromWaiting const&) = delete;

    // False: the encoder had one of them already, or it is gone. Then the dialog does not open.
    bool AllSkipped() const { return mAllSkipped; }

private:
    bool mAllSkipped = true;
    std::vector<std::pair<ItemIDInfo, RWTBatch::BatchItemStatusType>> mPreviousStatus;
};

// The queue stands still while it lives, and then goes on as before, also when the step in between fails. What encoded
// begins anew.
class InterruptedQueue {
public:
    InterruptedQueue();
    ~InterruptedQueue();
    InterruptedQueue(InterruptedQueue const&) = delete;
    InterruptedQueue& operator=(InterruptedQueue const&) = delete;
};

}  // namespace RWT::Frontend
