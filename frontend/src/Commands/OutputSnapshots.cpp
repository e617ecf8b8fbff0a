#include "frontend/src/Commands/OutputSnapshots.h"

#include "platform/core/qelcore/Error.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/BatchFactory.h"
#include "platform/encoding/RWTBatch/BatchItem.h"
#include "platform/encoding/RWTBatch/BatchItemGroup.h"

namespace RWT::Frontend {
using qelcore::config::Require;
using RWTBatch::IBatchItemGroupRef;

void OutputSnapshots::Add(RWTBatch::IBatchItemRef output) {
    IBatchItemGroupRef const proxy = RWTBatch::BatchFactory::CreateSnapshot(output);
    Require(proxy, "proxyBatchGroup!=NULL");
    UTF8String text;
    Require(ZKL::ResultSucceeded(Command::WriteBatchItemGroupToString(proxy, text)), "ZKL::ResultSucceeded(result)");
    mTexts.push_back(std::move(text));
}

void OutputSnapshots::PutBack() const {
    std::vector<IBatchItemGroupRef> snapshots;
    // All are read before the first one goes into the queue.
    for (UTF8String const& text : mTexts) {
        snapshots.push_back(Command::ReadBatchItemGroupFromString(text));
        Require(snapshots.back() && snapshots.back()->GetItemCount() == 1, "batchGrp!=NULL");
    }
    for (IBatchItemGroupRef const& snapshot : snapshots) {
        RWTBatch::IBatchItemRef const output = snapshot->GetItemAt(0);
        // Both refuse only what is there already.
        if (IBatchItemGroupRef const group = RWTBatch::GetBatchInstance()->GetItemGroup(snapshot->GetGuid()))
            std::ignore = group->InsertItem(output->GetIndex(), output);
        else
            std::ignore = RWTBatch::GetBatchInstance()->AddItemGroup(snapshot);
    }
}

}  // namespace RWT::Frontend
