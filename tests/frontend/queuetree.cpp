// The queue as a whole: rows beside the engine, sums, selection, columns.
#include <gmock/gmock.h>

#include <QWidget>
#include <filesystem>

#include "frontend/src/Core/FrontendMain.h"
#include "frontend/src/Core/PanelTypes.h"
#include "frontend/src/Queue/QueueMessages.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/BatchFactory.h"
#include "platform/encoding/TestHelp.h"
#include "platform/toolkit/TestHelp.h"
#include "platform/toolkit/native/Native.h"
#include "platform/workspace/qelworkspace/TabPanel.h"
#include "platform/workspace/qelworkspace/Workspace.h"
#include "tests/frontend/QueueRows.h"
#include "tests/support/Clips.h"

using namespace RWT::Frontend;
using namespace RWTBatch;
using testing::ElementsAre;
using testing::EndsWith;
using testing::StartsWith;
using testing::UnorderedElementsAre;

namespace {
std::string NameOf(UTF16String const& path) { return UTF16to8(File(path).Name()); }
}  // namespace

// The tests change the queue and then read the tree. Shown() and Queued() describe both sides in
// the same words, so a single comparison covers order, names and missing rows.
class QueueTree : public QueueRows {
protected:
    Source AddClip(std::string const& name, unsigned outputs = 1, bool open = true) {
        std::string const path = mFolder / name;
        // copy() would throw on an existing file; with this check a name can be added more than
        // once.
        if (!std::filesystem::exists(path)) std::filesystem::copy(support::PlainClip(), path);
        // The number becomes a list of equal presets: 3 gives Phone three times, and so a_1.mp4,
        // a_2.mp4 and a_3.mp4.
        return Add(path, std::vector<std::u16string>(outputs, u"Phone"), open);
    }
    // The new output knows its source but is not in the source's list until a test calls AddItem()
    // or InsertItem(), which is the moment the tree has to notice.
    static Output MakeOutput(Source const& source) { return BatchFactory::CreateBatchItem(source, {}, {}, {}); }

    // "a.mp4: a_1.mp4 a_2.mp4" for each source.
    static std::vector<std::string> Shown(BatchUI& tree) {
        std::vector<std::string> lines;
        // This side asks the rows alone. Going through the queue here would hide a row that is
        // missing or misplaced.
        for (auto const& source : tree.GetTopLevelRows()) {
            lines.push_back(UTF16to8(As(source).GetInputFileName()) + ":");
            for (auto const& output : source->GetChildRows())
                lines.back() += " " + NameOf(As(output).GetOutputFileName());
        }
        return lines;
    }
    static std::vector<std::string> Queued() {
        std::vector<std::string> lines;
        for (unsigned i = 0; i < GetBatchInstance()->GetItemGroupCount(); ++i) {
            Source const source = GetBatchInstance()->GetItemGroupAt(i);
            lines.push_back(NameOf(source->GetSourcePath()) + ":");
            for (unsigned j = 0; j < source->GetItemCount(); ++j)
                lines.back() += " " + NameOf(source->GetItemAt(j)->GetOutputPath());
        }
        return lines;
    }
    // Names of sources and outputs, in the order of selecting.
    std::vector<std::string> Selected() {
        std::vector<std::string> names;
        for (auto const& row : Tree().GetSelectedRows())
            names.push_back(As(row).GetType() == kBatchItem_Source ? UTF16to8(As(row).GetInputFileName())
                                                                   : NameOf(As(row).GetOutputFileName()));
        return names;
    }

private:
    static BatchUIItemFolderGroup& As(Ptr<qelui::controls::UI_MultiColumnTreeRow> const& row) {
        // A row of another kind throws here and fails the test, instead of being read as something
        // it is not.
        return dynamic_cast<BatchUIItemFolderGroup&>(*row);
    }
};

