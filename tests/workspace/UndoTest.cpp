/*
 * Checks the undo history with deeds that do nothing but write to a string, so each test can
 * compare the exact order of the steps with an expected log. A deed made as done first runs when
 * it is undone, while one made as not done runs on its way into the history. The later tests use
 * deeds that fail, throw or call the history again while it is at work, and check which steps are
 * then left to undo and redo.
 */
#include "platform/workspace/ulk/Undo.h"

#include <gmock/gmock.h>

#include <functional>
#include <stdexcept>
#include <string>
#include <vector>

#include "platform/core/qelcore/Error.h"

using namespace ulk::undo;
using testing::ElementsAre;

namespace {
struct UndoTest : testing::Test {
    // writes "+a" when it is performed and "-a" when it is taken back
    struct Step : Deed {
        Step(UndoTest& test, char name, bool done, std::function<ZKL::Result()> act)
            : Deed(done, UTF16String(1, name)), test(test), name(name), act(std::move(act)) {}
        ZKL::Result UndoSelf() override { return Run("-"); }
        ZKL::Result RedoSelf() override { return Run("+"); }
        // The act runs before the entry is written. An act that returns a failure therefore still
        // leaves its mark, one that throws leaves none, and whatever the act causes by itself
        // comes earlier in the log than this step.
        ZKL::Result Run(std::string sign) {
            ZKL::Result const result = act ? act() : ZKL::kResult_OK;
            test.log += sign + name;
            return result;
        }
        UndoTest& test;
        char name;
        std::function<ZKL::Result()> act;
    };
    std::unique_ptr<Deed> Make(char name, bool done = true, std::function<ZKL::Result()> act = {}) {
        return std::make_unique<Step>(*this, name, done, std::move(act));
    }
    // the history as the menu shows it, newest first
    std::u16string Undoable() {
        // Reading the history empties it: each step is really undone, so all names end on the redo
        // side and the log grows. A step whose undo fails would stay on top and keep this loop
        // running, so use it only with steps that succeed.
        std::u16string names;
        while (Deed* const deed = undoer->CouldUndoDeed()) {
            names += deed->GetActionString();
            undoer->Undo();
        }
        return names;
    }

