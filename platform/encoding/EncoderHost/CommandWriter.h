#pragma once

#include "platform/encoding/EncoderHost/Encoder.h"
#include "platform/encoding/EncoderHost/Settings.h"

namespace EncoderHost {
// The arguments for ffmpeg. The job has a sequence.
Result WriteCommand(Format const& format, Settings const& settings, EncodeJob const& job, EncodeCommand& command);
}  // namespace EncoderHost
