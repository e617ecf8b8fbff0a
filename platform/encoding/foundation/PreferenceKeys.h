#pragma once

// The names under which CPreferences keeps its values. Stored files hold them, so each keeps its spelling.
namespace RWT::foundation {
inline constexpr char const* sKeyWarnOnRemove = "WarnOnRemove";
inline constexpr char const* sAppendPresetNameToFilename = "AppendPresetNameToFilename";
inline constexpr char const* sIncrementOutputFilePath = "IncrementOutputFilePath";
inline constexpr char const* sRemoveFilesOnExit = "RemoveOnExit";
inline constexpr char const* sUseOutputFilePath = "UseOutputFilePath";
inline constexpr char const* sBrightnessLevel = "BrightnessLevel2";
inline constexpr char const* sUICustomHighlights = "AppearanceCustomHighlights";
inline constexpr char const* sOutputFilePath = "OutputFilePath";
inline constexpr char const* sScratchDiskPath = "ScratchDiskLocation";
inline constexpr char const* sDefaultPresetFolder = "DefaultPresetFolder";
inline constexpr char const* sDefaultWatchFolderPath = "DefaultWatchFolderPath";
inline constexpr char const* sLastFormatClassID = "LastFormatClassID";
inline constexpr char const* sLastFormatFileType = "LastFormatFileType";
inline constexpr char const* sRWTApp_PresetPref = "Preset Preference";
inline constexpr char const* sWatchFolderLastFormatClassID = "WatchFolderLastFormatClassID";
inline constexpr char const* sWatchFolderLastFormatFileType = "WatchFolderLastFormatFileType";
inline constexpr char const* sWatchFolderLastPresetPref = "WatchFolderLastPresetPref";
inline constexpr char const* sLastIngestPresetPref = "Ingest Preset Preference";
inline constexpr char const* sKeyDelayedStart = "DelayedStart";
inline constexpr char const* sKeyStartWhenIdle = "StartWhenIdle";
inline constexpr char const* sIdleTime = "IdleTime";
inline constexpr char const* sDisplayPreview = "DisplayPreview";
inline constexpr char const* sSkipOfflineMediaSources = "SkipOfflineMediaSources";
inline constexpr char const* sKeyDelayTime = "DelayStartTime";
inline constexpr char const* sIndeterminateTimeBasePrefKey = "IndeterminateTimeBaseKey";
inline constexpr char const* sEmbedSrcXMP = "EmbedSrcXMPKey";
inline constexpr char const* sCacheSideBySide = "CacheSideBySideKey";
inline constexpr char const* sIncludeCaptionsOnImport = "IncludeCaptionsOnImport";
inline constexpr char const* sAdvancedModeButtonState = "AdvancedModeButtonState";
inline constexpr char const* sWidthHeightConstraint = "WidthHeightConstraint";
inline constexpr char const* sSelectedTabID = "sSelectedTabID";
inline constexpr char const* sSelectedPreviewTabID = "sSelectedPreviewTabID";
inline constexpr char const* sEncoderFileType = "sEncoderFileType";
inline constexpr char const* sEncoderClassID = "sEncoderClassID";
inline constexpr char const* sOutputFileName = "sOutputFileName";
inline constexpr char const* sLastSelectedPresetType = "sLastSelectedPresetType";
inline constexpr char const* sLastSelectedPresetName = "sLastSelectedPresetName";
inline constexpr char const* sKeyIncludeSourceXMP = "IncludeSourceXMP";
inline constexpr char const* sKeyXMPExportOptions = "XMPExportOptions";
inline constexpr char const* sKeyTopLevelThinningTemplateFilePath = "TopLevelThinningTemplateFilePath";
inline constexpr char const* sKeyPantryThinningTemplateFilePath = "PantryThinningTemplateFilePath";
inline constexpr char const* sPrefKeySectionsOpened = "PrefKeySectionsOpen";
inline constexpr char const* sPrefKeySectionsQueuePercentage = "PrefKeySectionsQueuePercentage";
inline constexpr char const* sPrefKeyPlayChimeOnDoneEncode = "PrefKeyPlayChimeOnDoneEncode";
inline constexpr char const* sPrefAutomateWatchFolderJobs = "PrefAutomateWatchFolderJob";
inline constexpr char const* sPrefKeyDisplayElapsedQueueTime = "PrefDisplayElapsedQueueTime";
inline constexpr char const* sPrefKeyCurrentShortcutSet = "PrefCurrentShortcutSetMac";
inline constexpr char const* sPrefKeyShortcutDialogRect = "PrefShortcutDialogRect";
inline constexpr char const* sPrefKeyMetadataDialogRect = "PrefMetadataDialogRect";
inline constexpr char const* sPrefPresetSearchHistory = "PrefPresetSearchHistory";
inline constexpr char const* sPrefPresetSearchSaved = "PrefPresetSearchSaved";
inline constexpr char const* sPrefOpenEncodingPreview = "PrefOpenEncodingPreview";
inline constexpr char const* sKeyEnableParallelEncoding = "PrefEnableParallelEncoding";
inline constexpr char const* sPrefStopOnDecodeErrors = "PrefStopOnDecodeErrors";
inline constexpr char const* sPrefKeyWatchFolderWait = "WatchFolderWait";
inline constexpr char const* sWatchFolderWaitTime = "WatchFolderWaitTime";
inline constexpr char const* sWatchFolderWaitTimeText = "WatchFolderWaitTimeText";
inline constexpr char const* sKeyEnableNativeSequenceRendering = "PrefEnableNativeSequenceRendering";
inline constexpr char const* sKeyBatchSaveLocation = "BatchSaveLocation";
inline constexpr char const* sKeyWatchFolderSaveLocation = "WatchFolderInfoSaveLocation";
inline constexpr char const* sKeyExportPresetApplyToAll = "ExportPresetApplyToAll";
inline constexpr char const* sKeyOuputFolderSaveLocation = "OuputFolderSaveLocation";
inline constexpr char const* sPrefSyncPreferences = "SyncPreferences";
inline constexpr char const* sPrefSyncWorkspaces = "SyncWorkspaces";
inline constexpr char const* sPrefSyncKeyboardShortcuts = "SyncKeyboardShortcuts";
inline constexpr char const* sPrefSyncPresets = "SyncPresets";
inline constexpr char const* sPrefSyncClearOnExit = "SyncClearOnExit";
inline constexpr char const* sPrefSyncPrompt = "SyncPrompt";

// What several readers take when the user has not chosen.
inline constexpr bool kDefault_DisplayPreview = true;
// No template: all metadata stay.
inline constexpr char16_t const* kDefault_KeyThinningTemplateFilePath = u"";
}  // namespace RWT::foundation
