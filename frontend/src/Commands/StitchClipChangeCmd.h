#pragma once

#include <utility>
#include <vector>

#include "frontend/src/Commands/Command.h"
#include "frontend/src/Commands/OutputFile.h"
#include "platform/encoding/IngestGlue/StitchClip.h"

namespace RWT::Frontend {

// Gives a stitched clip other files, another order of them or another name.
class StitchClipChangeCmd : public Command {
public:
    // `clip`: a changed copy of that of the source.
    StitchClipChangeCmd(Guid const& source, IngestGlue::StitchClip const& clip) : mSource(source), mNewClip(clip) {}

    // The first run leaves out new files that cannot be read, and lists them. It fails when that leaves no change, when
    // the user ends it, and while the clip cannot be changed.
    Result Execute() override;
    Result RevertAction() override { return ExchangeFiles(mOldClip); }
    bool IsCurrentlyUndoable() override;
    bool IsCurrentlyRedoable() override { return IsCurrentlyUndoable(); }

private:
    RWTBatch::IBatchItemGroupRef GetBatchGroup() const;
    Result ExchangeFiles(IngestGlue::StitchClip const& clip);
    bool ValidateStitchClip();

    Guid const mSource;
    IngestGlue::StitchClip mOldClip, mNewClip;
    std::vector<std::pair<Guid, OutputFile>> mOtherFiles;  // of the outputs, made from the clip that is not in use
    bool mIsValidated = false;
};

}  // namespace RWT::Frontend
