/*
 * Defines the numbers that language ids are put together from, and the two calls that set the
 * language and read it as text. The language takes the low ten bits and the sub-language those
 * above. Since ids are stored, a changed number would give settings already saved another meaning.
 */
#pragma once
#include "platform/core/qelcore/Text.h"

#include <cstdint>

namespace ZKL {
// A language id is language | sub-language << 10; 0 is the system's language. Stored in "PresetTree.xml".
constexpr std::uint16_t kLanguage_Chinese = 0x04;
constexpr std::uint16_t kLanguage_Czech = 0x05;
constexpr std::uint16_t kLanguage_German = 0x07;
// With its sub-language 1 the id is 9 + 1024 = 1033.
constexpr std::uint16_t kLanguage_English = 0x09;
constexpr std::uint16_t kLanguage_Spanish = 0x0A;
constexpr std::uint16_t kLanguage_French = 0x0C;
constexpr std::uint16_t kLanguage_Italian = 0x10;
constexpr std::uint16_t kLanguage_Japanese = 0x11;
constexpr std::uint16_t kLanguage_Korean = 0x12;
constexpr std::uint16_t kLanguage_Dutch = 0x13;
constexpr std::uint16_t kLanguage_Polish = 0x15;
constexpr std::uint16_t kLanguage_Portuguese = 0x16;
constexpr std::uint16_t kLanguage_Russian = 0x19;
constexpr std::uint16_t kLanguage_Swedish = 0x1D;
constexpr std::uint16_t kLanguage_Turkish = 0x1F;

// Sub-language numbers repeat from language to language and mean something only together with one.
// None is 0, so no full id equals the 0 of the system's language.
constexpr std::uint16_t kSubLanguage_Default = 1;
constexpr std::uint16_t kSubLanguage_English_US = 1;
constexpr std::uint16_t kSubLanguage_German = 1;
constexpr std::uint16_t kSubLanguage_Spanish = 1;
constexpr std::uint16_t kSubLanguage_French = 1;
constexpr std::uint16_t kSubLanguage_Italian = 1;
constexpr std::uint16_t kSubLanguage_Korean = 1;
constexpr std::uint16_t kSubLanguage_Dutch = 1;
constexpr std::uint16_t kSubLanguage_Portuguese_Brazilian = 1;
constexpr std::uint16_t kSubLanguage_Swedish = 1;
// Chinese is the one language here with two sub-languages, so its id can't be told from the
// language part alone.
constexpr std::uint16_t kSubLanguage_Chinese_Traditional = 1;
constexpr std::uint16_t kSubLanguage_Chinese_Simplified = 2;

// The app calls it once, before other threads, with GetLanguageIDFromPref(). Unknown ids count as 0.
void SetLanguage(std::uint16_t languageID);
// "en_us"
qelcore::UTF16String GetLanguageString();
}  // namespace ZKL
