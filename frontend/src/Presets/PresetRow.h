#pragma once

#include <array>
#include <functional>
#include <unordered_set>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/core/qelcore/FileCare.h"
#include "platform/encoding/EncoderHost/Preset.h"
#include "platform/encoding/EncoderHost/ProxyPreset.h"
#include "platform/media/BE/Serialize.h"
#include "platform/services/RWTUI/SettingsDialog.h"
#include "platform/toolkit/ShortNames.h"
#include "platform/toolkit/qelui/controls/Display.h"
#include "platform/toolkit/qelui/controls/MultiColumnTreeRow.h"
#include "platform/toolkit/qelui/controls/TextEdit.h"

namespace RWT::Frontend {

class PresetsUI;
class PresetsUIItem;
using PresetRow = Ptr<PresetsUIItem>;
using PresetRows = std::vector<PresetRow>;

// The columns of the preset tree, whatever places the user gives them.
enum PresetColumn : unsigned {
    kPresetColumn_Name,
    kPresetColumn_Format,
    kPresetColumn_Size,
    kPresetColumn_FPS,
    kPresetColumn_Rate,
    kPresetColumn_Comment,
    kPresetColumnCount
};

// In a column of which the preset says nothing.
inline constexpr char16_t const* kUnknownValueString = u"-";

// What a row says about its preset besides the name.
struct PresetInfo {
    UTF16String format, size, fps, rate, comment;
    UTF16String toolTip;
    bool audioOnly = false;
    qelcore::filesupport::FileStamp file;  // as it was when all this was read
};
// Any thread; one encoder is made at a time. `name` heads the tool tip. False: the preset or its format is gone.
bool ReadPresetInfo(EncoderHost::ProxyPreset const& preset, UTF16String const& name, PresetInfo& info);

// A row of the preset browser: a preset, a group of the user's or of the system, or an alias, which stands for a preset
// that has its row elsewhere. Until it first comes on the screen a row is data alone, without any control.
class PresetsUIItem : public qelui::controls::UI_MultiColumnTreeRow {
public:
    // The tree file keeps these numbers. A folder alias comes only from there and counts as both.
    enum PresetsUIItemType : unsigned { kItem_Preset = 0, kItem_Group = 1, kItem_Alias = 2, kItem_FolderAlias = 3 };

    // `text` is the name of a group, which may be a "$$$/" key, and for others the format. Without a tree until the
    // panel is open.
    PresetsUIItem(PresetsUI* tree, EncoderHost::ProxyPreset const& preset, UTF16String const& text, bool isSystem,
                  PresetsUIItemType type);

    // ---- PresetRow.cpp: what it is, what is in it

    void SetPresetsUITree(PresetsUI* tree);  // for all rows below it too
    PresetsUIItemType GetItemType() const { return mItemType; }
    RWT::PresetType GetPresetType() const { return mPresetType; }
    bool GetIsFolder() const { return mItemType == kItem_Group || mItemType == kItem_FolderAlias; }
    bool GetIsAlias() const { return mItemType == kItem_Alias || mItemType == kItem_FolderAlias; }
    bool GetIsOneColumnRow() const;
    bool GetCanChangeName() const { return mPresetType != kPresetType_System && !GetIsAlias(); }
    bool GetCanChangeSettings() const { return !GetIsFolder() && !GetIsAlias(); }
    bool GetCanInsertPresetsUIItemIntoFolder(PresetsUIItem const&) const { return GetIsFolder(); }
    bool GetIsAudioOnly() const { return mIsAudioOnly; }
    bool IsPresetStored() const { return !mPresetStorage.empty(); }
    UTF16String const& GetText(PresetColumn column) const { return mTexts[column]; }
    UTF16String GetPresetName() const { return GetText(kPresetColumn_Name); }
    UTF16String GetAccessibleName() const override { return GetPresetName(); }
    UTF16String GetFormatName() const { return GetText(kPresetColumn_Format); }
    UTF16String GetSizeName() const { return GetText(kPresetColumn_Size); }
    UTF16String GetFPSName() const { return GetText(kPresetColumn_FPS); }
    UTF16String GetRateName() const { return GetText(kPresetColumn_Rate); }
    UTF16String GetCommentName() const { return GetText(kPresetColumn_Comment); }
    UTF16String GetToolTipString() const { return mToolTipString; }
    // "User Preset ", for an alias "Alias (User Preset )".
    UTF16String GetStringForPresetType(RWT::PresetType type) const;

