#pragma once

#include <sys/types.h>

#include <cstdint>
#include <map>
#include <set>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/core/qelcore/File.h"

namespace RWTBatch {
class Output;

// Disks that had no room for a film. Main thread only.
class FullDisks {
public:
    // This film has failed there, and would have needed so much. Returns the id of the disk.
    dev_t Note(Ref<Output> const& film, UTF16String const& folder, std::uint64_t room);
    // What was free when the others had ended was too little, whoever has used it meanwhile: the next try waits for
    // somewhat more.
    void AwaitMore(dev_t id, std::uint64_t room);
    // Films may go there again, and automatic ones that have failed there begin anew.
    void Forget(bool onlyWithRoom);

    bool HaveRoom() const;  // at least one
    bool AreUsedBy(Output const& output) const;
    std::set<Guid> FindFilms(std::vector<Ref<Output>> const& waiting) const;

private:
    struct Disk {
        Dir folder;                      // one on it that is there
        std::uint64_t needed = 0;        // so much must be free before another film is tried
        std::vector<Ref<Output>> films;  // automatic ones that have failed there
        bool HasRoom() const;
    };
    std::map<dev_t, Disk> mDisks;
};
}  // namespace RWTBatch
