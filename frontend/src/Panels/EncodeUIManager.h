#pragma once

#include "platform/core/ShortNames.h"
#include "platform/encoding/RWTBatch/BatchEncoder.h"

namespace RWT::Frontend {

// Measures how long the queue has been encoding and estimates how long it still takes.
class EncodeUIManager : public virtual RefCountedObject {
public:
    void Initialize(Ref<RWTBatch::IBatchEncoder> encoder);
};

}  // namespace RWT::Frontend
