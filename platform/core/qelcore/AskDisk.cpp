#include "platform/core/qelcore/AskDisk.h"

#include <sys/statvfs.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <climits>
#include <condition_variable>
#include <filesystem>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <tuple>

#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/Mounts.h"
#include "platform/core/qelcore/Threads.h"

namespace qelcore::threads {
namespace {
constexpr std::chrono::milliseconds kMoment(250), kGlance(20);

// Main thread only, apart from what the worker runs.
struct Drive {
    AsyncExecutor worker;
    int late = 0;  // questions without which the main thread has gone on
    std::chrono::milliseconds patience = kMoment;
};

struct Question {
    std::string path;
    std::function<void()> ask, late;
    std::mutex mutex;
    std::condition_variable answered;
    bool isAnswered = false;
    std::string target;    // the answer is a link: nobody was asked, and the drive of this path has to be
    bool isQuick = false;  // the drive has not needed longer than a moment
    bool isLate = false;   // the main thread has gone on
};

// The path that a link on this one leads to; empty: there is none. Only the first is followed, since the next may lie
// on another drive. No part of `drive`, with which the path begins, is a link.
std::string FollowLink(std::string const& path, std::string const& drive) {
    char target[PATH_MAX];
    for (std::size_t end = drive.size(); !drive.empty() && end < path.size();) {
        end = std::min(path.find('/', end + 1), path.size());
        ssize_t const size = readlink(path.substr(0, end).c_str(), target, sizeof target);
        if (size <= 0) continue;
        std::filesystem::path const place(path.substr(0, end));
        return (place.parent_path() / std::string(target, std::size_t(size))).lexically_normal().native() +
               path.substr(end);
    }
    return {};
}

void Answer(std::shared_ptr<Question> const& question, std::string const& drive) {
    auto const begin = std::chrono::steady_clock::now();
    std::string const target = FollowLink(question->path, drive);
    if (target.empty()) debug::RunGuarded("A question to a disk", question->ask);
    std::scoped_lock const lock(question->mutex);
    question->target = target;
    question->isQuick = std::chrono::steady_clock::now() - begin < kMoment;
    question->isAnswered = true;
    question->answered.notify_one();
}

bool AskDrive(std::string const& path, std::function<void()> ask, std::function<void()> late, int links) {
    static auto& drives = *new std::map<std::string, Drive>;
    std::string const place = filesupport::FindMountPoint(path);
    Drive& drive = drives[place];
    auto const question = std::make_shared<Question>();
    question->path = path;
    question->ask = std::move(ask);
    question->late = std::move(late);
    auto const askTarget = [links](Question const& link) {
        return AskDrive(link.target, link.ask, link.late, links - 1);
    };
    drive.worker.AsyncCall([question, askTarget, &drive, place = links > 0 ? place : std::string()]() mutable {
        Answer(question, place);
        AsyncCallFromMainThread([question = std::move(question), askTarget, &drive] {
            // One that is always slow would hold up each key and click; one that has stumbled once is as quick as
            // before.
            drive.patience = question->isQuick ? kMoment : kGlance;
            if (!question->isLate) return;
            --drive.late;
            if (question->target.empty() || askTarget(*question)) question->late();
        });
    });
    // The calls of the main thread do not run meanwhile: whoever asks may be in the middle of drawing.
    std::unique_lock lock(question->mutex);
    auto const wait = drive.late > 0 ? std::chrono::milliseconds(0) : drive.patience;
    bool const isInTime = question->answered.wait_for(lock, wait, [&] { return question->isAnswered; });
    if (isInTime) return question->target.empty() || askTarget(*question);
    question->isLate = true;
    ++drive.late;
    return false;
}
}  // namespace

bool AskDisk(UTF16String const& path, std::function<void()> ask, std::function<void()> late) {
    constexpr int kMostLinks = 40;  // as the system itself: they may lead in a circle
    if (!CurrentThreadIsMainThread()) return debug::RunGuarded("A question to a disk", ask), true;
    return AskDrive(utility::UTF16to8(path), std::move(ask), std::move(late), kMostLinks);
}

void AskAllDrives() {
    // What is known of a file may come from memory; how full a drive is, only it can tell.
    struct statvfs answer;
    for (std::string const& point : filesupport::GetMountPoints()) std::ignore = statvfs(point.c_str(), &answer);
}
}  // namespace qelcore::threads
