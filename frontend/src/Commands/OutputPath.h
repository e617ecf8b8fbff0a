#pragma once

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
    void GiveTo(RWTBatch::IBatchItem& output) const {
        output.SetOutputPath(path, false);
        output.SetBaseOutputFilePath(base);
        output.SetReplaceExisting(replaceExisting);
    }
};

}  // namespace RWT::Frontend
