#pragma once

#include "platform/core/ShortNames.h"
#include "platform/core/qelcore/File.h"
#include "platform/encoding/RWTBatch/ChildProcesses.h"

namespace RWTBatch {
// A hidden folder beside the place of a result, in which it grows. It goes with this object; if the whole program is
// killed, with the next one that works there.
class WorkFolder {
public:
    // Makes what is missing on the way, but nothing while the drive of this place is not mounted. Throws
    // std::filesystem::filesystem_error.
    WorkFolder(Dir const& place, Guid const& id);
    ~WorkFolder();
    WorkFolder(WorkFolder const&) = delete;
    WorkFolder& operator=(WorkFolder const&) = delete;

    Dir const& Get() const { return mFolder; }
    Dir GetResults() const { return Dir(mFolder, u"out"); }
    // False: somebody has taken it away, or its drive has been away since.
    bool IsThere() const;

    // Those that belong to no living program.
    static void DeleteAbandoned(Dir const& place);

private:
    // The wanted one, unless other work of this program has it. A run that was stopped while its drive did not answer
    // keeps its folder until the drive does, and the next run of the same output must not meet it there.
    class OwnID {
    public:
        explicit OwnID(Guid const& wanted);
        ~OwnID();
        OwnID(OwnID const&) = delete;
        OwnID& operator=(OwnID const&) = delete;
        Guid const& Get() const { return mID; }

    private:
        Guid mID;
    };

    OwnID const mID;
    Dir const mFolder;
    Descriptor mHold;
};
}  // namespace RWTBatch
