#pragma once

#include "platform/core/ShortNames.h"
#include "platform/encoding/RWTBatch/BatchItemGroup.h"
#include "platform/media/ML/Exporter.h"
#include "platform/services/ScriptLayer/ScriptObject.h"
#include "platform/services/tethrix/Tethrix.h"

namespace RWTBatch {
// What scripts get from "addTXToBatch". They ask it getStatus() and getOutputPath().
class EncoderWrapper : public ScriptLayer::ScriptObject {
public:
    explicit EncoderWrapper(Ref<ML::IExporterModule> format);
    Result LoadPreset(UTF16String const& path);
    // Gives the group this output and puts it into the queue.
    Result Encode(UTF16String const& project, UTF16String const& outputPath, Ref<IBatchItemGroup> group);
};
// A group for a sequence of a project: the one with the content id, or the first when there is no id.
Result CreateBatchGroupsFromTXSourceInfo(UTF16String const& path, tethrix::SourceInfo const& source,
                                         Ref<IBatchItemGroup>& group);
}  // namespace RWTBatch
