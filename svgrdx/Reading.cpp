/*
 * Turns attribute text into numbers and pieces. PassDigits finds where a number ends and
 * ReadNumber finds its value; ReadNumberList passes separators and reads numbers in turn.
 */
#include "svgrdx/Reading.h"

#include <algorithm>
#include <boost/tokenizer.hpp>
#include <clocale>
#include <cstdlib>
#include <limits>

namespace {
// More would only use up memory: dashes are not drawn.
constexpr std::size_t kLongestList = 1000;

bool IsDigit(char c) { return c >= '0' && c <= '9'; }
bool IsSeparator(char c) { return c == ' ' || c == ',' || c == '\t' || c == '\r' || c == '\n'; }

char const* PassDigits(char const* text) {
    bool point = false;
    // A second point ends the number: "1.2.3" is passed as far as "1.2", and ".3" is left over.
    for (; IsDigit(*text) || (*text == '.' && !point); ++text) point |= *text == '.';
    return text;
}
}  // namespace

float ReadNumber(char const* text) {
    // Made at the first call and kept, so that later calls share it.
    static locale_t const plain = newlocale(LC_ALL_MASK, "C", nullptr);
    return static_cast<float>(strtod_l(text, nullptr, plain));
}

float local_strtof(char const* text, char const** end) {
    char const* p = PassDigits(text + (*text == '+' || *text == '-'));
    if (*p == 'e' || *p == 'E') p = PassDigits(p + 1);
    *end = p;
    return ReadNumber(text);
}

std::vector<float> ReadNumberList(char const* text) {
    std::vector<float> numbers;
    while (*text && numbers.size() < kLongestList) {
        while (IsSeparator(*text)) ++text;
        char const* end = text;
        float const number = local_strtof(text, &end);
        // A number without characters would leave the loop standing still: "5 3x" ends here with 5
        // and 3.
        if (end == text && *text) break;
        numbers.push_back(number);
        text = end;
    }
    return numbers;
}

int ReadInteger(char const* text) {
    // Clamped before the cast: where long has 64 bits, "3000000000" gives 2147483647 and does not
    // wrap. Text without digits gives 0.
    return static_cast<int>(std::clamp<long>(std::strtol(text, nullptr, 10), std::numeric_limits<int>::min(),
                                             std::numeric_limits<int>::max()));
}

std::vector<std::string> Pieces(std::string const& text, char const* delimiters) {
    boost::tokenizer const pieces(text, boost::char_separator<char>(delimiters));
    return {pieces.begin(), pieces.end()};
}

std::string WithoutLineBreaks(char const* text) {
    std::string line = text;
    std::erase_if(line, [](char c) { return c == '\t' || c == '\n' || c == '\r'; });
    return line;
}
