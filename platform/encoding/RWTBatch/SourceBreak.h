#pragma once

#include <functional>
#include <string>

#include "platform/encoding/EncoderHost/Cuts.h"
#include "platform/encoding/RWTBatch/SourceFiles.h"

namespace RWTBatch {
inline constexpr char const* kSourceEndsEarly = "$$$/RWT/Batch/SourceEndsEarly=The source ends after @0 of @1.";

struct ReadingReport {
    std::string error;     // of a disk: "Input/output error"; empty: nobody heard of one
    bool mayHide = false;  // an error may have passed without a word
    std::function<bool()> mayGoOn;
};

// A clip that breaks off is filled up, so that what follows it keeps its place, and the result is as long as a whole
// one. Looks for the first such clip after an encode and tells where it ends. Empty: there is none.
UTF16String DescribeBreak(EncoderHost::Content const& content, SourceFiles const& files, ReadingReport const& report);

// A film that was copied only in part is encoded as far as it goes, where nothing in it tells how long it should be.
// Empty: no file that is used until its end is of this kind.
UTF16String DescribeMissingEnd(EncoderHost::Content const& content, SourceFiles const& files);
}  // namespace RWTBatch
