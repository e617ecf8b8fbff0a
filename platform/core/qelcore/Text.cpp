#include "platform/core/qelcore/Text.h"

#include <locale.h>
#include <wchar.h>
#include <wctype.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdint>
#include <optional>

namespace qelcore {
UTF16OutputStream& UTF16OutputStream::operator<<(std::u16string_view text) {
    mText += text;
    return *this;
}

UTF16OutputStream& UTF16OutputStream::operator<<(char16_t unit) {
    mText += unit;
    return *this;
}

void UTF16OutputStream::AppendFloat(double number) {
    constexpr int kStreamPrecision = 6;
    char buffer[32];
    auto end =
        std::to_chars(std::begin(buffer), std::end(buffer), number, std::chars_format::general, kStreamPrecision);
    mText.append(std::begin(buffer), end.ptr);
}
}  // namespace qelcore

namespace qelcore::utility {
namespace {
constexpr bool IsHighSurrogate(char32_t unit) { return unit >= 0xD800 && unit < 0xDC00; }
constexpr bool IsLowSurrogate(char32_t unit) { return unit >= 0xDC00 && unit < 0xE000; }
constexpr char32_t kEscapedByte = 0xDC00;
constexpr char32_t kReplacement = 0xFFFD;

struct Character {
    char32_t code;
    std::size_t length;  // 0: no character begins here
};

// Well-formed UTF-8 only: no overlong forms, no surrogates, nothing above 10FFFF.
Character ReadUTF8(std::string_view text, std::size_t at) {
    auto const lead = static_cast<unsigned char>(text[at]);
    if (lead < 0x80) return {lead, 1};
    std::size_t const length = lead >= 0xF0 ? 4 : lead >= 0xE0 ? 3 : 2;
    if (lead < 0xC2 || lead > 0xF4 || at + length > text.size()) return {0, 0};
    char32_t code = lead & (0xFF >> (length + 1));
    for (std::size_t i = 1; i < length; ++i) {
        auto const next = static_cast<unsigned char>(text[at + i]);
        if ((next & 0xC0) != 0x80) return {0, 0};
        code = code << 6 | (next & 0x3F);
    }
    char32_t const smallest = length == 4 ? 0x10000 : length == 3 ? 0x800 : 0x80;
    if (code < smallest || code > 0x10FFFF || (code >= 0xD800 && code < 0xE000)) return {0, 0};
    return {code, length};
}

// A lone surrogate counts as a character.
Character ReadUTF16(std::u16string_view text, std::size_t at) {
    char32_t const unit = text[at];
    if (!IsHighSurrogate(unit) || at + 1 == text.size() || !IsLowSurrogate(text[at + 1])) return {unit, 1};
    return {0x10000 + ((unit - 0xD800) << 10) + (text[at + 1] - 0xDC00u), 2};
}

void AppendUTF16(UTF16String& text, char32_t code) {
    if (code < 0x10000) {
        text += static_cast<char16_t>(code);
        return;
    }
    text += static_cast<char16_t>(0xD800 + ((code - 0x10000) >> 10));
    text += static_cast<char16_t>(0xDC00 + ((code - 0x10000) & 0x3FF));
}

void AppendUTF8(UTF8String& text, char32_t code) {
    auto const append = [&text](char32_t byte) { text += static_cast<char>(byte); };
    if (code < 0x80) return append(code);
    if (code < 0x800) {
        append(0xC0 | code >> 6);
    } else {
        if (code < 0x10000) {
            append(0xE0 | code >> 12);
        } else {
            append(0xF0 | code >> 18);
            append(0x80 | (code >> 12 & 0x3F));
        }
        append(0x80 | (code >> 6 & 0x3F));
    }
    append(0x80 | (code & 0x3F));
}
}  // namespace

namespace {
// Most texts are ASCII throughout, and nearly all begin so: that part is copied at once. Gives its length.
template <class To, class From> std::size_t CopyASCII(From text, To& result) {
    auto const end = std::find_if(text.begin(), text.end(), [](auto unit) { return unit < 0 || unit >= 0x80; });
    result.reserve(text.size());
    result.resize(std::size_t(end - text.begin()));
    std::copy(text.begin(), end, result.begin());
    return result.size();
}
}  // namespace

UTF16String UTF8to16(std::string_view text) {
    UTF16String result;
    for (std::size_t at = CopyASCII(text, result); at < text.size();) {
        auto const [code, length] = ReadUTF8(text, at);
        AppendUTF16(result, length ? code : kEscapedByte + static_cast<unsigned char>(text[at]));
        at += length ? length : 1;
    }
    return result;
}

UTF8String UTF16to8(std::u16string_view text) {
    UTF8String result;
    for (std::size_t at = CopyASCII(text, result); at < text.size();) {
        auto const [code, length] = ReadUTF16(text, at);
        if (code >= kEscapedByte + 0x80 && code <= kEscapedByte + 0xFF)
            result += static_cast<char>(code - kEscapedByte);
        else
            AppendUTF8(result, IsHighSurrogate(code) || IsLowSurrogate(code) ? kReplacement : code);
        at += length;
    }
    return result;
}

std::string_view CutToLength(std::string_view text, std::size_t longest) {
    if (text.size() <= longest) return text;
    auto const isWithinLetter = [&](std::size_t at) { return (text[at] & 0xC0) == 0x80; };
    while (longest > 0 && isWithinLetter(longest)) --longest;
    return text.substr(0, longest);
}

namespace {
locale_t NeutralLocale() {
    static locale_t const locale = [] {
        for (char const* name : {"C.UTF-8", "en_US.UTF-8", "C"})
            if (auto found = newlocale(LC_ALL_MASK, name, nullptr)) return found;
        return locale_t{};
    }();
    return locale;
}

// The user's, unless it knows ASCII letters only.
locale_t UserLocale() {
    static locale_t const locale = [] {
        auto const user = newlocale(LC_ALL_MASK, "", nullptr);
        return user && towlower_l(L'Ä', user) == L'ä' ? user : NeutralLocale();
    }();
    return locale;
}

char32_t Lower(char32_t code, locale_t locale) {
    if (code < 0x80 && locale == NeutralLocale()) return code >= 'A' && code <= 'Z' ? code + ('a' - 'A') : code;
    return towlower_l(static_cast<wint_t>(code), locale);
}
}  // namespace

UTF16String LowerCase(std::u16string_view text) {
    UTF16String result;
    result.reserve(text.size());
    for (std::size_t at = 0; at < text.size();) {
        auto const [code, length] = ReadUTF16(text, at);
        AppendUTF16(result, Lower(code, NeutralLocale()));
        at += length;
    }
    return result;
}

UTF16String ReplaceInString(std::u16string_view text, std::vector<UTF16String> const& values) {
    UTF16String result;
    for (std::size_t at = 0; at < text.size(); ++at) {
        bool const marker = text[at] == u'@' && at + 1 < text.size() && text[at + 1] >= u'0' && text[at + 1] <= u'9';
        if (!marker) {
            result += text[at];
            continue;
        }
        std::size_t const index = text[++at] - u'0';
        if (index < values.size()) result += values[index];
    }
    return result;
}

UTF16String NumberToString(double number, int decimals) {
    // the largest double has 309 digits before the point
    std::string buffer(320 + std::max(decimals, 0), '\0');
    auto const end = std::to_chars(buffer.data(), buffer.data() + buffer.size(), number, std::chars_format::fixed,
                                   std::max(decimals, 0));
    return {buffer.data(), end.ptr};
}

namespace detail {
namespace {
template <class Number> UTF16String ToText(Number number) {
    char buffer[24];
    return {std::begin(buffer), std::to_chars(std::begin(buffer), std::end(buffer), number).ptr};
}

bool IsSpace(char16_t unit) { return unit == u' ' || (unit >= u'\t' && unit <= u'\r'); }

// The characters that a number may begin with, without white space and "+" before them.
std::string NumberPart(std::u16string_view text) {
    auto at = std::find_if_not(text.begin(), text.end(), IsSpace);
    if (at != text.end() && *at == u'+' && at + 1 != text.end() && at[1] != u'-') ++at;
    constexpr std::u16string_view kUsed = u"0123456789+-.eE";
    auto const end = std::find_if(at, text.end(), [&](char16_t unit) { return kUsed.find(unit) == kUsed.npos; });
    return {at, end};
}

template <class Number> void Read(std::u16string_view text, Number& number) {
    auto const part = NumberPart(text);
    Number read = 0;
    auto const result = std::from_chars(part.data(), part.data() + part.size(), read);
    number = result.ec == std::errc{} ? read : Number{0};
}
}  // namespace

UTF16String IntegerToString(long long number) { return ToText(number); }
UTF16String IntegerToString(unsigned long long number) { return ToText(number); }
void ReadNumber(std::u16string_view text, long long& number) { Read(text, number); }
void ReadNumber(std::u16string_view text, unsigned long long& number) { Read(text, number); }
void ReadNumber(std::u16string_view text, float& number) { Read(text, number); }
void ReadNumber(std::u16string_view text, double& number) { Read(text, number); }
}  // namespace detail

namespace {
// What a name is made of, in the order of what ends it first: "film", "film/a", "film.mov", "film2.mov", "films.mov".
enum class Kind { Separator, Point, Digit, Other };
Kind KindOf(wchar_t letter) {
    if (letter == L'/') return Kind::Separator;
    if (letter == L'.') return Kind::Point;
    return letter >= L'0' && letter <= L'9' ? Kind::Digit : Kind::Other;
}

// Lower case, and the full-width forms of ASCII as ASCII.
wchar_t Folded(char32_t code) {
    if (code >= 0xFF01 && code <= 0xFF5E) code -= 0xFF01 - u'!';
    if (code == 0x3000) code = u' ';
    return static_cast<wchar_t>(Lower(code, UserLocale()));
}

// Takes the next run of one kind off the text. Digits lose their leading zeros.
std::wstring NextRun(std::u16string_view& text) {
    std::wstring run;
    while (!text.empty()) {
        auto const [code, length] = ReadUTF16(text, 0);
        auto const letter = Folded(code);
        if (!run.empty() && KindOf(letter) != KindOf(run.front())) break;
        if (run == L"0")
            run.front() = letter;
        else
            run += letter;
        text.remove_prefix(length);
    }
    return run;
}

int CompareRuns(std::wstring const& a, std::wstring const& b) {
    if (a == b) return 0;
    Kind const kind = KindOf(a.front()), other = KindOf(b.front());
    if (kind != other) return kind < other ? -1 : 1;
    bool const digits = kind == Kind::Digit;
    if (digits && a.size() != b.size()) return a.size() < b.size() ? -1 : 1;
    int const byLanguage = digits ? 0 : wcscoll_l(a.c_str(), b.c_str(), UserLocale());
    // characters that the language does not know are all equal to it
    return byLanguage ? byLanguage : a.compare(b);
}

// Where the last run begins that both texts have begun alike: names in a list often differ only at their ends.
std::size_t CommonRuns(std::u16string_view a, std::u16string_view b) {
    std::size_t at = std::mismatch(a.begin(), a.end(), b.begin(), b.end()).first - a.begin();
    auto const boundary = [&](std::u16string_view text, std::size_t i) {
        return i < text.size() && text[i - 1] < 0x80 && text[i] < 0x80 && KindOf(text[i - 1]) != KindOf(text[i]);
    };
    while (at > 0 && !(boundary(a, at) && boundary(b, at))) --at;
    return at;
}

// A number at the beginning, without its leading zeros. Nothing when other scripts come into it.
std::optional<std::u16string_view> PlainNumber(std::u16string_view text) {
    auto const end = std::ranges::find_if_not(text, [](char16_t c) { return c >= u'0' && c <= u'9'; });
    if (end == text.begin() || (end != text.end() && *end >= 0x80)) return {};
    return std::u16string_view(std::find_if(text.begin(), end, [](char16_t c) { return c != u'0'; }), end);
}

int NaturalCompare(std::u16string_view a, std::u16string_view b) {
    if (a == b) return 0;
    auto const common = CommonRuns(a, b);
    a.remove_prefix(common);
    b.remove_prefix(common);
    // What most names of a long list differ in is compared where it stands.
    if (auto const x = PlainNumber(a), y = PlainNumber(b); x && y && *x != *y)
        return x->size() != y->size() ? (x->size() < y->size() ? -1 : 1) : x->compare(*y);
    while (!a.empty() && !b.empty())
        if (int const order = CompareRuns(NextRun(a), NextRun(b))) return order;
    return a.empty() ? (b.empty() ? 0 : -1) : 1;
}
}  // namespace

namespace CaseInsensitive {
bool NaturalStringEquals(std::u16string_view a, std::u16string_view b) { return NaturalCompare(a, b) == 0; }
bool NaturalStringLessThan(std::u16string_view a, std::u16string_view b) {
    int const order = NaturalCompare(a, b);
    return order ? order < 0 : a < b;
}
}  // namespace CaseInsensitive

Tokenizer::Tokenizer(UTF16String text, UTF16String delimiters, bool skipRepeated)
    : mText(std::move(text)), mDelimiters(std::move(delimiters)), mSkipRepeated(skipRepeated) {}

UTF16String Tokenizer::NextToken() {
    if (AtEnd()) return {};
    auto const end = std::min(mText.find_first_of(mDelimiters, mPosition), mText.size());
    auto token = mText.substr(mPosition, end - mPosition);
    mPosition = end + 1;
    if (mSkipRepeated && mDelimiters.size() == 1)
        while (!AtEnd() && mText[mPosition] == mDelimiters.front()) ++mPosition;
    return token;
}

std::size_t Tokenizer::NumTokens() const {
    Tokenizer walk(mText, mDelimiters);
    std::size_t count = 0;
    while (!walk.NextToken().empty()) ++count;
    return count;
}
}  // namespace qelcore::utility
