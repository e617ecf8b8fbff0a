#pragma once

#include <utility>
#include <vector>

#include "platform/core/ShortNames.h"

namespace RWT::foundation {
struct FileErrorItem {
    UTF16String detail;  // the full path, shown as tool tip
    UTF16String message;
    Result result = ZKL::kResult_OK;
};

enum { kError_Import = 0, kError_AddToStitchedClip = 1, kError_MakeStitchedClip = 2 };

// What the file error dialog lists: file names, and what went wrong with each.
struct FileErrorItemData {
    std::vector<std::pair<UTF16String, FileErrorItem>> entries;
    int errorType = kError_Import;
};
}  // namespace RWT::foundation
