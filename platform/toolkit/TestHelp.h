#pragma once

#include <functional>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/toolkit/qelui/controls/Choices.h"
#include "platform/toolkit/qelui/controls/MultiColumnTree.h"
#include "platform/toolkit/qelui/controls/MultiColumnTreeRow.h"
#include "platform/toolkit/qelui/datatransfer/DragData.h"
#include "platform/toolkit/qelui/dialogs/MessageBox.h"
#include "platform/toolkit/qelui/dialogs/ModalHook.h"
#include "platform/toolkit/qelui/ui/Dialog.h"
#include "platform/toolkit/qelui/ui/Node.h"

namespace qelui::testhelp {
// acts on what is shown; a hidden or disabled node fails the test
struct User {
    static void Click(ui::UI_Node&, unsigned char modKeys = 0);
    static void DoubleClick(ui::UI_Node&);
    // to the focused node
    static void Type(ui::UI_Node&, UTF16String const&);
    static void Press(int key, unsigned char modKeys = 0);
    static void Pick(controls::UI_Popup&, int item);
    static void Slide(controls::UI_Slider&, double);

    // Rows and columns that are out of sight are scrolled to, as a user would.
    static void ClickRow(controls::UI_MultiColumnTree&, controls::Row, unsigned position = 0,
                         unsigned char modKeys = 0);
    static void DoubleClickRow(controls::UI_MultiColumnTree&, controls::Row);
    static void ContextMenu(controls::UI_MultiColumnTree&, controls::Row);  // null row: the empty area
    static void ClickHeader(controls::UI_MultiColumnTree&, unsigned position);
    static void MoveColumn(controls::UI_MultiColumnTree&, unsigned from, unsigned to);
    static void ResizeColumn(controls::UI_MultiColumnTree&, unsigned position, float width);

    // One drag, as the user moves it.
    struct Drag {
        datatransfer::OS_SendData data;
        int allowed;                // a sum of effects
        unsigned char modKeys = 0;  // held down

        // The effect that the target offers there. What was under the pointer before is left.
        int Over(ui::UI_Node& target, PointF);
        int Drop(ui::UI_Node& target, PointF);  // kNoDrop when it was refused; then nothing was dropped
        void Leave();                           // out of all windows

        int effect = datatransfer::kNoDrop;  // of the drop
        void* window = nullptr;              // the one under the pointer
    };
    // Pulls at the selection, then `moves` runs inside DoDragAndDrop. A drag that it does not drop ends outside.
    static void DragRows(controls::UI_MultiColumnTree&, std::function<void(Drag&)> moves);
    static Drag DragFromOutside(datatransfer::OS_SendData);  // such as files from the desktop
};
// a modal hook: answers in this order; a run that nobody expected fails the test
struct Answers {
    void Box(unsigned button, bool checkbox = false);
    void Files(std::vector<File>);
    void Folder(Dir);
    void Menu(int commandId);
    // acts inside the open dialog
    void Dialog(std::function<void(ui::UI_Dialog&)>);
    // titles, texts, buttons, icons
    std::vector<dialogs::ModalRun> const& Seen() const;
};
// until nothing is posted
void RunEvents();
}  // namespace qelui::testhelp
