#pragma once

#include <functional>
#include <utility>

#include "platform/core/ShortNames.h"
#include "platform/media/BE/Sequence.h"
#include "platform/media/MF/VideoFrame.h"
#include "platform/media/ShortNames.h"
#include "platform/toolkit/ShortNames.h"
#include "platform/toolkit/qelui/ui/Node.h"
#include "platform/workspace/UIF/Commander.h"

namespace HS {
// Shows a sequence and plays it, with sound at normal speed. Answers the nine player codes.
class PlayerView : public UI_SubView, public UIF::Commander {
public:
    // its first picture; empty: nothing
    void SetSource(BE::ISequenceRef sequence);
    // both zero: none
    void SetMarks(TickTime in, TickTime out);
    std::pair<TickTime, TickTime> GetMarks() const;
    // by the user
    void SetMarksChangedFunction(std::function<void()> changed);
    // 1 normal, negative backwards, 0 stops
    void Play(double speed);
    double GetSpeed() const;
    void SetPosition(TickTime time);
    TickTime GetPosition() const;
    // what is on the screen now; empty: none
    Ref<MF::IVideoFrame> GetPicture() const;
    bool PostCommand(int code) override;
    bool GetCommandStatus(int code, bool& enabled, bool& checked, UTF16String& menuText) override;
};
}  // namespace HS
