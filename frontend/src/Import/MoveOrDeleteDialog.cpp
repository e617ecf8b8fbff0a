/*
 * Asks in a modal dialog what to do with an existing media cache database and gives the answer as
 * a number; it moves and deletes nothing itself. Initialize ties each of the three buttons to a
 * closing result, which DoMoveOrDeleteDialog takes from RunModal.
 */
#include "frontend/src/Import/MoveOrDeleteDialog.h"

#include "frontend/src/Core/Frontend.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/toolkit/qelui/controls/Buttons.h"
#include "platform/toolkit/qelui/controls/Display.h"
#include "platform/toolkit/qelvorlan/Vorlan.h"

namespace RWT::Frontend {
namespace {
using namespace qelui::controls;

class MoveOrDeleteDialogImpl : public qelvorlan::UI_Vorlan {
public:
    explicit MoveOrDeleteDialogImpl(UI_Node* parent) : UI_Vorlan("MoveOrDeleteDialog", GetFrontendResMgr(), parent) {}

protected:
    void Initialize() override {
        // These numbers are what callers act on, so they must stay as the header lists them.
        CloseWith("cancelButton", 0);
        CloseWith("moveButton", 1);
        CloseWith("deleteButton", 2);
        GetUINodePtr<UI_StaticText>("MoveOrDeleteMessageText")
            ->SetValue(qelcore::ZString("$$$/Fennick/Libraries/Dialogs/MoveOrDelete=Move the existing media cache "
                                        "database to the new location, or delete it?"));
    }

private:
    void CloseWith(char const* button, int result) {
        GetUINodePtr<UI_Button>(button)->NotifyWhenChanged([this, result](auto*) { GetView()->Close(result); });
    }
};
}  // namespace

unsigned DoMoveOrDeleteDialog(UI_Node* parent) { return unsigned(MoveOrDeleteDialogImpl(parent).RunModal()); }

}  // namespace RWT::Frontend
