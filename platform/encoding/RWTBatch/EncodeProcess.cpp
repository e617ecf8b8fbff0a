#include "platform/encoding/RWTBatch/EncodeProcess.h"

#include <fcntl.h>
#include <poll.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <charconv>
#include <csignal>
#include <cstring>
#include <memory>
#include <optional>
#include <string_view>
#include <thread>

#include "platform/core/qelcore/Confinement.h"
#include "platform/core/qelcore/Desktop.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/RWTBatch/Complaints.h"
#include "platform/encoding/RWTBatch/Presets.h"
#include "platform/encoding/foundation/Preferences.h"

namespace RWTBatch {
using EncoderHost::Arguments;
using EncoderHost::EncodeCommand;

namespace {
std::atomic<bool> sRealTime = false;
std::string& Program() {
    static auto& program = *new std::string("ffmpeg");
    return program;
}

// The place behind the last input: what comes before it, outputs can share.
Arguments::const_iterator EndOfInputs(Arguments const& arguments) {
    auto const last = std::find(arguments.rbegin(), arguments.rend(), "-i");
    return last == arguments.rend() ? arguments.begin() : last.base() + 1;
}

// Reads one end of a pipe as lines.
class LineReader {
public:
    LineReader(Descriptor const& end, std::function<void(std::string_view)> line) : mEnd(end), mLine(std::move(line)) {}
    // False at the end.
    bool Read() {
        char bytes[4096];
        ssize_t const size = read(mEnd.Get(), bytes, sizeof bytes);
        if (size <= 0) {
            if (!mRest.empty()) mLine(mRest);
            return false;
        }
        mRest.append(bytes, std::size_t(size));
        std::size_t start = 0;
        for (std::size_t end; (end = mRest.find_first_of("\r\n", start)) != std::string::npos; start = end + 1)
            if (end > start) mLine(std::string_view(mRest).substr(start, end - start));
        mRest.erase(0, start);
        return true;
    }

private:
    Descriptor const& mEnd;
    std::function<void(std::string_view)> const mLine;
    std::string mRest;
};

// Takes all pictures out of the pipe, or the encode would stand, and keeps the newest.
class PictureReader {
public:
    PictureReader(Descriptor const& end, Preview& preview)
        : mEnd(end), mPreview(preview), mPixels(std::size_t(preview.GetWidth()) * preview.GetHeight() * 4) {}
    bool Read() {
        ssize_t const size = read(mEnd.Get(), mPixels.data() + mFilled, mPixels.size() - mFilled);
        if (size <= 0) return false;
        mFilled += std::size_t(size);
        if (mFilled < mPixels.size()) return true;
        std::size_t const full = mPixels.size();
        mPreview.Store(mPixels);
        mPixels.resize(full);
        mFilled = 0;
        return true;
    }

private:
    Descriptor const& mEnd;
    Preview& mPreview;
    std::vector<std::uint8_t> mPixels;
    std::size_t mFilled = 0;
};

struct Reader {
    int end;
    std::function<bool()> read;
    bool open = true;
};

// Also calls `tick` at least once a second.
void ReadAll(std::vector<Reader> readers, std::function<void()> const& tick) {
    constexpr int kSecond = 1000;
    while (std::erase_if(readers, [](Reader const& reader) { return !reader.open; }), !readers.empty()) {
        std::vector<pollfd> ends;
        for (Reader const& reader : readers) ends.push_back({reader.end, POLLIN, 0});
        if (poll(ends.data(), ends.size(), kSecond) < 0 && errno != EINTR) return;
        for (std::size_t index = 0; index < ends.size(); ++index)
            if (ends[index].revents) readers[index].open = readers[index].read();
        // Behind the news: this program itself may have been stopped for long.
        tick();
    }
}

// "[producer_xml] failed to load filter "frei0r.glow"": the name, or the kind of what has none. Empty: another line.
std::string FindMissingEffect(std::string_view line) {
    constexpr std::string_view kBeginning = "failed to load ";
    std::size_t const begin = line.find(kBeginning);
    if (begin == line.npos) return {};
    line.remove_prefix(begin + kBeginning.size());
    std::size_t const blank = std::min(line.find(' '), line.size());
    std::string_view name = line.substr(std::min(blank + 1, line.size()));
    if (name.starts_with('"')) name.remove_prefix(1);
    if (name.ends_with('"')) name.remove_suffix(1);
    return std::string(name.empty() || name == "(null)" ? line.substr(0, blank) : name);
}

enum class Feeding { kWhole, kFailed, kKilled, kRendererCrashed };

// Runs that write into one pipe, one after the other. A run that ends because nobody reads any more has not failed.
Feeding RunFeeds(ChildProcesses& children, EncodeCommand const& command, std::size_t row, pid_t leader,
                 Descriptor const& output, Descriptor const& errors) {
    // The plugins of the renderer write to its standard output what they like.
    std::vector<int> const ends = command.rendersEffects ? std::vector{-1, errors.Get(), errors.Get(), output.Get()}
                                                         : std::vector{-1, output.Get(), errors.Get()};
    for (Arguments const& run : command.feeds[row]) {
        pid_t const child = children.Start(run, ends, leader);
        if (child == ChildProcesses::kNone) return Feeding::kFailed;
        int const status = children.Wait(child);
        if (WIFSIGNALED(status) && WTERMSIG(status) == SIGPIPE) return Feeding::kWhole;
        if (WIFSIGNALED(status) && WTERMSIG(status) == SIGKILL) return Feeding::kKilled;
        if (WIFSIGNALED(status) && command.rendersEffects) return Feeding::kRendererCrashed;
        if (status != 0) return Feeding::kFailed;
    }
    return Feeding::kWhole;
}

// Between the encoder, the runs that feed it, and us.
struct Pipes {
    Pipe reports = MakePipe(), errors = MakePipe(), rendererErrors = MakePipe(), pictures;
    std::vector<Pipe> feeds;

