#pragma once

#include <vector>

#include "frontend/src/Core/FileAssetLists.h"
#include "platform/services/HS/PlayerView.h"
#include "platform/services/qelmediabrowser/MediaBrowserView.h"
#include "platform/workspace/ulk/Commands.h"

namespace RWT::Frontend {

// What the media browser needs outside its panel: the commands of the player and of the selection, and the way from the
// browser's selection to sources for the queue. The frontend object owns it.
class MediaBrowserUIManager : public virtual RefCountedObject, public ulk::uisupport::CommandDispatcher {
public:
    using MediaBrowserView = qelmediabrowser::MediaBrowserView;

    MediaBrowserUIManager();
    void SetupMediaBrowserCommands();

    // The player that has the commands now, wherever it is; null when something else has them.
    static HS::PlayerView* GetCurrentPlayerView();
    // The view of the panel that has the focus; null when none has it.
    void SetCurrentMediaBrowserView(MediaBrowserView* view) { mView = view; }
    MediaBrowserView* GetCurrentMediaBrowserView() const { return mView.get(); }

    // The selection with its in and out points, else the fallback paths. Folders give way to what they hold. The user
    // may end a long search, and then there is nothing.
    FileAssets GetCurrentMediaBrowserSelection(std::vector<UTF16String> const* fallbackPaths) const;
    // A clip of a project becomes its media file, a sequence stays.
    static void ValidateFileAssetContainerFromMediaBrowser(FileAssetContainer& asset,
                                                           MBC::ProviderWrapper const* provider);
    static void ValidateFileAssetContainersFromMediaBrowser(FileAssets& assets, MBC::ProviderWrapper const* provider);
    // For whoever has added something from there to the queue.
    void SetNewRecentDirectory();
    void RevealInMediaBrowser(UTF16String const& path);
    // There, or in the desktop's file manager.
    static void Reveal(UTF16String const& path, bool inMediaBrowser);

    static UTF16String GetDragAndDropType_InOutPoints() { return kDragType_InOutPoints; }

    static bool DoMediaBrowserUIFCommand(int code);
    static bool DoMediaBrowserUIFCommandEnabled(EnablementParms& parms, int code);

protected:
    ~MediaBrowserUIManager() override;

private:
    Ptr<MediaBrowserView> mView;
};

}  // namespace RWT::Frontend
