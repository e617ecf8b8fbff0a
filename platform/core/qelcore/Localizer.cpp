/*
 * Looks up the text for a key in one table for the whole process. SetLanguage fills the table from
 * the language's file. ZString takes the translation by the key's path, or else the English text
 * within the key, then turns "^n" into line breaks and puts in the values last. The table has no
 * lock, so it must be filled before other threads ask.
 */
#include "platform/core/qelcore/Localizer.h"

#include <fstream>
#include <string>
#include <unordered_map>
#include <utility>

namespace qelcore {
namespace {
constexpr std::u16string_view kKeyStart = u"$$$/";

constexpr char const* kLanguageOfCode = "en_us";

struct Texts {
    UTF8String language = kLanguageOfCode;
    filesupport::Dir resources;
    std::unordered_map<UTF16String, UTF16String> byPath;
};

// Never deleted, so destructors of statics can still ask for texts.
Texts& TheTexts() {
    static auto& texts = *new Texts;
    return texts;
}

std::string FileOf(UTF8String const& language, filesupport::Dir const& resources) {
    return utility::UTF16to8(resources.FullPath()) + "/texts/" + language + ".txt";
}

// A missing file gives an empty table, and then the English texts of the keys are used. Only the
// first "=" divides: "$$$/A/B=x=y" gives "x=y" for "$$$/A/B". Of two lines with the same path the
// later wins.
std::unordered_map<UTF16String, UTF16String> ReadTexts(filesupport::Dir const& resources, UTF8String const& language) {
    std::unordered_map<UTF16String, UTF16String> texts;
    std::ifstream lines(FileOf(language, resources));
    for (std::string line; std::getline(lines, line);) {
        if (line.ends_with('\r')) line.pop_back();
        auto const equals = line.find('=');
        if (line.starts_with("$$$/") && equals != line.npos)
            texts[utility::UTF8to16(line.substr(0, equals))] = utility::UTF8to16(line.substr(equals + 1));
    }
    return texts;
}

UTF16String WithLineBreaks(std::u16string_view text) {
    UTF16String result;
    for (std::size_t at = 0; at < text.size(); ++at) {
        bool const lineBreak = text.substr(at, 2) == u"^n";
        result += lineBreak ? u'\n' : text[at];
        // Steps over the "n" as well.
        at += lineBreak;
    }
    return result;
}

UTF16String TextOfKey(std::u16string_view key) {
    auto const equals = key.find(u'=');
    auto const path = key.substr(0, equals);
    auto const& translated = TheTexts().byPath;
    if (auto const found = translated.find(UTF16String(path)); found != translated.end())
        return WithLineBreaks(found->second);
    // Without "=" the last part of the path has to do: "$$$/File/Open" gives "Open".
    return WithLineBreaks(equals == key.npos ? path.substr(path.rfind(u'/') + 1) : key.substr(equals + 1));
}

UTF16String TextOf(std::u16string_view text) {
    if (text.starts_with(kKeyStart)) return TextOfKey(text);
    if (text.starts_with(u'(') && text.ends_with(u')') && text.substr(1).starts_with(kKeyStart))
        return u'(' + TextOfKey(text.substr(1, text.size() - 2)) + u')';
    return UTF16String(text);
}
}  // namespace

UTF16String ZString(std::u16string_view key, std::vector<UTF16String> const& values) {
    auto text = TextOf(key);
    // The values come after the line breaks are made, so a file name with "^n" in it gets none.
    return values.empty() ? text : utility::ReplaceInString(text, values);
}

UTF16String ZString(std::string_view key, std::vector<UTF16String> const& values) {
    return ZString(utility::UTF8to16(key), values);
}
}  // namespace qelcore

namespace qelcore::config::Localizer {
void SetLanguage(UTF8String const& code, filesupport::Dir const& resources) {
    TheTexts() = {code, resources, ReadTexts(resources, code)};
}
UTF8String const& Language() { return TheTexts().language; }
bool HasTexts(UTF8String const& code) {
    return code == kLanguageOfCode || std::ifstream(FileOf(code, TheTexts().resources)).good();
}
}  // namespace qelcore::config::Localizer
