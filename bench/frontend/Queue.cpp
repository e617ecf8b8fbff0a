// The queue as a user sees it: thousands of outputs beside few.
#include <QApplication>
#include <QElapsedTimer>
#include <QProcess>
#include <algorithm>
#include <clocale>
#include <filesystem>
#include <functional>
#include <memory>
#include <stdexcept>
#include <thread>
#include <vector>

#include "app/Profile.h"
#include "app/Session.h"
#include "bench/Bench.h"
#include "bench/frontend/Program.h"
#include "frontend/src/Commands/FormatChangeCmd.h"
#include "frontend/src/Commands/Undo.h"
#include "frontend/src/Core/FileAssetLists.h"
#include "frontend/src/Core/TextKeys.h"
#include "frontend/src/Core/UIUtils.h"
#include "platform/core/TestHelp.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/BatchFactory.h"
#include "platform/encoding/RWTBatch/BatchItem.h"
#include "platform/encoding/RWTBatch/BatchItemGroup.h"
#include "platform/encoding/RWTBatch/Messages.h"
#include "platform/encoding/TestHelp.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/toolkit/TestHelp.h"
#include "tests/support/Clips.h"
#include "tests/support/TestFolders.h"

namespace {
using namespace RWTBatch;
using bench::ProcessorTime;
using bench::Program;
using qelcore::utility::UTF8to16;

// All have the same clip, which is read once.
void AddSources(unsigned count) {
    // Goes on counting over all calls in this process, so no two outputs share a file name: after
    // 5,000 sources, the next is /tmp/5001.mp4.
    static unsigned sFile = 0;
    IBatchItemGroupRef clip;
    // A negative result means failure. Without the clip, each copy below would have nothing to
    // start from.
    if (BatchFactory::CreateBatchItemGr(CreateMediaSource(UTF8to16(support::LongClip()), {}, {}, {}), clip) < 0)
        throw std::runtime_error("cannot read the clip");
    for (unsigned number = 0; number < count; ++number) {
        IBatchItemGroupRef source;
        // Made from the group that holds the clip already, not from the path, so that thousands of
        // sources do not read it thousands of times.
        BatchFactory::CreateBatchItemGr(clip, source);
        UTF16String const file = UTF8to16("/tmp/" + std::to_string(++sFile) + ".mp4");
        // The output is put into the source before the source enters the queue, so the queue never
        // shows it without one.
        source->AddItem(BatchFactory::CreateBatchItem(source, {}, file, {}));
        GetBatchInstance()->AddItemGroup(source);
        // Run after each source, so that what the window does for it falls into the time when
        // AddThousand measures.
        qelui::testhelp::RunEvents();
    }
}

// The first output encodes; it is paused, so that only the messages take time. It begins when all are there: the time
// that remains would else be long, and be shown anew at each step. Its panel follows it only once it has told of its
// start. The program may save the queue meanwhile, so there are many steps, beside which that takes little.
double ShowProgress(unsigned outputs) {
    // Needs at least one output, as it takes the first of the first source. The program is
    // declared first and so goes last, after the references to the output and the encoder.
    Program const program;
    AddSources(outputs);
    IBatchItemRef const output = GetBatchInstance()->GetItemGroupAt(0)->GetItemAt(0);
    auto const encoder = GetBatchInstance()->GetBatchEncoder();
    testhelp::SetRealTime(true);
    encoder->Start();
    // Progress above zero shows that the encode is really under way; pausing earlier could come
    // before the start has been told.
    if (!qelcore::testhelp::RunMainThreadUntil([&] { return output->GetProgress() > 0; }, 10000))
        throw std::runtime_error("the encode does not begin");
    encoder->Pause();
    // Handles what the start and the pause have left behind, before the clock runs.
    qelui::testhelp::RunEvents();
    double const time = ProcessorTime([&] {
        // The steps run from 0 to 0.9999, step 5000 being 0.5, so no message ever reports a
        // finished output. Events run after each message, so that each step is handled by itself
        // and not merged with the next.
        for (int step = 0; step < 10000; ++step) {
            ZKL::StationUtils::BroadcastMessage(encoder->GetStationID(),
                                                EncodingItemProgressMessage{output, float(step) / 10000});
            qelui::testhelp::RunEvents();
        }
    });
    // Outside the measured part, but before the program goes, which would otherwise close with an
    // encode still open.
    encoder->Stop(false);
    return time;
}

// The sources that are already present are added before the clock starts. Both sides then add the
// same thousand, so a difference comes from the length of the queue.
double AddThousand(unsigned present) {
    Program const program;
    AddSources(present);
    return ProcessorTime([] { AddSources(1000); });
}

// And back. All are selected, and the tree sums up its selection at each change.
double ChangeFormat(unsigned outputs) {
    using namespace RWT;
    Program const program;
    AddSources(outputs);
    // The focus has to come before the command, so that it is the outputs in the queue that get
    // selected.
    UIUtils::SetQueueTabPanelFocus(nullptr);
    UIUtils::ExecuteCommandIfEnabled("Edit.SelectAll");
    // The command names each output by two ids, that of its source and its own, so both are
    // collected before the clock starts.
    std::vector<Frontend::ItemIDInfo> items;
    for (IBatchItemRef const& output : GetOutputs())
        items.push_back({output->GetItemGroup()->GetGuid(), output->GetGuid()});
    auto const formats = GetEncoder()->GetExporters();
    // The name must be that of an existing exporter, as the result is used below without a check
    // for the end of the list. The list is kept in a variable because the iterator points into it.
    auto const webm = std::ranges::find(formats, u"WebM", [](auto const& each) { return each->GetDisplayName(); });
    return ProcessorTime([&] {
        UIUtils::ExecuteAndPostCmd(new Frontend::FormatChangeCmd(items, *webm, {}), ZDeed_ChangeFormat);
        // Within the time, so that what the window does after the change is counted, and likewise
        // after the undo.
        qelui::testhelp::RunEvents();
        UIUtils::ExecuteCommandIfEnabled("Edit.Undo");
        qelui::testhelp::RunEvents();
    });
}

// What a user waits for: seconds until all of them are in the queue.
class ThousandFiles {
public:
    // Real copies with paths of their own, so that each one has to be opened and read, unlike the
    // sources of AddSources. This happens before either measurement starts its clock.
    ThousandFiles() {
        for (int number = 0; number < 1000; ++number) {
            std::string const file = mFolder / (std::to_string(number) + ".mp4");
            std::filesystem::copy_file(support::PlainClip(), file);
            mFiles.emplace_back(UTF8to16(file));
        }
    }