    Pipes(std::size_t feedCount, bool withPictures) : feeds(feedCount) {
        for (Pipe& feed : feeds) feed = MakePipe();
        if (!withPictures) return;
        pictures = MakePipe();
        fcntl(pictures.write.Get(), F_SETPIPE_SZ, 1 << 20);
    }
    // Its arguments name them by their places.
    std::vector<int> GetEndsOfEncoder() const {
        std::vector<int> ends{-1, reports.write.Get(), errors.write.Get()};
        for (Pipe const& feed : feeds) ends.push_back(feed.read.Get());
        if (pictures.write.Get() >= 0) ends.push_back(pictures.write.Get());
        return ends;
    }
};

// The runs that feed the encoder, each row of them on a thread of its own.
class Feeders {
public:
    // Closes the ends that the encoder has. The last one who can write errors closes that pipe, which ends the reading.
    Feeders(ChildProcesses& children, EncodeCommand const& command, pid_t leader, Pipes& pipes)
        : mFeedings(command.feeds.size(), Feeding::kWhole) {
        pipes.reports.write = {};
        pipes.pictures.write = {};
        auto const errors = std::make_shared<Descriptor>(
            std::move(command.rendersEffects ? pipes.rendererErrors.write : pipes.errors.write));
        pipes.errors.write = {};
        pipes.rendererErrors.write = {};
        for (std::size_t row = 0; row < command.feeds.size(); ++row) {
            pipes.feeds[row].read = {};
            mThreads.emplace_back([&, row, leader, errors, output = std::move(pipes.feeds[row].write)] {
                // Projects come from anywhere, and their renderer can do much.
                bool const mayRun = !command.rendersEffects || qelcore::utility::ConfineThread(command.openForRenderer);
                mFeedings[row] = mayRun ? RunFeeds(children, command, row, leader, output, *errors) : Feeding::kFailed;
            });
        }
    }
    // The worst of them.
    Feeding Wait() {
        mThreads.clear();
        return mFeedings.empty() ? Feeding::kWhole : std::ranges::max(mFeedings);
    }

private:
    std::vector<Feeding> mFeedings;
    std::vector<std::jthread> mThreads;
};

// The encoder reports as long as it gets pictures. One from the renderer may take minutes, but not for ever.
class Patience {
public:
    void Renew() { mSince = qelcore::utility::UpTime(); }
    bool IsOver(int minutes) const {
        return qelcore::utility::UpTime() - mSince >= std::int64_t(minutes * 60) * 1'000'000'000;
    }

private:
    std::int64_t mSince = qelcore::utility::UpTime();
};

// "frame=25", with "frame=" as `key`. false: another line, or nothing is known yet.
bool ReadNumber(std::string_view line, std::string_view key, std::int64_t& number) {
    if (!line.starts_with(key)) return false;
    line.remove_prefix(key.size());
    return std::from_chars(line.data(), line.data() + line.size(), number).ec == std::errc();
}

// What the encoder cannot know, since it has only seen that its pictures end, or has not run at all. Else empty.
UTF16String ExplainEnd(int status, Feeding feeding, bool lacksPictures, bool standsStill, bool isSilent) {
    using qelcore::ZString, qelcore::utility::UTF8to16;
    if (lacksPictures) return ZString("$$$/RWT/Batch/NoPictures=None of its pictures can be read.");
    if (feeding == Feeding::kRendererCrashed)
        return ZString(
            "$$$/RWT/Batch/RendererCrashed=The program \"melt\" has crashed. One of the effects may be "
            "to blame.");
    if (standsStill)
        return ZString(
            "$$$/RWT/Batch/RendererStandsStill=The program \"melt\" has given no picture for ten minutes. One of the "
            "effects may be to blame.");
    if (feeding == Feeding::kKilled || (WIFSIGNALED(status) && WTERMSIG(status) == SIGKILL))
        return ZString("$$$/RWT/Batch/NoMemory=The system has ended the encoder. There may be too little memory.");
    // What the program before it says when it cannot start it.
    if (WIFEXITED(status) && (WEXITSTATUS(status) == 126 || WEXITSTATUS(status) == 127))
        return ZString("$$$/RWT/Batch/NoProgram=@0 cannot be started. Is it installed?", {UTF8to16(Program())});
    if (WIFSIGNALED(status) && isSilent)
        return ZString("$$$/RWT/Batch/EncoderKilled=The encoder was ended from outside (@0).",
                       {UTF8to16(strsignal(WTERMSIG(status)))});
    return {};
}
}  // namespace

void EncodeProcess::SetRealTime(bool on) { sRealTime = on; }
void EncodeProcess::SetProgram(std::string const& program) { Program() = program.empty() ? "ffmpeg" : program; }

EncodeProcess::EncodeProcess(std::vector<EncodeCommand> commands, Preview* preview)
    : mCommands(std::move(commands)), mPreview(preview && preview->GetWidth() > 0 ? preview : nullptr) {}

bool EncodeProcess::CanShare(EncodeCommand const& a, EncodeCommand const& b) {
    return a.feeds == b.feeds &&
           std::equal(a.arguments.begin(), EndOfInputs(a.arguments), b.arguments.begin(), EndOfInputs(b.arguments));
}

std::vector<std::string> EncodeProcess::MakeArguments() const {
    std::vector<std::string> all{Program(),   "-nostdin", "-hide_banner",  "-v", EncoderHost::kVerbosity, "-y",
                                 "-progress", "pipe:1",   "-stats_period", "0.1"};
    if (sRealTime) all.push_back("-re");
    Arguments const& first = mCommands.front().arguments;
    all.insert(all.end(), first.begin(), EndOfInputs(first));

    bool const keepChapters = RWT::foundation::CPreferences::GetOr(kIncludeSourceCuePointsDefault);
    for (EncodeCommand const& command : mCommands) {
        // Comes first, so that markers of the output itself still win.
        if (!keepChapters) all.insert(all.end(), {"-map_chapters", "-1"});
        all.insert(all.end(), EndOfInputs(command.arguments), command.arguments.end());
    }
    if (mPreview) {
        // Ten pictures a second by the clock on the wall, whether the encode is slow or fast. They keep the exact times
        // of the film: rounded ones may be the same for two of them, and other streams wait for those that are behind.
        std::string const size = std::to_string(mPreview->GetWidth()) + ":" + std::to_string(mPreview->GetHeight());
        std::string const end = "pipe:" + std::to_string(3 + mCommands.front().feeds.size());
        std::string const filters = "select='if(gte(time(0)-ld(0),0.1),st(0,time(0)),0)',scale=" + size + ",vflip";
        all.insert(all.end(), {"-map", mCommands.front().pictureStream, "-vf", filters, "-fps_mode", "passthrough",
                               "-enc_time_base", "1/1000000", "-pix_fmt", "bgra", "-f", "rawvideo", end});
    }
    return all;
}

EncodeProcess::Result EncodeProcess::Run(ChildProcesses& children, std::function<void(TickTime)> const& progress,
                                         std::function<bool(std::string const&)> const& message) {
    EncodeCommand const& command = mCommands.front();
    Result result;
    result.leftOut = command.leftOut;
    Pipes pipes(command.feeds.size(), mPreview);
    pid_t const leader = children.Start(MakeArguments(), pipes.GetEndsOfEncoder());
    if (leader == ChildProcesses::kNone) return result;
    Feeders feeders(children, command, leader, pipes);

    Patience patience;
    bool standsStill = false, lacksPictures = false, rendererRuns = command.rendersEffects;
    auto const endStandstill = [&] {
        // The encoder of AV1 never comes to an end when it has got no picture. Others are silent behind the last one,
        // while they bring the film into order, and that takes long on a slow drive.
        if (!(rendererRuns || lacksPictures) || children.IsPaused()) patience.Renew();
        if (!patience.IsOver(command.rendersEffects ? 10 : 1) || standsStill) return;
        standsStill = true;
        result.ended = command.rendersEffects;  // else outputs that share this run may do without pictures
        children.End(leader);
    };
    // The time that it tells may be that of another output, or of the live picture.
    bool const countsPictures = command.step > kTime_Zero;
    LineReader reportLines(pipes.reports.read, [&](std::string_view line) {
        patience.Renew();
        // Of sound alone it says nothing of frames, and of pictures nothing before the first one, or the end, has come.
        if (line.starts_with("frame=")) lacksPictures = line == "frame=0";
        std::int64_t steps = 0;
        if (!ReadNumber(line, countsPictures ? "frame=" : "out_time_us=", steps)) return;
        result.reached = {steps * (countsPictures ? command.step.ticks : kTicksPerMicrosecond)};
        progress(result.reached);
    });
    bool complete = true;
    // Sound alone does not mind where it begins, but a film may share its run.
    bool const beginsInTheMiddle = std::ranges::all_of(mCommands, &EncodeCommand::beginsInTheMiddle);
    Complaints complaints(beginsInTheMiddle, std::ranges::max(mCommands, {}, &EncodeCommand::pictures).pictures);
    LineReader errorLines(pipes.errors.read, [&](std::string_view line) {
        // ffmpeg calls it a success all the same, but without its end most players cannot open a file.
        if (line.find("Error writing trailer") != line.npos) complete = false;
        if (!complaints.Add(line) || result.ended || message(complaints.GetAll().back())) return;
        result.ended = true;
        children.End(leader);
    });
    LineReader rendererLines(pipes.rendererErrors.read, [&](std::string_view line) {
        std::string const effect = FindMissingEffect(line);
        if (!effect.empty() && std::ranges::find(result.leftOut, effect) == result.leftOut.end())
            result.leftOut.push_back(effect);
    });
    std::vector<Reader> readers{{pipes.reports.read.Get(), [&] { return reportLines.Read(); }},
                                {pipes.errors.read.Get(), [&] { return errorLines.Read(); }},
                                {pipes.rendererErrors.read.Get(), [&] { return rendererRuns = rendererLines.Read(); }}};
    std::optional<PictureReader> pictureReader;
    if (mPreview) {
        pictureReader.emplace(pipes.pictures.read, *mPreview);
        readers.push_back({pipes.pictures.read.Get(), [&] { return pictureReader->Read(); }});
    }
    ReadAll(std::move(readers), endStandstill);

    int const status = children.Wait(leader);
    Feeding const feeding = feeders.Wait();
    result.messages = complaints.GetAll();
    result.readError = complaints.GetReadError();
    result.damage = complaints.DescribeDamage();
    // ffmpeg is content with the sound. So is who has marked a stretch behind the last picture.
    bool const isExpected = result.damage.empty() && !complaints.IsWithoutPicturesAtFirst() && beginsInTheMiddle;
    lacksPictures = lacksPictures && !command.rendersEffects && (standsStill || (status == 0 && !isExpected));
    result.succeeded = status == 0 && feeding == Feeding::kWhole && complete && !lacksPictures;
    if (result.ended && !standsStill) return result;  // by a message, which says why
    UTF16String const reason = ExplainEnd(status, feeding, lacksPictures, standsStill, result.messages.empty());
    if (!reason.empty()) result.messages = {qelcore::utility::UTF16to8(reason)};
    return result;
}
}  // namespace RWTBatch
