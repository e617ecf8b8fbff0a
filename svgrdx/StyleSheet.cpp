/*
 * Parses CSS rules and keeps them in the order in which they came. A document's text is split into
 * lines, CssElement::parse cuts each line at its braces, and CssSelector and CssPropertySet read
 * the two sides. CssDocument holds the rules in mRules under a rising place number, and mPlaces
 * finds the place of a selector. Replace and Remove change both maps together, so a selector has
 * at most one rule.
 */
#include "svgrdx/StyleSheet.h"

#include <boost/algorithm/string/trim.hpp>
#include <memory>
#include <stdexcept>

#include "svgrdx/Reading.h"

namespace StyleSheet {
namespace {
constexpr auto kNone = std::string::npos;

std::string Trimmed(std::string const& text) { return boost::algorithm::trim_copy(text, std::locale::classic()); }
}  // namespace

CssSelector CssSelector::parse(std::string const& text) {
    std::string const name = Trimmed(text);
    if (name.empty()) throw std::invalid_argument("empty CSS selector");
    // The mark goes into the type and is cut from the name: ".a" is the class "a". toString puts
    // it back.
    if (name[0] == '.') return {kClass, name.substr(1)};
    if (name[0] == '#') return {kId, name.substr(1)};
    return {kElement, name};
}

CssSelector CssSelector::CssClassSelector(std::string const& name) {
    if (name.empty()) throw std::invalid_argument("empty CSS selector");
    return {kClass, name};
}

std::string CssSelector::typeToString() const {
    switch (mType) {
        case kElement: return "";
        case kClass: return ".";
        case kId: return "#";
    }
    throw std::runtime_error("Bad CssSelector type");
}

std::string CssSelector::toString() const { return typeToString() + mName; }

CssProperty CssProperty::parse(std::string const& text) {
    auto const colon = text.find(':');
    if (colon == kNone || colon + 1 == text.size()) throw std::invalid_argument("value not found");
    auto const end = text.find(';', colon);
    // Without a semicolon `end` is npos, and the count still reaches past the text, so substr
    // takes all the rest.
    return {Trimmed(text.substr(0, colon)), Trimmed(text.substr(colon + 1, end - (colon + 1)))};
}

// One shared object, so that Find can return a reference even when it finds nothing.
CssProperty const& CssProperty::Empty() {
    static CssProperty const empty;
    return empty;
}

std::string CssProperty::toString() const { return mName + ": " + mValue + ";"; }

CssPropertySet CssPropertySet::parse(std::string const& text) {
    CssPropertySet properties;
    std::size_t start = 0;
    for (auto end = text.find(';'); end != kNone; end = text.find(';', start)) {
        auto property = CssProperty::parse(text.substr(start, end - start));
        // Empty values are left out, so Find answers for "fill: ;" as if there were no fill.
        if (!property.mValue.empty()) properties.insert(std::move(property));
        start = end + 1;
    }
    return properties;
}

std::string CssPropertySet::toString() const {
    std::string text;
    for (auto const& property : *this) text += property.toString() + " ";
    return text;
}

CssProperty const& CssPropertySet::Find(char const* name) const {
    // Looks up with a property that has only a name. Callers tell a missing one by its empty
    // value.
    auto const found = find(CssProperty{name, {}});
    return found == end() ? CssProperty::Empty() : *found;
}

CssElement CssElement::parse(std::string const& line) {
    auto const open = line.find('{');
    auto const close = line.find('}');
    auto const start = open == kNone ? 0 : open + 1;
    // A closing brace before the opening one is ignored. In ".a { fill: red; }" start is 4 and end
    // 16, which leaves "fill: red;" after trimming.
    auto const end = close == kNone || close < start ? line.size() : close;
    auto selector = CssSelector::parse(line.substr(0, open));
    return {std::move(selector), CssPropertySet::parse(Trimmed(line.substr(start, end - start)))};
}

CssDocument CssDocument::parse(std::string const& text) {
    CssDocument document;
    for (auto const& line : Pieces(text, "\n")) document.Merge(CssElement::parse(line));
    return document;
}

// The caller owns the result; until then the unique_ptr frees it if a line throws. A later rule
// replaces an earlier one here, where parse combines them.
CssDocument* CssDocument::parseP(std::string const& text) {
    auto document = std::make_unique<CssDocument>();
    for (auto const& line : Pieces(text, "\n")) document->Replace(CssElement::parse(line));
    return document.release();
}

void CssDocument::Merge(CssElement rule) {
    if (auto const found = mPlaces.find(rule.mSelector); found != mPlaces.end()) {
        auto earlier = std::move(mRules[found->second].mProperties);
        earlier.merge(rule.mProperties);
        rule.mProperties = std::move(earlier);
    }
    // The combined rule gets a new place at the end. ".a{fill:red;}", ".b{fill:red;}" and
    // ".a{stroke:blue;}" leave ".b" first and then ".a" with both declarations. The old entry,
    // emptied by the move, is removed on the way.
    Replace(std::move(rule));
}

void CssDocument::Replace(CssElement rule) {
    // Removing first means that a selector already known also moves to the end, behind the rules
    // that came in between.
    Remove(rule.mSelector);
    if (rule.mProperties.empty()) return;
    mPlaces[rule.mSelector] = mNextPlace;
    mRules[mNextPlace++] = std::move(rule);
}

void CssDocument::Replace(CssDocument const& rules) {
    for (auto const& [place, rule] : rules.mRules) Replace(rule);
}

void CssDocument::Remove(CssSelector const& selector) {
    auto const found = mPlaces.find(selector);
    if (found == mPlaces.end()) return;
    // The rule goes first, since erasing from mPlaces ends the iterator that holds its place.
    mRules.erase(found->second);
    mPlaces.erase(found);
}

CssElement CssDocument::getElement(CssSelector const& selector) const {
    auto const found = mPlaces.find(selector);
    // `at` finds the rule because both maps change together. An unknown selector gives a rule
    // without declarations.
    return found == mPlaces.end() ? CssElement{selector, {}} : mRules.at(found->second);
}

}  // namespace StyleSheet
