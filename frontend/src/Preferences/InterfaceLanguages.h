#pragma once

#include <array>
#include <cstdint>

// The languages that the interface can have, in the order of the preference page.
namespace RWT::Frontend {

inline constexpr char const* sLanguagePrefKey = "LanguagePrefKey";

struct InterfaceLanguage {
    char const* code;
    std::uint16_t id;
};
extern std::array<InterfaceLanguage, 16> const kInterfaceLanguages;

// 0: the system's language.
std::uint16_t GetLanguageIDFromPref();

}  // namespace RWT::Frontend
