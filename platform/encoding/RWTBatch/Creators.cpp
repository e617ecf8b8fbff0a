/*
 * Turns a file, numbered stills, a stitched clip or a project's sequence into media info and a
 * sequence, and lists the files behind them. Each creator writes its state with SerializeOut; to
 * restore it, an empty one is made by its registered class and filled by SerializeIn. The free
 * functions at the end tell the creators apart by their type and gather paths without repeats.
 */
#include "platform/encoding/RWTBatch/Creators.h"

#include <algorithm>

#include "platform/encoding/foundation/Preferences.h"
#include "platform/media/qelmediatypes/Timecode.h"

namespace RWTBatch {
namespace {
// The object is default-constructed and holds no source until SerializeIn has run.
template <class T> Ref<ZKL::ZKLUnknown> Make() { return Ref<ZKL::ZKLUnknown>(new T); }

Guid const kFileCreatorClassID = ZKL::RegisterClass(Guid{"0B1B6F53-6B0C-4B5B-9A3E-3C1E2B6E7A01"}, Make<FileCreator>);
Guid const kClipCreatorClassID = ZKL::RegisterClass(Guid{"0B1B6F53-6B0C-4B5B-9A3E-3C1E2B6E7A02"}, Make<ClipCreator>);
Guid const kSequenceCreatorClassID =
    ZKL::RegisterClass(Guid{"0B1B6F53-6B0C-4B5B-9A3E-3C1E2B6E7A03"}, Make<SequenceCreator>);

// Writing and reading share these keys, so a changed one no longer finds values that were stored
// under the old.
ImmutableString const kFileSource("FileSource"), kClipSource("ClipSource"), kSequenceSource("SequenceSource"),
    kFolder("Folder"), kNames("Names"), kName("Name"), kClip("Clip"), kSequence("Sequence");

// For media without a rate of its own.
TimeDisplay GetPreferredTimeDisplay() {
    auto const display = RWT::foundation::CPreferences::GetOr(RWT::foundation::sIndeterminateTimeBasePrefKey);
    return TimeDisplay(display);
}

// Without a sequence the preferred display is the whole answer; with one, it is only handed on
// beside the frame rate.
TimeDisplay GetTimeDisplayOf(BE::ISequenceRef sequence) {
    TimeDisplay const preferred = GetPreferredTimeDisplay();
    if (!sequence) return preferred;
    return GetTimeDisplayForFrameRate(sequence->GetFrameRate(), false, preferred);
}
}  // namespace

// Stills carry no frame rate, so the preferred one is passed in for them; a film is read with its
// own. The sequence is set only when reading succeeded, and the settings stay untouched.
Result FileCreator::CreateMediaInfo(BE::IMediaInfoRef& info, MF::BinaryData&, BE::ISequenceRef& sequence) {
    Result const result = IsStillSequence()
                              ? BE::ReadMediaInfo(mStills, GetFrameRateForTimeDisplay(GetPreferredTimeDisplay()), info)
                              : BE::ReadMediaInfo(mPath, info);
    if (ZKL::ResultSucceeded(result)) sequence = BE::SequenceFactory::CreateSequence(info);
    return result;
}

// For a single file only the path is written. The missing folder is what tells SerializeIn that
// there are no stills.
void FileCreator::SerializeOut(BE::DataWriter& writer) const {
    writer.WriteValue(kPath, mPath);
    if (!IsStillSequence()) return;
    writer.WriteValue(kFolder, mStills.GetFolder().FullPath());
    BE::DataWriter names = writer.OpenObject(kNames);
    for (UTF16String const& name : mStills.GetNames()) names.AppendElement(kName).WriteValue(kName, name);
}

void FileCreator::SerializeIn(unsigned, BE::DataReader& reader) {
    reader.ReadValue(kPath, mPath);
    UTF16String folder;
    if (!reader.ReadValue(kFolder, folder)) return;
    std::vector<UTF16String> names;
    BE::DataReader const list = reader.OpenObject(kNames);
    // The number of names is not stored: the loop ends at the first element that is not there.
    for (unsigned number = 0; BE::DataReader const element = list.GetElement(number); ++number)
        element.ReadValue(kName, names.emplace_back());
    mStills = MF::StillSequence(Dir(folder), std::move(names));
}

Guid FileCreator::GetClassID() const { return kFileCreatorClassID; }
ImmutableString FileCreator::GetClassName() const { return kFileSource; }

// Errors count even if a sequence was made: the first one's result is returned, and info and
// sequence stay as they were. No errors but no sequence either means an empty source.
Result ClipCreator::CreateMediaInfo(BE::IMediaInfoRef& info, MF::BinaryData&, BE::ISequenceRef& sequence) {
    RWT::foundation::FileErrorItemData errors;
    BE::ISequenceRef const made = mClip.MakeSequence(&errors);
    if (!errors.entries.empty()) return errors.entries.front().second.result;
    if (!made) return BE::kImport_SourceEmpty;
    sequence = made;
    info = made->GetMediaInfo();
    return ZKL::kResult_OK;
}

// Makes the sequence anew on each call, so it is not cheap. Errors are dropped here; if nothing
// can be made, the preferred display is returned.
TimeDisplay ClipCreator::GetTimeDisplay() const { return GetTimeDisplayOf(mClip.MakeSequence(nullptr)); }

// The ID is stored because a new object draws a fresh one; without it, the clip would have another
// sequence ID after reading.
void ClipCreator::SerializeOut(BE::DataWriter& writer) const {
    writer.WriteValue(kID, mID);
    BE::DataWriter clip = writer.OpenObject(kClip);
    mClip.SerializeOut(clip);
}

void ClipCreator::SerializeIn(unsigned, BE::DataReader& reader) {
    reader.ReadValue(kID, mID);
    mClip.SerializeIn(reader.OpenObject(kClip));
}

Guid ClipCreator::GetClassID() const { return kClipCreatorClassID; }
ImmutableString ClipCreator::GetClassName() const { return kClipSource; }

// A default-constructed creator has no sequence yet, hence the null checks here and below.
UTF16String SequenceCreator::GetName() const { return mSequence ? mSequence->GetName() : UTF16String(); }
Guid SequenceCreator::GetSequenceID() const { return mSequence ? mSequence->GetID() : Guid(); }
TimeDisplay SequenceCreator::GetTimeDisplay() const { return GetTimeDisplayOf(mSequence); }

// Hands out the sequence it holds, not a new one as ClipCreator does. One without any duration
// counts as empty.
Result SequenceCreator::CreateMediaInfo(BE::IMediaInfoRef& info, MF::BinaryData&, BE::ISequenceRef& sequence) {
    if (!mSequence || mSequence->GetDuration() <= kTime_Zero) return BE::kImport_SourceEmpty;
    sequence = mSequence;
    info = mSequence->GetMediaInfo();
    return ZKL::kResult_OK;
}

void SequenceCreator::SerializeOut(BE::DataWriter& writer) const { writer.WriteObject(kSequence, mSequence); }
void SequenceCreator::SerializeIn(unsigned, BE::DataReader& reader) {
    mSequence = reader.ReadObject(kSequence).Query<BE::ISequence>();
}

Guid SequenceCreator::GetClassID() const { return kSequenceCreatorClassID; }
ImmutableString SequenceCreator::GetClassName() const { return kSequenceSource; }

namespace {
// Keeps the order of first appearance. The search goes through the whole list for each path.
void AddFile(std::vector<UTF16String>& files, UTF16String const& path) {
    if (!path.empty() && std::ranges::find(files, path) == files.end()) files.push_back(path);
}
}  // namespace

// Pictures come first, then the sound tracks: picture cuts from A, B, A and sound from B, C give
// A, B, C.
std::vector<UTF16String> GetFiles(BE::ISequence const& sequence) {
    std::vector<UTF16String> files;
    for (BE::SequenceCut const& cut : sequence.GetPicture()) AddFile(files, cut.path);
    for (auto const& track : sequence.GetSounds())
        for (BE::SequenceCut const& cut : track) AddFile(files, cut.path);
    return files;
}

// The casts come before the type query because ClipCreator calls itself kCreator_File too, just
// like FileCreator.
std::vector<UTF16String> GetFiles(IMediaCreator& creator) {
    std::vector<UTF16String> files;
    if (auto const* file = dynamic_cast<FileCreator*>(&creator)) {
        files.push_back(file->GetPath());
        // Frame 0 is the path already added, so counting starts at 1; a single file has 0 frames
        // and skips the loop. Only neighbours are compared, which spares long sequences a search:
        // a1, a1, a2 gives a1, a2.
        for (int frame = 1; frame < file->GetStills().GetNumberOfFrames(); ++frame) {
            UTF16String const path = file->GetStills().GenerateNthFileName(frame);
            if (path != files.back()) files.push_back(path);
        }
    } else if (auto const* clip = dynamic_cast<ClipCreator*>(&creator)) {
        // Asks the clip for its list and makes no sequence, so one unreadable file does not empty
        // the result.
        for (std::size_t index = 0; index < clip->GetClip().GetNumFiles(); ++index)
            AddFile(files, clip->GetClip().GetFilePath(index));
    } else if (creator.GetMediaCreatorType() == kCreator_Project) {
        BE::IMediaInfoRef info;
        MF::BinaryData settings;
        BE::ISequenceRef sequence;
        // On failure the sequence may be null, so it is followed only after success; otherwise the
        // list stays empty.
        if (ZKL::ResultSucceeded(creator.CreateMediaInfo(info, settings, sequence))) return GetFiles(*sequence);
    }
    return files;
}

// Stills 1, 2, 3 give one group {1, 2, 3}; a clip of A and B gives {A} and {B}. A FileCreator with
// a plain file also takes the second way.
std::vector<std::vector<UTF16String>> GetFilesThatBelongTogether(IMediaCreator& creator) {
    std::vector<UTF16String> const files = GetFiles(creator);
    if (auto const* file = dynamic_cast<FileCreator*>(&creator); file && file->IsStillSequence()) return {files};
    std::vector<std::vector<UTF16String>> single;
    for (UTF16String const& file : files) single.push_back({file});
    return single;
}
}  // namespace RWTBatch