    EncoderHost::ProxyPreset const& GetProxyPreset() const { return mProxyPreset; }
    // Empty when it could never be read.
    EncoderHost::IPresetRef GetPreset();
    void ChangeProxyFilePath(UTF16String const& path);

    PresetRow GetPresetsUIItemParentRow() const;
    bool IsInItsParent() const;  // a removed row names it too
    // Also those that a search hides.
    qelui::controls::Rows const& GetCompleteChildRowList() const { return GetChildRows(); }
    unsigned GetCompleteChildRowCount() const { return CountChildRows(); }
    // This row and all below it, each before those in it.
    void ForEachRow(std::function<void(PresetsUIItem&)> const& visit);
    // The row of that preset, here or below; else the one that knows its file. Null when there is none. Never an alias.
    PresetRow GetItemForPresetProxy(EncoderHost::ProxyPreset const& preset);
    // Appends.
    void GetAliasItemListForPresetProxy(PresetRows& aliases, EncoderHost::ProxyPreset const& preset);
    // The rows whose files are in the list; appends.
    void DoCheckForDeletedPresetFile(PresetRows& rows, std::unordered_set<UTF16String> const& deletedFiles);
    // The presets that the row stands for: those of a group are the ones it shows. Groups of the system count only when
    // asked for. Appends; throws NullInterfaceException when one is gone.
    void DoAddPresetGUID(std::vector<Guid>& ids, bool includeSystemFolders);
    void DoAddPresetAndResolveFolders(PresetRows& rows, bool includeSystemFolders);

    // Where presets come from that belong into this group.
    bool GetDoesPresetMatchFolderAttributes(EncoderHost::ProxyPreset const& preset) const;
    void GenerateFolderDisplayPath();  // for all groups below it too
    // Of these presets, and of all in these groups.
    static void StorePlacesInFiles(PresetRows const& rows);
    UTF16String GetItemUniqueIdentifier() const;
    UTF16String GetItemUniqueIdentifierPath() const;  // with a TAB between the rows, the topmost first

    // The place of the new row, in the order in which the tree is sorted; -1: not added.
    int DoAddAsChild(PresetRow child);
    // The row goes on naming its group, so that it can be put back.
    bool DoRemoveChildByPresetsMgr(PresetRow child, bool storeForUndo);
    bool DoRestoreChildByPresetsMgr(PresetRow child, bool restoreFromUndo);

    // ---- PresetRowViews.cpp

    void InsertViews();  // the row comes on the screen
    void RemoveViews();
    void DoUpdateOneColumnRow();  // the columns have changed
    void DoUpdateFillColor();     // for all rows below it too
    void SetNameIcon(UTF8String const& imageName);
    UTF8String GetNameIcon() const { return mNameIconName; }
    void DoSetToolTips();
    UTF16String GetAliasName() const;
    void DoUpdateAliasName();
    UTF16String GetTextStringOfColumn(unsigned position) const;
    void InsertInPlaceEditTextField(Ptr<qelui::controls::UI_TextEdit> field);
    void RemoveInPlaceEditTextField(Ptr<qelui::controls::UI_TextEdit> field);
    bool GetMouseClickInPresetName(PointF contentPoint) const;

    // ---- PresetRowInfo.cpp

    bool GetNeedsInfoUpdate() const;
    void DoUpdatePresetInfos();  // at once
    void SetPresetInfo(PresetInfo const& info);
    qelcore::filesupport::FileStamp const& GetFileStamp() const { return mFileStamp; }  // of that file
    // At the end of the program no row changes any more.
    static void StopUpdate();
    static void AllowUpdate();

    // ---- PresetTreeSearch.cpp. The text is in lower case.

