/*
 * Shows a project's bins and sequences as a tree and gives back the IDs of the selected sequences.
 * The dialog passes CreateCustomNode to its base, which makes the tree while the layout is built,
 * so the constructor can look the tree up by its ID and fill it from the project's root. Each row
 * holds its project item, and both the drawing and the reading of the selection go back to that
 * item.
 */
#include "frontend/src/Import/ChooseItemsFromProjectDialog.h"

#include "frontend/src/Core/Frontend.h"
#include "frontend/src/Core/UIUtils.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/toolkit/qelui/controls/Display.h"
#include "platform/toolkit/qelui/ui/Theme.h"

namespace RWT::Frontend {
using namespace qelui::controls;
using qelui::sketchling::SaveAndRestoreStateStack;
using qelui::sketchling::Sketchling;

namespace {
constexpr UTF16String::value_type const* kProjectItemMultiColumnTreeName = u"ProjectItemMultiColumnTree";
enum ItemKind { kItem_Clip = 1, kItem_Bin = 2 };

// The tree itself deals only in rows; this one adds the project item that the row stands for.
class ProjectItemRow : public UI_MultiColumnTreeRow {
public:
    explicit ProjectItemRow(Ref<BE::IProjectItem> rowItem) : item(rowItem) {}
    UTF16String GetAccessibleName() const override { return item->GetName(); }

