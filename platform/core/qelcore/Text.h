#pragma once

#include <concepts>
#include <cstddef>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

namespace qelcore {
// what users read, and paths; compared code unit by code unit
using UTF16String = std::u16string;
// keys, ids, bytes
using UTF8String = std::string;

// Collects a text. Numbers look as in a standard stream ("0.0123"), whatever the user's locale.
class UTF16OutputStream {
public:
    UTF16OutputStream& operator<<(std::u16string_view text);
    UTF16OutputStream& operator<<(char16_t unit);
    template <class Number>
    requires std::is_arithmetic_v<Number> UTF16OutputStream& operator<<(Number number);
    UTF16String const& Text() const;
};
}  // namespace qelcore

namespace qelcore::utility {
UTF16String UTF8to16(std::string_view text);
UTF8String UTF16to8(std::u16string_view text);
// one mapping for search field and rows
UTF16String LowerCase(std::u16string_view text);
// "@0" to "@9"; no value: nothing
UTF16String ReplaceInString(std::u16string_view text, std::vector<UTF16String> const& values);
template <std::integral Number> UTF16String NumberToString(Number number);
// 4 / 3.0 with 3 decimals: "1.333"
UTF16String NumberToString(double number, int decimals);
// white space before and characters after it are ignored none, or too large: 0
template <class Number> Number StringToNumber(std::u16string_view text);

// Case and full width make no difference, digits count by their value, letters as in the user's language.
namespace CaseInsensitive {
bool NaturalStringEquals(std::u16string_view a, std::u16string_view b);
// "img2" before "IMG10"
bool NaturalStringLessThan(std::u16string_view a, std::u16string_view b);
}  // namespace CaseInsensitive

class Tokenizer {
public:
    // each character delimits
    Tokenizer(UTF16String text, UTF16String delimiters, bool skipRepeated = false);
    // empty at the end
    UTF16String NextToken();
    bool AtEnd() const;
    // of a fresh walk, up to the first empty one
    std::size_t NumTokens() const;
};
}  // namespace qelcore::utility
