#pragma once
#include "platform/core/qelcore/File.h"
#include "platform/core/qelcore/Text.h"

#include <string_view>
#include <vector>

namespace qelcore {
// The text of a "$$$/path=English" key in the user's language, else the English; "^n" is a line break. A text in "("
// and
// ")" around a key keeps them, and any other text comes back as it is. Then ReplaceInString with the values; without
// values the markers stay.
UTF16String ZString(std::string_view key, std::vector<UTF16String> const& values = {});
// keys that came out of a file
UTF16String ZString(std::u16string_view key, std::vector<UTF16String> const& values = {});
}  // namespace qelcore

namespace qelcore::config::Localizer {
// "de_de": reads texts/de_de.txt in the resources, lines "$$$/path=text". ZKL::SetLanguage calls it, once, before other
// threads.
void SetLanguage(UTF8String const& code, filesupport::Dir const& resources = filesupport::commondirs::ResourcesDir());
// "en_us" until then
UTF8String const& Language();
}  // namespace qelcore::config::Localizer
