#pragma once
#include "platform/core/qelcore/File.h"
#include "platform/core/qelcore/Text.h"

#include <string_view>
#include <vector>

namespace qelcore {
// The text of a "$$$/path=English" key in the user's language, or else the English one; "^n" is a line break. Brackets
// around a key stay, and any other text comes back as it is. Then ReplaceInString puts in the values; without values
// the markers stay.
UTF16String ZString(std::string_view key, std::vector<UTF16String> const& values = {});
// For keys that came out of a file.
UTF16String ZString(std::u16string_view key, std::vector<UTF16String> const& values = {});
}  // namespace qelcore

namespace qelcore::config::Localizer {
// For "de_de" it reads texts/de_de.txt in the resources, with lines "$$$/path=text". ZKL::SetLanguage calls it once,
// before there are other threads.
void SetLanguage(UTF8String const& code, filesupport::Dir const& resources = filesupport::commondirs::ResourcesDir());
// Until then it is "en_us".
UTF8String const& Language();
// English ones stand in the code; others lie where SetLanguage looked last.
bool HasTexts(UTF8String const& code);
}  // namespace qelcore::config::Localizer
