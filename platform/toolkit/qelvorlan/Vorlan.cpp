/*
 * Builds the dialog, has the derived class bind its controls and then runs it, all within
 * RunModal.
 */
#include "platform/toolkit/qelvorlan/Vorlan.h"

#include "platform/core/qelcore/Finally.h"

namespace qelvorlan {

UI_Vorlan::UI_Vorlan(std::string const& name, qelui::utility::ResourceManager const* resources,
                     qelui::ui::UI_Node* parent)
    : mName(name), mResources(resources), mParent(parent) {}

int UI_Vorlan::RunModal() {
    mView = new qelui::ui::UI_ArchivedDialog(mResources, mName, {}, mParent);
    // Clears the view on every way out, also when Initialize throws.
    qelcore::Finally const end([this] { mView = nullptr; });
    if (mView->GetChildCount() == 0) return 0;
    Initialize();
    return mView->RunModal();
}

}  // namespace qelvorlan
