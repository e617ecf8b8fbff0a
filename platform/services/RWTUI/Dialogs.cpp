#include "platform/services/RWTUI/Dialogs.h"

#include "platform/core/qelcore/Localizer.h"
#include "platform/toolkit/qelui/dialogs/MessageBox.h"

namespace RWTUI::Dialogs {

void DisplayExportWarningPopupDialog(UI_Node* owner, UTF16String const& text) {
    qelui::dialogs::messagebox::Box box;
    box.title = qelcore::ZString("$$$/RWTSettingsUI/ExportWarning=Export Warning");
    box.text = text;
    box.icon = qelui::dialogs::messagebox::kCaution;
    qelui::dialogs::messagebox::Messagebox(owner, box);
}

}  // namespace RWTUI::Dialogs
