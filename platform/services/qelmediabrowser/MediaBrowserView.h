#pragma once

#include <functional>
#include <list>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/media/BE/Project.h"
#include "platform/media/ShortNames.h"
#include "platform/services/HS/PlayerOwner.h"
#include "platform/services/qelmediabrowser/MenuEntry.h"
#include "platform/services/qelmediabrowser/Provider.h"
#include "platform/toolkit/ShortNames.h"
#include "platform/toolkit/qelui/datatransfer/DragData.h"
#include "platform/toolkit/qelui/ui/KeyboardEvent.h"
#include "platform/toolkit/qelui/ui/Node.h"

namespace qelmediabrowser {
// A file, a folder or an address of the live link. Without marks both times are zero.
struct SelectedItem {
    UTF16String path;
    TickTime in, out;
};

// The frontend's functions, kept for the life of the program.
void SetImportOneFileSharedFxn(
    std::function<int(UTF16String const& path, Ref<BE::IProject> project, std::list<Ref<BE::IProjectItem>>& items)>);
void SetRequestMBPlayerOwnerSharedFxn(std::function<Ptr<HS::PlayerOwner>(UI_SubView* parent, Ref<BE::IProjectItem> item,
                                                                         bool hoverScrub, RectI const& place)>);
// Fills the drag, which the browser then runs.
void SetSelectionDragSharedFxn(
    std::function<void(OS_SendData&, std::vector<UTF16String> const& paths, MBC::ProviderWrapper const*)>);
void SetMenuEntryHandler(Ptr<MenuEntryHandler>);

class MediaBrowserView : public UI_SubView {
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
};
// Off until the user turns it on.
bool GetImportStillsAsSequence();
// On until the user turns it off.
bool GetEnableHoverScrub();
}  // namespace qelmediabrowser
