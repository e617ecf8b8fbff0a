#pragma once

#include <vector>

#include "frontend/src/Commands/Command.h"
#include "frontend/src/Commands/OutputFile.h"

namespace RWT::Frontend {

// Outputs that a command takes out of the queue, and that come back as they were: with their ids, into their places,
// and with the source when that has gone too.
class OutputSnapshots {
public:
    // What has gone by itself is passed over.
    void TakeOff(std::vector<ItemIDInfo> const& outputs);
    // What stands in the queue already stays as it is.
    void PutBack() const;

private:
    struct Snapshot {
        UTF8String text;
        OutputFile file;
    };
    std::vector<Snapshot> mSnapshots;
};

}  // namespace RWT::Frontend
