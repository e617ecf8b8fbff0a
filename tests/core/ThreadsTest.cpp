/*
 * Checks how work moves between the main thread, background executors and slow drives. The tests
 * themselves run on the main thread, so calls posted to it wait until a test runs them, which
 * makes their order visible. Gates hold a worker at a chosen point instead of relying on sleeps
 * alone. The last tests ask questions of a drive that does not answer in time, where the caller
 * gets a fallback at once and the real answer later as a call on the main thread.
 */
#include "platform/core/qelcore/Threads.h"

#include <gmock/gmock.h>

#include <chrono>
#include <filesystem>
#include <memory>
#include <numeric>
#include <stdexcept>
#include <string>
#include <thread>
#include <vector>

#include "platform/core/TestHelp.h"
#include "platform/core/qelcore/AskDisk.h"
#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/Reachable.h"

using namespace qelcore::threads;
using qelcore::testhelp::RunMainThreadUntil;
using testing::ElementsAre;

namespace {
TEST(MainThread, CallsRunInOrderAndNeverInsideTheOneThatPostsThem) {
    qelcore::debug::SetErrorReport([](auto const&) {});
    std::vector<int> ran;
    AsyncCallFromMainThread([&] {
        // Goes to the end of the queue, behind the call that pushes 2, which was posted before
        // this one started to run.
        AsyncCallFromMainThread([&] { ran.push_back(3); });
        ran.push_back(1);
        throw std::runtime_error("reported, and the next one runs");
    });
    AsyncCallFromMainThread([&] { ran.push_back(2); });
    EXPECT_TRUE(ran.empty());
    EXPECT_TRUE(RunMainThreadUntil([&] { return ran.size() == 3; }));
    EXPECT_THAT(ran, ElementsAre(1, 2, 3));
}

TEST(MainThread, ALinkReachesOnlyAnObjectThatIsStillThere) {
    struct Panel {
        int updates = 0;
        Reachable<Panel> reachable{*this};
    };
    auto panel = std::make_unique<Panel>();
    Link<Panel> const link = panel->reachable.GetLink();
    int updates = 0;
    auto const update = [&](Panel& panel) { updates = ++panel.updates; };
    link.Tell(update);
    EXPECT_EQ(updates, 0) << "only in a later turn";
    RunMainThreadCalls();
    EXPECT_EQ(updates, 1);
    // The link is checked when the call runs, not when it is posted: the panel is still there on
    // this line and gone by the time of the turn.
    link.Tell(update);
    panel.reset();
    RunMainThreadCalls();
    link.TellNow(update);
    EXPECT_EQ(updates, 1);
}

TEST(MainThread, AModalLoopGetsATurnForTheCallsBehindTheOneThatOpenedIt) {
    // stands for the event loop: a turn that was asked for
    std::atomic<int> turns{0};
    SetMainThreadWaker([&] { ++turns; });
    bool closed = false;
    AsyncCallFromMainThread([&] {
        // A turn is taken only if one was asked for, as a real event loop would do. Calls left
        // waiting behind this one must therefore have asked again before it started.
        while (!closed && turns > 0) {
            --turns;
            RunMainThreadCalls();
        }
    });
    AsyncCallFromMainThread([&] { closed = true; });
    // Two calls were posted, but the first request for a turn covers both. The exchange also uses
    // it up, so what the loop sees was asked for later.
    EXPECT_EQ(turns.exchange(0), 1);
    RunMainThreadCalls();
    EXPECT_TRUE(closed);
    // The waker refers to a local variable and has to go before that does.
    SetMainThreadWaker({});
}

TEST(MainThread, AFloodLeavesTheEventLoopItsTurns) {
    std::atomic<int> turns{0};
    SetMainThreadWaker([&] { ++turns; });
    int ran = 0;
    for (int i = 0; i < 30; ++i)
        AsyncCallFromMainThread([&] {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            ++ran;
        });
    // Forgets the request made by the posting, so that the next count holds only what the run
    // itself asks for.
    turns = 0;
    RunMainThreadCalls();
    // The calls sleep at least 30 milliseconds in all. The run gives up before that and asks for
    // one more turn to go on with the rest.
    EXPECT_LT(ran, 30);
    EXPECT_EQ(turns, 1);
    while (turns.exchange(0) > 0) RunMainThreadCalls();
    EXPECT_EQ(ran, 30);
    SetMainThreadWaker({});
}

TEST(MainThread, AWorkerGetsResultAndExceptionWhileTheMainThreadWaits) {
    AsyncExecutor worker;
    int result = 0;
    std::string error;
    worker.AsyncCall([&] {
        result = SyncCallFromMainThread([] { return CurrentThreadIsMainThread() ? 5 : 0; });
        try {
            SyncCallFromMainThread([] { throw std::runtime_error("no window"); });
        } catch (std::runtime_error const& thrown) {
            error = thrown.what();
        }
    });
    // The worker is blocked until the main thread has run its calls, so Wait has to run them while
    // it waits; otherwise the two would wait for each other forever. It also makes result and
    // error ready to be read here.
    worker.Wait();
    EXPECT_EQ(result, 5);
    EXPECT_EQ(error, "no window");
}

TEST(Gate, WaitsForItsTime) {
    Gate gate;
    EXPECT_FALSE(gate.PassThrough(0));
    EXPECT_FALSE(gate.PassThrough(5));
    std::thread opener([&] {
        EXPECT_FALSE(gate.PassThrough(5));
        gate.Open();
    });
    // Without a time this waits until the gate opens, however long that takes. One passage does
    // not close it again: only Close does.
    EXPECT_TRUE(gate.PassThrough());
    opener.join();
    EXPECT_TRUE(gate.PassThrough(0));
    gate.Close();
    EXPECT_FALSE(gate.PassThrough(0));
}

TEST(AsyncExecutor, RunsEverythingInOrderAlsoAfterItsLastReference) {
    qelcore::debug::SetErrorReport([](auto const&) {});
    std::vector<int> ran;
    Gate begin;
    {
        AsyncExecutor worker;
        // Holds the worker back, so that the calls below are still in the queue when the last
        // reference goes at the end of the block.
        worker.AsyncCall([&] { begin.PassThrough(); });
        worker.AsyncCall([] { throw std::runtime_error("reported, and the next one runs"); });
        for (int i = 0; i < 100; ++i) worker.AsyncCall([&, i] { ran.push_back(i); });
    }
    EXPECT_FALSE(WaitForExecutors(1));
    begin.Open();
    // An executor that was never given a call must not keep the wait below from ending.
    AsyncExecutor const idle;
    EXPECT_TRUE(WaitForExecutors(5000));
    std::vector<int> expected(100);
    std::iota(expected.begin(), expected.end(), 0);
    EXPECT_EQ(ran, expected);
}

TEST(AskDisk, ASilentDriveHoldsUpTheMainThreadOnceAndNoOtherDrive) {
    constexpr char16_t const *kDrive = u"/proc/films/a.mp4", *kOther = u"/films/a.mp4";  // two mounts of any computer
    std::vector<std::string> heard;
    auto const late = [&](char const* what) { return [&heard, what] { heard.emplace_back(what); }; };
    // An answer in time returns true and drops the late callback: "quick" never turns up in the
    // list.
    EXPECT_TRUE(AskDisk(
        kDrive, [] {}, late("quick")));

    // Shared with the question, because that may still run on its worker after this test has given
    // up on it.
    auto const drive = std::make_shared<Gate>();
    EXPECT_FALSE(AskDisk(
        kDrive, [drive] { drive->PassThrough(); }, late("first")));
    auto const begin = std::chrono::steady_clock::now();
    // The drive is known to be silent, so each question returns its fallback, the row number,
    // without waiting. A wait for each of the 1000 would break the limit of one second below.
    for (int row = 0; row < 1000; ++row) EXPECT_EQ(AskDiskOr(row, kDrive, [] { return -1; }), row);
    EXPECT_FALSE(AskDisk(
        kDrive, [] {}, late("second")));
    EXPECT_EQ(AskDiskOr(0, kOther, [] { return 1; }), 1);
    EXPECT_LT(std::chrono::steady_clock::now() - begin, std::chrono::seconds(1));

    drive->Open();
    EXPECT_TRUE(WaitForExecutors(60000));
    RunMainThreadUntil([&] { return heard.size() == 2; });
    // Both questions were kept and answered late, in the order in which they were asked.
    EXPECT_THAT(heard, ElementsAre("first", "second"));
    EXPECT_EQ(AskDiskOr(0, kDrive, [] { return 1; }), 1) << "it answers again";
}

TEST(AskDisk, ADriveThatHasStumbledOnceIsAwaitedAsBefore) {
    constexpr char16_t const* kDrive = u"/proc/films/a.mp4";
    bool isLate = false;
    EXPECT_FALSE(AskDisk(
        kDrive, [] { std::this_thread::sleep_for(std::chrono::milliseconds(400)); }, [&] { isLate = true; }));
    EXPECT_TRUE(RunMainThreadUntil([&] { return isLate; }));
    auto const answer = [] { return std::this_thread::sleep_for(std::chrono::milliseconds(60)), 1; };
    // The result is left open: this question may still meet the distrust left by the slow one. Its
    // answer restores the trust, so the same 60 milliseconds are waited for at the end.
    AskDiskOr(0, kDrive, answer);
    EXPECT_TRUE(WaitForExecutors(5000));
    // The condition never holds, so this just runs calls for a while and lets late news arrive.
    RunMainThreadUntil([] { return false; }, 20);
    EXPECT_EQ(AskDiskOr(0, kDrive, answer), 1);
}

TEST(AskDisk, ASilentDriveBehindALinkHoldsUpNothingBesideTheLink) {
    std::filesystem::path const folder = std::filesystem::temp_directory_path() / "links-of-AskDisk";
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder / "network");
    std::filesystem::create_directory_symlink("/proc", folder / "network/drive");
    // Relative, with a ".." in it, and leading to a second link: finding the drive takes several
    // steps, each from the folder of the link.
    std::filesystem::create_directory_symlink("network/../network/drive", folder / "films");
    std::filesystem::create_symlink("circle", folder / "circle");
    auto const path = [&](char const* name) { return qelcore::utility::UTF8to16((folder / name).native()); };
    auto const drive = std::make_shared<Gate>(), disk = std::make_shared<Gate>();
    // A worker writes the answer, and the main thread reads it only when it hears that it is there.
    std::string answer;
    std::vector<std::string> heard;
    auto const late = [&] { heard.push_back(answer); };
    EXPECT_FALSE(AskDisk(
        path("films/a.mp4"), [&, drive] { drive->PassThrough(), answer = "first"; }, late));
    EXPECT_EQ(AskDiskOr(0, path("b.mp4"), [] { return 1; }), 1);
    // A link to itself leads nowhere; following it has to stop at some point, and the question
    // still gets its answer.
    EXPECT_EQ(AskDiskOr(0, path("circle"), [] { return 1; }), 1);
    EXPECT_EQ(AskDiskOr(0, u"/proc/a.mp4", [] { return 1; }), 0) << "the link leads to this drive";
    drive->Open();
    EXPECT_TRUE(RunMainThreadUntil([&] { return !heard.empty(); }));

    // The disk of the link itself says late where it leads.
    EXPECT_FALSE(AskDisk(
        path("b.mp4"), [disk] { disk->PassThrough(); }, [] {}));
    // It is not yet known which drive this path leads to, because the disk that holds the link is
    // silent too. The question waits for that disk and then goes to the right drive.
    EXPECT_FALSE(AskDisk(
        path("films/a.mp4"), [&] { answer = "second"; }, late));
    disk->Open();
    EXPECT_TRUE(RunMainThreadUntil([&] { return heard.size() == 2; }));
    EXPECT_THAT(heard, ElementsAre("first", "second"));
    // Removes the links themselves and not what they lead to, so /proc stays untouched.
    std::filesystem::remove_all(folder);
}
}  // namespace
