#include "platform/media/BE/Project.h"

#include <gmock/gmock.h>
#include <sys/stat.h>

#include <algorithm>
#include <filesystem>
#include <sstream>

#include "tests/support/Clips.h"
#include "tests/support/TestFolders.h"

namespace {

using qelcore::utility::UTF16to8;
using qelcore::utility::UTF8to16;

// "film.mp4 1+2.5": two and a half seconds of the file, from its first second on.
std::string Describe(std::vector<BE::SequenceCut> const& cuts) {
    std::ostringstream text;
    for (BE::SequenceCut const& cut : cuts) {
        if (&cut != &cuts.front()) text << ", ";
        if (cut.path.empty())
            text << (cut.isRendered ? "rendered " : "nothing ");
        else
            text << UTF16to8(File(cut.path).Name()) << " " << cut.in.Seconds();
        text << "+" << cut.duration.Seconds();
    }
    return text.str();
}

// The tree with its bins in brackets.
std::string Describe(BE::IProjectItemContainer const& bin) {
    std::string text;
    for (auto const& item : bin.GetItems()) {
        if (!text.empty()) text += ", ";
        text += UTF16to8(item->GetName());
        if (auto const inner = item.Query<BE::IProjectItemContainer>()) text += "(" + Describe(*inner) + ")";
    }
    return text;
}

std::vector<std::string> Narrow(std::vector<UTF16String> const& texts) {
    std::vector<std::string> narrow;
    std::transform(texts.begin(), texts.end(), std::back_inserter(narrow), [](auto& text) { return UTF16to8(text); });
    return narrow;
}

// A folder with media, and documents that name them.
class Projects : public testing::Test {
protected:
    Projects() {
        std::filesystem::copy_file(support::PlainClip(), mFolder / "film.mp4");
        std::filesystem::copy_file(support::PlainClip(), mFolder / "second.mp4");
        std::filesystem::copy_file(
            support::MakeClip("voice.wav", {"-f", "lavfi", "-i", "anoisesrc=d=0.5:r=16000", "-ac", "2"}),
            mFolder / "voice.wav");
    }

    Result Read(std::string const& document) {
        support::WriteFile(mFolder / "cut.mlt", document);
        return BE::ReadProject(UTF8to16(mFolder / "cut.mlt"), mProject, mStatus);
    }

