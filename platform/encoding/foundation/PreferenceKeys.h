#pragma once

#include <cstdint>

#include "platform/core/qelcore/Text.h"
#include "platform/encoding/foundation/Preference.h"
#include "platform/media/qelmediatypes/Timecode.h"

namespace RWT::foundation {
inline constexpr Preference<bool> sKeyWarnOnRemove{"WarnOnRemove", true};
inline constexpr Preference<bool> sAppendPresetNameToFilename{"AppendPresetNameToFilename", false};
inline constexpr Preference<bool> sIncrementOutputFilePath{"IncrementOutputFilePath", true};
inline constexpr Preference<bool> sRemoveFilesOnExit{"RemoveOnExit", true};
inline constexpr Preference<bool> sUseOutputFilePath{"UseOutputFilePath", false, kOfThisComputer};
inline constexpr Preference<double> sBrightnessLevel{"BrightnessLevel2"};
inline constexpr Preference<UTF8String> sUICustomHighlights{"AppearanceCustomHighlights"};
inline constexpr Preference<UTF16String> sOutputFilePath{"OutputFilePath", {}, kOfThisComputer};
inline constexpr Preference<UTF16String> sDefaultPresetFolder{"DefaultPresetFolder"};
inline constexpr Preference<UTF16String> sDefaultWatchFolderPath{"DefaultWatchFolderPath"};
inline constexpr Preference<std::int32_t> sLastFormatClassID{"LastFormatClassID"};
inline constexpr Preference<std::int32_t> sLastFormatFileType{"LastFormatFileType"};
inline constexpr Preference<UTF16String> sRWTApp_PresetPref{"Preset Preference"};
inline constexpr Preference<std::int32_t> sWatchFolderLastFormatClassID{"WatchFolderLastFormatClassID"};
inline constexpr Preference<std::int32_t> sWatchFolderLastFormatFileType{"WatchFolderLastFormatFileType"};
inline constexpr Preference<UTF16String> sWatchFolderLastPresetPref{"WatchFolderLastPresetPref"};
inline constexpr Preference<UTF16String> sLastIngestPresetPref{"Ingest Preset Preference"};
inline constexpr Preference<bool> sKeyDelayedStart{"DelayedStart", false};
inline constexpr Preference<bool> sKeyStartWhenIdle{"StartWhenIdle", false};
inline constexpr Preference<double> sIdleTime{"IdleTime", 5};  // minutes
inline constexpr Preference<bool> sDisplayPreview{"DisplayPreview", true};
inline constexpr Preference<bool> sSkipOfflineMediaSources{"SkipOfflineMediaSources", false};
inline constexpr Preference<UTF16String> sKeyDelayTime{"DelayStartTime"};
inline constexpr Preference<std::int32_t> sIndeterminateTimeBasePrefKey{"IndeterminateTimeBaseKey",
                                                                        qelmediatypes::kTimeDisplay_2997Drop};
inline constexpr Preference<bool> sCacheSideBySide{"CacheSideBySideKey", false};
inline constexpr Preference<bool> sIncludeCaptionsOnImport{"IncludeCaptionsOnImport", true};
// Bits of EncoderHost::MetadataOption: embedded, with the markers of a sequence.
inline constexpr Preference<std::int32_t> sKeyXMPExportOptions{"XMPExportOptions", 0b1010};
inline constexpr Preference<UTF16String> sKeyTopLevelThinningTemplateFilePath{
    "TopLevelThinningTemplateFilePath", {}, kOfThisComputer};
inline constexpr Preference<UTF16String> sKeyPantryThinningTemplateFilePath{
    "PantryThinningTemplateFilePath", {}, kOfThisComputer};
inline constexpr Preference<bool> sPrefKeyPlayChimeOnDoneEncode{"PrefKeyPlayChimeOnDoneEncode", false};
inline constexpr Preference<bool> sPrefAutomateWatchFolderJobs{"PrefAutomateWatchFolderJob", true};
inline constexpr Preference<bool> sPrefKeyDisplayElapsedQueueTime{"PrefDisplayElapsedQueueTime", false};
inline constexpr Preference<UTF16String> sPrefPresetSearchHistory{"PrefPresetSearchHistory"};
inline constexpr Preference<UTF16String> sPrefPresetSearchSaved{"PrefPresetSearchSaved"};
inline constexpr Preference<bool> sPrefOpenEncodingPreview{"PrefOpenEncodingPreview", true};
inline constexpr Preference<bool> sKeyEnableParallelEncoding{"PrefEnableParallelEncoding", true};
inline constexpr Preference<bool> sPrefStopOnDecodeErrors{"PrefStopOnDecodeErrors", false};
inline constexpr Preference<bool> sPrefKeyWatchFolderWait{"WatchFolderWait", true};
inline constexpr Preference<double> sWatchFolderWaitTime{"WatchFolderWaitTime", 5};  // seconds
inline constexpr Preference<bool> sKeyEnableNativeSequenceRendering{"PrefEnableNativeSequenceRendering", true};
inline constexpr Preference<UTF16String> sKeyBatchSaveLocation{"BatchSaveLocation", {}, kOfThisComputer};
inline constexpr Preference<UTF16String> sKeyWatchFolderSaveLocation{
    "WatchFolderInfoSaveLocation", {}, kOfThisComputer};
inline constexpr Preference<bool> sKeyExportPresetApplyToAll{"ExportPresetApplyToAll", false, kOfThisComputer};
inline constexpr Preference<UTF16String> sKeyOuputFolderSaveLocation{"OuputFolderSaveLocation", {}, kOfThisComputer};
inline constexpr Preference<bool> sPrefSyncPreferences{"SyncPreferences", true};
inline constexpr Preference<bool> sPrefSyncWorkspaces{"SyncWorkspaces", true};
inline constexpr Preference<bool> sPrefSyncKeyboardShortcuts{"SyncKeyboardShortcuts", true};
inline constexpr Preference<bool> sPrefSyncPresets{"SyncPresets", true};
inline constexpr Preference<bool> sPrefSyncClearOnExit{"SyncClearOnExit", false, kOfThisComputer};
inline constexpr Preference<std::int32_t> sPrefSyncPrompt{"SyncPrompt", 0, kOfThisComputer};

// Names that stored files of other versions may hold. Nothing here reads them.
inline constexpr char const* sScratchDiskPath = "ScratchDiskLocation";
inline constexpr char const* sEmbedSrcXMP = "EmbedSrcXMPKey";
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
inline constexpr char const* sPrefKeySectionsOpened = "PrefKeySectionsOpen";
inline constexpr char const* sPrefKeySectionsQueuePercentage = "PrefKeySectionsQueuePercentage";
inline constexpr char const* sPrefKeyCurrentShortcutSet = "PrefCurrentShortcutSetMac";
inline constexpr char const* sPrefKeyShortcutDialogRect = "PrefShortcutDialogRect";
inline constexpr char const* sPrefKeyMetadataDialogRect = "PrefMetadataDialogRect";
inline constexpr char const* sWatchFolderWaitTimeText = "WatchFolderWaitTimeText";
}  // namespace RWT::foundation
