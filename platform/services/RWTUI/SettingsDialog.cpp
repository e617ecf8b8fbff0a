/*
 * Puts the export settings dialog behind a registered class ID, so that callers need only the
 * interface to run it.
 */
#include "platform/services/RWTUI/SettingsDialog.h"

#include "platform/encoding/EncoderHost/Exporters.h"
#include "platform/services/RWTUI/ExportSettingsDialog.h"

namespace {
class SettingsDialog : public virtual RWT::IRWTSettingsDlg {
public:
    int RunModal(UI_Node* owner, UTF16String const& title, RWT::ExportSettings& settings) override {
        bool const hasFormat = settings.preset && EncoderHost::FindExporter(*settings.preset);
        if (!hasFormat) return ZKL::kResult_Failed;
        Ptr<RWTUI::ExportSettingsDialog> const dialog = new RWTUI::ExportSettingsDialog(owner, title, settings);
        // The numbers differ in meaning: 1 from the inner dialog is acceptance, while 1 from this
        // method is cancellation, which skips the copy into settings.
        if (dialog->RunModal() != 1) return 1;
        settings = dialog->GetResult();
        return 0;
    }
};
}  // namespace

Guid const kRWTSettingsUIClassID = ZKL::RegisterClass(Guid{"5A876C53-0D9A-49d0-8D50-7CB5CEBD890C"},
                                                      [] { return Ref<ZKL::ZKLUnknown>(new SettingsDialog); });
