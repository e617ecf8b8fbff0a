#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "platform/core/ShortNames.h"

namespace ulk::undo {
// One step that the user can take back. It knows whether it is done.
class Deed {
public:
    Deed(bool alreadyDone, UTF16String const& name) : mName(name), mDone(alreadyDone) {}
    virtual ~Deed() = default;

    // UndoSelf when it is done, else nothing. It stays done when that fails.
    ZKL::Result Undo();
    // RedoSelf when it is not done, else nothing
    ZKL::Result Redo();
    virtual ZKL::Result UndoSelf() = 0;
    virtual ZKL::Result RedoSelf() = 0;

    // the name
    UTF16String GetActionString() const { return mName; }
    // "Undo Add Files"; a blank name: "Undo"
    UTF16String GetUndoDescription() const;
    // "Redo Add Files"
    UTF16String GetRedoDescription() const;

private:
    UTF16String mName;
    bool mDone;
};

// Several deeds under one name: undone last first, redone first first. It may be empty.
class MultiDeed : public Deed {
public:
    explicit MultiDeed(UTF16String const& name) : Deed(true, name) {}
    // performs it first when it is not done; drops it when that fails
    void AddDeed(std::unique_ptr<Deed> deed);

    ZKL::Result UndoSelf() override;
    ZKL::Result RedoSelf() override;

    std::vector<std::unique_ptr<Deed>>::const_iterator begin() const { return mDeeds.begin(); }
    std::vector<std::unique_ptr<Deed>>::const_iterator end() const { return mDeeds.end(); }

private:
    std::vector<std::unique_ptr<Deed>> mDeeds;
};

// What the user did, newest last, up to a limit. While a deed runs, posted deeds wait for its end, and nothing else can
// be undone or redone.
class MultiUndoer : public virtual qelcore::utility::RefCountedObject {
public:
    explicit MultiUndoer(size_t limit) : mLimit(limit) {}
    // Performs it first when it is not done; drops it when that fails. Otherwise nothing can be redone any more.
    void PostDeed(std::unique_ptr<Deed> deed);

    // null when none
    Deed* CouldUndoDeed() const;
    Deed* CouldRedoDeed() const;
    // With none: nothing. A step that fails stays where it is, and the error log says so. The question, when there is
    // one, is asked first; false leaves all as it is. What is posted while the user thinks waits for the answer, so
    // that it holds for the step that he was asked about.
    using Question = std::function<bool(Deed const& step)>;
    void Undo(Question const& agrees = {});
    void Redo(Question const& agrees = {});
    // undoes the newest deed, an empty group too, and drops it
    void UndoPermanently();
    // what has been done stays done
    void Clear();

private:
    template <class Step> void Run(Step step);
    void Keep(std::unique_ptr<Deed> deed);

    size_t mLimit;
    std::vector<std::unique_ptr<Deed>> mDeeds;
    // the first so many are done, the others can be redone
    size_t mDone = 0;
    bool mRunning = false;
    std::vector<std::unique_ptr<Deed>> mWaiting;
};
}  // namespace ulk::undo
