#pragma once

#include <cstddef>

#include "frontend/src/Commands/Command.h"
#include "platform/workspace/ulk/Undo.h"

namespace RWT::Frontend {

// A command on the undo stack, which keeps it alive.
class CommandDeed : public ulk::undo::Deed {
public:
    CommandDeed(bool alreadyDone, UTF16String const& name, Command* command);

    Result UndoSelf() override;
    Result RedoSelf() override;
    bool IsCurrentlyUndoable() const;
    bool IsCurrentlyRedoable() const;

private:
    Ptr<Command> mCommand;
};

// Several commands that are undone together.
class CommandMultiDeed : public ulk::undo::MultiDeed {
public:
    using MultiDeed::MultiDeed;
    // null: there is none, or it is no command
    CommandDeed* GetCommandDeed(std::size_t position) const;
};

}  // namespace RWT::Frontend

namespace RWT::UIUtils {

// Hands a command to the undo manager or to the open group. Not done yet: the undo manager performs it.
void PostUndoRedoCmd(Frontend::Command* command, bool alreadyDone, char const* deedKey);

// Runs a new command, and posts it when it has succeeded. Whether it has.
bool ExecuteAndPostCmd(Ptr<Frontend::Command> command, char const* deedKey);

// Between the two, posted commands become one step under the first key. They nest; prefer UndoGroup.
void BeginGroupUndoRedoCmd(char const* deedKey);
void EndGroupUndoRedoCmd();
bool IsInGroupUndoRedoMode();

// A group that is closed on every way out. Without several steps to come there is none.
class UndoGroup {
public:
    explicit UndoGroup(char const* deedKey, bool several = true) : mIsOpen(several) {
        if (mIsOpen) BeginGroupUndoRedoCmd(deedKey);
    }
    ~UndoGroup();
    UndoGroup(UndoGroup const&) = delete;
    UndoGroup& operator=(UndoGroup const&) = delete;

private:
    bool const mIsOpen;
};

}  // namespace RWT::UIUtils
