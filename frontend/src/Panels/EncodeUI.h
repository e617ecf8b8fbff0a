#pragma once

#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/Station.h"
#include "platform/encoding/RWTBatch/BatchEncoder.h"
#include "platform/toolkit/qelui/ui/Node.h"

namespace RWT::Frontend {

// Behind the output previews of the Encoding panel. While nothing encodes it says so, or counts down to a start of the
// queue by itself.
class EncodeUI : public qelui::ui::UI_SubView, public ZKL::Listener {
public:
    void Init(Ref<RWTBatch::IBatchEncoder> encoder);
    void SetDelayStartQueueTime(double seconds, bool show);

    void UI_Draw(qelui::sketchling::Sketchling* context) const override;
    void ListenToMessage(ZKL::Message const& message) override;

private:
    void ShowCountdown(bool show, UTF16String const& time);
    void TellScreenReader();

    bool mCountdownShown = false;
    UTF16String mTimeText;
};

}  // namespace RWT::Frontend
