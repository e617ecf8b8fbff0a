// Bad days: broken sources, strange names, full disks, killed processes. The other outputs go on, nothing half-written
// has a final name, and the error text says which file it was.
#include <gmock/gmock.h>
#include <signal.h>
#include <sys/mount.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <filesystem>
#include <fstream>
#include <thread>

#include "platform/core/TestHelp.h"
#include "platform/core/qelcore/Error.h"
#include "platform/encoding/RWTBatch/BatchFactory.h"
#include "platform/encoding/RWTBatch/Projects.h"
#include "platform/encoding/RWTBatch/WorkFolder.h"
#include "platform/encoding/TestHelp.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/media/ML/Exporter.h"
#include "tests/encoding/BatchHelp.h"
#include "tests/encoding/host_encode.h"
#include "tests/support/Clips.h"
#include "tests/support/TestFolders.h"

// A stick that is pulled out, or a server that ends, has taken what was written and never kept it.
static std::atomic<bool> sKeepsNothing = false;
// Another disk takes minutes to keep it.
static std::atomic<bool> sIsSlow = false, sIsAwaited = false;
// The program's own fsync is found before that of the C library, so the code under test calls this
// one wherever it wants a file kept on the disk. With both switches off it does what the real call
// does. The switches are atomic because a test sets them while an encode may be calling from
// another thread.
extern "C" int fsync(int file) {
    // The flag goes up before the wait begins, so a test that sees it knows that a caller has
    // arrived and is held here until sIsSlow is taken back. It stays up afterwards, and a test
    // that needs it afresh has to clear it first.
    for (sIsAwaited = true; sIsSlow;) std::this_thread::sleep_for(std::chrono::milliseconds(10));
    // The kernel is asked directly, since a call of fsync from here would come back to this
    // function without end.
    if (!sKeepsNothing) return int(syscall(SYS_fsync, file));
    // Callers see what a failing disk gives them: -1, and the reason in errno.
    errno = EIO;
    return -1;
}

