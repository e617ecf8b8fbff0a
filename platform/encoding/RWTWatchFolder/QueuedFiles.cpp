#include "platform/encoding/RWTWatchFolder/QueuedFiles.h"

#include <algorithm>

#include "platform/encoding/RWTBatch/Queue.h"

namespace RWT::RWTWatchFolder {
QueuedFiles::QueuedFiles() {
    RWTBatch::QueueLock const lock;
    for (auto const& group : RWTBatch::Queue::Get().Groups(lock)) {
        RWTBatch::GroupState const& state = group->Locked(lock);
        if (state.client != RWTBatch::kClient_WatchFolder) continue;
        UTF16String const path = group->GetSourcePath();
        if (group->IsEncoding()) mEncoding.emplace_back(path, state.stamp);
        // Whether one that failed is finished, the list of encoded files tells.
        bool const isOver = group->HasErrors() && !group->IsEncoding() && !RWTBatch::Waits(group->GetStatus());
        if (!state.arrives && !isOver) mFiles.emplace(path, group->GetFilm());
    }
}

bool QueuedFiles::Has(UTF16String const& path, FileStamp const& stamp) const {
    auto const [first, last] = mFiles.equal_range(path);
    return std::any_of(first, last, [&](auto const& file) { return file.second == stamp; });
}

bool QueuedFiles::IsEncoding(UTF16String const& path, FileStamp const& stamp) const {
    return std::ranges::any_of(mEncoding, [&](auto const& file) {
        auto const& [name, read] = file;
        return name == path ? read.node == stamp.node : read == stamp;
    });
}
}  // namespace RWT::RWTWatchFolder
