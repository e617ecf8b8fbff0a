#include "platform/core/ZKL/BatchOperation.h"

#include <gmock/gmock.h>

#include <functional>
#include <stdexcept>
#include <string>
#include <vector>

#include "platform/core/TestHelp.h"
#include "platform/core/ZKL/Station.h"
#include "platform/core/qelcore/Error.h"

using namespace ZKL;
using qelcore::testhelp::RunMainThreadUntil;
using testing::ElementsAre;

namespace {
struct Operation : WorkerOperation {
    explicit Operation(std::function<void(Operation&)> work) : work(std::move(work)) {}
    ~Operation() override { sDiedOnMainThread = qelcore::threads::CurrentThreadIsMainThread(); }
    qelcore::UTF16String GetDescription() override { return u"Importing"; }
    void Run() override { work(*this); }
    using WorkerOperation::DoUnlessAborted;
    using WorkerOperation::GetAbort;
    using WorkerOperation::NotifyProgress;

    std::function<void(Operation&)> work;
    inline static std::atomic<bool> sDiedOnMainThread{false};
};

struct Dialog : Listener {
    explicit Dialog(IBatchOperation& operation) { StationUtils::AddListener(operation.GetStationID(), this); }
    void ListenToMessage(Message const& message) override {
        if (auto const* progress = message.As<UpdateOperationProgressMessage>())
            heard.push_back(std::to_string(int(progress->fraction * 100)));
        if (auto const* text = message.As<UpdateOperationDescriptionMessage>())
            heard.push_back(qelcore::utility::UTF16to8(text->text));
        if (message.As<OperationCompleteMessage>()) heard.push_back("complete");
    }
    bool Complete() const { return !heard.empty() && heard.back() == "complete"; }
    std::vector<std::string> heard;
};

TEST(WorkerOperation, TellsItsProgressAndLivesUntilItsLastMessage) {
    InterfaceRef<Operation> operation(new Operation([](Operation& self) {
        self.NotifyProgress(0.5f, u"clip.mov");
        self.NotifyProgress(1);
    }));
    Dialog dialog(*operation);
    EXPECT_TRUE(operation->Start());
    EXPECT_THROW(operation->Start(), qelcore::config::Error);
    operation = {};
    EXPECT_TRUE(RunMainThreadUntil([&] { return dialog.Complete() && Operation::sDiedOnMainThread; }));
    EXPECT_THAT(dialog.heard, ElementsAre("50", "clip.mov", "100", "complete"));
}

// Its drive does not answer, and nobody waits for that. What it finds in the end is for nobody.
TEST(WorkerOperation, AbortNeverWaitsForTheWork) {
    qelcore::threads::Gate reached, drive;
    std::vector<std::string> found;
    InterfaceRef<Operation> const operation(new Operation([&](Operation& self) {
        EXPECT_TRUE(self.DoUnlessAborted([&] { found.push_back("before"); }));
        reached.Open();
        drive.PassThrough();
        EXPECT_FALSE(self.DoUnlessAborted([&] { found.push_back("after"); }));
    }));
    EXPECT_TRUE(operation->Start());
    reached.PassThrough();
    operation->Abort();
    EXPECT_FALSE(operation->HasEnded());
    drive.Open();
    EXPECT_TRUE(RunMainThreadUntil([&] { return operation->HasEnded(); }));
    EXPECT_THAT(found, ElementsAre("before"));
}

TEST(WorkerOperation, AFailureCompletesAndIsKept) {
    qelcore::debug::SetErrorReport([](auto const&) {});
    InterfaceRef<Operation> const operation(
        new Operation([](Operation&) { throw std::runtime_error("no such file"); }));
    Dialog dialog(*operation);
    operation->StartSynchronous();
    EXPECT_TRUE(RunMainThreadUntil([&] { return dialog.Complete(); }));
    EXPECT_THROW(operation->RethrowError(), std::runtime_error);
}
}  // namespace
