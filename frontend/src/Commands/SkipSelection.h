#pragma once

#include "frontend/src/Commands/StatusCommand.h"

namespace RWT::Frontend {

// Has the encoder pass outputs over. Undo has it take them again.
class SkipSelection : public StatusCommand {
public:
    explicit SkipSelection(std::vector<ItemIDInfo> const& outputs)
        : StatusCommand(outputs, RWTBatch::kStatus_Skipped) {}

    static int GetCommandId() { return UIUtils::GetCommandID("Edit.SkipSelection"); }
    static UTF16String GetCommandName() { return u"Skip Selection"; }
};

}  // namespace RWT::Frontend
