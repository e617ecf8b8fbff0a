#pragma once

#include "frontend/src/Queue/QueueRowBase.h"
#include "platform/encoding/RWTBatch/PostProcess.h"

namespace RWT::Frontend {

// A step after the encode, below its output: what it does, where its result goes and how far it is.
class BatchUIItemPostProcessor : public BatchUIItem {
public:
    BatchUIItemPostProcessor(BatchUI* tree, RWTBatch::IBatchItemRef output, Ref<RWTBatch::IPostProcessItem> step);

    Ref<RWTBatch::IPostProcessItem> GetPostProcessItem() const { return mStep; }
    UTF16String GetAccessibleName() const override { return mStep->GetDisplayName(); }

    void InsertViews() override;
    void DoUpdateFillColor() override {}
    void SetErrorStringInToolTip() override;
    void ListenToMessage(ZKL::Message const& message) override;

private:
    void CreateViews();
    void OnPostProcessorStatusChanged();
    void ShowProgress() { SetStatusProgressInternal(mStep->GetProgress(), true); }
    void ShowDestination();
    void GetPostProcessorImage(qelui::controls::UI_PictureSupplyMessage* message);
    void OnDestinationLinkStatusChange(qelui::controls::UI_ControlChangedMessage*);
    UTF16String GetStatusText() const override;

    Ref<RWTBatch::IPostProcessItem> const mStep;

    // Null until the row first comes on the screen.
    Ptr<UI_SubView> mStepColView;
    Ptr<UI_SubView> mOutputColView;
    Ptr<qelui::controls::UI_HotTextButton> mDestinationLink;
};

RWTBatch::BatchItemStatusType MapPostProcessorToUIStatus(RWTBatch::IPostProcessItem const& step);

}  // namespace RWT::Frontend
