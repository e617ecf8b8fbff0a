// What the user changes of an output in its row: format, preset, file and folder.
#include <gmock/gmock.h>

#include <QKeyEvent>
#include <filesystem>

#include "frontend/src/Core/PopupLink.h"
#include "platform/core/TestHelp.h"
#include "platform/encoding/EncoderHost/PresetFiles.h"
#include "platform/encoding/EncoderHost/PresetManager.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/TestHelp.h"
#include "platform/encoding/foundation/AppUtils.h"
#include "platform/toolkit/TestHelp.h"
#include "tests/frontend/QueueRows.h"
#include "tests/support/Clips.h"

using namespace RWT::Frontend;
using testing::EndsWith;
using testing::HasSubstr;
using testing::StartsWith;

// Helpers that work on a row as a user would, by clicks and by lists found through the text beside
// them. Tests compare whole row texts before and after, so a change in an unexpected column shows
// up as well.
class RowChanges : public QueueRows {
protected:
    // Sources are called .mov so that the .mp4 beside them is free: film.mov gives film.mp4,
    // without a number.
    Output AddFilm(std::string const& name, std::u16string const& preset = u"Phone") {
        std::filesystem::copy_file(support::PlainClip(), mFolder / name);
        return Add(mFolder / name, {preset})->GetItemAt(0);
    }
    // Beside the links, so that nothing opens.
    void Select(std::vector<Output> const& outputs) {
        // std::exchange hands out 0 for the first click and Ctrl from then on. The first click
        // thus replaces the old selection and the others add to it.
        unsigned char addToSelection = 0;
        for (Output const& output : outputs)
            User::ClickRow(Tree(), RowOf(output), Tree().GetStatusColIndex(),
                           std::exchange(addToSelection, qelui::ui::kCtrlKey));
    }
    // Opens the list beside this text.
    void Pick(Output const& output, std::string const& text, UTF16String const& entry) {
        // The text has to be one that stands in a PopupLink. The static cast checks nothing, so
        // text from another kind of cell would make the following lines undefined.
        auto& cell = *static_cast<PopupLink*>(NodeInRow(*RowOf(output), text).UI_GetParentNode());
        int const place = cell.GetPopup().FindStringExact(entry);
        // A missing entry ends Pick() and marks the test as failed, but the test that called it
        // goes on from there.
        ASSERT_GE(place, 0);
        User::Pick(cell.GetPopup(), place);
    }
    std::string Texts(std::vector<Output> const& outputs) {
        std::string texts;
        for (Output const& output : outputs) texts += Text(RowOf(output)) + '\n';
        return texts;
    }
    // The link is found by its text, so the row has to show the full path.
    void ClickFile(Output const& output) { Click(RowOf(output), UTF16to8(output->GetOutputPath())); }
    std::string Name(Output const& output) {
        // Relative to the folder of the test, a path reads "film.mp4" or "all/film.mp4", which
        // also tells into which folder it went.
        return std::filesystem::relative(UTF16to8(output->GetOutputPath()), mFolder.Path());
    }
};

// Of four outputs, two are selected and waiting, one is selected but done, and one is not
// selected. A pick in the first row may change just the first two.
TEST_F(RowChanges, APickIsForAllThatIsSelectedAndWaits) {
    Output const film = AddFilm("film.mov"), sound = AddFilm("sound.mov", u"MP3 320 kbps");
    Output const done = AddFilm("done.mov"), other = AddFilm("other.mov");
    done->SetStatus(RWTBatch::kStatus_Done);
    std::vector<Output> const all{film, sound, done, other};
    std::string const before = Texts(all);

    Select({film, sound, done});
    Pick(film, "H.264", u"WebM");
    EXPECT_THAT(Text(RowOf(film)), StartsWith("WebM | "));
    EXPECT_THAT(Text(RowOf(sound)), StartsWith("WebM | "));
    std::string const inWebM = Texts(all);
    Pick(film, UTF16to8(film->GetPreset()->GetName()), u"AV1 High Quality");
    EXPECT_THAT(Text(RowOf(sound)), HasSubstr("AV1 High Quality"));
    // The search starts at 10 to pass over the "H.264" that opens the row of film. The row of
    // sound begins with "MP3 Audio", so the next hit opens the row of done, and the rest is done
    // and other.
    EXPECT_EQ(Texts({done, other}), before.substr(before.find("H.264", 10)));

    EXPECT_EQ(AskCommand("Edit.Undo").text, u"Undo Change Preset");
    RunCommand("Edit.Undo");
    // One undo takes back the preset in both rows, and the next one the format. A pick for several
    // outputs is a single step.
    EXPECT_EQ(Texts(all), inWebM);
    RunCommand("Edit.Undo");
    EXPECT_EQ(Texts(all), before);

    // In a row that is not selected the pick is for this one alone, and what it has already is no change.
    Pick(other, "H.264", u"H.264");
    EXPECT_NE(AskCommand("Edit.Undo").text, u"Undo Change Format");
    other->SetStatus(RWTBatch::kStatus_Automatic);  // it came out of a watch folder
    Pick(other, "H.264", u"WebM");
    // The last "H.264" opens the row of other, so the part before it is exactly the three rows
    // that must stay as they were.
    EXPECT_EQ(Texts({film, sound, done}), before.substr(0, before.rfind("H.264")));
    EXPECT_THAT(Text(RowOf(other)), StartsWith("WebM | "));
    User::Press(Qt::Key_Up);
    EXPECT_THAT(Text(RowOf(other)), StartsWith("WebM | ")) << "the key goes to another row";
}

