#pragma once

#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/Interface.h"
#include "platform/encoding/RWTBatch/BatchEncoder.h"
#include "platform/encoding/RWTBatch/PostProcess.h"
#include "platform/encoding/RWTBatch/Types.h"

namespace RWTBatch {
// the one queue, made on first use
IBatchRef GetBatchInstance();

class IBatch : public virtual ZKL::ZKLUnknown {
public:
    // adds what the file holds; empty or missing: 0, nothing; app
    virtual Result Load(UTF16String const& path) = 0;
    // in one step; empty path: a failure, no file
    virtual Result Save(UTF16String const& path) = 0;

    virtual unsigned GetItemGroupCount() const = 0;
    // empty when there is none
    virtual IBatchItemGroupRef GetItemGroupAt(unsigned index) const = 0;
    virtual IBatchItemGroupRef GetItemGroup(Guid const& group) const = 0;

    // to the end; one that was there before (undo): to its old place
    virtual Result AddItemGroup(IBatchItemGroupRef group) = 0;
    virtual Result InsertItemGroup(IBatchItemGroupRef group, unsigned index) = 0;
    virtual Result RemoveItemGroup(Guid const& group) = 0;
    virtual Result RemoveItemGroupAt(unsigned index) = 0;
    // with its last output a group leaves the queue
    virtual Result RemoveItem(Guid const& group, Guid const& item) = 0;

    virtual Ref<IBatchEncoder> GetBatchEncoder() const = 0;
    virtual Ref<IPostProcessManager> GetPostProcessManager() const = 0;
    virtual ImmutableString GetStationID() const = 0;
};
}  // namespace RWTBatch
