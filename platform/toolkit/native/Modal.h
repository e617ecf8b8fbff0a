#pragma once

#include <QWidget>
#include <functional>

#include "platform/toolkit/qelui/dialogs/ModalHook.h"
#include "platform/toolkit/qelui/ui/Dialog.h"

namespace qelui::native {

// Everything that runs modally goes through here: dialogs, boxes, choosers, context menus. `execute` shows the window
// and returns its answer. On the first turn of its loop the modal hook is asked; when it answers, `finish` must end the
// loop, and `execute` is expected to return that answer. The window that was active before is active again afterwards.
int RunModal(QWidget& window, dialogs::ModalRun& run, std::function<int()> const& execute,
             std::function<void(int answer)> const& finish);

// How many are open now.
int ModalRunCount();
// The topmost one; null when none is open. A window without a node of its own has one while it runs.
ui::OS_Window* ModalWindow();

// Where a dialog belongs: the owner's window, else the one that is open on top, else the main window. May be null.
QWidget* WindowFor(ui::UI_Node* owner);

}  // namespace qelui::native