    support::TempFolder mFolder;
    Ref<BE::IProject> mProject;
    Ref<BE::IProjectLoadStatus> mStatus;
};

TEST_F(Projects, ShotcutTimelineBecomesCuts) {
    ASSERT_EQ(Read(R"(<?xml version="1.0" standalone="no"?>
<mlt LC_NUMERIC="C" version="7.13.0" title="Shotcut version 22.12.21" producer="main_bin">
  <profile description="automatic" width="1280" height="720" progressive="1" sample_aspect_num="1" sample_aspect_den="1"
    display_aspect_num="16" display_aspect_den="9" frame_rate_num="25" frame_rate_den="1" colorspace="709"/>
  <playlist id="main_bin"><property name="xml_retain">1</property></playlist>
  <producer id="black" in="00:00:00.000" out="00:00:05.960">
    <property name="length">00:00:06.000</property><property name="resource">0</property>
    <property name="mlt_service">color</property>
  </producer>
  <playlist id="background"><entry producer="black" in="00:00:00.000" out="00:00:05.960"/></playlist>
  <chain id="chain0" out="00:00:09.960">
    <property name="length">00:00:10.000</property><property name="resource">film.mp4</property>
    <property name="mlt_service">avformat-novalidate</property><property name="shotcut:caption">film.mp4</property>
    <filter id="filter0"><property name="mlt_service">brightness</property>
      <property name="shotcut:filter">fadeInBrightness</property></filter>
    <filter id="filter1"><property name="mlt_service">sepia</property><property name="disable">1</property></filter>
  </chain>
  <chain id="chain1" out="00:00:09.960"><property name="resource">small/proxy.mp4</property>
    <property name="shotcut:resource">second.mp4</property><property name="mlt_service">avformat</property></chain>
  <chain id="chain2"><property name="resource">voice.wav</property><property name="mlt_service">avformat</property></chain>
  <producer id="title"><property name="mlt_service">qtext</property></producer>
  <playlist id="playlist0"><property name="shotcut:name">V1</property>
    <entry producer="chain0" in="00:00:01.000" out="00:00:04.960"/>
    <blank length="00:00:01.000"/>
    <entry producer="title" in="0" out="24"/>
  </playlist>
  <playlist id="playlist1"><blank length="00:00:01.000"/><entry producer="chain1" in="00:00:02,000" out="00:00:02,960"/>
    <entry producer="chain2" in="0" out="12"/></playlist>
  <tractor id="tractor0" title="Shotcut version 22.12.21" in="00:00:00.000" out="00:00:05.960">
    <property name="shotcut">1</property><property name="shotcut:projectAudioChannels">6</property>
    <properties name="shotcut:markers">
      <properties name="0"><property name="text">Act 1</property><property name="start">00:00:01.520</property></properties>
    </properties>
    <track producer="background"/><track producer="playlist0"/><track producer="playlist1"/>
    <track producer="playlist1" hide="both"/>
    <transition id="transition0"><property name="mlt_service">mix</property><property name="always_active">1</property></transition>
    <transition id="transition1" out="24"><property name="mlt_service">luma</property></transition>
  </tractor>
</mlt>)"),
              ZKL::kResult_OK);
    ASSERT_EQ(mProject->GetSequences().size(), 1u);
    BE::ISequenceRef const sequence = mProject->GetSequences().front();
    EXPECT_EQ(sequence->GetName(), u"cut");
    EXPECT_EQ(sequence->GetDuration().Seconds(), 6);
    EXPECT_EQ(sequence->GetMediaInfo()->width, 1280);
    EXPECT_EQ(sequence->GetMediaInfo()->channels, 6);
    // A voice covers no picture; a title that cannot be shown leaves the black below it.
    EXPECT_EQ(Describe(sequence->GetPicture()), "film.mp4 1+1, second.mp4 2+1, film.mp4 3+2, nothing +1, rendered +1");
    ASSERT_EQ(sequence->GetSounds().size(), 2u);
    EXPECT_EQ(Describe(sequence->GetSounds()[0]), "film.mp4 1+4, nothing +2");
    EXPECT_EQ(Describe(sequence->GetSounds()[1]), "nothing +1, second.mp4 2+1, voice.wav 0+0.52, nothing +3.48");
    ASSERT_EQ(sequence->GetMarkers().size(), 1u);
    EXPECT_EQ(sequence->GetMarkers()[0].time.Seconds(), 1.52);
    EXPECT_EQ(Narrow(sequence->GetLeftOut()), (std::vector<std::string>{"luma", "fadeInBrightness", "qtext"}));
    EXPECT_TRUE(mStatus->missingFiles.empty());
}

constexpr char const* kNestedSequences = R"(<?xml version='1.0' encoding='utf-8'?>
<mlt LC_NUMERIC="C" producer="main_bin" version="7.15.0" root="">
 <profile frame_rate_num="30000" frame_rate_den="1001" width="1920" height="1080" progressive="0" sample_aspect_num="1" sample_aspect_den="1"/>
 <producer id="producer0" in="0" out="299"><property name="resource">black</property><property name="mlt_service">color</property></producer>
 <chain id="chain0" out="299"><property name="resource">film.mp4</property><property name="mlt_service">avformat-novalidate</property>
  <property name="kdenlive:folderid">3</property></chain>
 <chain id="chain1" out="299"><property name="resource">gone.mov</property><property name="mlt_service">avformat</property>
  <property name="kdenlive:folderid">99</property></chain>
 <playlist id="playlist0"><entry producer="chain0" in="30" out="89"><filter><property name="mlt_service">volume</property><property name="kdenlive_id">gain</property></filter></entry></playlist>
 <playlist id="playlist1"/>
 <playlist id="playlist3"><entry producer="chain0" in="30" out="89"/></playlist>
 <tractor id="tractor0" in="0" out="59"><track hide="video" producer="playlist0"/><track hide="video" producer="playlist1"/>
  <filter><property name="mlt_service">volume</property><property name="internal_added">237</property><property name="disable">1</property></filter></tractor>
 <tractor id="tractor1" in="0" out="59"><track hide="audio" producer="playlist3"/></tractor>
 <tractor id="{11111111-2222-3333-4444-555555555555}" in="0" out="59">
  <property name="kdenlive:uuid">{11111111-2222-3333-4444-555555555555}</property><property name="kdenlive:clipname">Scene</property>
  <track producer="producer0"/><track producer="tractor0"/><track producer="tractor1"/>
  <transition><property name="mlt_service">qtblend</property><property name="kdenlive_id">qtblend</property><property name="internal_added">237</property></transition>
 </tractor>
 <playlist id="playlist2"><entry producer="chain1" in="0" out="29"/><entry producer="{11111111-2222-3333-4444-555555555555}" in="15" out="44"/></playlist>
 <tractor id="tractor2" in="0" out="59"><track producer="playlist2"/></tractor>
 <tractor id="{AAAAAAAA-2222-3333-4444-555555555555}" in="0" out="59">
  <property name="kdenlive:uuid">{AAAAAAAA-2222-3333-4444-555555555555}</property><property name="kdenlive:clipname">Film</property>
  <property name="kdenlive:sequenceproperties.guides">[{"comment": "Act \"1\" [a]", "pos": 30, "type": 0}]</property>
  <track producer="producer0"/><track producer="tractor2"/>
  <transition><property name="kdenlive_id">wipe</property></transition>
 </tractor>
 <playlist id="main_bin">
  <property name="kdenlive:folder.2.3">Day 1</property><property name="kdenlive:folder.-1.2">Rushes</property>
  <property name="kdenlive:folder.5.4">Ring</property><property name="kdenlive:folder.4.5">Ring too</property>
  <entry producer="chain0" in="0" out="24"/><entry producer="chain1"/><entry producer="{11111111-2222-3333-4444-555555555555}"/>
 </playlist>
 <tractor id="tractor5" in="0" out="59"><track producer="{AAAAAAAA-2222-3333-4444-555555555555}" in="0" out="59"/></tractor>
</mlt>)";

TEST_F(Projects, KdenliveSequencesStandInSequences) {
    ASSERT_EQ(Read(kNestedSequences), ZKL::kResult_OK);
    EXPECT_EQ(Describe(*mProject->GetRootItem()), "Rushes(Day 1(film.mp4)), Ring(Ring too()), gone.mov, Scene, Film");
    EXPECT_EQ(Narrow(mStatus->missingFiles), std::vector{mFolder / "gone.mov"});

    auto const sequences = mProject->GetSequences();
    ASSERT_EQ(sequences.size(), 2u);
    BE::ISequence const& film = *sequences[1];
    EXPECT_EQ(film.GetID(), Guid{"AAAAAAAA-2222-3333-4444-555555555555"});
    EXPECT_EQ(film.GetMediaInfo()->fieldType, kFieldType_UpperFirst);
    // The missing file keeps its place. The scene begins half a second in, and its own clip a second in.
    EXPECT_EQ(Describe(film.GetPicture()), "gone.mov 0+1.001, film.mp4 1.5015+1.001");
    ASSERT_EQ(film.GetSounds().size(), 1u);
    EXPECT_EQ(Describe(film.GetSounds()[0]), Describe(film.GetPicture()));
    EXPECT_EQ(Narrow(film.GetLeftOut()), (std::vector<std::string>{"wipe", "gain"}));
    ASSERT_EQ(film.GetMarkers().size(), 1u);
    EXPECT_EQ(film.GetMarkers()[0].name, u"Act \"1\" [a]");

    // Entries of the queue find their sequence again by these ids.
    Guid const id = mProject->GetRootItem()->GetItems()[2]->GetUniqueID();
    ASSERT_EQ(Read(kNestedSequences), ZKL::kResult_OK);
    EXPECT_EQ(mProject->GetRootItem()->GetItems()[2]->GetUniqueID(), id);
}

