#pragma once
#include "platform/core/qelcore/Text.h"

#include <array>
#include <compare>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <optional>
#include <string_view>

namespace qelcore::utility {
// Where the two digits of each byte stand in the text of an id.
constexpr std::size_t kGuidPlaces[] = {0, 2, 4, 6, 9, 11, 14, 16, 19, 21, 24, 26, 28, 30, 32, 34};

constexpr std::optional<std::array<std::uint8_t, 16>> ParseGuid(std::string_view text) {
    // A queue's file holds tens of thousands of ids: a table is quicker than comparisons, which the digits make random.
    constexpr std::uint8_t kNoDigit = 16;
    constexpr auto kValues = [] {
        std::array<std::uint8_t, 256> values{};
        for (std::uint8_t& value : values) value = kNoDigit;
        for (std::uint8_t digit = 0; digit < 16; ++digit) {
            values[std::size_t("0123456789ABCDEF"[digit])] = digit;
            values[std::size_t("0123456789abcdef"[digit])] = digit;
        }
        return values;
    }();
    if (text.size() != 36 || text[8] != '-' || text[13] != '-' || text[18] != '-' || text[23] != '-') return {};
    std::array<std::uint8_t, 16> bytes{};
    std::uint8_t all = 0;
    for (std::size_t byte = 0; byte < bytes.size(); ++byte) {
        std::size_t const place = kGuidPlaces[byte];
        std::uint8_t const high = kValues[std::uint8_t(text[place])], low = kValues[std::uint8_t(text[place + 1])];
        all |= high | low;
        bytes[byte] = static_cast<std::uint8_t>(high << 4 | low);
    }
    if (all & kNoDigit) return {};
    return bytes;
}

// All zero: the empty id.
struct Guid {
    constexpr Guid() = default;
    // class ids; a slip in the text does not compile
    consteval explicit Guid(char const (&text)[37]) : data(ParseGuid(std::string_view(text, 36)).value()) {}
    static Guid CreateUnique();
    // either letter case; whatever is no id gives the empty one
    static Guid StringToGUID(std::u16string_view text);
    static Guid StringToGUID(std::string_view text);
    // "C44F3CA8-7B5B-4995-A51D-A8D0E0064C08", always upper case
    UTF16String AsString() const;
    UTF8String AsUTF8() const;
    friend constexpr auto operator<=>(Guid const&, Guid const&) = default;

    // in the order of the text
    std::array<std::uint8_t, 16> data{};
};
}  // namespace qelcore::utility

template <> struct std::hash<qelcore::utility::Guid> {
    std::size_t operator()(qelcore::utility::Guid const& id) const noexcept {
        return std::hash<std::string_view>{}({reinterpret_cast<char const*>(id.data.data()), id.data.size()});
    }
};
