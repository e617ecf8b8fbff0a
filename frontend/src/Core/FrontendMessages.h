#pragma once

#include "platform/core/ShortNames.h"
#include "platform/encoding/RWTBatch/BatchItem.h"
#include "platform/encoding/RWTBatch/BatchItemGroup.h"

// All that is said on the frontend's station (IRWTFrontend::GetStationID).
namespace RWT::Frontend {
// What can be done has changed: toolbars look again.
struct UpdateEnabledState {};

// The countdown of "start when idle".
struct UpdateDelayStartQueueText {
    double seconds;
    bool show;
};

// Times of the running encode, from the EncodeUIManager. Progress goes from 0 to 1; a remaining time below 0 is not
// known yet.
struct UpdateElapsedEncodingTimeQueueText {
    double seconds;  // whole ones
};
struct UpdateEncodingTimesForGroup {
    RWTBatch::IBatchItemGroupRef group;  // empty: nothing encodes
    float progress;
    double elapsed;
    double remaining;
    UTF16String text;  // instead of the source's name, unless it is empty
};
struct UpdateEncodingTimesForItem {
    RWTBatch::IBatchItemRef item;
    float progress;
    double elapsed;
    double remaining;
};

struct UpdateFromKeyboardShortCut {};
struct UpdateFromPreferences {};

// The selection of the queue, or the state of what is selected there.
struct BatchUISelectionChange {};
struct WatchFolderUISelectionChange {};
}  // namespace RWT::Frontend