// An editor saves a sequence again where others show it. Its user sees the one in the bin.
TEST_F(Projects, CopiesOfASequenceAreOne) {
    auto const copy = [](std::string const& element, int frames) {
        std::string const last = std::to_string(frames - 1);
        return "<playlist id=\"of" + element + R"("><entry producer="film" in="0" out=")" + last +
               R"("/></playlist><tractor id=")" + element + R"(" out=")" + last +
               R"("><property name="kdenlive:uuid">{11111111-2222-3333-4444-555555555555}</property><track producer="of)" +
               element + R"("/></tractor>)";
    };
    ASSERT_EQ(Read(R"(<mlt><producer id="film"><property name="resource">film.mp4</property></producer>)" +
                   copy("old", 5) + copy("edited", 10) + copy("shown", 15) +
                   R"(<playlist id="main_bin"><entry producer="edited"/></playlist></mlt>)"),
              ZKL::kResult_OK);
    ASSERT_EQ(mProject->GetSequences().size(), 1u);
    BE::ISequenceRef const sequence = mProject->GetSequences().front();
    EXPECT_EQ(sequence->GetDuration().Seconds(), 0.4);
    support::TempFolder made;
    TickTime out = sequence->GetDuration();
    std::vector<UTF16String> leftOut;
    File const document(UTF8to16(made / "project.mlt"));
    std::vector<UTF16String> files;
    ASSERT_EQ(BE::WriteRendererDocument(sequence, kTime_Zero, out, false, document, leftOut, files), ZKL::kResult_OK);
    // The film's stretch in the copy that the user edits, and in no other.
    std::string const text = support::ReadFile(made / "project.mlt");
    EXPECT_THAT(text, testing::HasSubstr("out=\"9\""));
    EXPECT_THAT(text, testing::Not(testing::HasSubstr("out=\"4\"")));
    EXPECT_THAT(text, testing::Not(testing::HasSubstr("out=\"14\"")));
}

// Behind its tracks, Kdenlive keeps twenty minutes of black. A track may still say where it ended before, and one that
// is switched off may be longer.
TEST_F(Projects, LastUntilTheirLastClipEnds) {
    std::string const measure = R"(<property name="kdenlive:maxduration">20</property>)";
    struct {
        std::string ofBlack, ofSequence, picture;
    } const cases[] = {
        {R"(kdenlive:playlistid="black_track")", "", "nothing +0.2, film.mp4 0+0.4"},
        {R"(set.test_audio="0")", "", "nothing +0.2, film.mp4 0+0.4"},
        // An old length, and one of subtitles that end later.
        {R"(set.test_audio="0")", measure, "nothing +0.2, film.mp4 0+0.4"},
        {R"(set.test_audio="0")", measure + R"(<filter mlt_service="avfilter.subtitles"/>)",
         "nothing +0.2, film.mp4 0+0.4, nothing +0.2"},
    };
    for (auto const& [ofBlack, ofSequence, picture] : cases) {
        ASSERT_EQ(Read(R"(<mlt><producer id="film"><property name="resource">film.mp4</property></producer>
            <producer id="black" out="30099" mlt_service="color" resource="black" )" +
                       ofBlack +
                       R"(/><playlist id="clips"><blank length="5"/><entry producer="film" in="0" out="9"/></playlist>
            <playlist id="others"><entry producer="film" in="0" out="24"/></playlist>
            <tractor id="V1" in="0" out="7"><track producer="clips"/></tractor>
            <tractor id="V2" in="0" out="24"><track producer="others" hide="both"/></tractor>
            <tractor id="all" in="0" out="30099">)" +
                       ofSequence +
                       R"(<track producer="black"/><track producer="V1"/><track producer="V2"/></tractor></mlt>)"),
                  ZKL::kResult_OK);
        EXPECT_EQ(Describe(mProject->GetSequences().front()->GetPicture()), picture);
    }
}

// Kdenlive's own name for the first sequence would be that of nearly all films.
TEST_F(Projects, OfOneSequenceGiveItTheirName) {
    std::string const bin = R"(<playlist id="main_bin"><property name="kdenlive:docproperties.kdenliveversion">26.08.2
                               </property></playlist>)",
                      second = R"(<tractor id="b" kdenlive:uuid="{22222222-2222-3333-4444-555555555555}"/>)";
    struct {
        std::string saved, others, name;
    } const cases[] = {
        {"Séquence 1", bin, "cut"},
        {"Wedding", bin, "Wedding"},
        {"Sequence 1", bin + second, "Sequence 1"},
        {"Sequence 1", "", "Sequence 1"},
    };
    for (auto const& [saved, others, name] : cases) {
        ASSERT_EQ(Read(R"(<mlt><tractor id="a" kdenlive:uuid="{11111111-2222-3333-4444-555555555555}"
            kdenlive:clipname=")" +
                       saved + "\"/>" + others + "</mlt>"),
                  ZKL::kResult_OK);
        EXPECT_EQ(UTF16to8(mProject->GetSequences().front()->GetName()), name) << saved << others;
    }
}

TEST_F(Projects, OfOneSequenceHaveTheirGuides) {
    ASSERT_EQ(Read(R"(<mlt><producer id="film" resource="film.mp4" out="9"/>
        <playlist id="main_bin"><property name="kdenlive:docproperties.guides">[{"comment": "Act 1", "pos": 5, "type": 0}]
          </property></playlist><tractor id="all"><track producer="film"/></tractor></mlt>)"),
              ZKL::kResult_OK);
    EXPECT_EQ(mProject->GetSequences().front()->GetMarkers(),
              (std::vector<BE::SequenceMarker>{{{kTicksPerSecond / 5}, u"Act 1"}}));
}

