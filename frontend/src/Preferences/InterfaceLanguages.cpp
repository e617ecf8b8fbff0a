#include "frontend/src/Preferences/InterfaceLanguages.h"

#include "platform/core/ZKL/Language.h"
#include "platform/encoding/foundation/Preferences.h"

namespace RWT::Frontend {
using namespace ZKL;

namespace {
constexpr std::uint16_t ID(std::uint16_t language, std::uint16_t subLanguage) {
    return std::uint16_t(language | subLanguage << 10);
}
}  // namespace

std::array<InterfaceLanguage, 16> const kInterfaceLanguages{{
    {"en_us", ID(kLanguage_English, kSubLanguage_English_US)},
    {"cs_cz", ID(kLanguage_Czech, kSubLanguage_Default)},
    {"de_de", ID(kLanguage_German, kSubLanguage_German)},
    {"es_es", ID(kLanguage_Spanish, kSubLanguage_Spanish)},
    {"fr_fr", ID(kLanguage_French, kSubLanguage_French)},
    {"it_it", ID(kLanguage_Italian, kSubLanguage_Italian)},
    {"ja_jp", ID(kLanguage_Japanese, kSubLanguage_Default)},
    {"ko_kr", ID(kLanguage_Korean, kSubLanguage_Korean)},
    {"nl_nl", ID(kLanguage_Dutch, kSubLanguage_Dutch)},
    {"pl_pl", ID(kLanguage_Polish, kSubLanguage_Default)},
    {"pt_br", ID(kLanguage_Portuguese, kSubLanguage_Portuguese_Brazilian)},
    {"ru_ru", ID(kLanguage_Russian, kSubLanguage_Default)},
    {"sv_se", ID(kLanguage_Swedish, kSubLanguage_Swedish)},
    {"tr_tr", ID(kLanguage_Turkish, kSubLanguage_Default)},
    {"zh_cn", ID(kLanguage_Chinese, kSubLanguage_Chinese_Simplified)},
    {"zh_tw", ID(kLanguage_Chinese, kSubLanguage_Chinese_Traditional)},
}};

std::uint16_t GetLanguageIDFromPref() {
    std::int32_t const index = foundation::CPreferences::GetOr(sLanguagePrefKey);
    std::size_t const entry = std::size_t(index - kFirstLanguage);
    return index >= kFirstLanguage && entry < kInterfaceLanguages.size() ? kInterfaceLanguages[entry].id : 0;
}

}  // namespace RWT::Frontend
