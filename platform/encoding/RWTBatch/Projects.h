#pragma once

#include <functional>
#include <list>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/encoding/IngestGlue/StitchClip.h"
#include "platform/encoding/RWTBatch/Types.h"
#include "platform/media/BE/Project.h"

namespace RWTBatch {
// ML::IsFennickProject: kClient_Editing
bool IsProject(UTF16String const& path, BatchItemGrClientAppType& type);
// "Fennick Pro", "Marrowgate FX", else empty
UTF16String GetServerName(BatchItemGrClientAppType type);
// Asks BE::IsProjectDocument, then copies the file to ".mlt" with its `root` filled in. `project` in: the wanted
// path, or empty for one beside it.
Result ImportConvertedProject(UTF16String const& exchangeFile, UTF16String& project);

// One group for each sequence found, in the project's order, client type Editing. No ids: the only sequence
// there is. With a clip: its one group, client type None.
Result CreateBatchGroupsFromFNKProject(Ref<BE::IProject> project, Ref<BE::IProjectLoadStatus> status,
                                       std::list<Guid> const& sequences, unsigned& found,
                                       std::vector<IBatchItemGroupRef>& groups,
                                       RWT::IngestGlue::StitchClip const* clip = nullptr);

using NativeProjectLoadCallback = std::function<void(UTF16String const& path, int& result, Ref<BE::IProject>& project,
                                                     Ref<BE::IProjectLoadStatus>& status)>;
// with a progress dialog
void InstallNativeProjectLoadCallback(NativeProjectLoadCallback load);
void ClearNativeProjectLoadCallback();
// through the callback, else BE::ReadProject; services
Result LoadNativeProject(UTF16String const& path, Ref<BE::IProject>& project, Ref<BE::IProjectLoadStatus>& status);

// the preference, and always when there is no other way
bool AllowNativeProjectLoad();
// absent: true
bool AllowNativeProjectLoadPreference();
void SetAllowNativeProjectLoadPreference(bool allow);
// true: the live link is part of this program
bool CheckNonNativeProjectLoadAvailable();
}  // namespace RWTBatch
