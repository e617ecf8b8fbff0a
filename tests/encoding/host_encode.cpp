/*
 * Runs encodes from start to end for the tests and boils the results down to values that are easy
 * to compare. MakePreset writes a preset file and reads it back, a TestJob wraps a source with
 * folders of its own, and Encode has an encoder turn the two into a command, runs that as a bash
 * script and returns the path. ProbeFile, Colours and Tones then run ffprobe or ffmpeg on that
 * path and parse what they print.
 */
#include "tests/encoding/host_encode.h"

#include <algorithm>
#include <cstdlib>
#include <regex>
#include <sstream>
#include <stdexcept>

#include "platform/core/qelcore/File.h"
#include "platform/core/qelcore/Text.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/EncoderHost/MetadataPacket.h"
#include "platform/encoding/EncoderHost/PresetFiles.h"
#include "tests/support/Clips.h"

namespace hosttest {
using namespace EncoderHost;
using qelcore::utility::UTF16to8, qelcore::utility::UTF8to16;

namespace {
// ffprobe writes line breaks and backslashes with a backslash before them.
std::string Unescaped(std::string const& text) {
    std::string plain;
    for (std::size_t at = 0; at < text.size(); ++at) {
        // A backslash at the very end has nothing to escape and stays as it is.
        bool const escaped = text[at] == '\\' && at + 1 < text.size();
        if (escaped) ++at;
        plain += escaped && text[at] == 'n' ? '\n' : text[at];
    }
    return plain;
}
}  // namespace

Probe ProbeFile(std::string const& path) {
    std::istringstream lines(
        support::RunProgram({"ffprobe", "-v", "error", "-count_packets", "-export_xmp", "1", "-show_format",
                             "-show_streams", "-show_chapters", "-of", "compact=nk=0", "file:" + path}));
    Probe probe;
    for (std::string line; std::getline(lines, line);) {
        std::istringstream fields(line);
        std::string section, field;
        std::getline(fields, section, '|');
        Stream values;
        // Only the first = parts name and value, so a title such as "a=b" comes through whole.
        while (std::getline(fields, field, '|'))
            values[field.substr(0, field.find('='))] = Unescaped(field.substr(field.find('=') + 1));
        // Of several streams of one kind the last one wins, and subtitle streams are passed over.
        if (section == "format")
            probe.format = values;
        else if (section == "chapter")
            probe.chapters.push_back(values);
        else if (values["codec_type"] == "video")
            probe.video = values;
        else if (values["codec_type"] == "audio")
            probe.audio = values;
    }
    return probe;
}

std::string Colours(std::string const& path) {
    std::string const pixels =
        support::RunProgram({"ffmpeg", "-v", "error", "-i", "file:" + path, "-an", "-vf", "scale=1:1:flags=area",
                             "-fps_mode", "passthrough", "-f", "rawvideo", "-pix_fmt", "rgb24", "-"});
    std::string colours;
    for (std::size_t at = 0; at < pixels.size(); at += 3) {
        int bits = 0;
        // Red is the highest bit, then green, then blue: a pixel of 200, 180, 20 gives binary 110,
        // which is 6 and so y. Without the cast a signed char would make 200 negative and count it
        // as dark.
        for (int i = 0; i < 3; ++i) bits = bits * 2 + (static_cast<unsigned char>(pixels[at + i]) > 127);
        colours += "kbg?r?yw"[bits];
    }
    return colours;
}

std::string Tones(std::string const& path) {
    std::string const samples = support::RunProgram(
        {"ffmpeg", "-v", "error", "-i", "file:" + path, "-vn", "-ac", "1", "-ar", "8000", "-f", "u8", "-"});
    std::string tones;
    // At 8000 samples a second a tenth is 800 samples. Only the middle 400 are judged, so that a
    // tone which a codec shifts slightly does not spill into the next letter. A last piece needs
    // more than 400 samples: 1200 samples give one letter, 1201 give two.
    for (std::size_t at = 0; at + 400 < samples.size(); at += 800) {
        int loudest = 0;
        for (char sample : samples.substr(at + 200, 400))
            loudest = std::max(loudest, std::abs(static_cast<unsigned char>(sample) - 128));
        tones += loudest > 4 ? 't' : '-';
    }
    return tones;
}

TestJob::TestJob(BE::ISequenceRef source) {
    sequence = source;
    workFolder = Dir(UTF8to16(folder / "work"));
    workFolder.Create();
}

TestJob::TestJob(std::string const& source)
    : TestJob([&] {
          BE::IMediaInfoRef info;
          if (BE::ReadMediaInfo(UTF8to16(source), info) < 0) throw std::runtime_error("cannot read " + source);
          return BE::SequenceFactory::CreateSequence(info);
      }()) {}

IPresetRef SystemPreset(std::u16string const& name) {
    return FileBasedPresetHandler::ReadPresetFromFile(qelcore::filesupport::commondirs::ResourcesDir().FullPath() +
                                                      u"/presets/" + name + u".epr");
}

IPresetRef MakePreset(std::string const& format, std::string const& video, std::string const& audio) {
    support::TempFolder folder;
    // "-" leaves the element out, while an empty text still writes it without attributes, so the
    // preset has a picture or sound with nothing set.
    auto const element = [](std::string const& name, std::string const& attributes) {
        return attributes == "-" ? "" : "<" + name + " " + attributes + "/>";
    };
    support::WriteFile(folder / "a.epr", "<preset version=\"1\" id=\"" + UTF16to8(Guid::CreateUnique().AsString()) +
                                             "\" format=\"" + format + "\">" + element("video", video) +
                                             element("audio", audio) + "</preset>");
    return FileBasedPresetHandler::ReadPresetFromFileNotCache(UTF8to16(folder / "a.epr"));
}

namespace {
std::string Quoted(Arguments const& arguments) {
    std::string text;
    for (std::string argument : arguments) {
        // Inside single quotes bash leaves all but the quote itself alone, so it's becomes
        // 'it'\''s'. Stepping over the four letters just written keeps the search from finding
        // their quotes again without end.
        for (std::size_t at = 0; (at = argument.find('\'', at)) != argument.npos; at += 4)
            argument.replace(at, 1, "'\\''");
        text += "'" + argument + "' ";
    }
    return text;
}
}  // namespace

std::string Encode(IPresetRef const& preset, TestJob& job) {
    Ref<IEncoder> encoder;
    if (CreateEncoderForPreset(preset, encoder) < 0) throw std::runtime_error("no encoder");
    auto const format = FindExporter(preset->GetExporterFileType(), preset->GetExporterClassID());
    if (job.outputPath.empty()) job.outputPath = UTF8to16(job.folder / "result.") + format->GetFileExtension();
    EncodeCommand command;
    if (Result const result = encoder->GetCommand(job, command); result < 0)
        throw std::runtime_error("no command: " + std::to_string(unsigned(result)));

    std::string const errors = job.folder / "errors.txt";
    std::string script = "export SVT_LOG=1\nffmpeg -nostdin -hide_banner -v error -y " + Quoted(command.arguments);
    // Bash opens the output of the first row as descriptor 3 of ffmpeg, the next as 4 and so on.
    // Within a row, 3>&1 has to come first: it saves the pipe as descriptor 3 before the standard
    // output of an effects renderer is sent to /dev/null.
    for (std::size_t row = 0; row < command.feeds.size(); ++row) {
        // Each has its own file: two that write at once would mix their lines. Plugins of the renderer write what they
        // like, also to its standard output, so its film comes another way.
        script += std::to_string(3 + row) + "< <(exec 3>&1 2>" +
                  (command.rendersEffects ? "/dev/null >&2" : errors + std::to_string(row)) + "; ";
        // The runs of a row follow one another into the same pipe, so the reader sees them as one
        // stream.
        for (Arguments const& run : command.feeds[row]) script += Quoted(run) + "; ";
        script += ") ";
    }
    support::WriteFile(job.folder / "run.sh", script);
    std::string failure;
    try {
        support::RunProgram({"bash", "-c", "bash " + job.folder.Path() + "/run.sh 2>" + errors});
    } catch (std::exception const&) {
        failure = "ffmpeg failed: ";
    }
    std::string said = support::ReadFile(errors);
    for (std::size_t row = 0; row < command.feeds.size(); ++row)
        said += support::ReadFile(errors + std::to_string(row));
    // Warnings, with the line of advice that may follow, are dropped. Whatever is left counts as a
    // failure, even if ffmpeg ended well.
    said = std::regex_replace(said, std::regex(".*\\[warning\\] .*\n(Consider increasing .*\n)?"), "");
    if (!failure.empty() || !said.empty()) throw std::runtime_error(failure + said + "\n" + script);
    if (!command.packet.IsEmpty() && !AppendPacket(File(job.outputPath), command.packet))
        throw std::runtime_error("no metadata packet");
    return UTF16to8(job.outputPath);
}
}  // namespace hosttest
