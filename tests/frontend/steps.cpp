// Steps after the encode: each has a row below its output.
#include <gmock/gmock.h>

#include "platform/core/TestHelp.h"
#include "platform/encoding/EncoderHost/PresetManager.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/TestHelp.h"
#include "platform/toolkit/TestHelp.h"
#include "tests/frontend/QueueRows.h"
#include "tests/support/Clips.h"
#include "tests/support/HeldStep.h"

using namespace RWT::Frontend;
using namespace RWT::PostProcess;
using support::HeldStep;
using testing::ElementsAre;

class Steps : public QueueRows {
protected:
    // The rows below an output.
    std::vector<std::string> Below(Output const& output) {
        RunEvents();
        std::vector<std::string> texts;
        for (auto const& row : RowOf(output)->GetChildRows()) texts.push_back(TextOfRow(*row));
        return texts;
    }
    void WaitForState(Ref<HeldStep> const& step, ProcessState state) {
        WaitFor([&] { return step->GetProcessState() == state; });
        RunEvents();
    }
    // What the menu offers on the step's row; then this entry is chosen.
    std::vector<std::pair<std::string, bool>> Menu(Output const& output, int command) {
        std::vector<std::pair<std::string, bool>> entries;
        auto const before = qelui::dialogs::SetModalHook([&](qelui::dialogs::ModalRun& run) -> std::optional<int> {
            for (auto const& item : run.menu->GetItems())
                entries.emplace_back(qelcore::utility::UTF16to8(item.text), item.enabled);
            return command;
        });
        User::ContextMenu(Tree(), RowOf(output)->GetChildRow(0));
        qelui::dialogs::SetModalHook(before);
        return entries;
    }
};

TEST_F(Steps, ShowProgressStateAndResult) {
    Source const source = Add(support::PlainClip());
    Output const output = source->GetItemAt(0);
    Ref<HeldStep> const step(new HeldStep(UTF8to16(mFolder.Path())));
    output->AddPostProcessItem(step);
    std::string const folder = mFolder.Path();
    EXPECT_THAT(Below(output), ElementsAre("Step | " + folder + " | Waiting for encoding..."));

    ASSERT_TRUE(RWTBatch::testhelp::RunQueue());
    WaitFor([&] { return step->GetProgress() == 0.5f; });
    EXPECT_THAT(Below(output), ElementsAre("Step | " + folder + " | [50%]"));
    EXPECT_THAT(Text(RowOf(output)), testing::EndsWith("| Done"));
    EXPECT_FALSE(AskCommand("Edit.Remove").enabled);

    step->go.Open();
    WaitForState(step, kDone);
    EXPECT_THAT(Below(output), ElementsAre("Step | " + folder + " | Done"));
    {
        qelcore::testhelp::StartedPrograms started;
        User::Click(NodeInRow(*RowOf(output)->GetChildRow(0), folder));
        std::vector<std::vector<std::string>> programs;
        WaitFor([&] { return !(programs = started.Take()).empty(); });
        EXPECT_THAT(testing::PrintToString(programs), testing::HasSubstr(folder));
    }

    step->fails = true;
    output->ResetStatus();
    ASSERT_TRUE(RWTBatch::testhelp::RunQueue());
    WaitForState(step, kFailed);
    EXPECT_THAT(Below(output), ElementsAre("Step | " + folder + " | Failed"));
    EXPECT_EQ(NodeInRow(*RowOf(output)->GetChildRow(0), "Failed").UI_GetToolTip(), u"No answer from somewhere");
    EXPECT_THROW(User::Click(NodeInRow(*RowOf(output)->GetChildRow(0), folder)), std::exception) << "no result";

    output->RemovePostProcessItem(step);
    EXPECT_THAT(Below(output), ElementsAre());
}

TEST_F(Steps, LeadToTheFolderAroundOneThatIsGone) {
    Output const output = Add(support::PlainClip())->GetItemAt(0);
    Ref<HeldStep> const step(new HeldStep(UTF8to16(mFolder / "gone")));
    output->AddPostProcessItem(step);
    step->go.Open();
    ASSERT_TRUE(RWTBatch::testhelp::RunQueue());
    WaitForState(step, kDone);
    qelcore::testhelp::StartedPrograms started;
    User::Click(NodeInRow(*RowOf(output)->GetChildRow(0), mFolder / "gone"));
    std::vector<std::vector<std::string>> programs;
    WaitFor([&] { return !(programs = started.Take()).empty(); });
    EXPECT_THAT(programs, ElementsAre(ElementsAre("xdg-open", testing::StartsWith(mFolder.Path()))));
}

// An output waits while the step of another one runs, and while its own step is selected.
TEST_F(Steps, AreNotCountedAsOutputs) {
    Output const output = Add(support::PlainClip())->GetItemAt(0);
    Ref<HeldStep> const step(new HeldStep);
    output->AddPostProcessItem(step);
    ASSERT_TRUE(RWTBatch::testhelp::RunQueue());
    WaitForState(step, kRunning);
    RWTBatch::GetBatchInstance()->GetPostProcessManager()->StopPostProcess(step);
    output->ResetStatus();
    RunEvents();
    EXPECT_TRUE(AskCommand("File.StartQueue").enabled);

    RWTBatch::testhelp::SetRealTime(true);
    RunCommand("File.StartQueue");
    WaitFor([&] { return output->GetProgress() > 0.1f; });
    EXPECT_THAT(Below(output), ElementsAre("Step | somewhere | Waiting for encoding..."));
    RWTBatch::GetEncoder()->Stop(true);
}

TEST_F(Steps, AreStoppedAndCopiedFromTheirMenu) {
    Output const output = Add(support::PlainClip())->GetItemAt(0);
    Ref<HeldStep> const step(new HeldStep);
    output->AddPostProcessItem(step);
    EXPECT_THAT(Menu(output, 0), ElementsAre(std::pair("Stop Upload", false), std::pair("Copy to clipboard", false)));
    ASSERT_TRUE(RWTBatch::testhelp::RunQueue());
    WaitForState(step, kRunning);
    EXPECT_THAT(Menu(output, BatchUI::kStopUpload),
                ElementsAre(std::pair("Stop Upload", true), std::pair("Copy to clipboard", false)));
    EXPECT_EQ(step->GetProcessState(), kStopped);
}
