#pragma once

#include <functional>
#include <memory>
#include <utility>

#include "platform/core/qelcore/Text.h"

namespace qelcore::threads {
// For what the main thread wants to know of a file. The question runs on a worker of the drive that holds the path, and
// true says that it has been answered, as by every disk that works. A drive that does not answer, or slowly, holds up
// the caller only for a moment, and those about other drives not at all: `late` then runs on the main thread when the
// answer is there. Both functions live until then and die on the main thread; the question may only touch what it owns
// or shares. On other threads it runs at once, however long it takes.
bool AskDisk(UTF16String const& path, std::function<void()> question, std::function<void()> late);

// The answer that counts now: `silent` for a drive that gives none in time. It may be a slow one that works, so
// `silent` has to be right for that too. Where only the true answer will do, and the user waits for it, WaitForWork
// gets it.
template <class Answer, class Question> Answer AskDiskOr(Answer silent, UTF16String const& path, Question question) {
    auto const answer = std::make_shared<Answer>();
    bool const isAnswered = AskDisk(
        path, [answer, question = std::move(question)] { *answer = question(); }, [] {});
    return isAnswered ? *answer : silent;
}

// Returns when all drives of this computer have answered, if ever. For workers.
void AskAllDrives();
}  // namespace qelcore::threads
