/*
 * Declares the function that condenses encoder settings into an EncoderSummary.
 */
#pragma once

#include "platform/encoding/EncoderHost/Encoder.h"
#include "platform/encoding/EncoderHost/Settings.h"

namespace EncoderHost {
EncoderSummary Summarize(Settings const& settings);
}  // namespace EncoderHost
