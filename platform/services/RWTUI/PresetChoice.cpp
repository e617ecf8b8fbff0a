/*
 * Tells which list a preset belongs to, gives its shown name and matches popup rows with presets.
 * SetPreset stores the preset and takes the lists for its format, which outputs share through weak
 * pointers; FindPreset then sets the type and index that the other methods read. ReadListsAnew
 * needs that stored preset and repeats the search on fresh lists. FillPopup and GetPresetAt must
 * agree on the order of rows and dividers, so change them together.
 */
#include "platform/services/RWTUI/PresetChoice.h"

#include <algorithm>
#include <map>
#include <tuple>

#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/encoding/RWTBatch/Presets.h"

namespace RWT {
using EncoderHost::IPresetRef;
using EncoderHost::ProxyPreset;

namespace {
using ListsRef = std::shared_ptr<PresetChoice::Lists const>;

// The lists that some output shows. Reading them looks at every preset file.
std::weak_ptr<PresetChoice::Lists const>& KeptListsFor(IPresetRef const& preset) {
    // Holding weak pointers lets the lists go with the last output that uses them, so a later
    // SetPreset reads them again. The map itself is never destroyed.
    static auto& kept =
        *new std::map<std::tuple<bool, std::int32_t, std::int32_t>, std::weak_ptr<PresetChoice::Lists const>>;
    // All ingest presets share one entry, whatever their exporter ids; the flag keeps it apart
    // from a format with ids 0 and 0.
    if (preset->IsIngestPreset()) return kept[{true, 0, 0}];
    return kept[{false, preset->GetExporterClassID(), preset->GetExporterFileType()}];
}

ListsRef ReadListsFor(IPresetRef const& preset) {
    auto lists = std::make_shared<PresetChoice::Lists>();
    if (preset->IsIngestPreset()) {
        lists->user = RWTBatch::GetIngestProxyPresets();
    } else if (auto const format = EncoderHost::FindExporter(*preset)) {
        // When no exporter is found, both lists stay empty and the preset ends up as "Custom".
        lists->user = RWTBatch::GetUserProxyPresets(format, false);
        lists->system = RWTBatch::GetSystemProxyPresets(format);
    }
    return lists;
}

std::size_t Find(std::vector<ProxyPreset> const& presets, Guid const& id) {
    return std::size_t(std::ranges::find(presets, id, &ProxyPreset::GetUniqueID) - presets.begin());
}

UTF16String CustomName() { return qelcore::ZString("$$$/RWTSettingsUI/CustomPresetName=Custom"); }
}  // namespace

void PresetChoice::SetPreset(IPresetRef preset) {
    mPreset = preset;
    auto& kept = KeptListsFor(preset);
    mLists = kept.lock();
    // mLists is assigned first and owns the new lists; the weak pointer alone would expire at
    // once.
    if (!mLists) kept = mLists = ReadListsFor(preset);
    FindPreset();
}

bool PresetChoice::ReadListsAnew() {
    // The first output that hears of the change reads them for all.
    auto& kept = KeptListsFor(mPreset);
    ListsRef current = kept.lock();
    // Holding the same object as the map means that nobody has reread yet. If outputs A and B hold
    // L1 and A stores L2, B finds L2 here and takes it without reading.
    if (!current || current == mLists) kept = current = ReadListsFor(mPreset);
    mLists = current;
    PresetType const before = mType;
    FindPreset();
    return mType != kPresetType_Custom || before == kPresetType_Custom;
}

// System presets count first, as everywhere.
void PresetChoice::FindPreset() {
    Guid const id = mPreset->GetUniqueID();
    mType = kPresetType_System;
    mIndex = Find(mLists->system, id);
    if (mIndex < mLists->system.size()) return;
    mType = kPresetType_User;
    mIndex = Find(mLists->user, id);
    if (mIndex < mLists->user.size()) return;
    // mIndex now equals the size of the user list, so it must not be used as an index for this
    // type.
    mType = kPresetType_Custom;
}

UTF16String PresetChoice::GetName() const {
    switch (mType) {
        case kPresetType_System: return mLists->system[mIndex].GetPresetName(true);
        case kPresetType_User: return mLists->user[mIndex].GetPresetName(true);
        case kPresetType_Custom: return CustomName();
        case kPresetType_None: break;
    }
    return {};
}

void PresetChoice::FillPopup(qelui::controls::UI_Popup& popup) const {
    popup.DeleteAllItems();
    int selected = -1;
    auto const add = [&](std::vector<ProxyPreset> const& presets, PresetType type) {
        // This runs before the list's own rows go in, so the item count is the row of its first
        // preset. With three user presets and a divider, system index 1 gives 4 + 1 = 5.
        if (mType == type) selected = int(popup.GetItems().size() + mIndex);
        for (ProxyPreset const& preset : presets) popup.AddItem(preset.GetPresetName(true));
    };
    if (mType == kPresetType_Custom) {
        selected = 0;
        popup.AddItem(CustomName());
        popup.AddItem({});
    }
    add(mLists->user, kPresetType_User);
    if (!mLists->user.empty() && !mLists->system.empty()) popup.AddItem({});
    add(mLists->system, kPresetType_System);
    popup.SetValue(selected);
}

IPresetRef PresetChoice::GetPresetAt(int position) const {
    if (mType == kPresetType_Custom) {
        if (position == 0) return mPreset;
        // Skips the "Custom" row and its divider. The divider, row 1, becomes -1 and fails both
        // range checks below.
        position -= 2;
    }
    if (!mLists->user.empty()) {
        if (position >= 0 && position < int(mLists->user.size()))
            return mLists->user[std::size_t(position)].GetPreset();
        // The extra 1 is the divider: after three user presets, row 3 becomes -1 and row 4 becomes
        // system index 0.
        position -= int(mLists->user.size()) + 1;
    }
    bool const isSystem = position >= 0 && position < int(mLists->system.size());
    return isSystem ? mLists->system[std::size_t(position)].GetPreset() : IPresetRef();
}

}  // namespace RWT
