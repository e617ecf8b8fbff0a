#pragma once

#include <array>
#include <cstdint>
#include <functional>

#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/Station.h"
#include "platform/encoding/RWTBatch/BatchEncoder.h"
#include "platform/encoding/RWTBatch/BatchItem.h"
#include "platform/toolkit/ShortNames.h"
#include "platform/toolkit/qelui/controls/Display.h"

namespace RWT::Frontend {

// One output that encodes, with its live picture: over the whole width of the Encoding panel with all that is known of
// it, or as a small tile beside others. The panel's controller makes it anew for each start.
class EncodeUIItem : public qelui::ui::UI_SubView, public ZKL::Listener {
public:
    EncodeUIItem();

    // Once, when it has its size. The item may be empty.
    void Init(Ref<RWTBatch::IBatchEncoder> encoder, bool mini, RWTBatch::IBatchItemRef item);
    void ListenToMessage(ZKL::Message const& message) override;

private:
    enum SummaryLine { kFileName, kPath, kFormat, kPreset, kVideo, kBitrate, kAudio, kSummaryLines };
    using Summary = std::array<UTF16String, kSummaryLines>;

    void CreateControls();
    Ptr<UI_Node> CreateCustomNode(UTF16String const& kind) const;
    void UpdateInformation(RWTBatch::IBatchItemRef item);
    Summary MakeSummary() const;
    void GetIconImage(qelui::controls::UI_PictureSupplyMessage* message);
    bool IsShowing(RWTBatch::IBatchItemRef const& item) const { return mItem && mItem == item; }

    void OnUpdateEncodingTimesForItem(RWTBatch::IBatchItemRef item, float progress, double remaining);
    void OnPostEncodeOperationProgress(RWTBatch::IBatchItemRef item, UTF16String const& text, float progress,
                                       bool known);

    // The live picture.
    void OnBatchEncoderStatusChange(RWTBatch::EncoderStatus status);
    void UpdatePreview();
    void RequestPreview();
    bool OnDrawPreview(UI_Node const* node, qelui::sketchling::Sketchling* context);
    void DrawPreviewText(UI_Node const& node, qelui::sketchling::Sketchling* context) const;
    void DrawPreviewFrame(UI_Node const& node, qelui::sketchling::Sketchling* context) const;

    RWTBatch::IBatchItemRef mItem;
    bool mMini = false;
    std::array<Ptr<qelui::controls::UI_StaticText>, kSummaryLines> mSummary;
    Ptr<qelui::controls::UI_ProgressBar> mMiniProgressBar;
    Ptr<qelui::controls::UI_StaticText> mMiniRemainingTimeText;

    Ptr<UI_SubView> mPreviewTarget;
    std::int64_t mPreviewTime = 0;  // of the last request
    bool mHasPreview = false;       // the encoder has been asked for a picture, and may have had none
    Ref<MF::IVideoFrame> mPreviewFrame;
    UTF16String mPreviewText;
};

}  // namespace RWT::Frontend
