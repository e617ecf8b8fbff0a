/*
 * Keeps one watch folder: its path and its outputs, each with a format, a preset and a target
 * folder. A change to an output is tested first, then made in mOutputs, then told to the manager
 * through mChanged, and last sent to the station's listeners with mIndex and the output's place.
 * Callers name outputs by Guid; a place is a position in mOutputs and shifts when an earlier
 * output is removed. The folder can be stored whole, and a single output can travel as XML through
 * StoredOutput. Loaded outputs that cannot be used go to mUnlisted, which Find does not search but
 * SerializeOut writes back.
 */
#include "platform/encoding/RWTWatchFolder/Folder.h"

#include <algorithm>

#include "platform/core/qelcore/AskDisk.h"
#include "platform/core/qelcore/File.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/EncoderHost/Import.h"
#include "platform/encoding/EncoderHost/PresetManager.h"
#include "platform/encoding/RWTBatch/Output.h"
#include "platform/encoding/RWTBatch/Presets.h"

namespace RWT::RWTWatchFolder {
namespace {
ImmutableString const kFolder("WatchFolder"), kOutput("WatchFolderOutput"), kID("ID"), kPath("Path"), kPlace("Place"),
    kClassID("FormatClass"), kFileType("FormatType"), kPreset("Preset"), kOutputs("Outputs");
}

// An output as a text of its own.
class Folder::StoredOutput final : public BE::ISerializeable {
public:
    // Hides the key of the same name in the namespace, which is why Write and Read spell out
    // RWTWatchFolder::kClassID.
    static Guid const kClassID;

    void SerializeOut(BE::DataWriter& writer) const override { Write(writer, output); }
    void SerializeIn(unsigned, BE::DataReader& reader) override { output = Read(reader); }
    unsigned GetVersion() const override { return 1; }
    Guid GetClassID() const override { return kClassID; }
    ImmutableString GetClassName() const override { return kOutput; }

    static void Write(BE::DataWriter& writer, Output const& output) {
        writer.WriteValue(kID, output.id);
        writer.WriteValue(RWTWatchFolder::kClassID, output.classID);
        writer.WriteValue(kFileType, output.fileType);
        writer.WriteValue(kPath, output.folder);
        writer.WriteObject(kPreset, output.preset);
    }
    static Output Read(BE::DataReader const& reader) {
        Output output;
        reader.ReadValue(kID, output.id);
        reader.ReadValue(RWTWatchFolder::kClassID, output.classID);
        reader.ReadValue(kFileType, output.fileType);
        reader.ReadValue(kPath, output.folder);
        output.preset = reader.ReadObject(kPreset).Query<EncoderHost::IPreset>();
        // The format itself is not stored but looked up again from the type and class read above,
        // so these must be read first. Check refuses an output whose format is null.
        output.format = EncoderHost::FindExporter(output.fileType, output.classID);
        return output;
    }

