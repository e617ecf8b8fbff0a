#pragma once

#include <vector>

#include "platform/core/ShortNames.h"

namespace MF {
// a folder, and one file name for each frame
class StillSequence {
public:
    StillSequence() = default;
    StillSequence(Dir const& folder, std::vector<UTF16String> names);
    // with the numbers that follow it
    StillSequence(Dir const& folder, UTF16String const& firstName);
    StillSequence(Dir const& folder, UTF16String const& prefix, UTF16String const& suffix, int first, int last,
                  int digitCount, bool zeroPadded);
    int GetNumberOfFrames() const;
    // full path; the first is 0
    UTF16String GenerateNthFileName(int n) const;
    // with GetNames: what a queue file stores
    Dir const& GetFolder() const;
    std::vector<UTF16String> const& GetNames() const;
};
}  // namespace MF
namespace ML {
// by its extension: png jpg jpeg tif tiff dpx exr tga bmp; either letter case; RWTWatchFolder too
bool CanImportAsStillSequence(UTF16String const& path);
// "/x/take2_0009.png": numbered, "take2_", ".png", 9, 4 digits, zero-padded
struct NumericFileNameParser {
    // The digits right before the extension. More than nine digits are no number (dates, phone pictures).
    static void ParseFileName(UTF16String const& path, bool& numbered, UTF16String& prefix, UTF16String& suffix,
                              int& number, int& digitCount, bool& zeroPadded);
};
struct StillSequenceFactory {
    // up to the first missing number
    static Result MakeNumericStillSequence(Dir const& folder, UTF16String const& startPath,
                                           MF::StillSequence& sequence);
    // same extension, natural order, from that file on
    static Result MakeAlphabeticalStillSequence(Dir const& folder, UTF16String const& startPath,
                                                MF::StillSequence& sequence);
};
}  // namespace ML
