/*
 * Keeps one output of the queue: its format, preset, path, status, last result and the steps that
 * follow the encode. The state is shared between threads under the queue's lock; a method with a
 * QueueLock parameter relies on the caller's, and the lock may be taken again by a thread that has
 * it. New formats and presets go through Change, which looks for a free name without the lock and
 * then checks again that the output may still be edited. Names are reserved before an output takes
 * them and given back when it drops them or is destroyed. Listeners hear of changes through the
 * lock, on the output's station or its group's.
 */
#include "platform/encoding/RWTBatch/Output.h"

#include <algorithm>
#include <boost/algorithm/string/join.hpp>
#include <utility>

#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/AskDisk.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/EncoderHost/Import.h"
#include "platform/encoding/EncoderHost/PresetManager.h"
#include "platform/encoding/RWTBatch/Creators.h"
#include "platform/encoding/RWTBatch/Encoder.h"
#include "platform/encoding/RWTBatch/Group.h"
#include "platform/encoding/RWTBatch/HoldOutput.h"
#include "platform/encoding/RWTBatch/Messages.h"
#include "platform/encoding/RWTBatch/PlacesOfCopies.h"
#include "platform/encoding/RWTBatch/PostProcessManager.h"
#include "platform/encoding/RWTBatch/Presets.h"
#include "platform/encoding/foundation/AppUtils.h"
#include "platform/encoding/foundation/Preferences.h"

