#include "frontend/src/Scripting/VolantaFrontendObject.h"

#include "frontend/src/Commands/AddCommand.h"
#include "frontend/src/Commands/QueueControlCommands.h"
#include "frontend/src/Core/FrontendMain.h"
#include "frontend/src/Scripting/FrontendAutomation.h"
#include "platform/core/qelcore/Debug.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/Messages.h"
#include "platform/services/qelscripting/Definitions.h"

namespace RWT::Frontend {

VolantaFrontendObject::VolantaFrontendObject() { Initialize(); }

VolantaFrontendObject::~VolantaFrontendObject() { LeaveAllStations(); }

void VolantaFrontendObject::Initialize() {
    RegisterMethod("addItemToBatch", [this](UTF16String path) { return AddItemToBatch(path); });
    RegisterMethod("addFileSequenceToBatch",
                   [this](UTF16String folder, UTF16String first) { return AddFileSequenceToBatch(folder, first); });
    RegisterMethod("stopBatch", [this] { return StopBatch(); });
    ZKL::StationUtils::AddListener(RWTBatch::GetBatchInstance()->GetStationID(), this);
}

bool VolantaFrontendObject::AddItemToBatch(UTF16String sourcePath) {
    return Add("AddItemToBatch", new AddCommand,
               RWTBatch::CreateMediaSource(sourcePath, qelmediatypes::kTime_Zero, qelmediatypes::kTime_Zero, {}));
}

bool VolantaFrontendObject::AddFileSequenceToBatch(UTF16String containingFolder, UTF16String firstFile) {
    return Add("AddFileSequenceToBatch", new AddCommand,
               RWTBatch::CreateMediaSource(MF::StillSequence(Dir(containingFolder), firstFile)));
}

bool VolantaFrontendObject::Add(char const* event, Ptr<AddCommand> command, Ref<RWTBatch::IMediaSource> source) {
    constexpr int kLongestWait = 10000;  // milliseconds
    mInserted.Close();
    if (auto* const logger = qelcore::config::UsageLogger::Get()) logger->LogEvent("Scripting", "Volanta", event);
    command->SetMediaSources({source});
    bool const succeeded = ZKL::ResultSucceeded(command->Execute());
    // The queue tells of a source that a worker has added in a later turn. Nothing comes of one that was refused.
    return succeeded && command->HasAdded() && mInserted.PassThrough(kLongestWait);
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
    if (qelcore::debug::DebugDatabase::GetEntryAs("RWT.ScriptLayer.EnableQuenlith", false))
        qelscripting::events::QueueEvent(this, kRWTFrontendEvent, event);
    else
        invoke(event);
}

// Every script that asks gets an object of its own.
Trivane::InterfacePtr<Trivane::LiveObject> ScriptFrontendCreator() { return new VolantaFrontendObject; }

void RWTFrontendMain::SetupScriptLayer() {
    ScriptLayer::GetAppScriptObject().RegisterMethod("getFrontend", ScriptFrontendCreator);
}

}  // namespace RWT::Frontend
