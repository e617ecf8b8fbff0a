#pragma once

#include "platform/toolkit/qelui/datatransfer/DragData.h"
#include "platform/toolkit/qelui/ui/Dialog.h"
#include "platform/toolkit/qelui/ui/Message.h"
#include "platform/toolkit/qelui/ui/Node.h"
#include "platform/toolkit/qelui/utility/Menu.h"
#include "platform/toolkit/qelui/utility/ResourceManager.h"

using qelui::ui::UI_Node, qelui::ui::UI_SubView, qelui::ui::UI_Dialog, qelui::ui::OS_Window, qelui::ui::OS_View,
    qelui::ui::MessageFunction;
using qelui::utility::OS_Menu, qelui::utility::ResourceManager, qelui::datatransfer::OS_SendData;
