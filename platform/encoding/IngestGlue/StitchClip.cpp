/*
 * Keeps a clip as an ordered list of files with in and out marks, and turns it into a sequence of
 * cuts or a written project. Files may come in with unknown picture and sound;
 * RefreshIndeterminateFiles fills these in and drops what cannot be read. MakeSequence goes
 * through the same ReadPart, whose cache is shared by all clips under a mutex, so files that have
 * not changed are not read twice. PrivateFolder supplies the folder for the written project and
 * deletes it at the end. SerializeOut and SerializeIn store the list and the name under common
 * keys.
 */
#include "platform/encoding/IngestGlue/StitchClip.h"

#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <iterator>
#include <mutex>
#include <string>
#include <unordered_map>

#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/FileCare.h"
#include "platform/core/qelcore/HeldFolder.h"
#include "platform/core/qelcore/Text.h"
#include "platform/encoding/EncoderHost/Import.h"
#include "platform/media/BE/Project.h"

namespace RWT::IngestGlue {
using namespace qelcore::filesupport;
using foundation::FileErrorItemData;
using qelcore::utility::UTF8to16;

namespace {
void AddError(FileErrorItemData* errors, int type, UTF16String const& path, Result result) {
    if (!errors) return;
    errors->errorType = type;
    errors->entries.push_back(
        {File(path).Name(), {path, EncoderHost::GetImporterErrorStringForResult(result), result}});
}

// Each change of a clip asks for all its files, which may be thousands: one that is as it was is not opened again.
Result ReadFile(UTF16String const& path, BE::IMediaInfoRef& info) {
    struct Known {
        qelcore::filesupport::FileStamp stamp;
        BE::IMediaInfoRef info;
    };
    constexpr std::size_t kMost = 20'000;
    // Mutex and map are never destroyed, so a thread that still runs while the program exits can
    // use them.
    static auto& mutex = *new std::mutex;
    static auto& files = *new std::unordered_map<UTF16String, Known>;
    // The stamp is taken before the file is read. If the file changes in between, the entry holds
    // the older stamp and the next call reads again.
    auto const stamp = qelcore::filesupport::FileStamp::Of(path);
    {
        std::scoped_lock const lock(mutex);
        if (auto const known = files.find(path); known != files.end() && known->second.stamp == stamp) {
            info = known->second.info;
            return ZKL::kResult_OK;
        }
    }
    // Read without the lock, so a slow file does not hold up other threads. Two of them may read
    // the same file; the later one's entry stays. Failures are not kept, so such a file is tried
    // anew each time.
    Result const result = BE::ReadMediaInfo(path, info);
    if (!ZKL::ResultSucceeded(result)) return result;
    std::scoped_lock const lock(mutex);
    if (files.size() >= kMost) files.clear();
    // Callers get the same info object that the map holds. Whoever wants to change it must copy it
    // first, as MakeSequence does.
    files[path] = {stamp, info};
    return result;
}

// A single picture has no length of its own, so it cannot stand in a row of clips.
Result ReadPart(UTF16String const& path, BE::IMediaInfoRef& info) {
    Result const result = ReadFile(path, info);
    if (!ZKL::ResultSucceeded(result)) return result;
    return info->duration > kTime_Zero ? ZKL::kResult_OK : BE::kImport_SinglePicture;
}

// Equal marks include the pair of zeros that GetMarks gives for a whole file, so its answer can go
// straight back into AddFile.
bool IsWholeFile(TickTime in, TickTime out) { return in == kTime_Invalid || out == kTime_Invalid || in == out; }
}  // namespace

PrivateFolder::PrivateFolder() {
    std::error_code error;
    std::filesystem::path const place = std::filesystem::temp_directory_path(error);
    std::string folder = place / "reelwright-XXXXXX";  // nobody else may look into it
    // The error is checked before mkdtemp runs: with an empty place the name would be relative,
    // and the folder would land in the working directory. On return mFolder is still empty, which
    // is how Get reports the failure.
    if (error || !mkdtemp(folder.data())) return;
    mFolder = Dir(UTF8to16(folder));
    qelcore::debug::RunGuarded("Holding a folder", [&] {
        Dir const path = MakeHeldFolderPath(mFolder.Parent(), Guid::CreateUnique());
        mHold = HoldFolder(mFolder, path);
        // Assigned last: if HoldFolder throws, mFolder still names the folder that mkdtemp made.
        mFolder = path;
    });
}

PrivateFolder::~PrivateFolder() {
    // mHold is released after this body, so the folder is still held while it is deleted.
    if (!mFolder.FullPath().empty()) mFolder.Delete();
}

void StitchClip::AddFile(UTF16String const& path, TickTime in, TickTime out, tribool hasVideo, tribool hasAudio) {
    mFiles.push_back({path, in, out, hasVideo, hasAudio});
}

void StitchClip::InsertFile(std::size_t position, UTF16String const& path, TickTime in, TickTime out, tribool hasVideo,
                            tribool hasAudio) {
    // A position past the end appends: with 3 files, 9 becomes 3.
    auto const place = mFiles.begin() + std::min(position, mFiles.size());
    mFiles.insert(place, {path, in, out, hasVideo, hasAudio});
}

void StitchClip::RemoveFile(std::size_t position) {
    if (position < mFiles.size()) mFiles.erase(mFiles.begin() + position);
}

bool StitchClip::ReorderSources(std::size_t position, std::vector<std::size_t> const& ascending,
                                StitchClip& reordered) const {
    // The binary search needs `ascending` sorted, and each index in it should occur once, since
    // the second loop adds a file for each entry. With five files, position 3 and {0, 4}, the
    // loops add 1, 2, then 0, 4, then 3.
    auto const moves = [&](std::size_t index) { return std::ranges::binary_search(ascending, index); };
    std::vector<std::size_t> order;
    for (std::size_t index = 0; index < std::min(position, mFiles.size()); ++index)
        if (!moves(index)) order.push_back(index);
    for (std::size_t index : ascending)
        if (index < mFiles.size()) order.push_back(index);
    for (std::size_t index = position; index < mFiles.size(); ++index)
        if (!moves(index)) order.push_back(index);
    // Sorted means that each file is where it was: moving file 1 in front of file 2 gives 0, 1, 2
    // again. `reordered` is then left untouched.
    if (std::ranges::is_sorted(order)) return false;

    // Copied whole to keep the name, and built aside, so `reordered` may even be this clip.
    StitchClip result = *this;
    result.mFiles.clear();
    for (std::size_t index : order) result.mFiles.push_back(mFiles[index]);
    reordered = std::move(result);
    return true;
}

UTF16String StitchClip::GetFilePath(std::size_t index) const {
    return index < mFiles.size() ? mFiles[index].path : UTF16String();
}
std::pair<TickTime, TickTime> StitchClip::GetMarks(std::size_t index) const {
    if (index >= mFiles.size() || IsWholeFile(mFiles[index].in, mFiles[index].out)) return {kTime_Zero, kTime_Zero};
    return {mFiles[index].in, mFiles[index].out};
}
tribool StitchClip::GetHasVideo(std::size_t index) const {
    return index < mFiles.size() ? mFiles[index].hasVideo : tribool(boost::logic::indeterminate);
}
tribool StitchClip::GetHasAudio(std::size_t index) const {
    return index < mFiles.size() ? mFiles[index].hasAudio : tribool(boost::logic::indeterminate);
}

// An empty name follows the first file, also when another file becomes the first. Setting an empty
// name returns to that.
UTF16String StitchClip::GetDisplayName() const { return mName.empty() ? File(GetFirstFilePath()).GetTitle() : mName; }

void StitchClip::RefreshIndeterminateFiles(FileErrorItemData& errors, std::function<bool()> const& mayGoOn) {
    std::erase_if(mFiles, [&](Part& part) {
        // A no is not remembered: each later file asks again, so `mayGoOn` must stay with its no
        // once it has given it.
        if (mayGoOn && !mayGoOn()) return false;
        // A file with both answers known is not opened here. If it has vanished since,
        // MakeSequence is where that shows.
        if (!boost::logic::indeterminate(part.hasVideo) && !boost::logic::indeterminate(part.hasAudio)) return false;
        BE::IMediaInfoRef info;
        Result const result = ReadPart(part.path, info);
        if (!ZKL::ResultSucceeded(result)) {
            AddError(&errors, foundation::kError_AddToStitchedClip, part.path, result);
            return true;
        }
        part.hasVideo = info->hasVideo;
        part.hasAudio = info->hasAudio;
        return false;
    });
}

BE::ISequenceRef StitchClip::MakeSequence(FileErrorItemData* errors) const {
    std::vector<BE::SequenceCut> cuts;
    // Frame and rate are those of the first file with a picture; a clip without any picture is sound.
    BE::IMediaInfoRef first, firstPicture, firstSound, last;
    for (Part const& part : mFiles) {
        BE::IMediaInfoRef info;
        Result const result = ReadPart(part.path, info);
        if (!ZKL::ResultSucceeded(result)) {
            AddError(errors, foundation::kError_MakeStitchedClip, part.path, result);
            continue;
        }
        if (!first) first = info;
        if (!firstPicture && info->hasVideo) firstPicture = info;
        if (!firstSound && info->hasAudio) firstSound = info;
        bool const whole = IsWholeFile(part.in, part.out);
        // When a file goes on where the last one's cut ran to its end, that cut is shortened to
        // where the new file begins. With clocks at 100 s and 160 s and a last file of 62 s, the
        // cut becomes 160 - 100 - 0 = 60 s. Had it begun at 10 s, it would shrink from 52 s to 50
        // s.
        TickTime const in = whole ? kTime_Zero : part.in;
        // Nobody counts twice what the end of a piece and the beginning of the next one have in common.
        if (last && in == kTime_Zero && cuts.back().in + cuts.back().duration == last->duration &&
            BE::GoesOn(*last, *info))
            cuts.back().duration = info->clock - last->clock - cuts.back().in;
        cuts.push_back({part.path, in, (whole ? info->duration : part.out) - in});
        // Set together with the new cut, so `last` and cuts.back() describe the same file even
        // when an unreadable one was passed over.
        last = info;
    }
    if (cuts.empty()) return {};

    // A copy, because the original belongs to the cache. With at least one cut, `first` is set.
    BE::IMediaInfoRef const form(new BE::IMediaInfo(firstPicture ? *firstPicture : *first));
    form->path.clear();  // it describes no file
    // Sound may come from another file than the picture, so a silent first picture does not make
    // the clip silent.
    form->hasAudio = static_cast<bool>(firstSound);
    form->monoStreams = 0;
    if (firstSound) {
        // Several mono streams count as stereo: four of them give 2 channels, while a single
        // stream with 6 channels keeps 6.
        form->channels = firstSound->monoStreams > 1 ? 2 : firstSound->channels;
        form->sampleRate = firstSound->sampleRate;
    }
    return BE::SequenceFactory::CreateSequence(GetDisplayName(), form, cuts);
}

// The project lies in the folder that `file` owns, so `file` must outlive its use. Judge success
// by the returned sequence: the list can also hold files that were merely passed over.
BE::ISequenceRef StitchClip::MakeTempProjFileForSeq(StackTempFile& file, FileErrorItemData* errors) const {
    BE::ISequenceRef const sequence = MakeSequence(errors);
    if (!sequence) return {};
    Ref<BE::IProject> const project = BE::CreateProject(GetDisplayName());
    project->AddSequence(sequence);
    Result const result = BE::WriteProject(project, File(file.FullPath()));
    if (ZKL::ResultSucceeded(result)) return sequence;
    AddError(errors, foundation::kError_MakeStitchedClip, GetDisplayName(), result);
    return {};
}

namespace {
ImmutableString const kName("Name"), kFile("File"), kPath("Path"), kIn("In"), kOut("Out"), kVideo("Video"),
    kAudio("Audio");

// What is not known is left out.
void WriteAnswer(BE::DataWriter& writer, ImmutableString key, tribool answer) {
    if (!boost::logic::indeterminate(answer)) writer.WriteValue(key, static_cast<bool>(answer));
}
// A missing key becomes indeterminate again, so RefreshIndeterminateFiles will look into that file
// after loading.
tribool ReadAnswer(BE::DataReader const& reader, ImmutableString key) {
    bool answer = false;
    return reader.ReadValue(key, answer) ? tribool(answer) : tribool(boost::logic::indeterminate);
}
}  // namespace

void StitchClip::SerializeOut(BE::DataWriter& writer) const {
    writer.WriteValue(kName, mName);
    for (Part const& part : mFiles) {
        BE::DataWriter element = writer.AppendElement(kFile);
        element.WriteValue(kPath, part.path);
        if (!IsWholeFile(part.in, part.out)) {
            element.WriteValue(kIn, part.in.ticks);
            element.WriteValue(kOut, part.out.ticks);
        }
        WriteAnswer(element, kVideo, part.hasVideo);
        WriteAnswer(element, kAudio, part.hasAudio);
    }
}

void StitchClip::SerializeIn(BE::DataReader const& reader) {
    mFiles.clear();
    reader.ReadValue(kName, mName);
    // Ends at the first number without an element. Paths are taken as they stand; no file is
    // opened here.
    for (unsigned number = 0; BE::DataReader const element = reader.GetElement(number); ++number) {
        Part part;
        element.ReadValue(kPath, part.path);
        element.ReadValue(kIn, part.in.ticks);
        element.ReadValue(kOut, part.out.ticks);
        part.hasVideo = ReadAnswer(element, kVideo);
        part.hasAudio = ReadAnswer(element, kAudio);
        mFiles.push_back(std::move(part));
    }
}
}  // namespace RWT::IngestGlue
