#pragma once

#include "platform/core/ShortNames.h"
#include "platform/encoding/EncoderHost/Preset.h"
#include "platform/encoding/RWTBatch/MediaCreator.h"
#include "platform/encoding/RWTBatch/MediaSource.h"
#include "platform/encoding/RWTBatch/Types.h"
#include "platform/media/ML/Exporter.h"

// Makes sources and outputs, on any thread. They are not in the queue yet.
namespace RWTBatch::BatchFactory {
// Reads the source (1 to 60 ms). A failure has a text: GetImporterErrorStringForResult.
Result CreateBatchItemGr(Ref<IMediaSource> source, IBatchItemGroupRef& group);
// A source that the creator will bring, out of a project.
Result CreateBatchItemGr(Ref<IMediaCreator> creator, UTF16String const& project, BatchItemGrClientAppType type,
                         IBatchItemGroupRef& group);
// The same source again: a new id, no outputs.
Result CreateBatchItemGr(IBatchItemGroupRef from, IBatchItemGroupRef& group);

// An output for the group, not yet in it. What is empty is chosen: the default format, the format's first preset, a
// name like the source's. Empty, and a failure in `result`, when the preset does not belong to the format.
IBatchItemRef CreateBatchItem(IBatchItemGroupRef group, Ref<ML::IExporterModule> format, UTF16String const& outputPath,
                              EncoderHost::IPresetRef preset, UTF16String const& baseOutputPath = {},
                              Result* result = nullptr);

// For undo: a copy of the output alone, in a copy of its group, both with their ids and places. Make it before the
// output is taken off.
IBatchItemGroupRef CreateSnapshot(IBatchItemRef item);
}  // namespace RWTBatch::BatchFactory
