/*
 * Gives scripts an object that adds sources to the batch queue, stops the queue and reports each
 * arrival. Most adding methods build an AddCommand and meet in Add, which closes a gate, executes
 * the command and waits at the gate. The queue's message comes in through ListenToMessage, opens
 * the gate and sends the event to the script. AddTXToBatch takes another path: it encodes through
 * a wrapper and returns that. The objects are separate, but share one list of failed files.
 */
#include "frontend/src/Scripting/VolantaFrontendObject.h"

#include <algorithm>
#include <iterator>
#include <stdexcept>
#include <utility>

#include "frontend/src/Commands/AddWithPreset.h"
#include "frontend/src/Commands/QueueControlCommands.h"
#include "frontend/src/Core/FileErrorDialog.h"
#include "frontend/src/Core/FrontendMain.h"
#include "frontend/src/Scripting/FrontendAutomation.h"
#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/Debug.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/EncoderHost/PresetFiles.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/Messages.h"
#include "platform/media/ML/ImportableFileTypes.h"
#include "platform/services/ScriptLayer/EncoderWrapper.h"
#include "platform/services/ScriptLayer/Engine.h"
#include "platform/services/qelscripting/Definitions.h"

namespace RWT::Frontend {
namespace {
// Scripts mean the folder in which the program was started. The queue outlives this run, and so does its path.
UTF16String Absolute(UTF16String const& path) {
    // An empty path stays empty, because an empty output path means that one is to be chosen.
    // "/v/a.mov" is returned as it stands, while "a.mov" is resolved.
    return path.empty() || path.starts_with(u'/') ? path : ZKL::PathUtils::ToNormalizedPath(path);
}

// The script's preset may lie anywhere; commands find it by its id from now on.
Guid LoadPreset(UTF16String const& path) {
    UTF16String const file = Absolute(path);
    auto const preset = EncoderHost::FileBasedPresetHandler::ReadPresetFromFileNotCache(file);
    // This is thrown before the command is executed, so a bad preset leaves the queue as it was.
    if (!preset)
        throw std::runtime_error(qelcore::utility::UTF16to8(
            qelcore::ZString("$$$/RWT/Scripts/NoPreset=There is no preset that can be read in \"@0\".", {file})));
    Guid const id = preset->GetUniqueID();
    // The command gets only the id, so the preset must be in the cache before the id is handed
    // out.
    EncoderHost::FileBasedPresetHandler::CachePreset(file, preset);
    return id;
}

Ref<RWTBatch::IMediaSource> MakeSource(UTF16String const& path) {
    return RWTBatch::CreateMediaSource(Absolute(path), qelmediatypes::kTime_Zero, qelmediatypes::kTime_Zero, {});
}

// A script may fail with a hundred files. The user reads of all of them at once, when it has ended.
void TellAfterScript(foundation::FileErrorItemData const& errors) {
    // One list for all script objects. Only the first failure finds it empty and orders the
    // dialog; later ones just append. Three reports with 1, 2 and 1 entries give one dialog with
    // four. The exchange empties the list again, so a failure after that orders a new dialog.
    static foundation::FileErrorItemData sFailed;
    if (errors.entries.empty()) return;
    if (sFailed.entries.empty())
        ScriptLayer::CallAfterScripts([] { FileErrorDialog::ShowFileErrorDialog(std::exchange(sFailed, {})); });
    std::ranges::copy(errors.entries, std::back_inserter(sFailed.entries));
}
}  // namespace

VolantaFrontendObject::VolantaFrontendObject() { Initialize(); }

// The stations know this object by its address, so it has to leave them before it is gone.
VolantaFrontendObject::~VolantaFrontendObject() { LeaveAllStations(); }

// The lambdas hold a bare this, so the registered methods may be called only while the object
// lives.
void VolantaFrontendObject::Initialize() {
    RegisterMethod("addItemToBatch", [this](UTF16String path) { return AddItemToBatch(path); });
    RegisterMethod("addFileSequenceToBatch",
                   [this](UTF16String folder, UTF16String first) { return AddFileSequenceToBatch(folder, first); });
    RegisterMethod("addCompToBatch", [this](UTF16String project, UTF16String preset, UTF16String output) {
        return AddCompToBatch(project, preset, output);
    });
    RegisterMethod("addTXToBatch",
                   [this](UTF16String project, UTF16String exporter, UTF16String preset, UTF16String content,
                          UTF16String output) { return AddTXToBatch(project, exporter, preset, content, output); });
    RegisterMethod("addXMLToBatch", [this](UTF16String xml, UTF16String preset, UTF16String output) {
        return AddXMLToBatch(xml, preset, output);
    });
    RegisterMethod("stopBatch", [this] { return StopBatch(); });
    // Without this, no message would open the gate, and each successful add would wait out its
    // full time.
    ZKL::StationUtils::AddListener(RWTBatch::GetBatchInstance()->GetStationID(), this);
}

bool VolantaFrontendObject::AddItemToBatch(UTF16String sourcePath) {
    return Add("AddItemToBatch", new AddCommand, MakeSource(sourcePath));
}

bool VolantaFrontendObject::AddFileSequenceToBatch(UTF16String containingFolder, UTF16String firstFile) {
    // Only the folder is made absolute. The first file is passed on as a name that belongs to that
    // folder.
    return Add("AddFileSequenceToBatch", new AddCommand,
               RWTBatch::CreateMediaSource(MF::StillSequence(Dir(Absolute(containingFolder)), firstFile)));
}

bool VolantaFrontendObject::AddCompToBatch(UTF16String projectPath, UTF16String presetFile, UTF16String outputPath) {
    Ptr<AddCommand> const command = new AddCommand;
    command->SetSelectFirstItemFromProject(true);
    command->SetPresets({LoadPreset(presetFile)});
    command->SetOuputPath(qelcore::utility::UTF16to8(Absolute(outputPath)));
    return Add("AddCompToBatch", command, MakeSource(projectPath));
}

bool VolantaFrontendObject::AddXMLToBatch(UTF16String xmlPath, UTF16String presetFile, UTF16String outputPath) {
    Ptr<AddCommand> const command = new AddWithPreset({LoadPreset(presetFile)});
    command->SetOuputPath(qelcore::utility::UTF16to8(Absolute(outputPath)));
    return Add("AddXMLToBatch", command, MakeSource(xmlPath));
}

// Doesn't go through Add, so there is no gate, no log entry and no wait for the queue's message.
// Each failure gives null instead of an exception.
Trivane::InterfacePtr<Trivane::LiveObject> VolantaFrontendObject::AddTXToBatch(UTF16String projectPath,
                                                                               UTF16String exporterName,
                                                                               UTF16String presetFile,
                                                                               UTF16String contentGuid,
                                                                               UTF16String outputPath) {
    auto const exporters = EncoderHost::GetVisibleExporters();
    // The script must give the displayed name exactly; the first exporter that bears it is taken.
    auto const exporter = std::ranges::find(exporters, exporterName, &ML::IExporterModule::GetDisplayName);
    // An empty id passes this test; any other text has to parse as a GUID before anything is
    // loaded.
    bool const isID = contentGuid.empty() || qelcore::utility::ParseGuid(qelcore::utility::UTF16to8(contentGuid));
    if (exporter == exporters.end() || !isID) return {};
    Ptr<RWTBatch::EncoderWrapper> const encoder = new RWTBatch::EncoderWrapper(*exporter);
    if (!ZKL::ResultSucceeded(encoder->LoadPreset(Absolute(presetFile)))) return {};
    UTF16String const project = Absolute(projectPath);
    tethrix::SourceInfo source;
    source.file = File(project);
    source.displayName = u"PlaceHolder";
    source.contentGuid = Guid::StringToGUID(contentGuid);
    Ref<RWTBatch::IBatchItemGroup> group;
    // The order matters: the group is filled by the second call and used by the third, and each
    // step runs only if the one before it succeeded.
    if (!ML::ImportableFileTypeUtils::IsFennickProject(project) ||
        !ZKL::ResultSucceeded(RWTBatch::CreateBatchGroupsFromTXSourceInfo(project, source, group)) ||
        !ZKL::ResultSucceeded(encoder->Encode(project, Absolute(outputPath), group)))
        return {};
    return encoder;
}

bool VolantaFrontendObject::Add(char const* event, Ptr<AddCommand> command, Ref<RWTBatch::IMediaSource> source) {
    // The longest that one add keeps the script waiting: ten seconds. The result of PassThrough is
    // what the script gets.
    constexpr int kLongestWait = 10000;  // milliseconds
    // Closed before the command runs. If it were closed after Execute, a message that had already
    // come would be lost and the wait would be in vain.
    mInserted.Close();
    if (auto* const logger = qelcore::config::UsageLogger::Get()) logger->LogEvent("Scripting", "Volanta", event);
    command->SetMediaSources({source});
    command->SetErrorReceiver(TellAfterScript);
    bool const succeeded = ZKL::ResultSucceeded(command->Execute());
    // The queue tells of a source that a worker has added in a later turn.
    if (succeeded && command->HasAdded() && !command->WasCancelled()) return mInserted.PassThrough(kLongestWait);
    // Nothing comes of one that was refused. The call around this one, whose source is being told of, goes on.
    mInserted.Open();
    // The script may have a thousand more to add, and the user wants none of them.
    if (command->WasCancelled())
        throw std::runtime_error(
            qelcore::utility::UTF16to8(qelcore::ZString("$$$/RWT/Scripts/Cancelled=The user has cancelled.")));
    // Reached when the command failed or added nothing without being cancelled. The script goes on
    // and can tell by the false.
    return false;
}

bool VolantaFrontendObject::StopBatch() {
    std::ignore = RunCommand<StopQueue>();
    return true;
}

void VolantaFrontendObject::ListenToMessage(ZKL::Message const& message) {
    if (message.As<RWTBatch::InsertBatchItemGrMessage>()) OnInsertItemGroup();
}

void VolantaFrontendObject::OnInsertItemGroup() {
    // First, since the handler may add a source as well.
    mInserted.Open();
    std::string const event = kEventType_OnAddItemToBatchComplete;
    // Without the entry in the database the default is false, and the event goes out through
    // invoke. Either way it has the same name.
    if (qelcore::debug::DebugDatabase::GetEntryAs("RWT.ScriptLayer.EnableQuenlith", false))
        qelscripting::events::QueueEvent(this, kRWTFrontendEvent, event);
    else
        invoke(event);
}

// Every script that asks gets an object of its own.
Trivane::InterfacePtr<Trivane::LiveObject> ScriptFrontendCreator() { return new VolantaFrontendObject; }

// Scripts can call getFrontend only after this has run.
void RWTFrontendMain::SetupScriptLayer() {
    ScriptLayer::GetAppScriptObject().RegisterMethod("getFrontend", ScriptFrontendCreator);
}

}  // namespace RWT::Frontend
