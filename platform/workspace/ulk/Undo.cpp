#include "platform/workspace/ulk/Undo.h"

#include <ranges>

#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/Localizer.h"

namespace ulk::undo {
namespace {
UTF16String Describe(char const* plain, char const* named, UTF16String const& name) {
    bool const blank = name.find_first_not_of(u' ') == UTF16String::npos;
    return blank ? qelcore::ZString(plain) : qelcore::ZString(named, {name});
}

// A step that fails stays where it is, so that the user can try it again.
bool Succeeded(ZKL::Result result, UTF16String const& step) {
    if (ZKL::ResultSucceeded(result)) return true;
    qelcore::debug::ReportError("This step of the history failed and stays as it is: " +
                                qelcore::utility::UTF16to8(step));
    return false;
}
}  // namespace

UTF16String Deed::GetUndoDescription() const {
    return Describe("$$$/ulk/Undo/Undo=Undo", "$$$/ulk/Undo/UndoNamed=Undo @0", mName);
}

UTF16String Deed::GetRedoDescription() const {
    return Describe("$$$/ulk/Undo/Redo=Redo", "$$$/ulk/Undo/RedoNamed=Redo @0", mName);
}

ZKL::Result Deed::Undo() {
    if (!mDone) return ZKL::kResult_OK;
    ZKL::Result const result = UndoSelf();
    mDone = !ZKL::ResultSucceeded(result);
    return result;
}

ZKL::Result Deed::Redo() {
    if (mDone) return ZKL::kResult_OK;
    ZKL::Result const result = RedoSelf();
    mDone = ZKL::ResultSucceeded(result);
    return result;
}

void MultiDeed::AddDeed(std::unique_ptr<Deed> deed) {
    if (ZKL::ResultSucceeded(deed->Redo())) mDeeds.push_back(std::move(deed));
}

// An entry that is undone already does nothing. So a group in which one failed goes on from there when it is tried
// again.
ZKL::Result MultiDeed::UndoSelf() {
    for (auto const& deed : mDeeds | std::views::reverse)
        if (ZKL::Result const result = deed->Undo(); !ZKL::ResultSucceeded(result)) return result;
    return ZKL::kResult_OK;
}

ZKL::Result MultiDeed::RedoSelf() {
    for (auto const& deed : mDeeds)
        if (ZKL::Result const result = deed->Redo(); !ZKL::ResultSucceeded(result)) return result;
    return ZKL::kResult_OK;
}

// Runs a step of the history. What is posted meanwhile follows it, whether the step succeeds or throws. It leaves alone
// what can be redone: the user did not do anything new.
template <class Step> void MultiUndoer::Run(Step step) {
    struct Running {
        explicit Running(MultiUndoer& undoer) : undoer(undoer) { undoer.mRunning = true; }
        ~Running() {
            while (!undoer.mWaiting.empty()) {
                auto deed = std::move(undoer.mWaiting.front());
                undoer.mWaiting.erase(undoer.mWaiting.begin());
                qelcore::debug::RunGuarded("A posted deed", [&] {
                    if (ZKL::ResultSucceeded(deed->Redo())) undoer.Keep(std::move(deed));
                });
            }
            undoer.mRunning = false;
        }
        MultiUndoer& undoer;
    } const running(*this);
    step();
}

void MultiUndoer::PostDeed(std::unique_ptr<Deed> deed) {
    if (mRunning) {
        mWaiting.push_back(std::move(deed));
        return;
    }
    Run([&] {
        if (!ZKL::ResultSucceeded(deed->Redo())) return;
        mDeeds.resize(mDone);
        Keep(std::move(deed));
    });
}

void MultiUndoer::Keep(std::unique_ptr<Deed> deed) {
    mDeeds.insert(mDeeds.begin() + mDone, std::move(deed));
    ++mDone;
    if (mDeeds.size() > mLimit) {
        mDeeds.erase(mDeeds.begin());
        --mDone;
    }
}

Deed* MultiUndoer::CouldUndoDeed() const { return mDone > 0 ? mDeeds[mDone - 1].get() : nullptr; }
Deed* MultiUndoer::CouldRedoDeed() const { return mDone < mDeeds.size() ? mDeeds[mDone].get() : nullptr; }

void MultiUndoer::Undo(Question const& agrees) {
    if (mRunning || !CouldUndoDeed()) return;
    Run([&] {
        if (agrees && !agrees(*CouldUndoDeed())) return;
        if (!Succeeded(CouldUndoDeed()->Undo(), CouldUndoDeed()->GetUndoDescription())) return;
        --mDone;
    });
}

void MultiUndoer::Redo(Question const& agrees) {
    if (mRunning || !CouldRedoDeed()) return;
    Run([&] {
        if (agrees && !agrees(*CouldRedoDeed())) return;
        if (!Succeeded(CouldRedoDeed()->Redo(), CouldRedoDeed()->GetRedoDescription())) return;
        ++mDone;
    });
}

void MultiUndoer::UndoPermanently() {
    if (mRunning || !CouldUndoDeed()) return;
    Run([this] {
        if (!Succeeded(CouldUndoDeed()->Undo(), CouldUndoDeed()->GetUndoDescription())) return;
        --mDone;
        mDeeds.erase(mDeeds.begin() + mDone);
    });
}

void MultiUndoer::Clear() {
    if (mRunning) return;
    mDone = 0;
    mDeeds.clear();
}

}  // namespace ulk::undo
