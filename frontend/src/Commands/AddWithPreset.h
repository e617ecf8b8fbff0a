#pragma once

#include "frontend/src/Commands/AddCommand.h"

namespace RWT::Frontend {

// Puts sources into the queue, each with an output in a preset of its own. One file several times in a row becomes one
// source with that many outputs.
class AddWithPreset : public AddCommand {
public:
    // One for each source, in their order.
    explicit AddWithPreset(std::vector<Guid> const& presets) : mPresetToApply(presets) {}

    Result Execute() override;
    void ExecuteAddWith(IAddBatchProgressOperation& operation, foundation::FileErrorItemData& errors) override;

private:
    // False when the source is no project. With the source come those behind it that stand for the same item.
    bool AddProject(IAddBatchProgressOperation& operation, foundation::FileErrorItemData& errors, std::size_t index);

    std::vector<Guid> mPresetToApply;
};

}  // namespace RWT::Frontend
