#pragma once

#include <set>
#include <vector>

#include "platform/encoding/RWTBatch/ResultFiles.h"

// Which names the copies of sources and results get.
namespace RWTBatch {
// Where the copies of files that belong together go, in this folder. Files from several places may have one name, and
// none takes that of another's copy, nor that of an output of the queue. Only `output`, for which they are copied,
// gives way.
std::vector<UTF16String> GetPlacesOfCopies(std::vector<UTF16String> const& from, UTF16String const& folder,
                                           UTF16String const& output);
// The same when the copy begins, long after anybody could be asked: beside what lies there, when the user has not
// agreed to lose that.
std::vector<UTF16String> TakePlacesOfCopies(std::vector<UTF16String> const& from, UTF16String const& folder,
                                            Output const& output);
// While nobody changes this copy, a later one of the same file may replace it unasked.
void RememberCopy(UTF16String const& place, UTF16String const& from, Output const& output);
// The number in their names, from where on a free one is looked for: those before belong to others. The queue's file
// holds it, so that copies go to their own places also after a restart, when the others are no longer known.
int GetNumberOfCopy(UTF16String const& first, UTF16String const& folder);
void KeepNumberOfCopies(std::vector<UTF16String> const& from, UTF16String const& folder, int number);
// The same for a result, whose copies follow the rule of the results themselves: a file that is there already is
// replaced only when the user has chosen so in the preferences, and one of `sources` never.
UTF16String GetPlaceOfDelivery(UTF16String const& result, UTF16String const& folder, std::set<FileID> const& sources);
// These results are new and have replaced nothing. What was delivered under their names are other films, which may be
// nowhere else by now.
void ForgetCopiesOf(std::vector<UTF16String> const& results);
// What lies already where the next run of the queue will put its copies.
std::vector<UTF16String> FindFilesInPlacesOfCopies();
// The user was asked about these files, and lets them go.
void AgreeToReplaceCopies();
}  // namespace RWTBatch
