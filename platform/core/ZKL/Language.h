#pragma once
#include "platform/core/qelcore/Text.h"

#include <cstdint>

namespace ZKL {
// A language id is language | sub-language << 10; 0 is the system's language. Stored in "PresetTree.xml".
constexpr std::uint16_t kLanguage_Chinese = 0x04, kLanguage_Czech = 0x05, kLanguage_German = 0x07,
                        kLanguage_English = 0x09, kLanguage_Spanish = 0x0A, kLanguage_French = 0x0C,
                        kLanguage_Italian = 0x10, kLanguage_Japanese = 0x11, kLanguage_Korean = 0x12,
                        kLanguage_Dutch = 0x13, kLanguage_Polish = 0x15, kLanguage_Portuguese = 0x16,
                        kLanguage_Russian = 0x19, kLanguage_Swedish = 0x1D, kLanguage_Turkish = 0x1F;
constexpr std::uint16_t kSubLanguage_Default = 1, kSubLanguage_English_US = 1, kSubLanguage_German = 1,
                        kSubLanguage_Spanish = 1, kSubLanguage_French = 1, kSubLanguage_Italian = 1,
                        kSubLanguage_Korean = 1, kSubLanguage_Dutch = 1, kSubLanguage_Portuguese_Brazilian = 1,
                        kSubLanguage_Swedish = 1, kSubLanguage_Chinese_Traditional = 1,
                        kSubLanguage_Chinese_Simplified = 2;
// the app, once, before other threads, with GetLanguageIDFromPref(); unknown ids count as 0
void SetLanguage(std::uint16_t languageID);
// "en_us"
qelcore::UTF16String GetLanguageString();
}  // namespace ZKL
