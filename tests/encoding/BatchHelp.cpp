#include "tests/encoding/BatchHelp.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>

#include "platform/core/TestHelp.h"
#include "platform/core/qelcore/Text.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/RWTBatch/BatchFactory.h"
#include "platform/encoding/TestHelp.h"
#include "tests/encoding/host_encode.h"
#include "tests/support/Clips.h"

namespace batch {
UTF16String operator""_u(char const* text, std::size_t size) { return ToUTF16({text, size}); }
UTF16String ToUTF16(std::string const& text) { return qelcore::utility::UTF8to16(text); }
std::string ToUTF8(UTF16String const& text) { return qelcore::utility::UTF16to8(text); }

std::string TwoSeconds() {
    return support::MakeClip("two.mp4", {"-f", "lavfi", "-i", "testsrc2=d=2:s=320x180:r=25", "-f", "lavfi", "-i",
                                         "sine=d=2", "-c:v", "libx264", "-preset", "ultrafast", "-pix_fmt", "yuv420p"});
}

EncoderHost::IPresetRef SmallPreset(std::string const& format) {
    // Sound formats get "-" in place of the picture size, and png gets "-" in the last place;
    // every other format gets 320 x 180 and an empty last setting.
    bool const isSound = format == "mp3" || format == "wav", isPicture = format == "png";
    return hosttest::MakePreset(format, isSound ? "-" : "width=\"320\" height=\"180\"", isPicture ? "-" : "");
}

EncoderHost::IPresetRef CopyPreset(std::string const& folder, bool transcodes) {
    auto const preset = SmallPreset();
    preset->SetIngestPreset(true);
    preset->SetIngestSettings({.copyDestination = ToUTF16(folder), .transcodes = transcodes});
    return preset;
}

void AddOutputs(IBatchItemGroupRef group, std::vector<Wanted> const& outputs) {
    for (auto const& [path, preset] : outputs) {
        auto const format = EncoderHost::FindExporter(preset->GetExporterFileType(), preset->GetExporterClassID());
        group->AddItem(BatchFactory::CreateBatchItem(group, format, ToUTF16(path), preset));
    }
}

IBatchItemGroupRef Add(::Ref<IMediaSource> source, std::vector<Wanted> const& outputs) {
    IBatchItemGroupRef group;
    if (!ZKL::ResultSucceeded(BatchFactory::CreateBatchItemGr(source, group))) {
        ADD_FAILURE() << "cannot read " << ToUTF8(source->GetFullPath());
        return {};
    }
    // The outputs come first, so the group is complete when it enters the queue.
    AddOutputs(group, outputs);
    GetBatchInstance()->AddItemGroup(group);
    return group;
}

IBatchItemGroupRef AddFile(std::string const& file, std::vector<Wanted> const& outputs) {
    return Add(CreateMediaSource(ToUTF16(file), {}, {}, {}), outputs);
}

::Ref<IBatchEncoder> Encoder() { return GetBatchInstance()->GetBatchEncoder(); }

bool RunUntilProgress(float progress) {
    return qelcore::testhelp::RunMainThreadUntil([&] { return Encoder()->GetProgress() >= progress; }, 20000);
}

Program::Program(support::TempFolder const& folder, std::string const& lines) : mLog(folder / "runs") {
    std::string const script = folder / "encoder";
    // Each run appends one empty line to the log and then counts the lines, so the second run sees
    // runs=2. The given lines stand before the exec, so an "exit" among them keeps ffmpeg from
    // starting.
    support::WriteFile(script, "#!/bin/sh\necho >> '" + mLog + "'; runs=$(wc -l < '" + mLog + "')\n" + lines +
                                   "\nexec ffmpeg \"$@\"\n");
    std::filesystem::permissions(script, std::filesystem::perms::owner_all);
    testhelp::SetProgram(File(ToUTF16(script)));
}
// Later tests must not be left with a script that goes away with its folder.
Program::~Program() { testhelp::SetProgram({}); }
// A run adds a single byte, the line break, so the size of the log is the number of runs.
std::size_t Program::Runs() const { return support::ReadFile(mLog).size(); }

std::string Ending(IBatchItemRef item) {
    // The status number is the index, so the names must stay in the order of the enum.
    static char const* const names[] = {"Ready",  "Done",    "Failed", "Skipped",   "Encoding",
                                        "Paused", "Stopped", "NoText", "Automatic", "DoneWithWarnings"};
    std::string const text = ToUTF8(item->GetErrorText());
    return names[item->GetStatus()] + (text.empty() ? "" : ": " + text);
}

std::vector<std::string> Names(std::string const& folder) {
    std::vector<std::string> names;
    for (auto const& entry : std::filesystem::directory_iterator(folder)) names.push_back(entry.path().filename());
    // The directory iterator promises no order, and the tests compare whole lists.
    std::ranges::sort(names);
    return names;
}

int CountFrames(std::string const& file) { return std::stoi(hosttest::ProbeFile(file).video["nb_read_packets"]); }

News::News(ImmutableString station, std::function<std::string(ZKL::Message const&)> note) : mNote(std::move(note)) {
    // Comes after mNote is set, as a message may arrive as soon as the listener is known.
    ZKL::StationUtils::AddListener(station, this);
}
void News::ListenToMessage(ZKL::Message const& message) {
    std::string const text = mNote(message);
    if (!text.empty()) heard.push_back(text);
}
}  // namespace batch
