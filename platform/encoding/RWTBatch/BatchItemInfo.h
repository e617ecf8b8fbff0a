#pragma once

#include <array>
#include <cstdint>

#include "platform/media/ShortNames.h"

namespace RWTBatch {
// equal: none
struct TimeRange {
    TickTime in, out;
};
enum RangeKind : std::int32_t { kRange_Entire = 0, kRange_SourceInOut = 1, kRange_WorkArea = 2, kRange_Custom = 3 };
// copied by value
struct BatchItemInfo {
    std::int32_t rangeKind = kRange_Entire;
    // by kind; of kind 0 only when it is not empty
    std::array<TimeRange, 4> ranges;
    // of the source
    TickTime startTimeCode = qelmediatypes::kTime_Invalid;
    // the chosen one; none: the whole source
    TimeRange GetRange() const;
};
}  // namespace RWTBatch
