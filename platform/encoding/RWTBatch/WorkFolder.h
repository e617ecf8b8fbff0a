#pragma once

#include "platform/core/ShortNames.h"
#include "platform/core/qelcore/File.h"
#include "platform/encoding/RWTBatch/ChildProcesses.h"

namespace RWTBatch {
// A hidden folder beside the place of a result, in which it grows. It goes with this object; if the whole program is
// killed, with the next one that works there.
class WorkFolder {
public:
    // Makes what is missing on the way. Throws std::filesystem::filesystem_error.
    WorkFolder(Dir const& place, Guid const& id);
    ~WorkFolder();
    WorkFolder(WorkFolder const&) = delete;
    WorkFolder& operator=(WorkFolder const&) = delete;

    Dir const& Get() const { return mFolder; }
    Dir GetResults() const { return Dir(mFolder, u"out"); }

    // Those that belong to no living program.
    static void DeleteAbandoned(Dir const& place);

private:
    Dir const mFolder;
    Descriptor mHold;
};
}  // namespace RWTBatch
