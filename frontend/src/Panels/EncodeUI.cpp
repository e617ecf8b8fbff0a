/*
 * Shows a line of text while the encoder is idle: either that nothing encodes, or a countdown to
 * the start of the queue. The countdown flag and its time text are the only state, and drawing and
 * the screen reader's name both derive from them. Each change of that state, and each status
 * message of the encoder, renews the name and invalidates the view.
 */
#include "frontend/src/Panels/EncodeUI.h"

#include "frontend/src/Core/UIUtils.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/Messages.h"

namespace RWT::Frontend {
namespace {
constexpr char const* ZEncodeMessage_Empty = "$$$/RWT/Frontend/EmptyEncodeMessage=Not currently encoding.";
constexpr char const* ZEncodeMessage_WillStart = "$$$/RWT/Frontend/WillStartInTime=Encoding will start in: ";
}  // namespace

void EncodeUI::Init(Ref<RWTBatch::IBatchEncoder> encoder) {
    ZKL::StationUtils::AddListener(encoder->GetStationID(), this);
    TellScreenReader();
}

void EncodeUI::SetDelayStartQueueTime(double seconds, bool show) {
    // A hidden countdown passes an empty text, so that no old time is appended to the idle
    // message.
    ShowCountdown(show, show ? UIUtils::GetTimeDisplayStringHHMMSS(seconds) : UTF16String());
}

// Called many times a second.
void EncodeUI::ShowCountdown(bool show, UTF16String const& time) {
    // The text has whole seconds, so most calls end here and cost no repaint.
    if (show == mCountdownShown && time == mTimeText) return;
    mCountdownShown = show;
    mTimeText = time;
    TellScreenReader();
    UI_Invalidate();
    UI_UpdateNow();
}

void EncodeUI::TellScreenReader() {
    if (RWTBatch::GetEncoder()->IsBusy()) return UI_SetAccessibleName({});
    UI_SetAccessibleName(qelcore::ZString(mCountdownShown ? ZEncodeMessage_WillStart : ZEncodeMessage_Empty) +
                         mTimeText);
}

void EncodeUI::UI_Draw(qelui::sketchling::Sketchling* context) const {
    if (RWTBatch::GetEncoder()->IsBusy()) return UI_SubView::UI_Draw(context);
    UIUtils::DrawEmptyViewText(context, UI_GetLocalRectF(),
                               mCountdownShown ? ZEncodeMessage_WillStart : ZEncodeMessage_Empty, 1, &mTimeText);
}

void EncodeUI::ListenToMessage(ZKL::Message const& message) {
    if (!message.As<RWTBatch::BatchEncoderStatusMessage>()) return;
    TellScreenReader();
    UI_Invalidate();
}

}  // namespace RWT::Frontend
