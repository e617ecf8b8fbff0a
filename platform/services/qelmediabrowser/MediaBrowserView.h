#pragma once

#include <functional>
#include <list>
#include <map>
#include <memory>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/Station.h"
#include "platform/core/qelcore/Reachable.h"
#include "platform/media/BE/Project.h"
#include "platform/media/ShortNames.h"
#include "platform/services/HS/PlayerOwner.h"
#include "platform/services/qelmediabrowser/MenuEntry.h"
#include "platform/services/qelmediabrowser/Places.h"
#include "platform/services/qelmediabrowser/Provider.h"
#include "platform/toolkit/ShortNames.h"
#include "platform/toolkit/qelui/controls/Buttons.h"
#include "platform/toolkit/qelui/controls/Choices.h"
#include "platform/toolkit/qelui/controls/Display.h"
#include "platform/toolkit/qelui/datatransfer/DragData.h"
#include "platform/toolkit/qelui/ui/KeyboardEvent.h"
#include "platform/toolkit/qelui/ui/Node.h"

class QEvent;

namespace qelmediabrowser {
class FileRow;
class FileTree;
class Folder;

// A file, a folder or an address of the live link. Without marks both times are zero.
struct SelectedItem {
    UTF16String path;
    TickTime in, out;
};

// The frontend's functions, kept for the life of the program.
// Called on a worker, with a project of its own: the disk may be slow.
void SetImportOneFileSharedFxn(
    std::function<int(UTF16String const& path, Ref<BE::IProject> project, std::list<Ref<BE::IProjectItem>>& items)>);
void SetRequestMBPlayerOwnerSharedFxn(std::function<Ptr<HS::PlayerOwner>(UI_SubView* parent, Ref<BE::IProjectItem> item,
                                                                         bool hoverScrub, RectI const& place)>);
// Fills the drag, which the browser then runs.
void SetSelectionDragSharedFxn(
    std::function<void(OS_SendData&, std::vector<UTF16String> const& paths, MBC::ProviderWrapper const*)>);
void SetMenuEntryHandler(Ptr<MenuEntryHandler>);

// Folders and projects as a list, with a player below it.
class MediaBrowserView : public UI_SubView, private ZKL::Listener {
public:
    // Clips that the user has looked at join the project.
    explicit MediaBrowserView(Ref<BE::IProject> project);
    void SetMediaItemSelectedCallback(std::function<void(UTF16String const& path, MBC::ProviderWrapper const*)>);
    // Folders and projects open instead.
    void SetMediaItemDoubleClickedCallback(std::function<void(SelectedItem const&, MBC::ProviderWrapper const*)>);
    // Asked before the list uses the key itself.
    void SetKeyboardEventCallback(std::function<bool(UI_Node*, qelui::ui::KeyboardEvent const&)>);

    // In the order from top to bottom.
    std::vector<SelectedItem> GetSelected() const;
    // Opens its folder and scrolls to it. When the file is missing, the nearest folder that exists is opened.
    void SelectItemByPath(UTF16String const& path);
    // True when there was something to do.
    bool OnSelectAll();
    bool OnDeselectAll();
    bool OnSelectAllStatus(bool& enabled, bool& checked, UTF16String& text) const;
    bool OnDeselectAllStatus(bool& enabled, bool& checked, UTF16String& text) const;
    // The folder that is shown joins the recent ones.
    void OnNewRecentDirectory();
    // Each turns its setting on or off.
    void OnImportStillAsSequence();
    void OnEnableHoverScrub();

protected:
    ~MediaBrowserView() override;

private:
    class Events;

    void BuildControls();
    void ListenToMessage(ZKL::Message const& message) override;

    // Reads the place on a worker, then shows it and selects the path, if there is one.
    void Open(UTF16String const& place, UTF16String const& select = {});
    void TakeFolder(std::shared_ptr<Folder const> folder, UTF16String const& select);
    void OpenParent();
    void HearOfDrives();
    void OpenRow(FileRow const& row);
    SelectedItem GetItem(FileRow const& row) const;
    void FillPlaces();

    bool HandleListEvent(QEvent& event);
    bool HandleListKey(qelui::ui::KeyboardEvent const& event);
    bool IsForName(qelui::ui::KeyboardEvent const& event) const;
    void OpenContextMenu(PointF place);
    void DragSelection();

    void SelectionChanged();
    void ShowInPlayer(FileRow const* row);
    void ShowItem(Ref<BE::IProjectItem> item, UTF16String const& problem = {});
    HS::PlayerView* GetPlayer() const { return mPlayer ? mPlayer->GetView() : nullptr; }
    void PutPlayerBehindList();
    // The keys of the player work as soon as a clip is selected.
    void UpdateCommandTarget();
    std::vector<UTF16String> GetSelectedPaths() const;

    Ref<BE::IProject> mProject;
    std::function<void(UTF16String const&, MBC::ProviderWrapper const*)> mSelected;
    std::function<void(SelectedItem const&, MBC::ProviderWrapper const*)> mDoubleClicked;
    std::function<bool(UI_Node*, qelui::ui::KeyboardEvent const&)> mKeyPressed;

    std::shared_ptr<Folder const> mFolder;  // null until the first one is read
    UTF16String mAsked;                     // the folder that is shown, or will be when it is read
    int mOpened = 0;                        // so that a slow folder does not replace a later one
    int mTaken = 0;                         // the last one that has been read
    UTF8String mDrive;                      // where the one of the folder is mounted
    std::vector<Places::Place> mPlaces;     // as the popup shows them

    Ptr<FileTree> mTree;
    Ptr<qelui::controls::UI_Popup> mPlacesPopup;
    Ptr<qelui::controls::UI_PictureButton> mUpButton, mFavouriteButton;
    Ptr<qelui::controls::UI_StaticText> mFolderText;
    Ptr<UI_SubView> mPlayerArea;
    std::unique_ptr<Events> mEvents;

    Ptr<HS::PlayerOwner> mPlayer;
    // A file until it changes: another film in its place begins without marks.
    struct Film {
        UTF16String path;
        std::int64_t changed = 0;
        friend auto operator<=>(Film const&, Film const&) = default;
    };
    Film mPlayed;  // what the player shows or waits for
    bool mIsPlayerReady = false;
    std::map<Film, std::pair<TickTime, TickTime>> mMarks;
    qelcore::threads::Reachable<MediaBrowserView> mReachable{*this};
};
// Off until the user turns it on.
bool GetImportStillsAsSequence();
// On until the user turns it off.
bool GetEnableHoverScrub();
}  // namespace qelmediabrowser
