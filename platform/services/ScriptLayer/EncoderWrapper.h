#pragma once

#include "platform/core/ShortNames.h"
#include "platform/encoding/RWTBatch/BatchItemGroup.h"
#include "platform/media/ML/Exporter.h"
#include "platform/services/ScriptLayer/ScriptObject.h"
#include "platform/services/tethrix/Tethrix.h"

namespace RWTBatch {
// what "addTXToBatch" gives back; scripts ask it getStatus() and getOutputPath()
class EncoderWrapper : public ScriptLayer::ScriptObject {
public:
    explicit EncoderWrapper(Ref<ML::IExporterModule> format);
    Result LoadPreset(UTF16String const& path);
    // gives the group this output and queues it
    Result Encode(UTF16String const& project, UTF16String const& outputPath, Ref<IBatchItemGroup> group);
};
// Groups for the sequences of a project: with a content id that one, without the first.
Result CreateBatchGroupsFromTXSourceInfo(UTF16String const& path, tethrix::SourceInfo const& source,
                                         Ref<IBatchItemGroup>& group);
}  // namespace RWTBatch
