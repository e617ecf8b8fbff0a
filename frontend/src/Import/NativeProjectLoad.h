#pragma once

#include "frontend/src/Import/ProjectQueueItems.h"
#include "platform/encoding/foundation/FileErrorItem.h"

// Projects of the editing application, read by this program itself.
namespace RWT::Frontend {

// Reads a project while the user sees how far it is. On other threads than the main one nothing is shown. Gives
// kResult_Failed when the user has cancelled; then, and after each other failure, the references stay as they were.
Result LoadNativeProjectWithProgress(UTF16String const& path, Ref<BE::IProject>& project,
                                     Ref<BE::IProjectLoadStatus>& status);
// The same for the queue's engine.
void LoadNativeProjectCallback(UTF16String const& path, Result& result, Ref<BE::IProject>& project,
                               Ref<BE::IProjectLoadStatus>& status);

// Puts what is meant by the id into the queue: a sequence, an item of the project's tree, or what the user then
// chooses. Of a project with one sequence it is always that one. kResult_Cancelled: the user has cancelled.
Result SelectItemsFromLoadedProjectDialog(Ref<BE::IProject> project, Ref<BE::IProjectLoadStatus> status,
                                          Presets const& presets, Exporters const& exporters, Guid const& item,
                                          QueuedItems& added);

// Adds the media that the project names and that cannot be read, each file once.
void AddMissingMedia(BE::IProject const& project, BE::IProjectLoadStatus const& status,
                     foundation::FileErrorItemData& errors);

}  // namespace RWT::Frontend
