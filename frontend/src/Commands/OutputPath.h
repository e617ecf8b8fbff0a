#pragma once

#include <vector>

#include "platform/encoding/RWTBatch/BatchItem.h"

namespace RWT::Frontend {

// Where an output writes. Commands keep one from before a change, so that undo gives back the very path and not a free
// name beside it.
struct OutputPath {
    UTF16String path;
    UTF16String base;              // without the appended name of the preset
    bool replaceExisting = false;  // the user agreed to lose the file that lies there

    static OutputPath Of(RWTBatch::IBatchItem const& output) {
        return {output.GetOutputPath(), output.GetBaseOutputFilePath(), output.GetReplaceExisting()};
    }
    // False: the output is being encoded, and keeps its own.
    bool GiveTo(RWTBatch::IBatchItem& output) const {
        output.SetOutputPath(path, false);
        if (output.GetOutputPath() != path) return false;
        output.SetBaseOutputFilePath(base);
        output.SetReplaceExisting(replaceExisting);
        return true;
    }
};

// Outputs that began to encode while the user thought about their files. He reads which ones; none: nothing is shown.
void TellUnchangedPaths(std::vector<RWTBatch::IBatchItemRef> const& outputs);

}  // namespace RWT::Frontend