    Output output;
};

// The factory makes an empty object, which SerializeIn then fills.
Guid const Folder::StoredOutput::kClassID = ZKL::RegisterClass(Guid{"0B1B6F53-6B0C-4B5B-9A3E-3C1E2B6E7A06"},
                                                               [] { return Ref<ZKL::ZKLUnknown>(new StoredOutput); });
namespace {
Guid const kFolderClassID =
    ZKL::RegisterClass(Guid{"0B1B6F53-6B0C-4B5B-9A3E-3C1E2B6E7A07"}, [] { return Ref<ZKL::ZKLUnknown>(new Folder); });
}

bool IsSameFolder(Dir const& one, Dir const& other) {
    // Equal paths settle it without the disk. Otherwise the disk is asked, since two different
    // paths can lead to one folder; false is the answer to fall back on.
    return one.FullPath() == other.FullPath() ||
           qelcore::threads::AskDiskOr(false, one.FullPath(), [one, other] { return one == other; });
}

// The station belongs to this object alone: it is registered here and disposed of in the
// destructor.
Folder::Folder(UTF16String const& path) : mStation(ZKL::StationRegistry::RegisterUniqueStation()), mPath(path) {}
Folder::~Folder() { ZKL::StationRegistry::DisposeStation(mStation); }

void Folder::TellManager() const {
    // The callback may be unset, and then a change is made without telling a manager.
    if (mChanged) mChanged();
}
void Folder::StartUp() {
    mStarted = true;
    TellManager();
}
void Folder::SetActive(bool active) {
    mActive = active;
    TellManager();
}

UTF16String Folder::GetFormatSummary() const {
    std::vector<Ref<ML::IExporterModule>> formats;
    for (Output const& output : mOutputs) formats.push_back(output.format);
    return RWTBatch::SummarizeFormats(formats);
}
UTF16String Folder::GetOutputSummary() const { return RWTBatch::SummarizeOutputs(mOutputs.size()); }

Folder::Output* Folder::Find(Guid const& output) {
    auto const found = std::ranges::find(mOutputs, output, &Output::id);
    return found == mOutputs.end() ? nullptr : &*found;
}

bool Folder::GetOutput(std::uint32_t index, WatchFolderOutput& output) const {
    if (index >= mOutputs.size()) return false;
    output = mOutputs[index];
    return true;
}

std::uint32_t Folder::GetOutputIndex(Guid const& output) const {
    Output const* const found = Find(output);
    // The distance from the first element is the place: the third output gives 2. An unknown ID
    // gives the largest 32-bit number, which is beyond the end of the list, so callers can test it
    // against the size.
    return found ? std::uint32_t(found - mOutputs.data()) : 0xFFFFFFFF;
}

Ref<ML::IExporterModule> Folder::GetFormat(Guid const& output) const {
    Output const* const found = Find(output);
    return found ? found->format : Ref<ML::IExporterModule>();
}

EncoderHost::IPresetRef Folder::GetPreset(Guid const& output) const {
    Output const* const found = Find(output);
    return found ? found->preset : EncoderHost::IPresetRef();
}

UTF16String Folder::GetOutputFolder(Guid const& output) const {
    Output const* const found = Find(output);
    if (!found) return {};
    // An empty folder stands for the folder's own one: with mPath "/Media/In" the result is
    // "/Media/In/Output". It is worked out at each call and not stored in the output.
    return found->folder.empty() ? GetOwnOutputFolder() : found->folder;
}

UTF16String Folder::GetOwnOutputFolder() const { return Dir(Dir(mPath), u"Output").FullPath(); }

bool Folder::UsesOwnOutputFolder() const {
    return std::ranges::any_of(mOutputs, [](Output const& output) { return output.folder.empty(); });
}

std::vector<EncoderHost::ProxyPreset> Folder::GetUserPresets(Guid const& output) const {
    // For an unknown output GetFormat gives a null format, which is passed on; without a manager
    // the list is empty.
    auto const manager = EncoderHost::InstantiatePresetManager(GetFormat(output));
    return manager ? manager->GetUserPresets(false) : std::vector<EncoderHost::ProxyPreset>();
}
std::vector<EncoderHost::ProxyPreset> Folder::GetSystemPresets(Guid const& output) const {
    auto const manager = EncoderHost::InstantiatePresetManager(GetFormat(output));
    return manager ? manager->GetSystemPresets() : std::vector<EncoderHost::ProxyPreset>();
}

// Changes

Result Folder::Check(Ref<ML::IExporterModule> const& format, EncoderHost::IPresetRef const& preset,
                     UTF16String const& folder) const {
    // The order matters: Belongs is asked only once both are known not to be null. A preset of
    // another format has a result of its own, so callers can tell it from the other refusals.
    if (!format || !preset || preset->IsIngestPreset()) return ZKL::kResult_Error;
    if (!RWTBatch::Belongs(preset, format)) return EncoderHost::kExport_PresetMismatch;
    // An output must not write straight into the watched folder. An empty folder passes without a
    // comparison, as it means the subfolder "Output".
    return !folder.empty() && IsSameFolder(Dir(folder), Dir(mPath)) ? ZKL::kResult_Error : ZKL::kResult_OK;
}

Result Folder::SetFormat(Guid const& output, Ref<ML::IExporterModule> format) {
    Output* const found = Find(output);
    // A preset belongs to its format, so the old one cannot stay. A format without any preset is
    // refused before anything is changed.
    EncoderHost::IPresetRef const preset = format ? RWTBatch::GetFirstPreset(format) : EncoderHost::IPresetRef();
    if (!found || !preset) return ZKL::kResult_Error;
    found->format = format;
    found->classID = format->GetClassID();
    found->fileType = format->GetFileType();
    // The output gets a copy, so it does not share the object it was chosen from.
    found->preset = preset->Copy(true);
    TellManager();
    std::uint32_t const place = GetOutputIndex(output);
    Tell(FormatNameMessage{mIndex, place, format->GetDisplayName()});
    Tell(PresetMessage{mIndex, place, GetPreset(output)});
    return ZKL::kResult_OK;
}

Result Folder::SetPreset(Guid const& output, EncoderHost::IPresetRef preset) {
    Output* const found = Find(output);
    if (!found) return ZKL::kResult_Error;
    // The folder does not change here, so an empty one is passed and the comparison with mPath is
    // left out.
    Result const result = Check(found->format, preset, {});
    if (!ZKL::ResultSucceeded(result)) return result;
    // The output's own preset may be handed in again; it is then kept without a copy, but the news
    // is still sent.
    if (preset != found->preset) found->preset = preset->Copy(true);
    TellManager();
    Tell(PresetMessage{mIndex, GetOutputIndex(output), found->preset});
    return ZKL::kResult_OK;
}

Result Folder::SetOutputFolder(Guid const& output, UTF16String const& folder) {
    Output* const found = Find(output);
    // Empty is allowed and puts the output back to the folder's own "Output".
    if (!found || (!folder.empty() && IsSameFolder(Dir(folder), Dir(mPath)))) return ZKL::kResult_Error;
    found->folder = folder;
    TellManager();
    // Listeners get the folder in effect, so after a reset they receive the full path and not an
    // empty text.
    Tell(OutputFolderMessage{mIndex, GetOutputIndex(output), GetOutputFolder(output)});
    return ZKL::kResult_OK;
}

void Folder::Insert(Output const& output) {
    mOutputs.push_back(output);
    TellManager();
    // The new output is the last: with three in the list after the insertion, its place is 2.
    Tell(InsertedWatchFolderOutputItem{mIndex, std::uint32_t(mOutputs.size() - 1)});
}

Result Folder::AddOutput(Ref<ML::IExporterModule> format, EncoderHost::IPresetRef preset, UTF16String const& folder,
                         Guid& output) {
    Result const result = Check(format, preset, folder);
    if (!ZKL::ResultSucceeded(result)) return result;
    Output added;
    // The caller's Guid is written only after the check, so a refusal leaves it as it was.
    added.id = output = Guid::CreateUnique();
    added.format = format;
    added.classID = format->GetClassID();
    added.fileType = format->GetFileType();
    added.preset = preset->Copy(true);
    added.folder = folder;
    Insert(added);
    return ZKL::kResult_OK;
}

Result Folder::RemoveOutput(Guid const& output) {
    std::uint32_t const place = GetOutputIndex(output);
    // This also catches an unknown ID: with three outputs, 4294967295 is not below 3, and nothing
    // is erased.
    if (place >= mOutputs.size()) return ZKL::kResult_Error;
    mOutputs.erase(mOutputs.begin() + place);
    TellManager();
    // This is the place it had before; the outputs behind it have already moved up by one.
    Tell(RemovedWatchFolderOutputItem{mIndex, place});
    return ZKL::kResult_OK;
}

UTF8String Folder::OutputToText(Guid const& output) const {
    Output const* const found = Find(output);
    if (!found) return {};
    Ref<StoredOutput> const stored(new StoredOutput);
    // Holds a copy of the output, ID included, so the text can be matched with its output later.
    stored->output = *found;
    return BE::WriteToXML(stored, kOutput);
}

Guid Folder::OutputFromText(UTF8String const& text) {
    auto const stored = BE::ReadFromXML(text, kOutput).Query<StoredOutput>();
    // The ID in the text is kept, so the text of an output that is still in this folder is
    // refused. A null Guid is what this method returns on failure and so cannot be the ID of an
    // output.
    if (!stored || stored->output.id == Guid() || Find(stored->output.id)) return {};
    Output const& output = stored->output;
    if (!ZKL::ResultSucceeded(Check(output.format, output.preset, output.folder))) return {};
    Insert(output);
    return output.id;
}

void Folder::AddListener(ZKL::Listener* listener) { ZKL::StationUtils::AddListener(mStation, listener); }
void Folder::RemoveListener(ZKL::Listener* listener) { ZKL::StationUtils::RemoveListener(mStation, listener); }

void Folder::OnPresetListChange(std::int32_t classID, std::int32_t fileType) {
    for (std::uint32_t place = 0; place < mOutputs.size(); ++place) {
        if (mOutputs[place].classID != classID || mOutputs[place].fileType != fileType) continue;
        // The preset is brought up to date before the message, so a listener that reads it in
        // answer finds the new one.
        RefreshPreset(mOutputs[place]);
        Tell(PresetListUpdateMessage{mIndex, place});
    }
}

void Folder::RefreshPresets() {
    for (std::uint32_t place = 0; place < mOutputs.size(); ++place) RefreshPreset(mOutputs[place]);
}

void Folder::RefreshPreset(Output const& output) {
    // User presets are searched before system presets, and the first with the same ID ends the
    // search. If none has it, for instance because it was deleted, the output keeps its own copy.
    for (auto const& presets : {GetUserPresets(output.id), GetSystemPresets(output.id)})
        for (EncoderHost::ProxyPreset const& listed : presets) {
            // The output's preset is used without a null test: outputs get into mOutputs only with
            // one that Check or SetFormat has accepted.
            if (listed.GetUniqueID() != output.preset->GetUniqueID()) continue;
            EncoderHost::IPresetRef const now = listed.GetPreset();
            // One that does not fit any more leaves the output as it was.
            if (now && !HaveSameContent(*now, *output.preset)) std::ignore = SetPreset(output.id, now);
            return;
        }
}

// Stored

void Folder::SerializeOut(BE::DataWriter& writer) const {
    writer.WriteValue(kID, mID);
    writer.WriteValue(kPath, mPath);
    writer.WriteValue(kPlace, mIndex);
    BE::DataWriter outputs = writer.OpenObject(kOutputs);
    // The unusable outputs are stored as well, or saving would lose them. They come after the
    // usable ones: if B of A, B, C could not be used on loading, the new order is A, C, B.
    for (auto const* list : {&mOutputs, &mUnlisted})
        for (Output const& output : *list) {
            BE::DataWriter element = outputs.AppendElement(kOutput);
            StoredOutput::Write(element, output);
        }
}

void Folder::SerializeIn(unsigned, BE::DataReader& reader) {
    reader.ReadValue(kID, mID);
    reader.ReadValue(kPath, mPath);
    reader.ReadValue(kPlace, mIndex);
    BE::DataReader const outputs = reader.OpenObject(kOutputs);
    // The elements are numbered from 0, and the first number without one ends the list.
    for (unsigned number = 0; BE::DataReader const element = outputs.GetElement(number); ++number) {
        Output const output = StoredOutput::Read(element);
        // An output needs an ID, a format and a fitting preset to be used; its folder is not
        // checked here. The test runs at each load, so an output set aside once can be listed
        // again when its format is found.
        bool const usable = output.id != Guid() && ZKL::ResultSucceeded(Check(output.format, output.preset, {}));
        (usable ? mOutputs : mUnlisted).push_back(output);
    }
}

Guid Folder::GetClassID() const { return kFolderClassID; }
ImmutableString Folder::GetClassName() const { return kFolder; }
}  // namespace RWT::RWTWatchFolder
