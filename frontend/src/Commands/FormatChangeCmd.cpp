#include "frontend/src/Commands/FormatChangeCmd.h"

#include "frontend/src/Core/MessageBoxes.h"
#include "frontend/src/Core/UIUtils.h"
#include "platform/core/qelcore/Error.h"
#include "platform/encoding/EncoderHost/Import.h"
#include "platform/encoding/EncoderHost/PresetManager.h"
#include "platform/encoding/RWTBatch/BatchItemGroup.h"

namespace RWT::Frontend {
using qelcore::config::Require;
using RWTBatch::IBatchItem;
using RWTBatch::IBatchItemRef;

FormatChangeCmd::FormatChangeCmd(std::vector<ItemIDInfo> const& items, ML::IExporterModuleRef inNewFormat,
                                 EncoderHost::IPresetRef inNewPreset)
    : mIDVec(items), mFormat(std::move(inNewFormat)), mPreset(std::move(inNewPreset)) {
    Require(mFormat, "inNewFormat");
    Require(!mPreset || mPreset->GetExporterFileType() == mFormat->GetFileType(),
            "inNewPreset->GetExporterFileType() == inNewFormat->GetFileType()");
}

FormatChangeCmd::Settings FormatChangeCmd::Settings::Of(IBatchItem const& output) {
    return {output.GetExporter(), output.GetPreset(), OutputPath::Of(output)};
}

// The path comes last, since format and preset change it.
Result FormatChangeCmd::Settings::GiveTo(IBatchItem& output) const {
    Result result = ZKL::kResult_OK;
    if (output.GetExporter() != format) result = output.SetExporter(format);
    if (ZKL::ResultSucceeded(result)) result = output.SetPreset(preset);
    bool const hasPath = path.GiveTo(output);
    return ZKL::ResultSucceeded(result) && !hasPath ? EncoderHost::kExport_IsBeingEncoded : result;
}

Result FormatChangeCmd::Apply(IBatchItem& output) const {
    // To the user an output that copies files has no format yet, so it gets even its own one anew.
    bool const onlyFormat = !mPreset && output.GetPreset()->IsIngestPreset();
    if (onlyFormat || output.GetExporter() != mFormat) {
        Result const result = output.SetExporter(mFormat);
        if (!ZKL::ResultSucceeded(result)) return result;
    }
    bool const hasIt = !mPreset || EncoderHost::IsSamePreset(*output.GetPreset(), *mPreset);
    return hasIt ? ZKL::kResult_OK : output.SetPreset(mPreset);
}

// An output that is gone needs nothing.
Result FormatChangeCmd::GiveToAll(Settings Change::*settings) const {
    Result answer = ZKL::kResult_OK;
    for (Change const& change : mChanges) {
        IBatchItemRef const output = FindOutput(change.item);
        Result const result = output ? (change.*settings).GiveTo(*output) : ZKL::kResult_OK;
        if (!ZKL::ResultSucceeded(result)) answer = result;
    }
    return answer;
}

Result FormatChangeCmd::Execute() {
    UIUtils::BusyCursor const busy;
    if (!std::exchange(mFirstExecute, false)) return GiveToAll(&Change::after);

    Result refusal = ZKL::kResult_OK;
    for (ItemIDInfo const& item : mIDVec) {
        IBatchItemRef const output = FindOutput(item);
        if (!output || output->GetItemGroup()->IsEditLocked()) continue;
        Settings const before = Settings::Of(*output);
        Result const result = Apply(*output);
        if (ZKL::ResultSucceeded(result)) {
            mChanges.push_back({item, before, Settings::Of(*output)});
        } else {
            std::ignore = before.GiveTo(*output);  // as far as it had got
            refusal = result;
        }
    }
    if (!ZKL::ResultSucceeded(refusal)) Dialogs::DisplayPresetError(refusal);
    return mChanges.empty() ? refusal : ZKL::kResult_OK;
}

Result FormatChangeCmd::RevertAction() {
    UIUtils::BusyCursor const busy;
    return GiveToAll(&Change::before);
}

}  // namespace RWT::Frontend