// The output keeps what it was given until the user picks the preset once more.
TEST_F(RowChanges, APresetWithNewSettingsCanBePickedAgain) {
    Output const film = AddFilm("film.mov");
    EncoderHost::IPresetRef const mine = film->GetPreset()->Copy(false);
    UTF16String const folder = RWT::foundation::AppUtils::GetUserPresetDir().FullPath();
    mine->SetName(u"Mine");
    mine->SetFilePath(folder + u"/Mine.epr");
    ASSERT_TRUE(
        ZKL::ResultSucceeded(EncoderHost::FileBasedPresetHandler::WritePresetToFile(mine, mine->GetFilePath())));
    // The list in the row has to know the new file before Pick() looks for it there.
    EncoderHost::TellThatPresetListChanged(*mine);
    Pick(film, "Phone", u"Mine");

    auto const changed = mine->Copy(true);
    changed->SetName(u"Ours");
    changed->GetParams()->Set("video.bitrate", "7");
    ASSERT_TRUE(ZKL::ResultSucceeded(EncoderHost::InstantiatePresetManager(film->GetExporter())
                                         ->ReplaceUserPreset(mine, changed, folder + u"/Ours.epr")));
    // Replacing the preset in the list does not reach into the output: the bitrate stays 3. The
    // name in the row is the new one already, which is why the next pick looks for "Ours".
    EXPECT_EQ(film->GetPreset()->GetParams()->Get("video.bitrate"), "3");
    Pick(film, "Ours", u"Ours");
    // Picking the name that is shown is a change here, because the settings behind it differ. It
    // can therefore be undone as well.
    EXPECT_EQ(film->GetPreset()->GetParams()->Get("video.bitrate"), "7");
    RunCommand("Edit.Undo");
    EXPECT_EQ(film->GetPreset()->GetParams()->Get("video.bitrate"), "3");
}

// The format list has "Ingest" beside the real formats. Picking it gives the output an ingest
// preset, and picking a real format leads back.
TEST_F(RowChanges, AnOutputBecomesACopyAndAFilmAgain) {
    Output const film = AddFilm("film.mov");
    std::string const before = Text(RowOf(film));
    {
        Answers answers;
        // The answer has to be ready before the pick, because the message box opens in the middle
        // of it.
        answers.Box(qelui::dialogs::messagebox::kCancel);
        Pick(film, "H.264", u"Ingest");
        EXPECT_EQ(answers.Seen().size(), 1u) << "there is no ingest preset yet";
        EXPECT_EQ(Text(RowOf(film)), before);
    }
    auto const copies = film->GetPreset()->Copy(false);
    copies->SetName(u"Copies");
    copies->SetIngestPreset(true);
    copies->SetIngestSettings({UTF8to16(mFolder / "copies"), true, u"Phone", u"H.264"});
    EncoderHost::FileBasedPresetHandler::WritePresetToFile(
        copies, RWT::foundation::AppUtils::GetUserPresetDir().FullPath() + u"/Copies.epr");
    // The preset was written as a file and nothing was told of it, yet picking the format finds
    // it. This time no message box comes up.
    Pick(film, "H.264", u"Ingest");
    std::string const copy = Text(RowOf(film));
    EXPECT_THAT(copy, StartsWith("Ingest | Copies | "));

    // One list offers all ingest presets, whatever they encode to.
    auto const cards = AddFilm("other.mov", u"VP9 High Quality")->GetPreset()->Copy(false);
    // Made from a VP9 preset, while Copies was made from an H.264 one. The list beside "Copies"
    // has to offer it all the same.
    cards->SetName(u"Cards");
    cards->SetIngestPreset(true);
    EncoderHost::FileBasedPresetHandler::WritePresetToFile(
        cards, RWT::foundation::AppUtils::GetUserPresetDir().FullPath() + u"/Cards.epr");
    EncoderHost::TellThatPresetListChanged(*cards);
    Pick(film, "Copies", u"Cards");
    EXPECT_THAT(Text(RowOf(film)), StartsWith("Ingest | Cards | "));
    // Back to Copies, since the last expectation compares with the row as it was then.
    RunCommand("Edit.Undo");

    // It has been H.264 all the time, but the user did not see that.
    Pick(film, "Ingest", u"H.264");
    // The way back leads to a preset of the format, not to "Phone", which the output had before it
    // became a copy.
    EXPECT_THAT(Text(RowOf(film)), StartsWith("H.264 | High Quality | "));
    RunCommand("Edit.Undo");
    EXPECT_EQ(Text(RowOf(film)), copy);
}

