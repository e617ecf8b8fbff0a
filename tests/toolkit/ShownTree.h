/*
 * Gives tests a filled tree in a window of its own. The constructor adds 30 rows, named 0, 0a, 0b,
 * 1 and so on, opens the groups and shows the widget before it returns. Tests then reach rows by
 * their place among the opened ones and read the selection as names.
 */
#pragma once

#include <QApplication>
#include <QWidget>

#include "platform/toolkit/native/Native.h"
#include "tests/toolkit/TreeRows.h"

namespace treerows {

// A tree in a window: ten groups with two rows each, all open.
struct ShownTree {
    ShownTree() {
        for (int i = 0; i < 10; ++i) {
            std::string const name = std::to_string(i);
            Row const group = Add(*tree, name);
            Add(*tree, name + "a", group);
            Add(*tree, name + "b", group);
            group->Open();
        }
        tree->SetSupportMultipleSelections(true);
        for (unsigned id = 1; id <= 3; ++id) header->SetColumnName(id, u"Column");
        header->SetAllowColumnMovingByUser(true);
        widget->resize(400, 220);
        widget->show();
        widget->activateWindow();
        QApplication::processEvents();
    }
    Row operator[](unsigned opened) const { return tree->GetOpenedRow(opened); }
    std::string Selected() const { return Names(tree->GetSelectedRows()); }

    Ptr<UI_MultiColumnTree> tree = MakeTree();
    // This and the widget are made from the tree, so both must stay below it.
    Ptr<UI_MultiColumnTreeHeaderRow> header = new UI_MultiColumnTreeHeaderRow(*tree);
    QWidget* widget = qelui::native::GetWidget(*tree);
};

}  // namespace treerows
