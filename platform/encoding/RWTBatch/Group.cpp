#include "platform/encoding/RWTBatch/Group.h"

#include <fcntl.h>

#include <algorithm>
#include <cerrno>

#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/Descriptor.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/EncoderHost/ExporterParams.h"
#include "platform/encoding/EncoderHost/Picture.h"
#include "platform/encoding/EncoderHost/PresetTexts.h"
#include "platform/encoding/EncoderHost/SourceTags.h"
#include "platform/encoding/RWTBatch/Creators.h"
#include "platform/encoding/RWTBatch/Messages.h"
#include "platform/encoding/RWTBatch/Queue.h"
#include "platform/encoding/RWTBatch/Rearrange.h"
#include "platform/encoding/foundation/AppUtils.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/media/ML/MediaCache.h"

namespace RWTBatch {
using qelcore::ZString;
using qelcore::utility::NumberToString;
using qelcore::utility::UTF16to8;
using RWT::IngestGlue::StitchClip;

Group::Group(GroupStateRef state) : mState(std::move(state)) {
    QueueLock const lock;
    mState->object = this;
}

Group::~Group() {
    QueueLock const lock;
    // Another thread may have asked for the group between its last reference and this lock, and got a new one.
    if (mState->object == this) mState->object = nullptr;
}

IBatchItemGroupRef Group::Of(GroupStateRef const& state) {
    QueueLock const lock;
    Group* const group = state->object;
    if (!group || !group->AddRefCountIfAlive()) return IBatchItemGroupRef(new Group(state));
    IBatchItemGroupRef const reference(group);
    group->ReleaseRefCount();
    return reference;
}

Guid Group::GetGuid() const { return mState->id; }

unsigned Group::GetIndex() const {
    QueueLock const lock;
    return mState->queued ? Queue::Get().PlaceOf(lock, *this) : mState->index;
}

ImmutableString Group::GetStationID() const {
    QueueLock const lock;
    if (mState->station == ImmutableString()) mState->station = ZKL::StationRegistry::RegisterUniqueStation();
    return mState->station;
}

// Outputs

unsigned Group::GetItemCount() const {
    QueueLock const lock;
    return unsigned(mOutputs.size());
}

IBatchItemRef Group::GetItemAt(unsigned index) const {
    QueueLock const lock;
    return index < mOutputs.size() ? IBatchItemRef(mOutputs[index]) : IBatchItemRef();
}

Ref<Output> Group::Find(QueueLock const&, Guid const& item) const {
    auto const found = std::ranges::find(mOutputs, item, [](auto const& output) { return output->GetGuid(); });
    return found == mOutputs.end() ? Ref<Output>() : *found;
}

IBatchItemRef Group::GetItem(Guid const& item) const {
    QueueLock const lock;
    return Find(lock, item);
}

void Group::Renumber(QueueLock const& lock) {
    for (unsigned index = 0; index < mOutputs.size(); ++index) mOutputs[index]->Locked(lock).index = index;
}

Result Group::AddItem(IBatchItemRef item) { return InsertItem(GetItemCount(), item); }

Result Group::InsertItem(unsigned index, IBatchItemRef item) {
    Ref<Output> const output = item.Query<Output>();
    if (!output) return ZKL::kResult_Error;
    QueueLock lock;
    if (Find(lock, output->GetGuid())) return ZKL::kResult_Failed;
    unsigned const place = std::min<unsigned>(index, unsigned(mOutputs.size()));
    output->Locked(lock).group = mState;
    mOutputs.insert(mOutputs.begin() + place, output);
    Renumber(lock);
    if (mState->queued) {
        output->ReserveName(lock, true);
        Queue::Get().AnnounceInsertion(lock, *this, place);
    }
    return ZKL::kResult_OK;
}

void Group::MoveItems(std::vector<NewPlace> const& places) {
    if (places.empty()) return;
    QueueLock lock;
    mOutputs = Rearrange(mOutputs, places);
    Renumber(lock);
    lock.Tell(mState->station, MovedBatchItemsMessage{GetGuid(), std::ranges::max(places, {}, &NewPlace::index).id});
}

Result Group::RemoveItem(Guid const& item) {
    Ref<Output> output;
    bool announced = false;
    {
        QueueLock const lock;
        output = Find(lock, item);
        announced = mState->announced;
    }
    if (!output) return ZKL::kResult_Failed;
    if (announced) {
        Queue::Get().StopEncoding({output});
        ZKL::StationUtils::BroadcastMessage(
            GetStationID(), RemoveBatchItemMessage{GetIndex(), GetGuid(), output->GetIndex(), output->GetGuid()});
    }
    QueueLock const lock;
    if (!std::erase(mOutputs, output)) return ZKL::kResult_Failed;
    lock.CountChange();
    Renumber(lock);
    output->ReserveName(lock, false);
    return ZKL::kResult_OK;
}

Result Group::RemoveItemAt(unsigned index) {
    IBatchItemRef const item = GetItemAt(index);
    return item ? RemoveItem(item->GetGuid()) : ZKL::kResult_Failed;
}

// The source

Result CheckFile(UTF16String const& path) {
    // Its rights alone may come from memory while its drive is away.
    qelcore::filesupport::Descriptor const file(open(UTF16to8(path).c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK));
    if (file.Get() >= 0) return ZKL::kResult_OK;
    return errno == EACCES || errno == EPERM ? BE::kImport_NoAccess : BE::kImport_FileMissing;
}

Ref<IMediaCreator> Group::GetMediaCreator() const {
    QueueLock const lock;
    return mState->creator;
}

void Group::SetMediaCreator(Ref<IMediaCreator> creator) {
    if (!creator) return;
    QueueLock const lock;
    mState->creator = creator;
    mState->info = {};
    lock.CountChange();
}

GroupSourceKind Group::GetSourceKind() const {
    Ref<IMediaCreator> const creator = GetMediaCreator();
    if (auto const file = creator.Query<FileCreator>()) return file->IsStillSequence() ? kSource_Stills : kSource_File;
    return GroupSourceKind(creator->GetMediaCreatorType());
}

UTF16String Group::GetSourcePath() const {
    Ref<IMediaCreator> const creator = GetMediaCreator();
    if (auto const file = creator.Query<FileCreator>()) return file->GetPath();
    if (auto const clip = creator.Query<ClipCreator>()) return clip->GetClip().GetDisplayName();
    QueueLock const lock;
    return mState->project;
}

UTF16String Group::GetSourceFile() const {
    auto const clip = GetMediaCreator().Query<ClipCreator>();
    return clip ? clip->GetClip().GetFirstFilePath() : GetSourcePath();
}

UTF16String Group::GetSourceFolder() const { return File(GetSourceFile()).Parent().FullPath(); }

BatchItemGrClientAppType Group::GetClientAppType() const {
    QueueLock const lock;
    return mState->client;
}
void Group::SetClientAppType(BatchItemGrClientAppType type) {
    QueueLock const lock;
    mState->client = type;
    lock.CountChange();
}

Result Group::CheckSource() const {
    Ref<IMediaCreator> const creator = GetMediaCreator();
    if (creator->GetMediaCreatorType() != kCreator_File) return ZKL::kResult_OK;
    for (UTF16String const& path : GetFiles(*creator))
        if (Result const result = CheckFile(path); !ZKL::ResultSucceeded(result)) return result;
    return ZKL::kResult_OK;
}

Result Group::Refresh() const {
    GroupState state;
    {
        QueueLock const lock;
        state = *mState;
    }
    // Asking over the live link can take minutes. The encoder does it, right before the source begins.
    if (state.creator->GetMediaCreatorType() == kCreator_LiveLink) return ZKL::kResult_OK;
    auto const file = state.creator.Query<FileCreator>();
    FileStamp const stamp = file ? FileStamp::Of(file->GetPath()) : state.stamp;
    // What is known of it holds again when its drive is back.
    if (state.info && file && !stamp.Exists()) return CheckFile(file->GetPath());
    // Which row stands for the next film of this name, its watch folder decides.
    if (state.info && (state.client == kClient_WatchFolder || stamp == state.stamp)) return ZKL::kResult_OK;

    BE::IMediaInfoRef info;
    BE::ISequenceRef sequence;
    Result const result = state.creator->CreateMediaInfo(info, state.settings, sequence);
    QueueLock const lock;
    mState->info = info;
    mState->stamp = stamp;
    return result;
}

void Group::SetInfo(BE::IMediaInfoRef info) {
    auto const file = GetMediaCreator().Query<FileCreator>();
    FileStamp const stamp = file ? FileStamp::Of(file->GetPath()) : FileStamp();
    QueueLock const lock;
    mState->info = info;
    mState->stamp = stamp;
}

BE::IMediaInfoRef Group::GetInfo() const {
    {
        QueueLock const lock;
        if (mState->info) return mState->info;
    }
    std::ignore = Refresh();  // a source that cannot be read has no information
    QueueLock const lock;
    return mState->info;
}

MediaTypes Group::GetMediaTypes() const {
    if (GetMediaCreator()->GetMediaCreatorType() == kCreator_LiveLink) return {true, true};
    if (!ZKL::ResultSucceeded(Refresh())) return {};
    BE::IMediaInfoRef const info = GetInfo();
    return info ? MediaTypes{info->hasVideo, info->hasAudio} : MediaTypes();
}

MediaDescriptions Group::GetMediaDescriptions() const {
    BE::IMediaInfoRef const info = GetInfo();
    if (!info) return {};
    MediaDescriptions texts;
    auto const add = [](UTF16String& text, UTF16String const& more) { text += (text.empty() ? u"" : u", ") + more; };
    if (info->hasVideo) {
        Ref<EncoderHost::FootageOverrideSettings> const footage = GetFootageOverrideSettings();
        EncoderHost::Picture const picture = EncoderHost::SourcePicture(*info, footage.get());
        add(texts.video, EncoderHost::GetFrameSizeLocString({0, 0, picture.width, picture.height}));
        if (picture.rate != kFrameRate_None) add(texts.video, EncoderHost::GetFPSLocString(picture.rate));
        if (info->duration > kTime_Zero)
            add(texts.video, RWT::foundation::AppUtils::SecondsToHHMMSSString(
                                 info->duration.Seconds() / EncoderHost::AssumedSpeed(*info, footage.get())));
    }
    if (info->hasAudio) {
        int const channels = info->monoStreams > 1 ? 2 : info->channels;
        add(texts.audio, EncoderHost::GetAudioHzLocString(FrameRate::FromFraction(info->sampleRate, 1)));
        add(texts.audio, channels == 1 ? ZString("$$$/RWT/Batch/OneChannel=1 channel")
                                       : ZString("$$$/RWT/Batch/Channels=@0 channels", {NumberToString(channels)}));
    }
    return texts;
}

UTF16String Group::GetThumbnailPath() const {
    bool const wanted = RWT::foundation::CPreferences::GetOr(RWT::foundation::sDisplayPreview);
    if (!wanted) return {};
    UTF16String const file = GetSourceFile();
    UTF16String const thumbnail = ML::FindThumbnail(file);
    if (!thumbnail.empty()) return thumbnail;
    {
        QueueLock const lock;
        if (mState->thumbnailAsked) return {};
        mState->thumbnailAsked = true;
    }
    static auto& painter = *new qelcore::threads::AsyncExecutor;
    painter.AsyncCall([state = mState, file] {
        UTF16String const made = ML::MakeThumbnail(file);
        QueueLock lock;
        if (!made.empty()) lock.Tell(state->station, ThumbnailAvailable{made});
    });
    return {};
}

MF::BinaryData Group::GetSourceMetadata() const {
    BE::IMediaInfoRef const info = GetInfo();
    MF::BinaryData packet;
    if (!info) return packet;
    if (info->startTime != kTime_Invalid) EncoderHost::PropagateInternalPropertiesToXMP(packet, {info->startTime});
    // The same texts that a film of this source carries while nobody has edited them.
    if (auto const file = GetMediaCreator().Query<FileCreator>(); file && !file->IsStillSequence())
        EncoderHost::SetMetadataTexts(packet, EncoderHost::ReadSourceTexts(file->GetPath()));
    return packet;
}

bool Group::IsSourceSettingsEnabled() const {
    QueueLock const lock;
    return mState->info && mState->info->hasSourceSettings;
}
MF::BinaryData Group::GetSourceSettings() const {
    QueueLock const lock;
    return mState->settings;
}
void Group::SetSourceSettings(MF::BinaryData const& settings) {
    QueueLock const lock;
    mState->settings = settings;
    lock.CountChange();
}

Ref<EncoderHost::FootageOverrideSettings> Group::GetFootageOverrideSettings() const {
    QueueLock const lock;
    return mState->footage;
}
void Group::SetFootageOverrideSettings(Ref<EncoderHost::FootageOverrideSettings> settings) {
    QueueLock lock;
    mState->footage = settings;
    lock.Tell(mState->station, FootageOverrideSettingsUpdateMessage{});
}

bool Group::CanIngest() const { return GetMediaCreator()->GetMediaCreatorType() == kCreator_File; }

UTF16String Group::GetIngestLimitationText() const {
    if (CanIngest()) return {};
    return ZString("$$$/RWT/Batch/IngestLimitation=The files of a project's sequence cannot be copied.");
}

// What its row shows

BatchItemStatusType Group::GetStatus() const {
    QueueLock const lock;
    auto const any = [&](auto... statuses) {
        return std::ranges::any_of(
            mOutputs, [&](Ref<Output> const& output) { return ((output->Locked(lock).status == statuses) || ...); });
    };
    if (any(kStatus_Encoding)) return kStatus_Encoding;
    if (any(kStatus_Paused)) return kStatus_Paused;
    if (any(kStatus_Ready, kStatus_Automatic)) return kStatus_Ready;
    if (any(kStatus_Done, kStatus_DoneWithWarnings, kStatus_Failed)) return kStatus_Done;
    return kStatus_Skipped;
}

bool Group::HasBegun() const {
    QueueLock const lock;
    return std::ranges::any_of(mOutputs, [&](auto const& output) { return !Waits(output->Locked(lock).status); });
}

FileStamp Group::GetFilm() const {
    QueueLock const lock;
    FileStamp film = mState->stamp;
    film.node = 0;
    return film;
}

bool Group::MayRead(FileStamp const& film) const {
    QueueLock const lock;
    if (mState->client != kClient_WatchFolder || !mState->stamp.Exists() || GetFilm() == film) return true;
    auto const isMade = [&](auto const& output) { return IsDone(output->Locked(lock).status); };
    auto const hasFilm = [&](auto const& other) {
        return other->GetClientAppType() == kClient_WatchFolder && other->GetFilm() == film &&
               other->GetSourcePath() == GetSourcePath();
    };
    return std::ranges::none_of(mOutputs, isMade) && std::ranges::none_of(Queue::Get().Groups(lock), hasFilm);
}

bool Group::Claim(FileStamp const& film) {
    QueueLock const lock;
    if (mState->client != kClient_WatchFolder || !mState->stamp.Exists()) return true;
    if (GetFilm() != film && (HasErrors() || !MayRead(film))) return false;
    mState->stamp = film;
    return true;
}

bool Group::HasErrors() const {
    QueueLock const lock;
    return std::ranges::any_of(mOutputs,
                               [&](auto const& output) { return output->Locked(lock).status == kStatus_Failed; });
}

bool Group::IsEncoding() const {
    QueueLock const lock;
    return std::ranges::any_of(mOutputs, [&](auto const& output) { return Encodes(output->Locked(lock).status); });
}

bool Group::IsEditLocked() const {
    QueueLock const lock;
    return mState->editLocked;
}

UTF16String Group::GetFormatSummary() const {
    std::vector<Ref<ML::IExporterModule>> formats;
    QueueLock const lock;
    for (auto const& output : mOutputs) formats.push_back(output->Locked(lock).format);
    return SummarizeFormats(formats);
}
UTF16String Group::GetOutputSummary() const { return SummarizeOutputs(GetItemCount()); }

bool Group::GetOpenState() const {
    QueueLock const lock;
    return mState->open;
}
void Group::SetOpenState(bool open) {
    QueueLock const lock;
    mState->open = open;
    lock.CountChange();
}

// Stitched clips

bool Group::IsStitchClip() const { return static_cast<bool>(GetMediaCreator().Query<ClipCreator>()); }
bool Group::IsStitchClipEditable() const { return IsStitchClip() && !IsEncoding(); }

StitchClip Group::GetStitchClip() const {
    auto const creator = GetMediaCreator().Query<ClipCreator>();
    return creator ? creator->GetClip() : StitchClip();
}

void Group::SetStitchClip(StitchClip const& clip) {
    if (!IsStitchClipEditable()) return;
    QueueLock lock;
    mState->creator = Ref<IMediaCreator>(new ClipCreator(clip));
    mState->info = {};
    lock.Tell(mState->station, BatchItemStitchClipChangedMessage{mState->id});
}

bool Group::GetShowStitchSources() const {
    QueueLock const lock;
    return mState->showFiles;
}
void Group::SetShowStitchSources(bool show) {
    QueueLock lock;
    if (mState->showFiles == show) return;
    mState->showFiles = show;
    lock.Tell(mState->station, BatchItemStitchClipChangedMessage{mState->id});
}
}  // namespace RWTBatch
