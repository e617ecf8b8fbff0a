/*
 * Encodes ten frames of a small clip with each preset in the resources folder and compares what
 * ffprobe reports with the settings in the preset. The presets are listed from the folder when the
 * tests are registered, so a new one is tested without a change here. Where a preset leaves a
 * setting open, the value of the clip is expected instead.
 */
#include <gmock/gmock.h>

#include <charconv>
#include <cmath>
#include <filesystem>

#include "platform/core/qelcore/File.h"
#include "platform/core/qelcore/Text.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/EncoderHost/PresetManager.h"
#include "tests/encoding/host_encode.h"
#include "tests/support/Clips.h"

namespace {
using namespace EncoderHost;
using namespace hosttest;
using qelcore::utility::UTF16to8, qelcore::utility::UTF8to16;

constexpr std::int64_t kFrame = kTicksPerSecond / 25;

double Rate(std::string const& fraction) {
    auto const slash = fraction.find('/');
    return std::stod(fraction) / (slash == fraction.npos ? 1 : std::stod(fraction.substr(slash + 1)));
}

std::vector<std::u16string> SystemPresetNames() {
    std::vector<std::u16string> names;
    for (auto const& file : Dir(qelcore::filesupport::commondirs::ResourcesDir(), u"presets").Files())
        names.push_back(file.GetTitle());
    return names;
}

class SystemPresetTest : public testing::TestWithParam<std::u16string> {};

// A few frames out of the middle of a small clip, and what the preset promises about them.
TEST_P(SystemPresetTest, Encodes) {
    IPresetRef const preset = SystemPreset(GetParam());
    ASSERT_TRUE(preset);
    // The second argument is what the result should have if the preset does not say: 320x180 at 25
    // fps, with mono sound at 48 kHz, as the clip has.
    auto const given = [&](char const* id, std::string const& otherwise) {
        std::string const value = preset->GetParams()->Get(id);
        return value.empty() ? otherwise : value;
    };
    constexpr int length = 10;
    TestJob job(support::PlainClip());
    job.in = {5 * kFrame};
    job.out = {(5 + length) * kFrame};
    std::string const path = Encode(preset, job);

    double const rate = Rate(given("video.rate", "25"));
    // A preset with another rate keeps the duration, not the count: at 50 fps the ten frames
    // become 20, at 24000/1001 they become 9.59, rounded to 10.
    int const frames = int(std::round(rate * length / 25));
    std::string first = path;
    // An image sequence has no file at the path itself but numbered ones beside it,
    // result_00001.png for result.png. Besides the frames the folder holds three entries: the work
    // folder, run.sh and errors.txt.
    if (!std::filesystem::exists(path)) {
        first.insert(first.rfind('.'), "_00001");
        EXPECT_EQ(std::distance(std::filesystem::directory_iterator(job.folder.Path()), {}), frames + 3);
    }
    Probe const probe = ProbeFile(first);
    std::map<std::string, std::string> const codecs{{"dnxhr", "dnxhd"},
                                                    {"mpeg2", "mpeg2video"},
                                                    {"jpeg", "mjpeg"},
                                                    {"pcm", "pcm_s" + given("audio.bits", "24") + "le"}};
    auto const codec = [&](char const* id) {
        auto const found = codecs.find(given(id, ""));
        return found == codecs.end() ? given(id, "") : found->second;
    };
    ASSERT_EQ(preset->GetExportsVideo(), !probe.video.empty());
    ASSERT_EQ(preset->GetExportsAudio(), !probe.audio.empty());
    if (preset->GetExportsVideo()) {
        EXPECT_EQ(probe.video.at("codec_name"), codec("video.codec"));
        // With a fit, the size in the preset is a box that the picture must not exceed. The clip
        // is smaller and must not be enlarged.
        bool const isBox = !given("video.fit", "").empty();
        EXPECT_EQ(probe.video.at("width"), isBox ? "320" : given("video.width", "320"));
        EXPECT_EQ(probe.video.at("height"), isBox ? "180" : given("video.height", "180"));
        EXPECT_THAT(probe.video.at("sample_aspect_ratio"), testing::AnyOf(given("video.par", "1:1"), "N/A"));
        if (first == path) {
            EXPECT_EQ(probe.video.at("nb_read_packets"), std::to_string(frames));
            EXPECT_NEAR(Rate(probe.video.at("avg_frame_rate")), rate, 0.01);
            std::string const fields = given("video.fields", "progressive");
            std::string const order = probe.video.at("field_order");
            // ffprobe writes tt or tb when the upper field is first and bb or bt when the lower
            // is. For progressive the order is compared with itself here, and the next check
            // decides.
            EXPECT_EQ(order.front(), fields == "upper" ? 't' : fields == "lower" ? 'b' : order.front());
            EXPECT_EQ(fields == "progressive", order == "progressive" || order == "unknown") << order;
        }
    }
    if (preset->GetExportsAudio()) {
        EXPECT_EQ(probe.audio.at("codec_name"), codec("audio.codec"));
        EXPECT_EQ(probe.audio.at("sample_rate"), given("audio.rate", "48000"));
        EXPECT_EQ(probe.audio.at("channels"), given("audio.channels", "1"));
        // Sound codecs work in whole blocks, for AAC 1024 samples or about 21 ms at 48 kHz, so the
        // duration cannot be exact.
        EXPECT_NEAR(std::stod(probe.format.at("duration")), length / 25.0, 0.06);
    }
}

INSTANTIATE_TEST_SUITE_P(All, SystemPresetTest, testing::ValuesIn(SystemPresetNames()), [](auto const& info) {
    std::string name = UTF16to8(info.param);
    // GoogleTest takes no spaces or dots in names: "WAV 44.1 kHz 16-bit" becomes WAV441kHz16bit.
    // Two presets that differ only in such signs would clash.
    std::erase_if(name, [](char letter) { return !std::isalnum(static_cast<unsigned char>(letter)); });
    return name;
});
}  // namespace
