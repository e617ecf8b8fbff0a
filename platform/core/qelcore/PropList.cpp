/*
 * Keeps named texts and named inner lists, and saves and loads them as XML. Both stand in the
 * order in which they were added and are searched from the front. Numbers are kept as text, which
 * ReadNumber and NumberText convert. Save turns the tree into nodes with Write. Load checks the
 * file's size, builds a separate list with Read under limits of depth and number, and takes it
 * over only when all of it was read.
 */
#include "platform/core/qelcore/PropList.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdint>
#include <filesystem>
#include <pugixml.hpp>
#include <sstream>
#include <system_error>

namespace qelcore::proplist {
namespace {
template <class Pairs> auto FindName(Pairs& pairs, std::string_view name) {
    return std::find_if(pairs.begin(), pairs.end(), [&](auto const& pair) { return pair.first == name; });
}

// The whole text as a number: "12 px" is none.
template <class Number> bool ReadNumber(UTF8String const* text, Number& value) {
    // Read into a variable of its own, so value keeps what the caller put there when the text is
    // no number. from_chars accepts neither a space nor a plus sign in front; for an int, "12.5"
    // stops at the point and fails.
    Number read{};
    if (!text) return false;
    auto const end = text->data() + text->size();
    auto const result = std::from_chars(text->data(), end, read);
    // For a float, from_chars takes "inf" and "nan" as well, which isfinite refuses.
    if (result.ec != std::errc{} || result.ptr != end || !std::isfinite(static_cast<double>(read))) return false;
    value = read;
    return true;
}

template <class Number> UTF8String NumberText(Number number) {
    char buffer[32];
    // This is the shortest text that gives the same number back, whatever the locale: 0.1f becomes
    // "0.1".
    return {buffer, std::to_chars(std::begin(buffer), std::end(buffer), number).ptr};
}
}  // namespace

// The inner lists are copied too, down to the deepest, so the two trees share nothing.
PropList::PropList(PropList const& other) : mValues(other.mValues) {
    for (auto const& [name, list] : other.mLists) mLists.emplace_back(name, std::make_unique<PropList>(*list));
}

// The copy is made for the parameter, before this list changes, so even one of its own inner lists
// can be assigned to it.
PropList& PropList::operator=(PropList other) noexcept {
    mValues.swap(other.mValues);
    mLists.swap(other.mLists);
    return *this;
}

PropList* PropList::FindSubList(std::string_view name) {
    auto const found = FindName(mLists, name);
    return found == mLists.end() ? nullptr : found->second.get();
}

PropList const* PropList::FindSubList(std::string_view name) const {
    return const_cast<PropList*>(this)->FindSubList(name);
}

PropList* PropList::GetOrCreateSubList(std::string_view name) {
    if (auto* list = FindSubList(name)) return list;
    // The list lies behind a pointer of its own, so the result stays valid when mLists grows.
    return mLists.emplace_back(name, std::make_unique<PropList>()).second.get();
}

UTF8String const* PropList::Find(std::string_view key) const {
    auto const found = FindName(mValues, key);
    return found == mValues.end() ? nullptr : &found->second;
}

bool PropList::GetIntValue(std::string_view key, int& value) const { return ReadNumber(Find(key), value); }
bool PropList::GetFloatValue(std::string_view key, float& value) const { return ReadNumber(Find(key), value); }

bool PropList::GetStringValue(std::string_view key, UTF8String& value) const {
    auto const* text = Find(key);
    if (text) value = *text;
    return text;
}

void PropList::SetIntValue(std::string_view key, int value) { SetStringValue(key, NumberText(value)); }
void PropList::SetFloatValue(std::string_view key, float value) { SetStringValue(key, NumberText(value)); }

void PropList::SetStringValue(std::string_view key, UTF8String const& value) {
    // A key that is already there keeps its place and takes the new value.
    auto const found = FindName(mValues, key);
    if (found == mValues.end())
        mValues.emplace_back(key, value);
    else
        found->second = value;
}

std::vector<UTF8String> PropList::Keys() const {
    std::vector<UTF8String> keys;
    for (auto const& [key, value] : mValues) keys.push_back(key);
    return keys;
}

std::vector<UTF8String> PropList::SubListNames() const {
    std::vector<UTF8String> names;
    for (auto const& [name, list] : mLists) names.push_back(name);
    return names;
}

namespace {
constexpr std::uintmax_t kLargestFile = 64 << 20;
// far more than anybody saves, and few enough for functions that call themselves for each level
constexpr int kDeepestNesting = 500;
// Also far more than anybody saves. Each is looked for among those before it.
constexpr int kMostEntries = 20'000;

void Write(PropList const& list, pugi::xml_node node) {
    for (auto const& key : list.Keys()) {
        UTF8String text;
        list.GetStringValue(key, text);
        auto value = node.append_child("Value");
        value.append_attribute("name") = key.c_str();
        value.append_attribute("text") = text.c_str();
    }
    for (auto const& name : list.SubListNames()) {
        auto child = node.append_child("List");
        child.append_attribute("name") = name.c_str();
        Write(*list.FindSubList(name), child);
    }
}

// false when it is too deep or has too many entries
bool Read(PropList& list, pugi::xml_node node, int levels, int& entries) {
    // The root takes one of the 500 levels, so 499 lists may lie within each other below it.
    if (levels == 0) return false;
    for (auto const value : node.children("Value")) {
        // One count serves the whole tree, values and lists together: entry 20,001 brings it to -1
        // and ends the loading.
        if (--entries < 0) return false;
        list.SetStringValue(value.attribute("name").value(), value.attribute("text").value());
    }
    for (auto const child : node.children("List")) {
        // Lists with the same name are merged into one; of values with the same name the later
        // wins.
        auto* const inner = --entries < 0 ? nullptr : list.GetOrCreateSubList(child.attribute("name").value());
        if (!inner || !Read(*inner, child, levels - 1, entries)) return false;
    }
    return true;
}
}  // namespace

void PropList::Save(filesupport::File const& file) const {
    pugi::xml_document document;
    Write(*this, document.append_child("PropList"));
    std::ostringstream xml;
    document.save(xml, "  ", pugi::format_default, pugi::encoding_utf8);
    filesupport::SafeSave::Write(file, xml.view());
}

bool PropList::Load(filesupport::File const& file) {
    auto const path = utility::UTF16to8(file.FullPath());
    std::error_code error;
    // When the size cannot be read, file_size gives the largest number there is, which is refused
    // as too large.
    if (!std::filesystem::is_regular_file(path, error) || std::filesystem::file_size(path, error) > kLargestFile)
        return false;
    pugi::xml_document document;
    if (!document.load_file(path.c_str(), pugi::parse_default, pugi::encoding_utf8)) return false;
    auto const root = document.child("PropList");
    PropList loaded;
    int entries = kMostEntries;
    if (!root || !Read(loaded, root, kDeepestNesting, entries)) return false;
    *this = std::move(loaded);
    return true;
}
}  // namespace qelcore::proplist