TEST_F(QueueTree, RowsStandAsInTheQueue) {
    IBatchRef const queue = GetBatchInstance();
    Source const a = AddClip("a.mp4"), b = AddClip("b.mp4", 2);
    auto const expectSame = [&](char const* after) {
        // Events that are still waiting are dealt with first, so that the tree has caught up
        // before it is compared.
        RunEvents();
        EXPECT_EQ(Shown(Tree()), Queued()) << after;
    };
    expectSame("adding");

    a->AddItem(MakeOutput(a));
    b->InsertItem(0, MakeOutput(b));
    expectSame("more outputs, one of them first");

    queue->RemoveItemGroup(a->GetGuid());
    // From a, b the removal leaves b alone, and place 1 is then the end: b, a.
    queue->InsertItemGroup(a, 1);
    expectSame("a moved below b");

    // The outputs are held here because the indexes shift with each removal.
    std::vector<Output> const outputs{a->GetItemAt(0), a->GetItemAt(1)};
    for (Output const& output : outputs) a->RemoveItem(output->GetGuid());
    // Inserting each at place 0 turns them round: first one, then two in front of one. In between
    // the source has no outputs at all.
    for (Output const& output : outputs) a->InsertItem(0, output);
    expectSame("the outputs of a turned round");

    Source empty;
    BatchFactory::CreateBatchItemGr(CreateMediaSource(UTF8to16(support::PlainClip()), {}, {}, {}), empty);
    // From here on, places in the queue and in the tree differ by one, because this source has no
    // row yet. Place 1 in the queue is then the top row, where c has to appear.
    queue->InsertItemGroup(empty, 0);
    Source const c = AddClip("c.mp4");
    queue->RemoveItemGroup(c->GetGuid());
    queue->InsertItemGroup(c, 1);
    EXPECT_THAT(Shown(Tree()), ElementsAre(StartsWith("c.mp4"), StartsWith("b.mp4"), StartsWith("a.mp4")))
        << "a source without outputs is not shown";
    empty->AddItem(MakeOutput(empty));
    expectSame("its first output came");

    queue->RemoveItem(b->GetGuid(), b->GetItemAt(1)->GetGuid());
    // The only output of c goes, and its source leaves both the queue and the tree with it.
    queue->RemoveItem(c->GetGuid(), c->GetItemAt(0)->GetGuid());
    expectSame("an output removed, and a source with its last output");

    auto* const panel = OpenPanel(sPanelTabType_Queue.c_str());
    panel->GetWorkspace()->ClosePanel(panel);
    // This tree is built at one stroke from a full queue, while the other grew change by change.
    // Both ways have to give the same rows.
    auto* const again = OpenPanel(sPanelTabType_Queue.c_str())->GetTypedControlForID<BatchUI>("BatchTree");
    EXPECT_EQ(Shown(*again), Queued()) << "the panel opened anew";
}

// When a selected row goes, the selection moves to the row that follows, or to the one above if
// none does. Removals out of sight leave it alone.
TEST_F(QueueTree, ARowTakesTheSelectionOver) {
    Source const a = AddClip("a.mp4", 3), b = AddClip("b.mp4"), c = AddClip("c.mp4", 2, false);
    Tree().SelectRow(RowOf(a), true);
    a->RemoveItem(a->GetItemAt(1)->GetGuid());
    EXPECT_THAT(Selected(), ElementsAre("a_3.mp4")) << "the next output";
    // Place 1 again, but now a_3.mp4 stands there. Nothing follows it in this source, so the
    // selection goes back to a_1.mp4 instead of on to b.
    a->RemoveItem(a->GetItemAt(1)->GetGuid());
    EXPECT_THAT(Selected(), ElementsAre("a_1.mp4")) << "the last one was removed";

    Tree().SelectRow(RowOf(b), true);
    c->RemoveItem(c->GetItemAt(0)->GetGuid());
    RunEvents();
    EXPECT_THAT(Selected(), ElementsAre("b.mp4")) << "c is closed";
    // The summary counts what is left, so the closed row is up to date although its outputs have
    // no visible rows.
    EXPECT_THAT(Text(RowOf(c)), testing::HasSubstr("1 output: H.264"));

    GetBatchInstance()->RemoveItemGroup(b->GetGuid());
    EXPECT_THAT(Selected(), ElementsAre("c.mp4"));
    GetBatchInstance()->RemoveItemGroup(c->GetGuid());
    // Nothing is below c any more. The open row above it is the output of a, not the source a.
    EXPECT_THAT(Selected(), ElementsAre("a_1.mp4"));

    Tree().SetSelectAfterRemove(false);
    GetBatchInstance()->RemoveItemGroup(a->GetGuid());
    EXPECT_THAT(Selected(), ElementsAre()) << "the queue is empty";
}