    Ref<BE::IProjectItem> const item;
};

// The cast is unchecked. It holds because AddItemsInContainer puts no other type of row into the
// tree.
Ref<BE::IProjectItem> ItemOf(Row const& row) { return static_cast<ProjectItemRow const&>(*row).item; }
}  // namespace

bool UseDisabledText(Ref<BE::IProjectItem> item) {
    // The kind comes first, so a bin is not asked for a sequence. A clip must have one, as the
    // result is used unchecked; AddItemsInContainer drops clips without a sequence before it calls
    // this.
    return item->GetKind() == kItem_Clip && BE::ProjectItemUtils::GetSequence(item)->GetDuration() == kTime_Zero;
}

ProjectItemMultiColumnTree::ProjectItemMultiColumnTree(unsigned columns, float rowHeight)
    : UI_MultiColumnTree(columns, rowHeight) {
    SetSupportMultipleSelections(true);
    SetDrawCellOfRowCallback(
        [](Sketchling* context, Row const& row, unsigned, RectF cell) { DrawCellText(context, row, cell); });
}

Ptr<qelui::ui::UI_Node> ProjectItemMultiColumnTree::CreateCustomNode(UTF16String const& kind) {
    constexpr float kRowHeight = 20;
    return kind == kProjectItemMultiColumnTreeName ? new ProjectItemMultiColumnTree(1, kRowHeight) : nullptr;
}

void ProjectItemMultiColumnTree::Initialize(Ref<BE::IProject> project) {
    AddItemsInContainer(project->GetRootItem(), nullptr);
}

// Calls itself for each bin, with the bin's row as the parent. For a root with bin A, which holds
// S1, followed by S2, the rows are made in the order A, S1 below A, S2. A bin without sequences
// still gets its row.
void ProjectItemMultiColumnTree::AddItemsInContainer(Ref<BE::IProjectItemContainer> container, Row parent) {
    for (Ref<BE::IProjectItem> const& item : container->GetItems()) {
        bool const isBin = item->GetKind() == kItem_Bin;
        // Clips that are no sequence get no row.
        if (!isBin && !BE::ProjectItemUtils::GetSequence(item)) continue;
        Row const row = new ProjectItemRow(item);
        row->SetSelectable(!isBin && !UseDisabledText(item));
        // A null parent means the top level. There the row goes behind the last one, and the count
        // is checked because back() needs at least one row.
        if (parent)
            parent->AppendChildRow(row);
        else
            InsertRow(row, nullptr, CountRows(false) > 0 ? GetTopLevelRows().back() : nullptr);
        if (isBin) AddItemsInContainer(item.Query<BE::IProjectItemContainer>(), row);
    }
}

// The one column is as wide as the tree, whatever the user makes of the dialog.
void ProjectItemMultiColumnTree::LayoutRows() {
    UI_MultiColumnTree::LayoutRows();
    // Read after the base has laid out the rows. A width that already fits is not set again.
    if (float const width = GetRowsArea().width; GetColumnWidth(0) != width) SetColumnWidth(0, width);
}

void ProjectItemMultiColumnTree::DrawCellText(Sketchling* context, Row const& row, RectF cell) {
    constexpr float kAroundText = 6, kBelowText = 4;
    Ref<BE::IProjectItem> const item = ItemOf(row);
    auto* const surface = context->GetSurface();
    // Takes the clipping back on return, so that it does not reach what is drawn next.
    SaveAndRestoreStateStack const state(surface);
    surface->ClipRect(cell);
    float left = cell.x;
    auto const image = UIUtils::GetThemeImageFromName(item->GetKind() == kItem_Bin ? "Folder_Sm" : "Sequence_Sm");
    if (image) {
        // Centred in the height: a picture 16 high in a row of 20 starts 2 below the top.
        surface->DrawImage(image.get(), {cell.x, cell.y + (cell.height - image->GetSize().height) / 2}, 1);
        left += image->GetSize().width;
    }
    auto* const supplier = context->GetSupplier();
    auto const colour = UseDisabledText(item) ? qelui::ui::kDisabledTextColor : qelui::ui::kTextColor;
    auto const brush = supplier->MakeBrush(qelui::ui::GetColor(colour));
    auto const font = supplier->MakeFont(qelui::ui::GetFontName(0), qelui::ui::GetFontSize(0));
    // The text keeps 6 free on both sides. In a cell from 0 to 200 with a picture 16 wide, it
    // starts at 22 and may be 172 wide, which ends it at 194.
    surface->DrawText(item->GetName(), brush.get(), font.get(),
                      PointF{left + kAroundText, cell.y + cell.height - kBelowText},
                      cell.x + cell.width - left - 2 * kAroundText);
}

std::list<Guid> ProjectItemMultiColumnTree::GetSelectedSequenceIDs() const {
    std::list<Guid> ids;
    for (Row const& row : GetSelectedRowsSortByRowIndex())
        if (BE::ISequenceRef const sequence = BE::ProjectItemUtils::GetSequence(ItemOf(row)))
            ids.push_back(sequence->GetID());
    return ids;
}

ChooseItemsFromProjectDialog::ChooseItemsFromProjectDialog(qelui::ui::UI_Node* owner, Ref<BE::IProject> project)
    : UI_ArchivedDialog(GetFrontendResMgr(), "ChooseItemsFromProjectDialog",
                        qelcore::ZString("$$$/RWT/ChooseItemsFromProjectDialogTitle=Choose Items"), owner,
                        ProjectItemMultiColumnTree::CreateCustomNode),
      mTree(GetTypedControlForID<ProjectItemMultiColumnTree>("ChooseItemsTree")) {
    constexpr float kLeastWidth = 369, kLeastHeight = 443;
    auto* const label = GetTypedControlForID<UI_StaticText>("Label");
    label->SetTextTruncation(kCutMiddle);
    label->SetValue(qelcore::ZString("$$$/RWT/ChooseItemsFromProjectDialogLabel=Choose the sequences of @0 to add:",
                                     {File(project->GetFilePath()).Name()}));
    SetCancelButton(GetTypedControlForID<UI_TextButton>("CancelButton"));
    auto* const import = GetTypedControlForID<UI_TextButton>("ImportButton");
    SetOkButton(import);
    import->UI_SetDisabled(true);
    // Set before the tree is filled. The button starts disabled, and is disabled again whenever
    // the selection becomes empty.
    mTree->SetRowsSelectionChangedCallback(
        [import](qelui::controls::Rows const& selected) { import->UI_SetDisabled(selected.empty()); });
    mTree->Initialize(project);
    SetMinimumSize(kLeastWidth, kLeastHeight);
}

}  // namespace RWT::Frontend
