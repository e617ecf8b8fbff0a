#pragma once

#include <functional>
#include <vector>

#include "platform/encoding/EncoderHost/Encoder.h"
#include "platform/encoding/RWTBatch/ChildProcesses.h"
#include "platform/encoding/RWTBatch/Preview.h"

namespace RWTBatch {
// One run of ffmpeg, with the runs that feed it.
class EncodeProcess {
public:
    struct Result {
        bool succeeded = false;             // by its own word, which proves little: look at `reached` too
        bool ended = false;                 // by `message`, or since the renderer of projects stood still
        TickTime reached;                   // how far into the source it came
        std::vector<std::string> messages;  // what it said was wrong; of a good encode nothing
        std::string readError;              // why a disk gave no more of the source; empty: it gave all
        UTF16String damage;                 // of the source, in words for users; empty: none
        std::vector<std::string> leftOut;   // effects that the renderer of projects does not have
    };

    // Outputs that can share their inputs: see CanShare. The preview may be null.
    EncodeProcess(std::vector<EncoderHost::EncodeCommand> commands, Preview* preview);
    static bool CanShare(EncoderHost::EncodeCommand const& a, EncoderHost::EncodeCommand const& b);

    // Returns when all of it has ended. The functions are called on this thread: with the time reached, and with each
    // message; `message` answers false to end the run.
    Result Run(ChildProcesses& children, std::function<void(TickTime)> const& progress,
               std::function<bool(std::string const&)> const& message);

    static void SetRealTime(bool on);
    static void SetProgram(std::string const& program);

private:
    std::vector<std::string> MakeArguments() const;

    std::vector<EncoderHost::EncodeCommand> const mCommands;
    Preview* const mPreview;
};
}  // namespace RWTBatch
