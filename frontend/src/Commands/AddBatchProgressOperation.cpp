/*
 * Runs an AddCommand as a worker operation and holds its outcome. Run hands the operation itself
 * to the command, which reports progress through it, asks it whether to stop and makes its changes
 * through Change. The result and the errors are meant to be read after the run.
 */
#include "frontend/src/Commands/AddBatchProgressOperation.h"

#include <cmath>

#include "frontend/src/Commands/AddCommand.h"
#include "platform/core/ZKL/BatchOperation.h"
#include "platform/core/qelcore/Localizer.h"

namespace RWT::Frontend {
using qelcore::ZString;
using qelcore::utility::NumberToString;

namespace {
constexpr Result kResult_Imported = Result(0x200C0000);

class AddBatchProgressOperation : public IAddBatchProgressOperation, public ZKL::WorkerOperation {
public:
    explicit AddBatchProgressOperation(AddCommand* add) : mAdd(add) {}

    UTF16String GetDescription() override { return ZString("$$$/RWT/Frontend/AddBatchProgressDesc=Importing Files"); }
    void StartSynchronous() override { WorkerOperation::StartSynchronous(); }
    bool GetAbort() override { return WorkerOperation::GetAbort(); }
    void Change(std::function<void()> const& change) override { DoUnlessAborted(change); }
    Result GetResult() const override { return mResult; }
    foundation::FileErrorItemData const& GetErrorMessages() const override { return mErrors; }

    void NotifyProgress(float fraction) override {
        auto const& sources = mAdd->GetMediaSources();
        // The command sends the place divided by the count. Rounding gets the place back even if
        // the float falls just short: 2/3 of three sources is 2, where cutting off could give 1.
        auto const place = std::size_t(std::lround(float(sources.size()) * fraction));
        UTF16String description;
        // Place 0 has no source to name, and at(place - 1) would throw.
        if (place > 0)
            description =
                ZString("$$$/RWT/Frontend/AddBatchProgressProgressDesc=Importing File (@0/@1): @2",
                        {NumberToString(place), NumberToString(sources.size()), sources.at(place - 1)->GetFullPath()});
        WorkerOperation::NotifyProgress(fraction, description);
    }

private:
    void Run() override {
        mAdd->ExecuteAddWith(*this, mErrors);
        // Reached only if the command did not throw, and skipped after a cancel. In both cases the
        // result stays at the failure it began with.
        DoUnlessAborted([this] { mResult = kResult_Imported; });
    }

    Ptr<AddCommand> const mAdd;
    foundation::FileErrorItemData mErrors;
    Result mResult = ZKL::kResult_Failed;
};
}  // namespace

Ref<IAddBatchProgressOperation> CreateAddBatchProgressOperation(AddCommand* add) {
    return Ref<IAddBatchProgressOperation>(new AddBatchProgressOperation(add));
}

}  // namespace RWT::Frontend
