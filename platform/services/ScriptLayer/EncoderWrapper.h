#pragma once

#include "platform/core/ShortNames.h"
#include "platform/encoding/EncoderHost/Preset.h"
#include "platform/encoding/RWTBatch/BatchItem.h"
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
    // Gives the group this output and puts it into the queue. The project is the group's own.
    Result Encode(UTF16String const& project, UTF16String const& outputPath, Ref<IBatchItemGroup> group);

private:
    Ref<ML::IExporterModule> const mFormat;
    Ref<EncoderHost::IPreset> mPreset;
    Ref<IBatchItem> mOutput;  // once it is in the queue
};
// Where a script wants a result: a file, or a folder that gets it under its usual name.
void SendResultTo(IBatchItem& output, UTF16String const& fileOrFolder);
// A group for a sequence of a project: the one with the content id, or the first when there is no id.
Result CreateBatchGroupsFromTXSourceInfo(UTF16String const& path, tethrix::SourceInfo const& source,
                                         Ref<IBatchItemGroup>& group);
}  // namespace RWTBatch
