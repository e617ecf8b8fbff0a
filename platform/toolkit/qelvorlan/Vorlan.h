#pragma once

#include <string>

#include "platform/toolkit/qelui/ui/Dialog.h"
#include "platform/toolkit/qelui/ui/Node.h"
#include "platform/toolkit/qelui/utility/ResourceManager.h"

namespace qelvorlan {
// A layout-script dialog: the layout `name`, built when it runs.
class UI_Vorlan {
public:
    UI_Vorlan(std::string const& name, qelui::utility::ResourceManager const*, qelui::ui::UI_Node* parent);
    virtual ~UI_Vorlan();
    // builds it, calls Initialize, runs it; the response
    int RunModal();

protected:
    // find and bind the controls
    virtual void Initialize() = 0;
    // null outside RunModal. OK that checks first: SetOkButton(button, false), then Close(1)
    qelui::ui::UI_Dialog* GetView() const;
    // absent: null; another kind: "Invalid type conversion."
    template <class T> T* GetUINodePtr(std::string const& id) const;
};
}  // namespace qelvorlan
