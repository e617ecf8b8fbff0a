#pragma once

#include "platform/core/ZKL/Station.h"
#include "platform/core/qelcore/Threads.h"
#include "platform/encoding/RWTBatch/MediaSource.h"
#include "platform/services/ScriptLayer/ScriptObject.h"

namespace RWT::Frontend {

class AddCommand;

// The frontend as scripts see it. It tells them of each source that comes into the queue, whoever has added it.
class VolantaFrontendObject : public ZKL::Listener, public ScriptLayer::ScriptObject {
public:
    VolantaFrontendObject();
    ~VolantaFrontendObject() override;

    // True when the source is in the queue.
    bool AddItemToBatch(UTF16String sourcePath);
    bool AddFileSequenceToBatch(UTF16String containingFolder, UTF16String firstFile);
    // True also when nothing ran.
    bool StopBatch();

    void ListenToMessage(ZKL::Message const& message) override;

private:
    void Initialize();
    bool Add(char const* event, Ptr<AddCommand> command, Ref<RWTBatch::IMediaSource> source);
    void OnInsertItemGroup();

    // Open since the last source came into the queue.
    qelcore::threads::Gate mInserted;
};

}  // namespace RWT::Frontend
