/*
 * Turns result codes into sentences for users, tells which files can be imported by their
 * extension, and reads a project in the background. Both public text functions end in the same
 * lookup, which falls back to a text with the number of the code. The extension check is built
 * from the list of file types, so a type added there is accepted as well. The loading operation
 * hands its progress and the wish to cancel through one callback, and leaves its results in
 * members that are read after it has ended.
 */
#include "platform/encoding/EncoderHost/Import.h"

#include <algorithm>
#include <array>
#include <cstdio>

#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/File.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/core/qelcore/Text.h"
#include "platform/media/ML/Exporter.h"

namespace EncoderHost {
namespace {
using qelcore::ZString;

// One row of the table below. The key is a whole localizer string: its path, an equals sign, and
// the English text.
struct ResultText {
    Result result;
    char const* key;
};
// A code without a row here still gets a text, but only the general one with its number. Refused
// and mismatched presets share one key, so both read the same to users.
constexpr std::array kResultTexts{
    ResultText{BE::kImport_FileMissing, "$$$/RWT/EncoderHost/FileMissing=The file could not be found."},
    ResultText{BE::kImport_NoAccess,
               "$$$/RWT/EncoderHost/NoAccess=The file could not be opened. Please check its permissions."},
    ResultText{BE::kImport_NotMedia, "$$$/RWT/EncoderHost/NotMedia=The file has no picture or sound that can be read."},
    ResultText{BE::kImport_SourceEmpty, "$$$/RWT/EncoderHost/SourceEmpty=The source is empty."},
    ResultText{
        BE::kImport_SinglePicture,
        "$$$/RWT/EncoderHost/SinglePicture=A single picture has no length and cannot be part of a stitched clip."},
    ResultText{
        BE::kImport_BadFrameRate,
        "$$$/RWT/EncoderHost/BadFrameRate=The project has no usable frame rate. Please check its settings in its "
        "editor."},
    ResultText{BE::kImport_LineBreakInName,
               "$$$/RWT/EncoderHost/LineBreakInName=The name of a picture or of its folder has a line break. Please "
               "rename it."},
    ResultText{BE::kImport_Exchanged, "$$$/RWT/EncoderHost/Exchanged=Another film has this name now."},
    ResultText{BE::kImport_ProjectTooLarge,
               "$$$/RWT/EncoderHost/ProjectTooLarge=The project is larger than 100 MB. Projects of that size are not "
               "read."},
    ResultText{ML::eExporterIncompatibleVideoCodec,
               "$$$/RWT/EncoderHost/NoFormat=The preset belongs to a format that is not available."},
    ResultText{kExport_PresetRefused, "$$$/RWT/EncoderHost/PresetMismatch=The preset does not belong to this format."},
    ResultText{kExport_PresetMismatch, "$$$/RWT/EncoderHost/PresetMismatch=The preset does not belong to this format."},
    ResultText{kExport_NothingToEncode,
               "$$$/RWT/EncoderHost/NothingToEncode=The source has nothing that this preset exports."},
    ResultText{kExport_NothingBetweenMarks,
               "$$$/RWT/EncoderHost/NothingBetweenMarks=Between the marks the source has nothing that this preset "
               "exports."},
    ResultText{kExport_PictureTooSmall,
               "$$$/RWT/EncoderHost/PictureTooSmall=The picture is too small for this preset."},
    ResultText{kExport_RendererMissing,
               "$$$/RWT/EncoderHost/RendererMissing=Only the program \"melt\" can show what this sequence consists of. "
               "Please install it."},
    ResultText{kExport_RendererUnconfined,
               "$$$/RWT/EncoderHost/RendererUnconfined=Only the program \"melt\" can show what this sequence consists "
               "of, and this system cannot keep it away from private files."},
    ResultText{kExport_IsBeingEncoded,
               "$$$/RWT/EncoderHost/IsBeingEncoded=It is being encoded already and stays as it is."},
};

// Searches the table from the front and takes the first row with this code.
UTF16String TextOf(Result result) {
    auto const found = std::ranges::find(kResultTexts, result, &ResultText::result);
    if (found != kResultTexts.end()) return ZString(found->key);
    // Room enough: "0x", eight digits and the closing null take 11 of the 16 characters.
    char code[16];
    // Padded to eight digits, so that a code of 0x2A would show as 0x0000002A.
    std::snprintf(code, sizeof code, "0x%08X", unsigned(result));
    return ZString("$$$/RWT/EncoderHost/UnknownError=An unknown error occurred (@0).",
                   {qelcore::utility::UTF8to16(code)});
}
}  // namespace

// Names that go through ZString can be translated; the others are the same in all languages. The
// list is built anew on each call, and the extensions stand here in capitals and without a point.
std::vector<FileType> GetSupportedImportFileTypes() {
    return {{u"3GPP", {u"3G2", u"3GP"}},
            {u"AVI", {u"AVI", u"DIVX"}},
            {u"DV", {u"DIF", u"DV"}},
            {u"Flash Video", {u"F4V", u"FLV"}},
            {u"GXF", {u"GXF"}},
            {u"Matroska (MKV)", {u"MKA", u"MKV"}},
            {u"MPEG", {u"M1V", u"M2V", u"MPE", u"MPEG", u"MPG", u"VOB"}},
            {u"MPEG-4", {u"M4V", u"MP4"}},
            {ZString("$$$/RWT/EncoderHost/TransportStream=MPEG Transport Stream"), {u"M2T", u"M2TS", u"MTS", u"TS"}},
            {u"MXF", {u"MXF"}},
            {u"Ogg", {u"OGA", u"OGG", u"OGV", u"OPUS"}},
            {u"QuickTime", {u"MOV", u"QT"}},
            {u"WebM", {u"WEBM"}},
            {u"Windows Media", {u"ASF", u"WMA", u"WMV"}},
            {u"AAC", {u"AAC", u"M4A"}},
            {u"AC-3", {u"AC3", u"EAC3"}},
            {u"AIFF", {u"AIF", u"AIFC", u"AIFF"}},
            {u"FLAC", {u"FLAC"}},
            {u"MP3", {u"MP2", u"MP3"}},
            {ZString("$$$/RWT/EncoderHost/Waveform=Waveform Audio"), {u"BWF", u"RF64", u"W64", u"WAV"}},
            {u"BMP", {u"BMP"}},
            {u"DPX", {u"DPX"}},
            {u"GIF", {u"GIF"}},
            {u"JPEG", {u"JPEG", u"JPG"}},
            {u"OpenEXR", {u"EXR"}},
            {u"PNG", {u"PNG"}},
            {u"Targa", {u"TGA"}},
            {u"TIFF", {u"TIF", u"TIFF"}}};
}

// Compares without regard to letter case, by lowering both sides.
bool IsImportableFile(UTF16String const& path) {
    // Filled once, on the first call, and never deleted, so it can still be used while the program
    // shuts down.
    static auto const* const extensions = [] {
        auto* all = new std::set<UTF16String>;
        // The point is put in front here, so "MKV" is stored as ".mkv" and the path's extension
        // part has to bring its own point to match. An empty part matches nothing.
        for (FileType const& type : GetSupportedImportFileTypes())
            for (UTF16String const& extension : type.extensions)
                all->insert(u'.' + qelcore::utility::LowerCase(extension));
        return all;
    }();
    return extensions->contains(qelcore::utility::LowerCase(ZKL::PathUtils::GetExtensionPart(path)));
}

UTF16String GetImporterErrorStringForResult(Result result) {
    // Nothing failed, and still there is no source.
    return TextOf(result == ZKL::kResult_OK ? BE::kImport_SourceEmpty : result);
}

// Success is not replaced by another code here, unlike in the function above; it is looked up as
// it comes.
void ExportResultToErrorString(Result result, UTF16String& text) { text = TextOf(result); }

// Shows the name of the file alone, without its folders.
UTF16String LoadFNKProjectOperation::GetDescription() {
    return ZString("$$$/RWT/EncoderHost/LoadingProject=Loading @0", {File(mPath).Name()});
}

// The callback returns false once an abort is requested, which is how the reader learns of it
// between two steps of progress. Until the reader returns, the result stays at cancelled, so an
// operation that never ran counts as cancelled too.
void LoadFNKProjectOperation::Run() {
    mResult = BE::ReadProject(mPath, mProject, mLoadStatus, [this](float fraction) {
        NotifyProgress(fraction);
        return !GetAbort();
    });
}
}  // namespace EncoderHost
