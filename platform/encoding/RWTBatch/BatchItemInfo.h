#pragma once

#include <array>
#include <cstdint>

#include "platform/media/ShortNames.h"

namespace RWTBatch {
// Equal: none.
struct TimeRange {
    TickTime in, out;
    friend constexpr bool operator==(TimeRange const&, TimeRange const&) = default;
};

enum RangeKind : std::int32_t { kRange_Entire = 0, kRange_SourceInOut = 1, kRange_WorkArea = 2, kRange_Custom = 3 };

// Which stretch of its source an output takes. Copied by value.
struct BatchItemInfo {
    std::int32_t rangeKind = kRange_Entire;
    std::array<TimeRange, 4> ranges;         // by kind; that of kind 0 counts only when it is not empty
    TickTime startTimeCode = kTime_Invalid;  // of the source

    // The chosen stretch; none: the whole source.
    TimeRange GetRange() const {
        return rangeKind >= 0 && rangeKind < std::int32_t(ranges.size()) ? ranges[std::size_t(rangeKind)] : TimeRange();
    }
};
}  // namespace RWTBatch
