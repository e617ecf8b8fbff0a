/*
 * Sets up, fits, saves and restores the columns of a tree. mIDs, mTextWidths and mOwnWidths run
 * parallel to the table, by column number; SetUp ties each number to a header id, and from then on
 * the header is asked for the place. Fit writes each width it gives into mOwnWidths. A width in
 * the tree that differs from it counts as the user's, which stops Fit and decides what Save
 * writes.
 */
#include "frontend/src/Core/TreeColumns.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <numeric>
#include <utility>

#include "platform/core/qelcore/Localizer.h"
#include "platform/toolkit/qelui/controls/Display.h"

namespace RWT::Frontend {
using namespace qelui::controls;

// More than all screens of a desk together. What is wider was never set by hand, and could not be made narrower.
static constexpr float kWidest = 50'000;

// A throwaway label does the measuring. A column without text gives 0 and so takes nothing in the
// first round of Fit.
static float GetTextWidth(TreeColumn const& column) {
    if (!column.text) return 0;
    constexpr float kMargins = 8;
    Ptr<UI_StaticText> const view = new UI_StaticText;
    view->SetValue(qelcore::ZString(column.text));
    return view->GetTextWidth() + kMargins;
}

TreeColumns::TreeColumns(UI_MultiColumnTree& tree, std::span<TreeColumn const> table, Lists lists)
    : mTree(tree),
      mTable(table),
      mLists(lists),
      mHeader(new UI_MultiColumnTreeHeaderRow(tree)),
      mIDs(table.size()),
      mOwnWidths(table.size()) {
    // Appends, as this vector starts empty; the other two were sized beforehand because SetUp
    // writes to them by index.
    std::ranges::transform(table, std::back_inserter(mTextWidths), GetTextWidth);
    SetUp(nullptr, nullptr);
    mHeader->SetAllowColumnMovingByUser(true);
    // The header is one row high.
    tree.SetRowHeight(std::max(tree.GetRowHeight(), mHeader->GetDesiredHeight()));
    // Stretches the area from the left edge to the visible right edge, or to the cell's own if
    // that is farther. Subtracting the content's origin allows for scrolling: with rows 400 wide
    // and an origin at -50, the edge is at 450. The callback holds the tree and not this object.
    tree.SetConstrainHitDetectAreaOfCellCallback([&tree](Row, unsigned, RectF& area) {
        RectF const rows = tree.GetRowsArea();
        float const right = rows.x + rows.width - tree.ContentToTree({}).x;
        area = {0, area.y, std::max(area.x + area.width, right), area.height + 1};
    });
}

std::vector<unsigned> TreeColumns::ReadPlaces(PropList const* saved) const {
    std::vector<unsigned> first(mTable.size());
    std::iota(first.begin(), first.end(), 0);
    std::vector<unsigned> places = first;
    // A missing key leaves the column at its own number. If that clashes, the whole order falls
    // back: of three columns, 2,0,1 is kept, but 2,1,2 becomes 0,1,2. A negative place turns into
    // a huge number and fails likewise.
    for (std::size_t column = 0; saved && column < places.size(); ++column)
        if (int place = 0; saved->GetIntValue(mTable[column].placeKey, place)) places[column] = unsigned(place);
    // A damaged state would put two columns into one place.
    return std::is_permutation(places.begin(), places.end(), first.begin()) ? places : first;
}

// No column moves: each gets the id of the one that stands in its place.
void TreeColumns::SetUp(PropList const* savedPlaces, PropList const* savedWidths) {
    std::vector<unsigned> const places = ReadPlaces(savedPlaces);
    UI_MultiColumnTree::ScDeferLayoutForOpenAndCloseRow const oneLayout(mTree);
    for (std::size_t number = 0; number < mTable.size(); ++number) {
        TreeColumn const& column = mTable[number];
        unsigned const id = mIDs[number] = mHeader->GetColumnAt(places[number]);
        mHeader->SetColumnName(id, qelcore::ZString(column.title));
        mHeader->SetColumnAllowedMinimumWidth(id, column.minimumWidth);
        float width = 0;
        if (savedWidths) savedWidths->GetFloatValue(column.widthKey, width);
        // A missing width stays 0 and falls to the table's, as does NaN, which fails both
        // comparisons.
        mTree.SetColumnWidth(places[number], width > 0 && width < kWidest ? width : column.width);
        // The table's width is noted even when a saved one was set. That difference is what marks
        // the saved width as the user's.
        mOwnWidths[number] = column.width;
    }
}

bool TreeColumns::HasUsersWidths() const {
    for (unsigned number = 0; number < mTable.size(); ++number)
        if (mTree.GetColumnWidth(GetIndex(number)) != mOwnWidths[number]) return true;
    return false;
}

void TreeColumns::Fit() {
    float room = mTree.GetRowsArea().width;
    if (room <= 0 || HasUsersWidths()) return;
    std::vector<float> widths;
    // Everyone starts at the minimum; what remains is shared out in two rounds.
    for (TreeColumn const& column : mTable) room -= widths.emplace_back(column.minimumWidth);
    room = std::max(room, 0.f);
    // First round, in table order: a column gets what its text lacks, but at most half of what is
    // left. With 100 left and 80 lacking it gets 50.
    for (std::size_t number = 0; number < mTable.size(); ++number) {
        // In a small window the others need the room more.
        float const more = std::clamp(mTextWidths[number] - widths[number], 0.f, room / 2);
        widths[number] += more;
        room -= more;
    }
    auto const lacks = [&](std::size_t number) { return std::max(mTable[number].width - widths[number], 0.f); };
    float all = 0;
    for (std::size_t number = 0; number < mTable.size(); ++number) all += lacks(number);
    // Second round, in proportion to what is lacking to the table's width: 90 left, with 100 and
    // 200 lacking, gives 30 and 60. Rounding down keeps the sum within the room.
    for (unsigned number = 0; number < mTable.size(); ++number) {
        float const fitting = std::floor(widths[number] + room * lacks(number) / all);
        // The new width is noted before it is set, and the tree is touched only where it changed.
        if (std::exchange(mOwnWidths[number], fitting) != fitting) mTree.SetColumnWidth(GetIndex(number), fitting);
    }
}

void TreeColumns::Load(PropList const& state) {
    SetUp(state.FindSubList(mLists.places), state.FindSubList(mLists.widths));
}

void TreeColumns::Save(PropList& state) const {
    PropList& widths = *state.GetOrCreateSubList(mLists.widths);
    PropList& places = *state.GetOrCreateSubList(mLists.places);
    // Fitted widths are not saved; the table's go in their place, so that after loading Fit is
    // free to work again. One width changed by the user makes all of them his.
    bool const areUsers = HasUsersWidths();
    for (unsigned number = 0; number < mTable.size(); ++number) {
        unsigned const place = GetIndex(number);
        widths.SetFloatValue(mTable[number].widthKey, areUsers ? mTree.GetColumnWidth(place) : mTable[number].width);
        places.SetIntValue(mTable[number].placeKey, int(place));
    }
}

}  // namespace RWT::Frontend
