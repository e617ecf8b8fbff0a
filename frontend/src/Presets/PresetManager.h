#pragma once

#include <functional>
#include <map>
#include <memory>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "frontend/src/Presets/PresetRow.h"
#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/Station.h"
#include "platform/encoding/EncoderHost/Preset.h"
#include "platform/media/ML/Exporter.h"
#include "platform/workspace/ulk/Commands.h"
#include "platform/workspace/ulk/Undo.h"

namespace RWT::Frontend {

class PresetPopulation;
class PresetTreeFile;
class PresetsUI;

inline constexpr char const* ZFile_PresetNewName = "$$$/RWT/Frontend/File_PresetNewName=New Preset";
inline constexpr char const* kFolderIcon_Group = "Folder_Sm";

// The presets as the program offers them: owns the rows of the preset browser, keeps them in step with the preset files
// and answers the "Preset." commands. It is there before the panel and after it. Choosing a preset when nothing else
// names it needs no manager.
class PresetsUIManager : public virtual RefCountedObject,
                         public ZKL::Listener,
                         public ulk::uisupport::CommandDispatcher {
public:
    explicit PresetsUIManager(Ptr<ulk::undo::MultiUndoer> undoManager);
    ~PresetsUIManager() override;

    // Once, when GetPresetsUIManager() gives this object.
    void Initialize(bool skipSavedSystemTree);
    void ListenToMessage(ZKL::Message const& message) override;

    // ---- PresetManagerTreeFile.cpp: "PresetTree.xml" keeps what the user made of the tree

    static Dir GetPresetTreeXMLDir();
    void SaveTreeStructure();      // the error log hears of a failure
    void SaveTreeStructureSoon();  // the user has changed something
    // `change` makes another user the current one. His groups and presets take the place of the former one's, or join
    // copies of them.
    void ChangeUser(std::function<void()> const& change, bool takeAlong = false);
    // The folder of the user's presets has moved, and their files with it.
    void UpdateUserPresetPaths(UTF16String const& oldFolder, UTF16String const& newFolder);

    // ---- PresetManagerDefaults.cpp

    // What the user chose last, else the built-in default. Empty only without any preset.
    static EncoderHost::IPresetRef GetLastQueuePreset();
    static EncoderHost::IPresetRef GetLastWatchFolderPreset();
    static EncoderHost::IPresetRef GetLastIngestPreset();
    static EncoderHost::IPresetRef GetDefaultPreset(bool ingest);
    static EncoderHost::IPresetRef GetDefaultBuildInPreset();
    // Throws NullInterfaceException without any preset.
    static Guid GetDefaultPresetID();

    // ---- PresetManagerPopulation.cpp: a worker looks for presets that have no row yet

    // Reads the tree file first.
    void StartPresetsUpdate();
    void StopPresetsUpdate();
    // The files may be others now, also those of rows that are there.
    void ReadPresetsAnew();
    float GetCurrentUpdateProgress() const;  // 0 to 1
    static std::vector<ML::IExporterModuleRef> GetEncoderList(bool withoutHidden);
    // Null when the preset has a row already. Without a parent the preset's folder decides; without `info` the columns
    // are filled later.
    PresetRow CreateAndAddItem(EncoderHost::ProxyPreset const& preset, UTF16String const& formatName, bool isSystem,
                               PresetRow parent, PresetInfo const* info = nullptr);
    // Somebody has written its file, and may have put it into another group.
    void TakePreset(PresetRow row, EncoderHost::ProxyPreset const& preset, PresetInfo const& info);
    void AsyncPresetInfoUpdate(PresetRow row);

    // ---- PresetManagerFolders.cpp: the group in which a preset belongs

    // The group with this path, made with all above it when it is missing; null for a path that has none.
    PresetRow GenerateMissingSystemFolderFromDisplayPath(UTF16String const& path);
    PresetRow GenerateMissingUserFolderFromDisplayPath(UTF16String const& path);
    // `isKey`: of a "$$$/" key the English text counts, so that paths are the same in all languages.
    static UTF16String GenerateSystemFolderDisplayPath(PresetRow parent, UTF16String const& name, bool isKey);
    PresetRow CreateAndAddFolderItem(PresetRow parent, UTF16String const& name, UTF8String const& icon, bool insert,
                                     bool isSystem);
    PresetRow GetParentRowForPresetProxy(EncoderHost::ProxyPreset const& preset) const;
    // The key of a name that the program knows; null for others.
    char const* GetSystemFolderNameZString(UTF16String const& englishName) const;
    // A preset of the system by its folder; `testFile`: and its file is one of the user's.
    static bool CheckIsExtraZorvaneSystemPresetInUserFolder(EncoderHost::ProxyPreset const& preset, bool testFile);

    // ---- PresetManagerChanges.cpp: what happens to presets outside the browser

    void OnUserPresetListChanged();
    void OnPresetListReplaceUserPreset(EncoderHost::IPresetRef oldPreset, EncoderHost::IPresetRef newPreset);
    void OnApplicationResumed();
    // A worker looks at the files: rows follow what is in them now, and go with them. A folder that cannot be read says
    // nothing about its files.
    void CheckAndRemoveDeletedPresetsUIItems(bool onlyUserPresets);

    // ---- PresetManagerLookup.cpp: rows found, selected and shown

    void SetPresetsUITree(PresetsUI* tree);  // null when it goes
    PresetsUI* GetPresetsUITree() const { return mPresetsUITree; }
    bool GetMainFolderList(qelui::controls::Rows& rows) const;
    PresetRow GetUserPresetsFolder() const { return mUserPresetsFolder; }
    PresetRow GetSystemPresetsFolder() const { return mSystemPresetsFolder; }
    Ptr<ulk::undo::MultiUndoer> GetUndoManager() const { return mUndoManager; }
    bool GetLanguageChanged() const;  // since the tree file was written
    // Set while the browser itself replaces a preset, so that it does not hear of it as news.
    void SetBlockReplacePresetMessage(bool block) { mBlockReplacePresetMessage = block; }
    bool GetBlockReplacePresetMessage() const { return mBlockReplacePresetMessage; }
    // Every new row comes in here. Its place; -1: the preset has a row already. Null parent: at the top.
    int InsertPresetsUIItem(PresetRow row, PresetRow parent);
    bool CheckIsPresetsUIItemProxyInTree(PresetRow row) const;
    PresetRow FindRowOfID(Guid const& preset) const;
    std::unordered_set<Guid> GetKnownIDs() const;  // of all presets that have a row
    // For rows that come into the tree or leave it, with all below them: only these are found.
    void AddToIndex(PresetsUIItem& row);
    bool RemoveFromIndex(PresetsUIItem& row);  // false: it was not there
    // The user's group that takes new rows: the target, the one around it, or the topmost.
    PresetRow GetValidUserFolderFormTarget(PresetRow target) const;
    PresetRow GetSelectedUserFolderForInsert() const;
    std::vector<Guid> GetSelectedPresetIDsFolderResolved(bool includeSystemFolders) const;
    void DoSelectItemOnly(PresetRow row, bool sort);
    void DoSelectItems(PresetRows const& rows);  // these alone, and their groups open so that the user sees them
    void DoSortTree();
    void DoScrollToItem(PresetRow row);
    void DoExpandToItem(PresetRow row, bool scroll);
    void DoExpandCollapseAll(bool open);
    void ShowCompleteTree();
    void ResearchCompleteTree();

    // ---- PresetManagerRows.cpp: rows moved, taken out and put back. `rows` and `parents` belong together.

    void DoMovePresetsUIItems(PresetRows const& rows, PresetRows const& parents);
    // The rows that had to stay, because their files could not be deleted.
    PresetRows DoRemovePresetsUIItems(PresetRows const& rows, bool storeForUndo);
    // The user removes this preset just now, and was told that its outputs get another one.
    bool IsRemovedWithItsOutputs(Guid const& preset) const;
    // False: a file could not be written, and all of the rows are out of the tree as before.
    bool DoRestorePresetsUIItems(PresetRows const& rows, bool restoreFromUndo);

    // ---- PresetManagerAliases.cpp

    PresetRows DoCreateAlias(PresetRows const& rows, PresetRow folder);
    PresetRow GetOriginItemForAlias(PresetRow alias) const;
    // With those of the presets in the groups: an alias does not outlive its preset.
    void DoExtendPresetsUIItemListWithReferencingAliases(PresetRows& rows) const;
    void DoUpdateAliasFromOriginPresetsUIItem(PresetRow origin, EncoderHost::ProxyPreset const& formerPreset);

    // ---- PresetManagerNewPreset.cpp, PresetManagerCreate.cpp

    struct NewPreset {
        UTF16String name;
        PresetRow folder;  // null: the preset's own
        char const* deedKey = nullptr;
        bool openSettings = false;  // cancelling them takes the new preset back
    };
    // Gives the preset a file and a row. `errorKey` is a text to show, or null.
    Result DoNewUserPresetForPresetRef(EncoderHost::IPresetRef preset, NewPreset const& wanted, char const*& errorKey,
                                       PresetRow& row);
    // Of a file that is not there yet, in the folder of the user's presets.
    static UTF16String CreateFreeUserPresetFilePath(UTF16String const& name);
    // A preset that is in this file under this name: with what the file's name has behind it, such as a number.
    static UTF16String GetNameInFile(UTF16String const& name, File const& file);
    // A copy of the source, or else of the selected preset, or else of the one that was used last. Null: it could not
    // be made, and the user knows.
    PresetRow DoCreateNewPreset(PresetRow source, PresetRow folder, bool openSettings, bool nameAsCopy, bool ingest);
    void DoCreateNewPreset(PresetRows const& sources, PresetRow folder);
    // With an empty name it is a "New Group".
    PresetRow DoCreateGroupFolder(PresetRow parent, bool startRename, UTF16String const& name);
    UTF16String GetNextFreeNewFolderName(UTF16String const& name);
    PresetRows DoCreateDuplicate(PresetRows const& rows);

    // ---- PresetManagerImport.cpp, PresetManagerExport.cpp

    // A copy of the file becomes a preset of the user. False: it is none, and he knows.
    bool DoImportPreset(UTF16String const& path);
    // Of a single row the path is the file, else the folder.
    Result DoExportPreset(PresetRows const& rows, UTF16String const& path);
    PresetRows GetSelectedPresetsFolderResolved(bool includeSystemFolders) const;

private:
    // ---- PresetManagerTreeFile.cpp
    void SetupTreeStructure();
    void FindOtherFolder();
    void TakeAlong(Dir const& formerPresets, File const& formerTree);
    void FindFilesOfRows();

    // ---- PresetManagerPopulation.cpp
    PresetRow FindFolderFor(EncoderHost::ProxyPreset const& preset, bool isSystem, PresetRow wanted);

    // ---- PresetManagerFolders.cpp
    void InitializeLocalizedSystemFolderNames();
    void AddLocalizedSystemFolderName(char const* key);
    UTF16String GetFolderName(UTF16String const& englishName) const;  // its key, or the name itself
    PresetRow FindOrMakeFolder(PresetRow parent, UTF16String const& name, bool isSystem);

    // ---- PresetManagerCommands.cpp
    void SetupCommandHandlers();
    bool GetSameFolderStateOpened(bool collapse) const;
    PresetRow GetClickedOrSelectedPreset() const;
    PresetRow GetRowToRename(int id) const;
    bool OnCommandPresetCreatePreset(int);
    bool OnCommandPresetCreateIngestPreset(int);
    bool OnCommandPresetCreateGroup(int);
    bool OnCommandPresetCreateAlias(int);
    bool OnCommandPresetImport(int);
    bool OnCommandPresetExport(int);
    bool OnCommandPresetApply(int id);
    bool OnCommandPresetRename(int id);
    bool OnCommandPresetEditPreset(int);
    bool OnCommandPresetRevealFile(int);
    bool OnCommandPresetRevealAlias(int);
    bool OnCommandPresetExpandCollapse(int id);
    bool OnCommandEnabledPresetCreateAlias(EnablementParms& parms);
    bool OnCommandEnabledPresetExport(EnablementParms& parms);
    bool OnCommandEnabledPresetApply(EnablementParms& parms);
    bool OnCommandEnabledPresetRename(EnablementParms& parms);
    bool OnCommandEnabledPresetEditPreset(EnablementParms& parms);
    bool OnCommandEnabledPresetRevealFile(EnablementParms& parms);
    bool OnCommandEnabledPresetRevealAlias(EnablementParms& parms);
    bool OnCommandEnabledPresetExpandCollapse(EnablementParms& parms);

    PresetRow DuplicateIntern(PresetRow row, PresetRow folder);

    Ptr<ulk::undo::MultiUndoer> mUndoManager;
    PresetsUI* mPresetsUITree = nullptr;

    PresetRows mMainFolderList;  // the rows at the top
    PresetRow mUserPresetsFolder, mSystemPresetsFolder;
    PresetRow mOtherFolder;     // for presets of the system without a folder of their own
    PresetRows mFolderRowList;  // every group that was inserted, removed ones too
    std::unordered_set<PresetsUIItem*> mFoldersInTree;
    std::unordered_map<Guid, PresetsUIItem*> mRowsByID;
    std::map<UTF16String, char const*> mLocalizedSystemFolderNames;

    std::pair<UTF16String, UTF16String> mMovedPresets;  // from this folder to that one
    bool mBlockReplacePresetMessage = false;
    PresetRows const* mRowsInRemoval = nullptr;  // while the user's removal runs
    std::unique_ptr<PresetTreeFile> const mTreeFile;
    std::unique_ptr<PresetPopulation> const mPopulation;
};

}  // namespace RWT::Frontend
