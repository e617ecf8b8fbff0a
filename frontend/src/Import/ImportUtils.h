#pragma once

#include <vector>

#include "frontend/src/Core/FileAssetLists.h"
#include "platform/encoding/RWTBatch/MediaSource.h"

// The order in which people expect names: "img2" before "IMG10". Two different texts are never equal.
bool PlatformAwareStringCompareInAscendingOrder(UTF16String const& a, UTF16String const& b);

// Turns files that were chosen for the queue into its sources.
namespace RWT::ImportUtils {

using MediaSources = std::vector<Ref<RWTBatch::IMediaSource>>;

struct ImportOptions {
    bool importAsSequence = false;   // numbered stills become films
    bool forceAlphabetical = false;  // stills without numbers too, in the order of their names
    bool stitchClips = false;        // all files become one clip; the other two count for nothing then
};

// Stills that were picked together, from the first number to the last.
struct StillImportFileRange {
    UTF16String mFilePath;  // of the last one
    int mFirstNumber, mLastNumber;
};

// What was picked, each file either alone or in one range; both lists in the order of the paths.
struct ImportFilesSelection {
    Frontend::FileAssets mFileAssets;
    std::vector<StillImportFileRange> mStillRanges;
    bool mCanMakeSequence = false;  // all of them are stills
    bool mHasNumberedName = false;
};

// The user's setting in the media browser.
bool GetPref_ImportAsImageSequence();
// "QuickTime", by the ending of the name; empty when it is none that can be imported.
UTF16String GetFormatNameFromFileName(UTF16String const& path);
// Whether the file can be one of the pictures of a film.
bool CanMakeSequence(UTF16String const& path);
bool FileAssetPathCompareInAscendingOrder(Frontend::FileAssetContainer const& a, Frontend::FileAssetContainer const& b);

void UpdateImportFilesSelection(Frontend::FileAssets files, ImportFilesSelection& selection, ImportOptions options);
MediaSources BuildMediaSourceFromImportFilesSelection(ImportFilesSelection const& selection, ImportOptions options);
// Both in one go.
MediaSources BuildMediaSourceForFiles(Frontend::FileAssets const& files, ImportOptions options);
MediaSources BuildMediaSourceForFile(Frontend::FileAssetContainer const& file, ImportOptions options);

}  // namespace RWT::ImportUtils
