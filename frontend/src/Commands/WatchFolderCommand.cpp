/*
 * Holds the steps that changes to watch folders are built from: looking folders up, taking folders
 * or outputs out as texts, bringing them back, and changing several outputs as a unit. What Remove
 * collects in its second argument is what Restore needs later, so a command keeps that list
 * between Execute and undo. Nothing is stored here; each call asks the frontend for the manager
 * again, and folders are found by Guid.
 */
#include "frontend/src/Commands/WatchFolderCommand.h"

#include <algorithm>

#include "frontend/src/Core/Frontend.h"
#include "platform/core/qelcore/Error.h"
#include "platform/media/BE/Serialize.h"

namespace RWT::Frontend {
using RWTWatchFolder::IWatchFolder;

namespace {
// Writing and reading have to use the same key, as undo reads back the texts that were written
// under it.
ImmutableString const kWatchFolderSerializationKey("WatchFolderSerializationKey");
}

UTF8String WatchFolderCommand::WriteWatchFolderToString(Ref<IWatchFolder> folder) {
    return folder ? BE::WriteToXML(folder, kWatchFolderSerializationKey) : UTF8String();
}

Ref<IWatchFolder> WatchFolderCommand::ReadWatchFolderFromString(UTF8String const& xml) {
    return BE::ReadFromXML(xml, kWatchFolderSerializationKey).Query<IWatchFolder>();
}

Ref<RWTWatchFolder::IWatchFolderManager> WatchFolderCommand::GetManager() {
    auto const watchFolderManager = GetWatchFolderManagerRef();
    qelcore::config::Require(watchFolderManager, "watchFolderManager != NULL");
    return watchFolderManager;
}

Ref<IWatchFolder> WatchFolderCommand::GetFolder(Guid const& folder) {
    auto const found = GetManager()->GetFolder(folder);
    if (!found) throw ZKL::NullInterfaceException();
    return found;
}

Result WatchFolderCommand::Remove(std::vector<Guid> const& folders, RemovedFolders& removed) {
    auto const manager = GetManager();
    // All texts first: each tells the folder's place.
    RemovedFolders texts;
    for (Guid const& folder : folders) texts.push_back(WriteWatchFolderToString(manager->GetFolder(folder)));
    removed.clear();
    for (std::size_t i = 0; i < folders.size(); ++i)
        if (!texts[i].empty() && ZKL::ResultSucceeded(manager->RemoveFolder(folders[i]))) removed.push_back(texts[i]);
    return removed.empty() && !folders.empty() ? ZKL::kResult_Error : ZKL::kResult_OK;
}

Result WatchFolderCommand::Remove(std::vector<WatchFolderOutputID> const& outputs, RemovedOutputs& removed) {
    auto const manager = GetManager();
    removed.clear();
    for (auto const& [folderID, output] : outputs) {
        auto const folder = manager->GetFolder(folderID);
        // The text has to be taken before the removal, while the folder still has the output. An
        // empty one means that undo would have nothing to bring back, so the output stays.
        UTF8String const text = folder ? folder->OutputToText(output) : UTF8String();
        if (!text.empty() && ZKL::ResultSucceeded(folder->RemoveOutput(output))) removed.push_back({folderID, text});
    }
    // Partial success counts as success: if one of three outputs goes, the result is OK and
    // `removed` holds that one. An empty request is OK too.
    return removed.empty() && !outputs.empty() ? ZKL::kResult_Error : ZKL::kResult_OK;
}

Result WatchFolderCommand::Restore(RemovedFolders const& texts) {
    auto const manager = GetManager();
    // All texts are read before the first insertion, so one that cannot be read is noticed while
    // the list is still untouched. With places 1 and 3 of four folders removed, 1 goes in first;
    // until then there are two folders and place 3 lies beyond the end.
    std::vector<Ref<IWatchFolder>> folders;
    for (UTF8String const& text : texts) {
        folders.push_back(ReadWatchFolderFromString(text));
        qelcore::config::Require(folders.back(), "watchFolder != NULL");
    }
    // Each finds its place when those above it are there.
    std::ranges::sort(folders, {}, [](auto const& folder) { return folder->GetIndex(); });
    Result first = ZKL::kResult_OK;
    for (auto const& folder : folders) {
        Result const result = manager->InsertFolder(folder);
        // Later folders are still inserted after a failure, but `first` keeps the earliest one.
        if (ZKL::ResultSucceeded(first)) first = result;
    }
    return first;
}

Result WatchFolderCommand::Restore(RemovedOutputs const& outputs) {
    auto const manager = GetManager();
    bool all = true;
    for (auto const& [folderID, text] : outputs) {
        auto const folder = manager->GetFolder(folderID);
        // `all` stands last on purpose: in front it would skip OutputFromText for all outputs
        // after the first failure. An empty Guid counts as a failure.
        all = folder && folder->OutputFromText(text) != Guid() && all;
    }
    return all ? ZKL::kResult_OK : ZKL::kResult_Error;
}

Result WatchFolderCommand::ChangeAll(std::size_t count, Change const& change, Change const& restore) {
    // Includes `last` itself, since a change that failed may have been half done. If index 1 of 3
    // fails, 1 and then 0 are restored and 2 is never touched. Each restore is guarded separately,
    // so that one failure does not keep the others from their turn.
    auto const restoreUpTo = [&](std::size_t last) {
        // Counts one too high, because an unsigned index could not drop below 0 to end the loop.
        for (std::size_t index = last + 1; index > 0; --index)
            qelcore::debug::RunGuarded("Restoring a watch folder", [&] {
                if (!ZKL::ResultSucceeded(restore(index - 1)))
                    qelcore::debug::ReportError("An output of a watch folder could not be restored.");
            });
    };
    for (std::size_t index = 0; index < count; ++index) {
        Result result = ZKL::kResult_OK;
        try {
            result = change(index);
        } catch (...) {
            restoreUpTo(index);
            throw;
        }
        if (ZKL::ResultSucceeded(result)) continue;
        restoreUpTo(index);
        return result;
    }
    return ZKL::kResult_OK;
}

}  // namespace RWT::Frontend
