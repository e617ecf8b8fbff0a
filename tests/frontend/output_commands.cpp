// What a user changes of an output: its preset, its name, its folder. Undo gives back exactly what was there.
#include <gmock/gmock.h>

#include <filesystem>

#include "frontend/src/Commands/OutputFolderChangedCmd.h"
#include "frontend/src/Commands/OutputNameChangedCmd.h"
#include "frontend/src/Commands/PresetChangeCmd.h"
#include "frontend/src/Commands/Undo.h"
#include "frontend/src/Queue/SkipHold.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/EncoderHost/PresetManager.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/BatchFactory.h"
#include "platform/toolkit/TestHelp.h"
#include "tests/frontend/QueueRows.h"
#include "tests/support/Clips.h"
#include "tests/support/HeldSource.h"

using namespace RWT::Frontend;
using testing::ElementsAre;

// Outputs are put into words here, so that one comparison of strings covers what a command may
// have changed. Files lie below mFolder, and paths are told relative to it.
class OutputCommands : public QueueRows {
protected:
    // The parent folder is made first, so a path such as "a/film.mov" works as well. copy_file
    // throws when the target exists, so a test can use a path just once.
    Source AddFilm(std::string const& path, std::vector<std::u16string> const& presets = {u"Phone"}) {
        std::filesystem::create_directories(std::filesystem::path(mFolder / path).parent_path());
        std::filesystem::copy_file(support::MakeClip("short.mp4", {"-f", "lavfi", "-i", "testsrc2=d=0.2:s=64x64:r=25"}),
                                   mFolder / path);
        return Add(mFolder / path, presets);
    }
    // The group comes first, then the output in it. Commands get these two GUIDs and no pointer to
    // the output.
    static ItemIDInfo ID(Output const& output) { return {output->GetItemGroup()->GetGuid(), output->GetGuid()}; }
    std::string Path(Output const& output) {
        return std::filesystem::relative(UTF16to8(output->GetOutputPath()), mFolder.Path());
    }
    // Exporter, preset and path, with " | " between them. Whether a file may be replaced is not in
    // this text, so tests about that ask GetReplaceExisting too.
    std::string Says(Output const& output) {
        return UTF16to8(output->GetExporter()->GetDisplayName() + u" | " + output->GetPreset()->GetName()) + " | " +
               Path(output);
    }
};

TEST_F(OutputCommands, APresetOfAnotherFormatAndBack) {
    Source const film = AddFilm("film.mov", {u"Phone", u"Phone"});
    Output const first = film->GetItemAt(0), second = film->GetItemAt(1);
    std::string const before = Says(first), beforeSecond = Says(second);
    // This output lends its preset and the exporter that goes with it. The command does not name
    // it, so it stays as it is.
    auto const web = AddFilm("other.mov", {u"VP9 High Quality"})->GetItemAt(0);

    // Both outputs are in one command, so one revert has to bring back both. They have the same
    // film and get the same preset, yet their paths must stay apart.
    Ptr<PresetChangeCmd> const change =
        new PresetChangeCmd({ID(first), ID(second)}, web->GetPreset(), web->GetExporter());
    ASSERT_EQ(change->Execute(), ZKL::kResult_OK);
    std::string const after = Says(first), afterSecond = Says(second);
    EXPECT_THAT(after, testing::HasSubstr("VP9 High Quality | film"));
    EXPECT_NE(Path(first), Path(second));

    // Somebody takes the old name on the disk: it was the user's own choice, so he gets it back all the same.
    support::WriteFile(mFolder / "film.mp4", "another film");
    EXPECT_EQ(change->RevertAction(), ZKL::kResult_OK);
    EXPECT_EQ(Says(first), before);
    EXPECT_EQ(Says(second), beforeSecond);
    // The same object runs a second time, as a redo does, and must arrive at the names of the
    // first run although film.mp4 now belongs to somebody else.
    EXPECT_EQ(change->Execute(), ZKL::kResult_OK);
    EXPECT_EQ(Says(first), after);
    EXPECT_EQ(Says(second), afterSecond);
}

TEST_F(OutputCommands, TheAgreedFileIsReplacedAndNoOther) {
    Output const output = AddFilm("film.mov")->GetItemAt(0);
    Output const other = AddFilm("there.mov")->GetItemAt(0);
    std::string const before = Path(output);
    support::WriteFile(mFolder / "mine.mp4", "may go");

    // With the same path twice and true, the output may replace what is at that path. The command
    // is returned because each rename is reverted later, in the opposite order.
    auto const rename = [&](std::string const& name) {
        UTF16String const path = UTF8to16(mFolder / name);
        Ptr<Command> const command = new OutputNameChangedCmd(ID(output), {path, path, true});
        EXPECT_EQ(command->Execute(), ZKL::kResult_OK);
        return command;
    };
    auto const mine = rename("mine.mp4");
    EXPECT_EQ(Path(output), "mine.mp4");
    EXPECT_TRUE(output->GetReplaceExisting());

    // The other output writes there, or there is the source: agreeing to lose a file is not agreeing to lose that one.
    for (std::string const& name : {Path(other), std::string("FILM.mov")}) {
        auto const taken = rename(name);
        EXPECT_NE(Path(output), name);
        EXPECT_FALSE(output->GetReplaceExisting());
        // The revert brings back the permission together with the path: the output had "mine.mp4"
        // and true before this rename, not its first name and false.
        EXPECT_EQ(taken->RevertAction(), ZKL::kResult_OK);
        EXPECT_EQ(Path(output), "mine.mp4");
        EXPECT_TRUE(output->GetReplaceExisting());
    }
    EXPECT_EQ(mine->RevertAction(), ZKL::kResult_OK);
    EXPECT_EQ(Path(output), before);
    EXPECT_FALSE(output->GetReplaceExisting());
}