// There are 24 outputs: 0 to 19 belong to the closed first source, 20 and 21 to the second, 22 and
// 23 to the third. The getters differ in whether a selected source stands for its outputs and in
// which ones they pass over.
TEST_F(QueueTree, WhatIsSelectedComesInQueueOrder) {
    Source const first = AddClip("a.mp4", 20, false), second = AddClip("b.mp4", 2), third = AddClip("c.mp4", 2);
    second->GetItemAt(0)->SetStatus(kStatus_Skipped);
    third->SetClientAppType(kClient_WatchFolder);
    std::vector<ItemIDInfo> all, waiting;
    for (Source const& source : {first, second, third})
        for (unsigned i = 0; i < source->GetItemCount(); ++i) {
            Output const output = source->GetItemAt(i);
            all.push_back({source->GetGuid(), output->GetGuid()});
            // The one skipped output, number 20, is left out, so 23 remain.
            if (output->GetStatus() == kStatus_Ready) waiting.push_back(all.back());
        }

    // From the bottom up; an output counts once, also when its source is selected as well.
    for (Row const& row : {RowOf(third), RowOf(third->GetItemAt(1)), RowOf(second->GetItemAt(1)),
                           RowOf(second->GetItemAt(0)), RowOf(first)})
        Tree().SelectRow(row, false);

    std::vector<ItemIDInfo> entries;
    Tree().GetSelectedBatchItems(entries, kStatus_NoText, false, false);
    // The first source is closed and selected, and counts for its twenty. Output 23 is selected
    // itself and through its source but comes once, and the order is that of the queue, not of the
    // clicks.
    EXPECT_EQ(entries, all);

    entries.clear();
    Tree().GetSelectedItemsHavingWaitingStatus(entries);
    EXPECT_EQ(entries, waiting);

    entries.clear();
    Tree().GetSelectedNonWatchFolderItems(entries);
    // The last two belong to the watch folder source.
    EXPECT_EQ(entries, std::vector(all.begin(), all.end() - 2));

    entries.clear();
    Tree().GetOnlySelectedBatchItems(entries);
    // Rows of outputs that were selected themselves: both of the second source and the last of the
    // third. Number 22 was reached through its source alone and is missing.
    EXPECT_EQ(entries, (std::vector{all[20], all[21], all[23]}));

    entries.clear();
    Tree().GetOnlySelectedBatchGroups(entries);
    // An entry for a source has an empty second ID. The second source is missing because just its
    // outputs were selected.
    EXPECT_EQ(entries, (std::vector<ItemIDInfo>{{first->GetGuid(), {}}, {third->GetGuid(), {}}}));

    std::vector<IBatchItemGroupRef> groups;
    Tree().GetBatchGroupsFromSelection(groups);
    // Here the second source counts as well: one selected output is enough to bring in its source,
    // and several do not bring it in twice.
    EXPECT_EQ(groups, (std::vector{first, second, third}));
}

TEST_F(QueueTree, FootageIsWhatHasAPicture) {
    Source const film = AddClip("a.mp4");
    // A sound without a picture is selected too, to show that the result leaves it out.
    Add(support::MakeClip("beep.wav", {"-f", "lavfi", "-i", "sine=d=0.2"}));
    Tree().SelectAllRows();
    std::vector<IBatchItemGroupRef> groups;
    dynamic_cast<RWTFrontendMain&>(*Frontend()).GetSelectedGroupsHavingWaitingStatusItem(groups);
    EXPECT_EQ(groups, std::vector{film});
}

