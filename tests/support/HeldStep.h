#pragma once

#include <atomic>
#include <stdexcept>

#include "platform/core/qelcore/Threads.h"
#include "platform/encoding/RWTBatch/PostProcess.h"

namespace support {
// A step after the encode that stands at its half until the test opens the gate.
struct HeldStep : RWTBatch::IPostProcessItem {
    explicit HeldStep(UTF16String const& goal = u"somewhere") : destination(goal) {}

    UTF16String GetDisplayName() const override { return u"Step"; }
    UTF8String GetIconName() const override { return "Folder_Sm"; }
    UTF16String GetDestination() const override { return destination; }
    Result Run(std::vector<UTF16String> const& files, std::function<bool(float)> const& progress) override {
        size = files.size();
        while (!go.PassThrough(10))
            if (!progress(0.5f)) return ZKL::kResult_Cancelled;
        if (fails) throw std::runtime_error("No answer from somewhere");
        return ZKL::kResult_OK;
    }

    UTF16String const destination;
    qelcore::threads::Gate go;
    std::atomic<std::size_t> size = 0;
    bool fails = false;
};
}  // namespace support
