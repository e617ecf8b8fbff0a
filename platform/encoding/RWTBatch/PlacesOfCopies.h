#pragma once

#include <vector>

#include "platform/encoding/RWTBatch/FileCopy.h"
#include "platform/encoding/RWTBatch/ResultFiles.h"

// Which names the copies of sources and results get. What lies in their folder decides, right when a copy begins: it
// takes the first name where nothing is lost.
namespace RWTBatch {
// Files that belong together, and the folder they are copied to.
struct CopyRequest {
    std::vector<UTF16String> from;
    UTF16String folder;
    UTF16String output;           // the result of this output gives way to the copies; those of others don't
    Guid id = {};                 // of the output, which may replace its own earlier copies
    bool replacesOthers = false;  // also what nobody has let go, but nothing else that this program has put there
    AllSources sources = {};
};
// Without `progress` only sizes and dates are compared, and that is quick.
std::vector<PlaceOfCopy> FindPlacesOfCopies(CopyRequest const& request, ProgressOfFiles const& progress);
// The same for the finished files of an output. Those that are there are replaced when the user wants that of results.
CopyRequest RequestDelivery(std::vector<UTF16String> const& results, UTF16String const& folder);

// Where they will probably go, for rows: the disk is not asked.
std::vector<UTF16String> ExpectPlacesOfCopies(CopyRequest const& request);
// The number in these names. The queue's file holds it, so that nobody is asked about the copies of others after a
// restart, when it is no longer known whose they are.
int GetNumberOfCopies(CopyRequest const& request);
void ExpectNumberOfCopies(CopyRequest const& request, int number);

// What lies already where the next run of the queue will put its copies.
std::vector<UTF16String> FindFilesInPlacesOfCopies();
// The user was asked about these files, and lets them go.
void AgreeToReplaceCopies();
// Copies of a film that has been written on since may be replaced, as long as nobody changes them.
void LetGoOutdated(std::vector<UTF16String> copies);
// These results are about to be replaced, and what was delivered of them goes with them.
void LetGoDelivered(std::vector<UTF16String> const& results, UTF16String const& folder);
}  // namespace RWTBatch
