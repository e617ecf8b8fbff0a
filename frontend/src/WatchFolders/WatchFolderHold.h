#pragma once

#include "platform/encoding/RWTWatchFolder/WatchFolder.h"

namespace RWT::Frontend {

// Nothing is taken from the folder while a dialog decides what is to become of it.
class WatchFolderHold {
public:
    explicit WatchFolderHold(Ref<RWTWatchFolder::IWatchFolder> folder) : mFolder(folder) { mFolder->SetActive(false); }
    ~WatchFolderHold() { mFolder->SetActive(true); }
    WatchFolderHold(WatchFolderHold const&) = delete;
    WatchFolderHold& operator=(WatchFolderHold const&) = delete;

private:
    Ref<RWTWatchFolder::IWatchFolder> mFolder;
};

}  // namespace RWT::Frontend
