#pragma once

#include <vector>

#include "frontend/src/Commands/Command.h"

namespace RWT::Frontend {

// Outputs as texts, each alone with its source, so that they come back as they were: with their ids, into their places,
// and with the source when that has gone too.
class OutputSnapshots {
public:
    // While it is in the queue.
    void Add(RWTBatch::IBatchItemRef output);
    bool IsEmpty() const { return mTexts.empty(); }
    // In the order of their adding. What stands in the queue already stays as it is.
    void PutBack() const;

private:
    std::vector<UTF8String> mTexts;
};

}  // namespace RWT::Frontend