TEST_F(QueueTree, FilesOfFinishedOutputs) {
    Source const done = AddClip("done.mp4", 2), waiting = AddClip("waits.mp4");
    // Skipped outputs are passed over by the run, so this one has no place among the finished.
    waiting->GetItemAt(0)->SetStatus(kStatus_Skipped);
    ASSERT_TRUE(RWTBatch::testhelp::RunQueue());
    Tree().SelectAllRows();
    // The file goes after the run: the output is still finished, but nothing is on the disk. The
    // second argument of names() below decides whether that matters.
    std::filesystem::remove(UTF16to8(done->GetItemAt(0)->GetOutputPath()));

    auto const names = [&](bool existingOnly) {
        std::list<File> files;
        Tree().GetSelectedBatchItems(files, true, existingOnly);
        std::vector<std::string> names;
        for (File const& file : files) names.push_back(NameOf(file.FullPath()));
        return names;
    };
    EXPECT_THAT(names(false), UnorderedElementsAre("done_1.mp4", "done_2.mp4"));
    EXPECT_THAT(names(true), ElementsAre("done_2.mp4"));
}

// The sums, as a user meets them: what can be started or stopped.
TEST_F(QueueTree, TheQueueCanStartWhileAnythingWaits) {
    auto const canStart = [&] { return AskCommand("File.StartQueue").enabled; };
    EXPECT_FALSE(canStart());
    Source const source = AddClip("a.mp4", 2, false);
    EXPECT_TRUE(canStart());
    Restart();
    EXPECT_TRUE(canStart()) << "the one source is closed";

    // After the restart the queue is asked for its source again; the one from before belongs to
    // the earlier run.
    Source const group = GetBatchInstance()->GetItemGroupAt(0);
    group->GetItemAt(0)->SetStatus(kStatus_Skipped);
    EXPECT_TRUE(canStart());
    group->GetItemAt(1)->SetStatus(kStatus_Skipped);
    // One waiting output is enough to start, and with both skipped there is none. Resetting the
    // first brings the command back, and removing that one leaves just a skipped output.
    EXPECT_FALSE(canStart());
    group->GetItemAt(0)->ResetStatus();
    EXPECT_TRUE(canStart());
    group->RemoveItem(group->GetItemAt(0)->GetGuid());
    EXPECT_FALSE(canStart());
}

TEST_F(QueueTree, TheEncodingRowIsFound) {
    AddClip("a.mp4")->GetItemAt(0)->SetStatus(kStatus_Skipped);
    Source const source = AddClip("b.mp4", 2);
    EXPECT_EQ(Frontend()->GetQueueRowIndexOfCurrentEncodingItem(), -1);
    RWTBatch::testhelp::SetRealTime(true);
    auto const encoder = GetBatchInstance()->GetBatchEncoder();
    encoder->Start();
    WaitFor([&] { return encoder->IsEncodingItem(); });
    // Counted over the visible rows: 0 is the source a, 1 its skipped output, 2 the source b and 3
    // its first output.
    EXPECT_EQ(Frontend()->GetQueueRowIndexOfCurrentEncodingItem(), 3);

    Tree().SelectRow(RowOf(source->GetItemAt(1)), true);
    // The selected row is the second output, not the one found above, but its source is being
    // encoded, and that counts for the selection.
    EXPECT_TRUE(Frontend()->GetQueueSelectionHasEncodingItems());
    EXPECT_FALSE(Tree().IsRowAllowToMove(RowOf(source->GetItemAt(1)))) << "its neighbour is encoded";
    EXPECT_TRUE(Tree().IsRowAllowToMove(Tree().GetOpenedRow(0)));
    RowOf(source)->Close();
    // The index counts visible rows, so an encode within a closed source has none, though it goes
    // on.
    EXPECT_EQ(Frontend()->GetQueueRowIndexOfCurrentEncodingItem(), -1) << "out of sight";
    encoder->Stop(true);
}

