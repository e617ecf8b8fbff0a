/*
 * Sends the player and selection commands to whichever view can take them, and turns what is
 * selected in the media browser into sources for the queue. The registered commands look up their
 * target only when they run or are asked for their state: the player through the command target,
 * the selection through mView. Project clips among the sources can then be exchanged for their
 * media files in a separate step. mView may be null, so each use of it is tested first.
 */
#include "frontend/src/Panels/MediaBrowserUIManager.h"

#include <memory>

#include "frontend/src/Core/Frontend.h"
#include "frontend/src/Core/UIUtils.h"
#include "platform/media/BE/Project.h"
#include "platform/services/HS/PlayerCommands.h"
#include "platform/toolkit/qelui/utility/BusyWait.h"
#include "platform/toolkit/qelui/utility/Desktop.h"
#include "platform/workspace/ulk/App.h"

namespace RWT::Frontend {
using qelmediabrowser::SelectedItem;

MediaBrowserUIManager::MediaBrowserUIManager() { ulk::app::App::GetApp()->GetCommandHandler()->AddAttachment(this); }

MediaBrowserUIManager::~MediaBrowserUIManager() {
    // The application object may already be gone when this one is destroyed.
    if (auto* const app = ulk::app::App::GetApp()) app->GetCommandHandler()->RemoveAttachment(this);
}

void MediaBrowserUIManager::SetupMediaBrowserCommands() {
    auto& registry = ulk::uisupport::CommandRegistry::Get();
    for (HS::PlayerCommand const& command : HS::kPlayerCommands) {
        // Each command keeps its own copy of the code. It counts as enabled while a player is the
        // command target, whatever that player's own state.
        RegisterCommandFunctions(
            registry.CommandIDForName(command.name, true),
            [code = command.code](int) { return DoMediaBrowserUIFCommand(code); },
            [](EnablementParms& parms) {
                parms.enabled = GetCurrentPlayerView() != nullptr;
                return true;
            });
    }
    // Without a view the command goes on to the queue and the other panels.
    RegisterCommandFunctions(
        registry.CommandIDForName(u"Edit.SelectAll", true), [this](int) { return mView && mView->OnSelectAll(); },
        [this](EnablementParms& parms) {
            return mView && mView->OnSelectAllStatus(parms.enabled, parms.checked, parms.menuText);
        });
    RegisterCommandFunctions(
        registry.CommandIDForName(u"Edit.DeselectAll", true), [this](int) { return mView && mView->OnDeselectAll(); },
        [this](EnablementParms& parms) {
            return mView && mView->OnDeselectAllStatus(parms.enabled, parms.checked, parms.menuText);
        });
}

HS::PlayerView* MediaBrowserUIManager::GetCurrentPlayerView() {
    return dynamic_cast<HS::PlayerView*>(UIF::Commander::GetTarget());
}

bool MediaBrowserUIManager::DoMediaBrowserUIFCommand(int code) {
    auto* const player = GetCurrentPlayerView();
    return player && player->PostCommand(code);
}

bool MediaBrowserUIManager::DoMediaBrowserUIFCommandEnabled(EnablementParms& parms, int code) {
    auto* const player = GetCurrentPlayerView();
    return player && player->GetCommandStatus(code, parms.enabled, parms.checked, parms.menuText);
}

// Items without a path are dropped before the fallback is considered. With two selected items, one
// lacking a path, the other is used alone; if both lack one, the fallback paths are taken with
// zero in and out points.
FileAssets MediaBrowserUIManager::GetCurrentMediaBrowserSelection(std::vector<UTF16String> const* fallbackPaths) const {
    std::vector<SelectedItem> items;
    if (mView) items = mView->GetSelected();
    std::erase_if(items, [](SelectedItem const& item) { return item.path.empty(); });
    if (items.empty() && fallbackPaths)
        for (UTF16String const& path : *fallbackPaths) items.push_back({path, kTime_Zero, kTime_Zero});

    // Whether something is a folder, and what that holds, only the disk knows.
    auto const assets = std::make_shared<FileAssets>();
    // The work holds the list by shared pointer and the items by copy, so both outlive this call
    // if the wait ends before the work does. For the same reason the list is read only when the
    // work is done.
    bool const isDone = qelui::utility::WaitForWork([assets, items] {
        for (SelectedItem const& item : items) assets->emplace_back(item.path, item.in, item.out);
        RecursiveResolveDirs(*assets);
    });
    return isDone ? std::move(*assets) : FileAssets();
}

// The asset stays as it was unless its project item is found, is no sequence and has media.
void MediaBrowserUIManager::ValidateFileAssetContainerFromMediaBrowser(FileAssetContainer& asset,
                                                                       MBC::ProviderWrapper const* provider) {
    if (!provider || !asset.IsFNKProject()) return;
    auto const item = qelmediabrowser::GetProjectItemFromProvider(asset.GetCustomID(), provider);
    if (!item || BE::ProjectItemUtils::GetSequence(item)) return;
    auto const media = BE::ProjectItemUtils::GetMedia(item);
    if (!media) return;
    TickTime in = asset.GetCustomInPoint(), out = asset.GetCustomOutPoint();
    auto const clip = BE::ProjectItemUtils::GetMasterClip(item);
    // Two zero points count as no range set, and the master clip's points are taken. A clip marked
    // 5 s to 9 s then gives 5 to 9, while custom points of 0 and 3 s stay 0 to 3.
    if (clip && in == kTime_Zero && out == kTime_Zero) {
        in = clip->GetInPoint();
        out = clip->GetOutPoint();
    }
    asset = FileAssetContainer(media->GetFilePath(), in, out);
}

void MediaBrowserUIManager::ValidateFileAssetContainersFromMediaBrowser(FileAssets& assets,
                                                                        MBC::ProviderWrapper const* provider) {
    for (FileAssetContainer& asset : assets) ValidateFileAssetContainerFromMediaBrowser(asset, provider);
}

void MediaBrowserUIManager::SetNewRecentDirectory() {
    if (mView) mView->OnNewRecentDirectory();
}

void MediaBrowserUIManager::RevealInMediaBrowser(UTF16String const& path) {
    if (path.empty()) return;
    // The panel has to come forward and take the focus first, because mView follows the focus and
    // may be null before that.
    UIUtils::ShowMediaBrowserTabPanelFront();
    UIUtils::SetMediaBrowserTabPanelFocus(nullptr);
    if (mView) mView->SelectItemByPath(path);
}

void MediaBrowserUIManager::Reveal(UTF16String const& path, bool inMediaBrowser) {
    if (!inMediaBrowser)
        qelui::utility::FileUtils::RevealAndSelectFile(path);
    else if (auto* const manager = GetMediaBrowserUIManager())
        manager->RevealInMediaBrowser(path);
}

}  // namespace RWT::Frontend
