#pragma once

#include <list>

#include "frontend/src/Import/ProjectQueueItems.h"
#include "platform/services/tethrix/Tethrix.h"
#include "platform/toolkit/ShortNames.h"

namespace RWT::Frontend {

// Where the pickers keep their state from run to run.
inline constexpr char const* kLLImportUISettings = "TethrixOne_UISettings";
inline constexpr char const* kLLImportSource_UISettings = "TethrixOne_Source_UISettings";

// Brings sources of other applications into the queue, over the live link. Tells the user what fails. Main thread.
class TXSourceImporter {
public:
    using ClientType = RWTBatch::BatchItemGrClientAppType;
    using Sources = std::list<tethrix::SourceInfo>;
    // Boxes and pickers belong to the window of this node.
    explicit TXSourceImporter(UI_Node* parent) : mParent(parent) {}

    // The user picks a project, then sources in it. Negative: the application cannot be reached.
    Result ImportSource(ClientType type);
    // Likewise, in this project.
    Result ImportSourceFromProject(ClientType type, File const& project, Presets const& presets,
                                   Exporters const& exporters, QueuedItems& added, Guid const& preselected);
    // Those at the top of the project, in its order.
    static Result GetTopLevelSourcesForProject(ClientType type, File const& project, Sources& sources);

    // One source, with an output for every preset. Negative: it is empty.
    Result ImportFromTXSource(ClientType type, tethrix::SourceInfo const& source, Presets const& presets,
                              Exporters const& exporters, QueuedItems& added);
    // Likewise, with one output that the engine chooses.
    Result ImportFromTXSource(ClientType type, tethrix::SourceInfo const& source, QueuedItems& added);
    Result ImportFiles(std::vector<File> const& files, ClientType type);

    // What was dropped: addresses of sequences.
    Result ImportFromTXClip(UTF8String const& clipData, Presets const& presets, Exporters const& exporters,
                            QueuedItems& added);

private:
    void ImportFromProjectSequence(File const& project, std::list<Guid> const& sequences, Presets const& presets,
                                   Exporters const& exporters, QueuedItems& added);
    Result Connect(ClientType type, tethrix::ServerInfo& info, tethrix::ConnectFunction& connect) const;
    void ShowError(UTF16String const& text) const;

    UI_Node* const mParent;
};

}  // namespace RWT::Frontend
