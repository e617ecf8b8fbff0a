/*
 * Checks what is stored, offered and said about footage and presets, mostly without encoding
 * anything. The record of footage overrides goes to XML and back. The parameter tests build a
 * preset with MakePreset, ask GetParameters what it would show and compare that as text, and one
 * of them encodes at the limits to see that the offers hold. The rest compares summaries, error
 * texts and the start of an ffmpeg command with fixed expectations.
 */
#include <gmock/gmock.h>

#include <map>
#include <sstream>

#include "platform/core/qelcore/Text.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/EncoderHost/Footage.h"
#include "platform/encoding/EncoderHost/Import.h"
#include "platform/encoding/EncoderHost/IngestUIUtils.h"
#include "platform/encoding/EncoderHost/PresetTexts.h"
#include "platform/media/ML/AcceleratedRenderer.h"
#include "platform/media/TestHelp.h"
#include "tests/encoding/host_encode.h"
#include "tests/support/Clips.h"

namespace {
using namespace EncoderHost;
using qelcore::utility::UTF16to8;

TEST(FootageRecord, IsStoredUnderItsKeys) {
    ImmutableString const key("Footage");
    Ref<FootageOverrideSettings> const record(new FootageOverrideSettings);
    std::string const fresh = BE::WriteToXML(record, key);
    EXPECT_THAT(fresh, testing::HasSubstr("OverrideFrameRate=\"false\""));
    EXPECT_THAT(fresh, testing::HasSubstr("OverriddenFrameRate=\"9223372036854775807\""));
    EXPECT_THAT(fresh, testing::HasSubstr("IsOverridenImmersiveVideoProjectionType=\"false\""));

    record->overridePAR = true;
    record->overriddenPAR = {10, 11};
    // These values go wrong if a field is stored with the wrong sign: the unknown field type is
    // written as 4294967295, all 32 bits set, -2 has to come back negative, and 4000000000 is
    // beyond the 2147483647 that a signed number of 32 bits can hold.
    record->overriddenFieldType = kFieldType_Unknown;
    record->overriddenImmersiveVideoStereoscopicType = MF::VRStereoscopicType(-2);
    record->overriddenImmersiveVideoHorizontalCapturedView = 4000000000u;
    std::string xml = BE::WriteToXML(record, key);
    EXPECT_THAT(xml, testing::HasSubstr("OverriddenFieldType=\"4294967295\""));
    // Query gives null if the XML yields another type, so the check after it has to stop the test
    // before the fields are read.
    auto const read = BE::ReadFromXML(xml, key).Query<FootageOverrideSettings>();
    ASSERT_TRUE(read);
    EXPECT_TRUE(read->overridePAR);
    EXPECT_EQ(read->overriddenPAR, (PixelAspectRatio{10, 11}));
    EXPECT_EQ(read->overriddenFieldType, kFieldType_Unknown);
    EXPECT_EQ(std::int32_t(read->overriddenImmersiveVideoStereoscopicType), -2);
    EXPECT_EQ(read->overriddenImmersiveVideoHorizontalCapturedView, 4000000000u);

    struct Sink : BE::IDictionarySink {
        void Add(ImmutableString name, UTF8String const& text) override { texts[name.AsString()] = text; }
        std::map<std::string, std::string> texts;
    } sink;
    record->SerializeToSink(sink);
    // The map holds each name once, so this counts distinct keys. A field added to the stored
    // record changes the number.
    EXPECT_EQ(sink.texts.size(), 17u);
    EXPECT_EQ(sink.texts["OverriddenPAR"], "10,11");
}

TEST(FootageRecord, LeavesFieldsWithoutAKeyAlone) {
    ImmutableString const key("Footage");
    std::string xml = BE::WriteToXML(Ref<BE::ISerializeable>(new FootageOverrideSettings), key);
    auto const cut = xml.find(" OverriddenPAR=");
    // Cuts from the space before the name to the closing quote: the inner find gives the opening
    // quote, the outer one the next quote after it, and + 1 takes that one along. What remains is
    // valid XML that merely lacks the key.
    xml.erase(cut, xml.find('"', xml.find('"', cut) + 1) + 1 - cut);
    // The record must keep the square pixels it is created with, rather than fail or read zeros.
    EXPECT_EQ(BE::ReadFromXML(xml, key).Query<FootageOverrideSettings>()->overriddenPAR, kPixelAspectRatio_Square);
}

TEST(FormatParameters, FitFormatAndCodecs) {
    auto const format = [](std::u16string const& name) {
        for (auto const& exporter : GetExporters())
            if (exporter->GetDisplayName() == name) return exporter;
        return Ref<ML::IExporterModule>();
    };
    // Gives the ids in the order in which GetParameters lists them, so ElementsAre below also
    // fixes the order of the rows.
    auto const ids = [&](std::u16string const& name, std::map<std::string, std::string> const& values) {
        Ref<MF::IExporterParamContainer> const params(new MF::IExporterParamContainer);
        for (auto const& [id, value] : values) params->Set(id, value);
        std::vector<std::string> found;
        for (Parameter const& parameter : GetParameters(format(name), params)) found.push_back(parameter.id);
        return found;
    };
    EXPECT_THAT(
        ids(u"QuickTime", {{"video.codec", "prores"}, {"audio.codec", "pcm"}}),
        testing::ElementsAre("video.codec", "video.profile", "video.width", "video.height", "video.par", "video.rate",
                             "video.fields", "audio.codec", "audio.rate", "audio.channels", "audio.bits"));
    // No sound codec is set here, so its details are gone, but the codec itself must stay on
    // offer, or sound could not be turned on again.
    EXPECT_THAT(ids(u"QuickTime", {{"video.codec", "h264"}}),
                testing::AllOf(testing::Contains("video.quality"), testing::Contains("audio.codec"),
                               testing::Not(testing::Contains("audio.rate"))));

    // A rate that no list offers is still there when the preset has it.
    Ref<MF::IExporterParamContainer> const params(new MF::IExporterParamContainer);
    params->Set("video.codec", "h264");
    params->Set("video.rate", "18");
    // The rate of 18 is expected at the end of the list, after the usual ones. The field named
    // absent holds the text for a parameter without a value: no codec means no picture, no quality
    // means 20.
    for (Parameter const& parameter : GetParameters(format(u"H.264"), params)) {
        if (parameter.id == "video.rate") EXPECT_EQ(parameter.values.back().first, "18");
        if (parameter.id == "video.codec") EXPECT_EQ(parameter.absent, u"No Picture");
        if (parameter.id == "video.quality") EXPECT_EQ(parameter.absent, u"20");
        if (parameter.id == "video.bitrate") EXPECT_EQ(parameter.most, 800);
    }
}

// Nothing is offered that would fail, come out as something else, or change nothing.
TEST(FormatParameters, OfferOnlyWhatComesOut) {
    struct Case {
        std::string format, video, audio, id, offered;  // keys, the usual one left out; or the range
    };
    // At 720x576 the two pixel shapes give the usual screens: 720 * 16 / 15 = 768, which is 4:3 to
    // 576, and 720 * 64 / 45 = 1024, which is 16:9. A bitrate replaces the quality, and only with
    // a bitrate is there a max.
    for (auto const& [name, video, audio, id, offered] :
         std::vector<Case>{{"mxf", "", "", "video.rate", "24000/1001 24 25 30000/1001 30 50 60000/1001 60"},
                           {"gif", "", "-", "video.rate", "10 12 12.5 15 24000/1001 24 25 30000/1001 30 48 50"},
                           {"mxf", "", "", "video.par", "not at all"},
                           {"png", "", "-", "video.par", "not at all"},
                           {"mpeg2", "width=\"720\" height=\"576\"", "", "video.par", "16:15 64:45"},
                           {"mpeg2", "", "", "video.par", "1:1"},
                           {"h264", "width=\"720\" height=\"576\" fit=\"inside\"", "", "video.par", "not at all"},
                           {"h264", "", "", "video.fit", "not at all"},
                           {"h264", "bitrate=\"5\"", "", "video.quality", "not at all"},
                           {"h264", "", "", "video.max", "not at all"},
                           {"h264", "bitrate=\"5\"", "", "video.max", "0.05 to 800"},
                           {"webm", "codec=\"av1\"", "", "video.bitrate", "0.05 to 100"},
                           {"webm", "codec=\"av1\"", "", "video.width", "64 to 8192"},
                           {"webm", "", "channels=\"1\"", "audio.bitrate", "64 96 128 160 224 256"},
                           {"webm", "", "", "audio.rate", ""}}) {
        IPresetRef const preset = hosttest::MakePreset(name, video, audio);
        auto const format = FindExporter(preset->GetExporterFileType(), preset->GetExporterClassID());
        // Stays so if the id is not in the list. An empty text is something else: the parameter is
        // listed but has neither values nor a range, as the sound rate of webm.
        std::string found = "not at all";
        for (Parameter const& parameter : GetParameters(format, preset->GetParams())) {
            if (parameter.id != id) continue;
            std::ostringstream text;
            for (auto const& [value, shown] : parameter.values) text << (text.tellp() > 0 ? " " : "") << value;
            // A most of 0 means that there is no range.
            if (parameter.most > 0) text << parameter.least << " to " << parameter.most;
            found = text.str();
        }
        EXPECT_EQ(found, offered) << name << " " << video << " " << audio << " " << id;
    }
}

// A value is judged by what stands beside it now, not by what stood there when it was picked.
TEST(FormatParameters, ShowWhatWillBeUsed) {
    struct Case {
        std::string format, video, audio, changes, id, used;
    };
    // With a max of 3 over a bitrate of 2, a new bitrate of 4 passes the max, which then keeps its
    // ratio: 4 * 3 / 2 = 6. A max still above the new bitrate stays, as 8 over 5, but one that was
    // equal follows it down, so 50 and 50 become 35 and 35. From 6 and 8, a bitrate of 700 would
    // need 933 and stops at the limit of 800.
    for (auto const& [name, video, audio, changes, id, used] : std::vector<Case>{
             {"h264", "bitrate=\"2\" max=\"3\"", "", "video.bitrate=4", "video.max", "6"},
             {"h264", "bitrate=\"6\" max=\"8\"", "", "video.bitrate=5", "video.max", "8"},
             {"h264", "bitrate=\"6\" max=\"9\"", "", "video.bitrate=9", "video.max", "13.5"},
             {"h264", "bitrate=\"6\" max=\"8\"", "", "video.max=5", "video.max", ""},
             {"h264", "bitrate=\"6\" max=\"8\"", "", "video.max=5 video.bitrate=4", "video.max", "5"},
             {"h264", "bitrate=\"50\" max=\"50\"", "", "video.bitrate=35", "video.max", "35"},
             {"h264", "bitrate=\"6\" max=\"8\"", "", "video.bitrate=700", "video.max", "800"},
             {"h264", "bitrate=\"6\" max=\"8\"", "", "video.bitrate=", "video.max", "not at all"},
             {"mpeg2", "width=\"720\" height=\"576\" par=\"64:45\"", "", "video.width=1280 video.height=720",
              "video.par", ""},
             {"h264", "width=\"480\" height=\"270\"", "", "video.fields=upper", "video.height", "268"},
             {"h264", "width=\"480\" height=\"270\"", "", "video.fields=upper video.fields=", "video.height", "270"},
             {"webm", "bitrate=\"300\"", "", "video.codec=av1", "video.bitrate", "100"},
             {"webm", "bitrate=\"300\" max=\"400\"", "", "video.codec=av1", "video.max", "not at all"},
             {"webm", "codec=\"av1\" quality=\"0\"", "", "", "video.quality", "1"},
             {"mxf", "", "", "video.rate=12", "video.rate", "24"},
             {"h264", "", "bitrate=\"320\"", "audio.channels=1", "audio.bitrate", "256"}}) {
        IPresetRef const preset = hosttest::MakePreset(name, video, audio);
        // The changes are made one by one from left to right, since the order matters: a max of 5
        // is no use beside a bitrate of 6, but counts once the bitrate is 4. A word that ends in =
        // clears the setting.
        std::istringstream words(changes);
        for (std::string word; words >> word;)
            ChangeParameter(preset->GetParams(), word.substr(0, word.find('=')), word.substr(word.find('=') + 1));
        std::string found = "not at all";
        // The value shown may differ from the one picked, which must not be lost: a height of 270
        // shows as 268, a multiple of 4, while the picture has fields, and as 270 again once they
        // are cleared.
        for (Parameter const& parameter : GetParameters(FindExporter(*preset), preset->GetParams()))
            if (parameter.id == id) found = parameter.value;
        EXPECT_EQ(found, used) << name << " " << video << " " << audio << " " << changes << ": " << id;
    }
}

TEST(FormatParameters, GiveFilmsAtTheirEnds) {
    struct Case {
        std::string format, video, audio;
    };
    // Pairs settings at or near the ends of their ranges with sizes or channels that make them
    // hard to meet, such as 1 Mbps for 1920x1080 or 64 kbps for six channels.
    for (auto const& [format, video, audio] :
         std::vector<Case>{{"h264", "quality=\"1\"", ""},
                           {"webm", "codec=\"av1\" bitrate=\"5\" max=\"5\"", "bitrate=\"384\""},
                           {"mpeg2", "bitrate=\"1\" max=\"2\" width=\"1920\" height=\"1080\"", ""},
                           {"mpeg2", "quality=\"2\" width=\"3840\" height=\"2160\"", ""},
                           {"mxf", "codec=\"mpeg2\" bitrate=\"300\" max=\"300\"", ""},
                           {"mpeg2", "bitrate=\"50\" max=\"50\"", "codec=\"ac3\" bitrate=\"64\" channels=\"6\""}}) {
        hosttest::TestJob job(support::PlainClip());
        // A fifth of a second, five frames at 25 fps, is enough, since Encode throws as soon as a
        // program complains.
        job.out = {kTicksPerSecond / 5};
        EXPECT_NO_THROW(hosttest::Encode(hosttest::MakePreset(format, video, audio), job)) << format;
    }
}

TEST(PresetSummary, SaysWhatComesOut) {
    struct Case {
        std::u16string preset;
        std::string video, audio, bitrate, description;
    };
    // The presets come from the resources by name, so a change to one of them has to be made here
    // too. What a preset leaves open is either named as taken from the source, like the size, or
    // left out, like Stereo for High Quality. The description is shorter: it falls back to "Based
    // on source" if there is no size, rate or bitrate to tell.
    for (auto const& [name, video, audio, bitrate, description] : std::vector<Case>{
             {u"1080i 25 H.264", "H.264 High, 1920x1080, 25 fps, Upper Field First", "AAC, 320 kbps, 48 kHz, Stereo",
              "20 Mbps, at most 25 Mbps", "1920x1080, 25 fps, 20 Mbps"},
             {u"High Quality", "H.264 High, As Source", "AAC, 256 kbps, 48 kHz", "Quality 18", "Based on source"},
             {u"Phone", "H.264 Main, up to 1280x720", "AAC, 128 kbps, 48 kHz, Stereo", "3 Mbps, at most 4 Mbps",
              "up to 1280x720, 3 Mbps"},
             {u"1080i 25 MPEG-2 422", "MPEG-2 4:2:2, 1920x1080, 25 fps, Upper Field First", "PCM, 24 bit, 48 kHz",
              "constant 50 Mbps", "1920x1080, 25 fps, 50 Mbps"},
             {u"WAV 44.1 kHz 16-bit", "", "PCM, 16 bit, 44.1 kHz, Stereo", "", "44.1 kHz"},
             {u"PNG Sequence", "PNG, As Source", "", "", "Based on source"}}) {
        IPresetRef const preset = hosttest::SystemPreset(name);
        Ref<IEncoder> encoder;
        ASSERT_EQ(CreateEncoderForPreset(preset, encoder), 0);
        EncoderSummary const summary = encoder->GetSummary();
        EXPECT_EQ(UTF16to8(summary.video), video);
        EXPECT_EQ(UTF16to8(summary.audio), audio);
        EXPECT_EQ(UTF16to8(summary.bitrate), bitrate);
        EXPECT_EQ(UTF16to8(preset->GetDescription()), description);
    }
}

TEST(ImportTexts, KnowEveryFailure) {
    EXPECT_EQ(GetImporterErrorStringForResult(BE::kImport_FileMissing), u"The file could not be found.");
    // Success is no failure to explain, yet it must give a text as well, the same as for an empty
    // source.
    EXPECT_EQ(GetImporterErrorStringForResult(ZKL::kResult_OK),
              GetImporterErrorStringForResult(BE::kImport_SourceEmpty));
    // An unknown code is shown as 32 bits without a sign, so -1 reads 0xFFFFFFFF.
    EXPECT_EQ(GetImporterErrorStringForResult(Result(-1)), u"An unknown error occurred (0xFFFFFFFF).");
    UTF16String text;
    ExportResultToErrorString(ML::eExporterIncompatibleVideoCodec, text);
    EXPECT_EQ(text, u"The preset belongs to a format that is not available.");
    // Only the ending of the last part of the path counts, in capitals or not. A folder called
    // a.mp4 does not make its files films, and a bare mp4 without a dot is a name, not an ending.
    EXPECT_TRUE(IsImportableFile(u"/a/CLIP.Mp4") && IsImportableFile(u"x.tiff"));
    EXPECT_FALSE(IsImportableFile(u"/a.mp4/notes") || IsImportableFile(u"mp4") || IsImportableFile(u"a.txt"));
}

TEST(DecodingDevice, IsAskedForFilmsOnly) {
    struct Device : ML::IAcceleratedRendererModule {
        Guid GetID() const override { return Guid{"0F57F422-D37F-49D1-A045-E55ABDC687B3"}; }
        UTF16String GetDisplayName() const override { return u"Card"; }
        UTF8String GetDecoderOption() const override { return "card"; }
    };
    Ref<ML::IAcceleratedRendererModule> const device(new Device);
    // The device has to be registered and chosen before the commands are built, as GetCommand is
    // what asks for it.
    ML::testhelp::SetAcceleratedRendererModules({device});
    ML::SetCurrentAcceleratedSequenceRendererID(device->GetID());
    for (char const* name : {"h264", "mp3"}) {
        hosttest::TestJob job(support::PlainClip());
        // Nothing is run, only the command is looked at, so neither a real card nor this output is
        // needed.
        job.outputPath = u"/tmp/out";
        Ref<IEncoder> encoder;
        CreateEncoderForPreset(hosttest::MakePreset(name, "", ""), encoder);
        EncodeCommand command;
        ASSERT_EQ(encoder->GetCommand(job, command), 0);
        // ffmpeg applies -hwaccel to the input that follows it, so it has to stand in front. The
        // mp3 preset has no picture to decode and must do without. Turning one side into a
        // std::string compares the letters and not the pointers.
        EXPECT_EQ(command.arguments.front() == "-hwaccel", name == std::string("h264"));
    }
}
}  // namespace
