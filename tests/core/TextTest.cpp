/*
 * Checks the text helpers against tables of inputs and expected results: conversion between UTF-8
 * and UTF-16, cutting, replacing, reading and writing numbers, comparing and splitting. File names
 * need not be valid UTF-8, so the conversion has to bring back the same bytes even from broken
 * input. Two of the tests build a German locale first, because its decimal comma and its own
 * sorting could otherwise leak into the results.
 */
#include "platform/core/qelcore/Text.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <clocale>
#include <cstdint>
#include <cstdlib>
#include <limits>

#include "tests/support/Clips.h"
#include "tests/support/TestFolders.h"

using namespace qelcore;
using namespace qelcore::utility;

namespace {
// The locale is made in the folder: few machines have it.
void MakeGermanUser(support::TempFolder const& folder) {
    support::RunProgram({"localedef", "-i", "de_DE", "-f", "UTF-8", folder / "de_DE.UTF-8"});
    setenv("LOCPATH", folder.Path().c_str(), 1);
    setenv("LC_ALL", "de_DE.UTF-8", 1);
}

TEST(Text, BytesSurviveTheWayThroughUtf16) {
    struct Case {
        std::string bytes;
        std::u16string text;
    };
    // A byte that is not part of valid UTF-8 becomes the single unit 0xDC00 plus the byte: 0xE9
    // turns into 0xDCE9. Valid text never holds such a unit without a high surrogate before it, so
    // the way back is unambiguous.
    Case const cases[] = {
        {"", u""},
        {"clip.mov", u"clip.mov"},
        {"\xC3\xA4\xE2\x82\xAC\xF0\x9F\x8E\xAC", u"ä€🎬"},
        {std::string("a\0b", 3), std::u16string(u"a\0b", 3)},
        {"caf\xE9.mov", u"caf\xDCE9.mov"},                  // Latin-1
        {"\xC0\xAF", u"\xDCC0\xDCAF"},                      // overlong "/"
        {"\xE0\x80\xAF", u"\xDCE0\xDC80\xDCAF"},            // likewise
        {"\xED\xA0\x80", u"\xDCED\xDCA0\xDC80"},            // a surrogate
        {"\xF4\x90\x80\x80", u"\xDCF4\xDC90\xDC80\xDC80"},  // above the last character
        {"\xF0\x9F\x8E", u"\xDCF0\xDC9F\xDC8E"},            // cut off
        {"\xF0\x9F\x8E\xAC\xAC", u"🎬\xDCAC"},               // a stray byte after a pair
        {"\xE2\x82/\xFF", u"\xDCE2\xDC82/\xDCFF"},
    };
    for (auto const& [bytes, text] : cases) {
        EXPECT_EQ(UTF8to16(bytes), text);
        EXPECT_EQ(UTF16to8(text), bytes);
    }
    // what no bytes lead to: half a pair, and a unit that stands for an ASCII byte
    EXPECT_EQ(UTF16to8(u"a\xD83C"), "a\xEF\xBF\xBD");
    EXPECT_EQ(UTF16to8(u"\xD83Cz"), "\xEF\xBF\xBDz");
    // 0xDC2F would give back the byte 0x2F, a "/". Only bytes from 0x80 up are stored this way, so
    // it becomes the replacement character like any other half pair.
    EXPECT_EQ(UTF16to8(u"\xDC2F"), "\xEF\xBF\xBD");
}

TEST(Text, IsCutBetweenTwoLetters) {
    std::string_view const text = "a\xE2\x82\xAC\xF0\x9F\x8E\xAC";  // a€🎬
    // The index is the allowed length, the value the bytes that are kept. The letters end at 1, 4
    // and 8, so a limit of 7 still gives 4.
    std::size_t const lengths[] = {0, 1, 1, 1, 4, 4, 4, 4, 8, 8};
    for (std::size_t longest = 0; longest < std::size(lengths); ++longest)
        EXPECT_EQ(CutToLength(text, longest), text.substr(0, lengths[longest])) << longest;
}

TEST(Text, ReplacesMarkersInOnePass) {
    std::vector<UTF16String> const values{u"@1", u"two"};
    // The "@1" that comes in for @0 is not replaced again. @2 has no value and vanishes, while an
    // @ without a digit behind it stays.
    EXPECT_EQ(ReplaceInString(u"@0 and @1@1, @2, me@home @", values), u"@1 and twotwo, , me@home @");
}

TEST(Text, ReadsNumbers) {
    EXPECT_EQ(StringToNumber<long long>(u" \t-42#7"), -42);
    EXPECT_EQ(StringToNumber<long long>(u"+9223372036854775807"), std::numeric_limits<long long>::max());
    // One more than the largest value. A number that does not fit its type reads as 0; it is
    // neither clamped nor wrapped round, as 256 and -1 show below for smaller and unsigned types.
    EXPECT_EQ(StringToNumber<long long>(u"9223372036854775808"), 0);
    EXPECT_EQ(StringToNumber<int>(u"3000000000"), 0);
    EXPECT_EQ(StringToNumber<std::uint8_t>(u"256"), 0);
    EXPECT_EQ(StringToNumber<unsigned>(u"-1"), 0u);
    EXPECT_EQ(StringToNumber<double>(u"29.97 fps"), 29.97);
    EXPECT_EQ(StringToNumber<float>(u".5"), 0.5f);
    for (auto const* none : {u"", u" ", u"x1", u"+-5", u"--5", u"inf", u"nan", u"1e999"})
        EXPECT_EQ(StringToNumber<double>(none), 0) << UTF16to8(none);
}

TEST(Text, NumbersHaveAPointWhateverTheLocale) {
    support::TempFolder const folder;
    MakeGermanUser(folder);
    ASSERT_TRUE(std::setlocale(LC_ALL, ""));
    // Proves that the German locale is really in force; without it the checks below would pass for
    // nothing.
    ASSERT_EQ(std::strtod("0,5", nullptr), 0.5);

    EXPECT_EQ(StringToNumber<double>(u"0.5"), 0.5);
    EXPECT_EQ(NumberToString(4 / 3.0, 3), u"1.333");
    // A minus sign and 309 digits: a fixed buffer of ordinary size would not hold them.
    EXPECT_EQ(NumberToString(-1e308, 0).size(), 310u);
    UTF16OutputStream stream;
    // The uint8_t has to come out as the number 65, not as the letter A, and the last number
    // without the separators of thousands.
    stream << u"rate " << 0.0123 << u' ' << 1e7 << ' ' << std::uint8_t{65} << ' ' << std::int64_t{-1234567};
    EXPECT_EQ(stream.Text(), u"rate 0.0123 1e+07 65 -1234567");
}

TEST(Text, NaturalOrder) {
    support::TempFolder const folder;
    MakeGermanUser(folder);

    // Strictly ascending, without two equal entries. Runs of digits count as numbers, even those
    // too long for 64 bits, and "/" goes before ".", so that a folder's content stays together
    // ahead of files with a longer name.
    std::vector<UTF16String> const inOrder{
        u"",
        u"7",
        u"10",
        u"99999999999999999999998",
        u"99999999999999999999999",
        u"ähre",
        u"Bild 2",
        u"bild 10",
        u"img2",
        u"IMG2a",
        u"img10",
        u"img10b",
        u"take",
        u"take/9.mov",
        u"take.2.mov",
        u"take.10.mov",
        u"take.mov",
        u"take2/1.mov",
        u"take2.mov",
        u"take2b.mov",
        u"take 1.mov",
        u"takes.mov",
        u"Zebra",
    };
    // Each pair is compared in both directions and each text with itself, so an order that
    // contradicts itself fails too.
    for (std::size_t a = 0; a < inOrder.size(); ++a)
        for (std::size_t b = 0; b < inOrder.size(); ++b) {
            EXPECT_EQ(CaseInsensitive::NaturalStringLessThan(inOrder[a], inOrder[b]), a < b)
                << UTF16to8(inOrder[a]) << " : " << UTF16to8(inOrder[b]);
            EXPECT_EQ(CaseInsensitive::NaturalStringEquals(inOrder[a], inOrder[b]), a == b);
        }
    // Equal despite the case, the full-width zeros in front and the wide space.
    EXPECT_TRUE(CaseInsensitive::NaturalStringEquals(u"Ärger ００7", u"äRGER　7"));
    // Units that stand for different stray bytes must stay different, or two files would pass for
    // one.
    EXPECT_FALSE(CaseInsensitive::NaturalStringEquals(u"a\xDC80", u"a\xDC81"));
    // Two files that differ only so keep their places, however they came.
    for (auto const& [first, second] : {std::pair(u"Film.mov", u"film.mov"), {u"film02.mov", u"film2.mov"}}) {
        EXPECT_TRUE(CaseInsensitive::NaturalStringLessThan(first, second));
        EXPECT_FALSE(CaseInsensitive::NaturalStringLessThan(second, first));
    }
}

TEST(Text, TokenizerCutsAtEachDelimiter) {
    struct Case {
        std::u16string text;
        bool skip;
        std::vector<std::u16string> tokens;
        std::size_t count;
    };
    // NumTokens stops at the first empty piece, even when empty pieces are skipped: "a##c" counts
    // 1 but yields three tokens, and "a###c##" counts 1 but yields two. A delimiter at the very
    // end opens no further token.
    Case const cases[] = {
        {u"", false, {}, 0},
        {u"one", false, {u"one"}, 1},
        {u"a#b#c#", false, {u"a", u"b", u"c"}, 3},
        {u"a##c", false, {u"a", u"", u"c"}, 1},
        {u"#b", false, {u"", u"b"}, 0},
        {u"a###c##", true, {u"a", u"c"}, 1},
    };
    for (auto const& [text, skip, tokens, count] : cases) {
        Tokenizer tokenizer(text, u"#", skip);
        EXPECT_EQ(tokenizer.NumTokens(), count) << UTF16to8(text);
        std::vector<std::u16string> found;
        while (!tokenizer.AtEnd()) found.push_back(tokenizer.NextToken());
        EXPECT_EQ(found, tokens) << UTF16to8(text);
        // Reading past the end gives an empty text, so callers need AtEnd to tell it from an empty
        // token.
        EXPECT_EQ(tokenizer.NextToken(), u"");
    }
}
}  // namespace
