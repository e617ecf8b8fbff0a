#pragma once

#include <memory>
#include <vector>

#include "platform/core/ShortNames.h"

namespace ulk::undo {
// one step; knows whether it is done
class Deed {
public:
    Deed(bool alreadyDone, UTF16String const& name);
    virtual ~Deed() = default;
    // the name
    UTF16String GetActionString() const;
    // "Undo Add Files"; a blank name: "Undo"
    UTF16String GetUndoDescription() const;
    // "Redo Add Files"
    UTF16String GetRedoDescription() const;
    // UndoSelf when it is done, else nothing
    void Undo();
    // RedoSelf when it is not done, else 0
    ZKL::Result Redo();
    virtual ZKL::Result UndoSelf() = 0;
    virtual ZKL::Result RedoSelf() = 0;
};
// undone last first, redone first first; may be empty
class MultiDeed : public Deed {
public:
    explicit MultiDeed(UTF16String const& name);
    // performs it first when it is not done
    void AddDeed(std::unique_ptr<Deed>);
    std::vector<std::unique_ptr<Deed>>::const_iterator begin() const, end() const;
};
class MultiUndoer : public virtual qelcore::utility::RefCountedObject {
public:
    // 1000
    explicit MultiUndoer(size_t limit);
    void PostDeed(std::unique_ptr<Deed>);
    // null when none
    Deed* CouldUndoDeed() const;
    Deed* CouldRedoDeed() const;
    // with none: nothing
    void Undo();
    void Redo();
    // undoes the newest deed, an empty group too, and drops it
    void UndoPermanently();
};
}  // namespace ulk::undo
