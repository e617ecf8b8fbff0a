#pragma once

#include <list>
#include <utility>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/encoding/EncoderHost/Preset.h"
#include "platform/encoding/RWTBatch/BatchItem.h"
#include "platform/encoding/RWTBatch/BatchItemGroup.h"
#include "platform/media/BE/Project.h"
#include "platform/media/ML/Exporter.h"

namespace RWT::Frontend {

// Presets with their formats: two lists of one length.
using Presets = std::vector<EncoderHost::IPresetRef>;
using Exporters = std::vector<ML::IExporterModuleRef>;
// What somebody has put into the queue, each output with its source.
using QueuedItems = std::list<std::pair<RWTBatch::IBatchItemGroupRef, RWTBatch::IBatchItemRef>>;

// Puts sequences of a project into the queue, each as a source with an output for every preset, and appends them to
// `added`. No ids: the only sequence there is. Tells the user of ids that the project does not have; `found` counts
// the others. All sources are made before the first is queued. Any thread.
Result CreateBatchItemsFromGUIDs(Ref<BE::IProject> project, Ref<BE::IProjectLoadStatus> status, Presets const& presets,
                                 Exporters const& exporters, std::list<Guid> const& ids, unsigned& found,
                                 QueuedItems& added);

}  // namespace RWT::Frontend
