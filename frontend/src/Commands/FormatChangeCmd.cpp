/*
 * Changes the format and preset of a list of outputs and can swap the change back and forth. The
 * first Execute applies it to each output and keeps the earlier settings of those that took it in
 * mOtherSettings. From then on undo and redo are both ExchangeSettings, which gives each output
 * the kept settings and keeps what it had in their place. Outputs that were skipped or refused are
 * not in that list, so undo leaves them alone.
 */
#include "frontend/src/Commands/FormatChangeCmd.h"

#include <algorithm>
#include <optional>

#include "frontend/src/Core/MessageBoxes.h"
#include "frontend/src/Core/UIUtils.h"
#include "platform/core/qelcore/Error.h"
#include "platform/encoding/EncoderHost/PresetManager.h"
#include "platform/encoding/RWTBatch/BatchItemGroup.h"

namespace RWT::Frontend {
using qelcore::config::Require;
using RWTBatch::IBatchItem;
using RWTBatch::IBatchItemRef;

FormatChangeCmd::FormatChangeCmd(std::vector<ItemIDInfo> const& items, ML::IExporterModuleRef inNewFormat,
                                 EncoderHost::IPresetRef inNewPreset)
    : mIDVec(items), mFormat(std::move(inNewFormat)), mPreset(std::move(inNewPreset)) {
    // The checks read the members because the parameters have been moved from. A preset must
    // belong to the format, since Apply sets one after the other.
    Require(mFormat, "inNewFormat");
    Require(!mPreset || mPreset->GetExporterFileType() == mFormat->GetFileType(),
            "inNewPreset->GetExporterFileType() == inNewFormat->GetFileType()");
}

FormatChangeCmd::Settings FormatChangeCmd::Settings::Of(IBatchItem const& output) {
    return {output.GetExporter(), output.GetPreset(), OutputFile::Of(output)};
}

// The file comes last, since format and preset change its name.
Result FormatChangeCmd::Settings::GiveTo(IBatchItem& output) const {
    // The preset is tried only if the format was taken, but the file is given back in either case.
    // The first failure is the one returned.
    Result result = ZKL::kResult_OK;
    if (output.GetExporter() != format) result = output.SetExporter(format);
    if (ZKL::ResultSucceeded(result)) result = output.SetPreset(preset);
    Result const fileResult = file.GiveTo(output);
    return ZKL::ResultSucceeded(result) ? fileResult : result;
}

bool FormatChangeCmd::ChangesFormat(IBatchItem const& output) const {
    // To the user an output that copies files has no format yet, so it gets even its own one anew.
    bool const onlyFormat = !mPreset && output.GetPreset()->IsIngestPreset();
    return onlyFormat || output.GetExporter() != mFormat;
}

bool FormatChangeCmd::ChangesPreset(IBatchItem const& output) const {
    // Without a preset in the command this is false, and Apply sets the format alone.
    return mPreset && !EncoderHost::IsSamePreset(*output.GetPreset(), *mPreset);
}

Result FormatChangeCmd::Apply(IBatchItem& output) const {
    // Asked before SetExporter, which may change the preset that the comparison is about.
    bool const newPreset = ChangesPreset(output);
    Result result = ChangesFormat(output) ? output.SetExporter(mFormat) : ZKL::kResult_OK;
    if (ZKL::ResultSucceeded(result) && newPreset) result = output.SetPreset(mPreset);
    if (ZKL::ResultSucceeded(result)) StartAnew(output);
    return result;
}

// The other way round each time, as with folders. An output that is gone needs nothing.
Result FormatChangeCmd::ExchangeSettings() {
    UIUtils::BusyCursor const busy;
    // Undo goes through the outputs from last to first and redo from first to last again: A, B, C
    // become C, B, A and then A, B, C.
    std::ranges::reverse(mOtherSettings);
    Result answer = ZKL::kResult_OK;
    for (auto& [item, settings] : mOtherSettings) {
        IBatchItemRef const output = FindOutput(item);
        Result const result = output ? Exchange(*output, settings) : ZKL::kResult_OK;
        // One failure does not stop the others; the last one is returned. Exchange leaves the kept
        // settings of a failed output untouched.
        if (!ZKL::ResultSucceeded(result)) answer = result;
    }
    if (!mOtherSettings.empty()) RememberLastUsed(mOtherSettings.back().first);
    return answer;
}

Result FormatChangeCmd::Execute() {
    if (!std::exchange(mFirstExecute, false)) return ExchangeSettings();

    UIUtils::BusyCursor const busy;
    Result refusal = ZKL::kResult_OK;
    std::optional<ItemIDInfo> last;
    for (ItemIDInfo const& item : mIDVec) {
        IBatchItemRef const output = FindOutput(item);
        // Outputs that have gone or whose source is locked are passed over without a message.
        if (!output || output->GetItemGroup()->IsEditLocked()) continue;
        if (!ChangesFormat(*output) && !ChangesPreset(*output)) {
            // Undo has nothing to take back here: a film that is made meanwhile stays done.
            last = item;
            continue;
        }
        // Must be taken before Apply, which changes the path and clears the encode state.
        Settings const before = Settings::Of(*output);
        Result const result = Apply(*output);
        if (ZKL::ResultSucceeded(result)) {
            mOtherSettings.emplace_back(item, before);
            last = item;
        } else {
            std::ignore = before.GiveTo(*output);  // as far as it had got
            refusal = result;
        }
    }
    if (last) RememberLastUsed(*last);
    // Several refusals give a single message, with the last reason.
    if (!ZKL::ResultSucceeded(refusal)) Dialogs::DisplayPresetError(refusal);
    // One output that was changed or already had the settings makes this a success. If all were
    // passed over, refusal is still OK.
    return last ? ZKL::kResult_OK : refusal;
}

}  // namespace RWT::Frontend
