#include <algorithm>
#include <cmath>

#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/Presets/PresetRow.h"
#include "frontend/src/Presets/PresetTree.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/toolkit/qelui/ui/Theme.h"

// The row on the screen.
namespace RWT::Frontend {
using namespace qelui::controls;

namespace {
constexpr char const* ZPresetsRow_AliasExtension = "$$$/RWT/Frontend/PresetsRow_AliasExtension= (Alias)";
constexpr float kMargin = 4;
constexpr float kIconLeft = 6, kIconSize = 16;
constexpr float kNameLeft = 5, kNameLeftBesideIcon = 25;
}  // namespace

void PresetsUIItem::CreateViews() {
    for (Ptr<UI_StaticText>& view : mTextViews) {
        view = new UI_StaticText;
        view->SetValue(mTexts[&view - mTextViews.data()]);
        view->SetTextTruncation(kCutEnd);
        view->UI_SetLayoutBinding(qelui::ui::kFollowBoth);
    }
    for (PresetColumn const column : {kPresetColumn_Name, kPresetColumn_Format}) {
        if (GetIsFolder()) mTextViews[column]->SetFontStyleName("Bold");
        if (GetIsAlias()) mTextViews[column]->SetFontStyleName("Italic");
    }
    mNameIcon = new UI_StaticImage;
    mNameIcon->SetImageSupplyFunction(qelui::ui::BindMessageFunction(&PresetsUIItem::OnIconImageSupply, this));
    mNameColView = new UI_SubView;
    mNameColView->UI_SetLayoutBinding(qelui::ui::kFollowBoth);
    mNameColView->ChildPushBack(mNameIcon);
    mNameColView->ChildPushBack(mTextViews[kPresetColumn_Name]);
    mNameColView->UI_InstallSizeChangedNotifyFunction([this] { PlaceName(); });
    DoSetToolTips();
}

void PresetsUIItem::InsertViews() {
    if (!mNameColView) CreateViews();
    if (GetIsOneColumnRow()) {
        if (Ptr<UI_SubView> const line = CalcAndSetOneColumnRowRect()) line->ChildPushBack(mNameColView);
    } else {
        unsigned const positions[] = {mPresetsUI->GetNameColIndex(), mPresetsUI->GetFormatColIndex(),
                                      mPresetsUI->GetSizeColIndex(), mPresetsUI->GetFPSColIndex(),
                                      mPresetsUI->GetRateColIndex(), mPresetsUI->GetCommentColIndex()};
        for (unsigned column = 0; column < kPresetColumnCount; ++column) {
            Ptr<UI_SubView> const cell = GetCellView(positions[column]);
            if (!cell) continue;
            Ptr<UI_Node> const view =
                column == kPresetColumn_Name ? Ptr<UI_Node>(mNameColView) : Ptr<UI_Node>(mTextViews[column]);
            RectF const area = cell->UI_GetLocalRectF();
            view->UI_SetLocalRectF({kMargin, 0, std::max(area.width - kMargin, 0.f), area.height});
            if (view->UI_GetParentNode() != cell.get()) cell->ChildPushBack(view);
        }
    }
    PlaceName();
}

void PresetsUIItem::RemoveViews() {
    if (GetIsOneColumnRow() && mNameColView) mNameColView->UI_RemoveFromParent();
}

void PresetsUIItem::PlaceName() {
    RectF const area = mNameColView->UI_GetLocalRectF();
    float const left = mNameIconName.empty() ? kNameLeft : kNameLeftBesideIcon;
    mNameIcon->UI_Show(!mNameIconName.empty());
    mNameIcon->UI_SetLocalRectF({kIconLeft, std::floor((area.height - kIconSize) / 2 + 0.5f), kIconSize, kIconSize});
    mTextViews[kPresetColumn_Name]->UI_SetLocalRectF({left, 0, std::max(area.width - left, 0.f), area.height});
}

// From the name's cell to the right edge of the row, whatever the order of the columns.
Ptr<UI_SubView> PresetsUIItem::CalcAndSetOneColumnRowRect() {
    Ptr<UI_SubView> const cell = GetIsOneColumnRow() ? GetCellView(mPresetsUI->GetNameColIndex()) : nullptr;
    if (!cell) return nullptr;
    auto* const line = static_cast<UI_SubView*>(cell->UI_GetParentNode());
    RectF const place = cell->UI_GetLocalRectF(true);
    float const width = line->UI_GetLocalRectF().width - place.x - 2 * kMargin;
    mNameColView->UI_SetLocalRectF({place.x, place.y, std::max(width, 0.f), place.height});
    return line;
}

// ---- the name is edited in its place

void PresetsUIItem::InsertInPlaceEditTextField(Ptr<UI_TextEdit> field) {
    if (!mNameColView) CreateViews();
    UI_StaticText& name = *mTextViews[kPresetColumn_Name];
    field->UI_SetLocalRectF(name.UI_GetLocalRectF(true));
    field->UI_SetLayoutBinding(qelui::ui::kFollowBoth);
    field->SetMargins(0, 1, 0, 0);
    field->SetValue(GetPresetName());
    name.UI_Show(false);
    mNameColView->ChildPushBack(field);
}

void PresetsUIItem::RemoveInPlaceEditTextField(Ptr<UI_TextEdit> field) {
    field->UI_RemoveFromParent();
    mTextViews[kPresetColumn_Name]->UI_Show();
}

bool PresetsUIItem::GetMouseClickInPresetName(PointF contentPoint) const {
    if (!mNameColView) return false;
    RectF const cell = GetCellRect(mPresetsUI->GetNameColIndex());
    RectF const name = mTextViews[kPresetColumn_Name]->UI_GetLocalRectF(true);
    float const x = contentPoint.x - cell.x - name.x, y = contentPoint.y - cell.y - name.y;
    return x >= 0 && x < name.width && y >= 0 && y < name.height;
}

// ---- a row whose name goes across all columns

void PresetsUIItem::DoUpdateOneColumnRow() {
    if (mNameColView) CalcAndSetOneColumnRowRect();
}

void PresetsUIItem::DoUpdateFillColor() {
    constexpr float kShadeAtTop = 0.78f, kShade = 0.92f;
    if (GetIsFolder()) {
        bool const isDark = !GetParentRow() && mPresetType != kPresetType_User;
        auto color = qelui::ui::GetColor(qelui::ui::kButtonColor);
        for (float* const part : {&color.r, &color.g, &color.b})
            *part = std::min(*part * (isDark ? kShadeAtTop : kShade), 1.f);
        SetBackgroundColor(color);
    }
    for (auto const& child : GetCompleteChildRowList()) static_cast<PresetsUIItem&>(*child).DoUpdateFillColor();
}

void PresetsUIItem::SetNameIcon(UTF8String const& imageName) {
    if (imageName == mNameIconName) return;
    mNameIconName = imageName;
    if (mNameColView) PlaceName();
}

void PresetsUIItem::OnIconImageSupply(UI_PictureSupplyMessage* message) {
    if (!mNameIconName.empty()) message->SetImage(UIUtils::GetThemeImageFromName(mNameIconName));
}

void PresetsUIItem::DoSetToolTips() {
    if (!mNameColView) return;
    mNameColView->UI_SetToolTip(mToolTipString);
    for (Ptr<UI_StaticText> const& view : mTextViews) view->UI_SetToolTip(mToolTipString);
}

UTF16String PresetsUIItem::GetAliasName() const {
    UTF16String const name = mProxyPreset.GetPresetName(true);
    return GetIsAlias() ? name + qelcore::ZString(ZPresetsRow_AliasExtension) : name;
}

// The name also heads the tool tip.
void PresetsUIItem::DoUpdateAliasName() {
    UTF16String const name = GetAliasName();
    if (std::size_t const end = mToolTipString.find(u'\n'); end != mToolTipString.npos) {
        mToolTipString.replace(0, end, name);
        DoSetToolTips();
    }
    SetText(kPresetColumn_Name, name);
}

UTF16String PresetsUIItem::GetTextStringOfColumn(unsigned position) const {
    unsigned const positions[] = {mPresetsUI->GetNameColIndex(), mPresetsUI->GetFormatColIndex(),
                                  mPresetsUI->GetSizeColIndex(), mPresetsUI->GetFPSColIndex(),
                                  mPresetsUI->GetRateColIndex(), mPresetsUI->GetCommentColIndex()};
    auto const found = std::ranges::find(positions, position);
    return found == std::end(positions) ? UTF16String() : mTexts[std::size_t(found - std::begin(positions))];
}

}  // namespace RWT::Frontend
