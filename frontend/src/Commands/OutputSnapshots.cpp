#include "frontend/src/Commands/OutputSnapshots.h"

#include <algorithm>
#include <ranges>

#include "platform/core/qelcore/Error.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/BatchFactory.h"
#include "platform/encoding/RWTBatch/BatchItem.h"
#include "platform/encoding/RWTBatch/BatchItemGroup.h"

namespace RWT::Frontend {
using qelcore::config::Require;
using RWTBatch::GetBatchInstance;
using RWTBatch::IBatchItemGroupRef;
using RWTBatch::IBatchItemRef;

namespace {
// The output alone with its source.
UTF8String Write(IBatchItemRef const& output) {
    IBatchItemGroupRef const snapshot = RWTBatch::BatchFactory::CreateSnapshot(output);
    Require(snapshot, "proxyBatchGroup!=NULL");
    UTF8String text;
    Require(ZKL::ResultSucceeded(Command::WriteBatchItemGroupToString(snapshot, text)), "ZKL::ResultSucceeded(result)");
    return text;
}
}  // namespace

void OutputSnapshots::TakeOff(std::vector<ItemIDInfo> const& outputs) {
    // In queue order: each one comes back when all that stood before it are there.
    struct Place {
        unsigned group, output;
        auto operator<=>(Place const&) const = default;
    };
    std::vector<std::pair<Place, IBatchItemRef>> found;
    for (ItemIDInfo const& entry : outputs)
        if (IBatchItemRef const output = Command::FindOutput(entry))
            found.push_back({{output->GetItemGroup()->GetIndex(), output->GetIndex()}, output});
    std::ranges::sort(found, {}, [](auto const& entry) { return entry.first; });

    // Nothing is taken off before all of it can come back.
    std::vector<UTF8String> texts;
    for (auto const& [place, output] : found) texts.push_back(Write(output));
    mTexts = std::move(texts);
    for (auto const& [place, output] : found | std::views::reverse)
        std::ignore = GetBatchInstance()->RemoveItem(output->GetItemGroup()->GetGuid(), output->GetGuid());
}

void OutputSnapshots::PutBack() const {
    std::vector<IBatchItemGroupRef> snapshots;
    // All are read before the first one goes into the queue.
    for (UTF8String const& text : mTexts) {
        snapshots.push_back(Command::ReadBatchItemGroupFromString(text));
        Require(snapshots.back() && snapshots.back()->GetItemCount() == 1, "batchGrp!=NULL");
    }
    for (IBatchItemGroupRef const& snapshot : snapshots) {
        IBatchItemRef const output = snapshot->GetItemAt(0);
        // Both refuse only what is there already.
        if (IBatchItemGroupRef const group = GetBatchInstance()->GetItemGroup(snapshot->GetGuid()))
            std::ignore = group->InsertItem(output->GetIndex(), output);
        else
            std::ignore = GetBatchInstance()->AddItemGroup(snapshot);
    }
}

}  // namespace RWT::Frontend
