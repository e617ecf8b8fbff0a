// How the queue is stored: the file of the whole queue, and single groups as snapshots for undo.

#include <algorithm>
#include <filesystem>
#include <set>
#include <system_error>
#include <unordered_map>

#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/Error.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/RWTBatch/Creators.h"
#include "platform/encoding/RWTBatch/Queue.h"
#include "platform/encoding/foundation/AppUtils.h"
#include "platform/encoding/foundation/PreferenceKeys.h"
#include "platform/encoding/foundation/Preferences.h"

namespace RWTBatch {
using qelcore::utility::UTF16to8;
using qelcore::utility::UTF8to16;
namespace fs = std::filesystem;

namespace {
constexpr unsigned kFileVersion = 1;

Guid const kGroupClassID =
    ZKL::RegisterClass(Guid{"0B1B6F53-6B0C-4B5B-9A3E-3C1E2B6E7A04"}, [] { return Ref<ZKL::ZKLUnknown>(new Group); });
Guid const kOutputClassID = ZKL::RegisterClass(Guid{"0B1B6F53-6B0C-4B5B-9A3E-3C1E2B6E7A05"}, [] {
    return Ref<ZKL::ZKLUnknown>(new Output(std::make_shared<GroupState>()));
});

ImmutableString const kGroup("Group"), kOutputs("Outputs"), kOutput("Output"), kID("ID"), kPlace("Place"),
    kCreator("Creator"), kProject("Project"), kClient("Client"), kIn("In"), kOut("Out"), kSettings("Settings"),
    kFootage("Footage"), kOpen("Open"), kShowFiles("ShowFiles"), kMedia("Media");
ImmutableString const kStatus("Status"), kEncodingTime("EncodingTime"), kErrorText("ErrorText"), kFile("File"),
    kPath("Path"), kBasePath("BasePath"), kReplace("Replace"), kClassID("FormatClass"), kFileType("FormatType"),
    kPreset("Preset"), kPresetNumber("PresetNumber"), kPresets("Presets"), kGroups("Groups"), kRangeKind("RangeKind"), kStartTimeCode("StartTimeCode"), kParams("Params"),
    kMetadata("Metadata"), kOptions("MetadataOptions"), kTemplate("ExportTemplate"), kRule("PreservationRule"),
    kStartTime("StartTime"), kStep("Step"), kSteps("Steps"), kFiles("Files");
ImmutableString const kRangeIn[] = {ImmutableString("In0"), ImmutableString("In1"), ImmutableString("In2"),
                                    ImmutableString("In3")};
ImmutableString const kRangeOut[] = {ImmutableString("Out0"), ImmutableString("Out1"), ImmutableString("Out2"),
                                     ImmutableString("Out3")};

// Most values are what they are at first; only the others are written.
template <class T>
void WriteUnless(BE::DataWriter& writer, ImmutableString key, T const& value, T const& usual = {}) {
    if (value != usual) writer.WriteValue(key, value);
}
void WriteUnless(BE::DataWriter& writer, ImmutableString key, TickTime value, TickTime usual = {}) {
    WriteUnless(writer, key, value.ticks, usual.ticks);
}
void WriteUnless(BE::DataWriter& writer, ImmutableString key, MF::BinaryData const& data) {
    WriteUnless(writer, key, UTF8String(data.AsText()));
}
void ReadTo(BE::DataReader const& reader, ImmutableString key, TickTime& value) { reader.ReadValue(key, value.ticks); }
void ReadTo(BE::DataReader const& reader, ImmutableString key, MF::BinaryData& data) {
    UTF8String text;
    if (reader.ReadValue(key, text)) data = MF::BinaryData(text.data(), text.size());
}
template <class E> void ReadEnum(BE::DataReader const& reader, ImmutableString key, E& value) {
    std::int32_t number = value;
    reader.ReadValue(key, number);
    value = E(number);
}

// One table of fields for both directions.
template <class Info, class Do> void ForEachField(Info& info, Do&& field) {
    static ImmutableString const keys[] = {
        ImmutableString("Duration"),   ImmutableString("Guess"),         ImmutableString("Video"),
        ImmutableString("Audio"),      ImmutableString("Width"),         ImmutableString("Height"),
        ImmutableString("Turns"),      ImmutableString("Rate"),          ImmutableString("Channels"),
        ImmutableString("SampleRate"), ImmutableString("MonoStreams"),   ImmutableString("StartTime"),
        ImmutableString("DropFrame"),  ImmutableString("SourceSettings")};
    field(keys[0], info.duration.ticks);
    field(keys[1], info.durationIsGuess);
    field(keys[2], info.hasVideo);
    field(keys[3], info.hasAudio);
    field(keys[4], info.width);
    field(keys[5], info.height);
    field(keys[6], info.quarterTurns);
    field(keys[7], info.frameRate.ticks);
    field(keys[8], info.channels);
    field(keys[9], info.sampleRate);
    field(keys[10], info.monoStreams);
    field(keys[11], info.startTime.ticks);
    field(keys[12], info.dropFrame);
    field(keys[13], info.hasSourceSettings);
}

// What rows show of a source, so that they need not open its file.
void WriteInfo(BE::DataWriter writer, BE::IMediaInfo const& info, FileStamp const& stamp) {
    ForEachField(info, [&](ImmutableString key, auto const& value) { WriteUnless(writer, key, value); });
    writer.WriteValue(ImmutableString("Size"), stamp.size);
    writer.WriteValue(ImmutableString("Date"), stamp.time);
}
BE::IMediaInfoRef ReadInfo(BE::DataReader const& reader, FileStamp& stamp) {
    if (!reader) return {};
    BE::IMediaInfoRef const info(new BE::IMediaInfo);
    // A value that is not there was 0.
    ForEachField(*info, [&](ImmutableString key, auto& value) {
        value = {};
        reader.ReadValue(key, value);
    });
    reader.ReadValue(ImmutableString("Size"), stamp.size);
    reader.ReadValue(ImmutableString("Date"), stamp.time);
    return info;
}
}  // namespace

// Thousands of outputs share a few presets. The file holds each once; a snapshot for undo holds its own.
class PresetTable {
public:
    std::int32_t Find(EncoderHost::IPresetRef const& preset) {
        auto const known = mNumbers.equal_range(preset->GetUniqueID());
        for (auto entry = known.first; entry != known.second; ++entry)
            if (HaveSameContent(*mPresets[std::size_t(entry->second)], *preset)) return entry->second;
        mPresets.push_back(preset);
        mNumbers.emplace(preset->GetUniqueID(), std::int32_t(mPresets.size() - 1));
        return std::int32_t(mPresets.size() - 1);
    }
    // A copy of its own for an output; empty: unknown, or not to be read.
    EncoderHost::IPresetRef Copy(std::int32_t number) const {
        bool const isKnown = number >= 0 && std::size_t(number) < mPresets.size() && mPresets[std::size_t(number)];
        return isKnown ? mPresets[std::size_t(number)]->Copy(true) : EncoderHost::IPresetRef();
    }

