/*
 * Encodes a short test clip once with the first system preset of an exporter, then again with one
 * parameter changed at a time, and expects at least one changed value to alter the film. Two films
 * are compared by their signature: stream properties and total size on disk. Each encode also
 * checks the forecast against what the probe reads from the finished file; for that both are
 * turned into the same short text. Hidden exporters are skipped, the others get one test each.
 */
#include <gmock/gmock.h>

#include <algorithm>
#include <filesystem>
#include <sstream>

#include "platform/core/qelcore/Text.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/EncoderHost/Forecast.h"
#include "platform/encoding/EncoderHost/PresetManager.h"
#include "tests/encoding/host_encode.h"
#include "tests/support/Clips.h"

// What a dialog offers has to show in the film.
namespace {
using namespace EncoderHost;
using namespace hosttest;
using qelcore::utility::UTF16to8;

std::string Source() {
    return support::MakeClip("parameters.mov",
                             {"-f", "lavfi", "-i", "testsrc2=d=0.4:s=320x240:r=50", "-f", "lavfi", "-i", "sine=d=0.4",
                              "-ac", "2", "-c:v", "mpeg4", "-q:v", "1", "-c:a", "pcm_s16le"});
}

// The file, or the first picture of a sequence.
std::string EncodeShort(IPresetRef const& preset, TestJob& job) {
    std::string path = Encode(preset, job);
    // A sequence has no file at the plain path: out.png becomes out_00001.png. The test recognises
    // a still by this same suffix.
    if (!std::filesystem::exists(path)) path.insert(path.rfind('.'), "_00001");
    return path;
}

// What tells two films apart: what their streams say of themselves, and how large they are.
std::string Signature(std::string const& path, Probe const& probe) {
    std::ostringstream text;
    for (Stream const& stream : {probe.video, probe.audio})
        for (char const* key : {"codec_name", "profile", "pix_fmt", "width", "height", "sample_aspect_ratio",
                                "r_frame_rate", "field_order", "sample_rate", "channels", "bits_per_raw_sample"})
            if (auto const found = stream.find(key); found != stream.end()) text << found->second << ' ';
    std::uintmax_t size = 0;
    // The whole folder is summed, so that every picture of a sequence counts and not only the
    // first. Whatever else lies in that folder counts as well.
    for (auto const& file : std::filesystem::directory_iterator(std::filesystem::path(path).parent_path()))
        if (file.is_regular_file()) size += file.file_size();
    text << size;
    return text.str();
}

// Must produce the same form as the overload for a probe, since the two texts are compared. At
// 29.97 pictures a second the rate reads 2997; a width or channel count of 0 leaves that part out.
std::string Describe(Forecast const& forecast) {
    std::ostringstream text;
    if (forecast.width > 0)
        text << forecast.width << 'x' << forecast.height << ' '
             << std::lround(forecast.frameRate.FramesPerSecond() * 100) << ' ';
    if (forecast.channels > 0) text << forecast.sampleRate << ' ' << forecast.channels;
    return text.str();
}

std::string Describe(Probe const& probe, bool isStill) {
    std::ostringstream text;
    if (!probe.video.empty()) {
        double frames = 0, seconds = 1;
        char divider = 0;
        // The probe gives the rate as a fraction: 30000/1001 is split into 30000, the slash and
        // 1001, and becomes 2997.
        std::istringstream(probe.video.at("r_frame_rate")) >> frames >> divider >> seconds;
        text << probe.video.at("width") << 'x' << probe.video.at("height") << ' ';
        if (!isStill) text << std::lround(frames / seconds * 100) << ' ';
    }
    if (!probe.audio.empty()) text << probe.audio.at("sample_rate") << ' ' << probe.audio.at("channels");
    return text.str();
}

// Some values to try, the least likely to be the present one first.
std::vector<UTF8String> ValuesOf(Parameter const& parameter) {
    std::vector<UTF8String> values;
    for (auto value = parameter.values.rbegin(); value != parameter.values.rend(); ++value)
        values.push_back(value->first);
    bool const isSize = parameter.id == "video.width" || parameter.id == "video.height";
    // A numeric range gets one value instead of the list: 2, or for a size its lower limit but no
    // less than 128.
    if (parameter.most > 0) values = {isSize ? std::to_string(std::max(128, int(parameter.least))) : "2"};
    // The empty value stands for leaving the parameter out, which is a choice of its own.
    if (!parameter.absent.empty() && parameter.most == 0) values.emplace_back();
    return values;
}

class EachFormat : public testing::TestWithParam<int> {};

TEST_P(EachFormat, ShowsEachOfItsParametersInTheFilm) {
    auto const format = GetExporters()[std::size_t(GetParam())];
    if (format->IsHidden()) GTEST_SKIP();
    IPresetRef const usual = InstantiatePresetManager(format)->GetSystemPresets().front().GetPreset();
    BE::IMediaInfoRef info;
    ASSERT_EQ(BE::ReadMediaInfo(qelcore::utility::UTF8to16(Source()), info), ZKL::kResult_OK);
    auto const encode = [&](IPresetRef const& preset) {
        TestJob job(Source());
        std::string const path = EncodeShort(preset, job);
        bool const isStill = path.ends_with("_00001." + UTF16to8(format->GetFileExtension()));
        Forecast forecast = GetForecast(preset, *info, nullptr);
        std::string expected = Describe(forecast);
        // A still has neither rate nor sound to compare, so "320x240 5000 48000 2" is cut to
        // "320x240 " with its space.
        if (isStill) expected = expected.substr(0, expected.find(' ') + 1);
        Probe const probe = ProbeFile(path);
        EXPECT_EQ(Describe(probe, isStill), expected) << UTF16to8(forecast.summary.video);
        return Signature(path, probe);
    };
    std::string const before = encode(usual);
    for (Parameter const& parameter : GetParameters(format, usual->GetParams())) {
        bool shows = parameter.values.size() + !parameter.absent.empty() < 2 && parameter.most == 0;  // no choice
        for (UTF8String const& value : ValuesOf(parameter)) {
            // One visible difference is enough, and the preset's present value could not show any.
            if (shows || value == usual->GetParams()->Get(parameter.id)) continue;
            IPresetRef const changed = usual->Copy(false);
            // Width and height are set as a pair, so a changed width is encoded with a height of
            // 192 and a changed height with a width of 320.
            if (parameter.id == "video.width") changed->GetParams()->Set("video.height", "192");
            if (parameter.id == "video.height") changed->GetParams()->Set("video.width", "320");
            changed->GetParams()->Set(parameter.id, value);
            shows = encode(changed) != before;
        }
        EXPECT_TRUE(shows) << UTF16to8(format->GetDisplayName()) << ": " << parameter.id << " changes nothing";
    }
}

INSTANTIATE_TEST_SUITE_P(Parameters, EachFormat, testing::Range(0, int(GetExporters().size())), [](auto const& number) {
    std::string name;
    // Test names may hold only letters, digits and underscores, and must be unique. The cast is
    // needed because bytes of UTF-8 can be negative as char, which isalnum does not accept.
    for (char letter : UTF16to8(GetExporters()[std::size_t(number.param)]->GetDisplayName()))
        if (std::isalnum(static_cast<unsigned char>(letter))) name += letter;
    return name;
});
}  // namespace
