/*
 * Turns a numeric language id into a code such as "de_de" and gives it to the Localizer. Ids that
 * the table doesn't have, 0 among them, fall back to the language of the environment, and that
 * falls back to English. GetLanguageString reads the result back from the Localizer.
 */
#include "platform/core/ZKL/Language.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>
#include <string>
#include <string_view>

#include "platform/core/qelcore/Localizer.h"

namespace ZKL {
namespace {
struct Language {
    std::uint16_t language;
    std::uint16_t subLanguage;
    std::string_view code;
};

// The order matters where a language has two rows: the search by two letters takes the first, so
// Chinese without a known region becomes "zh_cn".
constexpr Language kLanguages[] = {
    {kLanguage_English, kSubLanguage_English_US, "en_us"},
    {kLanguage_Czech, kSubLanguage_Default, "cs_cz"},
    {kLanguage_German, kSubLanguage_German, "de_de"},
    {kLanguage_Spanish, kSubLanguage_Spanish, "es_es"},
    {kLanguage_French, kSubLanguage_French, "fr_fr"},
    {kLanguage_Italian, kSubLanguage_Italian, "it_it"},
    {kLanguage_Japanese, kSubLanguage_Default, "ja_jp"},
    {kLanguage_Korean, kSubLanguage_Korean, "ko_kr"},
    {kLanguage_Dutch, kSubLanguage_Dutch, "nl_nl"},
    {kLanguage_Polish, kSubLanguage_Default, "pl_pl"},
    {kLanguage_Portuguese, kSubLanguage_Portuguese_Brazilian, "pt_br"},
    {kLanguage_Russian, kSubLanguage_Default, "ru_ru"},
    {kLanguage_Swedish, kSubLanguage_Swedish, "sv_se"},
    {kLanguage_Turkish, kSubLanguage_Default, "tr_tr"},
    {kLanguage_Chinese, kSubLanguage_Chinese_Simplified, "zh_cn"},
    {kLanguage_Chinese, kSubLanguage_Chinese_Traditional, "zh_tw"},
};

// The environment's, for example "de_AT.UTF-8"; English when we don't have it.
std::string_view SystemLanguage() {
    std::string_view name;
    // The first variable that is set and not empty wins, so LC_ALL goes before LC_MESSAGES and
    // LANG.
    for (char const* variable : {"LC_ALL", "LC_MESSAGES", "LANG"})
        if (char const* value = std::getenv(variable); value && *value && name.empty()) name = value;
    // Has to come before the search, which looks at the language alone and would find "zh_cn".
    if (name.starts_with("zh_TW") || name.starts_with("zh_HK")) return "zh_tw";
    auto const found = std::find_if(std::begin(kLanguages), std::end(kLanguages), [&](Language const& language) {
        // "de_AT.UTF-8" is cut at the "_" to "de" and finds "de_de". "C.UTF-8" gives "C", which no
        // row has, and an empty name finds none either: both end as "en_us".
        return name.substr(0, name.find_first_of("_.@")) == language.code.substr(0, 2);
    });
    return found == std::end(kLanguages) ? "en_us" : found->code;
}
}  // namespace

void SetLanguage(std::uint16_t languageID) {
    auto const found = std::find_if(std::begin(kLanguages), std::end(kLanguages), [&](Language const& language) {
        // The shift binds tighter than the "|". Simplified Chinese is 4 | 2 << 10 = 2052,
        // traditional 4 | 1 << 10 = 1028.
        return languageID == (language.language | language.subLanguage << 10);
    });
    auto const code = found == std::end(kLanguages) ? SystemLanguage() : found->code;
    qelcore::config::Localizer::SetLanguage(qelcore::UTF8String(code));
}

qelcore::UTF16String GetLanguageString() { return qelcore::utility::UTF8to16(qelcore::config::Localizer::Language()); }
}  // namespace ZKL
