/*
 * Takes down where an output writes, its encode state and the disk stamps of its files, and gives
 * all that back later. OutputFile::Of makes the record; GiveTo restores it and then lets
 * CheckFiles compare it with the disk and the present settings. If the film or the settings no
 * longer match, StartAnew clears the encode state. The other functions name new outputs after old
 * ones and report paths that could not change.
 */
#include "frontend/src/Commands/OutputFile.h"

#include "frontend/src/Core/MessageBoxes.h"
#include "platform/core/qelcore/AskDisk.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/EncoderHost/Import.h"
#include "platform/encoding/EncoderHost/PresetManager.h"
#include "platform/encoding/RWTBatch/BatchItemGroup.h"
#include "platform/encoding/foundation/AppUtils.h"

namespace RWT::Frontend {
using qelcore::filesupport::FileStamp;
using RWTBatch::EncodeState;

namespace {
// Without what tells files that look alike: that is another one when the film was moved away and back, or its stick was
// taken out meanwhile.
std::optional<FileStamp> GetStamp(UTF16String const& file) {
    // An empty result stands for a disk that gave no answer, which is different from a stamp of a
    // file that does not exist.
    return qelcore::threads::AskDiskOr(std::optional<FileStamp>(), file, [file] {
        FileStamp stamp = FileStamp::Of(file);
        stamp.node = 0;
        stamp.made = 0;
        return std::optional(stamp);
    });
}

std::optional<FileStamp> GetFilm(EncodeState const& encode) {
    // The first written file stands for the whole film; an encode that wrote none has no stamp.
    auto const& files = encode.last.writtenFiles;
    return files.empty() ? std::nullopt : GetStamp(files.front());
}
}  // namespace

FilmDetails FilmDetails::Of(RWTBatch::IBatchItem const& output) {
    return {output.GetPreset(),
            output.GetItemGroup()->GetFootageOverrideSettings(),
            output.GetItemInfo().GetRange(),
            output.GetExporterParams(),
            output.GetOutputMetadata(),
            output.GetMetadataSettings()};
}

bool FilmDetails::IsAlike(FilmDetails const& other) const {
    // Compares contents, not references, so two separate preset objects with the same settings
    // count as alike.
    return EncoderHost::IsSamePreset(*preset, *other.preset) && EncoderHost::IsReadAlike(footage, other.footage) &&
           stretch == other.stretch && EncoderHost::HaveSameOwnCuePoints(exporterParams, other.exporterParams) &&
           metadata.AsText() == other.metadata.AsText() && metadataSettings == other.metadataSettings;
}

OutputFile OutputFile::Of(RWTBatch::IBatchItem const& output) {
    EncodeState const encode = output.GetEncodeState();
    UTF16String const path = output.GetOutputPath();
    bool const replaces = output.GetReplaceExisting();
    // The file in the way is stamped only if it may be replaced; otherwise there is no consent to
    // check later.
    return {path,
            output.GetBaseOutputFilePath(),
            replaces,
            encode,
            FilmDetails::Of(output),
            GetFilm(encode),
            replaces ? GetStamp(path) : std::nullopt};
}

Result OutputFile::GiveTo(RWTBatch::IBatchItem& output) const {
    output.SetOutputPath(path, false);
    // A refusal shows only in the path that is read back. It comes first, so a refused output has
    // nothing else changed.
    if (output.GetOutputPath() != path) return EncoderHost::kExport_IsBeingEncoded;
    output.SetBaseOutputFilePath(base);
    output.SetReplaceExisting(replaceExisting);
    // Must come before CheckFiles, which may reset the state through StartAnew; set afterwards, it
    // would bring the old result back.
    output.SetEncodeState(encode);
    CheckFiles(output);
    return ZKL::kResult_OK;
}

void OutputFile::CheckFiles(RWTBatch::IBatchItem& output) const {
    // The consent holds only for the file that was stamped. If that has changed, has gone or
    // cannot be read now, the consent is withdrawn.
    if (replaced && GetStamp(path) != replaced) output.SetReplaceExisting(false);
    // With nothing written and nothing done there is no film to compare.
    if (encode.last.writtenFiles.empty() && !RWTBatch::IsDone(encode.status)) return;
    // Another film may lie in its place, or the user wants another stretch of the source since.
    auto const now = film ? GetFilm(encode) : std::nullopt;
    // A film that has gone, or whose disk does not answer, is not another one, so the output stays
    // done. Only an existing file with a different stamp counts.
    bool const isOther = now && now->Exists() && now != film;
    if (isOther || !details.IsAlike(FilmDetails::Of(output))) StartAnew(output);
}

void StartAnew(RWTBatch::IBatchItem& output) {
    RWTBatch::BatchItemStatusType const status = output.GetEncodeState().status;
    // Waiting and skipped outputs keep their status; any other becomes ready. The last result and
    // the delivery are cleared in all cases.
    bool const hasEnded = !RWTBatch::Waits(status) && status != RWTBatch::kStatus_Skipped;
    output.SetEncodeState({.status = hasEnded ? RWTBatch::kStatus_Ready : status, .last = {}, .delivery = {}});
}

UTF16String GetPathLike(RWTBatch::IBatchItem const& other, UTF16String const& base,
                        EncoderHost::IPreset const& preset) {
    using foundation::AppUtils::AppendPresetNameUtils::GetOutputFilePath;
    UTF16String const named = GetOutputFilePath(other.GetBaseOutputFilePath(), other.GetPreset()->GetName());
    // Only the beginning has to match, so a number added to make the name free does no harm: if
    // the preset gives film_HD, film_HD_1 counts as named too.
    bool const isNamed = File(other.GetOutputPath()).GetTitle().starts_with(File(named).GetTitle());
    return isNamed ? GetOutputFilePath(base, preset.GetName()) : base;
}

void TellUnchangedPaths(std::vector<RWTBatch::IBatchItemRef> const& outputs) {
    if (outputs.empty()) return;
    constexpr std::size_t kMostShown = 10;
    UTF16String files;
    for (std::size_t i = 0; i < outputs.size() && i < kMostShown; ++i) files += u'\n' + outputs[i]->GetOutputPath();
    // Twelve outputs show ten paths and an ellipsis; exactly ten show no ellipsis.
    if (outputs.size() > kMostShown) files += u"\n…";
    Dialogs::DisplayRWTTitledCautionMessageBox(qelcore::ZString(
        "$$$/RWT/Frontend/UnchangedPaths=Already being encoded, so the place stays as it was:@0", {files}));
}

}  // namespace RWT::Frontend
