// How the queue is stored: the file of the whole queue, and single groups as snapshots for undo.

#include <algorithm>
#include <set>
#include <type_traits>
#include <unordered_map>

#include "platform/core/qelcore/FileCare.h"
#include "platform/core/qelcore/Threads.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/RWTBatch/Creators.h"
#include "platform/encoding/RWTBatch/PlacesOfCopies.h"
#include "platform/encoding/RWTBatch/PostProcessManager.h"
#include "platform/encoding/RWTBatch/Queue.h"
#include "platform/encoding/RWTBatch/WorkFolder.h"
#include "platform/encoding/foundation/Preferences.h"

namespace RWTBatch {

namespace {
constexpr unsigned kFileVersion = 1;

Guid const kGroupClassID = ZKL::RegisterClass(Guid{"0B1B6F53-6B0C-4B5B-9A3E-3C1E2B6E7A04"}, [] {
    return Ref<ZKL::ZKLUnknown>(new Group(std::make_shared<GroupState>()));
});
Guid const kOutputClassID = ZKL::RegisterClass(Guid{"0B1B6F53-6B0C-4B5B-9A3E-3C1E2B6E7A05"}, [] {
    return Ref<ZKL::ZKLUnknown>(new Output(std::make_shared<GroupState>()));
});

using Key = ImmutableString const;
Key kGroups("Groups"), kGroup("Group"), kOutputs("Outputs"), kOutput("Output"), kPresets("Presets"), kPreset("Preset");
Key kPlace("Place"), kStatus("Status"), kDetails("Details");
Key kClient("Client"), kProject("Project"), kIn("In"), kOut("Out"), kSettings("Settings"), kOpen("Open"),
    kShowFiles("ShowFiles"), kCreator("Creator"), kFootage("Footage"), kMedia("Media"), kSize("Size"), kDate("Date"),
    kMade("Made");
Key kBasePath("BasePath"), kReplace("Replace"), kEncodingTime("EncodingTime"), kErrorText("ErrorText"),
    kRangeKind("RangeKind"), kRange("Range"), kRanges("Ranges"), kStartTimeCode("StartTimeCode"), kParams("Params"),
    kMetadata("Metadata"), kOptions("MetadataOptions"), kTemplate("ExportTemplate"), kRule("PreservationRule"),
    kStartTime("StartTime"), kFile("File"), kFiles("Files"), kStep("Step"), kSteps("Steps"), kDelivery("Delivery"),
    kResult("Result"), kCopies("Copies"), kCopy("Copy"), kNumber("Number");

// Times are stored as ticks, kinds as numbers, packets as the texts that they are.
template <class T> auto Stored(T const& value) {
    if constexpr (std::is_same_v<T, TickTime> || std::is_same_v<T, FrameRate>)
        return value.ticks;
    else if constexpr (std::is_same_v<T, MF::BinaryData>)
        return UTF8String(value.AsText());
    else if constexpr (std::is_enum_v<T>)
        return std::int32_t(value);
    else
        return value;
}

// Most values are what they are at first; only the others are written.
template <class T>
void Write(BE::DataWriter& writer, Key& key, T const& value, std::type_identity_t<T> const& usual = {}) {
    if (auto const stored = Stored(value); stored != Stored(usual)) writer.WriteValue(key, stored);
}
template <class T> void Read(BE::DataReader const& reader, Key& key, T& value) {
    decltype(Stored(value)) stored{};
    if (!reader.ReadValue(key, stored)) return;
    if constexpr (std::is_enum_v<T>)
        value = T(stored);
    else if constexpr (std::is_same_v<T, MF::BinaryData>)
        value = stored.empty() ? T() : T(stored.data(), stored.size());
    else
        value = T{std::move(stored)};
}
template <class F> void ForEachElement(BE::DataReader const& list, F&& read) {
    for (unsigned number = 0; BE::DataReader const element = list.GetElement(number); ++number) read(element);
}

// What rows show of a source, so that they need not open its file. The second table holds what few files have.
template <class F> void ForEachMediaValue(F&& value) {
    using Info = BE::IMediaInfo;
    static Key keys[] = {Key("Duration"), Key("Video"), Key("Audio"),    Key("Width"),
                         Key("Height"),   Key("Rate"),  Key("Channels"), Key("SampleRate")};
    value(keys[0], &Info::duration);
    value(keys[1], &Info::hasVideo);
    value(keys[2], &Info::hasAudio);
    value(keys[3], &Info::width);
    value(keys[4], &Info::height);
    value(keys[5], &Info::frameRate);
    value(keys[6], &Info::channels);
    value(keys[7], &Info::sampleRate);
}
template <class F> void ForEachRareMediaValue(F&& value) {
    using Info = BE::IMediaInfo;
    static Key keys[] = {Key("Turns"), Key("StartTime"), Key("MonoStreams"), Key("SourceSettings"), Key("Fields")};
    value(keys[0], &Info::quarterTurns);
    value(keys[1], &Info::startTime);
    value(keys[2], &Info::monoStreams);
    value(keys[3], &Info::hasSourceSettings);
    value(keys[4], &Info::fieldType);
}

void WriteMedia(BE::DataWriter writer, BE::IMediaInfo const& info, FileStamp const& stamp) {
    static auto const& usual = *new BE::IMediaInfo;
    ForEachMediaValue([&](Key& key, auto member) { Write(writer, key, info.*member, usual.*member); });
    writer.WriteValue(kSize, stamp.size);
    writer.WriteValue(kDate, stamp.time);
    Write(writer, kMade, stamp.made);
    bool isUsual = true;
    ForEachRareMediaValue([&](Key&, auto member) { isUsual = isUsual && info.*member == usual.*member; });
    if (isUsual) return;
    BE::DataWriter details = writer.OpenObject(kDetails);
    ForEachRareMediaValue([&](Key& key, auto member) { Write(details, key, info.*member, usual.*member); });
}

BE::IMediaInfoRef ReadMedia(BE::DataReader const& reader, FileStamp& stamp) {
    if (!reader) return {};
    BE::IMediaInfoRef const info(new BE::IMediaInfo);
    ForEachMediaValue([&](Key& key, auto member) { Read(reader, key, (*info).*member); });
    Read(reader, kSize, stamp.size);
    Read(reader, kDate, stamp.time);
    Read(reader, kMade, stamp.made);
    if (BE::DataReader const details = reader.OpenObject(kDetails))
        ForEachRareMediaValue([&](Key& key, auto member) { Read(details, key, (*info).*member); });
    return info;
}
}  // namespace

// Thousands of outputs share a few presets. The file holds each once; a snapshot for undo holds its own.
class PresetTable {
public:
    std::int32_t Find(EncoderHost::IPresetRef const& preset) {
        auto const [first, last] = mNumbers.equal_range(preset->GetUniqueID());
        for (auto known = first; known != last; ++known)
            if (auto const& other = mPresets[std::size_t(known->second)];
                other == preset || HaveSameContent(*other, *preset))
                return known->second;
        mPresets.push_back(preset);
        return mNumbers.emplace(preset->GetUniqueID(), std::int32_t(mPresets.size() - 1))->second;
    }
    // Shared: an output copies it as soon as somebody asks for it. Empty: unknown, or not to be read.
    EncoderHost::IPresetRef Get(std::int32_t number) const {
        return number >= 0 && std::size_t(number) < mPresets.size() ? mPresets[std::size_t(number)]
                                                                    : EncoderHost::IPresetRef();
    }

