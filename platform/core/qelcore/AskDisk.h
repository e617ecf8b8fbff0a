#pragma once

#include <functional>
#include <memory>
#include <utility>

namespace qelcore::threads {
// For what the main thread wants to know of a file. The question runs on a worker, and true says that it has been
// answered, as by every disk that works. A drive that does not answer holds up the caller once, and only for a moment:
// `late` then runs on the main thread when the answer is there. Both functions live until then and die on the main
// thread; the question may only touch what it owns or shares. On other threads it runs at once, however long it takes.
bool AskDisk(std::function<void()> question, std::function<void()> late);

// The answer that counts now: `silent` for a drive that gives none.
template <class Answer, class Question> Answer AskDiskOr(Answer silent, Question question) {
    auto const answer = std::make_shared<Answer>();
    bool const isAnswered = AskDisk([answer, question = std::move(question)] { *answer = question(); }, [] {});
    return isAnswered ? *answer : silent;
}
}  // namespace qelcore::threads
