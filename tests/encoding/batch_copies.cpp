// Copies of sources, steps after the encode, and sources that are fetched first.
#include <gmock/gmock.h>

#include <algorithm>
#include <boost/algorithm/string/replace.hpp>
#include <filesystem>
#include <fstream>
#include <thread>

#include "platform/core/TestHelp.h"
#include "platform/core/qelcore/Threads.h"
#include "platform/encoding/RWTBatch/BatchFactory.h"
#include "platform/encoding/RWTBatch/Creators.h"
#include "platform/encoding/TestHelp.h"
#include "platform/encoding/foundation/LogFile.h"
#include "platform/encoding/foundation/PreferenceKeys.h"
#include "platform/encoding/foundation/Preferences.h"
#include "tests/encoding/BatchHelp.h"
#include "tests/support/Clips.h"
#include "tests/support/HeldSource.h"
#include "tests/support/HeldStep.h"
#include "tests/support/TestFolders.h"

namespace {
using namespace batch;
namespace fs = std::filesystem;
using namespace RWT::PostProcess;
using qelcore::testhelp::RunMainThreadUntil;
using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty, testing::StartsWith, testing::UnorderedElementsAre;

// Turns the messages of a run into short words, so that a test can compare their whole order at
// once. Copy failures carry their text, and a finished copy carries the state of its output at
// that moment. What the tests don't follow becomes an empty string, and the expected lists hold
// none of those.
std::string CopyNews(ZKL::Message const& message) {
    if (message.As<BatchItemIngestStarted>()) return "copy started";
    if (auto* copied = message.As<BatchItemIngestCompleted>()) return "copied, " + Ending(copied->item);
    if (auto* failed = message.As<BatchItemIngestFailed>()) return "copy failed: " + ToUTF8(failed->text);
    if (message.As<NewItemEncodeStartedMessage>()) return "encode started";
    if (message.As<EncodeCompleteMessage>()) return "complete";
    return "";
}

TEST(Copies, ComeBeforeTheEncode) {
    support::TempFolder const folder;
    std::string const clip = support::PlainClip();
    // The output has a path for its film and a preset that also copies the source to "card", so
    // one item must do both jobs in one run.
    auto const item = AddFile(clip, {{folder / "a.mp4", CopyPreset(folder / "card", true)}})->GetItemAt(0);
    News const news(Encoder()->GetStationID(), CopyNews);
    ASSERT_TRUE(testhelp::RunQueue());
    // The state is read while the message is being handled: the output counts as encoding from the
    // end of its copy, before the message that the encode has started.
    EXPECT_THAT(news.heard, ElementsAre("copy started", "copied, Encoding", "encode started", "complete"));
    EXPECT_EQ(Ending(item), "Done");
    EXPECT_EQ(support::ReadFile(folder / "card/plain.mp4"), support::ReadFile(clip));
    // The copy takes over the time of its source as well as its bytes. Other tests here set equal
    // or nearly equal times on purpose, because a time alone does not tell one film from another.
    EXPECT_EQ(fs::last_write_time(folder / "card/plain.mp4"), fs::last_write_time(clip));
    // Nothing else may be left in the folder, such as a half-made copy under a passing name.
    EXPECT_THAT(Names(folder.Path()), ElementsAre("a.mp4", "card"));
}

// They may be hundreds of gigabytes, and the user was told that only the film is made.
TEST(Copies, AreNotMadeOfTheFilesOfAProject) {
    support::TempFolder const folder;
    auto const group = AddFile(support::PlainClip(), {{folder / "a.mp4", CopyPreset(folder / "card", true)}});
    BE::IMediaInfoRef info;
    MF::BinaryData settings;
    BE::ISequenceRef sequence;
    // The sequence comes from the group's own creator, so the project below shows the very clip
    // that an ordinary source would have copied. The kind of source is all that differs.
    ASSERT_EQ(group->GetMediaCreator()->CreateMediaInfo(info, settings, sequence), 0);
    // The creator has to be exchanged before the queue runs, since the outputs were added for a
    // plain file and their preset still asks for copies.
    group->SetMediaCreator(::Ref<IMediaCreator>(new SequenceCreator(sequence)));
    ASSERT_TRUE(testhelp::RunQueue());
    EXPECT_EQ(Ending(group->GetItemAt(0)), "Done");
    // Not even the folder "card" is made, although the preset names it.
    EXPECT_THAT(Names(folder.Path()), ElementsAre("a.mp4"));
}

// Its outputs take turns, and one of them copies first.
TEST(Copies, CountForTheProgressOfTheirSource) {
    support::TempFolder const folder;
    // With outputs side by side, the progress at each end would depend on which one is faster, and
    // the fixed numbers below could not be expected.
    RWT::foundation::CPreferences::GetInstance()->Set(RWT::foundation::sKeyEnableParallelEncoding, false);
    AddFile(support::PlainClip(), {{folder / "a.mp4", CopyPreset(folder / "card", true)}, {folder / "b.mp4"}});
    News const news(Encoder()->GetStationID(), [](ZKL::Message const& message) -> std::string {
        auto* const progress = message.As<EncodingItemProgressMessage>();
        // Three moments count: the end of the copy, and the end of each of the two outputs.
        // Progress messages in between give an empty string.
        bool const ends = message.As<BatchItemIngestCompleted>() || (progress && progress->progress == 1);
        return ends ? std::to_string(int(Encoder()->GetProgress() * 100)) : "";
    });
    ASSERT_TRUE(testhelp::RunQueue());
    // Each output is worth half of the source. The first spends half of its share on the copy, so
    // the copy ends at 25, its film at 50, and the second output, which copies nothing, ends at
    // 100.
    EXPECT_THAT(news.heard, ElementsAre("25", "50", "100"));
}

// An output without a path for a film does nothing but copy. The test follows such an output
// through two runs, the second of which finds its copies in place.
TEST(Copies, AreAllThatSomeOutputsWant) {
    support::TempFolder const folder;
    // Two files of one name, out of different folders.
    RWT::IngestGlue::StitchClip clip;
    // The two files differ in content, so neither can stand in for the other, and both have to
    // arrive.
    for (std::string const reel : {"reel 1", "reel 2"}) {
        fs::create_directory(folder / reel);
        // The slash binds before the plus: the folder and the reel are joined first, and the rest
        // of the path is appended as text.
        fs::copy(reel == "reel 1" ? support::PlainClip() : TwoSeconds(), folder / reel + "/clip.mp4");
        clip.AddFile(ToUTF16(folder / reel + "/clip.mp4"), {}, {}, true, true);
    }
    // The empty path means that there is no film to make, which is what turns the item into a mere
    // copy job.
    auto const item = Add(CreateMediaSource(clip), {{{}, CopyPreset(folder / "card", false)}})->GetItemAt(0);
    EXPECT_TRUE(item->IsIngestJob());
    EXPECT_THAT(Encoder()->GetExistingFilesInCopyDestinations(), IsEmpty());
    News const news(Encoder()->GetStationID(), CopyNews);
    ASSERT_TRUE(testhelp::RunQueue());
    // The output is already done when its copy is reported, where one with a film would be
    // encoding. No encode starts, but the message of completion still comes, so listeners can rely
    // on it for both kinds.
    EXPECT_THAT(news.heard, ElementsAre("copy started", "copied, Done", "complete"));
    // The second file finds its name taken by the first and gets a number before the extension.
    EXPECT_THAT(Names(folder / "card"), ElementsAre("clip.mp4", "clip_1.mp4"));

    // Nothing is replaced by what it is already.
    item->ResetStatus();
    EXPECT_THAT(Encoder()->GetExistingFilesInCopyDestinations(), IsEmpty());
    ASSERT_TRUE(testhelp::RunQueue());
    EXPECT_THAT(Names(folder / "card"), ElementsAre("clip.mp4", "clip_1.mp4"));
}

// Cameras begin to count anew on each card.
TEST(Copies, OfSourcesWithOneNameAreAllThere) {
    support::TempFolder const folder;
    fs::create_directory(folder / "card 1");
    fs::create_directory(folder / "card 2");
    fs::copy(support::PlainClip(), folder / "card 1/clip.mp4");
    fs::copy(TwoSeconds(), folder / "card 2/clip.mp4");
    // Both sources are called clip, so their sounds want the same name in "delivered" too. The one
    // preset is shared by both groups, and the test covers copies of sources and copies of results
    // together.
    auto const delivered = SmallPreset("mp3");
    delivered->SetDeliveryFolder(ToUTF16(folder / "delivered"));
    std::vector<IBatchItemRef> items;
    for (char const* card : {"card 1", "card 2"}) {
        // Each group has two outputs: the first copies the card's file to "safe", the second makes
        // a sound beside the source and delivers it.
        auto const group = AddFile(folder / card + "/clip.mp4", {{{}, CopyPreset(folder / "safe", false)},
                                                                 {folder / card + "/clip.mp3", delivered}});
        // Index 1 is the output with the sound. It is kept because its delivery has to be waited
        // for after the queue has ended.
        items.push_back(group->GetItemAt(1));
    }
    ASSERT_TRUE(testhelp::RunQueue());
    // The cards were added in this order, so the first keeps the plain name and the second gets
    // the number.
    EXPECT_EQ(support::ReadFile(folder / "safe/clip.mp4"), support::ReadFile(support::PlainClip()));
    EXPECT_EQ(support::ReadFile(folder / "safe/clip_1.mp4"), support::ReadFile(TwoSeconds()));
    // The delivery folder of the preset gives the output a step after its encode, which is the
    // first in its list.
    auto const isDelivered = [](auto const& item) { return item->GetPostProcessItemAt(0)->GetProcessState() == kDone; };
    // The queue counts as ended before the steps after the encodes have run. Looking into
    // "delivered" without this wait would be a race.
    ASSERT_TRUE(RunMainThreadUntil([&] { return std::ranges::all_of(items, isDelivered); }, 5000));
    EXPECT_THAT(Names(folder / "delivered"), ElementsAre("clip.mp3", "clip_1.mp3"));
}

// What the program remembers of the places is under their old names, as after a restart.
TEST(Copies, GoWhereTheyWereToGoAlsoAfterARestart) {
    support::TempFolder const folder;
    // Else nobody would be asked in any case.
    RWT::foundation::CPreferences::GetInstance()->Set(RWT::foundation::sIncrementOutputFilePath, false);
    fs::create_directories(folder / "old/card 1");
    fs::create_directories(folder / "old/card 2");
    fs::copy(support::PlainClip(), folder / "old/card 1/clip.mp4");
    fs::copy(TwoSeconds(), folder / "old/card 2/clip.mp4");
    auto const first = AddFile(folder / "old/card 1/clip.mp4", {{{}, CopyPreset(folder / "old/safe", false)}});
    ASSERT_TRUE(testhelp::RunQueue());
    // This output is added after the first copy has been made, so clip.mp4 is taken by a different
    // film when its name is chosen.
    auto const second = AddFile(folder / "old/card 2/clip.mp4", {{{}, CopyPreset(folder / "old/safe", false)}});
    // The name is settled before the output has run. It is this name, clip_1.mp4, that has to
    // survive the restart.
    EXPECT_THAT(second->GetItemAt(0)->GetDestinationFileList(), ElementsAre(ToUTF16(folder / "old/safe/clip_1.mp4")));
    // The first row must go before the queue is saved. Otherwise it could tell after the load
    // whose clip.mp4 is, and the second would not have to rely on its own stored name.
    ASSERT_EQ(GetBatchInstance()->RemoveItemGroup(first->GetGuid()), 0);

    std::string const queue = folder / "queue.xml";
    ASSERT_EQ(GetBatchInstance()->Save(ToUTF16(queue)), 0);
    // The row is removed after it was saved, so the one that runs below comes out of the file.
    ASSERT_EQ(GetBatchInstance()->RemoveItemGroup(second->GetGuid()), 0);
    std::string text = support::ReadFile(queue);
    // The stored paths are moved by hand to the new folder, and the folder itself is renamed to
    // match. Anything the program remembers in memory about "old" no longer fits a path in the
    // queue.
    boost::algorithm::replace_all(text, folder / "old", folder / "new");
    support::WriteFile(queue, text);
    fs::rename(folder / "old", folder / "new");
    ASSERT_EQ(GetBatchInstance()->Load(ToUTF16(queue)), 0);
    // The stored name clip_1.mp4 is still free in the new place. A name made anew from that of the
    // source would meet clip.mp4, which holds the other film, and there would be something to ask.
    EXPECT_THAT(Encoder()->GetExistingFilesInCopyDestinations(), IsEmpty());
    ASSERT_TRUE(testhelp::RunQueue());
    EXPECT_EQ(support::ReadFile(folder / "new/safe/clip.mp4"), support::ReadFile(support::PlainClip()));
    EXPECT_EQ(support::ReadFile(folder / "new/safe/clip_1.mp4"), support::ReadFile(TwoSeconds()));
}

// A card is added while the queue runs. Yesterday's had films of the same names.
TEST(Copies, ReplaceOnlyWhatTheUserWasAskedAbout) {
    support::TempFolder const folder;
    fs::create_directory(folder / "card");
    fs::create_directory(folder / "safe");
    // With this setting off, existing files may be replaced, which is what makes a question to the
    // user necessary.
    RWT::foundation::CPreferences::GetInstance()->Set(RWT::foundation::sIncrementOutputFilePath, false);
    support::WriteFile(folder / "safe/clip.mp4", "yesterday's");
    // Puts a film at the one path that every card here uses and adds an output for it. The path of
    // the source therefore says nothing about which film it is.
    auto const copy = [&](std::string const& film) {
        fs::remove(folder / "card/clip.mp4");
        fs::copy(film, folder / "card/clip.mp4");
        return AddFile(folder / "card/clip.mp4", {{{}, CopyPreset(folder / "safe", false)}})->GetItemAt(0);
    };
    auto const first = copy(support::PlainClip());
    // He says no, goes for a coffee, and the queue starts by itself.
    EXPECT_THAT(Encoder()->GetExistingFilesInCopyDestinations(), ElementsAre(ToUTF16(folder / "safe/clip.mp4")));
    // AgreeToReplaceCopies was not called, so the run must not touch the file it had listed. It
    // moves on to the next free name.
    ASSERT_TRUE(testhelp::RunQueue());
    // The output's list follows the change: it names the file that was really written, not the one
    // that was planned.
    EXPECT_THAT(first->GetDestinationFileList(), ElementsAre(ToUTF16(folder / "safe/clip_1.mp4")));
    // The next card has the same name as well.
    auto const second = copy(TwoSeconds());
    ASSERT_TRUE(testhelp::RunQueue());
    // The second card came from the same path as the first. Its copy must not change what the
    // finished output says of its own.
    EXPECT_THAT(first->GetDestinationFileList(), ElementsAre(ToUTF16(folder / "safe/clip_1.mp4")));
    // clip.mp4 is yesterday's and clip_1.mp4 belongs to the first output, so the first name left
    // is clip_2.mp4.
    EXPECT_THAT(second->GetDestinationFileList(), ElementsAre(ToUTF16(folder / "safe/clip_2.mp4")));
    EXPECT_EQ(support::ReadFile(folder / "safe/clip.mp4"), "yesterday's");
    EXPECT_EQ(support::ReadFile(folder / "safe/clip_1.mp4"), support::ReadFile(support::PlainClip()));
    EXPECT_EQ(support::ReadFile(folder / "safe/clip_2.mp4"), support::ReadFile(TwoSeconds()));

    // Who has removed the row is asked about its copy.
    ASSERT_EQ(GetBatchInstance()->RemoveItemGroup(second->GetItemGroup()->GetGuid()), 0);
    // The new film and the file in its place begin with the same bytes and differ in their ends,
    // "longer" against "cut". Looking at the beginning would not tell them apart.
    support::WriteFile(folder / "third.mp4", support::ReadFile(TwoSeconds()) + "longer");
    support::WriteFile(folder / "safe/clip_2.mp4", support::ReadFile(TwoSeconds()) + "cut");
    auto const third = copy(folder / "third.mp4");
    EXPECT_THAT(Encoder()->GetExistingFilesInCopyDestinations(), ElementsAre(ToUTF16(folder / "safe/clip_2.mp4")));
    // The consent has to come between the question and the run. The first card shows what happens
    // without it: the copy goes to another name.
    Encoder()->AgreeToReplaceCopies();
    ASSERT_TRUE(testhelp::RunQueue());
    // This time the listed file itself is written, and no clip_3.mp4 appears.
    EXPECT_THAT(third->GetDestinationFileList(), ElementsAre(ToUTF16(folder / "safe/clip_2.mp4")));
    EXPECT_EQ(support::ReadFile(folder / "safe/clip_2.mp4"), support::ReadFile(folder / "third.mp4"));
}

// Nothing is known any more of yesterday's card, whose films had the same names.
TEST(Copies, AskNothingWhileFilesAreNeverReplaced) {
    // Runs the same scene with both settings, each time in a fresh folder, so that the first pass
    // leaves nothing for the second to find.
    for (bool const keepsFiles : {true, false}) {
        support::TempFolder const folder;
        RWT::foundation::CPreferences::GetInstance()->Set(RWT::foundation::sIncrementOutputFilePath, keepsFiles);
        auto const preset = CopyPreset(folder / "safe", false);
        // One preset now sends the original to two places: "safe" by the copy before the encode
        // and "second" by the step after it. Both have to follow the same rules.
        preset->SetDeliveryFolder(ToUTF16(folder / "second"));
        for (std::string const place : {"safe", "second"}) {
            fs::create_directory(folder / place);
            support::WriteFile(folder / place + "/plain.mp4", "yesterday's");
        }
        auto const item = AddFile(support::PlainClip(), {{{}, preset}})->GetItemAt(0);
        // Where files are kept, new names are used and there is nothing to agree to. Where they
        // may be replaced, both places are listed.
        EXPECT_EQ(Encoder()->GetExistingFilesInCopyDestinations().size(), keepsFiles ? 0u : 2u);
        Encoder()->AgreeToReplaceCopies();
        ASSERT_TRUE(testhelp::RunQueue());
        auto const delivery = item->GetPostProcessItemAt(0);
        // The file in "second" is written by the step, which may still be at work when the queue
        // has ended.
        ASSERT_TRUE(RunMainThreadUntil([&] { return delivery->GetProcessState() == kDone; }, 5000));
        for (std::string const place : {"safe", "second"}) {
            // Yesterday's file is still there exactly when files are kept.
            EXPECT_EQ(support::ReadFile(folder / place + "/plain.mp4") == "yesterday's", keepsFiles);
            // Kept files lie beside the new copy, which makes two. A replaced one leaves a single
            // file.
            EXPECT_EQ(Names(folder / place).size(), keepsFiles ? 2u : 1u);
        }
        // What is copied already stays in any case.
        item->ResetStatus();
        EXPECT_THAT(Encoder()->GetExistingFilesInCopyDestinations(), IsEmpty());
    }
}

TEST(Copies, GoToTheFirstNameWhereNothingGetsLost) {
    support::TempFolder const folder;
    // The two films have one size and differ in their last byte alone, so nothing short of reading
    // to the end can tell them apart.
    std::string const film = support::ReadFile(support::PlainClip()), other = film.substr(0, film.size() - 1) + "?";
    auto const date = fs::last_write_time(support::PlainClip());
    // Puts the bytes on the given card with a fixed date, runs the queue and returns what lies in
    // "safe". A card may be used twice: create_directory accepts a folder that exists, and the
    // file is written over.
    auto const copy = [&](std::string const& card, std::string const& bytes) {
        fs::create_directory(folder / card);
        support::WriteFile(folder / card + "/clip.mp4", bytes);
        fs::last_write_time(folder / card + "/clip.mp4", date);
        AddFile(folder / card + "/clip.mp4", {{{}, CopyPreset(folder / "safe", false)}});
        EXPECT_TRUE(testhelp::RunQueue());
        return Names(folder / "safe");
    };
    // The three calls that follow share one "safe" folder, so the outcome of each depends on those
    // before it.
    EXPECT_THAT(copy("card", film), ElementsAre("clip.mp4"));
    // Another path, but the same bytes: the film is there already, and no second copy is made.
    EXPECT_THAT(copy("card, put in again", film), ElementsAre("clip.mp4"));
    // Cameras without a clock give equal dates, and pictures that are not compressed have equal sizes.
    EXPECT_THAT(copy("card", other), ElementsAre("clip.mp4", "clip_1.mp4"));
    EXPECT_TRUE(support::ReadFile(folder / "safe/clip.mp4") == film);
    EXPECT_TRUE(support::ReadFile(folder / "safe/clip_1.mp4") == other);
    // The user has taken them to his archive.
    fs::remove_all(folder / "safe");
    // A name used earlier does not count once its file is gone. The numbering starts again with
    // clip.mp4 instead of going on at clip_2.mp4.
    EXPECT_THAT(copy("next card", other), ElementsAre("clip.mp4"));
}

TEST(Copies, OfAFilmThatWasStillBeingWrittenAreMadeAgain) {
    support::TempFolder const folder;
    fs::copy(TwoSeconds(), folder / "film.mp4");
    AddFile(folder / "film.mp4", {{folder / "a.mp4", CopyPreset(folder / "safe", true)}});
    // The encode must last long enough for the source to be changed in the middle of it. The pace
    // is set before the start and given back after the change.
    testhelp::SetRealTime(true);
    Encoder()->Start();
    // A single output spends the first half of its progress on the copy, as the numbers 25 of 50
    // show further up. At 0.6 the copy is finished and the encode is under way.
    ASSERT_TRUE(RunUntilProgress(0.6f));
    // Opened for reading and writing, the file keeps its content, and one byte at its end is
    // replaced, so the size stays the same. The temporary stream is closed at the end of this
    // statement, which brings the change to the disk.
    std::fstream(folder / "film.mp4", std::ios::binary | std::ios::in | std::ios::out)
        .seekp(-1, std::ios::end)
        .put('?');
    testhelp::SetRealTime(false);
    ASSERT_TRUE(RunMainThreadUntil([] { return !Encoder()->IsBusy(); }, 20000));
    // The new copy takes the place of the old one, since it is the same film in a later state.
    // There is no film_1.mp4.
    EXPECT_THAT(Names(folder / "safe"), ElementsAre("film.mp4"));
    EXPECT_TRUE(support::ReadFile(folder / "safe/film.mp4") == support::ReadFile(folder / "film.mp4"));
}

// Who sees that a film is copied puts the next one in its place.
TEST(Copies, StayWhenAnotherFilmIsWrittenOverTheirSource) {
    // The counterpart of the test before: there one byte changes and the copy is renewed in place,
    // here the whole film is a different one and the first copy has to remain.
    support::TempFolder const folder;
    support::WriteFile(folder / "film.mp4", support::ReadFile(TwoSeconds()));
    AddFile(folder / "film.mp4", {{folder / "a.mp4", CopyPreset(folder / "safe", true)}});
    testhelp::SetRealTime(true);
    Encoder()->Start();
    ASSERT_TRUE(RunUntilProgress(0.6f));
    // At this point "safe" may hold the last copy of the first film, because its source is
    // overwritten here.
    support::WriteFile(folder / "film.mp4", support::ReadFile(support::PlainClip()));
    testhelp::SetRealTime(false);
    ASSERT_TRUE(RunMainThreadUntil([] { return !Encoder()->IsBusy(); }, 20000));
    // The first film keeps its name, and the one that took its place gets the number.
    EXPECT_TRUE(support::ReadFile(folder / "safe/film.mp4") == support::ReadFile(TwoSeconds()));
    EXPECT_TRUE(support::ReadFile(folder / "safe/film_1.mp4") == support::ReadFile(support::PlainClip()));
}

// Two shots whose pictures have the same names, the second one longer.
TEST(Copies, OfPicturesStayTheirOwnSequences) {
    support::TempFolder const folder;
    fs::create_directory(folder / "safe");
    // One picture in the middle of the range is enough to block the name. f_0001.png would still
    // be free.
    support::WriteFile(folder / "safe/f_0002.png", "yesterday's");
    auto const add = [&](std::string const& shot, char const* pictures) {
        fs::create_directory(folder / shot);
        // At one picture a second, d=2 gives two pictures and d=3 gives three, counted from 0001.
        // The sizes 64x64 and 80x80 make sure that no picture of one shot equals one of the other.
        support::RunProgram({"ffmpeg", "-v", "error", "-f", "lavfi", "-i", pictures, folder / shot + "/f_%04d.png"});
        MF::StillSequence const stills(Dir(ToUTF16(folder / shot)), u"f_0001.png");
        return Add(CreateMediaSource(stills), {{{}, CopyPreset(folder / "safe", false)}})->GetItemAt(0);
    };
    // Both shots are added before the queue runs, so their names have to be kept apart as well as
    // those of files on the disk.
    auto const first = add("shot 1", "testsrc2=d=2:s=64x64:r=1"), second = add("shot 2", "testsrc2=d=3:s=80x80:r=1");
    ASSERT_TRUE(testhelp::RunQueue());
    // A sequence moves as a whole and its number goes before the count. The first shot cannot use
    // f_ because of yesterday's picture, so both of its files become f_1_. The second goes to
    // f_2_, although f_1_0003.png would have been free for its third picture.
    EXPECT_THAT(Names(folder / "safe"), ElementsAre("f_0002.png", "f_1_0001.png", "f_1_0002.png", "f_2_0001.png",
                                                    "f_2_0002.png", "f_2_0003.png"));
    // The list keeps the order of the pictures, so its front and back are the first and the last
    // of the sequence.
    EXPECT_EQ(first->GetDestinationFileList().front(), ToUTF16(folder / "safe/f_1_0001.png"));
    EXPECT_EQ(support::ReadFile(folder / "safe/f_2_0003.png"), support::ReadFile(folder / "shot 2/f_0003.png"));
    EXPECT_EQ(second->GetDestinationFileList().back(), ToUTF16(folder / "safe/f_2_0003.png"));
}

// The next card is read at the same place and has the same names. What is done still names its own copy.
TEST(Copies, AreNamedByTheirOwnOutputs) {
    support::TempFolder const folder;
    fs::create_directory(folder / "card");
    std::vector<IBatchItemRef> items;
    for (std::string const& film : {support::PlainClip(), TwoSeconds()}) {
        // On the first pass there is nothing to remove, which fs::remove reports without an error.
        fs::remove(folder / "card/clip.mp4");
        fs::copy(film, folder / "card/clip.mp4");
        auto const group =
            AddFile(folder / "card/clip.mp4", {{folder / "film.mp4", CopyPreset(folder / "safe", true)}});
        // The items are held beyond the removal of their groups below, so that the old objects can
        // still be asked.
        items.push_back(group->GetItemAt(0));
        ASSERT_TRUE(testhelp::RunQueue());
    }
    UTF16String const queue = ToUTF16(folder / "queue.xml");
    ASSERT_EQ(GetBatchInstance()->Save(queue), 0);
    for (auto const& item : items) ASSERT_EQ(GetBatchInstance()->RemoveItemGroup(item->GetItemGroup()->GetGuid()), 0);
    // Both outputs are done, and finished rows have to come back from the file as well for the
    // comparison. This has to be set before the load.
    RWT::foundation::CPreferences::GetInstance()->Set(RWT::foundation::sRemoveFilesOnExit, false);
    ASSERT_EQ(GetBatchInstance()->Load(queue), 0);
    for (unsigned i = 0; i < 2; ++i) {
        UTF16String const copy = ToUTF16(folder / (i == 0 ? "safe/clip.mp4" : "safe/clip_1.mp4"));
        // Asks the old object and the loaded one at the same place in the queue. Two outputs with
        // one source path and one film path must each name their own copy, before and after the
        // load.
        EXPECT_THAT(items[i]->GetDestinationFileList(), ElementsAre(copy));
        EXPECT_THAT(GetBatchInstance()->GetItemGroupAt(i)->GetItemAt(0)->GetDestinationFileList(), ElementsAre(copy));
    }
}

TEST(Copies, NeverReplaceASource) {
    support::TempFolder const folder;
    fs::create_directory(folder / "card");
    fs::copy(support::PlainClip(), folder / "plain.mp4");
    fs::copy(TwoSeconds(), folder / "card/plain.mp4");
    // The copy would go to card/plain.mp4, which is no result of an earlier run but the source of
    // the next output.
    auto const copied = AddFile(folder / "plain.mp4", {{{}, CopyPreset(folder / "card", true)}})->GetItemAt(0);
    // This one lies where its copy should go.
    auto const there =
        AddFile(folder / "card/plain.mp4", {{folder / "b.mp4", CopyPreset(folder / "card", true)}})->GetItemAt(0);
    ASSERT_TRUE(testhelp::RunQueue());
    EXPECT_THAT(copied->GetDestinationFileList(), ElementsAre(ToUTF16(folder / "card/plain_1.mp4")));
    // For a source that already lies in the folder for copies, the file itself counts as its copy.
    // No second one is made, and the list names the source.
    EXPECT_THAT(there->GetDestinationFileList(), ElementsAre(ToUTF16(folder / "card/plain.mp4")));
    // Had the first copy taken this name, the only file with the second film would be gone before
    // its own encode.
    EXPECT_EQ(support::ReadFile(folder / "card/plain.mp4"), support::ReadFile(TwoSeconds()));
    EXPECT_EQ(support::ReadFile(folder / "card/plain_1.mp4"), support::ReadFile(support::PlainClip()));
}

// The card for the originals is full, but not the disk for the films.
TEST(Copies, ThatFillADiskHoldBackNoOtherDisk) {
    support::SmallDisk const card;
    if (!card.IsThere()) GTEST_SKIP() << "only root can mount a small disk";
    support::TempFolder const folder;
    // Fills the disk up to the last 4096 bytes, so the folder can still be written to but the film
    // does not fit.
    support::WriteFile(card / "full", std::string(fs::space(card.Path()).free - 4096, ' '));
    auto const copied = AddFile(TwoSeconds(), {{folder / "a.mp4", CopyPreset(card.Path(), true)}})->GetItemAt(0);
    // This output copies nothing and writes to a different disk, so the full one must not keep it
    // from running.
    auto const next = AddFile(support::PlainClip(), {{folder / "b.mp4"}})->GetItemAt(0);
    ASSERT_TRUE(testhelp::RunQueue());
    // Only the beginning is compared, since the rest of the text is the reason for the failure.
    EXPECT_THAT(Ending(copied), testing::StartsWith("Failed: "));
    EXPECT_EQ(Ending(next), "Done");
}

// What comes out of the camera keeps its name, also when results may replace files.
TEST(Copies, TakeTheNameOfTheirOwnOutput) {
    // The last pair differs from the name of the result in its letters' case alone. On a disk that
    // ignores case, both would be one file, so the result has to move aside there too.
    for (auto const& [film, keepsFiles] : {std::pair("film.mp4", true), {"film.mp4", false}, {"FILM.MP4", true}}) {
        support::TempFolder const folder;
        RWT::foundation::CPreferences::GetInstance()->Set(RWT::foundation::sIncrementOutputFilePath, keepsFiles);
        fs::copy(support::PlainClip(), folder / film);
        auto const preset = CopyPreset(folder / "safe", true);
        // The film is to be made at the very place where the copy of its source belongs. Of the
        // two it is the film that gives way.
        auto const item = AddFile(folder / film, {{folder / "safe/film.mp4", preset}})->GetItemAt(0);
        // The second encode meets the files of the first. It must neither write over the copy nor
        // take it for an earlier result that may be replaced.
        for (int encode = 0; encode < 2; ++encode) {
            item->ResetStatus();
            ASSERT_TRUE(testhelp::RunQueue());
            EXPECT_EQ(Ending(item), "Done");
            EXPECT_EQ(support::ReadFile(folder / "safe/" + film), support::ReadFile(folder / film));
            EXPECT_NE(ToUTF8(item->GetOutputPath()), folder / "safe/film.mp4");
        }
        // With files kept, there are the copy and one result for each of the two encodes.
        // Otherwise the second result replaces the first, and two files remain.
        EXPECT_EQ(Names(folder / "safe").size(), keepsFiles ? 3u : 2u);
    }
}

// Results may replace files, and originals lie beside them.
TEST(Copies, AreNotReplacedByLaterFilms) {
    RWT::foundation::CPreferences::GetInstance()->Set(RWT::foundation::sIncrementOutputFilePath, false);
    for (std::string const film : {"film.mp4", "FILM.MP4"}) {
        support::TempFolder const folder;
        for (std::string const card : {"card 1/", "card 2/"}) {
            bool const isFirst = card == "card 1/";
            fs::create_directory(folder / card);
            fs::copy(isFirst ? support::PlainClip() : TwoSeconds(), folder / card + film);
            // Both cards want safe/film.mp4 for their film, but only the first also copies its
            // original there.
            AddFile(folder / card + film,
                    {{folder / "safe/film.mp4", isFirst ? CopyPreset(folder / "safe", true) : SmallPreset()}});
            ASSERT_TRUE(testhelp::RunQueue());
        }
        // The original keeps its name, the first card's film moves to film_1.mp4 and the second's
        // to film_2.mp4. Leave to replace files covers neither the original nor the film of
        // another output in the queue.
        EXPECT_THAT(Names(folder / "safe"), UnorderedElementsAre(film, "film_1.mp4", "film_2.mp4"));
        EXPECT_TRUE(support::ReadFile(folder / "safe/" + film) == support::ReadFile(support::PlainClip()));
    }
}

// The name of the result may change when its encode begins, long after anybody could be asked.
TEST(Copies, OfResultsReplaceOnlyWhatTheUserLetsGo) {
    support::TempFolder const folder;
    auto const preset = SmallPreset();
    preset->SetDeliveryFolder(ToUTF16(folder / "delivered"));
    auto const item = AddFile(support::PlainClip(), {{folder / "a.mp4", preset}})->GetItemAt(0);
    // Encodes again and waits for the delivery. The checks are of the EXPECT kind, so a failure is
    // noted and the names are still compared afterwards.
    auto const encode = [&] {
        item->ResetStatus();
        EXPECT_TRUE(testhelp::RunQueue());
        auto const copy = item->GetPostProcessItemAt(0);
        EXPECT_TRUE(RunMainThreadUntil([&] { return copy->GetProcessState() == kDone; }, 5000));
    };
    fs::create_directory(folder / "delivered");
    // The second of these files is not in the way yet. It matters for the second encode, whose
    // result is itself called a_1.mp4.
    for (char const* name : {"a.mp4", "a_1.mp4"}) support::WriteFile(folder / "delivered/" + name, "somebody else's");
    EXPECT_THAT(Encoder()->GetExistingFilesInCopyDestinations(), IsEmpty());
    encode();
    // The result is a.mp4, and with a.mp4 and a_1.mp4 taken its copy becomes a_2.mp4.
    EXPECT_THAT(Names(folder / "delivered"), ElementsAre("a.mp4", "a_1.mp4", "a_2.mp4"));
    encode();
    EXPECT_THAT(Names(folder.Path()), ElementsAre("a.mp4", "a_1.mp4", "delivered"));
    // Now the result had to become a_1.mp4, as a.mp4 was there from the first encode. Its copy
    // starts from that name, finds it taken by somebody else and gets a further number: a_1_1.mp4.
    EXPECT_THAT(Names(folder / "delivered"), ElementsAre("a.mp4", "a_1.mp4", "a_1_1.mp4", "a_2.mp4"));
    for (char const* name : {"a.mp4", "a_1.mp4"})
        EXPECT_EQ(support::ReadFile(folder / "delivered/" + name), "somebody else's");

    RWT::foundation::CPreferences::GetInstance()->Set(RWT::foundation::sIncrementOutputFilePath, false);
    item->ResetStatus();
    // Once replacing is allowed, the question is about the output's own last copy. The files of
    // somebody else are not even offered.
    EXPECT_THAT(Encoder()->GetExistingFilesInCopyDestinations(), ElementsAre(ToUTF16(folder / "delivered/a_1_1.mp4")));
}

// Runs the queue, waits for the first step after the encode and returns the names in the folder it
// delivers to. The checks cannot be ASSERTs, since those return without a value and this function
// has one.
std::vector<std::string> Deliver(IBatchItemRef const& item) {
    EXPECT_TRUE(testhelp::RunQueue());
    auto const copy = item->GetPostProcessItemAt(0);
    EXPECT_TRUE(RunMainThreadUntil([&] { return copy->GetProcessState() == kDone; }, 5000));
    return Names(ToUTF8(copy->GetDestination()));
}

// A shorter one, in the place of the old one.
std::vector<std::string> DeliverNewVersion(IBatchItemRef const& item) {
    // The order matters: the output is made ready again and changed before Deliver starts the
    // queue.
    item->ResetStatus();
    // Lets the new film be written over the old one. Without this, the result could move to
    // another name, and it would no longer be a new version of the same file.
    item->SetReplaceExisting(true);
    BatchItemInfo info = item->GetItemInfo();
    // The kind and the range belong together: the half second is set in the slot for custom
    // ranges, and the kind selects that slot.
    info.rangeKind = kRange_Custom;
    info.ranges[kRange_Custom] = {TickTime(), TickTime::FromSeconds(0.5)};
    item->SetItemInfo(info);
    return Deliver(item);
}

// What is delivered is taken away from where it was made, and the next card has a film of the same name.
TEST(Copies, OfResultsStayWhenTheirNameIsUsedAgain) {
    support::TempFolder const folder;
    auto const preset = SmallPreset("mp3");
    preset->SetDeliveryFolder(ToUTF16(folder / "delivered"));
    auto const first = AddFile(support::PlainClip(), {{folder / "a.mp3", preset}})->GetItemAt(0);
    EXPECT_THAT(Deliver(first), ElementsAre("a.mp3"));
    // Made again in its own place, it is the same film.
    first->ResetStatus();
    // The result is written to its old path again, so its copy has to be recognised as its own and
    // not get a number.
    first->SetReplaceExisting(true);
    EXPECT_THAT(Deliver(first), ElementsAre("a.mp3"));
    // Afterwards nothing but the delivered file is left of the first film: its result is deleted
    // and its row is out of the queue. The name a.mp3 is free again for the next result.
    fs::remove(folder / "a.mp3");
    ASSERT_EQ(GetBatchInstance()->RemoveItemGroup(first->GetItemGroup()->GetGuid()), 0);
    auto const next = AddFile(TwoSeconds(), {{folder / "a.mp3", preset}})->GetItemAt(0);
    // The next film has the same path as the first had, but the copy in "delivered" is of a
    // different one and has to stay.
    EXPECT_THAT(Deliver(next), ElementsAre("a.mp3", "a_1.mp3"));

    // Where the user lets a film be replaced by a new version, its copy is replaced too.
    EXPECT_THAT(DeliverNewVersion(next), ElementsAre("a.mp3", "a_1.mp3"));
    EXPECT_TRUE(support::ReadFile(folder / "delivered/a_1.mp3") == support::ReadFile(folder / "a.mp3"));
}

// Sounds of one length have equal sizes, and many are made in a second.
TEST(Copies, OfResultsAreNotTakenForThoseOfTheirNeighbours) {
    support::TempFolder const folder;
    fs::create_directory(folder / "delivered");
    // This makes the output deliver to a_1.mp3, so that its own copy and the neighbour's file have
    // different names.
    support::WriteFile(folder / "delivered/a.mp3", "another film");
    auto const preset = SmallPreset("mp3");
    preset->SetDeliveryFolder(ToUTF16(folder / "delivered"));
    auto const item = AddFile(TwoSeconds(), {{folder / "a.mp3", preset}})->GetItemAt(0);
    ASSERT_THAT(Deliver(item), ElementsAre("a.mp3", "a_1.mp3"));
    // The neighbour's file gets exactly the size of the result but other bytes.
    std::string const other(fs::file_size(folder / "a.mp3"), '?');
    support::WriteFile(folder / "delivered/a.mp3", other);
    // 300 milliseconds lie between the two files, less than the second in which many sounds are
    // made. Neither size nor a roughly equal time may be enough to take the neighbour's file for
    // the output's earlier copy.
    fs::last_write_time(folder / "delivered/a.mp3",
                        fs::last_write_time(folder / "a.mp3") - std::chrono::milliseconds(300));

    // A new version replaces its own copy.
    EXPECT_THAT(DeliverNewVersion(item), ElementsAre("a.mp3", "a_1.mp3"));
    EXPECT_TRUE(support::ReadFile(folder / "delivered/a.mp3") == other);
    EXPECT_TRUE(support::ReadFile(folder / "delivered/a_1.mp3") == support::ReadFile(folder / "a.mp3"));
}

TEST(Copies, OfResultsThatArePicturesStayTheirOwnSequences) {
    support::TempFolder const folder;
    fs::create_directory(folder / "delivered");
    // As with copied sources, one picture in the range blocks the name for the whole sequence,
    // although a_00001.png is free.
    support::WriteFile(folder / "delivered/a_00002.png", "yesterday's");
    auto const preset = SmallPreset("png");
    preset->SetDeliveryFolder(ToUTF16(folder / "delivered"));
    auto const names = Deliver(AddFile(support::PlainClip(), {{folder / "a.png", preset}})->GetItemAt(0));
    // 25 pictures from the clip and yesterday's one make 26.
    ASSERT_EQ(names.size(), 26u);
    // In the sorted names a_0 comes before a_1, so yesterday's picture is first and the new
    // sequence fills the places 1 to 25.
    EXPECT_EQ(names[0], "a_00002.png");
    EXPECT_EQ(names[1], "a_1_00001.png");
    EXPECT_EQ(names[25], "a_1_00025.png");
}

TEST(Copies, OfResultsHaveTheirSidecarsBesideThem) {
    support::TempFolder const folder;
    fs::create_directory(folder / "delivered");
    support::WriteFile(folder / "delivered/a.mp4", "somebody else's");
    auto const preset = SmallPreset();
    preset->SetDeliveryFolder(ToUTF16(folder / "delivered"));
    // Makes a film with a sidecar for its metadata and returns how the delivery ended, because one
    // of the two calls below is expected to fail.
    auto const deliver = [&](char const* name) {
        auto const item = AddFile(support::PlainClip(), {{folder / name, preset}})->GetItemAt(0);
        MF::BinaryData packet;
        EncoderHost::SetMetadataTexts(packet, {u"Holiday", u"", u"", u""});
        item->SetOutputMetadata(packet);
        item->SetMetadataSettings({.options = EncoderHost::kMetadata_Sidecar});
        EXPECT_TRUE(testhelp::RunQueue());
        auto const copy = item->GetPostProcessItemAt(0);
        // Waits for any ending and not just a good one. This relies on kFailed coming after kDone
        // in the order of the states; waiting for kDone alone would run out of time for the second
        // film.
        EXPECT_TRUE(RunMainThreadUntil([&] { return copy->GetProcessState() >= kDone; }, 5000));
        return copy->GetProcessState();
    };
    EXPECT_EQ(deliver("a.mp4"), kDone);
    // The film had to become a_1.mp4, and the sidecar takes the same number. Under its old name
    // a.xmp it would lie beside somebody else's film.
    EXPECT_EQ(support::ReadFile(folder / "delivered/a_1.xmp"), support::ReadFile(folder / "a.xmp"));
    // Notes that belong to no film of ours.
    support::WriteFile(folder / "delivered/b.xmp", "somebody else's");
    // The name b.mp4 is free and only the sidecar is in the way. The step fails in that case and
    // leaves the foreign notes as they are.
    EXPECT_EQ(deliver("b.mp4"), kFailed);
    EXPECT_EQ(support::ReadFile(folder / "delivered/b.xmp"), "somebody else's");
}

// The encode has ended, but nobody has heard of it yet.
TEST(Copies, OfAResultThatWasThereBeforeTheStop) {
    support::TempFolder const folder;
    auto const preset = SmallPreset("mp3");
    preset->SetDeliveryFolder(ToUTF16(folder / "delivered"));
    auto const item = AddFile(support::PlainClip(), {{folder / "a.mp3", preset}})->GetItemAt(0);
    Encoder()->Start();
    // The main thread still handles messages up to here, so the start of the encode has been
    // heard.
    ASSERT_TRUE(RunMainThreadUntil([&] { return item->GetStatus() == kStatus_Encoding; }));
    // Sleeps on the main thread on purpose, without handling messages. The film can appear on the
    // disk while the news of its end is still waiting. The loop gives up after 2000 looks of 10
    // milliseconds, or 20 seconds.
    for (int look = 0; look < 2000 && !fs::exists(folder / "a.mp3"); ++look)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    // The stop meets an output that still counts as encoding but whose film exists. It has to end
    // as done, and its delivery has to run as after any other encode.
    Encoder()->Stop(true);
    EXPECT_EQ(Ending(item), "Done");
    auto const copy = item->GetPostProcessItemAt(0);
    EXPECT_TRUE(RunMainThreadUntil([&] { return copy->GetProcessState() == kDone; }));
    EXPECT_TRUE(fs::exists(folder / "delivered/a.mp3"));
}

// Results are made elsewhere and delivered to where the films came from.
TEST(Copies, OfResultsNeverReplaceASource) {
    support::TempFolder const folder;
    fs::create_directory(folder / "card");
    fs::copy(support::PlainClip(), folder / "card/film.mp4");
    support::WriteFile(folder / "card/film_1.mp4", "somebody else's");
    // Replacing is allowed here, so what protects the files in "card" is not this setting.
    RWT::foundation::CPreferences::GetInstance()->Set(RWT::foundation::sIncrementOutputFilePath, false);
    auto const preset = SmallPreset();
    preset->SetDeliveryFolder(ToUTF16(folder / "card"));
    auto const item = AddFile(folder / "card/film.mp4", {{folder / "film.mp4", preset}})->GetItemAt(0);
    // The name for the copy avoids the source, and so there is nothing to agree to.
    EXPECT_THAT(Encoder()->GetExistingFilesInCopyDestinations(), IsEmpty());
    ASSERT_TRUE(testhelp::RunQueue());
    auto const copy = item->GetPostProcessItemAt(0);
    ASSERT_TRUE(RunMainThreadUntil([&] { return copy->GetProcessState() == kDone; }, 5000));
    EXPECT_EQ(support::ReadFile(folder / "card/film.mp4"), support::ReadFile(support::PlainClip()));
    EXPECT_EQ(support::ReadFile(folder / "card/film_1.mp4"), "somebody else's");
    // film.mp4 is the source and film_1.mp4 is somebody else's, which leaves film_2.mp4 for the
    // result.
    EXPECT_EQ(support::ReadFile(folder / "card/film_2.mp4"), support::ReadFile(folder / "film.mp4"));
}

// One film goes straight to the shared folder, another of that name is made elsewhere and copied there, and so is the
// original of a third.
TEST(Copies, KeepTheResultsOfOthers) {
    support::TempFolder const folder;
    for (char const* name : {"1", "2", "3"}) {
        fs::create_directory(folder / name);
        fs::copy(support::PlainClip(), folder / name + "/film.mp4");
    }
    auto const preset = SmallPreset();
    preset->SetDeliveryFolder(ToUTF16(folder / "all"));
    fs::create_directory(folder / "all");
    // This film is written to the shared folder by its encode. The name is spoken for from the
    // moment the output is in the queue, before there is a file.
    auto const direct = AddFile(folder / "1/film.mp4", {{folder / "all/film.mp4", SmallPreset()}})->GetItemAt(0);
    auto const delivered = AddFile(folder / "2/film.mp4", {{folder / "film.mp4", preset}})->GetItemAt(0);
    AddFile(folder / "3/film.mp4", {{{}, CopyPreset(folder / "all", false)}});
    // The folder is still empty. The names that meet are those of other outputs, and these are
    // settled by numbers without a question.
    EXPECT_THAT(Encoder()->GetExistingFilesInCopyDestinations(), IsEmpty());
    ASSERT_TRUE(testhelp::RunQueue());
    auto const copy = delivered->GetPostProcessItemAt(0);
    ASSERT_TRUE(RunMainThreadUntil([&] { return copy->GetProcessState() == kDone; }, 5000));
    // Three kinds of files share the folder: a direct result, a delivered one and a copied
    // original. Which of the last two gets which number is left open.
    EXPECT_THAT(Names(folder / "all"), ElementsAre("film.mp4", "film_1.mp4", "film_2.mp4"));
    EXPECT_THAT(direct->GetOutputFileList(), ElementsAre(ToUTF16(folder / "all/film.mp4")));
    // The direct result and the original of the third card want the same name. The bytes show that
    // it is not the original that ended up there.
    EXPECT_NE(support::ReadFile(folder / "all/film.mp4"), support::ReadFile(support::PlainClip()));
}

TEST(StepsAfterTheEncode, RunOneAfterTheOther) {
    support::TempFolder const folder;
    auto const preset = SmallPreset();
    preset->SetDeliveryFolder(ToUTF16(folder / "delivered"));
    auto const item = AddFile(support::PlainClip(), {{folder / "a.mp4", preset}})->GetItemAt(0);
    // The delivery folder alone has already given the output its first step. The two added below
    // come after it.
    ASSERT_EQ(item->GetPostProcessItemCount(), 1u);
    ::Ref<support::HeldStep> const held(new support::HeldStep), last(new support::HeldStep);
    item->AddPostProcessItem(held);
    item->AddPostProcessItem(last);
    // The queue ends although a step is held up, so the steps do not belong to the time of the
    // encodes.
    ASSERT_TRUE(testhelp::RunQueue());
    auto const copy = item->GetPostProcessItemAt(0);
    // The step has reported half of its work and waits at its gate. The states of its neighbours
    // can be looked at meanwhile without a race.
    ASSERT_TRUE(RunMainThreadUntil([&] { return held->GetProcessState() == kRunning && held->GetProgress() == 0.5f; }));
    EXPECT_EQ(copy->GetProcessState(), kDone);
    EXPECT_EQ(support::ReadFile(folder / "delivered/a.mp4"), support::ReadFile(folder / "a.mp4"));
    // The third step must not begin before the second has ended, even though nothing holds it up
    // itself.
    EXPECT_EQ(last->GetProcessState(), kWaiting);
    EXPECT_EQ(held->size, 1u);
    auto const manager = GetBatchInstance()->GetPostProcessManager();
    // As long as a step runs or waits, the output is not free to be changed.
    EXPECT_FALSE(manager->CanModifyItem(item));

    // Stops a single step. The call below with an empty reference stops whatever is left, here the
    // step that had not begun.
    manager->StopPostProcess(held);
    EXPECT_EQ(held->GetProcessState(), kStopped);
    manager->StopPostProcess({});
    EXPECT_EQ(last->GetProcessState(), kStopped);
    EXPECT_TRUE(manager->CanModifyItem(item));
    // Stopped steps do not change how the encode ended.
    EXPECT_EQ(Ending(item), "Done");

    // Another preset, without a folder, takes its copy step along. A failure has its text.
    EXPECT_EQ(item->SetPreset(SmallPreset()), 0);
    // The delivery step belonged to the old preset and goes with it, so three become two. The
    // steps added by hand stay.
    EXPECT_EQ(item->GetPostProcessItemCount(), 2u);
    // The same step runs a second time, now with its gate open, and ends in a failure instead of
    // being held.
    held->fails = true;
    held->go.Open();
    item->ResetStatus();
    ASSERT_TRUE(testhelp::RunQueue());
    // A step that follows a failed one is not run and counts as stopped.
    ASSERT_TRUE(
        RunMainThreadUntil([&] { return last->GetProcessState() == kStopped && held->GetProcessState() == kFailed; }));
    EXPECT_EQ(held->GetStatusDetail(), u"No answer from somewhere");
    auto const log = RWT::foundation::LogFile::GetInstance().GetErrorLogFilePath();
    EXPECT_THAT(support::ReadFile(ToUTF8(log)),
                testing::AllOf(HasSubstr("Step: somewhere"), HasSubstr("Message: No answer from somewhere")));
}

// One whose drive does not answer.
struct SilentStep final : support::HeldStep {
    // Unlike a step that looks up now and then, this one asks whether to go on only after its gate
    // has opened. Until then a stop cannot reach it. A false answer from progress makes it end as
    // cancelled.
    Result Run(std::vector<UTF16String> const&, std::function<bool(float)> const& progress) override {
        go.PassThrough();
        return progress(1) ? ZKL::kResult_OK : ZKL::kResult_Cancelled;
    }
};

TEST(StepsAfterTheEncode, KeepNobodyFromQuitting) {
    support::TempFolder const folder;
    auto const item = AddFile(support::PlainClip(), {{folder / "a.mp3", SmallPreset("mp3")}})->GetItemAt(0);
    ::Ref<SilentStep> const step(new SilentStep);
    item->AddPostProcessItem(step);
    ASSERT_TRUE(testhelp::RunQueue());
    ASSERT_TRUE(RunMainThreadUntil([&] { return step->GetProcessState() == kRunning; }));
    // Has to return while the step still hangs. If it waited for the end, the test would stand
    // still here, as the gate is opened afterwards.
    GetBatchInstance()->GetPostProcessManager()->StopPostProcess({});
    // The state stays honest: the step is told to stop but has not done so yet.
    EXPECT_EQ(step->GetProcessState(), kRunning);
    step->go.Open();
    // Once the step gets through and asks, it learns of the stop, and its state follows.
    EXPECT_TRUE(RunMainThreadUntil([&] { return step->GetProcessState() == kStopped; }));
}

// A kind of step that is stored with its output.
struct StoredStep final : support::HeldStep, BE::ISerializeable {
    static Guid const kClassID;
    // Writes nothing of its own. The states that are compared after the load must therefore be
    // stored along with the output and not by the step.
    void SerializeOut(BE::DataWriter&) const override {}
    void SerializeIn(unsigned, BE::DataReader&) override {}
    unsigned GetVersion() const override { return 1; }
    Guid GetClassID() const override { return kClassID; }
    ImmutableString GetClassName() const override { return ImmutableString("StoredStep"); }
};
// Ties the ID to a function that makes an empty step, which is how the load can create one from
// what the file says. It happens while the program starts, before a test can load a queue.
Guid const StoredStep::kClassID = ZKL::RegisterClass(Guid{"0B1B6F53-6B0C-4B5B-9A3E-3C1E2B6E7A99"},
                                                     [] { return ::Ref<ZKL::ZKLUnknown>(new StoredStep); });

TEST(StepsAfterTheEncode, AreAfterARestartWhereTheyWere) {
    support::TempFolder const folder;
    // The first is done, the second has failed, and the third never had its turn.
    auto const item = AddFile(support::PlainClip(), {{folder / "a.mp3", SmallPreset("mp3")}})->GetItemAt(0);
    for (bool const fails : {false, true, false}) {
        ::Ref<StoredStep> const step(new StoredStep);
        step->fails = fails;
        // The gates are open before the run, so each step ends by itself and the failure of the
        // second decides about the third.
        step->go.Open();
        item->AddPostProcessItem(step);
    }
    auto const states = [](IBatchItemRef const& output) {
        std::vector<ProcessState> all;
        for (unsigned i = 0; i < output->GetPostProcessItemCount(); ++i)
            all.push_back(output->GetPostProcessItemAt(i)->GetProcessState());
        return all;
    };
    ASSERT_TRUE(testhelp::RunQueue());
    // The third step was not stopped by anybody. It ends in this state because the one before it
    // failed.
    ASSERT_TRUE(RunMainThreadUntil([&] { return states(item) == std::vector{kDone, kFailed, kStopped}; }));

    UTF16String const queue = ToUTF16(folder / "queue.xml");
    ASSERT_EQ(GetBatchInstance()->Save(queue), 0);
    // The old group goes before the load, so that the one counted and asked below can only come
    // from the file.
    ASSERT_EQ(GetBatchInstance()->RemoveItemGroup(item->GetItemGroup()->GetGuid()), 0);
    ASSERT_EQ(GetBatchInstance()->Load(queue), 0);
    ASSERT_EQ(GetBatchInstance()->GetItemGroupCount(), 1u) << "what has not ended well stays in the queue";
    // None of the three may be waiting again. A step that is done would otherwise run twice, and
    // one that failed would lose its state.
    EXPECT_EQ(states(GetBatchInstance()->GetItemGroupAt(0)->GetItemAt(0)), (std::vector{kDone, kFailed, kStopped}));
}

TEST(LiveLink, FetchesTheSourceRightBeforeItsEncode) {
    support::TempFolder const folder;
    ::Ref<support::HeldSource> const link(new support::HeldSource);
    IBatchItemGroupRef group;
    ASSERT_EQ(BatchFactory::CreateBatchItemGr(link, ToUTF16(folder / "comp.fx"), kClient_Compositing, group), 0);
    // The two outputs share one link. The second is there to show that an output which is skipped
    // does not ask for the source.
    AddOutputs(group, {{folder / "a.mp4"}, {folder / "b.mp4"}});
    GetBatchInstance()->AddItemGroup(group);
    auto const item = group->GetItemAt(0), skipped = group->GetItemAt(1);
    Encoder()->Start();
    // Both conditions are needed: the output says that it is being prepared, and the link has
    // really been asked and is now held at its gate.
    ASSERT_TRUE(RunMainThreadUntil([&] { return item->GetPreEncodingState() == 1 && link->asked == 1; }));
    // Fetching is not encoding yet, so the status is still that of a waiting output. Whoever wants
    // to know whether it can be edited must not go by the status alone.
    EXPECT_EQ(item->GetStatus(), kStatus_Ready);
    EXPECT_FALSE(item->IsEditable());
    // A stop does not wait for the link, and what it brings later finds nobody.
    Encoder()->Stop(true);
    // The link has not answered, and still the output is back where it was before the start.
    EXPECT_EQ(item->GetPreEncodingState(), 0);
    skipped->SetStatus(kStatus_Skipped);
    // Lets the first request end, whose output no longer waits for it, and leaves the gate open
    // for the next run.
    link->go.Open();
    ASSERT_TRUE(testhelp::RunQueue());
    // One request was given up by the stop and one belongs to this run. The source is fetched anew
    // instead of using the late answer, and the skipped output adds none.
    EXPECT_EQ(link->asked, 2);
    EXPECT_EQ(Ending(item), "Done");
    EXPECT_EQ(Ending(skipped), "Skipped");
}
}  // namespace
