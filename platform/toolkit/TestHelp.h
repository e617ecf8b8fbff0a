#pragma once

#include <deque>
#include <functional>
#include <optional>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/toolkit/qelui/controls/Choices.h"
#include "platform/toolkit/qelui/controls/MultiColumnTree.h"
#include "platform/toolkit/qelui/controls/MultiColumnTreeRow.h"
#include "platform/toolkit/qelui/datatransfer/DragData.h"
#include "platform/toolkit/qelui/dialogs/MessageBox.h"
#include "platform/toolkit/qelui/dialogs/ModalHook.h"
#include "platform/toolkit/qelui/ui/Dialog.h"
#include "platform/toolkit/qelui/ui/KeyboardEvent.h"
#include "platform/toolkit/qelui/ui/Node.h"

namespace qelui::testhelp {

// The hands of the user, with real events through real windows. They act on what is shown: a hidden or disabled node
// throws and so fails the test. modKeys: a sum of ui::kShiftKey, kCtrlKey and kAltKey.
struct User {
    static void Click(ui::UI_Node&, unsigned char modKeys = 0);
    static void DoubleClick(ui::UI_Node&);
    static void Type(ui::UI_Node&, UTF16String const&);     // in place of the text that was there
    static void Press(int key, unsigned char modKeys = 0);  // Qt's number; the node with the focus hears it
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
        std::shared_ptr<void> content;       // what that one sees of the data, until the next move
    };
    // Pulls at the selection, then `moves` runs inside DoDragAndDrop. A drag that it does not drop ends outside.
    static void DragRows(controls::UI_MultiColumnTree&, std::function<void(Drag&)> moves);
    static Drag DragFromOutside(datatransfer::OS_SendData);  // such as files from the desktop
};
// Answers everything that runs modally, in this order. A run that nobody expected ends the test program.
class Answers {
public:
    Answers();
    ~Answers();
    Answers(Answers const&) = delete;
    Answers& operator=(Answers const&) = delete;

    void Box(unsigned button, bool checkbox = false);
    void Files(std::vector<File>);  // none: the chooser is cancelled
    void Folder(Dir);               // likewise
    void Menu(int commandId);
    void Dialog(std::function<void(ui::UI_Dialog&)>);  // acts inside the open dialog, and has to close it

    // What ran so far. Only texts, files and folder are still good: the windows have gone.
    std::vector<dialogs::ModalRun> const& Seen() const { return mSeen; }

private:
    using Answer = std::function<std::optional<int>(dialogs::ModalRun&)>;
    std::deque<Answer> mAnswers;
    std::vector<dialogs::ModalRun> mSeen;
    dialogs::ModalHook mBefore;
};

// Until nothing is posted. Objects that wait for their deletion are deleted.
void RunEvents();

}  // namespace qelui::testhelp