TEST_F(RowChanges, TheFileThatTheUserAgreedToLoseIsReplaced) {
    Output const film = AddFilm("film.mov"), other = AddFilm("other.mov");
    std::string const before = Name(film);
    support::WriteFile(mFolder / "there.mp4", "may go");
    // This is the name that numbering would try next. It shows that the film neither moves on to a
    // free number nor touches a neighbour.
    support::WriteFile(mFolder / "there_1.mp4", "stays");
    Answers answers;
    // An empty list is a dialog closed without a choice, so name and status have to stay.
    answers.Files({});
    ClickFile(film);
    EXPECT_EQ(Name(film), before);
    EXPECT_EQ(film->GetStatus(), RWTBatch::kStatus_Ready);

    // film.mov is a file, so no folder of that name can hold another one. The user is told, and
    // the output takes the path nevertheless.
    answers.Files({File(UTF8to16(mFolder / "film.mov/inside.mp4"))});
    answers.Box(qelui::dialogs::messagebox::kOK);  // nothing can be written there
    ClickFile(film);
    EXPECT_EQ(Name(film), "film.mov/inside.mp4");
    RunCommand("Edit.Undo");
    EXPECT_EQ(Name(film), before);

    answers.Files({File(UTF8to16(mFolder / "there.mp4"))});
    ClickFile(film);
    EXPECT_THAT(Text(RowOf(film)), EndsWith((mFolder / "there.mp4") + " | Ready"));
    ASSERT_TRUE(RWTBatch::testhelp::RunQueue());
    // The name is still there.mp4 after the run: the encoder did not give it a number, though the
    // file existed.
    EXPECT_EQ(Name(film), "there.mp4");
    // The old content was six bytes long, so this size can come just from the encode.
    EXPECT_GT(std::filesystem::file_size(mFolder / "there.mp4"), 1000u);
    EXPECT_EQ(support::ReadFile(mFolder / "there_1.mp4"), "stays");

    // Clicking a finished output starts a program, which is caught here instead of opening on the
    // desktop.
    qelcore::testhelp::StartedPrograms opened;
    ClickFile(film);
    // Four dialogs were seen so far: two for files before the undo, with one message box among
    // them, and one for files after it, counted with the empty one. The click on the finished film
    // adds none.
    EXPECT_EQ(answers.Seen().size(), 4u) << "a finished film is shown in its folder";
    RunCommand("Edit.Undo");
    EXPECT_EQ(Name(film), before);
}

// Three outputs are selected, and one of them starts to encode while the folder dialog is open. It
// can no longer move, so the user is told its path and the other two go to the new folder.
TEST_F(RowChanges, AllThatIsSelectedGetsOneFolder) {
    Output const film = AddFilm("film.mov"), second = AddFilm("second.mov"), begins = AddFilm("begins.mov");
    std::filesystem::create_directory(mFolder / "all");
    std::string const before = Texts({film, second});
    Select({film, second, begins});

    // The folder is chosen while the queue encodes on.
    auto const encoder = RWTBatch::GetEncoder();
    film->SetStatus(RWTBatch::kStatus_Ready);
    RWTBatch::testhelp::SetRealTime(true);
    std::vector<UTF16String> told;
    auto const old = qelui::dialogs::SetModalHook([&](qelui::dialogs::ModalRun& run) -> std::optional<int> {
        // The hook answers both kinds of dialog. A message box is noted and confirmed; what
        // remains is the folder dialog.
        if (run.box) {
            told.push_back(run.box->text);
            return qelui::dialogs::messagebox::kOK;
        }
        // With these two skipped, the encoder has nothing but begins to start with. They wait
        // again before the folder is given, so they can still be moved.
        film->SetStatus(RWTBatch::kStatus_Skipped);
        second->SetStatus(RWTBatch::kStatus_Skipped);
        encoder->Start();
        WaitFor([&] { return begins->GetStatus() == RWTBatch::kStatus_Encoding; });
        film->SetStatus(RWTBatch::kStatus_Ready);
        second->SetStatus(RWTBatch::kStatus_Ready);
        // The hook fills in the folder itself; returning 1 then accepts the dialog.
        run.folder = Dir(UTF8to16(mFolder / "all"));
        return 1;
    });
    ClickFile(film);
    // The hook refers to variables of this test, so the old one is put back before an ASSERT can
    // leave the function.
    qelui::dialogs::SetModalHook(old);
    ASSERT_EQ(told.size(), 1u);
    EXPECT_THAT(UTF16to8(told[0]), EndsWith(UTF16to8(begins->GetOutputPath())));
    EXPECT_EQ(Name(film) + " " + Name(second) + " " + Name(begins), "all/film.mp4 all/second.mp4 begins.mp4");
    encoder->Stop(true);
    RunCommand("Edit.Undo");
    // The third output is left out because its status changed with the encode, which an undo does
    // not take back.
    EXPECT_EQ(Texts({film, second}), before);
}
