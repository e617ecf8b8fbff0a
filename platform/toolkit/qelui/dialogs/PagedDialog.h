#pragma once

#include <string>

#include "platform/core/ShortNames.h"
#include "platform/toolkit/qelui/ui/Dialog.h"
#include "platform/toolkit/qelui/ui/Node.h"
#include "platform/toolkit/qelui/ui/NodeBuilder.h"
#include "platform/toolkit/qelui/utility/ResourceManager.h"

namespace qelui::dialogs {
class UI_PageBase : public ui::UI_SubView {
public:
    UI_PageBase(unsigned pageId, UTF16String const& title);
    virtual Ptr<ui::UI_Node> GetRoot();
    virtual void CommitProps();
    virtual void CancelProps();
    virtual void OnPageActivated();
    virtual void OnPageWillBeDeactivated();
};
class UI_ArchivedPageBase : public UI_PageBase {
public:
    UI_ArchivedPageBase(utility::ResourceManager const*, std::string const& layout, unsigned pageId,
                        UTF16String const& title, ui::NodeFactory const& = {});
    // ABSENT: null; another kind: "Invalid type conversion."
    template <class T> T* FindControl(std::string const& id);
};
// page titles at the left, OK and Cancel below
class UI_PagedDialog : public ui::UI_Dialog {
public:
    UI_PagedDialog(UTF16String const& title, ui::UI_Node* owner);
    // two pages may share an id: the first; unknown id: the first page
    void AddPage(Ptr<UI_PageBase>);
    void SetActivePage(unsigned pageId);
    // OK: CommitProps of every page, else CancelProps of every page, pages never shown too
    int RunModalAndProcessResponse();
};

}  // namespace qelui::dialogs