// What stands alone in a sequence: picture, sound, and what the renderer is needed for.
TEST_F(Projects, AClipNeedNotBeAFile) {
    std::filesystem::create_directory(mFolder / "seq");
    support::WriteFile(mFolder / "seq/img0001.png", "");
    support::WriteFile(mFolder / "inner.mlt", "<mlt/>");
    support::WriteFile(mFolder / "100%d.png", support::ReadFile(support::MakeClip(
                                                  "one.png", {"-f", "lavfi", "-i", "color=red", "-frames:v", "1"})));
    struct {
        std::string service, resource, picture, sound, leftOut;
    } const cases[] = {
        {"color", "#ffff0000", "rendered +0.4", "", "color"},
        {"color", "black", "nothing +0.4", "", ""},
        {"colour", "/home/me/black", "nothing +0.4", "", ""},
        {"qtext", "", "rendered +0.4", "", "qtext"},
        {"tone", "", "rendered +0.4", "rendered +0.4", "tone"},
        {"xml", "inner.mlt", "rendered +0.4", "rendered +0.4", "inner.mlt"},
        {"qimage", "seq/img%04d.png?begin=1", "rendered +0.4", "", "img%04d.png?begin=1"},
        {"qimage", "seq/.all.png", "rendered +0.4", "", ".all.png"},
        {"qimage", "100%d.png", "100%d.png 0+0.4", "", ""},
        {"avformat", "avformat:voice.wav", "nothing +0.4", "voice.wav 0+0.4", ""},
    };
    for (auto const& [service, resource, picture, sound, leftOut] : cases) {
        ASSERT_EQ(Read(R"(<mlt><producer id="clip"><property name="mlt_service">)" + service +
                       R"(</property><property name="resource">)" + resource +
                       R"(</property></producer><playlist id="V1"><entry producer="clip" in="0" out="9"/></playlist>
            </mlt>)"),
                  ZKL::kResult_OK);
        BE::ISequenceRef const sequence = mProject->GetSequences().front();
        auto const sounds = sequence->GetSounds();
        EXPECT_EQ(Describe(sequence->GetPicture()), picture) << service << resource;
        EXPECT_EQ(sounds.empty() ? "" : Describe(sounds.front()), sound) << service << resource;
        EXPECT_EQ(Narrow(sequence->GetLeftOut()), std::vector<std::string>(leftOut.empty() ? 0 : 1, leftOut));
        EXPECT_TRUE(mStatus->missingFiles.empty()) << service << resource;
    }
}

TEST_F(Projects, MissingIsWhatASequenceShows) {
    ASSERT_EQ(Read(R"(<mlt>
        <producer id="bin" resource="bin.mp4"/><producer id="shown" resource="shown.mp4"/>
        <producer id="template" mlt_service="kdenlivetitle" resource="names.kdenlivetitle"/>
        <producer id="title" mlt_service="kdenlivetitle" xmldata="&lt;kdenlivetitle>&lt;item>&lt;content url='logo.png'/>
          &lt;content url='held.png' base64='00'/>&lt;content url='film.mp4'/>&lt;/item>&lt;/kdenlivetitle>"/>
        <playlist id="main_bin"><entry producer="bin"/><entry producer="shown"/></playlist>
        <playlist id="V1"><entry producer="shown" in="0" out="9"/><entry producer="template" in="0" out="9"/>
          <entry producer="title" in="0" out="9"/></playlist>
        <tractor id="all"><multitrack><track producer="V1"/></multitrack></tractor></mlt>)"),
              ZKL::kResult_OK);
    EXPECT_THAT(
        Narrow(mStatus->missingFiles),
        testing::UnorderedElementsAre(mFolder / "shown.mp4", mFolder / "names.kdenlivetitle", mFolder / "logo.png"));
}

TEST_F(Projects, AreMovedWithTheirFilms) {
    for (std::string const root : {"/where/it/was", "C:/Users/me/Videos"}) {
        ASSERT_EQ(Read("<mlt root=\"" + root + R"("><producer id="film" resource="film.mp4" out="9"/>
            <tractor id="all"><track producer="film"/></tractor></mlt>)"),
                  ZKL::kResult_OK);
        EXPECT_THAT(Narrow(mStatus->missingFiles), testing::IsEmpty());
    }
}

// Stored in the queue, a sequence needs neither its project nor its files.
TEST_F(Projects, StoredSequenceIsWhole) {
    ASSERT_EQ(Read(kNestedSequences), ZKL::kResult_OK);
    ImmutableString const key("Sequence");
    BE::ISequenceRef const film = mProject->GetSequences().back();
    UTF8String const text = BE::WriteToXML(film, key);
    std::filesystem::remove_all(mFolder.Path());
    auto const copy = BE::ReadFromXML(text, key).Query<BE::ISequence>();
    ASSERT_TRUE(copy);
    EXPECT_EQ(copy->GetID(), film->GetID());
    EXPECT_EQ(copy->GetName(), film->GetName());
    EXPECT_EQ(copy->GetDuration(), film->GetDuration());
    EXPECT_EQ(copy->GetFrameRate(), film->GetFrameRate());
    EXPECT_EQ(copy->GetMediaInfo()->sampleRate, film->GetMediaInfo()->sampleRate);
    EXPECT_EQ(copy->GetMediaInfo()->fieldType, kFieldType_UpperFirst);
    EXPECT_EQ(copy->GetPicture(), film->GetPicture());
    EXPECT_EQ(copy->GetSounds(), film->GetSounds());
    EXPECT_EQ(copy->GetMarkers(), film->GetMarkers());
    EXPECT_EQ(copy->GetLeftOut(), film->GetLeftOut());
    EXPECT_EQ(copy->GetProjectPath(), film->GetProjectPath());
}

// Cuts show one picture at a time. What is seen through it, or beside it, takes the editor's own renderer.
TEST_F(Projects, PicturesThatHideNothingAreNoCuts) {
    std::string const logo =
        support::MakeClip("logo.png", {"-f", "lavfi", "-i", "color=red@0.5:s=320x180,format=rgba", "-frames:v", "1"});
    std::string const narrow = support::MakeClip("narrow.mp4", {"-f", "lavfi", "-i", "color=red:s=90x180:d=1"});
    struct {
        std::string above, begin;
        bool isSeenThrough;
    } const cases[] = {
        {mFolder / "second.mp4", "5", false}, {logo, "5", true}, {narrow, "5", true}, {logo, "10", false}};
    for (auto const& [above, begin, isSeenThrough] : cases) {
        ASSERT_EQ(Read(R"(<mlt><producer id="film"><property name="resource">film.mp4</property></producer>
            <producer id="above" out="4"><property name="resource">)" +
                       above + R"(</property></producer>
            <playlist id="V1"><entry producer="film" in="0" out="9"/></playlist>
            <playlist id="V2"><blank length=")" +
                       begin + R"("/><entry producer="above" in="0" out="4"/></playlist>
            <tractor id="all"><track producer="V1"/><track producer="V2"/></tractor></mlt>)"),
                  ZKL::kResult_OK);
        EXPECT_EQ(!mProject->GetSequences().front()->GetLeftOut().empty(), isSeenThrough) << above << " from " << begin;
    }
}

