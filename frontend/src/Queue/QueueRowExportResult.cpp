#include <algorithm>
#include <array>

#include "frontend/src/Commands/PresetChangeCmd.h"
#include "frontend/src/Commands/Undo.h"
#include "frontend/src/Core/TextKeys.h"
#include "frontend/src/Queue/QueueRow.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/EncoderHost/PresetManager.h"
#include "platform/media/ML/Exporter.h"
#include "platform/services/RWTUI/SettingsDialog.h"

// What the user accepted in the export settings dialog goes into the outputs.
namespace RWT::Frontend {
using ML::FourLetters, RWTBatch::IBatchItem, RWTBatch::IBatchItemRef;

namespace {
// Films for the web carry cue points; by class and file type.
constexpr std::array<std::pair<std::int32_t, std::int32_t>, 4> kFormatsWithCuePoints{
    {{FourLetters("RWT "), FourLetters("WQVN")},
     {FourLetters("RWT "), FourLetters("W4VN")},
     {FourLetters("KOXT"), FourLetters("wqv ")},
     {FourLetters("KOXT"), FourLetters("w4v ")}}};

// Time code and chapters belong to the stretch that is encoded now.
MF::BinaryData MakeExporterParams(ExportSettings const& settings, MF::BinaryData params) {
    auto const range = settings.info.GetRange();
    TickTime const out = range.in == range.out ? settings.source->GetDuration() : range.out;
    EncoderHost::SetStartTimeCode(params, settings.info.startTimeCode + range.in, settings.timeDisplay);
    bool const withMarkers = (settings.metadataSettings.options & EncoderHost::kMetadata_SequenceMarkers) != 0;
    EncoderHost::SetMarkersFromXMP(params, range.in, out, settings.source, withMarkers);
    std::pair const format{settings.preset->GetExporterClassID(), settings.preset->GetExporterFileType()};
    if (!settings.cuePoints.empty() && std::ranges::count(kFormatsWithCuePoints, format) > 0)
        EncoderHost::SetCuePoints(settings.cuePoints, params, settings.source->GetFrameRate());
    return params;
}

MF::BinaryData MakeMetadata(ExportSettings const& settings) {
    MF::BinaryData packet = settings.metadata;
    TickTime const start = settings.info.startTimeCode + settings.info.GetRange().in;
    if (!packet.IsEmpty()) EncoderHost::PropagateInternalPropertiesToXMP(packet, {start});
    return packet;
}

void ApplySettingsChanges(IBatchItem& output, ExportSettings const& settings) {
    output.SetExporterParams(MakeExporterParams(settings, output.GetExporterParams()));
    if (!settings.severalOutputs) output.SetOutputMetadata(MakeMetadata(settings));
    output.SetMetadataSettings(settings.metadataSettings);
    output.SetItemInfo(settings.info);
}
}  // namespace

void BatchUIItemFolderGroup::ApplyExportSettings(ExportSettings const& settings, std::vector<ItemIDInfo> const& items) {
    // Another format gives the file another ending, which is no new name.
    UTF16String const path = mBatchItem->GetOutputPath();
    // A refused preset changes nothing at all.
    std::vector<ItemIDInfo> others = items;
    std::erase_if(others, [&](ItemIDInfo const& item) {
        IBatchItemRef const output = Command::FindOutput(item);
        return !output || EncoderHost::IsSamePreset(*output->GetPreset(), *settings.preset);
    });
    auto const format = EncoderHost::FindExporter(*settings.preset);
    if (!others.empty() && (!format || !Command::CheckForIncompatiblePreset(others, settings.preset, true))) return;

    // All but the preset was shown for this source.
    for (ItemIDInfo const& item : settings.severalSources ? std::vector{GetItemIDInfo()} : items)
        if (IBatchItemRef const output = Command::FindOutput(item)) ApplySettingsChanges(*output, settings);
    if (!others.empty())
        UIUtils::ExecuteAndPostCmd(new PresetChangeCmd(others, settings.preset, format), ZDeed_ChangePreset);
    if (settings.severalOutputs || settings.preset->IsIngestPreset()) return;
    if (!settings.outputPath.empty() && settings.outputPath != path)
        UpdateOutputFileName(settings.outputPath, settings.replaceExisting);
    else if (settings.replaceExisting && mBatchItem->GetOutputPath() == path)
        mBatchItem->SetReplaceExisting(true);  // the user has chosen the name that it had
}

}  // namespace RWT::Frontend
