// What the program itself costs while ffmpeg encodes.
#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <sstream>

#include "bench/Bench.h"
#include "bench/frontend/Program.h"
#include "frontend/src/Commands/QueueControlCommands.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/BatchEncoder.h"
#include "platform/encoding/RWTBatch/BatchItem.h"
#include "platform/encoding/RWTBatch/BatchItemGroup.h"
#include "tests/support/Clips.h"

extern char** environ;

namespace {
using bench::Cost;

// A minute in high definition, in a folder of its own for the result.
class Film {
public:
    Film() {
        std::string const clip = support::MakeClip(
            "hd60.mp4", {"-f", "lavfi", "-i", "testsrc2=d=60:s=1920x1080:r=25", "-f", "lavfi", "-i", "sine=d=60",
                         "-c:v", "libx264", "-preset", "veryfast", "-pix_fmt", "yuv420p"});
        std::filesystem::copy_file(clip, Path());
    }
    std::string Path() const { return mFolder / "film.mp4"; }

private:
    support::TempFolder mFolder;
};

// Of a process that has ended and whose parent has not asked for it yet.
Cost CostOf(pid_t process) {
    std::ifstream file("/proc/" + std::to_string(process) + "/stat");
    std::string text((std::istreambuf_iterator<char>(file)), {});
    // The name of the program stands in brackets as the second field and may itself hold blanks
    // and brackets. Behind the last bracket and a blank, the third field begins.
    std::istringstream fields(text.substr(text.rfind(')') + 2));
    std::string skipped;
    // Skips fields 3 to 13. The next four are user and system time of the process, then those of
    // the children it has waited for, all in clock ticks: at 100 a second, 150 and 50 make 2 s.
    for (int field = 3; field < 14; ++field) fields >> skipped;
    double user = 0, system = 0, childUser = 0, childSystem = 0;
    fields >> user >> system >> childUser >> childSystem;
    double const ticks = double(sysconf(_SC_CLK_TCK));
    return {(user + system) / ticks, (childUser + childSystem) / ticks};
}

Cost EncodeWithoutWindow() {
    Film const film;
    // Found from where the benchmark lies: "/b/bench/run" leads to "/b/bench/../bin/reelwright".
    std::string const program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "../bin/reelwright";
    std::string const path = film.Path();
    char const* const arguments[] = {program.c_str(), "--encode", path.c_str(), nullptr};
    posix_spawn_file_actions_t quiet;
    posix_spawn_file_actions_init(&quiet);
    posix_spawn_file_actions_addopen(&quiet, STDOUT_FILENO, "/dev/null", O_WRONLY, 0);
    pid_t process = 0;
    if (posix_spawn(&process, program.c_str(), &quiet, nullptr, const_cast<char**>(arguments), environ) != 0)
        throw std::runtime_error("the program does not start");
    posix_spawn_file_actions_destroy(&quiet);
    siginfo_t end{};
    // WNOWAIT leaves the ended process in place, so that its entry in /proc can still be read. The
    // waitpid further down lets it go, and must not come before CostOf.
    waitid(P_PID, id_t(process), &end, WEXITED | WNOWAIT);
    Cost const cost = CostOf(process);
    int status = 0;
    waitpid(process, &status, 0);
    if (status != 0) throw std::runtime_error("the film was not encoded");
    return cost;
}

Cost EncodeInWindow() {
    Film const film;
    // The program is made and destroyed in here, so opening and closing the window count too. The
    // film is copied before.
    return bench::Measure([&] {
        bench::Program const program;
        program.GetSession().AddFiles({qelcore::utility::UTF8to16(film.Path())});
        RWT::Frontend::RunCommand<RWT::Frontend::StartQueue>();
        auto const output = RWTBatch::GetBatchInstance()->GetItemGroupAt(0)->GetItemAt(0);
        auto const encoder = RWTBatch::GetBatchInstance()->GetBatchEncoder();
        bool shown = false;
        while (!program.GetFrontend()->GetIsBatchStopped()) {
            // Sleeps until there is an event. A loop that kept asking would use processor time of
            // its own, the very thing this row measures.
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
            shown = shown || encoder->GetPreviewFrame(output);
        }
        if (output->GetStatus() != RWTBatch::kStatus_Done) throw std::runtime_error("the film was not encoded");
        if (!shown) throw std::runtime_error("there was no live picture");
    });
}

// A run without a window also tells what ffmpeg takes for the very same arguments.
Cost sPlain;
// Children's time of 0 means that no run has been made yet, as when only the row with the window
// was asked for. Otherwise the last run is used again: in the first turn the one just made by
// ours, in the second, where the peer comes first, the one from the turn before.
double FFmpegAlone() {
    if (sPlain.children == 0) sPlain = EncodeWithoutWindow();
    return sPlain.children;
}

// Both rows hold our own time against the children's. If ffmpeg takes 100 s, the program may add 3
// s without a window and 6 s with one.
bool const plain = bench::Add({.work = "encode a 60 s clip, start and end: our own time",
                               .goal = 0.03,
                               .ours = [] { return (sPlain = EncodeWithoutWindow()).own; },
                               .peer = FFmpegAlone,
                               .turns = 3});
bool const window = bench::Add({.work = "the same with window and live picture",
                                .goal = 0.06,
                                .ours = [] { return EncodeInWindow().own; },
                                .peer = FFmpegAlone,
                                .turns = 3});
}  // namespace
