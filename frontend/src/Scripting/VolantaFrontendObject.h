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

    // True when the source is in the queue. Throws when the user has cancelled, so that the script ends.
    bool AddItemToBatch(UTF16String sourcePath);
    bool AddFileSequenceToBatch(UTF16String containingFolder, UTF16String firstFile);
    // The first sequence of a project, with the preset of a file. An empty output path is chosen.
    bool AddCompToBatch(UTF16String projectPath, UTF16String presetFile, UTF16String outputPath);
    // A project in an exchange file. It is converted to a project beside the output path, or beside itself.
    bool AddXMLToBatch(UTF16String xmlPath, UTF16String presetFile, UTF16String outputPath);
    // A sequence of a project by its id, in the format of that name. Null when one of them is not there.
    Trivane::InterfacePtr<Trivane::LiveObject> AddTXToBatch(UTF16String projectPath, UTF16String exporterName,
                                                            UTF16String presetFile, UTF16String contentGuid,
                                                            UTF16String outputPath);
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
