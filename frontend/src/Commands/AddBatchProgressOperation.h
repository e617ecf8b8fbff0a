#pragma once

#include <functional>

#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/Interface.h"
#include "platform/encoding/foundation/FileErrorItem.h"

namespace RWT::Frontend {

class AddCommand;

// An add command at work. The progress dialog sees it as a ZKL::IBatchOperation.
class IAddBatchProgressOperation : public virtual ZKL::ZKLUnknown {
public:
    // On the calling thread, when there is no window to show the progress in.
    virtual void StartSynchronous() = 0;

    // For the command, before each source: whether to stop, and how far it is with that source done.
    virtual bool GetAbort() = 0;
    virtual void NotifyProgress(float fraction) = 0;
    // For all that the command changes: the queue, itself and the errors. The user may have cancelled while a drive did
    // not answer, and then nothing happens any more.
    virtual void Change(std::function<void()> const& change) = 0;

    // After the run, or when it was aborted. The result is negative when it could not begin, or an error ended it,
    // whatever the single files were like.
    virtual Result GetResult() const = 0;
    virtual foundation::FileErrorItemData const& GetErrorMessages() const = 0;
};

Ref<IAddBatchProgressOperation> CreateAddBatchProgressOperation(AddCommand* add);

}  // namespace RWT::Frontend
