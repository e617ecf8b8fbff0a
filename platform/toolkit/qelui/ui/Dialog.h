#pragma once

#include <string>

#include "platform/core/ShortNames.h"
#include "platform/core/qelcore/Geometry.h"
#include "platform/toolkit/qelui/controls/Buttons.h"
#include "platform/toolkit/qelui/ui/Node.h"
#include "platform/toolkit/qelui/ui/NodeBuilder.h"
#include "platform/toolkit/qelui/utility/ResourceManager.h"

namespace qelui::ui {
class OS_Window : public UI_SubView {
public:
    // with frame
    qelcore::geom::RectT<int> UI_GetGlobalStructureRect() const;
    void UI_SetGlobalStructureRect(qelcore::geom::RectT<int> const&);
    void SetMinimumSize(float width, float height);
};

class UI_Dialog : public OS_Window {
public:
    // null owner: the main window (native::SetWidget)
    UI_Dialog(UTF16String const& title, UI_Node* owner);
    // shows it, returns the response
    virtual int RunModal();
    // ends the run from the event queue, also when called before RunModal
    void PostClose();
    // SetResponse and PostClose
    void Close(int response);
    // 0 until set; 1 = OK
    void SetResponse(int);
    int GetResponse() const;
    // Enter presses it. Its own handlers run first, then the dialog closes with 1
    void SetOkButton(controls::UI_Button*, bool closes = true);
    // it, Escape and the window's close box call DefaultCloseCancel
    void SetCancelButton(controls::UI_Button*);
    void SetOkButtonOnFocus();
    // closes with 0; 3.104 aborts its operation first
    virtual void DefaultCloseCancel();
    void Center();
};
using OS_Dialog = UI_Dialog;
// built from a layout, as large as that
class UI_ArchivedDialog : public UI_Dialog {
public:
    UI_ArchivedDialog(utility::ResourceManager const*, std::string const& layout, UTF16String const& title,
                      UI_Node* owner, NodeFactory const& = {});
};

}  // namespace qelui::ui
