#include "platform/core/qelcore/AskDisk.h"

#include <chrono>
#include <condition_variable>
#include <memory>
#include <mutex>

#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/Threads.h"

namespace qelcore::threads {
namespace {
struct Question {
    std::function<void()> ask, late;
    std::mutex mutex;
    std::condition_variable answered;
    bool isAnswered = false;
    bool isLate = false;  // the main thread has gone on
};

void Answer(std::shared_ptr<Question> const& question) {
    debug::RunGuarded("A question to a disk", question->ask);
    std::scoped_lock const lock(question->mutex);
    question->isAnswered = true;
    question->answered.notify_one();
}
}  // namespace

bool AskDisk(std::function<void()> ask, std::function<void()> late) {
    if (!CurrentThreadIsMainThread()) return debug::RunGuarded("A question to a disk", ask), true;
    constexpr std::chrono::milliseconds kMoment(250);
    static auto& worker = *new AsyncExecutor;
    static int sLate = 0;  // main thread only
    auto const question = std::make_shared<Question>();
    question->ask = std::move(ask);
    question->late = std::move(late);
    worker.AsyncCall([question]() mutable {
        Answer(question);
        AsyncCallFromMainThread([question = std::move(question)] {
            if (!question->isLate) return;
            --sLate;
            question->late();
        });
    });
    // The calls of the main thread do not run meanwhile: whoever asks may be in the middle of drawing.
    std::unique_lock lock(question->mutex);
    auto const wait = sLate > 0 ? std::chrono::milliseconds(0) : kMoment;
    if (question->answered.wait_for(lock, wait, [&] { return question->isAnswered; })) return true;
    question->isLate = true;
    ++sLate;
    return false;
}
}  // namespace qelcore::threads
