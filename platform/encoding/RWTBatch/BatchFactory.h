#pragma once

#include "platform/core/ShortNames.h"
#include "platform/encoding/EncoderHost/Preset.h"
#include "platform/encoding/RWTBatch/MediaCreator.h"
#include "platform/encoding/RWTBatch/MediaSource.h"
#include "platform/encoding/RWTBatch/Types.h"
#include "platform/media/ML/Exporter.h"

// any thread; what they make is not in the queue
namespace RWTBatch::BatchFactory {
// Reads the source (1 to 60 ms). A failure has a text: GetImporterErrorStringForResult.
Result CreateBatchItemGr(Ref<IMediaSource> source, IBatchItemGroupRef& group);
// services
Result CreateBatchItemGr(Ref<IMediaCreator> creator, UTF16String const& project, BatchItemGrClientAppType type,
                         IBatchItemGroupRef& group);
// the same source, a new id, no outputs
Result CreateBatchItemGr(IBatchItemGroupRef from, IBatchItemGroupRef& group);

// A Ready output for the group; not yet in it. Empty format: the default one; empty preset: the format's first;
// empty path: see "Names".
// Empty, and a failure in `result`, when the preset does not belong to the format.
IBatchItemRef CreateBatchItem(IBatchItemGroupRef group, Ref<ML::IExporterModule> format, UTF16String const& outputPath,
                              EncoderHost::IPresetRef preset, UTF16String const& baseOutputPath = {},
                              Result* result = nullptr);

// For undo: a copy of the output alone, in a copy of its group with the group's id. Make it before the output is
// taken off.
IBatchItemGroupRef CreateSnapshot(IBatchItemRef item);
}  // namespace RWTBatch::BatchFactory
