/*
 * Gives extensions panel types of their own and shows an extension's page in such a panel.
 * InstallExtensions creates the types, with the extension's id as the tab type, and they last
 * until RemoveExtensions clears the list. An opened panel reads the id back from its tab type,
 * loads the extension if needed and puts the view of its stage into a QuomHTMLView. That view
 * passes its size on to the stage whenever it changes.
 */
#include "frontend/src/Panels/ExtensionPanelController.h"

#include <cmath>

#include "platform/core/qelcore/Error.h"
#include "platform/services/VRQSManager/Extension.h"
#include "platform/services/VRQSManager/Stage.h"

namespace RWT::Frontend {
namespace {
using Creators = std::vector<std::unique_ptr<PanelCreator<ExtensionPanelController>>>;
// A local static is built at the first call, so its use does not depend on the order in which
// global objects are constructed.
Creators& ExtensionCreators() {
    static Creators creators;
    return creators;
}
}  // namespace

QuomHTMLView::~QuomHTMLView() {
    // Detaches the page's view while this node is still whole, so it is no longer among the
    // children when the base class is destroyed.
    if (mStageView) ChildRemove(mStageView.get());
}

void QuomHTMLView::SetStageView(Ptr<qelui::ui::OS_View> view, int stageID) {
    if (mStageView) ChildRemove(mStageView.get());
    view->UI_Show();
    ChildPushBack(view);
    // Moved only here, after the last use of the parameter above.
    mStageView = std::move(view);
    mStageID = stageID;
}

void QuomHTMLView::UI_SizeChanged(RectF const& area) {
    UI_SubView::UI_SizeChanged(area);
    if (!mStageView) return;
    constexpr int kPageHeight = 400;
    RectF const local = UI_GetLocalRectF();
    // Rounds up so that no part of the area is left out: a width of 300.2 becomes 301.
    RectI size{0, 0, int(std::ceil(local.width)), int(std::ceil(local.height))};
    if (Ptr<VRQSManager::Stage> const stage = VRQSManager::GetStage(mStageID)) {
        stage->SetBounds(size);
        // The stage may settle on other bounds than those asked for, so they are read back.
        size = stage->GetBounds();
    }
    mStageView->UI_SetLocalRectF({0, 0, float(size.width), float(kPageHeight)});
}

void ExtensionPanelController::InstallExtensions(std::vector<int> const& commandIDs,
                                                 std::vector<std::string> const& extensionIDs) {
    // Both lists are read by the same index, so every command needs an id. Ids beyond the last
    // command are ignored.
    qelcore::config::Require(extensionIDs.size() >= commandIDs.size(), "extensionIDs.size()>=commandIDs.size()");
    for (std::size_t i = 0; i < commandIDs.size(); ++i) {
        std::string const& id = extensionIDs[i];
        // An extension may have several commands. They all lead to its one panel.
        if (id.empty() || qelworkspace::workspace::TabTypes::Get().Find(id)) continue;
        ExtensionCreators().push_back(std::make_unique<PanelCreator<ExtensionPanelController>>(
            id, "$$$/RWT/Frontend/ExtensionPanelTitle=Extension Browser", commandIDs[i], "PanelContent_Extension"));
    }
}

void ExtensionPanelController::RemoveExtensions() { ExtensionCreators().clear(); }

ExtensionPanelController::ExtensionPanelController(ulk::workspace::GenericPanel* panel)
    : BasePanelController(panel), mExtensionID(panel->GetTabType()) {}

void ExtensionPanelController::ConnectControls() {
    BasePanelController::ConnectControls();
    auto* const content = GetBasePanel()->GetTypedControlForID<UI_SubView>("MediaBrowserParent");
    Ptr<VRQSManager::IExtension> const extension = VRQSManager::GetExtensionByID(mExtensionID);
    // Without the extension or its view the panel stays empty and mHTMLView null, which
    // OnPanelSizeChanged tests for.
    if (!extension) return;
    if (!extension->IsLoaded()) extension->Load();
    extension->SetVisible(true);
    Ptr<VRQSManager::Stage> const stage = VRQSManager::GetStage(extension->GetStageID());
    if (!stage || !stage->GetToolkitView()) return;
    mHTMLView = new QuomHTMLView;
    GetBasePanel()->ChildPushBack(mHTMLView);
    // Comes before the rectangle is set, because UI_SizeChanged returns early without a view and
    // would give the stage no bounds.
    mHTMLView->SetStageView(stage->GetToolkitView(), extension->GetStageID());
    mHTMLView->UI_SetLocalRectF(content->UI_GetLocalRectF());
    mHTMLView->UI_SetLayoutBinding(qelui::ui::kFollowBoth);
}

void ExtensionPanelController::OnPanelSizeChanged() {
    if (mHTMLView) mHTMLView->UI_SetLocalRectF(GetBasePanel()->UI_GetLocalRectF());
}

}  // namespace RWT::Frontend
