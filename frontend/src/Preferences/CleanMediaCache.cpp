#include "frontend/src/Preferences/CleanMediaCache.h"

#include <algorithm>
#include <cmath>
#include <ctime>

#include "frontend/src/Core/UIUtils.h"
#include "platform/core/ZKL/Station.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/media/ML/MediaCache.h"
#include "platform/toolkit/qelui/dialogs/ProgressDialog.h"
#include "platform/toolkit/qelui/ui/NodeManager.h"

namespace RWT::Frontend {
namespace {
using qelui::dialogs::UI_ProgressDialog;

constexpr unsigned kSteps = 1000;
// A dialog that only flashes up leaves the user in doubt. Counted in processor time.
constexpr double kShortestShow = 0.75;

// Carries the news of one clean to its dialog. It leaves the station when it goes, so a clean that was stopped cannot
// close the dialog of the next one.
class CleanListener : public ZKL::Listener {
public:
    CleanListener(Ref<ZKL::IBatchOperation> operation, Ptr<UI_ProgressDialog> dialog)
        : mText(operation->GetDescription()), mDialog(dialog) {
        ZKL::StationUtils::AddListener(operation->GetStationID(), this);
    }

    void ListenToMessage(ZKL::Message const& message) override {
        if (auto const* progress = message.As<ZKL::UpdateOperationProgressMessage>())
            mDialog->SetProgress(unsigned(std::lround(progress->fraction * kSteps)), kSteps, mText);
        else if (message.As<ZKL::OperationCompleteMessage>())
            CloseSoon();
    }

private:
    void CloseSoon() {
        mDialog->SetProgress(kSteps, kSteps, mText);
        mDialog->SetResponse(1);
        double const shown = double(std::clock() - mBegin) / CLOCKS_PER_SEC;
        double const rest = std::clamp(kShortestShow - shown, 0.0, kShortestShow);
        qelui::ui::UI_NodeManager::Get()->GetExecutor()->Post([dialog = mDialog] { dialog->PostClose(); },
                                                              int(rest * 1000));
    }

    UTF16String const mText;
    Ptr<UI_ProgressDialog> const mDialog;
    std::clock_t const mBegin = std::clock();
};
}  // namespace

void CleanMediaCache() {
    auto const operation = ML::CreateCleanCacheOperation();
    Ptr<UI_ProgressDialog> const dialog =
        new UI_ProgressDialog(qelcore::ZString("$$$/RWT/Preferences/PrfCleanDatabaseName=Clean Media Cache Database"),
                              {}, UIUtils::GetTopLevelModalOrMainWindow());
    CleanListener const listener(operation, dialog);
    operation->Start();
    if (dialog->RunModal() == 0) operation->Abort();
}

}  // namespace RWT::Frontend
