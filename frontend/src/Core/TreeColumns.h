#pragma once

#include <span>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/toolkit/qelui/controls/MultiColumnTree.h"

namespace RWT::Frontend {

// Of the rows in queue, watch folders and preset browser.
inline constexpr float kTreeRowHeight = 21;

// One column of a tree, and the keys under which its width and its place are saved.
struct TreeColumn {
    char const* title;
    float minimumWidth;
    float width;
    char const* widthKey;
    char const* placeKey;
    char const* text = nullptr;  // one that should be seen whole
};

// The columns of a tree with their header, as wide and in the order as the user wants them. A column is known by its
// number in the table; the table also says how they stand at first. Rows take clicks in their whole width, also beside
// the columns.
class TreeColumns {
public:
    // The lists of a saved panel state that hold widths and places.
    struct Lists {
        char const* widths;
        char const* places;
    };
    TreeColumns(qelui::controls::UI_MultiColumnTree& tree, std::span<TreeColumn const> table, Lists lists);

    // Where the column stands now.
    unsigned GetIndex(unsigned column) const { return mHeader->GetIndexOfColumn(mIDs[column]); }
    // 0 when there is no such column.
    unsigned GetID(unsigned column) const { return column < mIDs.size() ? mIDs[column] : 0; }
    qelui::controls::UI_MultiColumnTreeHeaderRow& GetHeader() const { return *mHeader; }

    // Shares out the room among the columns, none of them below its minimum: in a large window long paths are readable,
    // in a small one all columns are in sight. A column's text comes first. Widths of the user stay.
    void Fit();

    void Save(PropList& state) const;
    // What the state does not say, or not soundly, is as at first.
    void Load(PropList const& state);

private:
    std::vector<unsigned> ReadPlaces(PropList const* places) const;
    void SetUp(PropList const* places, PropList const* widths);
    bool HasUsersWidths() const;

    qelui::controls::UI_MultiColumnTree& mTree;
    std::span<TreeColumn const> mTable;
    Lists mLists;
    Ptr<qelui::controls::UI_MultiColumnTreeHeaderRow> mHeader;
    std::vector<unsigned> mIDs;
    // What each column's text needs. The rows are laid out far too often to measure it each time.
    std::vector<float> mTextWidths;
    // Without the user's hand. Any other width is his.
    std::vector<float> mOwnWidths;
};

}  // namespace RWT::Frontend
