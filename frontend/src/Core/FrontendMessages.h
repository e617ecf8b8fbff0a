#pragma once

// All that is said on the frontend's station (IRWTFrontend::GetStationID).
namespace RWT::Frontend {
// What can be done has changed: toolbars look again.
struct UpdateEnabledState {};

// The countdown of "start when idle".
struct UpdateDelayStartQueueText {
    double seconds;
    bool show;
};

// From the EncodeUIManager.
struct UpdateElapsedEncodingTimeQueueText {
    double seconds;  // whole ones
};

struct UpdateFromKeyboardShortCut {};
struct UpdateFromPreferences {};

// The selection of the queue, or the state of what is selected there.
struct BatchUISelectionChange {};
struct WatchFolderUISelectionChange {};
}  // namespace RWT::Frontend
