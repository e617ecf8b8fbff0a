#pragma once

#include <cstdint>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/Interface.h"
#include "platform/encoding/RWTBatch/BatchEncoder.h"
#include "platform/encoding/RWTBatch/PostProcess.h"
#include "platform/encoding/RWTBatch/Types.h"

namespace RWTBatch {
// The one queue, made on first use.
IBatchRef GetBatchInstance();

// Sources with their outputs. They join it on any thread and leave it on the main thread. The queue changes first, then
// it says so (Messages.h).
class IBatch : public virtual ZKL::ZKLUnknown {
public:
    // Adds what the file holds; an empty path or a missing file: nothing. What cannot be read is put aside.
    virtual Result Load(UTF16String const& path) = 0;
    // In one step. An empty path is a failure.
    virtual Result Save(UTF16String const& path) = 0;

    // Rises with each change that the queue's file would hold, and now and then without one.
    virtual std::uint64_t GetChangeCount() const = 0;

    virtual unsigned GetItemGroupCount() const = 0;
    // Empty when there is none.
    virtual IBatchItemGroupRef GetItemGroupAt(unsigned index) const = 0;
    virtual IBatchItemGroupRef GetItemGroup(Guid const& group) const = 0;

    // To the end; one that was there before, to its old place.
    virtual Result AddItemGroup(IBatchItemGroupRef group) = 0;
    virtual Result InsertItemGroup(IBatchItemGroupRef group, unsigned index) = 0;
    virtual Result RemoveItemGroup(Guid const& group) = 0;
    virtual Result RemoveItemGroupAt(unsigned index) = 0;
    // All at once, and what encodes goes on. Groups that are gone are passed over. Moved back with the places that they
    // had, the queue is as before.
    virtual void MoveItemGroups(std::vector<NewPlace> const& places) = 0;
    // With its last output a group leaves the queue.
    virtual Result RemoveItem(Guid const& group, Guid const& item) = 0;

    virtual Ref<IBatchEncoder> GetBatchEncoder() const = 0;
    virtual Ref<IPostProcessManager> GetPostProcessManager() const = 0;
    virtual ImmutableString GetStationID() const = 0;
};

// What works through the one queue.
inline Ref<IBatchEncoder> GetEncoder() { return GetBatchInstance()->GetBatchEncoder(); }

// All outputs of the one queue as they are now, source by source.
std::vector<IBatchItemRef> GetOutputs();
}  // namespace RWTBatch
