#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "platform/core/qelcore/Threads.h"
#include "platform/encoding/RWTBatch/BatchItemGroup.h"
#include "platform/encoding/RWTWatchFolder/Ticks.h"

namespace RWT::RWTWatchFolder {
// Looks into folders every second, on a worker, for films and sounds that are new and complete. File notifications
// would miss what arrives on network drives.
class Watcher {
public:
    struct Place {
        Guid folder;
        UTF16String path;
        UTF16String output{};  // a folder to make inside; empty: none
        bool operator==(Place const&) const = default;
    };
    struct Arrival {
        Place place;
        UTF16String name;
        FileFacts file;
        Result problem = ZKL::kResult_OK;      // negative: it cannot be opened
        RWTBatch::IBatchItemGroupRef group{};  // not in the queue; empty: what was looked for again is known or gone
    };

    // `take` runs on the main thread, in the order in which the files have come; false: not now, so the file is found
    // again.
    Watcher(std::shared_ptr<Ticks> ticks, std::function<bool(Arrival const&)> take);
    // No worker runs any more, unless a dead disk holds it; then it takes nothing.
    ~Watcher();

    void SetPlaces(std::vector<Place> places);
    // As if the file had never been seen, now or when its folder is there again.
    void LookAgainFor(Guid const& folder, UTF16String const& name);
    // On the calling thread, also into folders that rest; the files found are handed over before it returns.
    void LookNow();

private:
    struct State;
    std::shared_ptr<State> mState;
};
}  // namespace RWT::RWTWatchFolder
