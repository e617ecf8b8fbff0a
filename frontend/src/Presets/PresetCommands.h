/*
 * Declares the undoable commands of the preset browser, in two families. Those based on
 * PresetUIItemsCmd take rows out of the tree or put them back, and removing and creating are the
 * same two moves in opposite order. The others keep an old and a new state for their rows and
 * apply one or the other through a shared call. All of them hold on to their rows, so they can run
 * again after being taken back.
 */
#pragma once

#include "frontend/src/Commands/Command.h"
#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/Presets/PresetRow.h"

// What the user does in the preset browser, as steps that can be taken back. Of one that fails he reads in a box.
namespace RWT::Frontend {

// The text promises that nothing has changed, so it fits only where a failed write leaves
// everything as before.
inline constexpr char const* ZPresetNotWritten =
    "$$$/RWT/Frontend/PresetNotWritten=The preset could not be written to the disk. Everything is as it was before.";

// Both answers are fixed, so a derived command must be able to run Execute and RevertAction in
// turn, again and again.
class PresetUICommand : public Command {
public:
    bool IsCurrentlyUndoable() override { return true; }
    bool IsCurrentlyRedoable() override { return true; }
};

// Rows that leave the tree or come into it, with all below them. While they are out, the command keeps them, and they
// keep their presets.
class PresetUIItemsCmd : public PresetUICommand {
protected:
    // Tells the manager whether files are stored for undo on the way out and restored on the way
    // back.
    enum Files { kKeepFiles, kWithFiles };
    PresetUIItemsCmd(PresetRows rows, Files files) : mRows(std::move(rows)), mFiles(files) {}
    Result TakeOut();
    Result PutBack();

private:
    // Not const, because TakeOut drops the rows that had to stay.
    PresetRows mRows;
    // Const, so that both directions treat the files alike.
    Files const mFiles;
};

class PresetUIItemRemoveCmd : public PresetUIItemsCmd {
public:
    explicit PresetUIItemRemoveCmd(PresetRows rows) : PresetUIItemsCmd(std::move(rows), kWithFiles) {}
    Result Execute() override { return TakeOut(); }
    Result RevertAction() override { return PutBack(); }
    static int GetCommandId() { return UIUtils::GetCommandID("Edit.RemovePresets"); }
    static UTF16String GetCommandName() { return u"Remove Preset"; }
};

// Of rows that are in the tree already.
class PresetUIItemsCreateCmd : public PresetUIItemsCmd {
public:
    using PresetUIItemsCmd::PresetUIItemsCmd;
    // After RevertAction this brings the rows in again.
    Result Execute() override { return PutBack(); }
    Result RevertAction() override { return TakeOut(); }
};
// An import makes a file of its own, so that file goes and comes back with the row.
class PresetUIItemImportCmd : public PresetUIItemsCreateCmd {
public:
    explicit PresetUIItemImportCmd(PresetRows rows) : PresetUIItemsCreateCmd(std::move(rows), kWithFiles) {}
    static int GetCommandId() { return UIUtils::GetCommandID("Preset.Import"); }
    static UTF16String GetCommandName() { return u"Import Preset"; }
};
class PresetUIItemCreateGroupCmd : public PresetUIItemsCreateCmd {
public:
    explicit PresetUIItemCreateGroupCmd(PresetRow row) : PresetUIItemsCreateCmd({std::move(row)}, kKeepFiles) {}
    static int GetCommandId() { return UIUtils::GetCommandID("Preset.CreateGroup"); }
    static UTF16String GetCommandName() { return u"Create Group"; }
};
// An alias refers to a preset that has its own row, so taking the alias back must leave the files
// alone.
class PresetUIItemCreateAliasCmd : public PresetUIItemsCreateCmd {
public:
    explicit PresetUIItemCreateAliasCmd(PresetRows rows) : PresetUIItemsCreateCmd(std::move(rows), kKeepFiles) {}
    static int GetCommandId() { return UIUtils::GetCommandID("Preset.CreateAlias"); }
    static UTF16String GetCommandName() { return u"Create Alias"; }
};

// All rows go to one new parent but may come from several: two rows from X and Y moved to Z give
// the old parents X, Y and the new parents Z, Z.
class PresetUIItemMoveCmd : public PresetUICommand {
public:
    PresetUIItemMoveCmd(PresetRows const& rows, PresetRow newParent);
    Result Execute() override;
    Result RevertAction() override;
    bool GetHasItems() const { return !mRows.empty(); }
    static int GetCommandId() { return UIUtils::GetCommandID("Preset.MovePreset"); }
    static UTF16String GetCommandName() { return u"Move Preset"; }

private:
    // Const, since dropping a row would break its pairing with the two parent lists.
    PresetRows const mRows;
    PresetRows mOldParents, mNewParents;  // one for each row
};

// Serves for groups as well, under the second name below.
class PresetUIItemRenamePresetCmd : public PresetUICommand {
public:
    PresetUIItemRenamePresetCmd(PresetRow row, UTF16String const& name);
    Result Execute() override { return ProcessName(mNewName); }
    Result RevertAction() override { return ProcessName(mOldName); }
    static int GetCommandId() { return UIUtils::GetCommandID("Preset.RenamePreset"); }
    static UTF16String GetCommandName() { return u"RenamePreset"; }

private:
    Result ProcessName(UTF16String const& name);

    PresetRow const mRow;
    UTF16String const mNewName, mOldName;
};
using PresetUIItemRenameFolderCmd = PresetUIItemRenamePresetCmd;

// Holds the old and the new preset whole, so taking back is just another replacement.
class PresetUIItemEditPresetCmd : public PresetUICommand {
public:
    PresetUIItemEditPresetCmd(PresetRow row, EncoderHost::IPresetRef preset);
    Result Execute() override { return ProcessEditContent(mNewPreset); }
    Result RevertAction() override { return ProcessEditContent(mOldPreset); }
    static int GetCommandId() { return UIUtils::GetCommandID("Preset.EditPreset"); }
    static UTF16String GetCommandName() { return u"EditPreset"; }

private:
    Result ProcessEditContent(EncoderHost::IPresetRef preset);

    PresetRow const mRow;
    EncoderHost::IPresetRef const mNewPreset, mOldPreset;
};

}  // namespace RWT::Frontend
