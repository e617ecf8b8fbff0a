#pragma once

#include <array>
#include <cstdint>

#include "platform/encoding/foundation/PreferenceKeys.h"

// The languages that the interface can have, in the order of the preference page.
namespace RWT::Frontend {

// The place in the list; 0: the system's language.
inline constexpr foundation::Preference<std::int32_t> sLanguagePrefKey{"LanguagePrefKey"};

struct InterfaceLanguage {
    char const* code;
    std::uint16_t id;
};
extern std::array<InterfaceLanguage, 16> const kInterfaceLanguages;

// 0: the system's language.
std::uint16_t GetLanguageIDFromPref();

}  // namespace RWT::Frontend
