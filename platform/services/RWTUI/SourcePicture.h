#pragma once

#include <atomic>
#include <memory>

#include "platform/core/qelcore/Reachable.h"
#include "platform/core/qelcore/Threads.h"
#include "platform/media/BE/Sequence.h"
#include "platform/media/MF/VideoFrame.h"
#include "platform/media/ShortNames.h"
#include "platform/toolkit/ShortNames.h"
#include "platform/toolkit/qelui/ui/Node.h"

namespace RWTUI {

// Shows what a sequence looks like at one moment. The picture is read on a worker and comes a little later.
class SourcePicture : public UI_SubView {
public:
    void SetSource(BE::ISequenceRef sequence) { mSequence = sequence; }
    void SetPosition(TickTime time);

    void UI_Draw(qelui::sketchling::Sketchling* context) const override;

private:
    BE::ISequenceRef mSequence;
    Ref<MF::IVideoFrame> mPicture;
    std::shared_ptr<std::atomic<int>> const mWanted = std::make_shared<std::atomic<int>>(0);  // the newest one counts
    qelcore::threads::AsyncExecutor mReader;
    qelcore::threads::Reachable<SourcePicture> mReachable{*this};
};

}  // namespace RWTUI