namespace {
using namespace batch;
namespace fs = std::filesystem;
using qelcore::testhelp::RunMainThreadUntil;
using testing::AnyOf, testing::ElementsAre, testing::HasSubstr, testing::IsEmpty, testing::MatchesRegex,
    testing::StartsWith, testing::UnorderedElementsAreArray;

// Six seconds at 25 pictures a second are 150 pictures, a number that some tests count in the
// result. With faststart the index of an MP4 stands at the front, so a file that has lost its end
// can still be opened and its full length is still known.
std::string LongClip(std::string const& name) {
    return support::MakeClip(name, {"-f", "lavfi", "-i", "testsrc2=d=6:s=320x180:r=25", "-f", "lavfi", "-i", "sine=d=6",
                                    "-preset", "ultrafast", "-movflags", "+faststart"});
}
// A third of a six-second clip is about two seconds, more or less, as the bytes are not spread
// evenly over the time. The patterns for the expected times leave room for that.
void CutOff(fs::path const& file) { fs::resize_file(file, fs::file_size(file) / 3); }
// 300 pictures with a whole one every second, in clusters of at most a second. A cut close to the
// end therefore costs little more than what was cut: 97 hundredths of the bytes end somewhere in
// the fifties of the seconds.
std::string OneMinute() {
    return support::MakeClip("minute.mkv", {"-f", "lavfi", "-i", "testsrc2=d=60:s=320x180:r=5", "-preset", "ultrafast",
                                            "-g", "5", "-cluster_time_limit", "1000"});
}

// The filter drops the key pictures after the encoding. One second has 25 pictures, far fewer than
// x264 puts between two key pictures by default, so it is the first one that goes, and what
// remains refers to a picture that is not there. The sound stays whole.
std::string WithoutFirstPicture() {
    return support::MakeClip("silent.mkv", {"-f", "lavfi", "-i", "testsrc=s=128x64:d=1", "-f", "lavfi", "-i",
                                            "sine=d=1", "-c:v", "libx264", "-bsf:v", "noise=drop=key"});
}

// What happens to a source between its adding and its encode.
struct Damage {
    // Name of the copy among the sources and of the result as well. The error text has to begin
    // with it.
    char const* name;
    std::string clip;
    // Works on the copy, so the clip it was made from stays whole for its other users.
    std::function<void(fs::path const&)> damage;
    // A part of the expected error text. An empty one fits every text, for cases where just the
    // failure and the name of the file are certain.
    std::string text;
};

TEST(BadDays, BrokenSources) {
    support::TempFolder const sources, results;
    // Some of these cannot be opened, some can be opened but end too early, and some have their
    // full length and no picture that can be decoded. The list in list.mov names another file on
    // this computer; the expected text shows that it is taken for a file without media and not
    // followed.
    std::vector<Damage> const damages{
        {"missing.mp4", support::PlainClip(), [](auto& file) { fs::remove(file); }, "could not be found"},
        {"empty.mp4", support::PlainClip(), [](auto& file) { fs::resize_file(file, 0); }, "is empty"},
        {"text.mov", support::PlainClip(), [](auto& file) { support::WriteFile(file, "Dear diary,\n"); },
         "no picture or sound"},
        {"list.mov", support::PlainClip(),
         [](auto& file) { support::WriteFile(file, "ffconcat version 1.0\nfile /etc/passwd\n"); },
         "no picture or sound"},
        {"folder.mp4", support::PlainClip(), [](auto& file) { fs::remove(file), fs::create_directory(file); }, ""},
        {"half.mp4", LongClip("long.mp4"), CutOff, ""},
        {"half.mkv", LongClip("long.mkv"), CutOff, "ends after 00:00:0"},
        {"most.mkv", OneMinute(), [](auto& file) { fs::resize_file(file, fs::file_size(file) * 97 / 100); },
         "ends after 00:00:5"},
        // All others build on the first picture.
        {"sound.mp4",
         support::MakeClip("lost.mp4", {"-f", "lavfi", "-i", "testsrc=s=128x64:d=1", "-f", "lavfi", "-i", "sine=d=1",
                                        "-c:v", "libx264", "-bsf:v", "noise=drop=key"}),
         [](auto&) {}, "None of its pictures can be read"},
        // Nothing is said of pictures that wait for the first one.
        {"silent.mkv", WithoutFirstPicture(), [](auto&) {}, "None of its pictures can be read"}};
    // Runs parallel to damages: the item at an index belongs to the damage at the same index.
    std::vector<IBatchItemRef> items;
    for (Damage const& damage : damages) {
        fs::copy(damage.clip, sources / damage.name);
        // The item is made while its file is still whole. The damage comes on the next line, so it
        // is the encode that has to notice it.
        items.push_back(AddFile(sources / damage.name, {{results / damage.name}})->GetItemAt(0));
        damage.damage(sources / damage.name);
    }
    // Added last, behind ten sources that fail. If one of them stopped the queue, this one would
    // not be done.
    auto const good = AddFile(support::PlainClip(), {{results / "good.mp4"}})->GetItemAt(0);
    ASSERT_TRUE(testhelp::RunQueue());
    for (std::size_t index = 0; index < items.size(); ++index)
        EXPECT_THAT(Ending(items[index]),
                    AllOf(StartsWith("Failed: " + std::string(damages[index].name)), HasSubstr(damages[index].text)));
    EXPECT_EQ(Ending(good), "Done");
    // The names of hidden files and folders would be listed too, so this also shows that the
    // failed outputs have left no work folder behind.
    EXPECT_THAT(Names(results.Path()), ElementsAre("good.mp4"));
}

// What was copied only in part and does not tell how long it should be gives what is there of it, but not in silence.
TEST(BadDays, AFilmWhoseEndIsMissing) {
    support::TempFolder const folder;
    std::string const film = folder / "half.avi";
    support::RunProgram({"ffmpeg", "-v", "error", "-i", LongClip("long.mp4"), "-c:v", "mjpeg", film});
    // Encodes the film as it is at the moment of the call, since the reference is to the path and
    // the test cuts the file between two calls. It returns how the item ended.
    auto const encode = [&](TimeRange range) {
        auto const item = AddFile(film, {{folder / "result.mp4"}})->GetItemAt(0);
        BatchItemInfo info;
        // A range that ends where it begins, such as the empty one, leaves the kind as the new
        // info has it, and the whole film is encoded.
        info.rangeKind = range.out > range.in ? kRange_Custom : info.rangeKind;
        info.ranges[kRange_Custom] = range;
        item->SetItemInfo(info);
        EXPECT_TRUE(testhelp::RunQueue());
        return Ending(item);
    };
    // The whole film ends without a warning, so the warning that follows comes from the cut and
    // not from the format.
    EXPECT_EQ(encode({}), "Done");
    CutOff(film);
    EXPECT_THAT(encode({}), MatchesRegex("DoneWithWarnings: half.avi: The file is not complete.*00:00:0[1-5]."));
    // The stretch from 0.2 to 1 second lies in the third that is left. What is missing after it
    // does not matter to this result, so there is nothing to warn of.
    EXPECT_EQ(encode({TickTime::FromSeconds(0.2), TickTime::FromSeconds(1)}), "Done");
}

// Makes one source of several files that follow one another, puts it into the queue with a single
// output and returns the item of that output. The order of the files is their order in the film.
IBatchItemRef AddJoined(std::vector<std::string> const& files, Wanted const& output) {
    RWT::IngestGlue::StitchClip clip;
    for (std::string const& file : files)
        clip.AddFile(ToUTF16(file), {}, {}, boost::logic::indeterminate, boost::logic::indeterminate);
    return Add(CreateMediaSource(clip), {output})->GetItemAt(0);
}

// The encoder of AV1 would wait for a picture for ever, and the queue for the encoder.
TEST(BadDays, JoinedClipsWithoutAPictureDoNotHoldUpTheQueue) {
    support::TempFolder const folder;
    auto const item = AddJoined({WithoutFirstPicture(), WithoutFirstPicture()},
                                {folder / "a.webm", hosttest::MakePreset("webm", "codec=\"av1\"", "")});
    // Has to be declared before the thread that moves it: the thread is destroyed first, which
    // asks it to stop and waits for it, so it does not touch a clock that is gone.
    qelcore::testhelp::TestClock clock;
    // RunQueue keeps the main thread busy, so the clock is moved from another one. Five seconds
    // for every 50 milliseconds is a hundred times the usual speed, and a wait that has a limit by
    // this clock comes to its end soon.
    std::jthread const time([&](std::stop_token ended) {
        while (!ended.stop_requested()) {
            clock.Advance(std::chrono::seconds(5));
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
        }
    });
    ASSERT_TRUE(testhelp::RunQueue());
    EXPECT_THAT(Ending(item), HasSubstr("None of its pictures can be read"));
}

// The result is as long as it should be: the last picture stands until the next clip begins.
TEST(BadDays, ClipsThatWereCopiedOnlyInPart) {
    support::TempFolder const folder;
    std::vector<IBatchItemRef> items;
    for (std::string const name : {"half.mp4", "half.mkv"}) {
        // A copy is made in the test's own folder, because it is cut afterwards and the long clip
        // is used by other tests.
        support::RunProgram({"ffmpeg", "-v", "error", "-i", LongClip("long.mp4"), "-c", "copy", "-movflags",
                             "+faststart", folder / name});
        // The damaged clip stands between two whole ones. It is added at its full length and then
        // cut, so the joined film is planned with six seconds for it, of which about two can be
        // read.
        items.push_back(AddJoined({support::PlainClip(), folder / name, support::PlainClip()}, {folder / "out.mp4"}));
        CutOff(folder / name);
    }
    ASSERT_TRUE(testhelp::RunQueue());
    // The error has to name the one file that is short, with its own length and not that of the
    // joined film.
    EXPECT_THAT(Ending(items[0]), MatchesRegex("Failed: half.mp4: The source ends after 00:00:0[123] of 00:00:06."));
    EXPECT_THAT(Ending(items[1]), MatchesRegex("Failed: half.mkv: The source ends after 00:00:0[123] of 00:00:06."));
}

// ffmpeg takes what it got for all that there was, and of a joined clip the result is even as long as it should be.
TEST(BadDays, ADiskThatCannotReadASourceToItsEnd) {
    support::TempFolder const folder, library;
    // The sources get a folder of their own. The results would lie beside it, so at the end a
    // single name shows that none was left.
    fs::create_directory(folder / "broken");
    std::vector<IBatchItemRef> items;
    for (std::string const name : {"a.mkv", "a.ts", "a.mpg", "a.aac"}) {
        support::RunProgram({"ffmpeg", "-v", "error", "-i", LongClip("long.mp4"), folder / "broken/" + name});
        items.push_back(AddFile(folder / "broken/" + name, {{folder / "out.mp4"}})->GetItemAt(0));
    }
    // The same recording once more, this time as the first part of a joined clip that is followed
    // by a whole one.
    items.push_back(AddJoined({folder / "broken/a.ts", support::PlainClip()}, {folder / "out.mp4"}));
    // What a camera has cut into pieces is read as one file.
    std::string const recording = support::ReadFile(folder / "broken/a.ts");
    // A transport stream consists of packets of 188 bytes. Dividing and multiplying again rounds
    // down to a full packet: of 100000 bytes the half is 50000, which becomes 265 * 188 = 49820.
    // Both pieces then begin and end with whole packets, as a camera would cut them.
    std::size_t const half = recording.size() / 2 / 188 * 188;
    support::WriteFile(folder / "broken/b.ts", recording.substr(0, half));
    support::WriteFile(folder / "broken/c.ts", recording.substr(half));
    items.push_back(AddJoined({folder / "broken/b.ts", folder / "broken/c.ts"}, {folder / "out.mp4"}));
    // The loader takes a blank in a path for its end, and there may be one in that of the project.
    fs::create_symlink(BROKEN_DISK, library / "broken.so");
    // Programs started from now on inherit this and load the library first. This process is
    // already running and is not changed by it. The sources had to be made before, or the ffmpeg
    // that writes them would load it too.
    setenv("LD_PRELOAD", (library / "broken.so").c_str(), 1);
    ASSERT_TRUE(testhelp::RunQueue());
    // Taken back at once, so that programs started after the queue has ended run without the
    // library.
    unsetenv("LD_PRELOAD");
    // The text has to say that reading failed and give the system's reason. An early end alone
    // would look like a short source.
    for (auto const& item : items)
        EXPECT_THAT(Ending(item),
                    AllOf(StartsWith("Failed: "), HasSubstr("cannot read it"), HasSubstr("Input/output error")));
    EXPECT_THAT(Names(folder.Path()), ElementsAre("broken"));
}

// Some files tell only how long film and subtitles are together.
TEST(BadDays, SubtitlesThatGoOnForLongerAreNoFault) {
    support::TempFolder const folder;
    // The subtitle stands until the fourth second, and the film it is joined with lasts two.
    support::WriteFile(folder / "late.srt", "1\n00:00:01,000 --> 00:00:04,000\nThe end\n");
    support::RunProgram({"ffmpeg", "-v", "error", "-i", TwoSeconds(), "-i", folder / "late.srt", "-c", "copy", "-c:s",
                         "srt", folder / "told.mkv"});
    std::string film = support::ReadFile(folder / "told.mkv");
    // Hides the lengths that the file tells for its single streams, so that just the common one is
    // left. The new word has a zero for the letter O and is exactly as long as the old one, so no
    // size or position in the file changes. It no longer matches the search, and so the loop ends.
    for (std::size_t at; (at = film.find("DURATION")) != std::string::npos;) film.replace(at, 8, "DURATI0N");
    support::WriteFile(folder / "film.mkv", film);
    auto const item = AddFile(folder / "film.mkv", {{folder / "a.mp4"}})->GetItemAt(0);
    ASSERT_TRUE(testhelp::RunQueue());
    // A warning, and no failure: the two missing seconds might have been film, but the file cannot
    // tell that they were not.
    EXPECT_EQ(Ending(item), "DoneWithWarnings: film.mkv: The source ends after 00:00:02 of 00:00:04.");
}

// ffmpeg goes on over damaged frames. The output says so, or fails, as the user likes it.
TEST(BadDays, AScratchedSource) {
    support::TempFolder const folder;
    struct {
        // The option takes away the pictures with -an and the sound with -vn. The clip has no data
        // stream, so -dn takes nothing away and both are left; the text then speaks of the source
        // as a whole.
        char const *name, *without, *text;
    } const cases[] = {{"film.mp4", "-an", "Damaged pictures in the source: [1-9][0-9]*"},
                       {"song.mp3", "-vn", "Damaged places in the sound of the source: [1-9][0-9]*"},
                       {"both.mp4", "-dn", "Damaged places in the source: [1-9][0-9]*"}};
    // Declared outside the loop, because the last item, that of both.mp4, is encoded a second time
    // below.
    IBatchItemRef item;
    for (auto const& [name, without, text] : cases) {
        support::RunProgram({"ffmpeg", "-v", "error", "-i", LongClip("long.mp4"), without, folder / name});
        std::string clip = support::ReadFile(folder / name);
        // Overwrites 3000 bytes from the middle on. The length stays the same, and the places told
        // by the file's index still fit; what is wrong is the content of the frames there. The
        // product is cut down to one byte, so the values change from byte to byte.
        for (std::size_t at = clip.size() / 2; at < clip.size() / 2 + 3000; ++at) clip[at] = char(at * 7);
        support::WriteFile(folder / name, clip);
        item = AddFile(folder / name, {{folder / "out/" + name + ".mp4"}})->GetItemAt(0);
        ASSERT_TRUE(testhelp::RunQueue());
        EXPECT_THAT(Ending(item), MatchesRegex("DoneWithWarnings: " + std::string(name) + ": " + text));
    }
    // Six seconds at 25 pictures: the damaged ones are missing neither in the count nor,
    // therefore, in the length of the film.
    EXPECT_EQ(CountFrames(folder / "out/both.mp4.mp4"), 150);

    // From here on the same damage has to end the encode instead of being counted.
    RWT::foundation::CPreferences::GetInstance()->Set(RWT::foundation::sPrefStopOnDecodeErrors, true);
    item->ResetStatus();
    ASSERT_TRUE(testhelp::RunQueue());
    EXPECT_THAT(Ending(item), StartsWith("Failed: both.mp4: "));
    // The three results of the first round are still there and the failed second run has added
    // nothing, neither a numbered file nor a hidden folder.
    EXPECT_THAT(Names(folder / "out"), ElementsAre("both.mp4.mp4", "film.mp4.mp4", "song.mp3.mp4"));
}

// Old phones put several pieces of sound into a packet, of which some versions of ffmpeg decode only the first.
TEST(BadDays, ASoundThatIsDecodedOnlyInPart) {
    using namespace std::string_view_literals;
    support::TempFolder const folder;
    std::string sound = "#!AMR\n";
    // A hundred pieces of 32 bytes, one byte of header and 31 of content. At 20 milliseconds for a
    // piece of AMR they make two seconds.
    for (int piece = 0; piece < 100; ++piece) sound += "\x3c" + std::string(31, '7');
    support::WriteFile(folder / "phone.amr", sound);
    support::RunProgram({"ffmpeg", "-v", "error", "-i", folder / "phone.amr", "-c", "copy", folder / "single.3gp"});

    // The same with ten pieces in a packet: how many there are of which length, how many lie together, their size.
    std::string film = support::ReadFile(folder / "single.3gp");
    // Ten packets of ten pieces hold the same hundred pieces as before, so the sound itself need
    // not be touched. Each new entry is as long as the one it replaces, and nothing else in the
    // file moves. The literals are string views because they contain zero bytes, at which an
    // ordinary C string would end.
    for (auto const& [single, ten] : {std::pair{"\0\0\0\x64\0\0\0\xa0"sv, "\0\0\0\x0a\0\0\x06\x40"sv},
                                      {"\0\0\0\x64\0\0\0\1"sv, "\0\0\0\x0a\0\0\0\1"sv},
                                      {"\0\0\0\x20\0\0\0\x64"sv, "\0\0\1\x40\0\0\0\x0a"sv}})
        film.replace(film.find(single), single.size(), ten);
    support::WriteFile(folder / "ten.3gp", film);

    for (std::string const name : {"single", "ten"}) {
        auto const item = AddFile(folder / name + ".3gp", {{folder / name + ".wav", SmallPreset("wav")}})->GetItemAt(0);
        ASSERT_TRUE(testhelp::RunQueue());
        // Whether the second file is decoded whole depends on the ffmpeg that is installed, so the
        // test listens to the result and does not ask for the version.
        bool const isWhole = hosttest::Tones(folder / name + ".wav") == std::string(20, 't');
        // With one piece in a packet there is nothing to lose, and that file has to come out whole
        // with any ffmpeg. For the other both outcomes are allowed.
        EXPECT_TRUE(isWhole || name == "ten");
        // The ending has to agree with what is in the result: no warning for a whole sound, and no
        // plain success for one that lost most of itself.
        EXPECT_THAT(Ending(item), MatchesRegex(isWhole ? "Done" : "DoneWithWarnings: ten.3gp: Most of its sound.*"));
    }
}

// It is read from between two whole pictures.
TEST(BadDays, AStretchOfABroadcastIsNoDamage) {
    support::TempFolder const folder;
    // A whole picture comes every 25 pictures, which is once a second. With open groups some
    // pictures around it also need the group before, and a reader that starts in between meets
    // pictures it cannot decode.
    std::string const film = support::MakeClip(
        "broadcast.ts", {"-f", "lavfi", "-i", "testsrc2=d=24:s=64x36:r=25", "-f", "lavfi", "-i", "sine=d=24", "-c:v",
                         "libx264", "-preset", "veryfast", "-x264-params", "open-gop=1:keyint=25:scenecut=0"});
    auto const group = AddFile(film, {{folder / "a.mp4"}, {folder / "b.mp4"}});
    for (unsigned index = 0; index < 2; ++index) {
        BatchItemInfo info;
        info.rangeKind = kRange_Custom;
        // One stretch begins at 21.5 and the other at 18.7 seconds, both between two whole
        // pictures and both far from the start of the film. They end at the same place.
        info.ranges[kRange_Custom] = {TickTime::FromSeconds(index ? 18.7 : 21.5), TickTime::FromSeconds(22.5)};
        group->GetItemAt(index)->SetItemInfo(info);
    }
    ASSERT_TRUE(testhelp::RunQueue());
    for (unsigned index = 0; index < 2; ++index) EXPECT_EQ(Ending(group->GetItemAt(index)), "Done");

    // Nobody begins to record with a whole picture.
    std::string const all = support::ReadFile(film);
    // Leaves out the first third, rounded down to a full packet of 188 bytes, so that the stream
    // begins cleanly as a stream but in the middle of a group of pictures.
    support::WriteFile(folder / "recording.ts", all.substr(all.size() / 3 / 188 * 188));
    // The pictures that cannot be decoded at the start must give no warning, whether the output
    // takes the pictures or the sound alone.
    for (Wanted const& wanted : {Wanted{folder / "c.mp4"}, {folder / "c.mp3", SmallPreset("mp3")}}) {
        auto const recording = AddFile(folder / "recording.ts", {wanted})->GetItemAt(0);
        ASSERT_TRUE(testhelp::RunQueue());
        EXPECT_EQ(Ending(recording), "Done");
    }
}

// A camera that was switched on late, and a recording that waits long for its first whole picture.
TEST(BadDays, PicturesThatBeginLateAreNoDamage) {
    support::TempFolder const folder;
    // With this set, anything taken for damage would make the item fail and not just add a
    // warning.
    RWT::foundation::CPreferences::GetInstance()->Set(RWT::foundation::sPrefStopOnDecodeErrors, true);
    std::vector<IBatchItemRef> items;
    for (std::string const name : {"late.mp4", "late.mkv", "late.ts"}) {
        // Twelve seconds at 5 pictures are 60, with whole ones at number 0 and number 50 and none
        // elsewhere, as the search for changes of scene is off. The filter drops numbers 0 to 49.
        // What is left begins after ten seconds with a whole picture and has ten pictures, while
        // the sound begins at once.
        std::string const film = support::MakeClip(
            name, {"-f", "lavfi", "-i", "testsrc2=d=12:s=64x36:r=5", "-f", "lavfi", "-i", "sine=d=12", "-c:v",
                   "libx264", "-g", "50", "-sc_threshold", "0", "-bsf:v", "noise=drop=lt(n\\,50)"});
        items.push_back(AddFile(film, {{folder / name + ".mp4"}})->GetItemAt(0));
        items.push_back(AddFile(film, {{folder / name + ".mp3", SmallPreset("mp3")}})->GetItemAt(0));
    }
    ASSERT_TRUE(testhelp::RunQueue());
    for (IBatchItemRef const& item : items) EXPECT_EQ(Ending(item), "Done") << ToUTF8(item->GetOutputPath());
    // The ten pictures that exist must be there. More are allowed, since the ten seconds before
    // them may be filled.
    for (char const* name : {"late.mp4.mp4", "late.mkv.mp4", "late.ts.mp4"})
        EXPECT_GE(CountFrames(folder / name), 10) << name;
}

// Phones and screen recorders take pictures when they can. The live picture has to show two of them within one of the
// steps in which the film counts.
TEST(BadDays, UnevenPicturesAreNoDamage) {
    support::TempFolder const folder;
    // At 8 pictures a second one step is 125 milliseconds. Picture 0 comes at 0 + 62 + 2 = 64,
    // picture 1 at 125 + 62 - 2 = 185, picture 2 at 314 and picture 3 at 435. Rounded to the
    // nearest step the first two both fall on step 1, none on step 2, and the next two on step 3.
    // The options behind it keep these times from being evened out by the encoder.
    std::string const film =
        support::MakeClip("uneven.mkv", {"-f", "lavfi", "-i", "testsrc2=d=3:s=320x180:r=8", "-vf",
                                         "settb=1/1000,setpts=if(N\\,N*125+62+if(mod(N\\,2)\\,-2\\,2))", "-fps_mode",
                                         "passthrough", "-enc_time_base", "1/1000", "-c:v", "libx264"});
    auto const item = AddFile(film, {{folder / "film.mp4"}})->GetItemAt(0);
    testhelp::SetRealTime(true);
    // This expectation does not leave the test when it fails, so the line after it is reached and
    // real time is switched off again.
    EXPECT_TRUE(testhelp::RunQueue());
    testhelp::SetRealTime(false);
    EXPECT_EQ(Ending(item), "Done");
}

// A cover that is no PNG, and a title in letters of no known kind. The song is whole.
TEST(BadDays, WhatIsWrittenBesideASoundIsNoDamage) {
    support::TempFolder const folder;
    // Sound with a picture attached as its cover. The letter in the title is not ASCII, so in a
    // tag of this version it is written as UTF-16 with a mark of byte order in front, which the
    // test looks for below.
    std::string song = support::ReadFile(support::MakeClip("song.mp3", {"-f",
                                                                        "lavfi",
                                                                        "-i",
                                                                        "sine=d=1",
                                                                        "-f",
                                                                        "lavfi",
                                                                        "-i",
                                                                        "testsrc=d=1:s=64x64:r=1",
                                                                        "-map",
                                                                        "0",
                                                                        "-map",
                                                                        "1",
                                                                        "-c:v",
                                                                        "png",
                                                                        "-disposition:v",
                                                                        "attached_pic",
                                                                        "-id3v2_version",
                                                                        "3",
                                                                        "-metadata",
                                                                        "title=\u00DC"}));
    // The first is the signature that makes the cover a PNG, the second the mark that tells how
    // the title is written.
    for (std::string const part : {"\x89PNG", "\xFF\xFE"}) {
        std::size_t const place = song.find(part);
        // Without the place the replacement would throw, and the test would tell nothing about the
        // song.
        ASSERT_NE(place, song.npos);
        // As many letters are put in as bytes are taken out, so the sizes told in the tag stay
        // right and the sound begins where it did.
        song.replace(place, part.size(), part.size(), 'x');
    }
    support::WriteFile(folder / "song.mp3", song);
    // The song has to pass without a warning by default, and also when damage is set to stop the
    // encode.
    for (bool const stops : {false, true}) {
        RWT::foundation::CPreferences::GetInstance()->Set(RWT::foundation::sPrefStopOnDecodeErrors, stops);
        for (char const* format : {"mp3", "wav", "h264"}) {
            auto const item = AddFile(folder / "song.mp3", {{folder / "out." + format, SmallPreset(format)}});
            ASSERT_TRUE(testhelp::RunQueue());
            EXPECT_EQ(Ending(item->GetItemAt(0)), "Done") << format;
        }
    }
}

// The one without pictures does not mind.
TEST(BadDays, ASoundThatSharesTheRunHidesNoLostPictures) {
    support::TempFolder const folder;
    // One group with two outputs of the same source. The first needs the sound alone; the message
    // about the pictures must reach the second and not be lost because its neighbour succeeded.
    auto const group = AddFile(WithoutFirstPicture(), {{folder / "a.mp3", SmallPreset("mp3")}, {folder / "a.mp4"}});
    ASSERT_TRUE(testhelp::RunQueue());
    EXPECT_EQ(Ending(group->GetItemAt(0)), "Done");
    EXPECT_THAT(Ending(group->GetItemAt(1)), HasSubstr("None of its pictures can be read"));
}

// The film is whole, but old players may stumble over it. That is no fault of the source.
TEST(BadDays, AMaximumThatIsTooLow) {
    support::TempFolder const folder;
    // Ten pictures, each point of which has a random brightness. Noise can hardly be compressed,
    // so these pictures need far more than a low maximum allows.
    std::string const noise = support::MakeClip("noise.mkv", {"-f", "lavfi", "-i", "nullsrc=d=0.4:s=720x576:r=25",
                                                              "-vf", "geq=random(1)*255:128:128", "-c:v", "ffv1"});
    EncoderHost::IPresetRef const preset = SmallPreset("mpeg2");
    // Takes the frame size out of the preset, so that it does not ask for a size of its own that
    // would need fewer bits.
    for (char const* id : {"video.width", "video.height"}) preset->GetParams()->Set(id, {});
    for (char const* id : {"video.bitrate", "video.max"}) preset->GetParams()->Set(id, "1");
    auto const item = AddFile(noise, {{folder / "a.mpg", preset}})->GetItemAt(0);
    ASSERT_TRUE(testhelp::RunQueue());
    EXPECT_EQ(Ending(item),
              "DoneWithWarnings: noise.mkv: Some pictures need more than the maximum bitrate. Allow a higher one, or "
              "choose a smaller frame size.");
}

TEST(BadDays, AProjectWithMissingMedia) {
    support::TempFolder const folder;
    BE::IMediaInfoRef form;
    ASSERT_EQ(BE::ReadMediaInfo(ToUTF16(support::PlainClip()), form), 0);
    ::Ref<BE::IProject> const project = BE::CreateProject(u"Film");
    // Half a second of a clip that exists, then half a second of a file that was never there. The
    // message has to name the second and not the project.
    project->AddSequence(
        BE::SequenceFactory::CreateSequence(u"Film", form,
                                            {{ToUTF16(support::PlainClip()), {}, TickTime::FromSeconds(0.5)},
                                             {ToUTF16(folder / "gone.mov"), {}, TickTime::FromSeconds(0.5)}}));
    unsigned found = 0;
    std::vector<IBatchItemGroupRef> groups;
    ASSERT_EQ(CreateBatchGroupsFromFNKProject(project, {}, {}, found, groups), 0);
    AddOutputs(groups.at(0), {{folder / "a.mp4"}});
    // The groups made from the project are not in the queue yet. The output is added first, so
    // that there is an item to run.
    GetBatchInstance()->AddItemGroup(groups[0]);
    auto const item = groups[0]->GetItemAt(0);
    ASSERT_TRUE(testhelp::RunQueue());
    EXPECT_EQ(Ending(item), "Failed: gone.mov: The file could not be found.");

    // The same item and the same missing file: with this preference it is passed over instead of
    // failing. ResetStatus makes it ready for another run.
    RWT::foundation::CPreferences::GetInstance()->Set(RWT::foundation::sSkipOfflineMediaSources, true);
    item->ResetStatus();
    ASSERT_TRUE(testhelp::RunQueue());
    EXPECT_THAT(Ending(item), StartsWith("Skipped: gone.mov"));

    // Now the file is there but holds no film. The preference is still set, yet it speaks of
    // missing files alone, so the item has to fail again.
    support::WriteFile(folder / "gone.mov", "no film");
    item->ResetStatus();
    ASSERT_TRUE(testhelp::RunQueue());
    EXPECT_EQ(Ending(item), "Failed: gone.mov: The file has no picture or sound that can be read.");
}

TEST(BadDays, StrangeNames) {
    support::TempFolder const folder;
    // Names that mean something elsewhere: patterns for numbers, quotes, the look of an option,
    // the signs that separate parts of a filter or a list, a line break, bytes that can never be
    // UTF-8, and letters outside ASCII. A name that is passed on without care would be changed or
    // cut in one of these places.
    std::vector<std::string> const titles{"two  blanks",        "take #3",      "@1 %d %03d",
                                          "'quoted' \"twice\"", "-y",           "line\nbreak",
                                          "\xff\xfe no text",   "a:b|c;d=e\\f", "\xc3\xa4\xe6\xbc\xa2[x]{y}"};
    std::vector<std::string> names;
    std::vector<IBatchItemRef> items;
    for (std::string const& title : titles) {
        // The slash binds more tightly than the plus, so the ending is joined to the full path.
        fs::copy(support::PlainClip(), folder / title + ".mp4");
        items.push_back(AddFile(folder / title + ".mp4", {{folder / title + " out.mp4"}})->GetItemAt(0));
        names.push_back(title + ".mp4");
        names.push_back(title + " out.mp4");
    }
    ASSERT_TRUE(testhelp::RunQueue());
    for (std::size_t index = 0; index < items.size(); ++index) EXPECT_EQ(Ending(items[index]), "Done") << titles[index];
    // The names on the disk have to be the same byte for byte, those of the sources included.
    // Their order does not matter here.
    EXPECT_THAT(Names(folder.Path()), UnorderedElementsAreArray(names));
}

TEST(BadDays, ANameThatTheDiskRefuses) {
    support::TempFolder const folder;
    // With the ending it is 304 bytes long, more than the 255 that the usual file systems of Linux
    // take. The text has to name this output, as the source is in order.
    std::string const name = std::string(300, 'a') + ".mp4";
    auto const item = AddFile(support::PlainClip(), {{folder / name}})->GetItemAt(0);
    ASSERT_TRUE(testhelp::RunQueue());
    EXPECT_EQ(Ending(item), "Failed: " + name + ": File name too long");
}

// Neither a source nor another result is ever lost, whatever the user agreed to replace.
TEST(BadDays, NamesThatAreTaken) {
    support::TempFolder const folder;
    // Existing results are now to be replaced instead of getting a number. The cases below are
    // those in which a number has to come anyway.
    RWT::foundation::CPreferences::GetInstance()->Set(RWT::foundation::sIncrementOutputFilePath, false);
    for (char const* name : {"source.mp4", "OTHER.MP4"}) fs::copy(support::PlainClip(), folder / name);
    support::WriteFile(folder / "old.mp4", "old");
    // A result written through this link would land in the source.
    fs::create_symlink("source.mp4", folder / "link.mp4");
    std::string const source = support::ReadFile(folder / "source.mp4");
    // Expected in this order: source_1, then same and same_1 for the two that want one name, old
    // in place of the old file, link_1, SOURCE_1, and other_1 because OTHER.MP4 is a source of the
    // next group. The comparison with sources does not look at capital letters. The second group
    // adds the third wish for same.mp4, hence same_2.
    auto const first = AddFile(folder / "source.mp4", {{folder / "source.mp4"},
                                                       {folder / "same.mp4"},
                                                       {folder / "same.mp4"},
                                                       {folder / "old.mp4"},
                                                       {folder / "link.mp4"},
                                                       {folder / "SOURCE.mp4"},
                                                       {folder / "other.mp4"}});
    auto const second = AddFile(folder / "OTHER.MP4", {{folder / "same.mp4"}});
    // The consent is given for every output as well, so that the numbers cannot come from a
    // missing one.
    for (auto const& group : {first, second})
        for (unsigned index = 0; index < group->GetItemCount(); ++index)
            group->GetItemAt(index)->SetReplaceExisting(true);
    ASSERT_TRUE(testhelp::RunQueue());

    EXPECT_EQ(support::ReadFile(folder / "source.mp4"), source);
    EXPECT_NE(support::ReadFile(folder / "old.mp4"), "old");
    EXPECT_THAT(Names(folder.Path()),
                ElementsAre("OTHER.MP4", "SOURCE_1.mp4", "link.mp4", "link_1.mp4", "old.mp4", "other_1.mp4", "same.mp4",
                            "same_1.mp4", "same_2.mp4", "source.mp4", "source_1.mp4"));
    // The item has to tell the name that was really used, not the one that was asked for.
    EXPECT_EQ(ToUTF8(first->GetItemAt(0)->GetOutputPath()), folder / "source_1.mp4");
}

TEST(BadDays, StillsThatAreThereAlready) {
    support::TempFolder const folder, others;
    // A single file in the range of the coming numbers is enough: the whole sequence must move to
    // b_1 and not leave a gap or replace the one picture.
    support::WriteFile(others / "b_00007.png", "somebody's");
    auto const other = AddFile(support::PlainClip(), {{others / "b.png", SmallPreset("png")}})->GetItemAt(0);
    auto const item = AddFile(support::PlainClip(), {{folder / "a.png", SmallPreset("png")}})->GetItemAt(0);
    // The first round writes 25 pictures as a_00001 and so on, the second as many as a_1_00001 and
    // so on, which makes the 50 files. The other item is not reset and therefore runs in the first
    // round alone.
    for (int run = 0; run < 2; ++run) {
        item->ResetStatus();
        ASSERT_TRUE(testhelp::RunQueue());
        EXPECT_EQ(Ending(item), "Done");
    }
    EXPECT_EQ(Names(folder.Path()).size(), 50u);
    // The list belongs to the last run and does not grow with each one.
    EXPECT_EQ(item->GetOutputFileList().size(), 25u);
    EXPECT_EQ(ToUTF8(item->GetOutputFileList().at(0)), folder / "a_1_00001.png");
    EXPECT_EQ(ToUTF8(other->GetOutputPath()), others / "b_1.png");
}

// The pictures end with the extension of their format, not with that of the chosen name.
TEST(BadDays, StillsOfANameWithAnotherEndingAreThereAlready) {
    for (char const* name : {"a.PNG", "a.mp4", "a"}) {
        SCOPED_TRACE(name);
        support::TempFolder const folder;
        auto const item = AddFile(support::PlainClip(), {{folder / name, SmallPreset("png")}})->GetItemAt(0);
        // After the first round no file has the chosen name itself, only the numbered pictures
        // made from it. A look for the chosen name would find nothing, and the second round would
        // write over the first.
        for (char const* first : {"a_00001.png", "a_1_00001.png"}) {
            item->ResetStatus();
            ASSERT_TRUE(testhelp::RunQueue());
            EXPECT_EQ(Ending(item), "Done");
            EXPECT_EQ(ToUTF8(item->GetOutputFileList().at(0)), folder / first);
        }
    }
}

TEST(BadDays, AShorterSequenceReplacesTheWholeOldOne) {
    support::TempFolder const folder;
    RWT::foundation::CPreferences::GetInstance()->Set(RWT::foundation::sIncrementOutputFilePath, false);
    // The 31 old pictures have five digits like the new ones: 10 becomes a_00010.png.
    for (int number = 10; number <= 40; ++number)
        support::WriteFile(folder / "a_000" + std::to_string(number) + ".png", "old");
    // A date, and no picture of the sequence.
    support::WriteFile(folder / "a_20260101.png", "somebody's");
    AddFile(support::PlainClip(), {{folder / "a.png", SmallPreset("png")}});
    ASSERT_TRUE(testhelp::RunQueue());
    // 25 new pictures and the one foreign file. Of the old sequence, 10 to 25 are replaced, and 26
    // to 40 have to go as well, or they would look like the end of the new one.
    EXPECT_EQ(Names(folder.Path()).size(), 26u);
    EXPECT_EQ(support::ReadFile(folder / "a_20260101.png"), "somebody's");
}

// A number follows the name that was meant, never another number, unless that is part of the source's name.
TEST(BadDays, ResultsThatAreEncodedAgain) {
    support::TempFolder const folder;
    std::vector<IBatchItemRef> items;
    for (char const* name : {"clip.mp4", "take_1.mp4"}) {
        fs::copy(support::PlainClip(), folder / name);
        // With an empty wish the name comes from the source, whose own name is taken. So the first
        // result already has a number.
        items.push_back(AddFile(folder / name, {{}})->GetItemAt(0));
    }
    items.push_back(AddFile(support::PlainClip(), {{folder / "my film.mp4"}})->GetItemAt(0));
    for (int run = 0; run < 3; ++run) {
        // By the second round the item tells the numbered path of the first. The next number has
        // to follow the original wish: clip_1 is followed by clip_2 and not by clip_1_1.
        for (auto const& item : items) item->ResetStatus();
        ASSERT_TRUE(testhelp::RunQueue());
    }
    // The number in take_1 is part of the source's name and stays, so its results are take_1_1 to
    // take_1_3. The film with a name of its own has no file in its way at first and begins without
    // a number, which leaves it one number behind the others.
    EXPECT_THAT(Names(folder.Path()),
                ElementsAre("clip.mp4", "clip_1.mp4", "clip_2.mp4", "clip_3.mp4", "my film.mp4", "my film_1.mp4",
                            "my film_2.mp4", "take_1.mp4", "take_1_1.mp4", "take_1_2.mp4", "take_1_3.mp4"));
}

// Two seconds whose title the tests look for again, in the tags of the result or in its sidecar.
std::string TitledClip() {
    return support::MakeClip("titled.mp4", {"-i", TwoSeconds(), "-c", "copy", "-metadata", "title=Holiday"});
}
// Adds the sidecar to whatever options the item has. The settings are changed in a local copy and
// do nothing until they are given back to the item.
void WantSidecar(IBatchItemRef item) {
    MetadataSettings settings = item->GetMetadataSettings();
    settings.options |= EncoderHost::kMetadata_Sidecar;
    item->SetMetadataSettings(settings);
}

// It may have been there to keep something private, so nothing goes into the film.
TEST(BadDays, AnExportTemplateThatIsGone) {
    support::TempFolder const folder;
    auto const item = AddFile(TitledClip(), {{folder / "a.mp4"}})->GetItemAt(0);
    MetadataSettings settings = item->GetMetadataSettings();
    // A path that does not exist. The warning names the template without its folder and ending.
    settings.exportTemplate = u"/gone/For Anna.xmp";
    item->SetMetadataSettings(settings);
    ASSERT_TRUE(testhelp::RunQueue());
    EXPECT_THAT(Ending(item), AllOf(StartsWith("DoneWithWarnings: a.mp4: "), HasSubstr("missing: For Anna")));
    // The source has a title, and without a template it could have been taken over. With a
    // template that cannot be read it has to be left out.
    EXPECT_EQ(hosttest::ProbeFile(folder / "a.mp4").format["tag:title"], "");
}

TEST(BadDays, FilesThatComeWhileItIsEncoded) {
    support::TempFolder const folder;
    // Keeps the encode going long enough for the files below to appear before it ends.
    testhelp::SetRealTime(true);
    auto const group = AddFile(
        TitledClip(), {{folder / "film.mp4"}, {folder / "stills.png", SmallPreset("png")}, {folder / "told.mp4"}});
    WantSidecar(group->GetItemAt(2));
    Encoder()->Start();
    ASSERT_TRUE(RunUntilProgress());
    // One file for each kind of name: that of a film, that of one picture out of a sequence, and
    // that of a sidecar whose film has its name still free.
    std::vector<std::string> const others{folder / "film.mp4", folder / "stills_00007.png", folder / "told.xmp"};
    // The names were free when the encode began. They are taken between its start and the moment
    // when the results get their final names, so a check at the start alone would not do.
    for (std::string const& other : others) support::WriteFile(other, "somebody's");
    ASSERT_TRUE(testhelp::RunQueue());

    for (std::string const& other : others) EXPECT_EQ(support::ReadFile(other), "somebody's") << other;
    EXPECT_EQ(CountFrames(folder / "film_1.mp4"), 50);
    EXPECT_EQ(ToUTF8(group->GetItemAt(1)->GetOutputPath()), folder / "stills_1.png");
    auto names = Names(folder.Path());
    // Removes the fifty pictures, which are numbered from 00001 to 00050, so that the few other
    // names can be compared one by one.
    std::erase_if(names, [](std::string const& name) { return name.starts_with("stills_1_000"); });
    // Nothing stood in the way of told.mp4 itself, but it moves to told_1 together with its
    // sidecar, as the two belong to each other by name.
    EXPECT_THAT(names,
                ElementsAre("film.mp4", "film_1.mp4", "stills_00007.png", "told.xmp", "told_1.mp4", "told_1.xmp"));
    EXPECT_EQ(group->GetItemAt(1)->GetOutputFileList().size(), 50u);
}

// The sidecar of an older result goes with it, that of a source never.
TEST(BadDays, SidecarsThatAreThereAlready) {
    support::TempFolder const folder;
    RWT::foundation::CPreferences::GetInstance()->Set(RWT::foundation::sIncrementOutputFilePath, false);
    support::WriteFile(folder / "old.mp4", "old");
    support::WriteFile(folder / "old.xmp", "old");
    fs::copy(TitledClip(), folder / "source.mov");
    support::WriteFile(folder / "source.xmp", "my notes");
    // The first output may replace both old files. The name of the second is free, but its sidecar
    // would be source.xmp, which belongs to source.mov. So film and sidecar both become source_1.
    auto const group = AddFile(folder / "source.mov", {{folder / "old.mp4"}, {folder / "source.mp4"}});
    for (unsigned index : {0, 1}) WantSidecar(group->GetItemAt(index));
    ASSERT_TRUE(testhelp::RunQueue());
    EXPECT_EQ(support::ReadFile(folder / "source.xmp"), "my notes");
    EXPECT_THAT(support::ReadFile(folder / "old.xmp"), HasSubstr("Holiday"));
    EXPECT_THAT(Names(folder.Path()),
                ElementsAre("old.mp4", "old.xmp", "source.mov", "source.xmp", "source_1.mp4", "source_1.xmp"));
}

TEST(BadDays, OneOutputThatCannotBeWritten) {
    support::TempFolder const folder;
    // Not even root can make a folder in /proc, so the first output has no place to go. The
    // folders of the second do not exist yet and have to be made. Both belong to one group, and
    // the failure of one must not cost the other.
    auto const group = AddFile(support::PlainClip(), {{"/proc/none/a.mp4"}, {folder / "made/on the way/b.mp4"}});
    ASSERT_TRUE(testhelp::RunQueue());
    EXPECT_THAT(Ending(group->GetItemAt(0)), StartsWith("Failed: /proc/none: "));
    EXPECT_EQ(Ending(group->GetItemAt(1)), "Done");
}

TEST(BadDays, OutputsForAFullDiskWaitAndTheOthersGoOn) {
    support::SmallDisk const disk;
    if (!disk.IsThere()) GTEST_SKIP() << "only root can mount a small disk";
    support::TempFolder const folder;
    // Too long for the small disk. The first output of the next group wants the same disk, the
    // second another one.
    auto const group = AddFile(LongClip("long.mp4"), {{disk / "a.mp4"}});
    auto const next = AddFile(support::PlainClip(), {{disk / "made/on the way/b.mp4"}, {folder / "b.mp4"}});
    // Gathers the texts of the warnings that are shown to the user. Other messages at this station
    // give an empty text.
    News const warnings(ML::kExportWarningDialogStation, [](ZKL::Message const& message) -> std::string {
        auto* warning = message.As<ML::ShowExportWarningDialog>();
        return warning ? ToUTF8(warning->text) : "";
    });
    ASSERT_TRUE(testhelp::RunQueue());
    // The condition is never met, so this just lets the main thread work for a moment. Warnings
    // that are still on their way arrive, a second one too if there were one.
    RunMainThreadUntil([] { return false; }, 50);
    EXPECT_EQ(Ending(group->GetItemAt(0)), "Failed: a.mp4: The disk is full.");
    EXPECT_THAT(warnings.heard, ElementsAre("a.mp4: The disk is full."));
    // It has not been tried and has not failed: it waits until the queue is started again.
    EXPECT_EQ(Ending(next->GetItemAt(0)), "Ready");
    EXPECT_EQ(Ending(next->GetItemAt(1)), "Done");
    // What was written before the disk was full is gone, and the folders for the waiting output
    // have not been made.
    EXPECT_THAT(Names(disk.Path()), IsEmpty());
    // There is room for this one, and the user tries again.
    ASSERT_TRUE(testhelp::RunQueue());
    EXPECT_EQ(Ending(next->GetItemAt(0)), "Done");
}

// The result would fit, but its subtitles pass through a small file in between.
TEST(BadDays, AFullDiskForTemporaryFilesCostsNoSubtitles) {
    support::SmallDisk const disk;
    if (!disk.IsThere()) GTEST_SKIP() << "only root can mount a small disk";
    support::TempFolder const folder;
    // One subtitle of 131072 letters, which makes the file in between large while the film stays
    // small.
    support::WriteFile(folder / "film.srt", "1\n00:00:01,000 --> 00:00:02,000\n" + std::string(1 << 17, 'x') + "\n");
    support::RunProgram({"ffmpeg", "-v", "error", "-i", TwoSeconds(), "-i", folder / "film.srt", "-c", "copy", "-c:s",
                         "srt", folder / "film.mkv"});
    auto const item = AddFile(folder / "film.mkv", {{folder / "a.mp4"}})->GetItemAt(0);
    auto const without = AddFile(TwoSeconds(), {{folder / "b.mp4"}})->GetItemAt(0);
    std::string const usual = fs::temp_directory_path();
    // The folder for the results and the source was made before, so it lies on the usual disk.
    // Temporary files made from now on go to the small one.
    setenv("TMPDIR", disk.Path().c_str(), 1);
    // The two items are started by the automation and not by RunQueue. It has to go on to the
    // second after the first has failed, and the test waits for that second one.
    item->SetStatus(kStatus_Automatic);
    without->SetStatus(kStatus_Automatic);
    Encoder()->SetAutomation(true);
    RunMainThreadUntil([&] { return without->GetStatus() == kStatus_Done; }, 5000);
    EXPECT_THAT(Ending(item), AllOf(StartsWith("Failed: " + disk.Path()), HasSubstr("subtitles0.ass: No space")));
    EXPECT_EQ(Ending(without), "Done");
    Encoder()->SetAutomation(false);
    // The tests that follow need the usual folder, as the small disk goes away with this test.
    setenv("TMPDIR", usual.c_str(), 1);
}

TEST(BadDays, NoEncoderInstalled) {
    support::TempFolder const folder;
    // The file is looked for when the encode starts, and the error has to tell which program was
    // meant.
    testhelp::SetProgram(File(u"/no/such/ffmpeg"));
    auto const item = AddFile(support::PlainClip(), {{folder / "a.mp4"}})->GetItemAt(0);
    ASSERT_TRUE(testhelp::RunQueue());
    EXPECT_EQ(Ending(item), "Failed: plain.mp4: /no/such/ffmpeg cannot be started. Is it installed?");
}

// A second program, which is killed. It must not share threads with this one, so it is made before anything runs.
template <class F> pid_t StartProgram(F&& run) {
    // The parent gets the number of the child and goes on with the test, while the child goes on
    // with run.
    pid_t const child = fork();
    if (child) return child;
    run();
    // The child must not return into the test: it would run the remaining ones a second time, and
    // leaving the scope would destroy objects such as the temporary folder, which the parent still
    // uses. This call ends it without any of that.
    _exit(0);
}
// SIGKILL cannot be caught, so the program has no chance to clean up. Waiting for it makes sure
// that it is really gone before the test looks at what it left behind.
void Kill(pid_t child) {
    kill(child, SIGKILL);
    waitpid(child, nullptr, 0);
}

TEST(BadDays, TheProgramIsKilledWhileItEncodes) {
    support::TempFolder const folder;
    // Settled before the fork, so both processes know the same clip and the same paths.
    std::string const clip = TwoSeconds(), queue = folder / "queue.xml", output = folder / "out/a.mp4";
    pid_t const program = StartProgram([&] {
        testhelp::SetRealTime(true);
        AddFile(clip, {{output}, {folder / "out/b.mp4"}});
        GetBatchInstance()->Save(ToUTF16(queue));
        testhelp::RunQueue();
    });
    // Two hidden folders, one for each output.
    auto const begun = [&] { return fs::exists(folder / "out") && Names(folder / "out").size() == 2; };
    // The child cannot tell the parent how far it is, so the parent watches the folder for what
    // the encode makes there.
    ASSERT_TRUE(RunMainThreadUntil(begun, 20000));
    // Some more time, so that the kill falls into the encode and not into its preparation.
    RunMainThreadUntil([] { return false; }, 300);
    Kill(program);

    // Its ffmpeg has died with it: nothing writes there any more.
    auto const writes = [&] {
        // The command line of an ffmpeg that writes there contains the path of the folder. The
        // arguments in this file are separated by zero bytes, which a search in a string passes
        // over.
        for (auto const& process : fs::directory_iterator("/proc")) {
            std::string const file = process.path() / "cmdline";
            // A process may end between the listing and the look at it, and not every entry in
            // /proc is a process.
            if (fs::exists(file) && support::ReadFile(file).find(folder / "out") != std::string::npos) return true;
        }
        return false;
    };
    EXPECT_TRUE(RunMainThreadUntil([&] { return !writes(); }, 2000));

    ASSERT_EQ(GetBatchInstance()->Load(ToUTF16(queue)), 0);
    // Loading the queue alone has to clear away the hidden folders of its outputs. No encode has
    // been started yet.
    EXPECT_TRUE(RunMainThreadUntil([&] { return Names(folder / "out").empty(); }, 5000));
    ASSERT_TRUE(testhelp::RunQueue());
    // The results have the names that were wanted, without a number, because the killed run had
    // put nothing under them.
    EXPECT_THAT(Names(folder / "out"), ElementsAre("a.mp4", "b.mp4"));
    EXPECT_EQ(CountFrames(output), 50);
}

// One that had no queue to come back to.
TEST(BadDays, WhatAKilledProgramLeftGoesWithTheNextEncode) {
    support::TempFolder const folder;
    // A hidden folder such as a run leaves when it is killed. The result below has another name,
    // and no queue is loaded that would know this folder.
    fs::create_directories(folder / ".reelwright-C44F3CA8-7B5B-4995-A51D-A8D0E0064C08/out");
    support::WriteFile(folder / ".reelwright-C44F3CA8-7B5B-4995-A51D-A8D0E0064C08/out/a.mp4", "half a film");
    AddFile(support::PlainClip(), {{folder / "b.mp4"}});
    ASSERT_TRUE(testhelp::RunQueue());
    EXPECT_THAT(Names(folder.Path()), ElementsAre("b.mp4"));
}

// As when the drive of the result has been away for a moment.
TEST(BadDays, AnInterruptedEncodeBeginsAnew) {
    support::TempFolder const folder;
    std::string const out = folder / "out", before = folder / "before";
    testhelp::SetRealTime(true);
    // The clip of the support library, not that of the function LongClip above.
    auto const item = AddFile(support::LongClip(), {{out + "/a.mp4"}})->GetItemAt(0);
    Encoder()->Start();
    ASSERT_TRUE(RunUntilProgress());
    // The second attempt need not be slow: the moment that had to be met has been.
    testhelp::SetRealTime(false);
    // The unfinished files move away with the folder, and an empty one takes its place. The path
    // still leads somewhere, but not to what the encode had begun.
    fs::rename(out, before);
    fs::create_directory(out);
    ASSERT_TRUE(testhelp::RunQueue());
    EXPECT_EQ(Ending(item), "Done");
    EXPECT_GE(CountFrames(out + "/a.mp4"), 150);
    // The item has begun again in the new folder, and the remains in the old one have to be gone
    // as well, although the path to them has changed.
    EXPECT_THAT(Names(before), IsEmpty());
}

// A dead drive has held up a run that was stopped, until the next run of the same output works there too.
TEST(BadDays, AStoppedRunTakesNothingFromTheNextOne) {
    support::TempFolder const folder;
    Guid const output = Guid::CreateUnique();
    // Both objects are for the same output in the same folder, as when the next run begins before
    // the stopped one has let go.
    auto stopped = std::make_unique<WorkFolder>(Dir(ToUTF16(folder.Path())), output);
    WorkFolder const next(Dir(ToUTF16(folder.Path())), output);
    EXPECT_TRUE(stopped->GetResults().Exists());
    // The destruction of the first cleans up after itself. The folder that the second works in has
    // to survive that.
    stopped.reset();
    EXPECT_TRUE(next.GetResults().Exists());
}

TEST(BadDays, AFilmThatTheDiskDoesNotKeepHasFailed) {
    support::TempFolder const folder;
    auto const item = AddFile(support::PlainClip(), {{folder / "a.mp4"}})->GetItemAt(0);
    // The encode itself succeeds. The failure comes when the finished film is to be kept, so it
    // must not get its final name before that.
    sKeepsNothing = true;
    ASSERT_TRUE(testhelp::RunQueue());
    // Taken back before the checks, so that the rest of the process can keep its files again.
    sKeepsNothing = false;
    EXPECT_EQ(Ending(item), "Failed: plain.mp4: a.mp4: Input/output error");
    EXPECT_THAT(Names(folder.Path()), IsEmpty());
}

TEST(BadDays, WhatIsStoppedWhileASlowDiskKeepsItNeverAppears) {
    support::TempFolder const folder;
    // The rule holds for both presets, however the result comes about.
    for (auto const& preset : {SmallPreset(), CopyPreset(folder.Path(), false)}) {
        AddFile(support::PlainClip(), {{folder / "a.mp4", preset}});
        sIsSlow = true;
        // Has to be cleared before the start, because it is still up from the calls of fsync in
        // the round before or in an earlier test.
        sIsAwaited = false;
        Encoder()->Start();
        // Now the film is written and waits for the disk, and it has no final name yet. The stop
        // falls exactly into this gap.
        ASSERT_TRUE(RunMainThreadUntil([] { return sIsAwaited.load(); }));
        Encoder()->Stop(true);
        // Lets the waiting call return with success. Even then the film must not be given its
        // name, as it was stopped before.
        sIsSlow = false;
        EXPECT_TRUE(RunMainThreadUntil([&] { return Names(folder.Path()).empty(); }));
    }
}

TEST(BadDays, ADriveThatWasTakenOffKeepsNothingHidden) {
    support::TempFolder const drive, place;
    // The folder of the drive is now seen at the second place too, so the test can take the place
    // away and still look at what is on the drive.
    if (mount(drive.Path().c_str(), place.Path().c_str(), "", MS_BIND, "") != 0) GTEST_SKIP() << "only root can mount";
    auto work = std::make_unique<WorkFolder>(Dir(ToUTF16(place.Path())), Guid::CreateUnique());
    // The place no longer leads to the drive, while files and folders that are held open there
    // stay usable.
    umount2(place.Path().c_str(), MNT_DETACH);
    EXPECT_THAT(Names(drive.Path()), testing::SizeIs(1));
    // The path the object was made with now ends in an empty folder. To clear the drive it must
    // have held on to its folder by more than that path.
    work.reset();
    EXPECT_THAT(Names(drive.Path()), IsEmpty());
}

TEST(BadDays, TheProgramIsKilledWhileItSaves) {
    support::TempFolder const folder;
    std::string const clip = support::PlainClip(), queue = folder / "queue.xml";
    pid_t const program = StartProgram([&] {
        // Five sources with 200 outputs each are 1000 items. The file becomes large and takes time
        // to write, which makes it likely that the kill falls into the middle of it.
        std::vector<Wanted> const outputs(200, Wanted{folder / "a.mp4"});
        for (int source = 0; source < 5; ++source) AddFile(clip, outputs);
        // Does not end by itself; the child saves over the same file until it is killed.
        for (;;) GetBatchInstance()->Save(ToUTF16(queue));
    });
    ASSERT_TRUE(RunMainThreadUntil([&] { return fs::exists(queue); }, 20000));
    // The first file is there and many more follow it, so the kill meets a save that replaces an
    // older file.
    RunMainThreadUntil([] { return false; }, 237);
    Kill(program);
    ASSERT_EQ(GetBatchInstance()->Load(ToUTF16(queue)), 0);
    // Whichever save was the last to be finished, it has to be complete down to the last output of
    // the last source.
    ASSERT_EQ(GetBatchInstance()->GetItemGroupCount(), 5u);
    EXPECT_EQ(GetBatchInstance()->GetItemGroupAt(4)->GetItemCount(), 200u);
}
}  // namespace
