// What the user does with thousands of selected outputs, and its undo.
#include "bench/Bench.h"
#include "bench/frontend/Program.h"
#include "frontend/src/Commands/Move.h"
#include "frontend/src/Commands/Undo.h"
#include "frontend/src/Core/Frontend.h"
#include "frontend/src/Core/FrontendMain.h"
#include "frontend/src/Core/TextKeys.h"
#include "frontend/src/Queue/QueueTree.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/BatchFactory.h"
#include "platform/encoding/foundation/PreferenceKeys.h"
#include "platform/encoding/foundation/Preferences.h"
#include "tests/support/Clips.h"

namespace {
using namespace RWT::Frontend;
using namespace RWTBatch;
using qelcore::utility::UTF8to16;

class EditedQueue {
public:
    explicit EditedQueue(unsigned outputs) {
        // Nobody is there to answer a warning when the rows are removed.
        RWT::foundation::CPreferences::GetInstance()->Set(RWT::foundation::sKeyWarnOnRemove, false);
        // Each new row would come on the screen, which takes longer than what is measured.
        BatchUI::ScDeferLayoutForOpenAndCloseRow const together(*GetMain().GetBatchTree());
        IBatchItemGroupRef clip;
        std::ignore =
            BatchFactory::CreateBatchItemGr(CreateMediaSource(UTF8to16(support::PlainClip()), {}, {}, {}), clip);
        // Every source is made from the group read above, so the path of the clip is opened once.
        // The outputs get no preset, as this queue is not started.
        for (unsigned number = 0; number < outputs; ++number) {
            IBatchItemGroupRef source;
            std::ignore = BatchFactory::CreateBatchItemGr(clip, source);
            UTF16String const file = UTF8to16("/tmp/" + std::to_string(number) + ".mp4");
            std::ignore = source->AddItem(BatchFactory::CreateBatchItem(source, {}, file, {}));
            std::ignore = GetBatchInstance()->AddItemGroup(source);
        }
    }

    // Half of them, every second one, so that the others move along.
    double Run(std::function<void(RWTFrontendMain&)> const& edit) const {
        RWTFrontendMain& main = GetMain();
        BatchUI& tree = *main.GetBatchTree();
        BatchUI::Rows const sources = tree.GetTopLevelRows();
        BatchUI::Rows selected;
        // Takes rows 0, 2, 4 and so on: 10,000 of 20,000 for ours and 1,000 of 2,000 for the peer,
        // the numbers in the names of the rows.
        for (std::size_t index = 0; index < sources.size(); index += 2) selected.push_back(sources[index]);
        tree.SelectRows(selected);
        // Whatever filling and selecting have left waiting is done now, or it would count as part
        // of the edit.
        qelui::testhelp::RunEvents();
        // Changes are saved every few seconds, which would fall into the longer of two measures only.
        mProgram.GetSession().MayEnd();
        // Events run after the edit and again after the undo, because work that either puts off
        // until then belongs to its cost.
        return bench::ProcessorTime([&] {
            edit(main);
            qelui::testhelp::RunEvents();
            main.DoPerformUndo();
            qelui::testhelp::RunEvents();
        });
    }

private:
    RWTFrontendMain& GetMain() const { return dynamic_cast<RWTFrontendMain&>(*mProgram.GetFrontend()); }

    bench::Program mProgram;
};

void MoveToEnd(RWTFrontendMain& main) {
    std::vector<ItemIDInfo> entries;
    // The entries have to be collected before the next line clears the selection they come from.
    // The target is the number of groups, one past the last, so 20,000 in a queue of 20,000 means
    // the end.
    main.GetBatchTree()->GetOnlySelectedBatchGroups(entries);
    NoRowsSelected const deselected(main.GetBatchTree());
    RWT::UIUtils::ExecuteAndPostCmd(new Move(entries, GetBatchInstance()->GetItemGroupCount(), true),
                                    RWT::ZDeed_MoveQItems);
}

// Both sides are our own program, with ten times as many outputs in ours. Time that grows with the
// number gives a ratio near 10, which the goal of 12 lets pass, while time that grows with its
// square would come near 100. The edit is copied into both functions, as they run long after this
// one has returned.
bool AddRow(char const* work, std::function<void(RWTFrontendMain&)> edit) {
    return bench::Add({.work = work,
                       .goal = 12,
                       .ours = [edit] { return EditedQueue(20000).Run(edit); },
                       .peer = [edit] { return EditedQueue(2000).Run(edit); },
                       .turns = 3});
}
bool const duplicating = AddRow("duplicate 10,000 outputs and undo it: 1,000", [](auto& m) { m.DoDuplicate(true); });
bool const moving = AddRow("move 10,000 outputs and undo it: 1,000", MoveToEnd);
bool const removing = AddRow("remove 10,000 outputs and undo it: 1,000", [](auto& m) { m.DoRemove(true); });
}  // namespace
