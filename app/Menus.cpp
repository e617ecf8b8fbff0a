/*
 * Holds the entries of the main menu as tables and builds the menus from them. An entry joins a
 * text, the name of a command, an optional shortcut and optional children; what a command does is
 * decided elsewhere, by its name. Five menus are fixed tables, while BuildWindowMenu makes its
 * entries from the registered panels and adds its own small table. BuildMainMenu then puts the six
 * menus on the bar. The panels must be registered before BuildWindowMenu runs, and its result is
 * passed on to BuildMainMenu.
 */
#include <string>

#include "app/Tables.h"
#include "app/WorkspaceMenu.h"
#include "frontend/src/Core/TextKeys.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/workspace/qelworkspace/TabTypes.h"
#include "platform/workspace/ulk/Commands.h"
#include "platform/workspace/ulk/KeyCommandManager.h"
#include "platform/workspace/ulk/Menus.h"

namespace app {
namespace {
using namespace RWT;
using ulk::uisupport::MenuEntry;

// A text consists of a key and, after the equals sign, the English wording. Entries without
// braces' content stand between groups. "Add Output To" has null for command and shortcut, since
// it does nothing but hold children, which come fourth; "Sync Settings" holds children and has a
// command as well. The table is made at the first call and stays until the program ends, so the
// reference that is returned remains valid.
std::vector<MenuEntry> const& FileMenu() {
    static std::vector<MenuEntry> const menu{
        {"$$$/RWT/App/Menu/FileAdd=Add Source...", "File.Add", "Ctrl+I"},
        {"$$$/RWT/App/Menu/FileAddFNKSequence=Add Fennick Pro Sequence...", "File.AddFNKSequence"},
        {"$$$/RWT/App/Menu/FileAddMGComposition=Add Marrowgate FX Composition...", "File.AddMGComposition"},
        {"$$$/RWT/App/Menu/FileAddWatchFolder=Add Watch Folder...", "File.AddWatchFolder", "Ctrl+Shift+I"},
        {"$$$/RWT/App/Menu/FileAddOutput=Add Output", "File.AddOutput", "Ctrl+Shift+O"},
        {"$$$/RWT/App/Menu/FileAddOutputTo=Add Output To",
         nullptr,
         nullptr,
         {{"$$$/RWT/App/Menu/FileAddOutputQueue=Queue Selection", "File.AddOutputQueue"},
          {"$$$/RWT/App/Menu/FileAddOutputWatchFolder=Watch Folder Selection", "File.AddOutputWatchFolder"}}},
        {},
        {ZMenu_Item_InterpretFootages, "File.InterpretFootage"},
        {ZMenu_Item_SourceSettings, "File.SourceSettings", "Ctrl+Shift+E"},
        {ZMenu_Item_RevealSourceFile, "File.RevealSource"},
        {ZMenu_Item_RevealOutputFile, "File.RevealOutput"},
        {ZMenu_Item_RevealInMediaBrowser, "File.RevealInMediaBrowser"},
        {},
        {"$$$/RWT/Frontend/Start=Start Queue", "File.StartQueue", "Ctrl+Return"},
        {"$$$/RWT/App/Menu/FileStopQueue=Stop Queue", "File.StopQueue", "Ctrl+."},
        {"$$$/RWT/App/Menu/FileStopCurrentItem=Stop Current Item", "File.StopCurrentItem", "Ctrl+Shift+."},
        {"$$$/RWT/App/Menu/FileDelayedStart=Ask When to Start", "File.DelayedStart"},
        {},
        {"$$$/RWT/App/Menu/FileSaveQueue=Save Queue", "File.SaveQueue", "Ctrl+S"},
        {"$$$/RWT/App/Menu/FileShowLog=Show Log", "File.ShowLog", "Ctrl+L"},
        {"$$$/RWT/App/Menu/FileShowErrors=Show Errors", "File.ShowErrors", "Ctrl+Shift+L"},
        {},
        {"$$$/RWT/App/Menu/SyncSettings=Sync Settings",
         "File.SyncSettings",
         nullptr,
         {{"$$$/RWT/App/Menu/SyncNow=Sync Settings Now", "File.SyncSettings.SyncNow"},
          {"$$$/RWT/App/Menu/LastSync=Last Sync", "File.SyncSettings.LastSync"},
          {"$$$/RWT/App/Menu/SyncFromDiffAct=Use Settings From a Different Account...",
           "File.SyncSettings.SyncFromDiffAct"},
          {"$$$/RWT/App/Menu/ClearSettings=Clear Settings...", "File.SyncSettings.ClearSettings"},
          {"$$$/RWT/App/Menu/ManageSettings=Manage Sync Settings...", "File.SyncSettings.ManageSettings"},
          {"$$$/RWT/App/Menu/ManageAccount=Manage Account...", "File.SyncSettings.ManageAccount"}}},
        {},
        {"$$$/RWT/App/Menu/FileQuit=Quit", "File.Quit", "Ctrl+Q"}};
    // No shortcut occurs twice in the tables here. Check the other menus before adding one:
    // Ctrl+E, Ctrl+Shift+E and Ctrl+Alt+E, for instance, belong to three different commands in
    // three menus.
    return menu;
}

// Duplicate and Remove exist in two forms: one command with a shortcut, and commands under
// "Duplicate In" and "Remove From" that name the panel they are meant for. These are commands of
// their own, such as Edit.RemoveQueue beside Edit.Remove, so a change to one form has to consider
// the other.
std::vector<MenuEntry> const& EditMenu() {
    static std::vector<MenuEntry> const menu{
        {"$$$/RWT/Frontend/Undo=Undo", "Edit.Undo", "Ctrl+Z"},
        {"$$$/RWT/Frontend/Redo=Redo", "Edit.Redo", "Ctrl+Shift+Z"},
        {},
        {"$$$/RWT/App/Menu/EditCut=Cut", "Edit.Cut", "Ctrl+X"},
        {"$$$/RWT/App/Menu/EditCopy=Copy", "Edit.Copy", "Ctrl+C"},
        {"$$$/RWT/App/Menu/EditPaste=Paste", "Edit.Paste", "Ctrl+V"},
        {},
        {ZMenu_Item_Duplicate, "Edit.Duplicate", "Ctrl+D"},
        {ZMenu_Item_Remove_ShortCut, "Edit.Remove", "Del"},
        {"$$$/RWT/App/Menu/DuplicateIn=Duplicate In",
         nullptr,
         nullptr,
         {{"$$$/RWT/App/Menu/DuplicateQueue=Queue", "Edit.DuplicateQueue"},
          {"$$$/RWT/App/Menu/DuplicatePresets=Preset Browser", "Edit.DuplicatePresets"}}},
        {"$$$/RWT/App/Menu/RemoveFrom=Remove From",
         nullptr,
         nullptr,
         {{"$$$/RWT/App/Menu/RemoveQueue=Queue", "Edit.RemoveQueue"},
          {"$$$/RWT/App/Menu/RemoveWatchFolder=Watch Folders", "Edit.RemoveWatchFolder"},
          {"$$$/RWT/App/Menu/RemovePresets=Preset Browser", "Edit.RemovePresets"}}},
        {},
        {"$$$/RWT/App/Menu/SelectAll=Select All", "Edit.SelectAll", "Ctrl+A"},
        {"$$$/RWT/App/Menu/DeselectAll=Deselect All", "Edit.DeselectAll", "Ctrl+Shift+A"},
        {},
        {ZMenu_Item_EncodeSettings, "Edit.ExportSettings", "Ctrl+E"},
        {ZMenu_Item_ResetStatus, "Edit.ResetStatus"},
        {ZMenu_Item_SkipSelection, "Edit.SkipSelection"},
        {},
        {"$$$/RWT/App/Menu/KeyboardShortcuts=Keyboard Shortcuts...", "Edit.KeyboardShortcuts"},
        {"$$$/RWT/App/Menu/Preferences=Preferences...", "Edit.Preferences", "Ctrl+,"}};
    return menu;
}

// Apply and Rename come in a general form with a shortcut and in narrower forms without one:
// Preset.Apply has Ctrl+U, while Preset.ApplyQueue and Preset.ApplyWatchFolder name their target.
// Most texts are shared constants from TextKeys.h, so a new wording there shows up wherever else
// the constant is used.
std::vector<MenuEntry> const& PresetMenu() {
    static std::vector<MenuEntry> const menu{{ZMenu_Item_CreatePreset, "Preset.CreatePreset", "Ctrl+N"},
                                             {ZMenu_Item_CreateIngestPreset, "Preset.CreateIngestPreset"},
                                             {ZMenu_Item_CreateGroup, "Preset.CreateGroup", "Ctrl+G"},
                                             {ZMenu_Item_CreateAlias, "Preset.CreateAlias"},
                                             {},
                                             {ZMenu_Item_EditPreset, "Preset.EditPreset", "Ctrl+Alt+E"},
                                             {ZMenu_Item_Rename_ShortCut, "Preset.Rename", "F2"},
                                             {ZMenu_Item_RenamePreset, "Preset.RenamePreset"},
                                             {ZMenu_Item_RenameGroup, "Preset.RenameGroup"},
                                             {},
                                             {"$$$/RWT/App/Menu/PresetApply=Apply", "Preset.Apply", "Ctrl+U"},
                                             {ZMenu_Item_ApplyToQueue, "Preset.ApplyQueue"},
                                             {ZMenu_Item_ApplyToWatchFolder, "Preset.ApplyWatchFolder"},
                                             {},
                                             {ZMenu_Item_ImportPreset, "Preset.Import"},
                                             {ZMenu_Item_ExportPreset, "Preset.Export"},
                                             {},
                                             {ZMenu_Item_RevealPresetFile, "Preset.RevealFile"},
                                             {ZMenu_Item_RevealAlias, "Preset.RevealAlias"},
                                             {},
                                             {ZMenu_Item_PresetExpandAll, "Preset.ExpandAll"},
                                             {ZMenu_Item_PresetCollapseAll, "Preset.CollapseAll"}};
    return menu;
}

std::vector<MenuEntry> const& PlayerMenu() {
    static std::vector<MenuEntry> const menu{
        {"$$$/RWT/App/Menu/TogglePlay=Toggle Play", "MediaBrowser.TogglePlay", "Space"},
        {"$$$/RWT/App/Menu/ShuttleLeft=Shuttle Left", "MediaBrowser.ShuttleLeft", "J"},
        {"$$$/RWT/App/Menu/ShuttleStop=Shuttle Stop", "MediaBrowser.ShuttleStop", "K"},
        {"$$$/RWT/App/Menu/ShuttleRight=Shuttle Right", "MediaBrowser.ShuttleRight", "L"},
        {"$$$/RWT/App/Menu/ShuttleSlowLeft=Shuttle Slow Left", "MediaBrowser.ShuttleSlowLeft", "Shift+J"},
        {"$$$/RWT/App/Menu/ShuttleSlowRight=Shuttle Slow Right", "MediaBrowser.ShuttleSlowRight", "Shift+L"},
        {},
        {"$$$/RWT/App/Menu/SetInPoint=Set In Point", "MediaBrowser.SetInPoint", "I"},
        {"$$$/RWT/App/Menu/SetOutPoint=Set Out Point", "MediaBrowser.SetOutPoint", "O"},
        {"$$$/RWT/App/Menu/ClearInAndOutPoints=Clear In and Out Points", "MediaBrowser.ClearInAndOutPoints",
         "Ctrl+Shift+X"}};
    return menu;
}

// The fixed part of the window menu. BuildWindowMenu puts it below the entries for the panels, so
// it is not built into a menu by itself.
std::vector<MenuEntry> const& WindowMenu() {
    static std::vector<MenuEntry> const menu{
        {"$$$/RWT/App/Menu/ToggleMaximization=Maximize Panel", "Window.ToggleMaximization", "Ctrl+M"},
        {"$$$/RWT/App/Menu/ClosePanel=Close Panel", "Window.ClosePanel", "Ctrl+W"}};
    return menu;
}

// The bar shows this menu under the key HelpTitle, because the key Help already belongs to the
// first entry.
std::vector<MenuEntry> const& HelpMenu() {
    static std::vector<MenuEntry> const menu{{"$$$/RWT/App/Menu/Help=Reelwright Help", "Help.RWTHelp", "F1"},
                                             {"$$$/RWT/App/Menu/About=About Reelwright", "Help.About"}};
    return menu;
}
}  // namespace

// Reads the panels once, so a panel registered later gets no entry. Session therefore adds the
// tools panel before it calls this. It keeps the menu that comes back, because both the main menu
// and the frontend need the same one.
Ptr<qelui::utility::OS_Menu> BuildWindowMenu() {
    // The texts belong to the panels and live as long as these.
    static std::vector<std::string> commands, keys;
    std::vector<MenuEntry> entries;
    auto const& panels = qelworkspace::workspace::TabTypes::Get().GetAll();
    // Both lists get their full length before the loop. The entries hold pointers into these
    // strings, and a list that grew along the way would move the strings and leave earlier
    // pointers dangling.
    commands.assign(panels.size(), {});
    keys.assign(panels.size(), {});
    for (std::size_t i = 0; i < panels.size(); ++i) {
        commands[i] = "Window." + panels[i].tabType;
        // The shortcut follows from the menu ID: 50200 gives Ctrl+1, and the tools panel with
        // 50207 gives Ctrl+8. IDs up to 50208 yield a single digit.
        keys[i] = "Ctrl+" + std::to_string(panels[i].windowMenuId - 50200 + 1);
        // Ties the command name to the ID that the panel brings along. The name has to be the same
        // as in the entry below.
        ulk::uisupport::CommandRegistry::Get().AddFixedID(panels[i].windowMenuId,
                                                          qelcore::utility::UTF8to16(commands[i]));
        entries.push_back({panels[i].titleKey.c_str(), commands[i].c_str(), keys[i].c_str()});
    }
    // An empty entry sets the panels apart from the commands that follow.
    entries.emplace_back();
    entries.insert(entries.end(), WindowMenu().begin(), WindowMenu().end());
    auto const menu = ulk::uisupport::BuildMenu(entries);
    menu->AppendSeparator();
    // This submenu arrives as a finished menu, not as a table, so it can be appended only after
    // BuildMenu has made the rest.
    menu->AppendSubmenu(qelcore::ZString("$$$/RWT/App/Menu/Workspace=Workspace"), BuildWorkspaceMenu());
    return menu;
}
// The window menu comes from outside, already built, as the caller goes on using it. The other
// five are built here from their tables.
Ptr<qelui::utility::OS_Menu> BuildMainMenu(Ptr<qelui::utility::OS_Menu> windowMenu) {
    auto const bar = qelui::utility::CreateOSMenu();
    // Looks up the title in the user's language and hands the menu over to the bar.
    auto const append = [&](char const* title, Ptr<qelui::utility::OS_Menu> menu) {
        bar->AppendSubmenu(qelcore::ZString(title), std::move(menu));
    };
    // The order of these calls is the order on the bar.
    append("$$$/RWT/App/Menu/File=File", ulk::uisupport::BuildMenu(FileMenu()));
    append("$$$/RWT/App/Menu/Edit=Edit", ulk::uisupport::BuildMenu(EditMenu()));
    append("$$$/RWT/App/Menu/Preset=Preset", ulk::uisupport::BuildMenu(PresetMenu()));
    append("$$$/RWT/App/Menu/Player=Player", ulk::uisupport::BuildMenu(PlayerMenu()));
    append("$$$/RWT/App/Menu/Window=Window", std::move(windowMenu));
    append("$$$/RWT/App/Menu/HelpTitle=Help", ulk::uisupport::BuildMenu(HelpMenu()));
    return bar;
}

}  // namespace app
