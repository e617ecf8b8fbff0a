#pragma once

#include "platform/core/ShortNames.h"
#include "platform/services/tethrixui/SharedMemoryPanes.h"
#include "platform/toolkit/qelui/dialogs/PagedDialog.h"

namespace RWT::Frontend {

// How much memory stays free for other programs. A second kind only shows the numbers.
class MemoryPreferencePage : public qelui::dialogs::UI_PageBase {
public:
    enum MemoryPaneType { kSharedMemoryPane = 0, kSharedMemoryDetailsPane = 1 };

    MemoryPreferencePage(unsigned pageId, UTF16String const& title, MemoryPaneType type);

    Ptr<UI_Node> GetRoot() override { return mRoot; }
    void CommitProps() override;

private:
    Ptr<UI_Node> mRoot;
    Ptr<tethrixui::SharedMemoryPrefPane> mPane;  // null in the second kind
    double mInitialPaneValue = 0;
};

}  // namespace RWT::Frontend
