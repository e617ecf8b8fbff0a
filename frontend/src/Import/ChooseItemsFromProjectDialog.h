#pragma once

#include <list>

#include "platform/core/ShortNames.h"
#include "platform/media/BE/Project.h"
#include "platform/toolkit/qelui/controls/MultiColumnTree.h"
#include "platform/toolkit/qelui/ui/Dialog.h"

namespace RWT::Frontend {

// Whether the item is a sequence in which nothing is: it can be seen, but not chosen.
bool UseDisabledText(Ref<BE::IProjectItem> item);

// The bins and sequences of a project, in its own order.
class ProjectItemMultiColumnTree : public qelui::controls::UI_MultiColumnTree {
public:
    ProjectItemMultiColumnTree(unsigned columns, float rowHeight);
    // For layouts: empty for all other kinds.
    static Ptr<qelui::ui::UI_Node> CreateCustomNode(UTF16String const& kind);

    void Initialize(Ref<BE::IProject> project);
    // In the order of the rows.
    std::list<Guid> GetSelectedSequenceIDs() const;

    void LayoutRows() override;

private:
    void AddItemsInContainer(Ref<BE::IProjectItemContainer> container, qelui::controls::Row parent);
    static void DrawCellText(qelui::sketchling::Sketchling* context, qelui::controls::Row const& row, RectF cell);
};

// Asks which sequences of a project are wanted. Run it: 1 means that the user has chosen.
class ChooseItemsFromProjectDialog : public qelui::ui::UI_ArchivedDialog {
public:
    ChooseItemsFromProjectDialog(qelui::ui::UI_Node* owner, Ref<BE::IProject> project);
    std::list<Guid> GetChosenSequenceIDs() const { return mTree->GetSelectedSequenceIDs(); }

private:
    ProjectItemMultiColumnTree* const mTree;
};

}  // namespace RWT::Frontend
