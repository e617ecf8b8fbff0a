#pragma once

#include <string>

#include "platform/core/qelcore/Error.h"
#include "platform/toolkit/qelui/ui/Dialog.h"
#include "platform/toolkit/qelui/utility/ResourceManager.h"

namespace qelvorlan {

// A dialog whose layout is built when it runs. Derive, bind the controls in Initialize, and read them in handlers.
class UI_Vorlan {
public:
    UI_Vorlan(std::string const& name, qelui::utility::ResourceManager const*, qelui::ui::UI_Node* parent);
    virtual ~UI_Vorlan() = default;

    // The response. 0, too, when the layout is missing.
    int RunModal();

protected:
    virtual void Initialize() = 0;

    // Null outside RunModal. For an OK button that checks first: SetOkButton(button, false), and Close(1) in its
    // handler.
    qelui::ui::UI_Dialog* GetView() const { return mView.get(); }
    // Null when it is absent. Of another kind: throws "Invalid type conversion."
    template <class T> T* GetUINodePtr(std::string const& id) const {
        Ptr<qelui::ui::UI_Node> const found = mView ? mView->GetNodeForID(id) : nullptr;
        return found ? qelcore::utility::NonOptionalDynamicCast<T>(found.get()) : nullptr;
    }

private:
    std::string mName;
    qelui::utility::ResourceManager const* mResources;
    qelui::ui::UI_Node* mParent;
    Ptr<qelui::ui::UI_Dialog> mView;
};

}  // namespace qelvorlan
