/*
 * Sorts the files chosen for import, decides which stills belong together and makes the media
 * sources: one per file, one per film of stills, or a single stitched clip.
 * UpdateImportFilesSelection sorts and groups first; BuildMediaSourceFromImportFilesSelection then
 * reads that selection, so both need the same options. Stills become films in two ways: a run that
 * was picked together turns into a range, while a still that stands alone is completed from its
 * folder.
 */
#include "frontend/src/Import/ImportUtils.h"

#include <algorithm>

#include "platform/core/ZKL/PathUtils.h"
#include "platform/encoding/EncoderHost/Import.h"
#include "platform/services/qelmediabrowser/MediaBrowserView.h"

bool PlatformAwareStringCompareInAscendingOrder(UTF16String const& a, UTF16String const& b) {
    using qelcore::utility::CaseInsensitive::NaturalStringLessThan;
    // "IMG1" and "img1" are equal to the natural comparison, so the plain one decides and puts
    // "IMG1" first, as capitals have lower codes. The last test keeps the plain order from
    // contradicting the natural one: "img10" is less than "img2" as plain text, yet must not come
    // first.
    return NaturalStringLessThan(a, b) || (a < b && !NaturalStringLessThan(b, a));
}

namespace RWT::ImportUtils {
using Frontend::FileAssetContainer;
using Frontend::FileAssets;
using RWTBatch::CreateMediaSource;

namespace {
struct NumberedName {
    explicit NumberedName(UTF16String const& path) : folder(File(path).Parent().FullPath()) {
        ML::NumericFileNameParser::ParseFileName(path, isNumbered, prefix, suffix, number, digitCount, zeroPadded);
    }
    // Takes of different folders are different takes, whatever their names.
    bool GoesOnWith(NumberedName const& next) const {
        // The numbers themselves are not compared, so a gap does not end a run: 1, 2 and 5 give
        // one range from 1 to 5.
        return isNumbered && next.isNumbered && prefix == next.prefix && suffix == next.suffix && folder == next.folder;
    }

