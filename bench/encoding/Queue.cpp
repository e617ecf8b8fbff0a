// The queue beside libavformat, pugixml and plain ffmpeg.
extern "C" {
#include <libavformat/avformat.h>
}
#include <malloc.h>

#include <filesystem>
#include <pugixml.hpp>
#include <stdexcept>

#include "bench/Bench.h"
#include "platform/core/qelcore/File.h"
#include "platform/core/qelcore/Text.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/EncoderHost/PresetFiles.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/BatchFactory.h"
#include "platform/encoding/RWTBatch/BatchItem.h"
#include "platform/encoding/RWTBatch/BatchItemGroup.h"
#include "platform/encoding/TestHelp.h"
#include "tests/support/Clips.h"
#include "tests/support/TestFolders.h"

namespace {
using namespace RWTBatch;
using bench::Cost, bench::Measure, bench::ProcessorTime;
using qelcore::utility::UTF8to16;
using support::MakeClip, support::RunProgram;

IBatchRef Queue() { return GetBatchInstance(); }
// All rows here work on the one batch instance, so each has to leave it empty for the next. Groups
// go from the end, and the loop stops when the count is 0.
void EmptyQueue() {
    while (unsigned const count = Queue()->GetItemGroupCount()) Queue()->RemoveItemGroupAt(count - 1);
}

std::string HDClip() {
    return MakeClip("hd10.mp4", {"-f", "lavfi", "-i", "testsrc2=d=10:s=1920x1080:r=25", "-f", "lavfi", "-i",
                                 "sine=d=10", "-c:v", "libx264", "-preset", "veryfast", "-pix_fmt", "yuv420p"});
}
// 4K at 50 Mbit a second, with the grain of a small sensor.
std::string PhoneClip() {
    return MakeClip("phone50.mp4",
                    {"-f",           "lavfi",           "-i",      "testsrc2=d=5:s=3840x2160:r=30,noise=alls=6:allf=t",
                     "-f",           "lavfi",           "-i",      "sine=d=5",
                     "-c:v",         "libx265",         "-preset", "ultrafast",
                     "-x265-params", "log-level=error", "-b:v",    "50M",
                     "-pix_fmt",     "yuv420p",         "-tag:v",  "hvc1"});
}

// Goes through a file because presets are read from files. The width follows from the height in
// whole numbers, 1080 giving 1920 and 360 giving 640. Quality 23 and 192 for the audio have to
// stay equal to what EncodePlainly tells ffmpeg, or the two sides would no longer do the same
// work.
EncoderHost::IPresetRef Preset(int height) {
    support::TempFolder const folder;
    support::WriteFile(folder / "a.epr", "<preset version=\"1\" id=\"" +
                                             qelcore::utility::UTF16to8(Guid::CreateUnique().AsString()) +
                                             "\" name=\"Web\" format=\"h264\"><video width=\"" +
                                             std::to_string(height * 16 / 9) + "\" height=\"" + std::to_string(height) +
                                             "\" quality=\"23\"/><audio bitrate=\"192\"/></preset>");
    return EncoderHost::FileBasedPresetHandler::ReadPresetFromFileNotCache(UTF8to16(folder / "a.epr"));
}

IBatchItemGroupRef AddSource(std::string const& path) {
    IBatchItemGroupRef group;
    // A clip that cannot be read has to stop the run, since a queue with nothing to do would look
    // very fast.
    if (BatchFactory::CreateBatchItemGr(CreateMediaSource(UTF8to16(path), {}, {}, {}), group) < 0)
        throw std::runtime_error("cannot read " + path);
    return group;
}

// Gives the source one output for each height and runs them all as one group. Presets and items
// are made before the measure starts, so what counts is the run of the queue.
Cost Encode(std::string const& clip, std::vector<int> const& heights) {
    support::TempFolder const folder;
    auto const group = AddSource(clip);
    for (int const height : heights)
        group->AddItem(BatchFactory::CreateBatchItem(group, {}, UTF8to16(folder / std::to_string(height) + ".mp4"),
                                                     Preset(height)));
    Queue()->AddItemGroup(group);
    Cost const cost = Measure([] { testhelp::RunQueue(600000); });
    // An encode that broke off early would otherwise count as a cheap one.
    if (group->HasErrors() || group->GetStatus() != kStatus_Done) throw std::runtime_error("the encode failed");
    EmptyQueue();
    return cost;
}

// Starts ffmpeg once for each height, so the clip is decoded anew every time. Each run writes over
// the same a.mp4, which is why -y is there. The width of -2 keeps the shape of the picture and
// makes the number even.
double EncodePlainly(std::string const& clip, std::vector<int> const& heights) {
    support::TempFolder const folder;
    return ProcessorTime([&] {
        for (int const height : heights)
            RunProgram({"ffmpeg", "-v", "error", "-i", clip, "-vf", "scale=-2:" + std::to_string(height), "-c:v",
                        "libx264", "-pix_fmt", "yuv420p", "-crf", "23", "-c:a", "aac", "-b:a", "192k", folder / "a.mp4",
                        "-y"});
    });
}

// The clip is made while the arguments are worked out, before either side starts to measure. With
// a goal of 1.05, the queue may take 5 % more than ffmpeg alone, its own time and that of its
// children together.
bool const oneOutput = bench::Add({.work = "HD output of a 10 s clip: one run of ffmpeg",
                                   .goal = 1.05,
                                   .ours =
                                       [] {
                                           Cost const cost = Encode(HDClip(), {1080});
                                           return cost.own + cost.children;
                                       },
                                   .peer = [] { return EncodePlainly(HDClip(), {1080}); }});
// If the three runs of ffmpeg take 100 s of processor time, the queue may take 75 s for the same
// three outputs. The peer decodes the 4K clip three times.
bool const threeOutputs = bench::Add({.work = "three outputs of a phone's clip: three runs of ffmpeg",
                                      .goal = 0.75,
                                      .ours =
                                          [] {
                                              Cost const cost = Encode(PhoneClip(), {1080, 720, 360});
                                              return cost.own + cost.children;
                                          },
                                      .peer =
                                          [] {
                                              return EncodePlainly(PhoneClip(), {1080, 720, 360});
                                          },
                                      .turns = 3});

// Adding sources

std::vector<std::string> const& Clips() {
    // Has to stand before the list, whose initialiser already writes into it. Both are static, so
    // the 1,000 files are made once and serve every turn.
    static support::TempFolder const folder;
    static std::vector<std::string> const clips = [] {
        std::string const mov =
            MakeClip("small.mov", {"-f", "lavfi", "-i", "testsrc2=d=1:s=640x360:r=25", "-c:v", "prores"});
        std::string const mkv = MakeClip("small.mkv", {"-f", "lavfi", "-i", "testsrc2=d=1:s=640x360:r=25"});
        std::vector<std::string> clips;
        for (int number = 0; number < 1000; ++number) {
            // The kinds take turns: numbers 0, 3, 6 are the plain clip, 1, 4, 7 the mov and 2, 5,
            // 8 the mkv, which makes 334, 333 and 333. Each copy keeps the ending of its kind, as
            // in "1.mov".
            std::string const clip = number % 3 == 0 ? support::PlainClip() : number % 3 == 1 ? mov : mkv;
            clips.push_back(folder / std::to_string(number) + clip.substr(clip.rfind('.')));
            std::filesystem::copy(clip, clips.back());
        }
        return clips;
    }();
    return clips;
}

// The least that libavformat needs to know a clip's streams. When opening fails it frees the
// context itself, so there is nothing to close before the throw.
void Probe(std::string const& path) {
    AVFormatContext* context = nullptr;
    if (avformat_open_input(&context, path.c_str(), nullptr, nullptr) < 0)
        throw std::runtime_error("cannot open " + path);
    avformat_find_stream_info(context, nullptr);
    avformat_close_input(&context);
}

bool const clipsAdded =
    bench::Add({.work = "1,000 clips added: libavformat alone",
                .goal = 1.3,
                .ours =
                    [] {
                        // Called ahead of the measure, as the first call copies 1,000 files. The
                        // preset is made out here for the same reason and kept for later turns.
                        auto const& clips = Clips();
                        static auto const preset = Preset(720);
                        double const time = ProcessorTime([&] {
                            for (std::string const& clip : clips) {
                                auto const group = AddSource(clip);
                                group->AddItem(BatchFactory::CreateBatchItem(group, {}, {}, preset));
                                Queue()->AddItemGroup(group);
                            }
                        });
                        // Emptied after the clock has stopped: the row is about adding, and the
                        // peer has nothing like this to do.
                        EmptyQueue();
                        return time;
                    },
                .peer =
                    [] {
                        // Clips() may stand inside the measure because the first turn starts with
                        // ours, which has made the files by then.
                        return ProcessorTime([] {
                            for (auto const& clip : Clips()) Probe(clip);
                        });
                    }});

// The queue's file

constexpr int kOutputs = 10000;

// 10,000 outputs of 5,000 sources.
File const& QueueFile() {
    static support::TempFolder const folder;
    static File const file(UTF8to16(folder / "queue.xml"));
    // Later calls end here. The first one fills the shared queue and empties it again, so it has
    // to come before anything else is put in there.
    if (file.Exists()) return file;
    auto const preset = Preset(720);
    // 5,000 sources with two outputs each. The first source gets "Interview 0_Web.mp4" and
    // "Interview 0_Archive.mp4", so no two outputs share a path.
    for (int source = 0; source < kOutputs / 2; ++source) {
        IBatchItemGroupRef group;
        BatchFactory::CreateBatchItemGr(AddSource(support::PlainClip()), group);
        for (char const* name : {"Web", "Archive"})
            group->AddItem(BatchFactory::CreateBatchItem(
                group, {}, UTF8to16(folder / "Results/Interview " + std::to_string(source) + "_" + name + ".mp4"),
                preset));
        Queue()->AddItemGroup(group);
    }
    Queue()->Save(file.FullPath());
    EmptyQueue();
    return file;
}

double SaveAndLoad() {
    // Fetched before the measure, or the first turn would also pay for making the file.
    UTF16String const path = QueueFile().FullPath();
    double time = ProcessorTime([&] { Queue()->Load(path); });
    // Stands between two measures, so the check itself costs nothing. Saving a queue that had
    // loaded just a part would be too cheap.
    if (Queue()->GetItemGroupCount() != kOutputs / 2) throw std::runtime_error("the queue was not loaded");
    time += ProcessorTime([&] { Queue()->Save(path); });
    EmptyQueue();
    return time;
}

// Reads the document, makes one with the same content, and writes that.
double SaveAndLoadDocument() {
    std::string const path = qelcore::utility::UTF16to8(QueueFile().FullPath());
    return ProcessorTime([&] {
        pugi::xml_document read, made;
        read.load_file(path.c_str());
        // Copies the whole tree below the root node by node, as the counterpart to the queue
        // building its own objects and writing them out. The result goes to a second file, so the
        // one that both sides read stays as the queue wrote it.
        made.append_copy(read.document_element());
        made.save_file((path + ".copy").c_str());
    });
}

bool const queueFile = bench::Add({.work = "queue of 10,000 outputs loaded and saved: pugixml alone",
                                   .goal = 3,
                                   .ours = SaveAndLoad,
                                   .peer = SaveAndLoadDocument,
                                   .turns = 15});

bool const memory = bench::Add({.work = "memory of an output in a loaded queue: 2.4 KB",
                                .goal = 1,
                                .ours =
                                    [] {
                                        UTF16String const path = QueueFile().FullPath();
                                        // Bytes that malloc has given out, taken on both sides of
                                        // the load alone. The path is fetched earlier and the
                                        // queue emptied later, so neither blurs the difference. A
                                        // growth of 24,576,000 bytes over 10,000 outputs is 2.4 KB
                                        // each, the very limit, as the peer is a constant and the
                                        // goal 1.
                                        std::size_t const before = mallinfo2().uordblks;
                                        Queue()->Load(path);
                                        std::size_t const after = mallinfo2().uordblks;
                                        EmptyQueue();
                                        return double(after - before) / kOutputs / 1024;
                                    },
                                .peer = [] { return 2.4; },
                                .turns = 1,
                                .unit = "KB"});
}  // namespace
