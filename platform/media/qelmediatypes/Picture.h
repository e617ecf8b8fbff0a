/*
 * Describes the shape of pixels and the order of fields as plain values; two shapes are equal when
 * their ratios are, whatever numbers express them.
 */
#pragma once

#include <cstdint>

namespace qelmediatypes {
// The width of a pixel for each unit of its height.
struct PixelAspectRatio {
    // 10:11 equals 20:22
    friend constexpr bool operator==(PixelAspectRatio a, PixelAspectRatio b) {
        // Multiplied crosswise, so that nothing is rounded: 10 * 22 and 20 * 11 are both 220. The
        // 64-bit factor keeps a product of two 32-bit numbers from overflowing.
        return std::uint64_t{a.numerator} * b.denominator == std::uint64_t{b.numerator} * a.denominator;
    }

    std::uint32_t numerator = 1;
    std::uint32_t denominator = 1;
};
// Equals only ratios whose numerator is 0, so it never passes for a real shape.
constexpr PixelAspectRatio kPixelAspectRatio_Unknown{0, 1};
constexpr PixelAspectRatio kPixelAspectRatio_Square{1, 1};
constexpr PixelAspectRatio kPixelAspectRatio_DVNTSC{10, 11};
constexpr PixelAspectRatio kPixelAspectRatio_DVNTSCWide{40, 33};
constexpr PixelAspectRatio kPixelAspectRatio_DVPAL{128, 117};
constexpr PixelAspectRatio kPixelAspectRatio_DVPALWide{512, 351};
constexpr PixelAspectRatio kPixelAspectRatio_Anamorphic{2, 1};
constexpr PixelAspectRatio kPixelAspectRatio_HDAnamorphic1080{4, 3};
constexpr PixelAspectRatio kPixelAspectRatio_DVCProHD{3, 2};

// Stored as a number.
enum FieldType : std::int32_t {
    kFieldType_Unknown = -1,
    kFieldType_Progressive = 0,
    kFieldType_UpperFirst = 1,
    kFieldType_LowerFirst = 2,
    kFieldType_UnknownDominance = 3,
    kFieldType_Any = 4
};
}  // namespace qelmediatypes
