/*
 * Puts commands on the undo stack, alone or gathered into one step. A posted command is wrapped in
 * a deed that forwards undo and redo to it; while a group is open the deed joins that group,
 * otherwise it goes straight to the undo manager. The open group and its nesting depth are shared
 * by all callers, so begin and end calls have to come in pairs.
 */
#include "frontend/src/Commands/Undo.h"

#include <memory>

#include "frontend/src/Core/Frontend.h"
#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/Localizer.h"

namespace RWT::Frontend {

CommandDeed::CommandDeed(bool alreadyDone, UTF16String const& name, Command* command)
    : Deed(alreadyDone, name), mCommand(command) {}

Result CommandDeed::UndoSelf() { return mCommand->RevertAction(); }
Result CommandDeed::RedoSelf() { return mCommand->Execute(); }
bool CommandDeed::IsCurrentlyUndoable() const { return mCommand->IsCurrentlyUndoable(); }
bool CommandDeed::IsCurrentlyRedoable() const { return mCommand->IsCurrentlyRedoable(); }

CommandDeed* CommandMultiDeed::GetCommandDeed(std::size_t position) const {
    return dynamic_cast<CommandDeed*>((begin() + std::ptrdiff_t(position))->get());
}

}  // namespace RWT::Frontend

namespace RWT::UIUtils {
namespace {
std::unique_ptr<Frontend::CommandMultiDeed> sGroupDeed;
int sGroupDeedCount = 0;

UTF16String DeedName(char const* key) { return key ? qelcore::ZString(key) : UTF16String(u" "); }
}  // namespace

void PostUndoRedoCmd(Frontend::Command* command, bool alreadyDone, char const* deedKey) {
    Ptr<ulk::undo::MultiUndoer> const undoer = Frontend::GetUndoManager();
    if (!command || !undoer) return;
    auto deed = std::make_unique<Frontend::CommandDeed>(alreadyDone, DeedName(deedKey), command);
    if (sGroupDeed)
        sGroupDeed->AddDeed(std::move(deed));
    else
        undoer->PostDeed(std::move(deed));
}

bool ExecuteAndPostCmd(Ptr<Frontend::Command> command, char const* deedKey) {
    if (!ZKL::ResultSucceeded(command->Execute())) return false;
    // The command has just run, so it is posted as done; otherwise it would be performed a second
    // time.
    PostUndoRedoCmd(command.get(), true, deedKey);
    return true;
}

void BeginGroupUndoRedoCmd(char const* deedKey) {
    if (!sGroupDeed) {
        sGroupDeedCount = 0;
        sGroupDeed = std::make_unique<Frontend::CommandMultiDeed>(DeedName(deedKey));
    }
    // Begin, Begin, End, End counts 1, 2, 1, 0, and the group is posted at 0. The key of an inner
    // Begin is ignored.
    ++sGroupDeedCount;
}

void EndGroupUndoRedoCmd() {
    if (--sGroupDeedCount > 0) return;
    sGroupDeedCount = 0;
    Ptr<ulk::undo::MultiUndoer> const undoer = Frontend::GetUndoManager();
    // The move leaves sGroupDeed null before the post, so a command posted meanwhile does not land
    // in the finished group.
    auto group = std::move(sGroupDeed);
    if (undoer && group) undoer->PostDeed(std::move(group));
}

bool IsInGroupUndoRedoMode() { return sGroupDeed != nullptr; }

UndoGroup::~UndoGroup() {
    // An exception that left the destructor would end the program.
    if (mIsOpen) qelcore::debug::RunGuarded("The end of an undo group", EndGroupUndoRedoCmd);
}

}  // namespace RWT::UIUtils
