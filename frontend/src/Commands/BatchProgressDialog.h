#pragma once

#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/BatchOperation.h"
#include "platform/core/ZKL/Station.h"
#include "platform/toolkit/qelui/controls/Display.h"
#include "platform/toolkit/qelui/ui/Dialog.h"
#include "platform/toolkit/qelui/utility/BusyWait.h"

namespace RWT::Frontend {

// Runs one long operation behind a progress bar. Held by its caller, once for each run.
class BatchProgressDialog : public qelui::ui::UI_ArchivedDialog, public ZKL::Listener {
public:
    BatchProgressDialog(qelui::ui::UI_Node* owner, UTF16String const& title, UTF16String const& description,
                        Ref<ZKL::IBatchOperation> operation);

    // What is quickly done needs no window: it would only come and go, and take the keyboard.
    enum Appearance { kWhenItTakesLonger, kAtOnce };
    // True when the operation came to its end and nobody cancelled. A cancelled one may be at work for long after.
    bool BeginBatchOperation(Appearance appearance = kWhenItTakesLonger);
    bool IsCancelled() const { return mIsCancelled; }
    // Until the window comes. Tests change it.
    static inline int sMillisecondsWithoutWindow = 500;

    void OnOperationProgressMessage(float fraction);
    void OnOperationDescriptionMessage(UTF16String const& text);
    void OnOperationCompleteMessage();
    void ListenToMessage(ZKL::Message const& message) override;
    void DefaultCloseCancel() override;

private:
    void WaitWithoutWindow();
    void Cancel();

    Ref<ZKL::IBatchOperation> mOperation;
    bool mIsComplete = false, mIsCancelled = false;
    qelui::utility::BusyWait* mWait = nullptr;  // while it waits without the window
    qelui::controls::UI_StaticText* mProgressText;
    qelui::controls::UI_ProgressBar* mProgressBar;
};

}  // namespace RWT::Frontend
