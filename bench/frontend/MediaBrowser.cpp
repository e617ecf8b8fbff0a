// What looking through folders and watching clips costs.
#include <QElapsedTimer>
#include <QTimer>
#include <QWidget>
#include <atomic>
#include <chrono>
#include <filesystem>
#include <thread>

#include "bench/Bench.h"
#include "bench/frontend/Program.h"
#include "frontend/src/Core/PanelTypes.h"
#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/Panels/MediaBrowserUIManager.h"
#include "platform/core/qelcore/Debug.h"
#include "platform/media/BE/MediaInfo.h"
#include "platform/services/HS/Film.h"
#include "platform/services/HS/Mpv.h"
#include "platform/services/qelmediabrowser/FileTree.h"
#include "platform/toolkit/native/Native.h"
#include "platform/workspace/qelworkspace/Workspace.h"
#include "tests/support/Clips.h"

namespace {
using qelcore::utility::UTF8to16;
using qelmediabrowser::FileTree;

// Sleeps between the events, so that waiting costs nothing.
template <class Condition> void RunUntil(Condition condition) {
    // The timer is there only to end the wait inside processEvents. Without it, a condition that
    // becomes true without an event would be looked at only when something else arrives; with it,
    // the check comes about every 10 ms at the latest.
    QTimer wake;
    wake.start(10);
    while (!condition()) QCoreApplication::processEvents(QEventLoop::AllEvents | QEventLoop::WaitForMoreEvents);
}

// Needs a running program whose workspace already holds a media browser tab, as the tab and its
// tree are used without a check.
FileTree& GetList() {
    auto* const panel = qelworkspace::workspace::WorkspaceUtils::FindFirstTabOfType(
        ulk::app::App::GetApp()->GetWorkspace(), RWT::Frontend::sPanelTabType_MediaBrowser);
    return *panel->GetTypedControlForID<FileTree>("FileTree");
}

// ---- a large folder

constexpr int kFiles = 10000;

// Both measurements list this same folder. Only the first call writes the files: create_directory
// returns false once the folder exists, and the path is then returned at once.
std::string LargeFolder() {
    static support::TempFolder const folder;
    std::string const path = folder / "clips";
    if (!std::filesystem::create_directory(path)) return path;
    // 7919 shares no factor with 10,000, so each number from 0 to 9999 comes exactly once but out
    // of order: 0, 7919, 5838, 3757 and so on. The files are therefore not created in the order of
    // their names.
    for (int i = 0; i < kFiles; ++i)
        support::WriteFile(path + "/take " + std::to_string(i * 7919 % kFiles) + ".mp4", "");
    return path;
}

double SecondsToFirstRows() {
    std::string const folder = LargeFolder();
    bench::Program const program;
    FileTree& list = GetList();
    // The program has just started, and still looks for presets.
    QElapsedTimer time;
    time.start();
    // This second runs the event loop instead of sleeping, so that the work of the start can go
    // on. The restart below keeps it out of the result.
    RunUntil([&] { return time.elapsed() > 1000; });
    time.restart();
    RWT::Frontend::GetMediaBrowserUIManager()->RevealInMediaBrowser(UTF8to16(folder + "/take 0.mp4"));
    // Ends as soon as some rows are displayed, not when all 10,000 are known.
    RunUntil([&] { return !list.GetDisplayedRows().empty(); });
    return double(time.nsecsElapsed()) / 1e9;
}

// By a worker after a pause, as in the program: a processor that has rested is slow at first.
double SecondsOfBareListing() {
    std::string const folder = LargeFolder();
    std::this_thread::sleep_for(std::chrono::seconds(1));
    QElapsedTimer time;
    time.start();
    std::vector<std::string> names;
    // The time includes starting and joining the thread, and the join must come before names is
    // read.
    std::thread([&] {
        for (auto const& entry : std::filesystem::directory_iterator(folder)) names.push_back(entry.path().filename());
    }).join();
    return double(time.nsecsElapsed()) / 1e9 + (names.size() == kFiles ? 0 : 1e9);
}

bool const folder = bench::Add({.work = "a folder with 10,000 files to its first rows",
                                .goal = 2,
                                .ours = SecondsToFirstRows,
                                .peer = SecondsOfBareListing});

// ---- a film

constexpr int kWidth = 430, kHeight = 242, kSeconds = 5;

// The clip lasts ten seconds, twice what is played, so neither side reaches its end while it is
// measured.
std::string Film() {
    return support::MakeClip("hd10s.mp4", {"-f", "lavfi", "-i", "testsrc2=d=10:s=1920x1080:r=25", "-f", "lavfi", "-i",
                                           "sine=d=10", "-pix_fmt", "yuv420p"});
}

double CostOfPanel() {
    BE::IMediaInfoRef info;
    std::ignore = BE::ReadMediaInfo(UTF8to16(Film()), info);
    bench::Program const program;
    qelcore::debug::DebugDatabase::SetEntry("Player.Sound", "null");
    Ptr<HS::PlayerView> const player = new HS::PlayerView;
    QWidget& widget = *qelui::native::GetWidget(*player);
    // 1920 by 1080 scaled to a width of 430 gives a height of 241.9, hence 242. The extra 52 leave
    // the picture the size that CostOfPlainBuffer draws.
    widget.resize(kWidth, kHeight + 52);  // with its controls
    widget.show();
    player->SetSource(BE::SequenceFactory::CreateSequence(info));
    // Waits for the first picture, so that opening the clip stays out of the cost. The other side
    // does the same with drawUntil(1).
    RunUntil([&] { return bool(player->GetPicture()); });
    return bench::ProcessorTime([&] {
        player->Play(1);
        RunUntil([&] { return player->GetPosition().Seconds() >= kSeconds; });
        player->Play(0);
    });
}

// Plays the same film with mpv alone, which draws in software into plain memory: no widget and no
// event loop take part.
double CostOfPlainBuffer() {
    HS::Mpv const& mpv = *HS::Mpv::Get();
    mpv_handle* const handle = mpv.create();
    // These are set before initialize, since mpv reads some of them only then. "libmpv" as output
    // hands the pictures to the render context made below, and "pause" holds the film at its first
    // picture until the measurement begins.
    for (auto const& [name, value] : {std::pair{"vo", "libmpv"},
                                      {"ao", "null"},
                                      {"hwdec", "no"},
                                      {"sws-fast", "yes"},
                                      {"sws-scaler", "bilinear"},
                                      {"video-timing-offset", "0"},
                                      {"pause", "yes"}})
        mpv.setOption(handle, name, value);
    mpv.initialize(handle);
    // Arrays and not literals, because the parameters take pointers to data that is not const.
    char type[] = MPV_RENDER_API_TYPE_SW, format[] = "bgr0";
    mpv_render_param create[] = {{MPV_RENDER_PARAM_API_TYPE, type}, {}};
    mpv_render_context* renderer = nullptr;
    mpv.createRenderer(&renderer, handle, create);
    std::atomic<int> news = 0;
    // mpv calls this from threads of its own and forbids calls back into it from here, so it only
    // counts and wakes the waiting loop. The counter must outlive the renderer.
    mpv.setUpdate(
        renderer,
        [](void* count) {
            ++*static_cast<std::atomic<int>*>(count);
            static_cast<std::atomic<int>*>(count)->notify_one();
        },
        &news);
    HS::Picture const picture(kWidth, kHeight);
    // The draw list below keeps pointers to these variables, so they have to live as long as it is
    // used. Zero for the target time makes render return at once instead of waiting until the
    // picture is due.
    int size[] = {kWidth, kHeight}, doNotWait = 0, pictures = 0;
    std::size_t rowBytes = picture.rowBytes;
    mpv_render_param draw[] = {{MPV_RENDER_PARAM_SW_SIZE, size},
                               {MPV_RENDER_PARAM_SW_FORMAT, format},
                               {MPV_RENDER_PARAM_SW_STRIDE, &rowBytes},
                               {MPV_RENDER_PARAM_SW_POINTER, picture.pixels.get()},
                               {MPV_RENDER_PARAM_BLOCK_FOR_TARGET_TIME, &doNotWait},
                               {}};
    // The count is a total over all calls, because pictures is not reset: after drawUntil(1), a
    // call with 125 draws 124 more.
    auto const drawUntil = [&](int count) {
        // Starting from zero makes a later call look for an update at once, so news that came
        // between two calls is not slept through.
        for (int seen = 0; pictures < count;) {
            news.wait(seen);
            // Taken before update and render, so that a callback during either of them ends the
            // next wait.
            seen = news;
            // Not each callback means a new picture; only those with the frame flag are drawn and
            // counted.
            if (!(mpv.update(renderer) & MPV_RENDER_UPDATE_FRAME)) continue;
            mpv.render(renderer, draw);
            ++pictures;
        }
    };
    std::string const film = Film();
    char const* load[] = {"loadfile", film.c_str(), nullptr};
    mpv.command(handle, 0, load);
    drawUntil(1);
    double const cost = bench::ProcessorTime([&] {
        char const* no = "no";
        mpv.setProperty(handle, 0, "pause", MPV_FORMAT_STRING, &no);
        // At 25 pictures a second, 5 seconds make 125, which matches the position CostOfPanel
        // waits for.
        drawUntil(kSeconds * 25);
    });
    // The render context has to go before the player it belongs to.
    mpv.freeRenderer(renderer);
    mpv.destroy(handle);
    return cost;
}

bool const playing = bench::Add({.work = "playing an HD clip into the panel",
                                 .goal = 1.3,
                                 .ours = CostOfPanel,
                                 .peer = CostOfPlainBuffer,
                                 .turns = 3});
}  // namespace
