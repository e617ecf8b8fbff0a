#include "frontend/src/Preferences/MemoryPreferencePage.h"

#include "frontend/src/Core/Frontend.h"
#include "platform/media/ML/MediaManager.h"
#include "platform/toolkit/qelui/controls/Display.h"
#include "platform/toolkit/qelui/ui/NodeBuilder.h"

namespace RWT::Frontend {
using namespace qelui::controls;

namespace {
constexpr char16_t const* kPrefPaneID = u"SharedPrefPane";
}

MemoryPreferencePage::MemoryPreferencePage(unsigned pageId, UTF16String const& title, MemoryPaneType type)
    : UI_PageBase(pageId, title) {
    if (type != kSharedMemoryPane) {
        mRoot = new tethrixui::SharedMemoryDetailsPane(MF::GetMemoryBalancer());
        return;
    }
    mPane = new tethrixui::SharedMemoryPrefPane(MF::GetMemoryBalancer());
    mInitialPaneValue = mPane->mValue;
    std::string layout;
    GetFrontendResMgr()->Load("MemoryPage", "xml", layout);
    mRoot = qelui::ui::UI_NodeBuilder::Build(
        layout, [this](UTF16String const& kind) { return Ptr<UI_Node>(kind == kPrefPaneID ? mPane : nullptr); });
    qelcore::config::Require(mRoot, "The layout of the memory page is missing");
    mRoot->GetTypedControlForID<UI_OutlineBox>("MemoryOutlineBox")
        ->SetClipRectForHeaderView(mRoot->GetTypedControlForID<UI_StaticText>("MemoryTitle"));
}

void MemoryPreferencePage::CommitProps() {
    if (mPane && mPane->mValue != mInitialPaneValue) mPane->Save();
}

}  // namespace RWT::Frontend
