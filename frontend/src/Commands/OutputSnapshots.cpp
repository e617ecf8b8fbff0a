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
    std::vector<Snapshot> snapshots;
    for (auto const& [place, output] : found) snapshots.push_back({Write(output), OutputFile::Of(*output)});
    mSnapshots = std::move(snapshots);
    for (auto const& [place, output] : found | std::views::reverse)
        std::ignore = GetBatchInstance()->RemoveItem(output->GetItemGroup()->GetGuid(), output->GetGuid());
}

void OutputSnapshots::PutBack() const {
    std::vector<IBatchItemGroupRef> sources;
    // All are read before the first one goes into the queue.
    for (Snapshot const& snapshot : mSnapshots) {
        sources.push_back(Command::ReadBatchItemGroupFromString(snapshot.text));
        Require(sources.back() && sources.back()->GetItemCount() == 1, "batchGrp!=NULL");
    }
    for (std::size_t i = 0; i < sources.size(); ++i) {
        IBatchItemRef const output = sources[i]->GetItemAt(0);
        // Its film may still be on the way to another folder, or have come there meanwhile.
        RWTBatch::EncodeState state = output->GetEncodeState();
        state.delivery = mSnapshots[i].file.encode.delivery;
        output->SetEncodeState(state);
        IBatchItemGroupRef const group = GetBatchInstance()->GetItemGroup(sources[i]->GetGuid());
        // Both refuse only what is there already.
        Result const result =
            group ? group->InsertItem(output->GetIndex(), output) : GetBatchInstance()->AddItemGroup(sources[i]);
        if (ZKL::ResultSucceeded(result)) mSnapshots[i].file.CheckFiles(*output);
    }
}

}  // namespace RWT::Frontend
