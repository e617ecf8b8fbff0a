#pragma once
#include "platform/core/qelcore/Text.h"

#include <array>
#include <cstdint>
#include <functional>
#include <string_view>

namespace qelcore::utility {
// all zero: the empty id
struct Guid {
    constexpr Guid() = default;
    // class ids; a slip in the text does not compile
    consteval explicit Guid(char const (&text)[37]);
    static Guid CreateUnique();
    // either letter case; whatever is no id gives the empty one
    static Guid StringToGUID(std::u16string_view text);
    // "C44F3CA8-7B5B-4995-A51D-A8D0E0064C08", always upper case
    UTF16String AsString() const;
    friend constexpr auto operator<=>(Guid const&, Guid const&) = default;
    // in the order of the text
    std::array<std::uint8_t, 16> data{};
};
}  // namespace qelcore::utility
template <> struct std::hash<qelcore::utility::Guid>;