// A source from a watch folder is inserted above the visible part. The rows on screen have to stay
// where they are, unlike with a clip the user adds.
TEST_F(QueueTree, WhatArrivesByItselfMovesNothing) {
    for (int i = 0; i < 30; ++i) AddClip(std::to_string(i) + ".mp4");
    EXPECT_GT(Tree().GetFirstVisibleOpenedRowIndex(), 0u) << "what the user adds is scrolled to";
    // Each clip has two open rows, its own and that of its output, so row 10 is the sixth clip, at
    // place 5 in the queue.
    Tree().ScrollRowIntoView(Tree().GetOpenedRow(10), true);
    RunEvents();

    Source watched;
    BatchFactory::CreateBatchItemGr(CreateMediaSource(UTF8to16(support::PlainClip()), {}, {}, {}), watched);
    // The source is marked and given its output before the queue gets it, so it arrives complete
    // and as one that the user did not add.
    watched->SetClientAppType(kClient_WatchFolder);
    watched->AddItem(MakeOutput(watched));
    GetBatchInstance()->InsertItemGroup(watched, 2);
    RunEvents();
    // The insertion at place 2 moves the clip from place 5 to 6. It has to be the first visible
    // row still, now with a higher row index.
    EXPECT_EQ(Tree().GetOpenedRow(Tree().GetFirstVisibleOpenedRowIndex()),
              RowOf(GetBatchInstance()->GetItemGroupAt(6)));
}

TEST_F(QueueTree, ColumnsStayAsTheUserWantsThem) {
    Source const source = AddClip("a.mp4");
    User::MoveColumn(Tree(), 4, 1);
    // Column 1 is the status by now, because the move came first.
    User::ResizeColumn(Tree(), 1, 200);
    EXPECT_THAT(Text(RowOf(source->GetItemAt(0))), StartsWith("Ready | H.264 | Phone | "));
    PropList state;
    Tree().DoSaveStateData(state);

    PropList damaged = state;
    // The status was saved at place 1. With 2 it claims the place of the format, which moved there
    // when the status went in front of it.
    damaged.GetOrCreateSubList("ColumnIndexes")->SetIntValue("StatusColIndex", 2);
    damaged.GetOrCreateSubList("ColumnWidths")->SetStringValue("StatusColWidth", "nan");
    damaged.GetOrCreateSubList("ColumnWidths")->SetStringValue("OutputColWidth", "1e30");
    Tree().DoLoadStateData(damaged);
    // The saved order is dropped as a whole, and the status is at the end again.
    EXPECT_THAT(Text(RowOf(source->GetItemAt(0))), EndsWith(" | Ready")) << "two columns cannot have one place";
    // A width that is not a number, or far too large, is not taken over. Columns 4 and 3 are
    // status and output here, since the order has gone back too.
    EXPECT_EQ(Tree().GetColumnWidth(4), 136);
    EXPECT_EQ(Tree().GetColumnWidth(3), 273);

    // The good state has to work even after a damaged one was loaded.
    Tree().DoLoadStateData(state);
    EXPECT_THAT(Text(RowOf(source->GetItemAt(0))), StartsWith("Ready | H.264 | Phone | "));
    EXPECT_EQ(Tree().GetColumnWidth(1), 200);
}

TEST_F(QueueTree, ColumnsFillThePanelUntilTheUserSetsAWidth) {
    auto const width = [&] {
        // The columns get their new widths while events are handled, so a sum taken right after
        // resize() could still be the old one.
        RunEvents();
        float all = 0;
        for (unsigned column = 0; column < Tree().GetNumberOfColumns(); ++column) all += Tree().GetColumnWidth(column);
        return all;
    };
    QWidget& window = *qelui::native::GetWidget(Tree())->window();
    // The sizes go down and then up, so the columns have to shrink as well as grow.
    for (int const size : {1600, 1000, 2400}) {
        window.resize(size, 700);
        EXPECT_NEAR(width(), Tree().GetRowsArea().width, 5) << size;
    }

    User::ResizeColumn(Tree(), 3, 500);
    float const wide = width();
    window.resize(1000, 700);
    // One width set by the user ends the fitting for the whole tree: the window gets much
    // narrower, and the sum stays exactly the same.
    EXPECT_EQ(width(), wide);
}
