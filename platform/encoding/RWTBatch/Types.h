#pragma once

#include <cstdint>

#include "platform/core/ShortNames.h"

namespace RWTBatch {
enum BatchItemStatusType : std::int32_t {
    kStatus_Ready = 0,
    kStatus_Done = 1,
    kStatus_Failed = 2,
    kStatus_Skipped = 3,
    kStatus_Encoding = 4,
    kStatus_Paused = 5,
    kStatus_Stopped = 6,
    kStatus_NoText = 7,     // of rows and filters only
    kStatus_Automatic = 8,  // waits like Ready, and begins by itself
    kStatus_DoneWithWarnings = 9,
    kStatus_Ready2 = 10  // shown as Ready; the engine never gives it
};
inline bool Waits(BatchItemStatusType status) { return status == kStatus_Ready || status == kStatus_Automatic; }
inline bool Encodes(BatchItemStatusType status) { return status == kStatus_Encoding || status == kStatus_Paused; }
inline bool IsDone(BatchItemStatusType status) { return status == kStatus_Done || status == kStatus_DoneWithWarnings; }

// Who added a source.
enum BatchItemGrClientAppType : std::int32_t {
    kClient_None = 0,
    kClient_Editing = 1,
    kClient_Compositing = 2,
    kClient_WatchFolder = 4,
    kClient_ImageEditing = 5,
    kClient_Photo = 6,
    kClient_LoggingIngest = 7,
    kClient_Audio = 9,
    kClient_Animation = 10
};

enum EncoderStatus : std::uint32_t {
    kEncoder_Stopped = 0,
    kEncoder_Paused = 1,
    kEncoder_Running = 2,
    kEncoder_Stopping = 3
};

// Where a group or an output stands after a move.
struct NewPlace {
    Guid id;
    unsigned index;
};

class IBatch;
class IBatchItemGroup;
class IBatchItem;
class IBatchEncoder;
class IMediaSource;
class IMediaCreator;
class IPostProcessItem;
class IPostProcessManager;
using IBatchRef = Ref<IBatch>;
using IBatchItemGroupRef = Ref<IBatchItemGroup>;
using IBatchItemRef = Ref<IBatchItem>;
}  // namespace RWTBatch
