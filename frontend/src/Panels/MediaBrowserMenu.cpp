/*
 * Provides the media browser's context menu: a table of entries, each with a check that enables it
 * and a handler that runs it. The browser's provider is asked first, and the table's functions
 * step in when it declines. Import handlers get their files through GetAssets, which turns the
 * selected paths into validated assets. As a handler receives only paths, OnMenuEntry leaves the
 * provider in sCurrentProvider while the handler runs.
 */
#include "frontend/src/Panels/MediaBrowserMenu.h"

#include <algorithm>
#include <memory>

#include "frontend/src/Commands/AddWatchFolderCmd.h"
#include "frontend/src/Core/Frontend.h"
#include "frontend/src/Panels/MediaBrowserUIManager.h"
#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/AskDisk.h"
#include "platform/core/qelcore/Debug.h"
#include "platform/core/qelcore/Finally.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/toolkit/qelui/utility/BusyWait.h"
#include "platform/toolkit/qelui/utility/Desktop.h"

namespace RWT::Frontend {
namespace {
using Paths = std::vector<UTF16String>;

// Of the entry that runs now: its handler gets only the paths.
MBC::ProviderWrapper const* sCurrentProvider = nullptr;

// What a drive does not tell is tried.
bool Is(bool (*question)(UTF16String const&), UTF16String const& path) {
    // When no answer comes, the result is true, so an entry stays enabled and does not turn grey
    // because of a slow drive. The path is captured as a copy, so the question does not depend on
    // the caller's string.
    return qelcore::threads::AskDiskOr(true, path, [question, path] { return question(path); });
}

bool IsFolder(UTF16String const& path) { return Is(ZKL::PathUtils::IsDirectory, path); }
bool IsThere(UTF16String const& path) { return Is(ZKL::PathUtils::ExistsOnDisk, path); }
// The address test comes first, so the disk is not asked about such a path.
bool ExistsOrIsAddress(UTF16String const& path) { return FileAssetContainer::IsTethrixOneURI(path) || IsThere(path); }

// One usable path is enough to enable the entry, and an empty selection disables it.
bool IsImportToQueueEnabled(Paths const& paths) { return std::ranges::any_of(paths, ExistsOrIsAddress); }
bool IsAddAsWatchFolderEnabled(Paths const& paths) { return std::ranges::any_of(paths, IsFolder); }
// Reveal handles only the first path, so the entry needs exactly one. The size is tested first,
// which keeps paths[0] valid.
bool IsRevealEnabled(Paths const& paths) { return paths.size() == 1 && IsThere(paths[0]); }

FileAssets GetAssets(Paths const& paths) {
    MediaBrowserUIManager& manager = *GetMediaBrowserUIManager();
    FileAssets assets = manager.GetCurrentMediaBrowserSelection(&paths);
    // An empty selection leaves the recent directory as it was.
    if (assets.empty()) return assets;
    // Changes the list in place, so both callers test the returned list for emptiness themselves.
    manager.ValidateFileAssetContainersFromMediaBrowser(assets, sCurrentProvider);
    manager.SetNewRecentDirectory();
    return assets;
}

void ImportToQueue(Paths const& paths) {
    if (FileAssets const assets = GetAssets(paths); !assets.empty()) GetFrontendMain()->AddFilesToBatch(assets);
}

void ImportStitchClip(Paths const& paths) {
    FileAssets const assets = GetAssets(paths);
    if (assets.empty()) return;
    // The logger may be absent, and the import goes on without it.
    if (auto* const usage = qelcore::config::UsageLogger::Get())
        usage->LogEvent("StitchClip", "CreateStitchClip", "FromMediaBrowser")
            .Add("NumFiles", std::int64_t(assets.size()));
    GetFrontendMain()->AddStitchedFilesToBatch(assets);
}

void AddAsWatchFolder(Paths const& paths) {
    // The list is shared with the work, so it stays alive for whichever of the two ends last.
    auto const folders = std::make_shared<std::vector<Dir>>();
    bool const isDone = qelui::utility::WaitForWork([folders, paths] {
        // Asks the disk directly and not through IsFolder, which would also accept a path when the
        // drive gives no answer.
        for (UTF16String const& path : paths)
            if (ZKL::PathUtils::IsDirectory(path)) folders->emplace_back(path);
    });
    // isDone is tested first, so the list is not read when the work did not finish.
    if (isDone && !folders->empty()) AddWatchFolders(*folders);
}

void Reveal(Paths const& paths) {
    if (!paths.empty()) qelui::utility::FileUtils::RevealAndSelectFile(ZKL::PathUtils::ToNormalizedPath(paths[0]));
}

struct EntryRow {
    unsigned id;  // four letters: 'MBCI' ...
    char const* text;
    bool (*isEnabled)(Paths const&);
    void (*run)(Paths const&);
};
// The order here is the order of the menu. The ids must differ, because GetMenuEntryByID takes the
// first match.
constexpr EntryRow kEntries[] = {
    {qelmediabrowser::kImportToQueue, "$$$/RWT/Frontend/MediaBrowser/ContextMenu/ImportToQueue=Import to Queue",
     IsImportToQueueEnabled, ImportToQueue},
    {0x4D424343, "$$$/RWT/Frontend/MediaBrowser/ContextMenu/ImportStitchClip=Stitch Clips Together",
     IsImportToQueueEnabled, ImportStitchClip},
    {0x4D424357, "$$$/RWT/Frontend/MediaBrowser/ContextMenu/AddAsWatchFolder=Add as Watch Folder",
     IsAddAsWatchFolderEnabled, AddAsWatchFolder},
    {0x4D424352, "$$$/RWT/Frontend/MediaBrowser/ContextMenu/RevealFile=Reveal in File Manager", IsRevealEnabled,
     Reveal},
};

MBC::MenuEntry MakeEntry(EntryRow const& row) {
    return {row.id, qelcore::ZString(row.text), row.isEnabled, row.run, nullptr};
}
}  // namespace

bool MenuEntryHandlerImpl::OnMenuEntry(MBC::MenuEntry const& entry, Paths const& paths,
                                       MBC::ProviderWrapper const* provider) {
    // When the provider handles the entry itself, the handler from the table must not run as well.
    if (provider && provider->OnMenuItemID(entry.id, paths)) return true;
    if (!entry.pathHandler) return false;
    // Set up before the pointer is stored, so it is cleared however the handler ends, even by an
    // exception, and no later call finds a provider that may be gone.
    qelcore::Finally const end([] { sCurrentProvider = nullptr; });
    sCurrentProvider = provider;
    entry.pathHandler(paths);
    return true;
}

bool MenuEntryHandlerImpl::OnMenuEntryStatus(MBC::MenuEntry const& entry, Paths const& paths,
                                             MBC::ProviderWrapper const* provider) {
    bool enabled = false;
    // The value in enabled counts only if the provider answers. Otherwise the entry's own check
    // decides, and an entry without one is disabled.
    if (provider && provider->OnMenuItemIDStatus(entry.id, paths, enabled)) return enabled;
    return entry.enabledCheck && entry.enabledCheck(paths);
}

std::vector<MBC::MenuEntry> MenuEntryHandlerImpl::GetDefaultContextMenuEntries() const {
    std::vector<MBC::MenuEntry> entries;
    for (EntryRow const& row : kEntries) entries.push_back(MakeEntry(row));
    return entries;
}

std::shared_ptr<MBC::MenuEntry> MenuEntryHandlerImpl::GetMenuEntryByID(unsigned id) const {
    auto const* const row = std::ranges::find(kEntries, id, &EntryRow::id);
    // An unknown id gives null; a known one gives a newly made entry that belongs to the caller.
    return row == std::end(kEntries) ? nullptr : std::make_shared<MBC::MenuEntry>(MakeEntry(*row));
}

}  // namespace RWT::Frontend
