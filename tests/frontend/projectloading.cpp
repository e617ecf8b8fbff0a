// Sources that come over the live link are loaded behind a dialog that can be left.
#include <gmock/gmock.h>

#include <stdexcept>

#include "frontend/src/Queue/ProjectLoadingDialog.h"
#include "platform/core/qelcore/Threads.h"
#include "platform/services/RWTTXClient/RWTTXClient.h"
#include "platform/toolkit/TestHelp.h"
#include "tests/frontend/QueueRows.h"

using namespace RWT::Frontend;
using qelcore::threads::Gate;
using TethrixOneMedia::TethrixOneProgress;

namespace {
constexpr char16_t const* kProject = u"/films/holidays.project";

// Supplies just a type, a name and a source path. CreateMediaInfo stays empty because the loading
// is done by the function that Load passes along.
struct LiveLinkCreator : RWTTXClient::TethrixOneMediaCreator {
    RWTBatch::MediaCreatorType GetMediaCreatorType() const override { return RWTBatch::kCreator_LiveLink; }
    UTF16String GetName() const override { return u"Holidays"; }
    Result CreateMediaInfo(BE::IMediaInfoRef&, MF::BinaryData&, BE::ISequenceRef&) override { return {}; }
    tethrix::SourceInfo GetSourceInfo() const override {
        tethrix::SourceInfo info;
        info.file = File(kProject);
        return info;
    }
    void SerializeOut(BE::DataWriter&) const override {}
    void SerializeIn(unsigned, BE::DataReader&) override {}
    unsigned GetVersion() const override { return 1; }
    Guid GetClassID() const override { return {}; }
    ImmutableString GetClassName() const override { return ImmutableString("LiveLinkCreator"); }
};
}  // namespace

class ProjectLoading : public QueueRows {
protected:
    // Loads until the gate opens. `meanwhile` acts inside the dialog.
    int Load(std::shared_ptr<Gate> const& ready, int result, std::function<void(UI_Dialog&)> meanwhile) {
        Answers answers;
        // Queued before the load starts, since the dialog comes up and is answered inside
        // CreateAsyncTXMedia.
        answers.Dialog(meanwhile);
        mMedia = std::make_shared<SourceMedia>();
        return Tree().CreateAsyncTXMedia(
            Ref<RWTBatch::IMediaCreator>(new LiveLinkCreator),
            [=](BE::IMediaInfoRef& info, MF::BinaryData&, BE::ISequenceRef&) {
                // The function holds its own copy of the pointer, so a worker still blocked after
                // a cancelled load keeps its gate alive.
                ready->PassThrough();
                if (result == kThrows) throw std::runtime_error("the project is damaged");
                info = BE::IMediaInfoRef(new BE::IMediaInfo);
                return result;
            },
            mMedia);
    }
    // Must differ from the results that the tests expect back, or an ordinary load would throw.
    static constexpr int kThrows = 77;
    std::shared_ptr<SourceMedia> mMedia;
};

TEST_F(ProjectLoading, ShowsHowFarItsOwnProjectIs) {
    auto const ready = std::make_shared<Gate>();
    // The bar is read straight after each call, so the dialog has to handle the message before
    // BroadcastMessage returns.
    auto const tell = [](UTF16String const& project, double progress) {
        ZKL::StationUtils::BroadcastMessage(TethrixOneMedia::GetProgressStation(),
                                            TethrixOneProgress{"$$$/Test/Step=Step @0", {u"3"}, project, {}, progress});
    };
    EXPECT_EQ(
        Load(ready, 5,
             [&](UI_Dialog& dialog) {
                 auto const bar = [&] {
                     // Has no end of its own and relies on a progress bar being among the direct
                     // children.
                     for (std::size_t i = 0;; ++i)
                         if (auto* const found = dynamic_cast<qelui::controls::UI_ProgressBar*>(dialog.GetChild(i)))
                             return found;
                 }();
                 tell(kProject, 0.4567);
                 // The bar counts in thousandths and cuts off the rest: 0.4567 gives 456, where
                 // rounding would give 457.
                 EXPECT_EQ(bar->GetValue(), 456u);
                 tell(u"/films/other.project", 0.9);
                 EXPECT_EQ(bar->GetValue(), 456u);
                 // A negative progress stands for an unknown one.
                 tell(kProject, -1);
                 EXPECT_TRUE(bar->IsValueUnknown());
                 // Comes last, as the load may end once the gate is open, and the dialog with it.
                 ready->Open();
             }),
        5);
    EXPECT_TRUE(mMedia->info);
    // The gate is still open from the first load, so the worker throws without anyone acting in
    // the dialog. The exception must arrive as a negative result.
    EXPECT_LT(Load(ready, kThrows, [](UI_Dialog&) {}), 0);
}

TEST_F(ProjectLoading, ThatWasGivenUpDoesNotEndTheNextOne) {
    auto const first = std::make_shared<Gate>(), second = std::make_shared<Gate>();
    // The first gate stays shut, so its worker is still waiting when the dialog is cancelled.
    EXPECT_EQ(Load(first, 1, [](UI_Dialog& dialog) { dialog.DefaultCloseCancel(); }), int(ZKL::kResult_Cancelled));
    EXPECT_EQ(Load(second, 2,
                   [&](UI_Dialog& dialog) {
                       first->Open();
                       // The second worker is still held at its own gate, so this wait just gives
                       // the first one time to finish. RunEvents then delivers whatever it left
                       // for the main thread, and a response of 0 shows that the new dialog is
                       // still unanswered.
                       qelcore::threads::WaitForExecutors(200);
                       qelui::testhelp::RunEvents();
                       EXPECT_EQ(dialog.GetResponse(), 0);
                       second->Open();
                   }),
              2);
}
