#pragma once

#include <map>
#include <set>
#include <string>

// The small CSS dialect of vector images: a rule is one line, and every declaration ends with ";". No comments, no
// at-rules, no lists or combinations of selectors. Bad text throws std::invalid_argument.
namespace StyleSheet {

struct CssSelector {
    enum Type : int { kElement = 0, kClass = 1, kId = 2 };

    static CssSelector parse(std::string const& text);
    static CssSelector CssClassSelector(std::string const& name);  // the bare name, without "."

    std::string typeToString() const;
    std::string toString() const;
    auto operator<=>(CssSelector const&) const = default;

    Type mType = kElement;
    std::string mName;
};

struct CssProperty {
    static CssProperty parse(std::string const& text);
    static CssProperty const& Empty();  // stands for a property that a rule does not have

    std::string toString() const;
    bool operator<(CssProperty const& other) const { return mName < other.mName; }

    std::string mName;
    std::string mValue;
};

// Sorted by name, one of each: the first stays.
class CssPropertySet : public std::set<CssProperty> {
public:
    static CssPropertySet parse(std::string const& text);

    std::string toString() const;
    CssProperty const& Find(char const* name) const;  // or CssProperty::Empty()
};

// One rule.
struct CssElement {
    static CssElement parse(std::string const& line);

    CssSelector mSelector;
    CssPropertySet mProperties;
};

// The rules of a style sheet in the order in which they were last given. Every selector has one rule at most, and every
// rule has properties.
class CssDocument {
public:
    // Rules of the same selector become one, and the earliest value of each property stays.
    static CssDocument parse(std::string const& text);
    // A rule takes the place of an earlier one of the same selector. For the caller to delete.
    static CssDocument* parseP(std::string const& text);

    void Replace(CssElement rule);  // a rule without properties only removes
    void Replace(CssDocument const& rules);
    void Remove(CssSelector const& selector);
    void Clear() { *this = {}; }

    std::map<unsigned, CssElement> const& Rules() const { return mRules; }  // by place
    CssElement getElement(CssSelector const& selector) const;               // without properties when there is none

private:
    void Merge(CssElement rule);

    std::map<unsigned, CssElement> mRules;
    std::map<CssSelector, unsigned> mPlaces;
    unsigned mNextPlace = 0;
};

}  // namespace StyleSheet
