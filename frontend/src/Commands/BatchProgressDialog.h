#pragma once

#include <atomic>

#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/BatchOperation.h"
#include "platform/core/ZKL/Station.h"
#include "platform/toolkit/qelui/controls/Display.h"
#include "platform/toolkit/qelui/ui/Dialog.h"

namespace RWT::Frontend {

// Runs one long operation behind a progress bar. Held by its caller, once for each run.
class BatchProgressDialog : public qelui::ui::UI_ArchivedDialog, public ZKL::Listener {
public:
    BatchProgressDialog(qelui::ui::UI_Node* owner, UTF16String const& title, UTF16String const& description,
                        Ref<ZKL::IBatchOperation> operation);

    // Returns when the operation has ended: true when it came to its end and nobody cancelled.
    bool BeginBatchOperation();
    // From the moment on in which the operation is told to stop. Its worker may ask, too.
    bool IsCancelled() const { return mIsCancelled; }

    void OnOperationProgressMessage(float fraction);
    void OnOperationDescriptionMessage(UTF16String const& text);
    void OnOperationCompleteMessage();
    void ListenToMessage(ZKL::Message const& message) override;
    void DefaultCloseCancel() override;

private:
    Ref<ZKL::IBatchOperation> mOperation;
    bool mIsComplete = false;
    std::atomic<bool> mIsCancelled{false};
    qelui::controls::UI_StaticText* mProgressText;
    qelui::controls::UI_ProgressBar* mProgressBar;
};

}  // namespace RWT::Frontend
