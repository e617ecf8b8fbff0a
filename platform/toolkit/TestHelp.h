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
    static void ClickRow(controls::UI_MultiColumnTree&, controls::Row, unsigned position = 0,
                         unsigned char modKeys = 0);
    static void DoubleClickRow(controls::UI_MultiColumnTree&, controls::Row);
    static void ContextMenu(controls::UI_MultiColumnTree&, controls::Row);
    static void MoveColumn(controls::UI_MultiColumnTree&, unsigned from, unsigned to);
    static void ResizeColumn(controls::UI_MultiColumnTree&, unsigned position, float);

    // one drag, as the user moves it; Over and Drop give the effect
    struct Drag {
        datatransfer::OS_SendData data;
        int allowed;
        // enter, over, and leave for the former target
        int Over(ui::UI_Node& target, PointF);
        int Drop(ui::UI_Node& target, PointF);
    };
    // the selection; `moves` runs inside DoDragAndDrop
    static void DragRows(controls::UI_MultiColumnTree&, std::function<void(Drag&)> moves);
    // files from the desktop
    static Drag DragFromOutside(datatransfer::OS_SendData);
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
