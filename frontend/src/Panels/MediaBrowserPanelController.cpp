/*
 * Puts a media browser view into a panel and connects the browser's hooks to the frontend. The
 * constructor makes the project and the view and sets the functions for double clicks, keys, the
 * menu, import, playback and dragging; ConnectControls then places the view in the panel.
 * MediaBrowserUIManager is told which view is current as the focus comes and goes. Once the frame
 * closes, the view is released and mView is null, so later calls test it first.
 */
#include "frontend/src/Panels/MediaBrowserPanelController.h"

#include <algorithm>
#include <memory>

#include "frontend/src/Core/PanelTypes.h"
#include "frontend/src/Core/TextKeys.h"
#include "frontend/src/Import/ImportUtils.h"
#include "frontend/src/Panels/MediaBrowserMenu.h"
#include "frontend/src/Panels/MediaBrowserUIManager.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/RWTBatch/BatchFactory.h"
#include "platform/encoding/RWTBatch/BatchItemGroup.h"
#include "platform/toolkit/qelui/controls/TextEdit.h"
#include "platform/toolkit/qelui/utility/BusyWait.h"
#include "platform/workspace/ulk/KeyCommandManager.h"

namespace RWT::Frontend {
using namespace qelmediabrowser;

namespace {
PanelCreator<MediaBrowserPanelController> const sMediaBrowserPanelCreator(
    sPanelTabType_MediaBrowser, "$$$/RWT/Frontend/MediaBrowserPanelTitle=Media Browser", 50204,
    "PanelContent_MediaBrowser");

constexpr int kStillsAsSequence = 0x4D424573, kHoverScrub = 0x4D424873;  // 'MBEs', 'MBHs'

// What the user types into a text field is no shortcut.
bool OnKeyboardEvent(UI_Node* node, qelui::ui::KeyboardEvent const& event) {
    // Looks at every ancestor up to the root, so a text field at any level above the node keeps
    // the key from becoming a shortcut.
    for (UI_Node* above = node->UI_GetParentNode(); above; above = above->UI_GetParentNode())
        if (dynamic_cast<qelui::controls::UI_TextEdit*>(above)) return false;
    return ulk::uisupport::KeyCommandManager::Get().RouteKeyEvent(event);
}

// As the queue would take it: with the pictures whose numbers follow. On a worker.
int ImportWithStills(UTF16String const& path, Ref<BE::IProject> project, std::list<Ref<BE::IProjectItem>>& items) {
    // A file that cannot begin a sequence is imported the ordinary way, as with the setting off.
    if (!ImportUtils::CanMakeSequence(path)) return HS::ImportOneFile(path, project, items);
    RWTBatch::IBatchItemGroupRef source;
    Result result = RWTBatch::BatchFactory::CreateBatchItemGr(
        ImportUtils::BuildMediaSourceForFile(FileAssetContainer(path, {}, {}), {.importAsSequence = true}).front(),
        source);
    // On failure source is not used, nothing is added to items, and the error goes back as a plain
    // number, the form HS::ImportOneFile returns too.
    if (!ZKL::ResultSucceeded(result)) return int(result);
    BE::IMediaInfoRef info;
    MF::BinaryData settings;
    BE::ISequenceRef sequence;
    result = source->GetMediaCreator()->CreateMediaInfo(info, settings, sequence);
    // Only the media info goes into the project; the settings and the sequence are merely required
    // by the call.
    if (ZKL::ResultSucceeded(result)) items.push_back(project->AddMedia(info));
    return int(result);
}

Ptr<HS::PlayerOwner> RequestMBPlayerOwner(UI_SubView* parent, Ref<BE::IProjectItem> item, bool hoverScrub,
                                          RectI const& place) {
    // The kind of owner is fixed at its construction, so hover scrubbing and normal playback each
    // get an object of their own.
    Ptr<HS::PlayerOwner> const owner =
        new HS::PlayerOwner(hoverScrub ? HS::kPlayerOwner_HoverScrub : HS::kPlayerOwner_Player);
    owner->Create(parent, place);
    owner->SetProjectItem(item);
    owner->SetStartPosition();
    return owner;
}

// For watch folders and other programs what is selected; for the queue the files in it, with their in and out points.
void MediaBrowserSelectionDrag(OS_SendData& data, std::vector<UTF16String> const& paths,
                               MBC::ProviderWrapper const* provider) {
    if (paths.empty()) return;
    bool const hasItems = provider && provider->HasProjectItems();
    // Uses provider without a test, which holds because it is called only when hasItems is true,
    // and that requires a provider.
    auto const isAccepted = [&](UTF16String const& path) { return provider->AcceptsProjectItem(path); };
    // One accepted path is enough to go on. If none is accepted, nothing is put into the data.
    if (hasItems && std::ranges::none_of(paths, isAccepted)) return;

    FileAssets assets = GetMediaBrowserUIManager()->GetCurrentMediaBrowserSelection(&paths);
    std::vector<File> files;
    if (hasItems) {
        // Validation can empty the list, hence the test right after it. Files are taken from what
        // remains and not from the selected paths.
        MediaBrowserUIManager::ValidateFileAssetContainersFromMediaBrowser(assets, provider);
        if (assets.empty()) return;
        for (FileAssetContainer const& asset : assets) files.push_back(asset.GetFile());
    } else {
        for (UTF16String const& path : paths) files.emplace_back(path);
    }
    // The drag carries both forms: the plain files, and the assets with their in and out points.
    data.PutFiles(files, {});
    FileAssetsWriteTo(&data, assets);
}
}  // namespace

MediaBrowserPanelController::MediaBrowserPanelController(ulk::workspace::GenericPanel* panel)
    : BasePanelController(panel), mProject(BE::CreateProject(u"ProjectName")), mView(new MediaBrowserView(mProject)) {
    // The callback holds a bare this, so the view must not call it after the controller is gone.
    // The destructor therefore releases the view.
    mView->SetMediaItemDoubleClickedCallback([this](SelectedItem const& item, MBC::ProviderWrapper const* provider) {
        OnMediaItemDoubleClicked(item, provider);
    });
    mView->SetKeyboardEventCallback(OnKeyboardEvent);
    SetMenuEntryHandler(new MenuEntryHandlerImpl);
    ChooseImport();
    SetRequestMBPlayerOwnerSharedFxn(RequestMBPlayerOwner);
    SetSelectionDragSharedFxn(MediaBrowserSelectionDrag);
    ZKL::StationUtils::AddListener(GetFrontendMain()->GetStationID(), this);
    // Makes the view current at once, without waiting for the first change of focus.
    if (auto* const manager = GetMediaBrowserUIManager()) manager->SetCurrentMediaBrowserView(mView.get());
}

// The frontend may be gone by now, and its station with it.
MediaBrowserPanelController::~MediaBrowserPanelController() {
    // If the frame has closed before, mView is already null and there is nothing left to undo.
    if (mView) OnFrameIsClosingChanged();
    LeaveAllStations();
}

void MediaBrowserPanelController::ConnectControls() {
    BasePanelController::ConnectControls();
    mParent = GetBasePanel()->GetTypedControlForID<UI_SubView>("MediaBrowserParent");
    mParent->ChildPushBack(mView);
    mView->UI_Show(true);
    mView->UI_SetLocalRectF(mParent->UI_GetLocalRectF(false));
    mView->UI_SetLayoutBinding(qelui::ui::kFollowBoth);
}

void MediaBrowserPanelController::ChooseImport() {
    // The choice is made at the moment of this call. It does not follow the setting by itself, so
    // this must be called again after each change.
    SetImportOneFileSharedFxn(GetImportStillsAsSequence() ? ImportWithStills : HS::ImportOneFile);
}

void MediaBrowserPanelController::OnPanelFocusChanged() {
    // Losing the focus clears the current view, so the manager does not keep pointing at a panel
    // the user has left.
    if (auto* const manager = GetMediaBrowserUIManager())
        manager->SetCurrentMediaBrowserView(GetBasePanel()->IsFocused() ? mView.get() : nullptr);
}

void MediaBrowserPanelController::OnFrameIsClosingChanged() {
    // The manager was given a bare pointer, so it is cleared before the view is released below.
    if (auto* const manager = GetMediaBrowserUIManager()) manager->SetCurrentMediaBrowserView(nullptr);
    if (!mView) return;
    // mParent is still null if ConnectControls never ran, and the view then has no parent to
    // leave.
    if (mParent) mParent->ChildRemove(mView.get());
    mView = nullptr;
}

void MediaBrowserPanelController::PopulateFlyoutMenu(OS_Menu& menu) {
    menu.AppendSeparator();
    // The check mark shows the setting as it is when the menu is built.
    menu.AppendItem(qelcore::ZString(ZMenu_Item_EnableImportAsImageSequnece), kStillsAsSequence, true,
                    GetImportStillsAsSequence());
    menu.AppendItem(qelcore::ZString(ZMenu_Item_EnableHoverScrub), kHoverScrub, true, GetEnableHoverScrub());
}

bool MediaBrowserPanelController::DoFlyoutMenuCommand(unsigned id) {
    // Returns false for a foreign id, so the caller can tell that the command was not handled
    // here.
    if (id != unsigned(kStillsAsSequence) && id != unsigned(kHoverScrub)) return false;
    if (mView) id == unsigned(kHoverScrub) ? mView->OnEnableHoverScrub() : mView->OnImportStillAsSequence();
    // Follows the view's change of the setting, so that the import function matches the new value.
    // After a hover scrub command it just sets the same function again.
    ChooseImport();
    return true;
}

void MediaBrowserPanelController::OnMediaItemDoubleClicked(SelectedItem const& item,
                                                           MBC::ProviderWrapper const* provider) {
    // Shared with the work and not kept on the stack, so the list stays valid if the wait ends
    // early. In that case the method returns without reading it.
    auto const assets = std::make_shared<FileAssets>();
    if (!qelui::utility::WaitForWork([assets, item] { assets->emplace_back(item.path, item.in, item.out); })) return;
    // Runs before the assets go to the batch, so the queue gets the list as validated against the
    // provider.
    MediaBrowserUIManager::ValidateFileAssetContainersFromMediaBrowser(*assets, provider);
    if (auto* const manager = GetMediaBrowserUIManager()) manager->SetNewRecentDirectory();
    GetFrontendMain()->AddFilesToBatch(*assets);
}

}  // namespace RWT::Frontend
