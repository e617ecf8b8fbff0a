/*
 * Checks the reader of style sheets by printing the rules it found back as text, or the message if
 * it refused. The same texts go through parse and parseP, which agree on single rules but differ
 * when a selector comes again: the first merges, the second replaces.
 */
#include <gtest/gtest.h>

#include <memory>
#include <stdexcept>

#include "svgrdx/StyleSheet.h"

using namespace StyleSheet;

namespace {
std::string Print(CssDocument const& css) {
    std::string text;
    for (auto const& [place, rule] : css.Rules())
        text += rule.mSelector.toString() + " { " + rule.mProperties.toString() + "} ";
    return text;
}

// Takes the reading as a function so that it runs inside the try. Rules and messages come back as
// the same kind of text, and one table can hold both.
template <class Parse> std::string PrintOrMessage(Parse parse) {
    try {
        return Print(parse());
    } catch (std::invalid_argument const& error) {
        return error.what();
    }
}

std::string Merged(std::string const& text) {
    return PrintOrMessage([&] { return CssDocument::parse(text); });
}
std::string Replaced(std::string const& text) {
    // The caller owns what parseP returns. The document is copied out before the pointer deletes
    // it at the end of the statement.
    return PrintOrMessage([&] { return *std::unique_ptr<CssDocument>(CssDocument::parseP(text)); });
}
}  // namespace

TEST(StyleSheets, KnowOneRuleALine) {
    struct {
        char const* text;
        char const* rules;
    } const texts[] = {
        {"\n\n", ""},
        {".a { fill: red; }", ".a { fill: red; } "},
        {"#a{stroke:none;fill:#fff;}\r\n", "#a { fill: #fff; stroke: none; } "},
        {".a { fill: red; stroke: blue }", ".a { fill: red; } "},
        {".a { fill: red }\nb {}", ""},
        {".a { fill: red; fill: blue; }", ".a { fill: red; } "},
        {".a { fill: ; x;y: z; }", "value not found"},
        {".a { fill red; }", "value not found"},
        {".a { fill:; }", "value not found"},
        {".a { fill: red;; }", "value not found"},
        {"{ fill red; }", "empty CSS selector"},
        {".a { fill: red; }\n  ", "empty CSS selector"},
        {".a { fill: red; }\r\n\r\n", "empty CSS selector"},
        {"p { fill: red; } q { fill: blue; }", "p { fill: red; } "},
        {".a {\nfill: red;\n}", "fill: red; { fill: red; } "},
        {". { fill: red; }", ". { fill: red; } "},
    };
    for (auto const& text : texts) {
        EXPECT_EQ(Merged(text.text), text.rules) << text.text;
        EXPECT_EQ(Replaced(text.text), text.rules) << text.text;
    }
}

TEST(StyleSheets, OfAnImageMergeRulesAndOfTheToolkitReplaceThem) {
    char const* const text = ".a { fill: red; }\n.b { fill: green; }\n.a { fill: blue; stroke: black; }\n#a { x: y; }";
    // In both results .a comes behind .b, where it was last mentioned. Merging keeps the first
    // fill, red, and adds only the stroke; replacing takes the later rule whole.
    EXPECT_EQ(Merged(text), ".b { fill: green; } .a { fill: red; stroke: black; } #a { x: y; } ");
    EXPECT_EQ(Replaced(text), ".b { fill: green; } .a { fill: blue; stroke: black; } #a { x: y; } ");
    EXPECT_EQ(Merged(".a { fill: red; }\n.a {}"), ".a { fill: red; } ");
    // An empty rule replaces too, and so removes the earlier one, while merging it changes
    // nothing.
    EXPECT_EQ(Replaced(".a { fill: red; }\n.a {}"), "");
}
