/*
 * Shows one output of a watch folder as three cells for format, preset and output folder, and lets
 * the user change them. The cells are filled from the folder once, and from then on they follow
 * its messages. A click on the output cell asks for a folder and sends the choice through a
 * command, for this row or for the whole selection. The row finds its output by GUID, because its
 * position may change.
 */
#include "frontend/src/WatchFolders/WatchOutputRow.h"

#include <algorithm>

#include "frontend/src/Commands/Undo.h"
#include "frontend/src/Commands/WatchFolderNameChangedCmd.h"
#include "frontend/src/Core/Frontend.h"
#include "frontend/src/Core/MessageBoxes.h"
#include "frontend/src/Core/TextKeys.h"
#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/WatchFolders/WatchFolderHold.h"
#include "frontend/src/WatchFolders/WatchTree.h"
#include "platform/core/qelcore/AskDisk.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/toolkit/qelui/dialogs/FileDialogs.h"

namespace RWT::Frontend {
using namespace qelui::controls;
using qelcore::ZString;
using qelui::ui::BindMessageFunction;
using RWTWatchFolder::IWatchFolder;

WatchUIOutputItem::WatchUIOutputItem(WatchUI* tree, Ref<IWatchFolder> folder, Guid const& output)
    : mWatchFolder(folder),
      mWatchUI(tree),
      mOutputGuid(output),
      mFormatColView(new PopupLink(kCutEnd)),
      mSettingsColView(new PopupLink(kCutEnd)),
      mOutputColView(new PopupLink(kCutPath)) {
    for (ML::IExporterModuleRef const& format : EncoderHost::GetVisibleExporters())
        mFormatColView->GetPopup().AddItem(format->GetDisplayName());
    // The first values are read here. Later ones come through ListenToMessage, for which the row
    // signs up at the end of the constructor, when its cells are complete.
    SetFormat(mWatchFolder->GetFormat(mOutputGuid)->GetDisplayName());
    SetPreset(mWatchFolder->GetPreset(mOutputGuid));
    SetOutput(mWatchFolder->GetOutputFolder(mOutputGuid));

    // Format and preset each have two ways: a click on the cell opens the settings dialog, and a
    // pick from its list goes to a handler of its own. The output cell below has only the click.
    for (auto const& cell : {mFormatColView, mSettingsColView})
        cell->NotifyWhenClicked(BindMessageFunction(&WatchUIOutputItem::LaunchEncodeSettingsDlg, this));
    mFormatColView->NotifyWhenPicked(BindMessageFunction(&WatchUIOutputItem::FormatButtonClicked, this));
    mSettingsColView->NotifyWhenPicked(BindMessageFunction(&WatchUIOutputItem::PresetButtonClicked, this));
    mOutputColView->NotifyWhenClicked(BindMessageFunction(&WatchUIOutputItem::LaunchSelectFolderDlg, this));
    mWatchFolder->AddListener(this);
}

void WatchUIOutputItem::InsertViews() {
    // Can be called again: the place is set anew each time, but the view is added only if it isn't
    // in that cell yet. A column without a cell is passed over.
    auto const put = [this](unsigned position, Ptr<PopupLink> const& view) {
        Ptr<UI_SubView> const cell = GetCellView(position);
        if (!cell) return;
        view->UI_SetLocalRectF(cell->UI_GetLocalRectF());
        if (view->UI_GetParentNode() != cell.get()) cell->ChildPushBack(view);
    };
    put(mWatchUI->GetInputColIndex(), mSettingsColView);
    put(mWatchUI->GetFormatColIndex(), mFormatColView);
    put(mWatchUI->GetOutputColIndex(), mOutputColView);
}

void WatchUIOutputItem::ListenToMessage(ZKL::Message const& message) {
    // Looked up for each message, since the position can shift: if output 0 is removed, the one at
    // 2 is then at 1. All rows of a folder hear the same messages, so each compares the position
    // before it takes a value.
    std::uint32_t const place = mWatchFolder->GetOutputIndex(mOutputGuid);
    if (auto const* const changed = message.As<RWTWatchFolder::OutputFolderMessage>()) {
        if (changed->output == place) SetOutput(changed->path);
    } else if (auto const* const changed = message.As<RWTWatchFolder::PresetMessage>()) {
        if (changed->output == place) SetPreset(changed->preset);
    } else if (auto const* const changed = message.As<RWTWatchFolder::FormatNameMessage>()) {
        if (changed->output == place) SetFormat(changed->name);
    } else if (auto const* const changed = message.As<RWTWatchFolder::PresetListUpdateMessage>()) {
        if (changed->output == place) OnUpdatePresetList();
    }
}

std::vector<WatchFolderOutputID> WatchUIOutputItem::GetTargets() {
    // A row outside the selection acts for itself alone. With A and B selected, a click on C gives
    // only C, while a click on A gives both.
    if (!mWatchUI->IsRowSelected(this)) return {GetID()};
    std::vector<WatchFolderOutputID> targets;
    mWatchUI->GetSelectedWatchFolderOutputs(targets);
    return targets;
}

// ---- the output folder

void WatchUIOutputItem::SetOutput(UTF16String const& path) { mOutputColView->SetText(path, path); }

void WatchUIOutputItem::LaunchSelectFolderDlg(UI_ControlChangedMessage*) {
    // Stays until the function returns, so the folder is still held while the command is carried
    // out, and is released on each way out.
    WatchFolderHold const hold(mWatchFolder);
    // Taken once before the dialog, so the outputs that are checked are the same ones that are
    // changed.
    std::vector<WatchFolderOutputID> const targets = GetTargets();
    UTF16String const path = AskForOutputFolder(targets).FullPath();
    // An empty path means that the user chose nothing, and no command is made. Otherwise one
    // command carries all targets.
    if (!path.empty())
        UIUtils::ExecuteAndPostCmd(new WatchFolderNameChangedCmd(targets, path), ZDeed_ChangeWatchFolderOutput);
}

// Empty: the user wants none. Results in a watch folder of theirs would be encoded again and again.
Dir WatchUIOutputItem::AskForOutputFolder(std::vector<WatchFolderOutputID> const& targets) {
    // Given a folder, this returns the test for a single target. That test refers to the chosen
    // folder without copying it, so the folder must outlive the search, as it does in the loop
    // below.
    auto const isWatched = [](Dir const& chosen) {
        return [&](WatchFolderOutputID const& target) {
            auto const folder = GetWatchFolderManagerRef()->GetFolder(target.folder);
            // A target whose watch folder is no longer there can't be in conflict.
            if (!folder) return false;
            Dir const watched(folder->GetPath());
            // The comparison of the path texts is handed over as the other answer, beside the one
            // from the disk. The lambda has its own copies of both folders and needs nothing from
            // this function.
            return qelcore::threads::AskDiskOr(watched.FullPath() == chosen.FullPath(), chosen.FullPath(),
                                               [watched, chosen] { return watched == chosen; });
        };
    };
    while (true) {
        qelui::dialogs::OS_FolderChooserDialog chooser(UIUtils::GetTopLevelModalOrMainWindow());
        chooser.SetStartFolder(mWatchFolder->GetOutputFolder(mOutputGuid));
        chooser.SetTitle(ZString("$$$/RWT/Frontend/SelectWatchFolderOutputFolder=Select an output folder"));
        chooser.RunModal();
        Dir const chosen = chooser.GetFolder();
        // Empty is tested first and ends the loop at once. The watch folders of all targets count,
        // not just this row's: if one of them watches "/in", choosing "/in" brings the message and
        // a new dialog, while "/out" is returned if no target watches it.
        if (chosen.FullPath().empty() || std::ranges::none_of(targets, isWatched(chosen))) return chosen;
        Dialogs::DisplayRWTTitledCautionMessageBox(
            ZString("$$$/RWT/Frontend/OutputFolderEqualsWatchFolder=The output folder cannot be the same as the watch "
                    "folder. Please select a different output folder."));
    }
}

}  // namespace RWT::Frontend
