/*
 * Two guards that act on the encoder for the length of a scope, one on single outputs and one on
 * the whole queue. Their destructors do the undoing inside RunGuarded.
 */
#include "frontend/src/Queue/SkipHold.h"

#include "frontend/src/Core/UIUtils.h"
#include "platform/core/qelcore/Error.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/HoldOutput.h"

namespace RWT::Frontend {
using RWTBatch::IBatchItemRef;

ChangeStatusToSkipFromWaiting::ChangeStatusToSkipFromWaiting(std::vector<ItemIDInfo> const& items) {
    for (ItemIDInfo const& item : items) {
        IBatchItemRef const output = Command::FindOutput(item);
        if (output) {
            // The status is noted before the hold changes it, as the destructor needs the old one.
            mPreviousStatus.emplace_back(item, output->GetStatus());
            RWTBatch::HoldOutput(output);
        }
        mAllSkipped = output && output->GetStatus() == RWTBatch::kStatus_Skipped;
        // Stops at the first output that cannot be held. Those held before it are already noted
        // and get their status back in the destructor. An empty list counts as all skipped.
        if (!mAllSkipped) return;
    }
}

ChangeStatusToSkipFromWaiting::~ChangeStatusToSkipFromWaiting() {
    qelcore::debug::RunGuarded("End of a dialog about outputs", [this] {
        for (auto const& [item, status] : mPreviousStatus) {
            IBatchItemRef const output = Command::FindOutput(item);
            if (output && output->GetStatus() == RWTBatch::kStatus_Skipped) output->SetStatus(status);
        }
    });
}

InterruptedQueue::InterruptedQueue() {
    UIUtils::BusyCursor const busy;
    RWTBatch::GetEncoder()->Interrupt();
}

InterruptedQueue::~InterruptedQueue() {
    qelcore::debug::RunGuarded("The queue goes on", [] { RWTBatch::GetEncoder()->GoOn(); });
}

}  // namespace RWT::Frontend
