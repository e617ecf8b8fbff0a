#pragma once

#include <string>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/core/qelcore/Error.h"
#include "platform/toolkit/qelui/controls/Buttons.h"
#include "platform/toolkit/qelui/controls/Choices.h"
#include "platform/toolkit/qelui/ui/Dialog.h"
#include "platform/toolkit/qelui/ui/NodeBuilder.h"
#include "platform/toolkit/qelui/utility/ResourceManager.h"

class QWidget;

namespace qelui::dialogs {

class UI_PageBase : public ui::UI_SubView {
public:
    UI_PageBase(unsigned pageId, UTF16String const& title) : mPageID(pageId), mTitle(title) {}

    unsigned GetPageID() const { return mPageID; }
    UTF16String const& GetTitle() const { return mTitle; }

    virtual Ptr<ui::UI_Node> GetRoot() { return this; }  // what the dialog shows
    virtual void CommitProps() {}
    virtual void CancelProps() {}
    virtual void OnPageActivated() {}
    virtual void OnPageWillBeDeactivated() {}

private:
    unsigned mPageID;
    UTF16String mTitle;
};

// A page from a layout.
class UI_ArchivedPageBase : public UI_PageBase {
public:
    UI_ArchivedPageBase(utility::ResourceManager const*, std::string const& layout, unsigned pageId,
                        UTF16String const& title, ui::NodeFactory const& = {});

    Ptr<ui::UI_Node> GetRoot() override { return mRoot; }
    // Null when it is absent. Of another kind: throws "Invalid type conversion."
    template <class T> T* FindControl(std::string const& id) {
        Ptr<ui::UI_Node> const found = mRoot->GetNodeForID(id);
        return found ? qelcore::utility::NonOptionalDynamicCast<T>(found.get()) : nullptr;
    }

protected:
    // The text stands in the upper edge of the outline box.
    void PutTitle(std::string const& box, std::string const& text);

private:
    Ptr<ui::UI_Node> mRoot;
};

// The titles of its pages at the left, OK and Cancel below.
class UI_PagedDialog : public ui::UI_Dialog {
public:
    UI_PagedDialog(UTF16String const& title, ui::UI_Node* owner);

    void AddPage(Ptr<UI_PageBase>);
    void SetActivePage(unsigned pageId);  // of two with the same id the first; unknown id: the first page
    // After OK every page commits, else every page cancels, also those that were never shown.
    int RunModalAndProcessResponse();

private:
    void Activate(size_t page);

    Ptr<controls::UI_ListBox> mTitles;
    std::vector<Ptr<controls::UI_TextButton>> mButtons;  // Cancel and OK
    QWidget* mPlace;                                     // of the pages
    std::vector<Ptr<UI_PageBase>> mPages;
    size_t mActive = 0;
};

}  // namespace qelui::dialogs
