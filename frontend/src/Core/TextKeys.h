/*
 * Holds wording as compile-time constants for views to share; nothing runs here. Each value joins
 * a lookup key, an equals sign and the English text, and the whole string is what goes to the
 * lookup. Being inline, a constant is one object for the program, however many sources include the
 * header. The blocks follow the place of use: undo entries, context menus, settings sync and row
 * status. A constant's name and its key do not always agree, so search for both before changing
 * one.
 */
#pragma once

// Texts that several views show. Each is looked up (qelcore::ZString) where it is shown.
namespace RWT {

// Names of undo entries. Of a pair, the first one is for exactly one entry.
inline constexpr char const* ZDeed_CreateGroup = "$$$/RWT/Frontend/Deed_CreateGroup=Create Group";
inline constexpr char const* ZDeed_CreatePresetAlias = "$$$/RWT/Frontend/Deed_CreatePresetAlias=Create Preset Alias";
// The caller has to choose the form, since no count goes into the text: one imported preset takes
// this name, three take ZDeed_ImportPresets.
inline constexpr char const* ZDeed_ImportPreset = "$$$/RWT/Frontend/Deed_ImportPreset=Import Preset";
inline constexpr char const* ZDeed_ImportPresets = "$$$/RWT/Frontend/Deed_ImportPresets=Import Presets";
// From here to ZDeed_RenameGroup the names exist in the singular only.
inline constexpr char const* ZDeed_CreatePreset = "$$$/RWT/Frontend/Deed_CreatePreset=Create Preset";
inline constexpr char const* ZDeed_EditPreset = "$$$/RWT/Frontend/Deed_EditPreset=Edit Preset";
inline constexpr char const* ZDeed_RenamePreset = "$$$/RWT/Frontend/Deed_RenamePreset=Rename Preset";
inline constexpr char const* ZDeed_RenameGroup = "$$$/RWT/Frontend/Deed_RenameGroup=Rename Group";
// Presets and groups have a pair each. There is no wording here for a removal that takes both at
// once.
inline constexpr char const* ZDeed_RemovePreset = "$$$/RWT/Frontend/Deed_RemovePreset=Remove Preset";
inline constexpr char const* ZDeed_RemovePresets = "$$$/RWT/Frontend/Deed_RemovePresets=Remove Presets";
inline constexpr char const* ZDeed_RemoveGroup = "$$$/RWT/Frontend/Deed_RemoveGroup=Remove Group";
inline constexpr char const* ZDeed_RemoveGroups = "$$$/RWT/Frontend/Deed_RemoveGroups=Remove Groups";
inline constexpr char const* ZDeed_DuplicatePreset = "$$$/RWT/Frontend/Deed_DuplicatePreset=Duplicate Preset";
// The key ends in DuplicatePreset2 and not in the plural of the constant. The lookup sees the key,
// so this ending has to stay even if the constant is renamed.
inline constexpr char const* ZDeed_DuplicatePresets = "$$$/RWT/Frontend/Deed_DuplicatePreset2=Duplicate Presets";
inline constexpr char const* ZDeed_AddFile = "$$$/RWT/Frontend/Deed_AddFile=Add File";
inline constexpr char const* ZDeed_AddFiles = "$$$/RWT/Frontend/Deed_AddFiles=Add Files";
// Stands alone, without a plural partner.
inline constexpr char const* ZDeed_AddTethrixOne = "$$$/RWT/Frontend/Deed_AddTethrixOne=Add Tethrix";
// The key says AddNew where the constant says Add. The same holds for the plural and for the two
// watch folder outputs further down.
inline constexpr char const* ZDeed_AddQueueOutput = "$$$/RWT/Frontend/Deed_AddNewQueueOutput=Add Queue Output";
inline constexpr char const* ZDeed_AddQueueOutputs = "$$$/RWT/Frontend/Deed_AddNewQueueOutputs=Add Queue Outputs";
// The four Change names have no plural, so the wording is the same for one output and for many.
inline constexpr char const* ZDeed_ChangePreset = "$$$/RWT/Frontend/Deed_ChangePreset=Change Preset";
inline constexpr char const* ZDeed_ChangeFormat = "$$$/RWT/Frontend/Deed_ChangeFormat=Change Format";
inline constexpr char const* ZDeed_ChangeOutputFile = "$$$/RWT/Frontend/Deed_ChangeOutputFile=Change Output File";
inline constexpr char const* ZDeed_ChangeOutputFolder = "$$$/RWT/Frontend/Deed_ChangeOutputFolder=Change Output Folder";
// The text names the queue; moves among watch folders have their own pair below.
inline constexpr char const* ZDeed_MoveQItem = "$$$/RWT/Frontend/Deed_MoveQItem=Move Queue Item";
inline constexpr char const* ZDeed_MoveQItems = "$$$/RWT/Frontend/Deed_MoveQItems=Move Queue Items";
inline constexpr char const* ZDeed_ReplaceQueueOutput = "$$$/RWT/Frontend/Deed_ReplaceQueueOutput=Replace Queue Output";
// Skip and Reset have names for the queue only; the watch folder entries below have no
// counterpart.
inline constexpr char const* ZDeed_SkipItem = "$$$/RWT/Frontend/Deed_SkipItem=Skip Item";
inline constexpr char const* ZDeed_SkipItems = "$$$/RWT/Frontend/Deed_SkipItems=Skip Items";
inline constexpr char const* ZDeed_ResetItem = "$$$/RWT/Frontend/Deed_ResetItem=Reset Item";
inline constexpr char const* ZDeed_ResetItems = "$$$/RWT/Frontend/Deed_ResetItems=Reset Items";
// Reads the same in English as ZDeed_RemoveWatchFolderItem, and so do the plurals. The keys
// differ, so a translation can tell them apart: take the constant that belongs to the list at
// hand.
inline constexpr char const* ZDeed_RemoveQItem = "$$$/RWT/Frontend/Deed_RemoveQItem=Remove Item";
inline constexpr char const* ZDeed_RemoveQItems = "$$$/RWT/Frontend/Deed_RemoveQItems=Remove Items";
inline constexpr char const* ZDeed_DuplicateQItem = "$$$/RWT/Frontend/Deed_DuplicateQItem=Duplicate Item";
inline constexpr char const* ZDeed_DuplicateQItems = "$$$/RWT/Frontend/Deed_DuplicateQItems=Duplicate Items";
// The stitch clip entries have one form each, whatever the number of clips.
inline constexpr char const* ZDeed_AddToStitchClip = "$$$/RWT/Frontend/Deed_AddToStitchClip=Add To Stitch Clip";
inline constexpr char const* ZDeed_RemoveFromStitchClip =
    "$$$/RWT/Frontend/Deed_RemoveFromStitchClip=Remove From Stitch Clip";
inline constexpr char const* ZDeed_ReorderStitchClip = "$$$/RWT/Frontend/Deed_ReorderStitchClip=Reorder Stitch Clip";
inline constexpr char const* ZDeed_RenameStitchClip = "$$$/RWT/Frontend/Deed_RenameStitchClip=Rename Stitch Clip";
// The constant and the key speak of a file, but the user reads that a watch folder was added.
inline constexpr char const* ZDeed_AddWatchFolderFile = "$$$/RWT/Frontend/Deed_AddWatchFolderFile=Add Watch Folder";
inline constexpr char const* ZDeed_AddWatchFolderFiles = "$$$/RWT/Frontend/Deed_AddWatchFolderFiles=Add Watch Folders";
inline constexpr char const* ZDeed_AddWatchFolderOutput =
    "$$$/RWT/Frontend/Deed_AddNewWatchFolderOutput=Add Watch Folder Output";
inline constexpr char const* ZDeed_AddWatchFolderOutputs =
    "$$$/RWT/Frontend/Deed_AddNewWatchFolderOutputs=Add Watch Folder Outputs";
// One name covers any change to the output, where the queue has separate ones for preset, format,
// file and folder.
inline constexpr char const* ZDeed_ChangeWatchFolderOutput =
    "$$$/RWT/Frontend/Deed_ChangeWatchFolderOutput=Change Watch Folder Output";
inline constexpr char const* ZDeed_MoveWatchFolderItem =
    "$$$/RWT/Frontend/Deed_MoveWatchFolderItem=Move Watch Folder Item";
inline constexpr char const* ZDeed_MoveWatchFolderItems =
    "$$$/RWT/Frontend/Deed_MoveWatchFolderItems=Move Watch Folder Items";
// From here to the end of the block the keys lack the Deed_ part which those above have.
inline constexpr char const* ZDeed_ReplaceWatchFolderOutput =
    "$$$/RWT/Frontend/ReplaceWatchFolderOutput=Replace Watch Folder Output";
inline constexpr char const* ZDeed_RemoveWatchFolderItem = "$$$/RWT/Frontend/RemoveWatchFolderItem=Remove Item";
inline constexpr char const* ZDeed_RemoveWatchFolderItems = "$$$/RWT/Frontend/RemoveWatchFolderitems=Remove Items";

// Context menus.
inline constexpr char const* ZMenu_Item_EncodeSettings =
    "$$$/RWT/Frontend/ContextMenu_EncodeSettings=Export Settings...";
// By the usual convention, three dots tell the user that a dialog follows. Keep them when
// rewording such an item.
inline constexpr char const* ZMenu_Item_SourceSettings =
    "$$$/RWT/Frontend/ContextMenu_SourceSettings=Source Settings...";
inline constexpr char const* ZMenu_Item_InterpretFootages =
    "$$$/RWT/Frontend/ContextMenu_InterpretFootages=Interpret Footage...";
inline constexpr char const* ZMenu_Item_ResetStatus = "$$$/RWT/Frontend/ContextMenu_ResetStatus=Reset Status";
// Speaks of the selection, so one text serves for one row or many, whereas the undo names for
// skipping come as a pair.
inline constexpr char const* ZMenu_Item_SkipSelection = "$$$/RWT/Frontend/ContextMenu_SkipSelection=Skip Selection";
inline constexpr char const* ZMenu_Item_RevealSourceFile =
    "$$$/RWT/Frontend/ContextMenu_RevealSourceFile=Reveal Source File";
inline constexpr char const* ZMenu_Item_RevealInMediaBrowser =
    "$$$/RWT/Frontend/ContextMenu_RevealInMediaBrowser=Reveal in Media Browser";
inline constexpr char const* ZMenu_Item_Duplicate = "$$$/RWT/Frontend/ContextMenu_Duplicate=Duplicate";
inline constexpr char const* ZMenu_Item_Remove_ShortCut = "$$$/RWT/Frontend/ContextMenu_Remove_ShortCut=Remove";
// Reads Delete, although the constant and the key say Remove, as do the undo names for presets. A
// change of wording has to look at both places.
inline constexpr char const* ZMenu_Item_RemovePreset = "$$$/RWT/Frontend/ContextMenu_RemovePreset=Delete";
inline constexpr char const* ZMenu_Item_RevealOutputFile =
    "$$$/RWT/Frontend/ContextMenu_RevealOutputFile=Reveal Output File";
inline constexpr char const* ZMenu_Item_RevealWatchFolder =
    "$$$/RWT/Frontend/ContextMenu_RevealWatchFolder=Reveal Watch Folder";
inline constexpr char const* ZMenu_Item_EnableImportAsImageSequnece =
    "$$$/RWT/Frontend/ContextMenu_MB_EnableImportAsImageSequence=Enable Import as Image Sequence";
inline constexpr char const* ZMenu_Item_EnableHoverScrub =
    "$$$/RWT/Frontend/ContextMenu_MB_EnableHoverScrub=Enable Hover Scrub";
// Pause and Resume are separate texts, so whoever builds the menu has to pick the one that suits
// the state of the upload.
inline constexpr char const* ZMenu_Item_PostProc_PauseUpload =
    "$$$/RWT/Frontend/ContextMenu_PostProc_PauseUpload=Pause Upload";
inline constexpr char const* ZMenu_Item_PostProc_ResumeUpload =
    "$$$/RWT/Frontend/ContextMenu_PostProc_ResumeUpload=Resume Upload";
inline constexpr char const* ZMenu_Item_PostProc_StopUpload =
    "$$$/RWT/Frontend/ContextMenu_PostProc_StopUpload=Stop Upload";
inline constexpr char const* ZMenu_Item_PostProc_CopyToClipboard =
    "$$$/RWT/Frontend/ContextMenu_PostProc_CopyToClipboard=Copy to clipboard";
// The text says Encoding Preset, which the constant and the key do not, and so sets the item apart
// from the ingest preset below.
inline constexpr char const* ZMenu_Item_CreatePreset =
    "$$$/RWT/Frontend/ContextMenu_CreatePreset=Create Encoding Preset...";
inline constexpr char const* ZMenu_Item_CreateIngestPreset =
    "$$$/RWT/Frontend/ContextMenu_CreateIngestPreset=Create Ingest Preset...";
inline constexpr char const* ZMenu_Item_CreateGroup = "$$$/RWT/Frontend/ContextMenu_CreateGroup=Create Group";
// Shorter than its undo counterpart, which reads Create Preset Alias.
inline constexpr char const* ZMenu_Item_CreateAlias = "$$$/RWT/Frontend/ContextMenu_CreateAlias=Create Alias";
// The general form, without saying what is renamed; the next two name a preset or a group.
inline constexpr char const* ZMenu_Item_Rename_ShortCut = "$$$/RWT/Frontend/ContextMenu_Rename_ShortCut=Rename";
inline constexpr char const* ZMenu_Item_RenamePreset = "$$$/RWT/Frontend/ContextMenu_RenamePreset=Rename Preset";
inline constexpr char const* ZMenu_Item_RenameGroup = "$$$/RWT/Frontend/ContextMenu_RenameGroup=Rename Group";
// The user reads Preset Settings here, while the undo entry ZDeed_EditPreset reads Edit Preset.
inline constexpr char const* ZMenu_Item_EditPreset = "$$$/RWT/Frontend/ContextMenu_EditPreset=Preset Settings...";
inline constexpr char const* ZMenu_Item_ApplyToQueue = "$$$/RWT/Frontend/ContextMenu_ApplyToQueue=Apply to Queue";
inline constexpr char const* ZMenu_Item_ApplyToWatchFolder =
    "$$$/RWT/Frontend/ContextMenu_ApplyToWatchFolder=Apply to Watch Folder";
// The text is plural though the constant is not: one item serves for any number, and only the undo
// names tell one from several. Export below does the same.
inline constexpr char const* ZMenu_Item_ImportPreset = "$$$/RWT/Frontend/ContextMenu_ImportPreset=Import Presets...";
inline constexpr char const* ZMenu_Item_ExportPreset = "$$$/RWT/Frontend/ContextMenu_ExportPreset=Export Presets...";
inline constexpr char const* ZMenu_Item_RevealPresetFile =
    "$$$/RWT/Frontend/ContextMenu_RevealPresetFile=Reveal Preset File";
// The constant and the key speak of the alias, the shown text of the original it leads to.
inline constexpr char const* ZMenu_Item_RevealAlias = "$$$/RWT/Frontend/ContextMenu_RevealAlias=Show Original";
inline constexpr char const* ZMenu_Item_PresetExpandAll = "$$$/RWT/Frontend/ContextMenu_PresetExpandAll=Expand All";
inline constexpr char const* ZMenu_Item_PresetCollapseAll =
    "$$$/RWT/Frontend/ContextMenu_PresetCollapseAll=Collapse All";

// Dialogs and messages of the settings sync.
inline constexpr char const* ZSyncSettings_MessageTitle =
    "$$$/RWT/Frontend/SyncSettings/ProfileSyncDialog/MessageTitle=Sync Settings";
// The sentence quotes two button labels, so it has to agree with ZSyncSettings_UploadSettings and
// ZSyncSettings_DownloadSettings, in translations too. The two literals are joined without a gap,
// so the blank before the closing quote of the first must stay.
inline constexpr char const* ZSyncSettings_MessageConflict =
    "$$$/RWT/Frontend/SyncSettings/ProfileSyncDialog/MessageConflict=Choose Upload Settings to keep local settings and "
    "replace cloud settings. Choose Download Settings to keep cloud settings and replace local settings.";
// The key has another root than the rest of this header. It is looked up as it stands, so do not
// align it with its neighbours.
inline constexpr char const* ZSyncSettings_MessageNoConflict =
    "$$$/Fennick/FrontEnd/ProfileSyncConflict/MessageNoConflict=Settings are already in sync";
// A question, to which ZSyncSettings_Upload and ZSyncSettings_DontUpload are worded as answers.
inline constexpr char const* ZSyncSettings_MessageClear =
    "$$$/RWT/Frontend/SyncSettings/ProfileSyncDialog/MessageClear=Upload settings before clearing them from this "
    "system?";
inline constexpr char const* ZSyncSettings_UploadSettings =
    "$$$/RWT/Frontend/SyncSettings/ProfileSyncDialog/UploadSettings=Upload Settings";
inline constexpr char const* ZSyncSettings_DownloadSettings =
    "$$$/RWT/Frontend/SyncSettings/ProfileSyncDialog/DownloadSettings=Download Settings";
// The short label; ZSyncSettings_UploadSettings is a text of its own with another key, so changing
// one leaves the other.
inline constexpr char const* ZSyncSettings_Upload = "$$$/RWT/Frontend/SyncSettings/ProfileSyncDialog/Upload=Upload";
inline constexpr char const* ZSyncSettings_DontUpload =
    "$$$/RWT/Frontend/SyncSettings/ProfileSyncDialog/DontUpload=Don't Upload";
// This key and the next lie under ProfileSyncConflict, not under ProfileSyncDialog like the labels
// above.
inline constexpr char const* ZSyncSettings_Cancel = "$$$/RWT/Frontend/SyncSettings/ProfileSyncConflict/Cancel=Cancel";
inline constexpr char const* ZSyncSettings_RememberPreference =
    "$$$/RWT/Frontend/SyncSettings/ProfileSyncConflict/RememberPreference=Remember my preference";
inline constexpr char const* ZSyncSettings_PreparingSyncMessage =
    "$$$/RWT/Frontend/SyncSettings/PreparingSyncMessage=Preparing to Sync Settings with Skyloom";

// Status of rows.
inline constexpr char const* ZFrontEnd_Status_Done = "$$$/RWT/Frontend/Status_Done=Done";
// The dots mean that something is still going on, not that a dialog follows as in the menus.
inline constexpr char const* ZStatus_WaitingForEncoding =
    "$$$/RWT/Frontend/PostProcessor/WaitingForEncoding=Waiting for encoding...";
}  // namespace RWT
