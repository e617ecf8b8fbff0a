#include <algorithm>

#include "frontend/src/Core/Frontend.h"
#include "frontend/src/Presets/PresetManager.h"
#include "frontend/src/Presets/PresetTree.h"

// The search hides rows and opens the groups of those that it finds. It takes nothing out of the tree.
namespace RWT::Frontend {

void PresetsUI::DoLimitBySearchText(UTF16String const& text) {
    if (text.empty() && mSearchText.empty()) return;
    ScDeferLayoutForOpenAndCloseRow const change(*this);
    mSearchText = text;
    for (Row const& row : Rows(GetTopLevelRows())) {
        auto& item = static_cast<PresetsUIItem&>(*row);
        item.DoFilterTreeBySearchText(text);
        item.SetHidden(row != mUserPresetsFolder && !item.IsShownInSearch(text));
    }
    // Groups close again as they were before, but not over what was found and selected.
    auto* const manager = GetPresetsUIManager();
    if (!manager || !text.empty()) return;
    for (Row const& row : Rows(GetSelectedRows()))
        manager->DoExpandToItem(static_cast<PresetsUIItem*>(row.get()), true);
}

void PresetsUI::DoResetSearch() {
    DoLimitBySearchText({});
    ZKL::StationUtils::BroadcastMessage(GetFrontendMain()->GetStationID(), PresetsUIResetSearch{});
}

void PresetsUI::DoResearch() {
    UTF16String const text = mSearchText;
    DoLimitBySearchText({});
    DoLimitBySearchText(text);
}

bool PresetsUI::HasFoundNothing() const {
    if (mSearchText.empty()) return false;
    bool found = false;
    for (Row const& top : GetTopLevelRows())
        static_cast<PresetsUIItem&>(*top).ForEachRow([&](PresetsUIItem& row) {
            if (found || !row.GetParentRow() || row.IsHidden()) return;
            found = !row.GetIsFolder() || row.DoItemContainsSearchText(mSearchText);
        });
    return !found;
}

bool PresetsUIItem::DoItemContainsSearchText(UTF16String const& text) const {
    if (mSearchedText.empty())
        for (UTF16String const& column : mTexts) mSearchedText += qelcore::utility::LowerCase(column) + u'\n';
    return mSearchedText.find(text) != mSearchedText.npos;
}

// Groups of the user stay, so that he can put presets into them.
bool PresetsUIItem::IsShownInSearch(UTF16String const& text) const {
    if (text.empty() || DoItemContainsSearchText(text)) return true;
    if (!GetIsFolder()) return false;
    return (mPresetType == kPresetType_User && GetParentRow()) ||
           std::ranges::any_of(GetChildRows(), [](auto const& child) { return !child->IsHidden(); });
}

void PresetsUIItem::DoFilterTreeBySearchText(UTF16String const& text) {
    if (!GetIsFolder() || (text.empty() && mCurrentSearchText.empty())) return;
    // With one more letter nothing comes back that was hidden already.
    bool const narrows = !mCurrentSearchText.empty() && !text.empty() && text.starts_with(mCurrentSearchText);
    if (mCurrentSearchText.empty()) mOpenStateBeforeSearch = IsOpen();
    mCurrentSearchText = text;
    Close();  // rows out of sight are hidden and shown much faster
    for (auto const& child : GetChildRows()) {
        if (narrows && child->IsHidden()) continue;
        auto& item = static_cast<PresetsUIItem&>(*child);
        item.DoFilterTreeBySearchText(text);
        item.SetHidden(!item.IsShownInSearch(text));
    }
    if (!text.empty() || mOpenStateBeforeSearch) Open();
}

}  // namespace RWT::Frontend
