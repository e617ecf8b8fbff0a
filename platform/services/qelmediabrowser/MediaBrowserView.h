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
// a file, a folder or a live-link address; both times zero: no marks
struct SelectedItem {
    UTF16String path;
    TickTime in, out;
};

// The frontend's functions, kept for the life of the program.
void SetImportOneFileSharedFxn(
    std::function<int(UTF16String const& path, Ref<BE::IProject> project, std::list<Ref<BE::IProjectItem>>& items)>);
void SetRequestMBPlayerOwnerSharedFxn(std::function<Ptr<HS::PlayerOwner>(UI_SubView* parent, Ref<BE::IProjectItem> item,
                                                                         bool hoverScrub, RectI const& place)>);
// fills the drag; the browser runs it
void SetSelectionDragSharedFxn(
    std::function<void(OS_SendData&, std::vector<UTF16String> const& paths, MBC::ProviderWrapper const*)>);
void SetMenuEntryHandler(Ptr<MenuEntryHandler>);

class MediaBrowserView : public UI_SubView {
public:
    // clips that were looked at join it
    explicit MediaBrowserView(Ref<BE::IProject> project);
    void SetMediaItemSelectedCallback(std::function<void(UTF16String const& path, MBC::ProviderWrapper const*)>);
    // not for folders and projects: they open
    void SetMediaItemDoubleClickedCallback(std::function<void(SelectedItem const&, MBC::ProviderWrapper const*)>);
    // asked before the list uses the key
    void SetKeyboardEventCallback(std::function<bool(UI_Node*, qelui::ui::KeyboardEvent const&)>);

    // from top to bottom
    std::vector<SelectedItem> GetSelected() const;
    // opens its folder and scrolls to it; a missing path: its nearest folder
    void SelectItemByPath(UTF16String const& path);
    // true: done
    bool OnSelectAll();
    bool OnDeselectAll();
    bool OnSelectAllStatus(bool& enabled, bool& checked, UTF16String& text) const;
    bool OnDeselectAllStatus(bool& enabled, bool& checked, UTF16String& text) const;
    // the folder shown joins the recent ones
    void OnNewRecentDirectory();
    // each switches its setting
    void OnImportStillAsSequence();
    void OnEnableHoverScrub();
};
// at first false
bool GetImportStillsAsSequence();
// at first true
bool GetEnableHoverScrub();
}  // namespace qelmediabrowser
