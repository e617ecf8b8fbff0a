#pragma once

#include <functional>
#include <list>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/encoding/IngestGlue/StitchClip.h"
#include "platform/encoding/RWTBatch/Types.h"
#include "platform/media/BE/Project.h"

// Projects of the sibling applications as sources.
namespace RWTBatch {
bool IsProject(UTF16String const& path, BatchItemGrClientAppType& type);
// "Fennick Pro", "Marrowgate FX", else empty.
UTF16String GetServerName(BatchItemGrClientAppType type);
// Copies an exchange file to a project that finds its media from wherever it lies. `project` in: the wanted path, or
// empty for one beside the exchange file. Fails for an XML file that is no project.
Result ImportConvertedProject(UTF16String const& exchangeFile, UTF16String& project);

// One group for each sequence found, in the project's order. No ids: the only sequence there is. With a clip: the one
// group of that clip.
Result CreateBatchGroupsFromFNKProject(Ref<BE::IProject> project, Ref<BE::IProjectLoadStatus> status,
                                       std::list<Guid> const& sequences, unsigned& found,
                                       std::vector<IBatchItemGroupRef>& groups,
                                       RWT::IngestGlue::StitchClip const* clip = nullptr);

// The frontend loads projects with a progress dialog; without a callback they are simply read.
using NativeProjectLoadCallback = std::function<void(UTF16String const& path, Result& result,
                                                     Ref<BE::IProject>& project, Ref<BE::IProjectLoadStatus>& status)>;
void InstallNativeProjectLoadCallback(NativeProjectLoadCallback load);
void ClearNativeProjectLoadCallback();
Result LoadNativeProject(UTF16String const& path, Ref<BE::IProject>& project, Ref<BE::IProjectLoadStatus>& status);

// What the user prefers, and always when there is no other way.
bool AllowNativeProjectLoad();
bool AllowNativeProjectLoadPreference();
void SetAllowNativeProjectLoadPreference(bool allow);
// Whether a live link can read projects instead: it is part of this program.
bool CheckNonNativeProjectLoadAvailable();
}  // namespace RWTBatch
