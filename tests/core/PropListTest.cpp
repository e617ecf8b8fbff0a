/*
 * Checks that property lists survive the way through an XML file, convert their texts strictly to
 * numbers and refuse damaged files without losing what they hold. Values are set, saved to
 * panel.xml and loaded into a second list, or the file is written by hand and then loaded. Values
 * and sub lists are kept apart, and both keep the order in which they were added.
 */
#include "platform/core/qelcore/PropList.h"

#include <gtest/gtest.h>

#include <functional>
#include <limits>

#include "tests/support/TestFolders.h"

using qelcore::filesupport::File;
using qelcore::proplist::PropList;

namespace {
struct PropLists : testing::Test {
    support::TempFolder folder;
    // Built from folder, so it has to be declared after it: members are initialised in the order
    // of their declaration.
    File file{qelcore::utility::UTF8to16(folder / "panel.xml")};
};

TEST_F(PropLists, ComeBackFromTheirFile) {
    // XML readers turn \r\n into \n, and XML 1.0 forbids the character 1; FF is never valid UTF-8.
    // Saving has to encode them, or they would not come back the same.
    std::string const text = "a <b> & \"c\" 'd'\r\n\t \x01 ä\xFF ";
    PropList saved;
    saved.SetFloatValue("width", 1234.567f);
    saved.SetIntValue("index", std::numeric_limits<int>::min());
    saved.SetStringValue("a name/with.all &\"<>", text);
    saved.SetStringValue("blank", " ");
    saved.SetStringValue("empty", "");
    saved.GetOrCreateSubList("outer")->GetOrCreateSubList("inner")->SetIntValue("index", 7);
    // The type of a value may change. Setting it again replaces it in place, so "width" stays
    // first and appears once among the keys.
    saved.SetIntValue("width", 12);
    saved.SetFloatValue("width", 1234.567f);
    saved.Save(file);

    PropList loaded;
    // Loading replaces the content: "old" is missing from the keys below.
    loaded.SetIntValue("old", 1);
    ASSERT_TRUE(loaded.Load(file));
    EXPECT_EQ(loaded.Keys(), (std::vector<std::string>{"width", "index", "a name/with.all &\"<>", "blank", "empty"}));
    EXPECT_EQ(loaded.SubListNames(), std::vector<std::string>{"outer"});
    float width = 0;
    int index = 0;
    std::string string, blank, empty = "x";
    EXPECT_TRUE(loaded.GetFloatValue("width", width));
    EXPECT_TRUE(loaded.GetIntValue("index", index));
    EXPECT_TRUE(loaded.GetStringValue("a name/with.all &\"<>", string));
    EXPECT_TRUE(loaded.GetStringValue("blank", blank));
    EXPECT_TRUE(loaded.GetStringValue("empty", empty));
    EXPECT_EQ(width, 1234.567f);
    EXPECT_EQ(index, std::numeric_limits<int>::min());
    EXPECT_EQ(string, text);
    EXPECT_EQ(blank, " ");
    EXPECT_EQ(empty, "");

    PropList copy = loaded;
    // A copy has sub lists of its own, so the 8 must not show up in the list it came from.
    copy.FindSubList("outer")->FindSubList("inner")->SetIntValue("index", 8);
    EXPECT_TRUE(loaded.FindSubList("outer")->FindSubList("inner")->GetIntValue("index", index));
    EXPECT_EQ(index, 7);
    // The search looks at the list's direct sub lists and does not find "inner" below "outer".
    EXPECT_EQ(loaded.FindSubList("inner"), nullptr);
}

TEST_F(PropLists, WhatIsNoNumberKeepsTheVariable) {
    PropList list;
    // The whole text must be a number within the range of int: "12 px" has a rest, and 99999999999
    // is too large. The variable keeps its 5, so callers can set their default beforehand.
    for (auto const* text : {"", "x", "12 px", "1e99", "nan", "inf", "99999999999"}) {
        list.SetStringValue("value", text);
        int number = 5;
        EXPECT_FALSE(list.GetIntValue("value", number)) << text;
        EXPECT_EQ(number, 5);
    }
    // A comma is no decimal point, whatever the locale, and 1e99 is beyond the range of float.
    for (auto const* text : {"", "x", "12,5", "1e99", "nan", "inf"}) {
        list.SetStringValue("value", text);
        float number = 5;
        EXPECT_FALSE(list.GetFloatValue("value", number)) << text;
        EXPECT_EQ(number, 5);
    }
}

TEST_F(PropLists, DamagedFilesChangeNothing) {
    auto const repeated = [](int count, std::string const& text) {
        std::string all;
        for (int i = 0; i < count; ++i) all += text;
        return all;
    };
    // Settings that came with an account would freeze every start.
    std::string endless = "<PropList>";
    // The names all differ. A reader that compares each with those before it would need about 45
    // billion comparisons for 300,000 of them, so Load has to refuse such a file.
    for (int i = 0; i < 300'000; ++i) endless += "<Value name='" + std::to_string(i) + "'/>";
    // The cases go from files cut off at various places and a wrong root to 200,000 nested lists,
    // which could use up the stack of a reader that calls itself for each level.
    std::string const files[] = {
        "",
        "no XML",
        "<PropList><Value name=\"a\" text=\"b\"/>",
        "<Other/>",
        "<PropList><Value name=\"a",
        "<PropList><!-- ",
        "<?xml",
        "<",
        "<PropList>" + repeated(200'000, "<List>") + repeated(200'000, "</List>") + "</PropList>",
        endless + "</PropList>",
    };
    PropList list;
    list.SetIntValue("kept", 1);
    // At this point the file does not exist yet; a missing file fails like a damaged one.
    EXPECT_FALSE(list.Load(file));
    for (auto const& bytes : files) {
        support::WriteFile(folder / "panel.xml", bytes);
        EXPECT_FALSE(list.Load(file)) << bytes.substr(0, 60);
        // Some of these files break off after a valid beginning, and even then nothing of them may
        // reach the list.
        EXPECT_EQ(list.Keys(), std::vector<std::string>{"kept"});
    }
    support::WriteFile(
        folder / "panel.xml",
        "<!DOCTYPE a [<!ENTITY b SYSTEM 'file:///etc/passwd'>]><PropList><!-- by hand -->\n<Value name='a' text='&b;'/>"
        "<List name='a'/></PropList>");
    // The document type and the comment are passed over. The entity declared there is not
    // resolved, so its reference stays in the text as the three characters "&b;".
    EXPECT_TRUE(list.Load(file));
    // A value and a sub list may share the name "a" without one replacing the other.
    EXPECT_NE(list.FindSubList("a"), nullptr);
    std::string text;
    EXPECT_TRUE(list.GetStringValue("a", text));
    EXPECT_EQ(text, "&b;");
}
}  // namespace