    void Write(BE::DataWriter writer) const {
        for (auto const& preset : mPresets) writer.AppendElement(kPreset).WriteObject(kPreset, preset);
    }
    void Read(BE::DataReader const& reader) {
        ForEachElement(reader, [&](BE::DataReader const& element) {
            mPresets.push_back(element.ReadObject(kPreset).Query<EncoderHost::IPreset>());
        });
    }

private:
    std::vector<EncoderHost::IPresetRef> mPresets;
    std::unordered_multimap<Guid, std::int32_t> mNumbers;
};

Guid Group::GetClassID() const { return kGroupClassID; }
ImmutableString Group::GetClassName() const { return kGroup; }
Guid Output::GetClassID() const { return kOutputClassID; }
ImmutableString Output::GetClassName() const { return kOutput; }

void Group::SerializeOut(BE::DataWriter& writer) const { Store(writer, nullptr); }
void Group::SerializeIn(unsigned, BE::DataReader& reader) { Restore(reader, nullptr); }
void Output::SerializeOut(BE::DataWriter& writer) const { Store(writer, nullptr); }
void Output::SerializeIn(unsigned, BE::DataReader& reader) { Restore(reader, nullptr); }

namespace {
// What few sources have.
bool HasDetails(GroupState const& state) {
    return state.client != kClient_None || !state.project.empty() || state.range.in != state.range.out ||
           !state.settings.IsEmpty() || state.footage || !state.open || state.showFiles;
}
void StoreDetails(BE::DataWriter writer, GroupState const& state, unsigned place) {
    if (state.hadPlace) writer.WriteValue(kPlace, place);
    Write(writer, kClient, state.client);
    Write(writer, kProject, state.project);
    Write(writer, kIn, state.range.in);
    Write(writer, kOut, state.range.out);
    Write(writer, kSettings, state.settings);
    Write(writer, kOpen, state.open, true);
    Write(writer, kShowFiles, state.showFiles);
    writer.WriteObject(kFootage, state.footage);
}
void RestoreDetails(BE::DataReader const& reader, GroupState& state) {
    state.hadPlace = reader.ReadValue(kPlace, state.index);
    Read(reader, kClient, state.client);
    Read(reader, kProject, state.project);
    Read(reader, kIn, state.range.in);
    Read(reader, kOut, state.range.out);
    Read(reader, kSettings, state.settings);
    Read(reader, kOpen, state.open);
    Read(reader, kShowFiles, state.showFiles);
    state.footage = reader.ReadObject(kFootage).Query<EncoderHost::FootageOverrideSettings>();
}
}  // namespace

void Group::Store(BE::DataWriter& writer, PresetTable* presets) const {
    QueueLock const lock;
    GroupState const& state = *mState;
    writer.WriteValue(kID, state.id);
    auto const file = presets ? state.creator.Query<FileCreator>() : Ref<FileCreator>();
    if (file && !file->IsStillSequence())
        writer.WriteValue(kFile, file->GetPath());
    else
        writer.WriteObject(kCreator, state.creator);
    if (state.info) WriteMedia(writer.OpenObject(kMedia), *state.info, state.stamp);
    if (!presets || HasDetails(state)) StoreDetails(writer.OpenObject(kDetails), state, GetIndex());
    BE::DataWriter outputs = writer.OpenObject(kOutputs);
    for (auto const& output : mOutputs) output->Store(outputs.AppendElement(kOutput), presets);
}

void Group::Restore(BE::DataReader const& reader, PresetTable const* presets) {
    QueueLock const lock;
    GroupState& state = *mState;
    Read(reader, kID, state.id);
    UTF16String file;
    state.creator = reader.ReadValue(kFile, file) ? Ref<IMediaCreator>(new FileCreator(file))
                                                  : reader.ReadObject(kCreator).Query<IMediaCreator>();
    state.info = ReadMedia(reader.OpenObject(kMedia), state.stamp);
    if (BE::DataReader const details = reader.OpenObject(kDetails)) RestoreDetails(details, state);
    // The whole queue is in the order of its file.
    if (presets) state.hadPlace = false;
    ForEachElement(reader.OpenObject(kOutputs), [&](BE::DataReader const& element) {
        Ref<Output> const output(new Output(mState));
        if (output->Restore(element, presets))
            mOutputs.push_back(output);
        else
            state.lacksOutputs = true;
    });
}

namespace {
// Which numbers are in the names of its copies, since sources of one name go to one folder. Mostly there are none.
void StoreCopies(BE::DataWriter writer, OutputState const& state) {
    UTF16String const folder = state.preset->GetIngestSettings().copyDestination;
    std::vector<int> numbers;
    for (auto const& files : GetFilesThatBelongTogether(*state.group->creator))
        numbers.push_back(GetNumberOfCopies({files, folder, state.path}));
    if (std::ranges::count(numbers, 0) == std::ssize(numbers)) return;
    BE::DataWriter copies = writer.OpenObject(kCopies);
    for (int const number : numbers) {
        BE::DataWriter copy = copies.AppendElement(kCopy);
        Write(copy, kNumber, number);
    }
}
void RestoreCopies(BE::DataReader const& reader, OutputState const& state) {
    UTF16String const folder = state.preset->GetIngestSettings().copyDestination;
    unsigned index = 0;
    for (auto const& files : GetFilesThatBelongTogether(*state.group->creator)) {
        int number = 0;
        Read(reader.GetElement(index++), kNumber, number);
        ExpectNumberOfCopies({files, folder, state.path}, number);
    }
}
}  // namespace

void Output::Store(BE::DataWriter writer, PresetTable* presets) const {
    QueueLock const lock;
    OutputState const& state = mState;
    writer.WriteValue(kID, state.id);
    writer.WriteValue(kPath, state.path);
    // What encodes now, is held by a dialog or waits for room on its disk waits again when it is read.
    Write(writer, kStatus, state.waitsForRoom ? kStatus_Automatic : GetLastingStatus(lock));
    if (presets) {
        writer.WriteValue(kPreset, presets->Find(state.preset));
    } else {
        writer.WriteValue(kPlace, state.index);
        writer.WriteObject(kPreset, state.preset);
    }
    if (HasDetails()) StoreDetails(writer.OpenObject(kDetails));
    if (CopiesSource()) StoreCopies(writer, state);
}

bool Output::Restore(BE::DataReader const& reader, PresetTable const* presets) {
    QueueLock lock;
    OutputState& state = mState;
    Read(reader, kID, state.id);
    Read(reader, kPath, state.path);
    Read(reader, kStatus, state.status);
    constexpr BatchItemStatusType kEnds[] = {kStatus_Failed, kStatus_Skipped, kStatus_Stopped};
    // What was encoding waits again. So does what a damaged file gives a status that nobody knows.
    if (!Waits(state.status) && !IsDone(state.status) && std::ranges::find(kEnds, state.status) == std::end(kEnds))
        state.status = kStatus_Ready;
    if (presets) {
        std::int32_t number = -1;
        Read(reader, kPreset, number);
        state.preset = presets->Get(number);
        state.sharesPreset = true;
    } else {
        Read(reader, kPlace, state.index);
        state.preset = reader.ReadObject(kPreset).Query<EncoderHost::IPreset>();
    }
    if (!state.preset || state.path.empty()) return false;
    state.format = EncoderHost::FindExporter(*state.preset);
    if (!state.format) return false;
    BE::DataReader const details = reader.OpenObject(kDetails);
    if (details) RestoreDetails(lock, details);
    if (state.group->creator && CopiesSource()) RestoreCopies(reader.OpenObject(kCopies), state);
    FollowDeliveryFolder(lock);
    if (auto const copy = FindCopyStep()) RestoreStep(lock, copy, details);
    return true;
}

// How far a step after the encode had come. Without a result it waits for one.
void Output::RestoreStep(QueueLock const& lock, Ref<IPostProcessItem> const& step, BE::DataReader const& reader) {
    if (!IsDone(mState.result)) return;
    auto ended = RWT::PostProcess::kDone;
    if (reader) Read(reader, kDelivery, ended);
    PostProcessManager::Restore(lock, step, ended);
}

bool Output::IsFinished(QueueLock const&) const {
    return IsDone(mState.status) && std::ranges::all_of(mState.steps, [](auto const& step) {
               return step->GetProcessState() == RWT::PostProcess::kDone;
           });
}

namespace {
// Mostly the status still says how the last encode ended, and nothing more is stored of that.
BatchItemStatusType GetUsualResult(OutputState const& state) {
    return state.encodingTime == 0 || Waits(state.status) ? kStatus_Ready : state.status;
}
}  // namespace

// What few outputs have: those that were encoded or edited.
bool Output::HasDetails() const {
    static MetadataSettings const usual;
    OutputState const& state = mState;
    return !state.basePath.empty() || state.replaceExisting || state.encodingTime > 0 ||
           state.result != GetUsualResult(state) || !state.errorText.empty() || !state.writtenFiles.empty() ||
           !state.steps.empty() || state.info.rangeKind != kRange_Entire || state.info.startTimeCode != kTime_Invalid ||
           !state.exporterParams.IsEmpty() || !state.metadata.IsEmpty() || state.metadataSettings != usual ||
           state.internalProperties.startTime != kTime_Zero;
}

void Output::StoreDetails(BE::DataWriter writer) const {
    OutputState const& state = mState;
    Write(writer, kBasePath, state.basePath);
    Write(writer, kReplace, state.replaceExisting);
    Write(writer, kEncodingTime, state.encodingTime);
    Write(writer, kResult, state.result, GetUsualResult(state));
    Write(writer, kErrorText, state.errorText);
    Write(writer, kRangeKind, state.info.rangeKind);
    Write(writer, kStartTimeCode, state.info.startTimeCode, kTime_Invalid);
    Write(writer, kParams, state.exporterParams);
    Write(writer, kMetadata, state.metadata);
    Write(writer, kOptions, state.metadataSettings.options, MetadataSettings().options);
    Write(writer, kTemplate, state.metadataSettings.exportTemplate);
    Write(writer, kRule, state.metadataSettings.preservationRule);
    Write(writer, kStartTime, state.internalProperties.startTime);
    BE::DataWriter ranges = writer.OpenObject(kRanges);
    for (TimeRange const& range : state.info.ranges) {
        BE::DataWriter element = ranges.AppendElement(kRange);
        Write(element, kIn, range.in);
        Write(element, kOut, range.out);
    }
    BE::DataWriter files = writer.OpenObject(kFiles);
    for (UTF16String const& file : state.writtenFiles) files.AppendElement(kFile).WriteValue(kPath, file);
    if (!state.copiedFiles.empty()) {
        BE::DataWriter copies = writer.OpenObject(kCopies);
        for (UTF16String const& file : state.copiedFiles) copies.AppendElement(kFile).WriteValue(kPath, file);
    }
    BE::DataWriter steps = writer.OpenObject(kSteps);
    for (auto const& step : state.steps) {
        // A copy step comes with its preset, so only how far it came is stored.
        auto const stored = step.Query<BE::ISerializeable>();
        if (!stored && !IsCopyStep(step)) continue;
        BE::DataWriter element = stored ? steps.AppendElement(kStep) : writer;
        if (stored) element.WriteObject(kStep, stored);
        if (IsDone(state.result)) Write(element, kDelivery, step->GetProcessState(), RWT::PostProcess::kDone);
    }
}

void Output::RestoreDetails(QueueLock const& lock, BE::DataReader const& reader) {
    OutputState& state = mState;
    Read(reader, kBasePath, state.basePath);
    Read(reader, kReplace, state.replaceExisting);
    Read(reader, kEncodingTime, state.encodingTime);
    state.result = GetUsualResult(state);
    Read(reader, kResult, state.result);
    Read(reader, kErrorText, state.errorText);
    Read(reader, kRangeKind, state.info.rangeKind);
    Read(reader, kStartTimeCode, state.info.startTimeCode);
    Read(reader, kParams, state.exporterParams);
    Read(reader, kMetadata, state.metadata);
    Read(reader, kOptions, state.metadataSettings.options);
    Read(reader, kTemplate, state.metadataSettings.exportTemplate);
    Read(reader, kRule, state.metadataSettings.preservationRule);
    Read(reader, kStartTime, state.internalProperties.startTime);
    BE::DataReader const ranges = reader.OpenObject(kRanges);
    for (unsigned kind = 0; kind < state.info.ranges.size(); ++kind) {
        Read(ranges.GetElement(kind), kIn, state.info.ranges[kind].in);
        Read(ranges.GetElement(kind), kOut, state.info.ranges[kind].out);
    }
    ForEachElement(reader.OpenObject(kFiles),
                   [&](BE::DataReader const& element) { Read(element, kPath, state.writtenFiles.emplace_back()); });
    ForEachElement(reader.OpenObject(kCopies),
                   [&](BE::DataReader const& element) { Read(element, kPath, state.copiedFiles.emplace_back()); });
    ForEachElement(reader.OpenObject(kSteps), [&](BE::DataReader const& element) {
        auto const step = element.ReadObject(kStep).Query<IPostProcessItem>();
        if (!step) return;
        state.steps.push_back(step);
        RestoreStep(lock, step, element);
    });
}

// The queue's file

Result Queue::Save(UTF16String const& path) {
    if (path.empty()) return ZKL::kResult_Error;
    std::vector<Ref<Group>> groups;
    {
        QueueLock const lock;
        groups = mGroups;
    }
    BE::XMLFile file;
    BE::DataWriter writer = file.GetWriter();
    writer.SetVersion(kFileVersion);
    PresetTable presets;
    BE::DataWriter list = writer.OpenObject(kGroups);
    for (auto const& group : groups) {
        BE::DataWriter element = list.AppendElement(kGroup);
        group->Store(element, &presets);
    }
    presets.Write(writer.OpenObject(kPresets));
    return file.Save(File(path));
}

namespace {

// Where its outputs and their copies lie. Thousands of them lie in few folders.
void AddFolders(Group& group, std::vector<UTF16String>& folders) {
    QueueLock const lock;
    for (auto const& output : group.Outputs(lock)) {
        std::u16string_view const path = output->Locked(lock).path;
        std::u16string_view const folder = path.substr(0, path.rfind(u'/'));
        if (folders.empty() || folder != folders.back()) folders.emplace_back(folder);
        if (auto const copy = output->FindCopyStep()) folders.push_back(copy->GetDestination());
        if (output->CopiesSource()) folders.push_back(output->Locked(lock).preset->GetIngestSettings().copyDestination);
    }
}
}  // namespace

Result Queue::Load(UTF16String const& path) {
    File const file(path);
    if (!file.Exists()) return ZKL::kResult_OK;
    BE::XMLFile document;
    if (Result const read = document.LoadOrPutAside(file, kFileVersion); !ZKL::ResultSucceeded(read)) return read;
    BE::DataReader const reader = document.GetReader();
    bool const removeFinished = RWT::foundation::CPreferences::GetOr(RWT::foundation::sRemoveFilesOnExit);
    bool isWhole = true;
    PresetTable presets;
    presets.Read(reader.OpenObject(kPresets));
    std::vector<UTF16String> folders;
    std::vector<Ref<Group>> groups;
    ForEachElement(reader.OpenObject(kGroups), [&](BE::DataReader const& element) {
        Ref<Group> const group(new Group(std::make_shared<GroupState>()));
        group->Restore(element, &presets);
        QueueLock const lock;
        GroupState const& state = group->Locked(lock);
        isWhole = isWhole && state.creator && !state.lacksOutputs;
        if (!state.creator) return;
        // What is left of a row would else be all that a watch folder makes of the next film with this name.
        auto const isFinished = [&](auto const& output) { return output->IsFinished(lock); };
        if (removeFinished &&
            (state.client != kClient_WatchFolder || std::ranges::all_of(group->Outputs(lock), isFinished)))
            std::erase_if(group->Outputs(lock), isFinished);
        if (group->Outputs(lock).empty()) return;
        AddFolders(*group, folders);
        groups.push_back(group);
    });
    // Elsewhere, since a drive that does not answer must not keep the program from starting.
    qelcore::threads::AsyncExecutor().AsyncCall([places = std::set(folders.begin(), folders.end())] {
        for (UTF16String const& place : places) WorkFolder::DeleteAbandoned(Dir(place));
    });
    // A damaged file may hold two groups with one id.
    for (auto const& group : groups)
        if (!ZKL::ResultSucceeded(InsertItemGroup(group, GetItemGroupCount()))) isWhole = false;
    if (!isWhole) qelcore::filesupport::KeepCopy(file);
    return ZKL::kResult_OK;
}
}  // namespace RWTBatch
