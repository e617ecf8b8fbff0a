/*
 * Keeps a row of the preset browser as data (proxy preset, kind, column texts) and does the tree
 * walks and moves around it. Once a row is built, its texts change through SetText, which keeps
 * the search text and the controls in step, and a changed preset goes through SetProxyPreset,
 * which keeps the manager's index in step. Lookups collect rows with ForEachRow and leave the tree
 * as it is. Rows enter a group through DoAddAsChild, which applies the current search; with undo,
 * presets become text before their row leaves and files again before it returns.
 */
#include "frontend/src/Presets/PresetRow.h"

#include <algorithm>

#include "frontend/src/Core/Frontend.h"
#include "frontend/src/Presets/PresetManager.h"
#include "frontend/src/Presets/PresetTree.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/foundation/AppUtils.h"
#include "platform/encoding/foundation/Preferences.h"

namespace RWT::Frontend {
using EncoderHost::ProxyPreset;
using qelcore::ZString;

namespace {
constexpr char const* kIcon_SKPreset = "SkyloomOne_Md";
constexpr char16_t kPresetsUIItemPathSeparator = u'\t';

constexpr char const* ZPresetsRow_TypeAlias = "$$$/RWT/Frontend/PresetsRow_TypeAlias=Alias ";
// By RWT::PresetType.
constexpr char const* kPresetTypeTexts[] = {
    "$$$/RWT/Frontend/PresetsRow_TypeSystem=System Preset ", "$$$/RWT/Frontend/PresetsRow_TypeUser=User Preset ",
    "$$$/RWT/Frontend/PresetsRow_TypeCustom=Custom Preset ", "$$$/RWT/Frontend/PresetsRow_TypeNone=Unknown Type "};

// Only a file directly in the user's preset folder counts, not one in a folder below it. Without a
// current user the disk is not touched.
bool IsPresetOfCloudUser(ProxyPreset const& preset) {
    if (foundation::CPreferences::GetCurrentUser().empty()) return false;
    File const file(preset.GetPresetFilePath());
    return file.Exists() && file.Parent() == foundation::AppUtils::GetUserPresetDir();
}
}  // namespace

// A group fills its name column alone. Other rows start with "-" everywhere except in name and
// format, until their info arrives.
PresetsUIItem::PresetsUIItem(PresetsUI* tree, ProxyPreset const& preset, UTF16String const& text, bool isSystem,
                             PresetsUIItemType type)
    : mProxyPreset(preset),
      mPresetsUI(tree),
      mPresetType(isSystem ? kPresetType_System : kPresetType_User),
      mItemType(type) {
    if (GetIsFolder()) {
        SetFolderName(text);
        SetCanHaveChildren(true);
    } else {
        mTexts.fill(kUnknownValueString);
        mTexts[kPresetColumn_Name] = GetAliasName();
        mTexts[kPresetColumn_Format] = text;
    }
    DoUpdateFillColor();
    if (mPresetType == kPresetType_User && IsPresetOfCloudUser(mProxyPreset)) SetNameIcon(kIcon_SKPreset);
}

PresetsUIItem::~PresetsUIItem() = default;

void PresetsUIItem::SetFolderName(UTF16String const& name) {
    // Shorter names are shown as typed, even if they look like a key: "$$$" has 3 characters and
    // stays "$$$".
    constexpr std::size_t kShortestKey = 5;
    mFolderZName = name;
    SetText(kPresetColumn_Name, name.size() >= kShortestKey && IsZString(name) ? ZString(name) : name);
}

void PresetsUIItem::SetText(PresetColumn column, UTF16String const& text) {
    mTexts[column] = text;
    // Built from all columns, so it is outdated now; empty makes the next search build it again.
    mSearchedText.clear();
    if (mTextViews[column]) mTextViews[column]->SetValue(text);
}

void PresetsUIItem::SetPresetsUITree(PresetsUI* tree) {
    ForEachRow([tree](PresetsUIItem& row) { row.mPresetsUI = tree; });
}

// ---- what it is

// Its name goes across all columns.
bool PresetsUIItem::GetIsOneColumnRow() const {
    return GetIsFolder() && (mPresetType == kPresetType_System || GetIsAlias());
}

UTF16String PresetsUIItem::GetStringForPresetType(RWT::PresetType type) const {
    if (GetIsFolder()) return {};
    // The table is indexed by the type's number, so a new type needs its text at the same place.
    // Anything above kPresetType_None is read as that, which keeps the index inside.
    UTF16String const text = ZString(kPresetTypeTexts[std::min<unsigned>(type, kPresetType_None)]);
    return GetIsAlias() ? ZString(ZPresetsRow_TypeAlias) + u"(" + text + u")" : text;
}

// As its file is now. What was in it last is still here when somebody has deleted the file.
EncoderHost::IPresetRef PresetsUIItem::GetPreset() {
    if (auto const present = mProxyPreset.GetPreset()) mPreset = present;
    return mPreset;
}

// The manager finds rows by their presets.
void PresetsUIItem::SetProxyPreset(ProxyPreset const& preset) {
    auto* const manager = GetPresetsUIManager();
    // The row must leave the index while it still has the old preset, and come back with the new
    // one. A row that was not listed stays unlisted.
    bool const isListed = manager && manager->RemoveFromIndex(*this);
    mProxyPreset = preset;
    if (isListed) manager->AddToIndex(*this);
}

void PresetsUIItem::ChangeProxyFilePath(UTF16String const& path) {
    SetProxyPreset(mProxyPreset.WithFilePath(path));
    if (mPresetType == kPresetType_User && IsPresetOfCloudUser(mProxyPreset)) SetNameIcon(kIcon_SKPreset);
}

// ---- above and below it

PresetRow PresetsUIItem::GetPresetsUIItemParentRow() const {
    // Null for a topmost row, also when what holds it is not a preset row.
    return dynamic_cast<PresetsUIItem*>(GetParentRow().get());
}

bool PresetsUIItem::IsInItsParent() const {
    auto const parent = GetParentRow();
    // DoRemoveChildByPresetsMgr sets the parent again after removal, so having a parent proves
    // nothing; only the parent's own list tells.
    return parent && std::ranges::any_of(parent->GetChildRows(), [this](auto const& row) { return row.get() == this; });
}

void PresetsUIItem::ForEachRow(std::function<void(PresetsUIItem&)> const& visit) {
    visit(*this);
    // This runs over the row's own list, so a visit must not add or remove rows beside the one it
    // gets. Collect them and change the tree afterwards.
    for (auto const& child : GetCompleteChildRowList()) static_cast<PresetsUIItem&>(*child).ForEachRow(visit);
}

PresetRow PresetsUIItem::GetItemForPresetProxy(ProxyPreset const& preset) {
    UTF16String const file = preset.GetPresetFilePath();
    PresetRow byID, byFile;
    ForEachRow([&](PresetsUIItem& row) {
        // Leaves this row only; the walk goes on to the end.
        if (row.mItemType != kItem_Preset) return;
        if (!byID && row.mProxyPreset.GetUniqueID() == preset.GetUniqueID()) byID = &row;
        // Without the test for an empty path, presets that have no file would all match each
        // other.
        if (!byFile && !file.empty() && row.mProxyPreset.GetPresetFilePath() == file) byFile = &row;
    });
    // The id wins even if the file matched earlier in the walk, since a file can hold another
    // preset by now.
    return byID ? byID : byFile;
}

void PresetsUIItem::GetAliasItemListForPresetProxy(PresetRows& aliases, ProxyPreset const& preset) {
    ForEachRow([&](PresetsUIItem& row) {
        if (row.GetIsAlias() && row.mProxyPreset.GetUniqueID() == preset.GetUniqueID()) aliases.push_back(&row);
    });
}

void PresetsUIItem::DoCheckForDeletedPresetFile(PresetRows& rows, std::unordered_set<UTF16String> const& deletedFiles) {
    ForEachRow([&](PresetsUIItem& row) {
        // The kind of row is not asked, so aliases are found along with their presets.
        if (deletedFiles.contains(row.mProxyPreset.GetPresetFilePath())) rows.push_back(&row);
    });
}

bool PresetsUIItem::ResolvesFolder(bool includeSystemFolders) const {
    // Without system folders a folder alias stays closed too, even one of the user.
    return includeSystemFolders || (mItemType == kItem_Group && mPresetType != kPresetType_System);
}

void PresetsUIItem::DoAddPresetAndResolveFolders(PresetRows& rows, bool includeSystemFolders) {
    // The row that was asked for counts even when hidden; hiding matters only for children. A
    // group showing A and B while a search hides C gives A and B.
    if (!GetIsFolder()) return rows.push_back(this);
    if (!ResolvesFolder(includeSystemFolders)) return;
    for (auto const& child : GetChildRows())
        if (!child->IsHidden())
            static_cast<PresetsUIItem&>(*child).DoAddPresetAndResolveFolders(rows, includeSystemFolders);
}

void PresetsUIItem::DoAddPresetGUID(std::vector<Guid>& ids, bool includeSystemFolders) {
    PresetRows rows;
    DoAddPresetAndResolveFolders(rows, includeSystemFolders);
    // GetPreset falls back on what was last read, so this throws only for a preset that was never
    // readable. Ids added before that stay in the list.
    for (PresetRow const& row : rows) ids.push_back(row->GetPreset()->GetUniqueID());
}

// ---- where presets come from that belong into a group

bool PresetsUIItem::GetDoesPresetMatchFolderAttributes(ProxyPreset const& preset) const {
    UTF16String const path = preset.GetFolderDisplayPath();
    // An empty path fits no group; otherwise presets without one would fall into groups without
    // one.
    return GetIsFolder() && !path.empty() && path == mProxyPreset.GetFolderDisplayPath();
}

void PresetsUIItem::GenerateFolderDisplayPath() {
    if (mItemType != kItem_Group) return;
    // Set directly, past the manager's index. The name goes in as it was given, a key rather than
    // its translation, and the parent has its path before its children get theirs.
    mProxyPreset = ProxyPreset(PresetsUIManager::GenerateSystemFolderDisplayPath(
        GetPresetsUIItemParentRow(), mFolderZName.empty() ? GetPresetName() : mFolderZName,
        mPresetType == kPresetType_System));
    for (auto const& child : GetCompleteChildRowList()) static_cast<PresetsUIItem&>(*child).GenerateFolderDisplayPath();
}

UTF16String PresetsUIItem::GetItemUniqueIdentifier() const {
    // A user's group "Web" gives "Web#FN#" and its id, an alias of a preset "Web" gives "Web#PA#"
    // and the id.
    return GetPresetName() + u"#" + (GetIsFolder() ? u"F" : u"P") + (GetIsAlias() ? u"A" : u"N") + u"#" +
           mProxyPreset.GetUniqueID().AsString();
}

UTF16String PresetsUIItem::GetItemUniqueIdentifierPath() const {
    // A removed row still names its parent, so its path stays the same until it is put back.
    PresetRow const parent = GetPresetsUIItemParentRow();
    return parent ? parent->GetItemUniqueIdentifierPath() + kPresetsUIItemPathSeparator + GetItemUniqueIdentifier()
                  : GetItemUniqueIdentifier();
}

// ---- rows that come and go

int PresetsUIItem::DoAddAsChild(PresetRow child) {
    child->DoFilterTreeBySearchText(mCurrentSearchText);
    // Without a tree there is no sort order, and the last child marks the place.
    int const place = InsertChildRow(
        child, mPresetsUI ? mPresetsUI->FindPlaceInOrder(*this, child) : GetChildRow(CountChildRows() - 1));
    // Only now it has a parent, by which a group of the user is known.
    child->SetHidden(!child->IsShownInSearch(mCurrentSearchText));
    // The search has found something here at last.
    if (place >= 0 && !child->IsHidden())
        for (PresetRow group = this; group; group = group->GetPresetsUIItemParentRow()) group->SetHidden(false);
    return place;
}

bool PresetsUIItem::DoRemoveChildByPresetsMgr(PresetRow child, bool storeForUndo) {
    // Storing deletes files, and may fail halfway through a group; what was already stored is then
    // written back, and the row stays.
    if (storeForUndo && !child->StorePresetSerialized(true)) {
        child->RestorePresetSerialized(true);
        return false;
    }
    if (!RemoveChildRow(child)) return false;
    child->SetParentRow(this);
    return true;
}

bool PresetsUIItem::DoRestoreChildByPresetsMgr(PresetRow child, bool restoreFromUndo) {
    // The reverse: files come first, and after a failure they become text again while the row
    // stays out. The row returns to its place in the sort order, not to its former number.
    if (restoreFromUndo && !child->RestorePresetSerialized(true)) {
        child->StorePresetSerialized(true);
        return false;
    }
    return DoAddAsChild(child) >= 0;
}

// ---- texts

bool IsZString(UTF16String const& text) { return text.starts_with(u"$$$") || text.starts_with(u"($$$"); }

UTF8String HelperOSTypeToStr(unsigned code) {
    UTF8String text;
    // 0x48323634 gives "H264"; 0x41420043 gives "AB", as the zero byte ends the loop before 0x43.
    for (int shift = 24; shift >= 0 && (code >> shift & 0xFF) != 0; shift -= 8) text += char(code >> shift & 0xFF);
    return text;
}

}  // namespace RWT::Frontend
