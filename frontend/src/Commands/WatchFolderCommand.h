#pragma once

#include <functional>
#include <vector>

#include "frontend/src/Commands/Command.h"
#include "platform/encoding/RWTWatchFolder/WatchFolderManager.h"

namespace RWT::Frontend {

// Names an output of a watch folder, whatever happens to its row.
struct WatchFolderOutputID {
    Guid folder;
    Guid output;
    bool operator==(WatchFolderOutputID const&) const = default;
};

// Base of all changes to the watch folders. The queue can go on while they are undone.
class WatchFolderCommand : public Command {
public:
    bool IsCurrentlyUndoable() override { return true; }
    bool IsCurrentlyRedoable() override { return true; }

    // A whole folder as a text. Empty: there is no such folder, or it cannot be written.
    static UTF8String WriteWatchFolderToString(Ref<RWTWatchFolder::IWatchFolder> folder);
    static Ref<RWTWatchFolder::IWatchFolder> ReadWatchFolderFromString(UTF8String const& xml);

protected:
    // What was taken out, so that it can come back as it was.
    struct RemovedOutput {
        Guid folder;
        UTF8String text;
    };
    using RemovedFolders = std::vector<UTF8String>;
    using RemovedOutputs = std::vector<RemovedOutput>;

    // The frontend's; without one the contract has failed.
    static Ref<RWTWatchFolder::IWatchFolderManager> GetManager();
    // Throws when the folder is gone.
    static Ref<RWTWatchFolder::IWatchFolder> GetFolder(Guid const& folder);

    // What is gone already, or cannot be kept as a text, is passed over. A failure when nothing was removed.
    static Result Remove(std::vector<Guid> const& folders, RemovedFolders& removed);
    static Result Remove(std::vector<WatchFolderOutputID> const& outputs, RemovedOutputs& removed);
    // Brings all back that can come back. The first failure, if any.
    static Result Restore(RemovedFolders const& folders);
    static Result Restore(RemovedOutputs const& outputs);

    // Changes the outputs one after the other. When one of them refuses or throws, `restore` gives it and those before
    // it their old state back: either all are changed or none.
    using Change = std::function<Result(std::size_t)>;
    static Result ChangeAll(std::size_t count, Change const& change, Change const& restore);
};

}  // namespace RWT::Frontend
