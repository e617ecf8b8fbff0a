#pragma once

#include <pugixml.hpp>

#include "platform/core/ShortNames.h"

namespace BE {
constexpr unsigned kDeepestNesting = 256;
// Deeper than that. For the sources of this room: ask before anything recursive walks through a document from
// outside, which can be nested as deep as its file is long.
bool IsNestedTooDeep(pugi::xml_document& document);

UTF8String DocumentText(pugi::xml_document const& document, unsigned format);
}  // namespace BE
