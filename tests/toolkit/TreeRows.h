/*
 * Builds small trees whose rows are known by a name, so that tests can state the order or the
 * selection of rows as one string.
 */
#pragma once

#include <string>

#include "platform/toolkit/qelui/controls/MultiColumnTree.h"

// Rows with names for the tests of the tree.
namespace treerows {

using namespace qelui::controls;

struct NamedRow : UI_MultiColumnTreeRow {
    explicit NamedRow(std::string n) : name(std::move(n)) {}
    UTF16String GetAccessibleName() const override { return qelcore::utility::UTF8to16(name); }
    std::string name;
};

inline Row MakeRow(std::string name) { return new NamedRow(std::move(name)); }
// The cast is unchecked: the row must be a NamedRow. No row gives a dash, held in a static so that
// the reference stays valid.
inline std::string const& NameOf(Row const& row) {
    static std::string const none = "-";
    return row ? static_cast<NamedRow&>(*row).name : none;
}

inline std::string Names(Rows const& rows) {
    std::string names;
    // A space follows each name, the last one too: two rows give "0a 0b ".
    for (Row const& row : rows) names += NameOf(row) + " ";
    return names;
}

inline Ptr<UI_MultiColumnTree> MakeTree() { return new UI_MultiColumnTree(3, 20); }

inline Row Add(UI_MultiColumnTree& tree, std::string name, Row parent = nullptr) {
    Rows const& siblings = parent ? parent->GetChildRows() : tree.GetTopLevelRows();
    Row const row = MakeRow(std::move(name));
    // Goes behind the last row of the same parent, so rows stand in the order of the calls.
    tree.InsertRow(row, parent, siblings.empty() ? nullptr : siblings.back());
    return row;
}

}  // namespace treerows
