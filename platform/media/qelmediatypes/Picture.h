#pragma once

#include <cstdint>

namespace qelmediatypes {
struct PixelAspectRatio {
    std::uint32_t numerator = 1, denominator = 1;
    // 10:11 equals 20:22
    friend constexpr bool operator==(PixelAspectRatio a, PixelAspectRatio b);
};
constexpr PixelAspectRatio kPixelAspectRatio_Unknown{0, 1}, kPixelAspectRatio_Square{1, 1},
    kPixelAspectRatio_DVNTSC{10, 11}, kPixelAspectRatio_DVNTSCWide{40, 33}, kPixelAspectRatio_DVPAL{128, 117},
    kPixelAspectRatio_DVPALWide{512, 351}, kPixelAspectRatio_Anamorphic{2, 1}, kPixelAspectRatio_HDAnamorphic1080{4, 3},
    kPixelAspectRatio_DVCProHD{3, 2};

// stored as a number
enum FieldType : std::int32_t {
    kFieldType_Unknown = -1,
    kFieldType_Progressive = 0,
    kFieldType_UpperFirst = 1,
    kFieldType_LowerFirst = 2,
    kFieldType_UnknownDominance = 3,
    kFieldType_Any = 4
};
}  // namespace qelmediatypes
