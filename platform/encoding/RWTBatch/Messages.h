#pragma once

#include "platform/core/ShortNames.h"
#include "platform/encoding/EncoderHost/Preset.h"
#include "platform/encoding/RWTBatch/PostProcess.h"
#include "platform/encoding/RWTBatch/Types.h"

// What the queue tells its listeners. A message comes after the change that it tells of, except where noted.
namespace RWTBatch {

// On the batch's station.
struct InsertBatchItemGrMessage {
    unsigned index;
    Guid group;
};
// while the group is still in its place
struct RemovingBatchItemGrMessage {
    unsigned index;
    Guid group;
};
struct RemoveBatchItemGrMessage {
    IBatchItemGroupRef group;
};
// one message for all that have moved together
struct MovedBatchItemGrsMessage {
    Guid last;  // of them, in their new order
};

// On a group's station.
struct InsertBatchItemMessage {
    unsigned groupIndex;
    Guid group;
    unsigned itemIndex;  // when it came; from another thread it may stand elsewhere by now
    Guid item;
};
// while the output is still in its place
struct RemoveBatchItemMessage {
    unsigned groupIndex;
    Guid group;
    unsigned itemIndex;
    Guid item;
};
// one message for all that have moved together
struct MovedBatchItemsMessage {
    Guid group;
    Guid last;  // of them, in their new order
};
// also when the clip's files are shown or hidden
struct BatchItemStitchClipChangedMessage {
    Guid group;
};
// after each change of an output's status
struct BatchItemGroupStatusMessage {
    Guid group;
};
struct FootageOverrideSettingsUpdateMessage {};
struct ThumbnailAvailable {
    UTF16String path;
};

// On an output's station.
struct BatchItemStatusMessage {
    BatchItemStatusType status;
};
struct OutputFileNameMessage {
    UTF16String path, basePath;
};
// before the PresetMessage of the same change
struct FormatNameMessage {
    UTF16String name;
};
// the object that GetPreset gives
struct PresetMessage {
    EncoderHost::IPresetRef preset;
};
struct PresetListUpdateMessage {};
struct BatchItemErrorEventMessage {};
struct PostProcessorAdded {
    Ref<IPostProcessItem> step;
};
struct PostProcessorRemoved {
    Ref<IPostProcessItem> step;
};
struct PostProcessorStatusChanged {
    Ref<IPostProcessItem> step;
};

// On the encoder's station.
struct BatchEncoderStatusMessage {
    EncoderStatus status;
};
// the user has started the queue during a run that watch folders have begun; it is still the same run
struct RunTakesAllMessage {};
// then NewItemEncodeStartedMessage
struct NewItemEncodingMessage {
    IBatchItemRef item;
};
struct NewItemEncodeStartedMessage {
    IBatchItemRef item;
};
struct EncodingItemProgressMessage {
    IBatchItemRef item;
    float progress;  // as IBatchItem::GetProgress
};
// the very last one of an encode
struct EncodeCompleteMessage {
    IBatchItemRef item;
};
// while the source is being fetched; known: progress has a meaning
struct PreEncodeOperationProgressMessage {
    IBatchItemRef item;
    UTF16String text;
    float progress;
    bool known;
};
struct OperationProgressMessage {
    IBatchItemRef item;
    UTF16String text;
    float progress;
    bool known;
};
struct BatchItemIngestStarted {
    IBatchItemRef item;
};
struct BatchItemIngestProgress {
    IBatchItemRef item;
    float progress;  // as IBatchItem::GetProgress
};
struct BatchItemIngestCompleted {
    IBatchItemRef item;
};
struct BatchItemIngestFailed {
    IBatchItemRef item;
    UTF16String text;
};
}  // namespace RWTBatch
