#pragma once

#include <array>
#include <cstdint>

#include "platform/encoding/foundation/Preference.h"

// The languages that the interface can have, in the order of the preference page.
namespace RWT::Frontend {

// What the user chose: 0 for the system's language, or kFirstLanguage for the first of these, and so on.
inline constexpr foundation::Preference<std::int32_t> sLanguagePrefKey{"LanguagePrefKey"};
inline constexpr std::int32_t kFirstLanguage = 2;

struct InterfaceLanguage {
    char const* code;
    std::uint16_t id;
};
extern std::array<InterfaceLanguage, 16> const kInterfaceLanguages;

// 0: the system's language.
std::uint16_t GetLanguageIDFromPref();

}  // namespace RWT::Frontend