namespace RWTBatch {
using RWT::foundation::CPreferences;
namespace UniqueName = RWT::foundation::AppUtils::PathUtils::UniqueName;
namespace AppendPresetNameUtils = RWT::foundation::AppUtils::AppendPresetNameUtils;

namespace {
bool AppendsPresetName() { return CPreferences::GetOr(RWT::foundation::sAppendPresetNameToFilename); }

// The extension comes without its dot: /a/Film.mov with mp4 gives /a/Film.mp4.
UTF16String WithExtension(UTF16String const& path, UTF16String const& extension) {
    UTF16String const old = ZKL::PathUtils::GetExtensionPart(path);
    return path.substr(0, path.size() - old.size()) + u'.' + extension;
}

// The path under the new format's ending and the new preset's name. Only a name that was appended is changed.
UTF16String RenameForPreset(UTF16String const& path, UTF16String const& basePath, UTF16String const& presetName) {
    UTF16String const base = File(basePath).GetTitle();
    // The underscore matters: with the base Film, a title Film_Web counts as one with a preset
    // name, Filmed does not.
    if (base.empty() || !AppendsPresetName() || !File(path).GetTitle().starts_with(base + u'_')) return path;
    // Folder and ending come from the present path and only the title from the base, so
    // Film_Old.mp4 is first cut back to Film.mp4.
    UTF16String const plain = ZKL::PathUtils::AddTrailingSlash(File(path).Parent().FullPath()) + base +
                              ZKL::PathUtils::GetExtensionPart(path);
    return AppendPresetNameUtils::GetOutputFilePath(plain, presetName);
}
}  // namespace

bool Belongs(EncoderHost::IPresetRef const& preset, Ref<ML::IExporterModule> const& format) {
    return preset->GetExporterClassID() == format->GetClassID() &&
           preset->GetExporterFileType() == format->GetFileType();
}

// Names stay in the order of their first appearance, and each is listed once: MP4, MOV, MP4 gives
// "MP4, MOV".
UTF16String SummarizeFormats(std::vector<Ref<ML::IExporterModule>> const& formats) {
    std::vector<UTF16String> names;
    for (auto const& format : formats)
        if (UTF16String const name = format->GetDisplayName(); std::ranges::find(names, name) == names.end())
            names.push_back(name);
    return boost::algorithm::join(names, u", ");
}

UTF16String SummarizeOutputs(std::size_t count) {
    return count == 1 ? qelcore::ZString("$$$/RWT/Batch/OneOutput=1 output")
                      : qelcore::ZString("$$$/RWT/Batch/Outputs=@0 outputs", {qelcore::utility::NumberToString(count)});
}

// Sets nothing but the group. Whoever uses it has to fill in the rest, as CopyFor does.
Output::Output(std::shared_ptr<GroupState> group) { mState.group = std::move(group); }

// The path must already be reserved, as MakeOutputPath leaves it: the reservation is taken over
// here, not made, and the destructor releases it.
Output::Output(std::shared_ptr<GroupState> group, Ref<ML::IExporterModule> format, EncoderHost::IPresetRef preset,
               UTF16String const& path, UTF16String const& basePath)
    : Output(std::move(group)) {
    mState.id = Guid::CreateUnique();
    mState.format = format;
    mState.preset = preset;
    mState.path = path;
    // An empty base means that it equals the path; GetBaseOutputFilePath puts the path in its
    // place.
    if (basePath != path) mState.basePath = basePath;
    UniqueName::TakeOverName(path);
    mState.nameReserved = true;

    auto const options = CPreferences::GetOr(RWT::foundation::sKeyXMPExportOptions);
    mState.metadataSettings.options = std::uint32_t(options);
    mState.metadataSettings.exportTemplate = CPreferences::GetOr(RWT::foundation::sKeyTopLevelThinningTemplateFilePath);
    mState.metadataSettings.preservationRule = CPreferences::GetOr(RWT::foundation::sKeyPantryThinningTemplateFilePath);

    QueueLock lock;
    // Equal in and out stand for the whole file, so the info then keeps its default range.
    if (mState.group->range.in != mState.group->range.out) {
        mState.info.rangeKind = kRange_SourceInOut;
        mState.info.ranges[kRange_SourceInOut] = mState.group->range;
    }
    FollowDeliveryFolder(lock);
}

Output::~Output() {
    if (mState.nameReserved) UniqueName::ReleaseName(mState.path);
    // A station is registered only when somebody asks for it, so there may be none to dispose of.
    if (mState.station != ImmutableString()) ZKL::StationRegistry::DisposeStation(mState.station);
}

// The same status again does nothing and tells nobody. The new status is set before the messages
// are told, so a listener who asks finds it.
void Output::ChangeStatus(QueueLock& lock, BatchItemStatusType status) {
    if (mState.status == status) return;
    mState.status = status;
    mState.waitsForRoom = false;
    // Any real change ends a dialog's hold. The encoder passed over the output while it was held,
    // so it is told to look again.
    if (std::exchange(mState.held, false)) Encoder::Get().NextLater();
    lock.Tell(mState.station, BatchItemStatusMessage{status});
    lock.Tell(mState.group->station, BatchItemGroupStatusMessage{mState.group->id});
    if (status == kStatus_Encoding) PostProcessManager::Rewind(lock, *this);
    if (status == kStatus_Automatic && mState.group->queued) Encoder::Get().LookForAutomatic();
}

// Copying comes first and counts for one half, encoding for the other: 0.5 gives 0.25 while
// copying and 0.75 while encoding. An output that does just one of them shows the value as it is.
void Output::SetProgress(QueueLock const&, float progress) {
    bool const doesBoth = CopiesSource() && mState.preset->Transcodes();
    mState.progress = doesBoth ? (progress + (mState.copying ? 0.f : 1.f)) / 2 : progress;
}

// The new path must already be reserved by the caller; the old one is released here. A permission
// to replace an existing file was meant for the old name and ends with it.
void Output::TakeName(QueueLock& lock, UTF16String const& path, UTF16String const& unnumbered) {
    // This has to come before the path changes, since it releases whatever mState.path holds.
    ReserveName(lock, false);
    mState.nameReserved = true;
    mState.replaceExisting = false;
    mState.path = path;
    // The unnumbered name is stored only where it cannot be worked out from the path and the
    // present base.
    if (!unnumbered.empty() && GetUnnumberedPath(lock) != unnumbered) mState.basePath = unnumbered;
    lock.Tell(mState.station, OutputFileNameMessage{path, GetBaseOutputFilePath()});
}

UTF16String Output::GetUnnumberedPath(QueueLock const&) const {
    UTF16String const& path = mState.path;
    // Without a base nobody can tell whether the 2 in Film_2 was added or belongs to the title.
    if (mState.basePath.empty()) return path;
    // The number may also stand behind the preset's name: in Film_Web_2 the rest after Film is no
    // number, but the rest after Film_Web is.
    UTF16String const named = AppendPresetNameUtils::GetOutputFilePath(mState.basePath, mState.preset->GetName());
    for (UTF16String const& base : {mState.basePath, named}) {
        UTF16String const title = File(base).GetTitle(), numbered = File(path).GetTitle();
        if (!numbered.starts_with(title + u'_')) continue;
        std::size_t const number = title.size() + 1;
        // At least one digit has to follow the underscore and nothing else, so Film_ and Film_2b
        // stay as they are.
        if (numbered.size() > number && numbered.find_first_not_of(u"0123456789", number) == UTF16String::npos)
            return ZKL::PathUtils::AddTrailingSlash(File(path).Parent().FullPath()) + title + File(path).GetExtension();
    }
    return path;
}

// Acts only on a real change, so repeated calls neither reserve nor release the name twice.
void Output::ReserveName(QueueLock const&, bool reserve) {
    if (mState.nameReserved == reserve) return;
    mState.nameReserved = reserve;
    if (reserve)
        UniqueName::ReserveName(mState.path);
    else
        UniqueName::ReleaseName(mState.path);
}

// The copy keeps the id, path, result and steps of the original, but gets its own preset object
// and belongs to the given group.
Ref<Output> Output::CopyFor(std::shared_ptr<GroupState> group) const {
    EncoderHost::IPresetRef const preset = GetPreset()->Copy(true);
    QueueLock const lock;
    Ref<Output> const copy(new Output(std::move(group)));
    // Assigning the whole state overwrites the group that the constructor has set, so it is kept
    // aside and put back.
    auto const ownGroup = copy->mState.group;
    copy->mState = mState;
    copy->mState.group = ownGroup;
    copy->mState.preset = preset;
    // The copy registers its own station when asked. With the same one, whichever output goes
    // first would dispose of it for both.
    copy->mState.station = {};
    // The reservation stays with the original; otherwise the copy's destructor would release a
    // name that is still in use. Who puts the copy to use reserves it with ReserveName.
    copy->mState.nameReserved = false;
    return copy;
}

Guid Output::GetGuid() const { return mState.id; }

unsigned Output::GetIndex() const {
    QueueLock const lock;
    return mState.index;
}

IBatchItemGroupRef Output::GetItemGroup() const {
    QueueLock const lock;
    return Group::Of(mState.group);
}

ImmutableString Output::GetStationID() const {
    QueueLock const lock;
    // Registered at the first call, under the lock, so that two threads cannot end up with
    // different stations.
    auto& station = const_cast<ImmutableString&>(mState.station);
    if (station == ImmutableString()) station = ZKL::StationRegistry::RegisterUniqueStation();
    return station;
}

BatchItemStatusType Output::GetStatus() const {
    QueueLock const lock;
    return mState.status;
}

// From outside, an output can neither be put into an encoding status nor taken out of one; such
// calls are ignored.
void Output::SetStatus(BatchItemStatusType status) {
    QueueLock lock;
    if (!Encodes(status) && !Encodes(mState.status)) ChangeStatus(lock, status);
}

// Does nothing to an output that is being encoded, or that is skipped already: a user's own skip
// must not turn into a hold that passes.
void HoldOutput(IBatchItemRef const& output) {
    auto const held = output.Query<Output>();
    if (!held) return;
    QueueLock lock;
    OutputState& state = held->Locked(lock);
    if (Encodes(state.status) || state.status == kStatus_Skipped) return;
    // GetLastingStatus gives this one as long as the hold lasts.
    state.waitedAs = state.status;
    held->ChangeStatus(lock, kStatus_Skipped);
    // Set after ChangeStatus, which clears the flag; set before it, the hold would end at once.
    state.held = true;
}

// Encoding and being held both pass, so in their place this gives the status that the output had
// while it waited.
BatchItemStatusType Output::GetLastingStatus(QueueLock const&) const {
    return Encodes(mState.status) || mState.held ? mState.waitedAs : mState.status;
}

// During an encode the result fields belong to the new run, so the ones from before it are given.
// Otherwise the state is cut down to its LastEncode part.
EncodeState Output::GetEncodeState() const {
    QueueLock const lock;
    return {GetLastingStatus(lock), Encodes(mState.status) ? mState.lastBefore : mState, FindCopyStep()};
}

// Puts back what GetEncodeState gave. Ignored while the output is being encoded, or if the given
// status is an encoding one.
void Output::SetEncodeState(EncodeState const& state) {
    QueueLock lock;
    if (Encodes(mState.status) || Encodes(state.status)) return;
    // Only the LastEncode part is replaced; path, preset and settings stay as they are now.
    static_cast<LastEncode&>(mState) = state.last;
    // The delivery of another encode may still run; this output has nothing to do with it any more.
    if (auto const step = FindCopyStep(); step && step != state.delivery) {
        // Without a recorded delivery a fresh step for the same folder takes the place of the old
        // one, so there is still one copy step.
        RemovePostProcessItem(step);
        AddPostProcessItem(state.delivery ? state.delivery : CreateCopyStep(step->GetDestination()));
    }
    // An open dialog keeps its hold on what waits.
    if (state.status != GetLastingStatus(lock)) ChangeStatus(lock, state.status);
    // Told even if the status stays the same, since the result behind it may be another one now.
    lock.Tell(mState.station, BatchItemErrorEventMessage{});
}

bool Output::IsEditable() const {
    QueueLock const lock;
    return !Encodes(mState.status) && !mState.fetching;
}

int Output::GetPreEncodingState() const {
    QueueLock const lock;
    return mState.fetching ? 1 : 0;
}

// The stored value counts only during an encode. Otherwise a finished output gives 1 and every
// other one 0, a failed one too.
float Output::GetProgress() const {
    QueueLock const lock;
    if (Encodes(mState.status)) return mState.progress;
    return IsDone(mState.status) ? 1 : 0;
}

double Output::GetEncodingTime() const {
    QueueLock const lock;
    return mState.encodingTime;
}

// The text belongs to the status with which the last encode ended. An output that failed and was
// then skipped shows none.
UTF16String Output::GetErrorText() const {
    QueueLock const lock;
    // What is reset keeps its last result, in case the reset is taken back.
    return !Waits(mState.status) && mState.status == mState.result ? mState.errorText : UTF16String();
}

// Both have to agree: the preset asks for copies, and the group's source must be one that can be
// copied.
bool Output::CopiesSource() const {
    QueueLock const lock;
    return mState.preset->CopiesSource() && GetItemGroup()->CanIngest();
}

bool Output::IsIngestJob() const {
    QueueLock const lock;
    return mState.copying || IsExcludedFromFolderChange();
}

Ref<ML::IExporterModule> Output::GetExporter() const {
    QueueLock const lock;
    return mState.format;
}

// The caller gets the object itself and may change it, so a preset that is shared with others is
// copied at the first call. Later calls give that same copy.
EncoderHost::IPresetRef Output::GetPreset() const {
    QueueLock const lock;
    auto& state = const_cast<OutputState&>(mState);
    if (std::exchange(state.sharesPreset, false)) state.preset = state.preset->Copy(true);
    return mState.preset;
}

// The format's first preset comes with it, since the old one belongs to another format. A format
// without presets is refused.
Result Output::SetExporter(Ref<ML::IExporterModule> format) {
    if (!format) return ZKL::kResult_Error;
    EncoderHost::IPresetRef const preset = GetFirstPreset(format);
    return preset ? Change(format, preset) : ML::eExporterIncompatibleVideoCodec;
}

// The preset must fit the present format; for another format SetExporter has to come first.
Result Output::SetPreset(EncoderHost::IPresetRef preset) {
    if (!preset) return ZKL::kResult_Error;
    Ref<ML::IExporterModule> const format = GetExporter();
    return Belongs(preset, format) ? Change(format, preset) : EncoderHost::kExport_PresetMismatch;
}

// Works out the path and base for a format and preset without reserving anything or looking
// whether the name is free. The ending is changed first, then the preset's name.
Output::Name Output::GetNameWith(Ref<ML::IExporterModule> const& format, EncoderHost::IPreset const& preset) const {
    Name name{GetOutputPath(), GetBaseOutputFilePath()};
    // A path that already has the new ending keeps its number.
    if (format != GetExporter() && !ZKL::PathUtils::FileHasExtension(name.path, u'.' + format->GetFileExtension())) {
        // Where another ending makes the plain name free, it needs no number any more.
        name.path = WithExtension(GetUnnumberedPath(QueueLock()), format->GetFileExtension());
        // The base gets the new ending too, so that path and base still match in Change and
        // RenameForPreset.
        if (!name.base.empty()) name.base = WithExtension(name.base, format->GetFileExtension());
    }
    name.path = RenameForPreset(name.path, name.base, preset.GetName());
    return name;
}

// The name comes back reserved. The caller has to hand it to TakeName or release it.
UTF16String Output::ReserveFreeName(UTF16String const& path) const {
    return UniqueName::GenerateAutomaticFileName(path, ZKL::PathUtils::GetExtensionPart(path),
                                                 GetItemGroup()->GetSourceFile());
}

// A forecast of the path that Change would choose. An unknown format or the same preset gives the
// present path.
UTF16String Output::GetOutputPathWith(EncoderHost::IPresetRef preset) const {
    auto const format = EncoderHost::FindExporter(*preset);
    UTF16String const now = GetOutputPath();
    if (!format || EncoderHost::IsSamePreset(*preset, *GetPreset())) return now;
    UTF16String const path = GetNameWith(format, *preset).path;
    if (path == now) return now;
    // Searching reserves the name, but nobody takes it here, so it is released at once and may be
    // gone by the time of the change.
    UTF16String const free = ReserveFreeName(path);
    UniqueName::ReleaseName(free);
    return free;
}

Result Output::Change(Ref<ML::IExporterModule> format, EncoderHost::IPresetRef preset) {
    if (!IsEditable()) return EncoderHost::kExport_IsBeingEncoded;
    bool const newFormat = format != GetExporter();
    // A preset from outside is copied, so that later changes to it do not reach this output. The
    // output's own object is kept.
    if (preset != GetPreset()) preset = preset->Copy(true);

    UTF16String const oldPath = GetOutputPath();
    auto [path, base] = GetNameWith(format, *preset);
    // The name is looked for on disk, so not under the lock.
    if (path != oldPath) path = ReserveFreeName(path);

    QueueLock lock;
    if (!IsEditable()) {
        // The encoder may have taken the output during the search; unless released, the new name
        // would stay blocked.
        if (path != oldPath) UniqueName::ReleaseName(path);
        return EncoderHost::kExport_IsBeingEncoded;
    }
    mState.format = format;
    mState.preset = preset;
    mState.sharesPreset = false;
    // What a reset output keeps was made with other settings.
    if (Waits(GetLastingStatus(lock))) static_cast<LastEncode&>(mState) = {};
    if (newFormat) lock.Tell(mState.station, FormatNameMessage{format->GetDisplayName()});
    lock.Tell(mState.station, PresetMessage{preset});
    // Set before TakeName, whose message carries the base. With Film.mp4 as base and Film_2.mp4 as
    // the free name, the base is kept so that the number can be dropped later.
    mState.basePath = base == path ? UTF16String() : base;
    if (path != oldPath) TakeName(lock, path);
    // Comes after the new preset is in place, since the folder is read from it.
    FollowDeliveryFolder(lock);
    return ZKL::kResult_OK;
}

// Takes no lock itself, so the caller must hold it. Empty if there is no copy step.
Ref<IPostProcessItem> Output::FindCopyStep() const {
    auto const step = std::ranges::find_if(mState.steps, IsCopyStep);
    return step == mState.steps.end() ? Ref<IPostProcessItem>() : *step;
}

// An output has a copy step exactly while its preset has a delivery folder.
void Output::FollowDeliveryFolder(QueueLock&) {
    UTF16String const folder = mState.preset->GetDeliveryFolder();
    if (auto const step = FindCopyStep()) {
        // For the same folder the step object stays; for another one it is replaced, and for none
        // it is just removed.
        if (step->GetDestination() == folder) return;
        RemovePostProcessItem(step);
    }
    if (!folder.empty()) AddPostProcessItem(CreateCopyStep(folder));
}

std::vector<EncoderHost::ProxyPreset> Output::GetUserPresets() const {
    return EncoderHost::InstantiatePresetManager(GetExporter())->GetUserPresets(false);
}
std::vector<EncoderHost::ProxyPreset> Output::GetSystemPresets() const {
    return EncoderHost::InstantiatePresetManager(GetExporter())->GetSystemPresets();
}

EncoderHost::EncoderSummary Output::GetSummary() const {
    Ref<EncoderHost::IEncoder> encoder;
    EncoderHost::CreateEncoderForPreset(GetPreset(), encoder);
    return encoder ? encoder->GetSummary() : EncoderHost::EncoderSummary();
}

UTF16String Output::GetOutputPath() const {
    QueueLock const lock;
    return mState.path;
}

// Changes the path but not the base, which has its own setter.
void Output::SetOutputPath(UTF16String const& path, bool makeUnique) {
    if (!IsEditable()) return;
    UTF16String const oldPath = GetOutputPath();
    if (path == oldPath) return;
    UTF16String const free = makeUnique ? ReserveFreeName(path) : path;
    // Taken as it is, without a search. Either way the name is reserved by now, as TakeName needs
    // it.
    if (!makeUnique) UniqueName::ReserveName(free);
    QueueLock lock;
    // The encoder may have taken it while the disk was looked at.
    IsEditable() ? TakeName(lock, free) : UniqueName::ReleaseName(free);
}

UTF16String Output::GetBaseOutputFilePath() const {
    QueueLock const lock;
    return mState.basePath.empty() ? mState.path : mState.basePath;
}

void Output::SetBaseOutputFilePath(UTF16String const& path) {
    QueueLock const lock;
    if (Encodes(mState.status)) return;
    mState.basePath = path;
    lock.CountChange();
}

// Holds for the present name; TakeName sets it back.
void Output::SetReplaceExisting(bool replace) {
    QueueLock const lock;
    mState.replaceExisting = replace;
    lock.CountChange();
}

bool Output::GetReplaceExisting() const {
    QueueLock const lock;
    return mState.replaceExisting;
}

// True where the source is copied and no film is made. One lock spans both questions, so the
// preset cannot change between them.
bool Output::IsExcludedFromFolderChange() const {
    QueueLock const lock;
    return CopiesSource() && !mState.preset->Transcodes();
}

std::vector<UTF16String> Output::GetOutputFileList() const {
    QueueLock const lock;
    return mState.writtenFiles;
}

// After a finished encode these are the recorded copies, and before it the places where they are
// expected. If nothing was recorded, the expected places are given too.
std::vector<UTF16String> Output::GetDestinationFileList() const {
    if (!CopiesSource()) return {};
    EncoderHost::IPresetRef const preset = GetPreset();
    {
        QueueLock const lock;
        if (IsDone(mState.status)) {
            if (!mState.copiedFiles.empty()) return mState.copiedFiles;
            // Where nothing else was made, they are the result.
            if (!preset->Transcodes() && !mState.writtenFiles.empty()) return mState.writtenFiles;
        }
    }
    UTF16String const folder = preset->GetIngestSettings().copyDestination;
    std::vector<UTF16String> targets;
    for (auto const& files : GetFilesThatBelongTogether(*GetItemGroup()->GetMediaCreator()))
        std::ranges::move(ExpectPlacesOfCopies({files, folder, GetOutputPath()}), std::back_inserter(targets));
    return targets;
}

BatchItemInfo Output::GetItemInfo() const {
    QueueLock const lock;
    return mState.info;
}
void Output::SetItemInfo(BatchItemInfo const& info) {
    QueueLock const lock;
    mState.info = info;
    lock.CountChange();
}
MF::BinaryData Output::GetExporterParams() const {
    QueueLock const lock;
    return mState.exporterParams;
}
void Output::SetExporterParams(MF::BinaryData const& params) {
    QueueLock const lock;
    mState.exporterParams = params;
    lock.CountChange();
}
MF::BinaryData Output::GetOutputMetadata() const {
    QueueLock const lock;
    return mState.metadata;
}
void Output::SetOutputMetadata(MF::BinaryData const& packet) {
    QueueLock const lock;
    mState.metadata = packet;
    lock.CountChange();
}
MetadataSettings Output::GetMetadataSettings() const {
    QueueLock const lock;
    return mState.metadataSettings;
}
void Output::SetMetadataSettings(MetadataSettings const& settings) {
    QueueLock const lock;
    mState.metadataSettings = settings;
    lock.CountChange();
}

unsigned Output::GetPostProcessItemCount() const {
    QueueLock const lock;
    return unsigned(mState.steps.size());
}
// The count may have changed since it was asked for, so an index past the end gives an empty
// reference.
Ref<IPostProcessItem> Output::GetPostProcessItemAt(unsigned index) const {
    QueueLock const lock;
    return index < mState.steps.size() ? mState.steps[index] : Ref<IPostProcessItem>();
}

// An empty step, or one that is there already, is ignored without a message.
void Output::AddPostProcessItem(Ref<IPostProcessItem> step) {
    QueueLock lock;
    if (!step || std::ranges::find(mState.steps, step) != mState.steps.end()) return;
    mState.steps.push_back(step);
    lock.Tell(mState.station, PostProcessorAdded{step});
}

void Output::RemovePostProcessItem(Ref<IPostProcessItem> step) {
    QueueLock lock;
    if (std::erase(mState.steps, step)) lock.Tell(mState.station, PostProcessorRemoved{step});
}

// The name before any search for a free one, so it may be taken.
UTF16String GetWantedPath(UTF16String const& basePath, EncoderHost::IPresetRef const& preset) {
    return AppendsPresetName() ? AppendPresetNameUtils::GetOutputFilePath(basePath, preset->GetName()) : basePath;
}

// Gives a free path, already reserved for the constructor of Output, and in basePath the one
// without preset name and number: Film.mp4 for Film_Web_2.mp4.
UTF16String MakeOutputPath(IBatchItemGroup const& group, Ref<ML::IExporterModule> format,
                           EncoderHost::IPresetRef preset, UTF16String& basePath) {
    UTF16String folder;
    if (CPreferences::GetOr(RWT::foundation::sUseOutputFilePath))
        folder = CPreferences::GetOr(RWT::foundation::sOutputFilePath);
    // In the watch folder itself a result would arrive as a new file, so it goes where the others of its source are.
    if (folder.empty() && group.GetClientAppType() == kClient_WatchFolder)
        if (IBatchItemRef const other = group.GetItemAt(0)) folder = File(other->GetOutputPath()).Parent().FullPath();
    // The source's own folder comes last, after the one from the preferences and, for watch
    // folders, that of the first output.
    if (folder.empty()) folder = group.GetSourceFolder();
    // A folder that does not exist does not count as read-only and is kept; only an existing one
    // without write access leads to the user's documents.
    auto const isReadOnly = [dir = Dir(folder)] { return dir.Exists() && !dir.IsWriteable(); };
    if (folder.empty() || qelcore::threads::AskDiskOr(false, folder, isReadOnly))
        folder = Dir::UserDocsDir().FullPath();

    // A sequence's name is free text, and a slash in it would otherwise be read as a folder.
    UTF16String const name =
        qelcore::utility::FileUtils::ReplaceIllegalFileNameCharacters(group.GetMediaCreator()->GetName());
    basePath = ZKL::PathUtils::AddTrailingSlash(folder) + name + u'.' + format->GetFileExtension();
    return UniqueName::GenerateAutomaticFileName(GetWantedPath(basePath, preset), format->GetFileExtension(),
                                                 group.GetSourceFile());
}
}  // namespace RWTBatch