// The window draws them again and again, also after each start.
TEST_F(Projects, NamesThatNobodyCanReadAreCut) {
    std::string const name(1'000'000, 'a');
    std::string effects;
    for (int i = 0; i < 5000; ++i) effects += "<filter mlt_service=\"" + std::to_string(i) + "\"/>";
    ASSERT_EQ(
        Read("<mlt><producer id=\"film\" resource=\"" + name +
             ".mp4\"/><playlist id=\"V1\"><entry producer=\"film\" in=\"0\" out=\"9\"/></playlist>"
             "<tractor id=\"all\"><property name=\"kdenlive:uuid\">{11111111-2222-3333-4444-555555555555}</property>"
             "<property name=\"kdenlive:clipname\">" +
             name + "</property><track producer=\"V1\"/>" + effects + "</tractor></mlt>"),
        ZKL::kResult_OK);
    BE::ISequenceRef const sequence = mProject->GetSequences().front();
    EXPECT_EQ(sequence->GetName().size(), 1000u);
    EXPECT_EQ(sequence->GetLeftOut().size(), 200u);
    ASSERT_EQ(mStatus->missingFiles.size(), 1u);
    EXPECT_LT(mStatus->missingFiles.front().size(), 10'000u);
}

// Bare cuts don't show what somebody has chosen for a file, a track or the way in which tracks are mixed.
TEST_F(Projects, ChoicesTakeTheRenderer) {
    std::string const streams = R"(<property name="meta.media.0.stream.type">video</property>
        <property name="meta.media.1.stream.type">audio</property><property name="meta.media.2.stream.type">audio</property>)";
    struct {
        std::string ofClip, ofTimeline, leftOut;
    } const cases[] = {
        {R"(<property name="audio_index">1</property><property name="eof">pause</property>)", "", ""},
        {R"(<property name="vstream">-1</property><property name="progressive">1</property>
            <property name="global_feed">1</property>)",
         "", ""},
        {R"(<property name="audio_index">2</property>)", "", "audio_index"},
        // a moving picture that begins anew
        {R"(<property name="eof">loop</property>)", "", "eof"},
        {R"(<property name="audio_index">all</property>)", "", "audio_index"},
        {R"(<property name="rotate">0</property>)", "", "rotate"},
        {R"(<property name="lut">warm.cube</property>)", "", "lut"},
        {R"(<property name="color_range">2</property>)", "", "color_range"},
        {R"(<property name="force_progressive">0</property>)", "", "force_progressive"},
        {R"(<property name="nobody.knows.it">1</property>)", "", "nobody.knows.it"},
        {"", R"(<property name="nobody.knows.it">1</property>)", "nobody.knows.it"},
        // Kdenlive's mixer, as it is and moved
        {"", R"(<filter mlt_service="volume" internal_added="237" level="0" disable="1"/>)", ""},
        {"", R"(<filter mlt_service="volume" internal_added="237" level="-15"/>)", "volume"},
        // Kdenlive gives the first one to each interlaced timeline.
        {"", R"(<filter mlt_service="avfilter.fieldorder" internal_added="237"/>)", ""},
        {"", R"(<filter mlt_service="avfilter.fieldorder"/>)", "avfilter.fieldorder"},
        {"", R"(<transition mlt_service="qtblend" always_active="1" compositing="0" distort="0"/>)", ""},
        {"", R"(<transition mlt_service="qtblend" always_active="1" compositing="13" distort="0"/>)", "qtblend"},
        {"", R"(<transition mlt_service="frei0r.cairoblend"><property name="1">normal</property></transition>)", ""},
        {"", R"(<transition mlt_service="frei0r.cairoblend"><property name="1">add</property></transition>)",
         "frei0r.cairoblend"},
        {"", R"(<transition mlt_service="mix" always_active="1" duck_threshold="0" duck_level="-30"/>)", ""},
        {"", R"(<transition mlt_service="mix" always_active="1" combine="1"/>)", ""},
        {"", R"(<transition mlt_service="mix" always_active="1" duck_threshold="-20"/>)", "mix"},
        {"", R"(<transition mlt_service="mix" in="2" out="5" start="-1"/>)", "mix"},
    };
    for (auto const& [ofClip, ofTimeline, leftOut] : cases) {
        ASSERT_EQ(Read(R"(<mlt><producer id="film"><property name="resource">film.mp4</property>)" + streams + ofClip +
                       R"(</producer><playlist id="V1"><entry producer="film" in="0" out="9"/></playlist>
                       <tractor id="all"><track producer="V1"/>)" +
                       ofTimeline + "</tractor></mlt>"),
                  ZKL::kResult_OK);
        std::vector<std::string> const noted = Narrow(mProject->GetSequences().front()->GetLeftOut());
        EXPECT_EQ(noted, leftOut.empty() ? std::vector<std::string>() : std::vector{leftOut}) << ofClip << ofTimeline;
    }
}

// What its renderer delivers has the light of an HDR film, and has to be shown as such.
TEST_F(Projects, SayThatTheyAreHDR) {
    ASSERT_EQ(
        Read(R"(<mlt><profile width="640" height="360" colorspace="2020"/><producer id="film" resource="film.mp4"/>
        <playlist id="main_bin"><property name="shotcut:colorTransfer">arib-std-b67</property></playlist>
        <tractor id="all"><track producer="film"/></tractor></mlt>)"),
        ZKL::kResult_OK);
    BE::IMediaInfoRef const form = mProject->GetSequences().front()->GetMediaInfo();
    EXPECT_EQ(form->transfer, "arib-std-b67");
    EXPECT_EQ(form->colours, "bt2020nc");
}