    // Room for 3 steps. The log is destroyed before the undoer, so a deed must not write to it
    // from a destructor.
    Ptr<MultiUndoer> undoer{new MultiUndoer(3)};
    std::string log;
};

TEST_F(UndoTest, PostingPerformsWhatIsNotDoneAndDropsWhatFails) {
    undoer->PostDeed(Make('a'));
    undoer->PostDeed(Make('b', false));
    undoer->Undo();
    // The act is tried, hence "+c", but the failure keeps c out of the history.
    undoer->PostDeed(Make('c', false, [] { return ZKL::kResult_Failed; }));
    // the failed one left everything alone
    EXPECT_EQ(undoer->CouldRedoDeed()->GetRedoDescription(), u"Redo b");
    undoer->PostDeed(Make('d'));
    EXPECT_EQ(undoer->CouldRedoDeed(), nullptr);
    EXPECT_EQ(undoer->CouldUndoDeed()->GetUndoDescription(), u"Undo d");
    EXPECT_EQ(Make(' ')->GetUndoDescription(), u"Undo");
    // Posting d dropped b, so there is nothing to redo and the log stays as it is.
    undoer->Redo();
    EXPECT_EQ(log, "+b-b+c");
}

TEST_F(UndoTest, TheOldestGoesBeyondTheLimit) {
    for (char name : {'a', 'b', 'c', 'd', 'e'}) undoer->PostDeed(Make(name));
    EXPECT_EQ(Undoable(), u"edc");
    undoer->Redo();
    EXPECT_EQ(log, "-e-d-c+c");
}

TEST_F(UndoTest, AGroupIsOneStepAndGoesOnWhereItFailed) {
    bool locked = true;
    auto group = std::make_unique<MultiDeed>(u"group");
    group->AddDeed(Make('a'));
    // Throws before Run writes anything. The first undo goes backwards and gets as far as "-c";
    // the second goes on at b and gives "-b-a", without another "-c".
    group->AddDeed(Make('b', true, [&] { return locked ? throw std::runtime_error("locked") : ZKL::kResult_OK; }));
    group->AddDeed(Make('c', false));
    // Fails its only run. "+x" is logged and the group is kept, but later undos and redos pass
    // over x.
    group->AddDeed(Make('x', false, [] { return ZKL::kResult_Failed; }));
    undoer->PostDeed(std::move(group));
    EXPECT_THROW(undoer->Undo(), std::runtime_error);
    locked = false;
    undoer->Undo();
    undoer->Redo();
    EXPECT_EQ(log, "+c+x-c-b-a+a+b+c");
}

TEST_F(UndoTest, AStepThatFailsStaysWhereItIsAndTheLogSaysSo) {
    std::string errors;
    // The report function refers to a local string, so it has to be taken off before the test
    // ends.
    qelcore::debug::SetErrorReport([&](std::string const& line) { errors += line + '\n'; });
    ZKL::Result answer = ZKL::kResult_Failed;
    auto group = std::make_unique<MultiDeed>(u"group");
    group->AddDeed(Make('b', true, [&] { return answer; }));
    group->AddDeed(Make('c'));
    undoer->PostDeed(Make('a'));
    undoer->PostDeed(std::move(group));
    // Writes "-c", then b fails. UndoPermanently below tries only b again, which makes "-c-b-b".
    undoer->Undo();
    EXPECT_EQ(undoer->CouldUndoDeed()->GetActionString(), u"group");
    EXPECT_EQ(undoer->CouldRedoDeed(), nullptr);
    undoer->UndoPermanently();
    EXPECT_EQ(undoer->CouldUndoDeed()->GetActionString(), u"group");

    answer = ZKL::kResult_OK;
    undoer->Undo();
    answer = ZKL::kResult_Failed;
    // Redo goes forwards, so b fails first and c is not reached: the log ends in "+b".
    undoer->Redo();
    EXPECT_EQ(undoer->CouldUndoDeed()->GetActionString(), u"a");
    EXPECT_EQ(undoer->CouldRedoDeed()->GetActionString(), u"group");
    EXPECT_EQ(log, "-c-b-b-b+b");
    EXPECT_THAT(errors, testing::AllOf(testing::HasSubstr("Undo group"), testing::HasSubstr("Redo group")));
    qelcore::debug::SetErrorReport({});
}

TEST_F(UndoTest, APostFromARunningDeedFollowsItAndKeepsWhatCanBeRedone) {
    // Runs while a is being taken back. The inner Undo has no effect, and the post of n waits
    // until a is finished. Since "-a" is written after the act, running n at once would have given
    // "+n-a".
    undoer->PostDeed(Make('a', true, [&] {
        undoer->Undo();
        undoer->PostDeed(Make('n', false));
        return ZKL::kResult_OK;
    }));
    undoer->PostDeed(Make('b'));
    undoer->Undo();
    undoer->Undo();
    EXPECT_EQ(log, "-b-a+n");
    EXPECT_EQ(undoer->CouldUndoDeed()->GetActionString(), u"n");
    EXPECT_EQ(undoer->CouldRedoDeed()->GetActionString(), u"a");
}

TEST_F(UndoTest, TheStepIsTheOneThatTheUserWasAskedAbout) {
    undoer->PostDeed(Make('a'));
    std::u16string asked;
    bool agrees = false;
    auto const question = [&](Deed const& step) {
        asked += step.GetActionString();
        // When the answer is no, nothing is undone but n is still performed. When it is yes, the
        // step asked about is undone first and the new n follows, hence "-n+n".
        undoer->PostDeed(Make('n', false));
        return agrees;
    };
    undoer->Undo(question);
    EXPECT_EQ(log, "+n");
    agrees = true;
    undoer->Undo(question);
    EXPECT_EQ(asked, u"an");
    EXPECT_EQ(log, "+n-n+n");
}

TEST_F(UndoTest, UndoPermanentlyLeavesNoTrace) {
    undoer->PostDeed(Make('a'));
    undoer->PostDeed(std::make_unique<MultiDeed>(u" "));
    // Three calls for two posts, so the last one finds an empty history and must do nothing.
    undoer->UndoPermanently();
    undoer->UndoPermanently();
    undoer->UndoPermanently();
    EXPECT_EQ(undoer->CouldUndoDeed(), nullptr);
    EXPECT_EQ(undoer->CouldRedoDeed(), nullptr);
    EXPECT_EQ(log, "-a");
}
}  // namespace
