#pragma once

#include <string>

namespace RWT::Frontend {
// The names of the panels: saved workspaces hold them, so their spelling stays.
inline std::string const sPanelTabType_Queue = "QueuePanel";
inline std::string const sPanelTabType_Encoding = "EndcodingPanel";
inline std::string const sPanelTabType_WatchFolders = "WatchFoldersPanel";
inline std::string const sPanelTabType_Presets = "PresetsPanel";
inline std::string const sPanelTabType_MediaBrowser = "MediaBrowserPanel";
inline std::string const sPanelTabType_Inspector = "InspectorPanel";
}  // namespace RWT::Frontend
