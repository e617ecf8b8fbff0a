// What a large watch folder costs while nothing arrives in it.
#include <QEventLoop>
#include <QTimer>
#include <algorithm>
#include <chrono>
#include <filesystem>

#include "bench/Bench.h"
#include "bench/frontend/Program.h"
#include "frontend/src/Commands/AddWatchFolderCmd.h"
#include "tests/support/Clips.h"

namespace {
// Also the other side of the comparison, so the result is a share of one core: 0.3 seconds of work
// in 30 give 0.01.
constexpr int kMeasured = 30;  // seconds

// Runs the event loop and does not just sleep, so timers and folder watching go on.
void RunFor(int seconds) {
    QEventLoop loop;
    QTimer::singleShot(std::chrono::seconds(seconds), &loop, &QEventLoop::quit);
    loop.exec();
}

// Each further name of a finished file is a finished one.
void FillWithFinishedFiles(std::filesystem::path const& folder, int count) {
    std::filesystem::copy_file(support::PlainClip(), folder / "0.mp4");
    RWT::Frontend::AddWatchFolders({Dir(qelcore::utility::UTF8to16(folder.string()))});
    while (!std::filesystem::exists(folder / "Output/0.mp4")) RunFor(1);
    // Starts at 1, because the copied file is number 0 and count includes it. Links take no
    // further space for the clip.
    for (int number = 1; number < count; ++number)
        std::filesystem::create_hard_link(folder / "0.mp4", folder / (std::to_string(number) + ".mp4"));
    // Gives the program time to notice the new names before anything is measured.
    RunFor(30);
}

double RestWith(int files) {
    support::TempFolder const folder;
    bench::Program const program;
    // Without files no folder is watched at all, which gives the cost of the idle program.
    if (files > 0) FillWithFinishedFiles(folder.Path(), files);
    return bench::ProcessorTime([] { RunFor(kMeasured); });
}

// The idle cost is subtracted; chance can make the difference negative, so it stops at zero.
bool const rest = bench::Add({.work = "watch 10,000 finished files, of one core",
                              .goal = 0.01,
                              .ours = [] { return std::max(RestWith(10000) - RestWith(0), 0.0); },
                              .peer = [] { return double(kMeasured); },
                              .turns = 1});
}  // namespace