    bool DoItemContainsSearchText(UTF16String const& text) const;
    // Also for the sake of what is in it.
    bool IsShownInSearch(UTF16String const& text) const;
    // Hides the rows below that do not fit; an empty text shows them all, and groups are open again as they were.
    void DoFilterTreeBySearchText(UTF16String const& text);

    // ---- PresetRowRecord.cpp: the row in the tree file, with all below it

    static constexpr unsigned kVersion = 4;
    static ImmutableString GetClassName();
    void SerializeOut(BE::DataWriter& writer) const;
    // Without the rows below. False: the record is damaged, and the row should be dropped.
    bool SerializeIn(unsigned version, BE::DataReader const& reader);
    void ReadOpenState(BE::DataReader const& reader);
    static BE::DataReader GetSubList(BE::DataReader const& reader);

    // ---- PresetRowChanges.cpp: the presets behind the rows

    // False: all is as it was. The preset keeps its id, whatever changes.
    bool DoChangePresetName(UTF16String const& name, bool renameStoredPreset);
    bool DoChangePresetSetting(EncoderHost::IPresetRef preset);
    // The preset has changed elsewhere.
    bool DoUpdateItemFromPreset(EncoderHost::IPresetRef preset);
    void TakePreset(EncoderHost::ProxyPreset const& preset, PresetInfo const& info);
    void DoUpdateAliasFromOrigin(PresetRow origin);
    bool DoDeleteUserPresetFromDisk();
    // A removed preset lives on as a text in its row, and its file is deleted. False: something could not be stored,
    // and its file is still there.
    bool StorePresetSerialized(bool recurse);
    // False: something could not be written, and its text is still here.
    bool RestorePresetSerialized(bool recurse);
    // True when the user accepted and his settings are kept. Those of the system can only be looked at.
    bool LaunchEncodeSettingsDlgHelper();

protected:
    ~PresetsUIItem() override;

private:
    void SetText(PresetColumn column, UTF16String const& text);
    void SetProxyPreset(EncoderHost::ProxyPreset const& preset);
    void SetFolderName(UTF16String const& name);
    bool IsUsersPreset() const;
    bool ReplacePreset(EncoderHost::IPresetRef preset);
    bool ResolvesFolder(bool includeSystemFolders) const;
    void CreateViews();
    void PlaceName();
    void OnIconImageSupply(qelui::controls::UI_PictureSupplyMessage* message);
    Ptr<UI_SubView> CalcAndSetOneColumnRowRect();

    EncoderHost::IPresetRef mPreset;
    EncoderHost::ProxyPreset mProxyPreset;  // of a group: its display path alone
    PresetsUI* mPresetsUI;
    RWT::PresetType mPresetType;
    PresetsUIItemType mItemType;
    bool mIsAudioOnly = false;
    bool mOpenStateBeforeSearch = true;
    std::array<UTF16String, kPresetColumnCount> mTexts;
    mutable UTF16String mSearchedText;  // all columns in lower case; made when a search comes
    UTF16String mCurrentSearchText;     // by which the rows below are filtered
    UTF16String mToolTipString;
    UTF16String mFolderZName;  // the name of a group as it was given, until the user gives it another one
    UTF16String mComment;      // as stored; may be a "$$$/" key
    qelcore::filesupport::FileStamp mFileStamp;
    UTF8String mNameIconName;  // empty: no icon
    UTF8String mPresetStorage;

    // Null until the row first comes on the screen.
    Ptr<UI_SubView> mNameColView;
    Ptr<qelui::controls::UI_StaticImage> mNameIcon;
    std::array<Ptr<qelui::controls::UI_StaticText>, kPresetColumnCount> mTextViews;
};

// All rows of the preset tree are of this kind.
inline PresetsUIItem& PresetItem(qelui::controls::Row const& row) { return static_cast<PresetsUIItem&>(*row); }
bool IsZString(UTF16String const& text);
// The code's four characters, the highest byte first; a zero ends them.
UTF8String HelperOSTypeToStr(unsigned code);

}  // namespace RWT::Frontend
