#pragma once

#include <concepts>
#include <cstddef>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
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
    UTF16String const& Text() const { return mText; }

private:
    void AppendFloat(double number);

    UTF16String mText;
};
}  // namespace qelcore

namespace qelcore::utility {
// Bytes that are no UTF-8 become lone code units DC80 to DCFF, and these turn back into the same bytes: every name of
// a file survives. Any other lone surrogate becomes U+FFFD on the way to UTF-8.
UTF16String UTF8to16(std::string_view text);
UTF8String UTF16to8(std::u16string_view text);
// The beginning of a text in UTF-8, at most so many bytes long, and never cut within a letter.
std::string_view CutToLength(std::string_view text, std::size_t longest);

// The same in every locale, so that a search field and the rows it searches always agree.
UTF16String LowerCase(std::u16string_view text);

// Puts the values in for "@0" to "@9", in one pass: markers inside a value stay. A marker without a value vanishes.
UTF16String ReplaceInString(std::u16string_view text, std::vector<UTF16String> const& values);

template <std::integral Number> UTF16String NumberToString(Number number);
// 4 / 3.0 with 3 decimals: "1.333"
UTF16String NumberToString(double number, int decimals);
// White space before the number and characters after it are ignored. No number, or one too large: 0.
template <class Number> Number StringToNumber(std::u16string_view text);

// Case and full width make no difference, digits count by their value, letters as in the user's language.
namespace CaseInsensitive {
bool NaturalStringEquals(std::u16string_view a, std::u16string_view b);
// As file managers list names: "film.mov", "film2.mov", "FILM10.mov". Of two different texts one always comes first.
bool NaturalStringLessThan(std::u16string_view a, std::u16string_view b);
}  // namespace CaseInsensitive

// Cuts a text at each character of `delimiters`. Two in a row have an empty token between them, one at the end has none
// after it. With `skipRepeated` a single delimiter may stand any number of times.
class Tokenizer {
public:
    Tokenizer(UTF16String text, UTF16String delimiters, bool skipRepeated = false);
    // empty at the end
    UTF16String NextToken();
    bool AtEnd() const { return mPosition >= mText.size(); }
    // of a fresh walk without skipping, up to the first empty one
    std::size_t NumTokens() const;

private:
    UTF16String mText;
    UTF16String mDelimiters;
    bool mSkipRepeated;
    std::size_t mPosition = 0;
};

namespace detail {
UTF16String IntegerToString(long long number);
UTF16String IntegerToString(unsigned long long number);
// 0 when there is no number or when it does not fit
void ReadNumber(std::u16string_view text, long long& number);
void ReadNumber(std::u16string_view text, unsigned long long& number);
void ReadNumber(std::u16string_view text, float& number);
void ReadNumber(std::u16string_view text, double& number);
}  // namespace detail

template <std::integral Number> UTF16String NumberToString(Number number) {
    using Widest = std::conditional_t<std::is_signed_v<Number>, long long, unsigned long long>;
    return detail::IntegerToString(static_cast<Widest>(number));
}

template <class Number> Number StringToNumber(std::u16string_view text) {
    if constexpr (std::is_floating_point_v<Number>) {
        Number number = 0;
        detail::ReadNumber(text, number);
        return number;
    } else {
        std::conditional_t<std::is_signed_v<Number>, long long, unsigned long long> number = 0;
        detail::ReadNumber(text, number);
        return std::in_range<Number>(number) ? static_cast<Number>(number) : Number{0};
    }
}
}  // namespace qelcore::utility

template <class Number>
requires std::is_arithmetic_v<Number> qelcore::UTF16OutputStream& qelcore::UTF16OutputStream::operator<<(
    Number number) {
    if constexpr (std::is_same_v<Number, char>)
        mText += static_cast<unsigned char>(number);
    else if constexpr (std::is_floating_point_v<Number>)
        AppendFloat(number);
    else
        mText += utility::NumberToString(number);
    return *this;
}
