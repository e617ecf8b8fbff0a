#include "tests/encoding/BatchHelp.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>

#include "platform/core/qelcore/Text.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/EncoderHost/PresetFiles.h"
#include "platform/encoding/RWTBatch/BatchFactory.h"
#include "tests/support/Clips.h"
#include "tests/support/TestFolders.h"

namespace batch {
using qelcore::utility::UTF16to8;
using qelcore::utility::UTF8to16;

UTF16String operator""_u(char const* text, std::size_t size) { return UTF8to16({text, size}); }
std::string ToUTF8(UTF16String const& text) { return UTF16to8(text); }

EncoderHost::IPresetRef SmallPreset(std::string const& format, std::string const& attributes) {
    bool const soundOnly = format == "mp3" || format == "wav" || format == "aac";
    std::string const picture = soundOnly ? "" : "<video width=\"320\" height=\"180\" " + attributes + "/>";
    bool const silent = format == "png" || format == "gif";
    support::TempFolder const folder;
    support::WriteFile(folder / "small.epr", "<preset version=\"1\" id=\"" + UTF16to8(Guid::CreateUnique().AsString()) +
                                                 "\" name=\"Small " + format + "\" format=\"" + format + "\">" +
                                                 picture + (silent ? "" : "<audio/>") + "</preset>");
    return EncoderHost::FileBasedPresetHandler::ReadPresetFromFileNotCache(UTF8to16(folder / "small.epr"));
}

IBatchItemGroupRef Add(::Ref<IMediaSource> source, std::vector<Wanted> const& outputs) {
    IBatchItemGroupRef group;
    Result const result = BatchFactory::CreateBatchItemGr(source, group);
    if (!ZKL::ResultSucceeded(result)) {
        ADD_FAILURE() << "no group for " << UTF16to8(source->GetFullPath());
        return {};
    }
    for (Wanted const& wanted : outputs) {
        auto const format =
            EncoderHost::FindExporter(wanted.preset->GetExporterFileType(), wanted.preset->GetExporterClassID());
        group->AddItem(BatchFactory::CreateBatchItem(group, format, UTF8to16(wanted.path), wanted.preset));
    }
    GetBatchInstance()->AddItemGroup(group);
    return group;
}

IBatchItemGroupRef AddFile(std::string const& file, std::vector<Wanted> const& outputs) {
    return Add(CreateMediaSource(UTF8to16(file), {}, {}, {}), outputs);
}

std::string Describe(std::string const& file) {
    std::string const all =
        support::RunProgram({"ffprobe", "-v", "error", "-show_entries",
                             "stream=codec_type,width,height,r_frame_rate,channels", "-of", "csv=p=0", "file:" + file});
    std::string text;
    for (char const letter : all) text += letter == '\n' ? ' ' : letter;
    return text.substr(0, text.find_last_not_of(' ') + 1);
}

double Duration(std::string const& file) {
    return std::stod(support::RunProgram(
        {"ffprobe", "-v", "error", "-show_entries", "format=duration", "-of", "csv=p=0", "file:" + file}));
}

int CountFrames(std::string const& file) {
    return std::stoi(support::RunProgram({"ffprobe", "-v", "error", "-select_streams", "v:0", "-count_frames",
                                          "-show_entries", "stream=nb_read_frames", "-of", "csv=p=0", "file:" + file}));
}

std::vector<std::string> Names(std::string const& folder) {
    std::vector<std::string> names;
    for (auto const& entry : std::filesystem::directory_iterator(folder)) names.push_back(entry.path().filename());
    std::ranges::sort(names);
    return names;
}

News::News(ImmutableString station, std::function<std::string(ZKL::Message const&)> note) : mNote(std::move(note)) {
    ZKL::StationUtils::AddListener(station, this);
}
void News::ListenToMessage(ZKL::Message const& message) {
    std::string const text = mNote(message);
    if (!text.empty()) heard.push_back(text);
}
}  // namespace batch
