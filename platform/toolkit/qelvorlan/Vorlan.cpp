#include "platform/toolkit/qelvorlan/Vorlan.h"

namespace qelvorlan {

UI_Vorlan::UI_Vorlan(std::string const& name, qelui::utility::ResourceManager const* resources,
                     qelui::ui::UI_Node* parent)
    : mName(name), mResources(resources), mParent(parent) {}

int UI_Vorlan::RunModal() {
    struct View {
        View(Ptr<qelui::ui::UI_Dialog>& view, qelui::ui::UI_Dialog* dialog) : mView(view) { mView = dialog; }
        ~View() { mView = nullptr; }
        Ptr<qelui::ui::UI_Dialog>& mView;
    } const view(mView, new qelui::ui::UI_ArchivedDialog(mResources, mName, {}, mParent));
    if (mView->GetChildCount() == 0) return 0;
    Initialize();
    return mView->RunModal();
}

}  // namespace qelvorlan
