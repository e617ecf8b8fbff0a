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
    // Shows its first picture; an empty one clears the view.
    void SetSource(BE::ISequenceRef sequence);
    // Both zero when nothing is marked.
    void SetMarks(TickTime in, TickTime out);
    std::pair<TickTime, TickTime> GetMarks() const;
    // Called when the user moves a mark, and never by SetMarks.
    void SetMarksChangedFunction(std::function<void()> changed);
    // 1 is the normal speed, negative ones go backwards, and 0 stops.
    void Play(double speed);
    double GetSpeed() const;
    void SetPosition(TickTime time);
    TickTime GetPosition() const;
    // What is on the screen now, or empty.
    Ref<MF::IVideoFrame> GetPicture() const;
    bool PostCommand(int code) override;
    bool GetCommandStatus(int code, bool& enabled, bool& checked, UTF16String& menuText) override;
};
}  // namespace HS