    UTF16String folder, prefix, suffix;
    bool isNumbered = false, zeroPadded = false;
    int number = 0, digitCount = 0;
};

void FindRuns(FileAssets const& files, ImportFilesSelection& selection) {
    for (std::size_t first = 0; first < files.size();) {
        NumberedName const start(files[first].GetFilePath());
        NumberedName last = start;
        std::size_t end = first + 1;
        for (; end < files.size(); ++end) {
            NumberedName const next(files[end].GetFilePath());
            if (!last.GoesOnWith(next)) break;
            last = next;
        }
        if (end == first + 1)
            selection.mFileAssets.push_back(files[first]);
        else
            selection.mStillRanges.push_back({files[end - 1].GetFilePath(), start.number, last.number});
        first = end;
    }
}

// Empty when there is none.
MF::StillSequence FindSequence(FileAssetContainer const& file, bool forceAlphabetical) {
    MF::StillSequence sequence;
    UTF16String start = file.GetFilePath();
    NumberedName const name(start);
    Dir const folder(name.folder);
    // A numbered name is followed by its number even when alphabetical order is asked for. The
    // factory's result is dropped in both cases, because MakeStillsSource judges by the number of
    // frames.
    if (!name.isNumbered && forceAlphabetical) {
        std::ignore = ML::StillSequenceFactory::MakeAlphabeticalStillSequence(folder, start, sequence);
        return sequence;
    }
    // Whoever picks a frame in the middle means the film from its beginning, when that has the number 0.
    UTF16String const zero = ZKL::PathUtils::AddTrailingSlash(name.folder) + name.prefix +
                             UTF16String(std::size_t(std::max(name.digitCount, 1)), u'0') + name.suffix;
    // For img0057.png, with its four digits, img0000.png is looked for. If that does not exist,
    // the picked frame stays the start.
    if (name.number > 0 && File(zero).Exists()) start = zero;
    std::ignore = ML::StillSequenceFactory::MakeNumericStillSequence(folder, start, sequence);
    return sequence;
}

Ref<RWTBatch::IMediaSource> MakeFileSource(FileAssetContainer const& file) {
    return CreateMediaSource(file.GetFilePath(), file.GetCustomInPoint(), file.GetCustomOutPoint(), file.GetCustomID());
}

Ref<RWTBatch::IMediaSource> MakeStillsSource(FileAssetContainer const& file, bool forceAlphabetical) {
    MF::StillSequence const sequence = FindSequence(file, forceAlphabetical);
    // One frame or none is no film; the file then goes in by itself and keeps its custom id, which
    // the source of a sequence does not get.
    if (sequence.GetNumberOfFrames() <= 1) return MakeFileSource(file);
    return CreateMediaSource(sequence, file.GetCustomInPoint(), file.GetCustomOutPoint());
}

Ref<RWTBatch::IMediaSource> MakeRangeSource(StillImportFileRange const& range) {
    NumberedName const last(range.mFilePath);
    bool const firstIsPadded =
        qelcore::utility::NumberToString(range.mFirstNumber).size() < std::size_t(last.digitCount);
    return CreateMediaSource(MF::StillSequence(Dir(last.folder), last.prefix, last.suffix, range.mFirstNumber,
                                               range.mLastNumber, last.digitCount, last.zeroPadded || firstIsPadded));
}

Ref<RWTBatch::IMediaSource> MakeStitchedSource(FileAssets const& files) {
    using boost::logic::indeterminate;
    IngestGlue::StitchClip clip;
    for (FileAssetContainer const& file : files) {
        // A file without marks passes kTime_Invalid for both points instead of what its getters
        // hold.
        bool const marked = file.HasInOutPoint();
        clip.AddFile(file.GetFilePath(), marked ? file.GetCustomInPoint() : kTime_Invalid,
                     marked ? file.GetCustomOutPoint() : kTime_Invalid, indeterminate, indeterminate);
    }
    clip.FreezeDisplayName();
    return CreateMediaSource(clip);
}
}  // namespace

bool GetPref_ImportAsImageSequence() { return qelmediabrowser::GetImportStillsAsSequence(); }

UTF16String GetFormatNameFromFileName(UTF16String const& path) {
    UTF16String name;
    for (EncoderHost::FileType const& type : EncoderHost::GetSupportedImportFileTypes())
        for (UTF16String const& extension : type.extensions)
            if (ZKL::PathUtils::FileHasExtension(path, u'.' + extension)) name = type.displayName;
    // "Matroska (MKV)"
    name = name.substr(0, name.find(u'('));
    // Cutting before the bracket leaves "Matroska " with its space. A name without a bracket stays
    // whole, since find gives npos.
    if (name.ends_with(u' ')) name.pop_back();
    return name;
}

bool CanMakeSequence(UTF16String const& path) { return ML::CanImportAsStillSequence(path); }

bool FileAssetPathCompareInAscendingOrder(FileAssetContainer const& a, FileAssetContainer const& b) {
    return PlatformAwareStringCompareInAscendingOrder(a.GetFilePath(), b.GetFilePath());
}

void UpdateImportFilesSelection(FileAssets files, ImportFilesSelection& selection, ImportOptions options) {
    selection = {};
    std::ranges::stable_sort(files, FileAssetPathCompareInAscendingOrder);
    // all_of is true for an empty list, hence the test for empty first. It stops at the first file
    // that is no still, so mHasNumberedName counts only together with mCanMakeSequence.
    selection.mCanMakeSequence =
        !files.empty() && !options.stitchClips && std::ranges::all_of(files, [&](FileAssetContainer const& file) {
            if (!CanMakeSequence(file.GetFilePath())) return false;
            if (!selection.mHasNumberedName) selection.mHasNumberedName = NumberedName(file.GetFilePath()).isNumbered;
            return true;
        });
    // With forceAlphabetical the files stay single here, and MakeStillsSource looks for the film
    // of each one later.
    if (selection.mCanMakeSequence && selection.mHasNumberedName && options.importAsSequence &&
        !options.forceAlphabetical)
        FindRuns(files, selection);
    else
        selection.mFileAssets = std::move(files);
}

MediaSources BuildMediaSourceFromImportFilesSelection(ImportFilesSelection const& selection, ImportOptions options) {
    // Stitching reads mFileAssets alone, which holds all files because a selection made with
    // stitchClips has no ranges.
    if (options.stitchClips) return {MakeStitchedSource(selection.mFileAssets)};
    MediaSources sources;
    bool const asSequence = options.importAsSequence && selection.mCanMakeSequence;
    for (FileAssetContainer const& file : selection.mFileAssets)
        sources.push_back(asSequence ? MakeStillsSource(file, options.forceAlphabetical) : MakeFileSource(file));
    for (StillImportFileRange const& range : selection.mStillRanges) sources.push_back(MakeRangeSource(range));
    return sources;
}

MediaSources BuildMediaSourceForFiles(FileAssets const& files, ImportOptions options) {
    // Without this, stitchClips would make a clip of no files.
    if (files.empty()) return {};
    ImportFilesSelection selection;
    UpdateImportFilesSelection(files, selection, options);
    return BuildMediaSourceFromImportFilesSelection(selection, options);
}

MediaSources BuildMediaSourceForFile(FileAssetContainer const& file, ImportOptions options) {
    return BuildMediaSourceForFiles({file}, options);
}

}  // namespace RWT::ImportUtils
