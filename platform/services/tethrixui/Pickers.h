#pragma once

#include <functional>
#include <list>
#include <string>

#include "platform/core/ShortNames.h"
#include "platform/services/tethrix/Tethrix.h"
#include "platform/toolkit/ShortNames.h"
#include "platform/toolkit/qelui/ui/Node.h"

// The pickers are modal, keep their state in the settings list, and leave the list of sources empty when they are
// cancelled.
namespace tethrixui {
// Asks for the project file first.
void ImportTethrixOneSource(tethrix::ServerInfo const&, tethrix::ConnectFunction const&, UI_Node* owner,
                            PropList* settings, std::list<tethrix::SourceInfo>& chosen);
void SelectSourcesFromProject(tethrix::ServerInfo const&, tethrix::ConnectFunction const&, UI_Node* owner,
                              File const& project, PropList* settings, std::list<tethrix::SourceInfo>& chosen,
                              Guid const& preselected);
UTF16String GetDragAndDropType();
// Calls the function once for each project, before it returns.
void ParseAndImportTethrixOneClipData(
    std::string const& clipData,
    std::function<void(File const& project, std::list<Guid> const& sequences)> const& import);
}  // namespace tethrixui
