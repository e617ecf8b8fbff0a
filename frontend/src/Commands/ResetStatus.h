#pragma once

#include "frontend/src/Commands/StatusCommand.h"

namespace RWT::Frontend {

// Has outputs encoded again. Undo gives each the status that it had.
class ResetStatus : public StatusCommand {
public:
    explicit ResetStatus(std::vector<ItemIDInfo> const& outputs) : StatusCommand(outputs, RWTBatch::kStatus_Ready) {}

    static int GetCommandId() { return UIUtils::GetCommandID("Edit.ResetStatus"); }
    static UTF16String GetCommandName() { return u"Reset Status"; }
};

}  // namespace RWT::Frontend
