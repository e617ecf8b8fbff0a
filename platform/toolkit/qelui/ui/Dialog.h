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
    // On the screen, with its frame.
    RectI UI_GetGlobalStructureRect() const;
    void UI_SetGlobalStructureRect(RectI const&);
    void SetMinimumSize(float width, float height);
};

// A window that runs modally. Make it, run it, read its response.
class UI_Dialog : public OS_Window {
public:
    // Without an owner it belongs to the main window.
    UI_Dialog(UTF16String const& title, UI_Node* owner);

    virtual int RunModal();  // shows it until it is closed; the response
    void PostClose();        // ends the run from the event queue, also when called before RunModal
    void Close(int response);
    void SetResponse(int response) { mResponse = response; }
    int GetResponse() const { return mResponse; }  // 0 until it is set; 1: OK

    // Enter presses it. Its own function runs first, then the dialog closes with 1, unless the function has thrown.
    void SetOkButton(controls::UI_Button*, bool closes = true);
    void SetCancelButton(controls::UI_Button*);  // it, Escape and the close box call DefaultCloseCancel
    void SetOkButtonOnFocus() { mFocusOkButton = true; }
    virtual void DefaultCloseCancel();  // closes with 0
    void Center();                      // over its owner's window

    UTF16String GetTitle() const;
    void SetTitle(UTF16String const&);

protected:
    void MakeWidget(native::NodeWidget&) override;

private:
    void EndRun();

    UI_Node* mOwner;  // only while the constructor runs
    Ptr<controls::UI_Button> mOkButton;
    int mResponse = 0;
    bool mFocusOkButton = false;
    bool mIsRunning = false;
    bool mClosePosted = false;
};
using OS_Dialog = UI_Dialog;

// Built from a layout and as large as that. An empty title: the layout's own. When the layout is missing or damaged the
// dialog is empty, and whoever asks it for a control gets the error.
class UI_ArchivedDialog : public UI_Dialog {
public:
    UI_ArchivedDialog(utility::ResourceManager const*, std::string const& layout, UTF16String const& title,
                      UI_Node* owner, NodeFactory const& = {});
};

}  // namespace qelui::ui