// Kdenlive keeps such a clip in its place.
TEST_F(Projects, ADisabledClipIsNotShown) {
    ASSERT_EQ(Read(R"(<mlt><producer id="film" resource="film.mp4"/>
        <producer id="off" resource="second.mp4" set.test_image="1" set.test_audio="1"/>
        <playlist id="V1"><entry producer="film" in="0" out="9"/><entry producer="off" in="0" out="9"/>
          <entry producer="film" in="0" out="4"/></playlist></mlt>)"),
              ZKL::kResult_OK);
    EXPECT_EQ(Describe(mProject->GetSequences().front()->GetPicture()), "film.mp4 0+0.4, nothing +0.4, film.mp4 0+0.2");
}

// Who looks at a clip in Shotcut and saves it has never used the timeline.
TEST_F(Projects, AClipAloneIsASequence) {
    ASSERT_EQ(Read(R"(<mlt><chain id="chain0" out="9"><property name="resource">film.mp4</property></chain></mlt>)"),
              ZKL::kResult_OK);
    EXPECT_EQ(Describe(mProject->GetSequences().front()->GetPicture()), "film.mp4 0+0.4");
}

// All documents that the renderer gets for the only sequence of the project, one after the other. With the names of all
// files that it can open before them.
std::string ReadRendererDocuments(BE::ISequenceRef sequence, TickTime& out, std::vector<std::string>& leftOut) {
    support::TempFolder const made;
    std::vector<UTF16String> names, files;
    File const file(UTF8to16(made / "project.mlt"));
    EXPECT_EQ(BE::WriteRendererDocument(sequence, kTime_Zero, out, false, file, names, files), ZKL::kResult_OK);
    leftOut = Narrow(names);
    std::string all;
    for (std::string const& name : Narrow(files)) all += "opens " + name + "\n";
    for (auto const& document : std::filesystem::directory_iterator(made.Path()))
        all += support::ReadFile(document.path());
    return all;
}

TEST_F(Projects, TheRendererGetsWhatIsSaved) {
    for (std::string const file : {"table.cube", "measured.trf", "film.srt"}) support::WriteFile(mFolder / file, "1");
    std::string const effects = R"(
        <filter><property name="mlt_service">crop</property><property name="use_profile">1</property></filter>
        <filter><property name="mlt_service">vidstab</property><property name="results">measured.trf</property></filter>
        <filter><property name="mlt_service">avfilter.lut3d</property><property name="av.file">table.cube</property></filter>
        <filter><property name="mlt_service">avfilter.subtitles</property><property name="internal_added">237</property>
          <property name="av.filename">film.srt</property></filter>)";
    std::string const film =
        R"(<producer id="film" in="0" out="24"><property name="resource">film.mp4</property></producer>)";
    // It shows itself, too.
    support::WriteFile(mFolder / "clip.mlt", "<mlt>" + film + R"(
        <producer id="again" out="9"><property name="mlt_service">xml</property><property name="resource">clip.mlt</property></producer>
        <playlist id="V1"><entry producer="film" in="0" out="9"/><entry producer="again" in="0" out="9"/></playlist>
        <tractor id="inner"><track producer="V1"/>)" +
                                                 effects + "</tractor></mlt>");
    std::string const begin = "<mlt>" + film + R"(
        <producer id="clip" out="9"><property name="mlt_service">xml</property><property name="resource">clip.mlt</property></producer>
        <producer id="fast" out="9"><property name="mlt_service">timewarp</property><property name="warp_speed">2</property>
          <property name="resource">2:small.mp4</property><property name="warp_resource">small.mp4</property>
          <property name="kdenlive:originalurl">film.mp4</property></producer>
        <playlist id="V1"><entry producer="film" in="0" out=")";
    std::string const end = R"("/><entry producer="clip" in="0" out="4"/><entry producer="fast" in="0" out="4"/>
        </playlist><tractor id="all"><track producer="V1"/>)" +
                            effects + "</tractor></mlt>";
    ASSERT_EQ(Read(begin + "9" + end), ZKL::kResult_OK);
    BE::ISequenceRef const sequence = mProject->GetSequences().front();
    ASSERT_EQ(sequence->GetDuration().Seconds(), 0.8);
    EXPECT_EQ(std::ranges::count(sequence->GetLeftOut(), u"avfilter.subtitles"), 1);

    // Meanwhile the editor has saved a longer film, and numbered its elements anew.
    std::string longer = begin + "19" + end;
    longer.replace(longer.find("\"all\""), 5, "\"tractor1\"");
    support::WriteFile(mFolder / "cut.mlt", longer);
    TickTime out = sequence->GetDuration();
    std::vector<std::string> leftOut;
    std::string const all = ReadRendererDocuments(sequence, out, leftOut);
    EXPECT_EQ(out.Seconds(), 1.2);
    EXPECT_NE(all.find("in=\"0\" out=\"29\""), all.npos) << all;
    EXPECT_EQ(leftOut, std::vector<std::string>{"clip.mlt"}) << "in itself";
    for (std::string const file : {"table.cube", "measured.trf", "film.srt", "film.mp4"})
        EXPECT_NE(all.find("opens " + (mFolder / file) + "\n"), all.npos) << file << " in " << all;
    EXPECT_NE(all.find("use_profile"), all.npos) << all;
    // The stand-in that its editor plays is not what the film is made of.
    EXPECT_NE(all.find(">2:" + (mFolder / "film.mp4")), all.npos) << all;
    EXPECT_EQ(all.find("small.mp4"), all.npos) << all;
    // Its own clip is shown from its copy.
    EXPECT_EQ(all.find("clip.mlt"), all.npos) << all;
}

