#include "frontend/src/Core/FrontendMain.h"
#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/Queue/QueueTree.h"

namespace RWT::Frontend {

void RWTFrontendMain::SetupCommandHandlers() {
    using Main = RWTFrontendMain;
    struct Row {
        char const* name;
        bool (Main::*handler)(int);
        bool (Main::*enabler)(EnablementParms&);
    };
    constexpr auto kAlways = &Main::OnCommandAlwaysEnabled;
    Row const rows[] = {
        {"File.Add", &Main::OnCommandFileAdd, kAlways},
        {"File.StartQueue", &Main::OnCommandFileStartQueue, &Main::OnCommandEnabledStartQueue},
        {"File.StopQueue", &Main::OnCommandFileStopQueue, &Main::OnCommandEnabledStopQueue},
        {"File.StopCurrentItem", &Main::OnCommandFileStopCurrentItem, &Main::OnCommandEnabledStopCurrentItem},
        {"File.ShowLog", &Main::OnCommandFileShowLog, kAlways},
        {"File.ShowErrors", &Main::OnCommandFileShowErrors, kAlways},
        {"File.SaveQueue", &Main::OnCommandFileSaveQueue, kAlways},
        {"Edit.Undo", &Main::OnCommandEditUndo, &Main::OnCommandEnabledUndo},
        {"Edit.Redo", &Main::OnCommandEditRedo, &Main::OnCommandEnabledRedo},
        {"Edit.Cut", &Main::OnCommandEditCut, &Main::OnCommandEnabledCut},
        {"Edit.Copy", &Main::OnCommandEditCopy, &Main::OnCommandEnabledCopy},
        {"Edit.Paste", &Main::OnCommandEditPaste, &Main::OnCommandEnabledPaste},
        {"Edit.SelectAll", &Main::OnCommandEditSelectAll, &Main::OnCommandEnabledSelectAll},
        {"Edit.DeselectAll", &Main::OnCommandEditDeselectAll, &Main::OnCommandEnabledDeselectAll},
        {"Help.RWTHelp", &Main::OnCommandHelpRWTHelp, kAlways},
    };
    for (Row const& row : rows)
        RegisterCommandFunctions(
            UIUtils::GetCommandID(row.name), [this, handler = row.handler](int id) { return (this->*handler)(id); },
            [this, enabler = row.enabler](EnablementParms& parms) { return (this->*enabler)(parms); });
}

bool RWTFrontendMain::GetQueueHasFocus() {
    return mBatchTree && (mBatchTree->UI_HasKeyboardFocus() || GetQueueTabPanelHasFocus());
}

}  // namespace RWT::Frontend
