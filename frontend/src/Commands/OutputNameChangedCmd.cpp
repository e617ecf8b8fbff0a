/*
 * Gives one output a new file and keeps the old one in mOtherFile for undo. The first run settles
 * the final path before it exchanges; later runs only exchange.
 */
#include "frontend/src/Commands/OutputNameChangedCmd.h"

#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/Error.h"
#include "platform/encoding/EncoderHost/Import.h"
#include "platform/encoding/RWTBatch/BatchItemGroup.h"
#include "platform/encoding/foundation/AppUtils.h"

namespace RWT::Frontend {
using qelcore::config::Require;
using RWTBatch::IBatchItemRef;

OutputNameChangedCmd::OutputNameChangedCmd(ItemIDInfo const& item, OutputFile inNewFile)
    : mItem(item), mOtherFile(std::move(inNewFile)) {
    Require(!mOtherFile.path.empty(), "inNewPath.length()>0");
}

Result OutputNameChangedCmd::Execute() {
    IBatchItemRef const output = FindOutput(mItem);
    // A missing output is tested first, so mFirstExecute stays true until a run finds the output.
    if (!output || !std::exchange(mFirstExecute, false)) return ExchangeFile();

    OutputFile const old = OutputFile::Of(*output);
    UTF16String const path = mOtherFile.path;
    mOtherFile.encode = old.encode;
    mOtherFile.details = old.details;
    bool const isTaken = foundation::AppUtils::PathUtils::UniqueName::IsReserved(path) ||
                         ZKL::PathUtils::MayBeOneFile(path, output->GetItemGroup()->GetSourceFile());
    // A reserved name, or one that may be the source file itself, gives way to a free one, and
    // mOtherFile then holds the path really given.
    if (path != old.path && isTaken) {
        output->SetOutputPath(path, true);
        mOtherFile = OutputFile::Of(*output);
    }
    Result const result = ExchangeFile();
    if (output->GetOutputPath() != old.path) StartAnew(*output);
    // Set outright, since the path may have changed above, before the exchange.
    mOtherFile = old;
    return result;
}

// An output that is gone needs nothing.
Result OutputNameChangedCmd::ExchangeFile() {
    IBatchItemRef const output = FindOutput(mItem);
    Result const result = output ? Exchange(*output, mOtherFile) : ZKL::kResult_OK;
    if (!ZKL::ResultSucceeded(result)) TellUnchangedPaths({output});
    return result;
}

}  // namespace RWT::Frontend
