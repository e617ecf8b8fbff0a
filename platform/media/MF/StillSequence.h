#pragma once

#include <vector>

#include "platform/core/ShortNames.h"

namespace MF {
// Pictures that make a film: a folder, and one file name for each frame. What lies in the folder is looked up once,
// when the sequence is made.
class StillSequence {
public:
    StillSequence() = default;
    StillSequence(Dir const& folder, std::vector<UTF16String> names);
    // The picture and the numbers that follow it without a gap.
    StillSequence(Dir const& folder, UTF16String const& firstName);
    // From the first number to the last. Numbers are found in either spelling (a9, a09). A missing one shows the frame
    // before it, so the film keeps its timing; but gaps that would make more than a million frames are closed.
    StillSequence(Dir const& folder, UTF16String const& prefix, UTF16String const& suffix, int first, int last,
                  int digitCount, bool zeroPadded);

    int GetNumberOfFrames() const { return static_cast<int>(mNames.size()); }
    // Full path; the first is 0. Empty when there is no such frame.
    UTF16String GenerateNthFileName(int n) const;
    Dir const& GetFolder() const { return mFolder; }
    std::vector<UTF16String> const& GetNames() const { return mNames; }

private:
    Dir mFolder;
    std::vector<UTF16String> mNames;
};
}  // namespace MF

namespace ML {
// By its extension, in either letter case.
bool CanImportAsStillSequence(UTF16String const& path);

struct NumericFileNameParser {
    // "/x/take2_0009.png": numbered, "take2_", ".png", 9, 4 digits, zero-padded. The digits right before the extension
    // count; more than nine are no number (dates, phone pictures).
    static void ParseFileName(UTF16String const& path, bool& numbered, UTF16String& prefix, UTF16String& suffix,
                              int& number, int& digitCount, bool& zeroPadded);
};

// Negative results: the start file is not there, or has no number to go on from.
struct StillSequenceFactory {
    // up to the first missing number
    static Result MakeNumericStillSequence(Dir const& folder, UTF16String const& startPath,
                                           MF::StillSequence& sequence);
    // The files with the same extension, in natural order, from that one on.
    static Result MakeAlphabeticalStillSequence(Dir const& folder, UTF16String const& startPath,
                                                MF::StillSequence& sequence);
};
}  // namespace ML