    void Write(BE::DataWriter writer) const {
        for (auto const& preset : mPresets) writer.AppendElement(kPreset).WriteObject(kPreset, preset);
    }
    void Read(BE::DataReader const& reader) {
        for (unsigned number = 0; BE::DataReader const element = reader.GetElement(number); ++number)
            mPresets.push_back(element.ReadObject(kPreset).Query<EncoderHost::IPreset>());
    }

private:
    std::vector<EncoderHost::IPresetRef> mPresets;
    std::unordered_multimap<Guid, std::int32_t> mNumbers;
};

Guid Group::GetClassID() const { return kGroupClassID; }
ImmutableString Group::GetClassName() const { return kGroup; }
Guid Output::GetClassID() const { return kOutputClassID; }
ImmutableString Output::GetClassName() const { return kOutput; }

void Group::SerializeOut(BE::DataWriter& writer) const { Write(writer, nullptr); }
void Group::SerializeIn(unsigned, BE::DataReader& reader) { Read(reader, nullptr); }
void Output::SerializeOut(BE::DataWriter& writer) const { Write(writer, nullptr); }
void Output::SerializeIn(unsigned, BE::DataReader& reader) { Read(reader, nullptr); }

void Group::Write(BE::DataWriter& writer, PresetTable* presets) const {
    QueueLock const lock;
    GroupState const& state = *mState;
    writer.WriteValue(kID, state.id);
    if (state.hadPlace) writer.WriteValue(kPlace, state.index);
    WriteUnless(writer, kClient, std::int32_t(state.client));
    WriteUnless(writer, kProject, state.project);
    WriteUnless(writer, kIn, state.range.in);
    WriteUnless(writer, kOut, state.range.out);
    WriteUnless(writer, kSettings, state.settings);
    WriteUnless(writer, kOpen, state.open, true);
    WriteUnless(writer, kShowFiles, state.showFiles);
    writer.WriteObject(kCreator, state.creator);
    writer.WriteObject(kFootage, state.footage);
    if (state.info) WriteInfo(writer.OpenObject(kMedia), *state.info, state.stamp);
    BE::DataWriter outputs = writer.OpenObject(kOutputs);
    for (auto const& output : mOutputs) {
        BE::DataWriter element = outputs.AppendElement(kOutput);
        output->Write(element, presets);
    }
}

void Group::Read(BE::DataReader const& reader, PresetTable const* presets) {
    QueueLock const lock;
    GroupState& state = *mState;
    reader.ReadValue(kID, state.id);
    state.hadPlace = reader.ReadValue(kPlace, state.index);
    ReadEnum(reader, kClient, state.client);
    reader.ReadValue(kProject, state.project);
    ReadTo(reader, kIn, state.range.in);
    ReadTo(reader, kOut, state.range.out);
    ReadTo(reader, kSettings, state.settings);
    reader.ReadValue(kOpen, state.open);
    reader.ReadValue(kShowFiles, state.showFiles);
    state.creator = reader.ReadObject(kCreator).Query<IMediaCreator>();
    state.footage = reader.ReadObject(kFootage).Query<EncoderHost::FootageOverrideSettings>();
    state.info = ReadInfo(reader.OpenObject(kMedia), state.stamp);
    BE::DataReader const outputs = reader.OpenObject(kOutputs);
    for (unsigned number = 0; BE::DataReader const element = outputs.GetElement(number); ++number) {
        Ref<Output> const output(new Output(mState));
        output->Read(element, presets);
        if (output->IsComplete())
            mOutputs.push_back(output);
        else
            state.lacksOutputs = true;
    }
}

void Output::Write(BE::DataWriter& writer, PresetTable* presets) const {
    QueueLock const lock;
    OutputState const& state = mState;
    writer.WriteValue(kID, state.id);
    writer.WriteValue(kPlace, state.index);
    // What encodes now waits again when it is read.
    WriteUnless(writer, kStatus, std::int32_t(Encodes(state.status) ? state.waitedAs : state.status));
    WriteUnless(writer, kEncodingTime, state.encodingTime);
    WriteUnless(writer, kErrorText, state.errorText);
    writer.WriteValue(kPath, state.path);
    WriteUnless(writer, kBasePath, state.basePath, state.path);
    WriteUnless(writer, kReplace, state.replaceExisting);
    writer.WriteValue(kClassID, state.format->GetClassID());
    writer.WriteValue(kFileType, state.format->GetFileType());
    if (presets)
        writer.WriteValue(kPresetNumber, presets->Find(state.preset));
    else
        writer.WriteObject(kPreset, state.preset);
    WriteUnless(writer, kRangeKind, state.info.rangeKind);
    for (std::size_t kind = 0; kind < state.info.ranges.size(); ++kind) {
        WriteUnless(writer, kRangeIn[kind], state.info.ranges[kind].in);
        WriteUnless(writer, kRangeOut[kind], state.info.ranges[kind].out);
    }
    WriteUnless(writer, kStartTimeCode, state.info.startTimeCode, kTime_Invalid);
    WriteUnless(writer, kParams, state.exporterParams);
    WriteUnless(writer, kMetadata, state.metadata);
    writer.WriteValue(kOptions, state.metadataSettings.options);
    WriteUnless(writer, kTemplate, state.metadataSettings.exportTemplate);
    WriteUnless(writer, kRule, state.metadataSettings.preservationRule);
    WriteUnless(writer, kStartTime, state.internalProperties.startTime);
    if (!state.writtenFiles.empty()) {
        BE::DataWriter files = writer.OpenObject(kFiles);
        for (UTF16String const& file : state.writtenFiles) files.AppendElement(kFile).WriteValue(kPath, file);
    }
    // A copy step comes with its preset.
    for (auto const& step : state.steps)
        if (auto const stored = step.Query<BE::ISerializeable>())
            writer.OpenObject(kSteps).AppendElement(kStep).WriteObject(kStep, stored);
}

void Output::Read(BE::DataReader const& reader, PresetTable const* presets) {
    QueueLock lock;
    OutputState& state = mState;
    reader.ReadValue(kID, state.id);
    reader.ReadValue(kPlace, state.index);
    ReadEnum(reader, kStatus, state.status);
    if (Encodes(state.status)) state.status = kStatus_Ready;
    reader.ReadValue(kEncodingTime, state.encodingTime);
    reader.ReadValue(kErrorText, state.errorText);
    reader.ReadValue(kPath, state.path);
    state.basePath = state.path;
    reader.ReadValue(kBasePath, state.basePath);
    reader.ReadValue(kReplace, state.replaceExisting);
    std::int32_t classID = 0, fileType = 0;
    reader.ReadValue(kClassID, classID);
    reader.ReadValue(kFileType, fileType);
    state.format = EncoderHost::FindExporter(fileType, classID);
    std::int32_t number = -1;
    reader.ReadValue(kPresetNumber, number);
    state.preset = presets ? presets->Copy(number) : reader.ReadObject(kPreset).Query<EncoderHost::IPreset>();
    reader.ReadValue(kRangeKind, state.info.rangeKind);
    for (std::size_t kind = 0; kind < state.info.ranges.size(); ++kind) {
        ReadTo(reader, kRangeIn[kind], state.info.ranges[kind].in);
        ReadTo(reader, kRangeOut[kind], state.info.ranges[kind].out);
    }
    ReadTo(reader, kStartTimeCode, state.info.startTimeCode);
    ReadTo(reader, kParams, state.exporterParams);
    ReadTo(reader, kMetadata, state.metadata);
    reader.ReadValue(kOptions, state.metadataSettings.options);
    reader.ReadValue(kTemplate, state.metadataSettings.exportTemplate);
    reader.ReadValue(kRule, state.metadataSettings.preservationRule);
    ReadTo(reader, kStartTime, state.internalProperties.startTime);
    BE::DataReader const files = reader.OpenObject(kFiles);
    for (unsigned number = 0; BE::DataReader const file = files.GetElement(number); ++number)
        file.ReadValue(kPath, state.writtenFiles.emplace_back());
    BE::DataReader const steps = reader.OpenObject(kSteps);
    for (unsigned number = 0; BE::DataReader const element = steps.GetElement(number); ++number)
        if (auto const step = element.ReadObject(kStep).Query<IPostProcessItem>()) state.steps.push_back(step);
    if (IsComplete()) FollowDeliveryFolder(lock);
}

bool Output::IsComplete() const { return mState.format && mState.preset && !mState.path.empty(); }

namespace {
bool IsDone(BatchItemStatusType status) { return status == kStatus_Done || status == kStatus_DoneWithWarnings; }

// An encode that the end of the program interrupted has left its hidden folder beside the result.
void DeleteInterruptedWork(std::vector<Ref<Group>> const& groups) {
    std::set<UTF16String> folders;
    std::vector<UTF16String> ids;
    for (auto const& group : groups) {
        QueueLock const lock;
        for (auto const& output : group->Outputs(lock)) {
            folders.insert(File(output->Locked(lock).path).Parent().FullPath());
            ids.push_back(u"." + output->GetGuid().AsString());
        }
    }
    std::ranges::sort(ids);
    for (UTF16String const& folder : folders)
        for (std::error_code error; auto const& entry : fs::directory_iterator(UTF16to8(folder), error)) {
            UTF16String const name = UTF8to16(entry.path().filename().native());
            if (std::ranges::binary_search(ids, name)) Dir(Dir(folder), name).Delete();
        }
}
}  // namespace

Result Queue::Save(UTF16String const& path) {
    if (path.empty()) return ZKL::kResult_Error;
    BE::XMLFile file;
    BE::DataWriter writer = file.GetWriter();
    writer.SetVersion(kFileVersion);
    std::vector<Ref<Group>> groups;
    {
        QueueLock const lock;
        groups = mGroups;
    }
    PresetTable presets;
    BE::DataWriter list = writer.OpenObject(kGroups);
    for (auto const& group : groups) {
        BE::DataWriter element = list.AppendElement(kGroup);
        group->Write(element, &presets);
    }
    presets.Write(writer.OpenObject(kPresets));
    return file.Save(File(path));
}

Result Queue::Load(UTF16String const& path) {
    File const file(path);
    if (!file.Exists()) return ZKL::kResult_OK;
    BE::XMLFile document;
    Result const result = document.Load(file);
    BE::DataReader const reader = document.GetReader();
    if (!ZKL::ResultSucceeded(result) || reader.GetVersion() == 0 || reader.GetVersion() > kFileVersion) {
        RWT::foundation::AppUtils::PutAside(file);
        return ZKL::kResult_Failed;
    }
    bool removeFinished = true, isWhole = true;
    RWT::foundation::CPreferences::GetInstance()->Get(RWT::foundation::sRemoveFilesOnExit, removeFinished);
    PresetTable presets;
    presets.Read(reader.OpenObject(kPresets));
    std::vector<Ref<Group>> groups;
    BE::DataReader const list = reader.OpenObject(kGroups);
    for (unsigned number = 0; BE::DataReader const element = list.GetElement(number); ++number) {
        Ref<Group> const group(new Group);
        group->Read(element, &presets);
        QueueLock const lock;
        GroupState const& state = group->Locked(lock);
        isWhole = isWhole && state.creator && !state.lacksOutputs;
        if (!state.creator) continue;
        if (removeFinished)
            std::erase_if(group->Outputs(lock),
                          [&](auto const& output) { return IsDone(output->Locked(lock).status); });
        if (!group->Outputs(lock).empty()) groups.push_back(group);
    }
    if (!isWhole) {
        UTF16String const copy = ZKL::PathUtils::MakeUniqueFilename(path + u".unreadable");
        file.CopyTo(File(copy));
        qelcore::debug::ReportError("Parts of the queue could not be read; they are kept in " + UTF16to8(copy));
    }
    DeleteInterruptedWork(groups);
    for (auto const& group : groups) InsertItemGroup(group, GetItemGroupCount());
    return ZKL::kResult_OK;
}
}  // namespace RWTBatch