    double AddByUser() const {
        return Wait([this](Program const& program) {
            program.GetFrontend()->AddFilesToBatch(RWT::Frontend::FilesToFileAssetContainers(mFiles));
        });
    }
    // The engine alone, on one worker.
    double AddByEngine() const {
        // The join keeps the worker's whole run inside the time. No events are handled meanwhile,
        // so the window adds nothing to this side.
        return Wait([this](Program const&) {
            std::thread([this] {
                for (File const& file : mFiles) {
                    IBatchItemGroupRef source;
                    BatchFactory::CreateBatchItemGr(CreateMediaSource(file.FullPath(), {}, {}, {}), source);
                    source->AddItem(BatchFactory::CreateBatchItem(source, {}, {}, {}));
                    GetBatchInstance()->AddItemGroup(source);
                }
            }).join();
        });
    }

private:
    // Takes elapsed time, not processor time, since a user also waits for the disk and for other
    // threads. The program starts before the clock, and it closes after the result is computed, so
    // neither is counted. The clock stops when add returns, so add must not return before its
    // files are in.
    static double Wait(std::function<void(Program const&)> const& add) {
        Program const program;
        QElapsedTimer time;
        time.start();
        add(program);
        return double(time.nsecsElapsed()) / 1e9;
    }

    // Declared before the list, and filled by the constructor, which needs the folder first.
    support::TempFolder mFolder;
    std::vector<File> mFiles;
};

double Start(unsigned outputs) {
    Program program;
    AddSources(outputs);
    // The new process is given only the configuration folder, so the queue has to reach it through
    // what the ending session leaves there.
    return program.StartAgain();
}

// Both sides send the same number of messages about one output; only the length of the queue
// differs.
bool const progress = bench::Add({.work = "progress shown, 10,000 outputs in the queue: ten",
                                  .goal = 1.5,
                                  .ours = [] { return ShowProgress(10000); },
                                  .peer = [] { return ShowProgress(10); },
                                  .turns = 3});
bool const adding = bench::Add({.work = "1,000 sources added to 5,000: to an empty queue",
                                .goal = 1.5,
                                .ours = [] { return AddThousand(5000); },
                                .peer = [] { return AddThousand(0); },
                                .turns = 3});
// Ten times the outputs should take about ten times as long, and the goal of 12 leaves a little
// room. Work that grows with the square would give about a hundred.
bool const formats = bench::Add({.work = "another format for 1,000 outputs, and undo: for 100",
                                 .goal = 12,
                                 .ours = [] { return ChangeFormat(1000); },
                                 .peer = [] { return ChangeFormat(100); }});
bool const files = bench::Add({.work = "1,000 files added by the user: by the engine alone",
                               .goal = 1.5,
                               .ours = [] { return ThousandFiles().AddByUser(); },
                               .peer = [] { return ThousandFiles().AddByEngine(); }});
bool const start = bench::Add({.work = "start with 1,000 outputs: with an empty queue",
                               .goal = 1.5,
                               .ours = [] { return Start(1000); },
                               .peer = [] { return Start(0); }});
}  // namespace