// The renderer takes 0 for "0,5" where the user's language is not installed, and for the size and rate of the film what
// the last profile says that it comes across.
TEST_F(Projects, TheRendererKnowsNumbersSizeAndRate) {
    std::string const film = R"(<producer id="film" out="9"><property name="resource">film.mp4</property></producer>)";
    for (std::string const rate : {"25", "50"})
        support::WriteFile(mFolder / ("clip" + rate + ".mlt"),
                           R"(<mlt><profile width=")" + rate + R"(0" height="240" frame_rate_num=")" + rate + "\"/>" +
                               film + R"(<tractor id="all"><track producer="film"/></tractor></mlt>)");
    ASSERT_EQ(Read(R"(<mlt LC_NUMERIC="de_DE.UTF-8">)" + film + R"(
        <producer id="clip" out="9"><property name="mlt_service">xml</property><property name="resource">clip25.mlt</property></producer>
        <producer id="fast" out="9"><property name="mlt_service">xml</property><property name="resource">clip50.mlt</property></producer>
        <producer id="slow" out="9"><property name="mlt_service">timewarp</property><property name="warp_speed">0,5</property>
          <property name="warp_resource">film.mp4</property></producer>
        <playlist id="V1"><entry producer="slow" in="00:00:00,080" out="00:00:00,360"/><entry producer="clip" in="0" out="4"/>
          <entry producer="fast" in="0" out="4"/></playlist><tractor id="all"><track producer="V1"/>
          <filter><property name="mlt_service">qtblend</property><property name="rect">00:00:00,040=1,5 2 3 4,25 1</property></filter>
          <filter><property name="mlt_service">dynamictext</property><property name="argument">9,5</property></filter>
          <filter><property name="mlt_service">frei0r.bezier_curves</property><property name="0">0,5 1,2,3</property></filter>
          <filter><property name="mlt_service">frei0r.curves</property>
            <property name="5">-1;-1#0;0#0,1;0,1|0,9;0,9#1;1#2;2</property></filter>
        </tractor></mlt>)"),
              ZKL::kResult_OK);
    TickTime out = mProject->GetSequences().front()->GetDuration();
    std::vector<std::string> leftOut;
    std::string const all = ReadRendererDocuments(mProject->GetSequences().front(), out, leftOut);
    for (std::string const text :
         {"in=\"00:00:00.080\"", ">0.5<", ">0.5:/", ">00:00:00.040=1.5 2 3 4.25 1<", ">9,5<", ">0,5 1,2,3<",
          ">-1;-1#0;0#0.1;0.1|0.9;0.9#1;1#2;2<", "width=\"1920\" height=\"1080\"", "frame_rate_num=\"25\""})
        EXPECT_NE(all.find(text), all.npos) << text << " in " << all;
    EXPECT_EQ(all.find("width=\"250\""), all.npos) << all;
    // The one of another rate is played as a film of its own, or a second of it would last for two.
    EXPECT_NE(all.find(">consumer<"), all.npos) << all;
    EXPECT_NE(all.find("frame_rate_num=\"50\""), all.npos) << all;
}

// While Kdenlive runs, they are in its own copy as well, and that may have changed since.
TEST_F(Projects, HaveTheSubtitlesThatWereSaved) {
    std::pair<std::string, std::string> const cases[] = {
        {"17981.srt", "cut.mlt.srt"},
        {"17981-{90158833-50df}.ass", "cut.mlt.ass"},
        {"17981-{90158833-50df}{of-the-second-sequence}.ass", "cut.mlt{of-the-second-sequence}.ass"},
    };
    for (auto const& [copy, saved] : cases) {
        for (std::string const& file : {copy, saved}) support::WriteFile(mFolder / file, "1");
        ASSERT_EQ(Read(R"(<mlt><producer id="film" resource="film.mp4" out="9"/>
            <playlist id="main_bin"><property name="kdenlive:docproperties.documentid">17981</property></playlist>
            <tractor id="all"><track producer="film"/>
              <filter mlt_service="avfilter.subtitles" av.filename=")" +
                       (mFolder / copy) + R"("/></tractor></mlt>)"),
                  ZKL::kResult_OK);
        TickTime out = mProject->GetSequences().front()->GetDuration();
        std::vector<std::string> leftOut;
        std::string const all = ReadRendererDocuments(mProject->GetSequences().front(), out, leftOut);
        EXPECT_THAT(all, testing::HasSubstr("\"" + (mFolder / saved) + "\""));
    }
}

// Their effects do nothing, and the film looks as if nobody had chosen them.
TEST_F(Projects, FilesOfEffectsThatAreGoneAreNamed) {
    std::filesystem::create_directory(mFolder / "Holiday 2.0");
    ASSERT_EQ(Read(R"(<mlt root="Holiday 2.0"><producer id="film" resource="../film.mp4" out="9" lut="warm.cube"/>
        <tractor id="all"><track producer="film"/>
          <filter mlt_service="avfilter.lut3d" av.file=""/>
          <filter mlt_service="avfilter.subtitles" av.filename="cut.mlt.ass"/>
          <filter mlt_service="mask_start" filter.resource="/home/me/mask.png"/>
          <filter mlt_service="avfilter.lut3d" av.file="/home/me/cold.cube" disable="1"/>
          <filter mlt_service="dynamictext" argument="example.com"/></tractor></mlt>)"),
              ZKL::kResult_OK);
    TickTime out = mProject->GetSequences().front()->GetDuration();
    std::vector<std::string> leftOut;
    ReadRendererDocuments(mProject->GetSequences().front(), out, leftOut);
    EXPECT_THAT(leftOut, testing::UnorderedElementsAre("warm.cube", "cut.mlt.ass", "mask.png"));
}

TEST_F(Projects, WrittenProjectIsReadBack) {
    BE::IMediaInfoRef info;
    ASSERT_EQ(BE::ReadMediaInfo(UTF8to16(mFolder / "film.mp4"), info), ZKL::kResult_OK);
    TickTime const second{kTicksPerSecond};
    // 1.01 seconds are no whole number of frames.
    BE::ISequenceRef const stitched = BE::SequenceFactory::CreateSequence(
        u" <Trailer> & more ", info,
        {{info->path, kTime_Zero, TickTime::FromSeconds(1.01)}, {{}, {}, second}, {info->path, second, second}});
    EXPECT_EQ(stitched->GetMediaInfo()->duration, stitched->GetDuration());
    Ref<BE::IProject> const project = BE::CreateProject(u"any");
    project->AddMedia(info);
    project->AddMedia(info);
    project->AddSequence(stitched);
    EXPECT_EQ(Describe(*project->GetRootItem()), "film.mp4,  <Trailer> & more ");
    ASSERT_EQ(BE::WriteProject(project, File(UTF8to16(mFolder / "out.xml"))), ZKL::kResult_OK);

    ASSERT_EQ(BE::ReadProject(UTF8to16(mFolder / "out.xml"), mProject, mStatus), ZKL::kResult_OK);
    EXPECT_EQ(Describe(*mProject->GetRootItem()), Describe(*project->GetRootItem()));
    ASSERT_EQ(mProject->GetSequences().size(), 1u);
    BE::ISequenceRef const copy = mProject->GetSequences().front();
    EXPECT_EQ(copy->GetID(), stitched->GetID());
    EXPECT_EQ(copy->GetFrameRate(), info->frameRate);
    EXPECT_EQ(Describe(copy->GetPicture()), "film.mp4 0+1, nothing +1, film.mp4 1+1");
    EXPECT_EQ(copy->GetPicture(), stitched->GetPicture());
    EXPECT_EQ(copy->GetSounds(), stitched->GetSounds());
}

