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
// All zero: the empty id.
struct Guid {
    constexpr Guid() = default;
    // class ids; a slip in the text does not compile
    consteval explicit Guid(char const (&text)[37]) : data(Parse(std::string_view(text, 36)).value()) {}
    static Guid CreateUnique();
    // either letter case; whatever is no id gives the empty one
    static Guid StringToGUID(std::u16string_view text);
    // "C44F3CA8-7B5B-4995-A51D-A8D0E0064C08", always upper case
    UTF16String AsString() const;
    friend constexpr auto operator<=>(Guid const&, Guid const&) = default;

    // in the order of the text
    std::array<std::uint8_t, 16> data{};

private:
    template <class Char>
    static constexpr std::optional<std::array<std::uint8_t, 16>> Parse(std::basic_string_view<Char> text);
};

template <class Char>
constexpr std::optional<std::array<std::uint8_t, 16>> Guid::Parse(std::basic_string_view<Char> text) {
    if (text.size() != 36) return {};
    std::array<std::uint8_t, 16> bytes{};
    std::size_t digits = 0;
    for (std::size_t at = 0; at < text.size(); ++at) {
        Char const letter = text[at];
        if (at == 8 || at == 13 || at == 18 || at == 23) {
            if (letter != '-') return {};
            continue;
        }
        int value = 0;
        if (letter >= '0' && letter <= '9')
            value = letter - '0';
        else if (letter >= 'A' && letter <= 'F')
            value = letter - 'A' + 10;
        else if (letter >= 'a' && letter <= 'f')
            value = letter - 'a' + 10;
        else
            return {};
        bytes[digits / 2] = static_cast<std::uint8_t>(bytes[digits / 2] << 4 | value);
        ++digits;
    }
    return bytes;
}
}  // namespace qelcore::utility

template <> struct std::hash<qelcore::utility::Guid> {
    std::size_t operator()(qelcore::utility::Guid const& id) const noexcept {
        return std::hash<std::string_view>{}({reinterpret_cast<char const*>(id.data.data()), id.data.size()});
    }
};
