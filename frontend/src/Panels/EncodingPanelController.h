/*
 * Declares the controller that keeps one panel in step with the encoder. Its message handlers meet
 * in InstallNewGroup, which ties mCurrentGroup to the children of mContentView, while SetProgress
 * and the times handler fill the texts and the bar above them. The control pointers are empty
 * until ConnectControls has run, and the layout methods rely on them.
 */
#pragma once

#include "frontend/src/Panels/BasePanelController.h"
#include "frontend/src/Panels/ColorView.h"
#include "frontend/src/Panels/EncodeUI.h"
#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/Station.h"
#include "platform/encoding/RWTBatch/BatchEncoder.h"
#include "platform/encoding/RWTBatch/BatchItem.h"
#include "platform/encoding/RWTBatch/BatchItemGroup.h"
#include "platform/toolkit/qelui/controls/Display.h"
#include "platform/toolkit/qelui/controls/ScrollView.h"

namespace RWT::Frontend {

// The panel that shows what encodes: at the top the source with its progress and times, below it a view for each of its
// outputs, which the user can hide.
class EncodingPanelController : public BasePanelController, public ZKL::Listener {
public:
    explicit EncodingPanelController(ulk::workspace::GenericPanel* panel);

    void ConnectControls() override;
    Ptr<UI_Node> CreateCustomNode(UTF16String const& kind) override;
    void OnPanelSizeChanged() override;
    void ListenToMessage(ZKL::Message const& message) override;

private:
    void CheckCurrentEncode();
    // Applies the state and also stores it as the preference, so the choice is there when the
    // panel is next set up.
    void SetPreviewOutputState(bool show);
    void CheckAndSetBackgroundViewHeight();

    // The views of the outputs.
    void InstallNewGroup(RWTBatch::IBatchItemGroupRef group);
    // A mini view is a tile among several; otherwise the view fills the given area. The item may
    // be empty.
    void InstallEncodeUIItem(RectF const& rect, bool mini, RWTBatch::IBatchItemRef item);
    // Also forgets mCurrentGroup, so the next InstallNewGroup rebuilds the views even for the same
    // group.
    void RemoveOldGroup();
    // Has to be called again after a change in the number of views, in their visibility or in the
    // panel's size.
    void RecalcEncodeUIItemPosition();

    void OnNewItemEncodeStartedMessage(RWTBatch::IBatchItemRef item);
    void OnBatchEncoderStatusChange(RWTBatch::EncoderStatus status);
    void OnIngestEnded(RWTBatch::IBatchItemRef item);

    // The source at the top.
    void OnUpdateEncodingTimesForGroup(RWTBatch::IBatchItemGroupRef group, float progress, double elapsed,
                                       double remaining, UTF16String const& text);
    void OnPreEncodeOperationProgress(RWTBatch::IBatchItemRef item, UTF16String const& text, float progress,
                                      bool known);
    void OnPostEncodeOperationProgress(RWTBatch::IBatchItemRef item, UTF16String const& text, float progress,
                                       bool known);
    // The item must not be null, as its group is asked for at once. When known is false, the
    // progress value is ignored.
    void SetProgress(RWTBatch::IBatchItemRef item, UTF16String const& text, float progress, bool known);
    // Gives an empty text for a null group.
    static UTF16String GetSourceText(RWTBatch::IBatchItemGroupRef const& group);
    void FitGroupName();
    void ClearValues();

    Ptr<EncodeUI> mEncodeUI;
    Ptr<qelui::controls::UI_ProgressBar> mBatchProgressBar;
    Ptr<qelui::controls::UI_StaticText> mGroupNameText, mGroupCountText, mElapsedTimeText, mRemainingTimeText;
    Ptr<qelui::controls::UI_DisclosureTriangleButton> mPreviewButton;
    Ptr<qelui::controls::UI_StaticText> mOutputPreviewText;
    Ptr<qelui::controls::UI_ScrollView> mScrollView;
    // Taken from mScrollView, not looked up by an ID of its own.
    Ptr<UI_SubView> mContentView;  // holds the views of the outputs
    Ptr<qelui::ui::UI_ColorView> mOutputBackground;

    // Empty once the views are removed. InstallNewGroup compares against it to decide whether to
    // rebuild, so it must change only together with the views.
    RWTBatch::IBatchItemGroupRef mCurrentGroup;  // whose outputs are shown
};

}  // namespace RWT::Frontend