TEST_F(Projects, BrokenAndEndlessDocumentsEnd) {
    EXPECT_EQ(Read("<mlt><producer"), BE::kImport_NotMedia);
    EXPECT_EQ(Read("<html/>"), BE::kImport_NotMedia);
    EXPECT_EQ(Read(R"(<mlt><profile frame_rate_num="0" frame_rate_den="0"/></mlt>)"), BE::kImport_BadFrameRate);
    EXPECT_EQ(BE::ReadProject(UTF8to16(mFolder / "no.mlt"), mProject, mStatus), BE::kImport_FileMissing);
    // Nobody writes into this pipe.
    ASSERT_EQ(mkfifo((mFolder / "pipe.mlt").c_str(), 0600), 0);
    EXPECT_EQ(BE::ReadProject(UTF8to16(mFolder / "pipe.mlt"), mProject, mStatus), BE::kImport_NotMedia);
    EXPECT_FALSE(BE::IsProjectDocument(UTF8to16(mFolder / "pipe.mlt")));
    support::WriteFile(mFolder / "vast.mlt", "<mlt/>");
    std::filesystem::resize_file(mFolder / "vast.mlt", 1'000'000'000'000);
    EXPECT_EQ(BE::ReadProject(UTF8to16(mFolder / "vast.mlt"), mProject, mStatus), BE::kImport_ProjectTooLarge);
    EXPECT_FALSE(mProject);

    // It shows itself.
    ASSERT_EQ(Read(R"(<mlt><playlist id="a"><entry producer="b" in="0" out="9"/></playlist>
<tractor id="b" in="0" out="9"><track producer="a"/><track producer="b"/></tractor></mlt>)"),
              ZKL::kResult_OK);
    EXPECT_TRUE(mProject->GetSequences().front()->GetPicture().empty());

    // It shows itself twice, each of these too, and so on.
    ASSERT_EQ(Read(R"(<mlt><tractor id="a" out="9"><track producer="a"/><track producer="a"/></tractor></mlt>)"),
              ZKL::kResult_OK);
    EXPECT_EQ(mProject->GetSequences().front()->GetDuration(), kTime_Zero);

    // A thousand effects, used a thousand times.
    std::string effects, entries;
    for (int i = 0; i < 1000; ++i) {
        effects += "<filter mlt_service=\"sepia\"/>";
        entries += "<entry producer=\"film\" in=\"0\" out=\"9\"/>";
    }
    ASSERT_EQ(Read("<mlt><producer id=\"film\" resource=\"film.mp4\">" + effects + "</producer><playlist id=\"V1\">" +
                   entries + "</playlist></mlt>"),
              ZKL::kResult_OK);
    EXPECT_EQ(mProject->GetSequences().front()->GetDuration(), kTime_Zero);

    // Thirty lists, each with the one before it ten times.
    std::string document = R"(<mlt><producer id="p0" out="0"><property name="resource">film.mp4</property></producer>)";
    for (int i = 1; i < 30; ++i) {
        document += "<playlist id=\"p" + std::to_string(i) + "\">";
        for (int k = 0; k < 10; ++k) document += "<entry producer=\"p" + std::to_string(i - 1) + "\"/>";
        document += "</playlist>";
    }
    ASSERT_EQ(Read(document + "</mlt>"), ZKL::kResult_OK);
    EXPECT_EQ(mProject->GetSequences().front()->GetDuration(), kTime_Zero);
}

TEST_F(Projects, LoadingCanBeStopped) {
    support::WriteFile(mFolder / "cut.mlt", kNestedSequences);
    std::vector<float> seen;
    auto const stopAtSecond = [&](float fraction) { return seen.push_back(fraction), seen.size() < 2; };
    EXPECT_EQ(BE::ReadProject(UTF8to16(mFolder / "cut.mlt"), mProject, mStatus, stopAtSecond), ZKL::kResult_Cancelled);
    EXPECT_EQ(seen, (std::vector<float>{0, 0.5}));
    EXPECT_FALSE(mProject);

    // Also while the text is read.
    support::WriteFile(mFolder / "cut.mlt", "<mlt>" + std::string(3'000'000, ' '));
    EXPECT_EQ(BE::ReadProject(UTF8to16(mFolder / "cut.mlt"), mProject, mStatus, [](float) { return false; }),
              ZKL::kResult_Cancelled);
}

TEST_F(Projects, AreToldFromOtherXML) {
    std::pair<std::string, bool> const cases[] = {
        {std::string(kNestedSequences), true},
        {"\xEF\xBB\xBF<?xml version=\"1.0\"?><!-- made by hand --><mlt><tractor/></mlt>", true},
        {"<mlt>" + std::string(100'000, ' ') + "</mlt>", true},
        {"<html><mlt/></html>", false},
        {"", false},
        {"no XML", false},
    };
    for (auto const& [text, isProject] : cases) {
        support::WriteFile(mFolder / "some.xml", text);
        EXPECT_EQ(BE::IsProjectDocument(UTF8to16(mFolder / "some.xml")), isProject) << text.substr(0, 60);
    }
    EXPECT_FALSE(BE::IsProjectDocument(UTF8to16(mFolder.Path())));
}

}  // namespace
