#include "frontend/src/Core/Frontend.h"
#include "frontend/src/Presets/PresetManager.h"
#include "frontend/src/Presets/PresetRow.h"
#include "platform/core/qelcore/Localizer.h"

// The row in the tree file.
namespace RWT::Frontend {
using EncoderHost::ProxyPreset;

namespace {
ImmutableString const kPresetsUIItemKey_Name{"Name"}, kPresetsUIItemKey_FormatName{"FormatName"},
    kPresetsUIItemKey_FSize{"FSize"}, kPresetsUIItemKey_FPS{"FPS"}, kPresetsUIItemKey_TRate{"TRate"},
    kPresetsUIItemKey_Comment{"Comment"}, kPresetsUIItemKey_PresetType{"PresetType"},
    kPresetsUIItemKey_ItemType{"ItemType"}, kPresetsUIItemKey_ToolTipSum{"ToolTipSum"},
    kPresetsUIItemKey_AudioOnly{"AudioOnly"}, kPresetsUIItemKey_FolderState{"FolderState"},
    kPresetsUIItemKey_FolderZName{"FolderZName"}, kPresetsUIItemKey_Icon{"Icon"}, kPresetsUIItemKey_SubList{"SubList"},
    kPresetsUIItemKey_FileSize{"FileSize"}, kPresetsUIItemKey_FileTime{"FileTime"};

// The comment is stored in another way.
struct StoredColumn {
    ImmutableString const& key;
    PresetColumn column;
};
StoredColumn const kStoredColumns[] = {{kPresetsUIItemKey_Name, kPresetColumn_Name},
                                       {kPresetsUIItemKey_FormatName, kPresetColumn_Format},
                                       {kPresetsUIItemKey_FSize, kPresetColumn_Size},
                                       {kPresetsUIItemKey_FPS, kPresetColumn_FPS},
                                       {kPresetsUIItemKey_TRate, kPresetColumn_Rate}};

bool StandsForNothing(ProxyPreset const& preset) {
    return preset.GetUniqueID() == Guid() && preset.GetPresetFilePath().empty();
}
}  // namespace

ImmutableString PresetsUIItem::GetClassName() {
    static ImmutableString const name{"PresetsUIItem"};
    return name;
}

void PresetsUIItem::SerializeOut(BE::DataWriter& writer) const {
    writer.SetVersion(kVersion);
    for (auto const& [key, column] : kStoredColumns) writer.WriteValue(key, GetText(column));
    writer.WriteValue(kPresetsUIItemKey_Comment, mComment.empty() ? GetText(kPresetColumn_Comment) : mComment);
    writer.WriteValue(kPresetsUIItemKey_PresetType, unsigned(mPresetType));
    writer.WriteValue(kPresetsUIItemKey_ItemType, unsigned(mItemType));
    writer.WriteValue(kPresetsUIItemKey_ToolTipSum, mToolTipString);
    if (mIsAudioOnly) writer.WriteValue(kPresetsUIItemKey_AudioOnly, true);
    if (GetIsFolder()) {
        writer.WriteValue(kPresetsUIItemKey_FolderState,
                          mCurrentSearchText.empty() ? IsOpen() : mOpenStateBeforeSearch);
        if (!mFolderZName.empty()) writer.WriteValue(kPresetsUIItemKey_FolderZName, mFolderZName);
    } else {
        BE::DataWriter preset = writer.OpenObject(ProxyPreset::GetClassName());
        mProxyPreset.SerializeOut(preset);
        writer.WriteValue(kPresetsUIItemKey_FileSize, mFileStamp.size);
        writer.WriteValue(kPresetsUIItemKey_FileTime, mFileStamp.time);
    }
    if (!mNameIconName.empty()) writer.WriteValue(kPresetsUIItemKey_Icon, mNameIconName);
    if (GetCompleteChildRowCount() == 0) return;
    BE::DataWriter list = writer.OpenObject(kPresetsUIItemKey_SubList);
    for (auto const& child : GetCompleteChildRowList()) {
        BE::DataWriter element = list.AppendElement(GetClassName());
        static_cast<PresetsUIItem&>(*child).SerializeOut(element);
    }
}

bool PresetsUIItem::SerializeIn(unsigned, BE::DataReader const& reader) {
    for (auto const& [key, column] : kStoredColumns) {
        UTF16String text;
        reader.ReadValue(key, text);
        SetText(column, text);
    }
    reader.ReadValue(kPresetsUIItemKey_Comment, mComment);
    SetText(kPresetColumn_Comment, IsZString(mComment) ? qelcore::ZString(mComment) : mComment);
    unsigned itemType = mItemType, presetType = mPresetType;
    reader.ReadValue(kPresetsUIItemKey_ItemType, itemType);
    reader.ReadValue(kPresetsUIItemKey_PresetType, presetType);
    reader.ReadValue(kPresetsUIItemKey_AudioOnly, mIsAudioOnly);
    mItemType = PresetsUIItemType(itemType);
    mPresetType = RWT::PresetType(std::min<unsigned>(presetType, kPresetType_None));
    // In another language it is made anew.
    if (!GetPresetsUIManager()->GetLanguageChanged()) reader.ReadValue(kPresetsUIItemKey_ToolTipSum, mToolTipString);
    UTF8String icon;
    reader.ReadValue(kPresetsUIItemKey_Icon, icon);
    SetNameIcon(icon);

    SetCanHaveChildren(GetIsFolder());
    if (!GetIsFolder()) {
        BE::DataReader preset = reader.OpenObject(ProxyPreset::GetClassName());
        mProxyPreset.SerializeIn(preset.GetVersion(), preset);
        reader.ReadValue(kPresetsUIItemKey_FileSize, mFileStamp.size);
        reader.ReadValue(kPresetsUIItemKey_FileTime, mFileStamp.time);
        if (mPresetType == kPresetType_System) SetText(kPresetColumn_Name, GetAliasName());
        return !StandsForNothing(mProxyPreset);
    }
    mProxyPreset = {};
    ReadOpenState(reader);
    if (UTF16String name; reader.ReadValue(kPresetsUIItemKey_FolderZName, name) && !name.empty()) SetFolderName(name);
    return true;
}

void PresetsUIItem::ReadOpenState(BE::DataReader const& reader) {
    bool open = IsOpen();
    reader.ReadValue(kPresetsUIItemKey_FolderState, open);
    open ? Open() : Close();
}

BE::DataReader PresetsUIItem::GetSubList(BE::DataReader const& reader) {
    return reader.OpenObject(kPresetsUIItemKey_SubList);
}

}  // namespace RWT::Frontend
