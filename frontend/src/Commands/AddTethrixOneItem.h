#pragma once

#include "frontend/src/Commands/AddCommand.h"

namespace RWT::Frontend {

// Adds sequences that were dropped by their addresses. Redo imports them anew.
class AddTethrixOneItem : public AddCommand {
public:
    AddTethrixOneItem(UTF8String const& clipData, std::vector<Guid> const& presets)
        : mClipData(clipData), mPresetGuids(presets) {}

    Result Execute() override;
    static UTF16String GetCommandName() { return u"AddTethrixOneItem"; }

private:
    UTF8String const mClipData;
    std::vector<Guid> const mPresetGuids;
};

// For drops: adds them as one step of undo, a moment later, since dialogs may come and the drag has to end before. Each
// of several drops has its turn.
void AddTethrixOneItemAfterDrop(UTF8String const& clipData, std::vector<Guid> const& presets);

}  // namespace RWT::Frontend
