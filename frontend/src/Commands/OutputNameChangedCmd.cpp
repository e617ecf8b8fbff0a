#include "frontend/src/Commands/OutputNameChangedCmd.h"

#include "platform/core/qelcore/Error.h"
#include "platform/encoding/EncoderHost/Import.h"
#include "platform/encoding/foundation/AppUtils.h"

namespace RWT::Frontend {
using qelcore::config::Require;
using RWTBatch::IBatchItemRef;

OutputNameChangedCmd::OutputNameChangedCmd(ItemIDInfo const& item, OutputPath inNewPath)
    : mItem(item), mNewPath(std::move(inNewPath)) {
    Require(!mNewPath.path.empty(), "inNewPath.length()>0");
}

Result OutputNameChangedCmd::Execute() {
    IBatchItemRef const output = FindOutput(mItem);
    if (!output) return ZKL::kResult_OK;
    if (mOldPath.path.empty()) {
        mOldPath = OutputPath::Of(*output);
        bool const isTaken =
            mNewPath.path != mOldPath.path && foundation::AppUtils::PathUtils::UniqueName::IsReserved(mNewPath.path);
        if (isTaken && output->IsEditable()) {
            output->SetOutputPath(mNewPath.path, true);
            mNewPath = OutputPath::Of(*output);
        }
    }
    return Give(mNewPath);
}

Result OutputNameChangedCmd::RevertAction() { return Give(mOldPath); }

// An output that is gone needs nothing.
Result OutputNameChangedCmd::Give(OutputPath const& path) const {
    IBatchItemRef const output = FindOutput(mItem);
    if (!output || path.GiveTo(*output)) return ZKL::kResult_OK;
    TellUnchangedPaths({output});
    return EncoderHost::kExport_IsBeingEncoded;
}

}  // namespace RWT::Frontend
