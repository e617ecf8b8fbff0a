#include "frontend/src/Commands/Command.h"
#include "frontend/src/Core/FrontendMain.h"
#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/Queue/ProjectLoadingDialog.h"
#include "frontend/src/Queue/QueueTree.h"
#include "frontend/src/Queue/SkipHold.h"
#include "platform/encoding/RWTBatch/BatchItem.h"
#include "platform/encoding/RWTBatch/BatchItemGroup.h"
#include "platform/services/RWTUI/Dialogs.h"

namespace RWT::Frontend {

// Of the one output that is selected and waits. What the user cancels leaves no trace.
void RWTFrontendMain::DoMetadata() {
    if (!mBatchTree) return;
    std::vector<ItemIDInfo> items;
    mBatchTree->GetSelectedEditableWaitingItems(items);
    if (items.size() != 1) return;
    ChangeStatusToSkipFromWaiting const hold(items);
    if (!hold.AllSkipped()) return;
    RWTBatch::IBatchItemRef const output = Command::FindOutput(items.front());
    RWTBatch::IBatchItemGroupRef const source = output->GetItemGroup();
    Ref<RWTBatch::IMediaCreator> const creator = source->GetMediaCreator();
    MF::BinaryData packet = output->GetOutputMetadata();
    if (packet.IsEmpty() && creator->GetMediaCreatorType() == RWTBatch::kCreator_LiveLink) {
        // Until its project is loaded nobody knows what such a source says about itself.
        auto const create = [creator](BE::IMediaInfoRef& info, MF::BinaryData& settings, BE::ISequenceRef& sequence) {
            return int(creator->CreateMediaInfo(info, settings, sequence));
        };
        if (mBatchTree->CreateAsyncTXMedia(creator, create, std::make_shared<SourceMedia>()) < 0) return;
    }

    MF::BinaryData const sourceMetadata = source->GetSourceMetadata();
    RWTBatch::MetadataSettings settings = output->GetMetadataSettings();
    if (!RWTUI::Dialogs::EditOutputMetadata(UIUtils::GetTopLevelModalOrMainWindow(), output->GetExporter(),
                                            sourceMetadata, packet, settings))
        return;
    RWTBatch::BatchItemInfo info = output->GetItemInfo();
    bool dropFrame = false;
    if (info.startTimeCode == kTime_Invalid)
        EncoderHost::GetStartTimeCode(sourceMetadata, info.startTimeCode, dropFrame);
    // The film begins at its in point. Without any time code the source begins at zero.
    TickTime const start = info.startTimeCode == kTime_Invalid ? kTime_Zero : info.startTimeCode;
    output->GetInternalProperties().startTime = start + info.GetRange().in;
    EncoderHost::PropagateInternalPropertiesToXMP(packet, output->GetInternalProperties());
    output->SetItemInfo(info);
    output->SetOutputMetadata(packet);
    output->SetMetadataSettings(settings);
}

}  // namespace RWT::Frontend