TEST_F(OutputCommands, OneFolderForFilmsOfOneName) {
    Output const one = AddFilm("a/film.mov")->GetItemAt(0), two = AddFilm("b/film.mov")->GetItemAt(0);
    std::filesystem::create_directory(mFolder / "all");
    std::string const before = Path(one) + " " + Path(two);
    // Both outputs would be all/film.mp4. The first in the list gets that name, the second becomes
    // film_1.mp4.
    Ptr<Command> const command = new OutputFolderChangedCmd({ID(one), ID(two)}, UTF8to16(mFolder / "all"));
    // The second round is the redo. The names of the first round must be free again by then, or
    // the numbers would go up.
    for (int run = 0; run < 2; ++run) {
        EXPECT_EQ(command->Execute(), ZKL::kResult_OK);
        EXPECT_EQ(Path(one) + " " + Path(two), "all/film.mp4 all/film_1.mp4");
        EXPECT_EQ(command->RevertAction(), ZKL::kResult_OK);
        EXPECT_EQ(Path(one) + " " + Path(two), before);
    }
}

TEST_F(OutputCommands, ADialogHoldsWhatWaits) {
    using namespace RWTBatch;
    Source const film = AddFilm("film.mov", {u"Phone", u"Phone", u"Phone", u"Phone"});
    auto const output = [&](unsigned index) { return film->GetItemAt(index); };
    // The four now stand at ready, automatic, skipped and ready. The hold has to remember this for
    // each of them, since it sets them all to skipped.
    output(1)->SetStatus(kStatus_Automatic);
    output(2)->SetStatus(kStatus_Skipped);
    std::vector<ItemIDInfo> const all{ID(output(0)), ID(output(1)), ID(output(2)), ID(output(3))};
    UTF16String const file = UTF8to16(mFolder / "queue.xml");
    {
        ChangeStatusToSkipFromWaiting const hold(all);
        EXPECT_TRUE(hold.AllSkipped());
        for (unsigned i = 0; i < 4; ++i) EXPECT_EQ(output(i)->GetStatus(), kStatus_Skipped);
        ASSERT_EQ(GetBatchInstance()->Save(file), ZKL::kResult_OK);
        // One output goes away during the hold, so giving back the statuses must cope with an ID
        // that leads nowhere. From here on the indices are one lower: output(0) is the former
        // second one.
        GetBatchInstance()->RemoveItem(film->GetGuid(), all[0].itemGUID);
    }
    EXPECT_EQ(output(0)->GetStatus(), kStatus_Automatic);
    EXPECT_EQ(output(1)->GetStatus(), kStatus_Skipped) << "the user had skipped it";
    EXPECT_EQ(output(2)->GetStatus(), kStatus_Ready);
    // This hold is a temporary and ends with the statement, so the next line sees the former
    // status again.
    EXPECT_FALSE(ChangeStatusToSkipFromWaiting(all).AllSkipped()) << "one is gone";
    EXPECT_EQ(output(2)->GetStatus(), kStatus_Ready);

    // The program was killed with the dialog open: nothing is skipped that the user wanted.
    GetBatchInstance()->RemoveItemGroup(film->GetGuid());
    // The file was saved while all four were skipped in memory, yet it must hold the statuses from
    // before the hold, and also the output that was removed after saving.
    ASSERT_EQ(GetBatchInstance()->Load(file), ZKL::kResult_OK);
    Source const restored = GetBatchInstance()->GetItemGroupAt(0);
    std::vector<BatchItemStatusType> statuses;
    for (unsigned i = 0; i < 4; ++i) statuses.push_back(restored->GetItemAt(i)->GetStatus());
    EXPECT_THAT(statuses, ElementsAre(kStatus_Ready, kStatus_Automatic, kStatus_Skipped, kStatus_Ready));
}

// A long project takes its time to load.
TEST_F(OutputCommands, UndoWhileTheSourceOfAnOutputIsFetched) {
    using namespace RWTBatch;
    Ref<support::HeldSource> const held(new support::HeldSource);
    Source film;
    ASSERT_EQ(BatchFactory::CreateBatchItemGr(held, UTF8to16(mFolder / "comp.fx"), kClient_Compositing, film), 0);
    auto const preset = SystemPreset(u"Phone"), other = SystemPreset(u"High Quality");
    auto const format = EncoderHost::FindExporter(*preset);
    film->AddItem(BatchFactory::CreateBatchItem(film, format, UTF8to16(mFolder / "a.mp4"), preset));
    GetBatchInstance()->AddItemGroup(film);
    Output const output = film->GetItemAt(0);
    // The change goes through the undo list here, unlike the direct Execute calls above, because
    // Edit.Undo has to find it.
    RWT::UIUtils::ExecuteAndPostCmd(new PresetChangeCmd({ID(output)}, other, format), nullptr);

    GetEncoder()->Start();
    // The undo has to come while the output is being prepared and its source is still held back.
    WaitFor([&] { return output->GetPreEncodingState() == 1; });
    Answers answers;
    answers.Box(qelui::dialogs::messagebox::kYes);  // the encode may stop
    RunCommand("Edit.Undo");
    EXPECT_EQ(output->GetPreset()->GetName(), u"Phone");
    // The source is let go after the undo has returned, so an undo that waited for it would never
    // get here. The output must still be finished afterwards.
    held->go.Open();
    WaitFor([&] { return output->GetStatus() == kStatus_Done; });
}
