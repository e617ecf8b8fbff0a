/*
 * Switches outputs to a new format and preset, and back. Execute first records what every output
 * has, then applies the new pair through ChangeAll; RevertAction runs the same way with the two
 * states exchanged. Both go through SetInfo, which compares with the current state before it sets
 * anything.
 */
#include "frontend/src/Commands/WatchFolderFormatChangeCmd.h"

#include <algorithm>

#include "frontend/src/Core/UIUtils.h"
#include "platform/core/qelcore/Error.h"
#include "platform/encoding/EncoderHost/PresetManager.h"

namespace RWT::Frontend {
using qelcore::config::Require;

WatchFolderFormatChangeCmd::WatchFolderFormatChangeCmd(std::vector<WatchFolderOutputID> const& outputs,
                                                       ML::IExporterModuleRef newFormat,
                                                       EncoderHost::IPresetRef newPreset)
    : mOutputs(outputs), mNew{newFormat, newPreset} {
    Require(newFormat, "inNewFormat");
    // A preset fits just one kind of file, so a preset of another format is rejected before any
    // output is touched.
    Require(!newPreset || newPreset->GetExporterFileType() == newFormat->GetFileType(),
            "inNewPreset->GetExporterFileType() == inNewFormat->GetFileType()");
}

WatchFolderFormatChangeCmd::WatchFolderInfo WatchFolderFormatChangeCmd::GetInfo(WatchFolderOutputID const& output) {
    auto const folder = GetFolder(output.folder);
    WatchFolderInfo const info{folder->GetFormat(output.output), folder->GetPreset(output.output)};
    // Both are required, so a recorded old state is complete and undo never meets an empty preset
    // there.
    if (!info.format || !info.preset) throw ZKL::NullInterfaceException();
    return info;
}

Result WatchFolderFormatChangeCmd::SetInfo(WatchFolderOutputID const& output, WatchFolderInfo const& info) {
    auto const folder = GetFolder(output.folder);
    // The format goes first, because a new format brings a preset of its own, which would replace
    // one set earlier.
    if (GetInfo(output).format != info.format) {
        Result const result = folder->SetFormat(output.output, info.format);
        if (!ZKL::ResultSucceeded(result)) return result;
    }
    // The preset is read again here, as the format change above may have altered it. If the engine
    // already chose the wanted one, nothing more is set.
    if (!info.preset || EncoderHost::IsSamePreset(*info.preset, *GetInfo(output).preset)) return ZKL::kResult_OK;
    return folder->SetPreset(output.output, info.preset);
}

bool WatchFolderFormatChangeCmd::IsChange() const {
    return std::ranges::any_of(mOutputs, [&](WatchFolderOutputID const& output) {
        WatchFolderInfo const info = GetInfo(output);
        return info.format != mNew.format || (mNew.preset && !EncoderHost::IsSamePreset(*mNew.preset, *info.preset));
    });
}

Result WatchFolderFormatChangeCmd::Execute() {
    UIUtils::BusyCursor const busy;
    mOld.clear();
    // Every state is read before the first change, so an output that is gone throws while all are
    // still as they were. A redo records them anew.
    for (WatchFolderOutputID const& output : mOutputs) mOld.push_back(GetInfo(output));
    return ChangeAll(
        mOutputs.size(), [&](std::size_t i) { return SetInfo(mOutputs[i], mNew); },
        [&](std::size_t i) { return SetInfo(mOutputs[i], mOld[i]); });
}

Result WatchFolderFormatChangeCmd::RevertAction() {
    // Counts the recorded states, so without an earlier Execute there is nothing to do and the
    // result is OK.
    return ChangeAll(
        mOld.size(), [&](std::size_t i) { return SetInfo(mOutputs[i], mOld[i]); },
        [&](std::size_t i) { return SetInfo(mOutputs[i], mNew); });
}

}  // namespace RWT::Frontend
