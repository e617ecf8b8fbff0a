#pragma once

#include <pugixml.hpp>
#include <string_view>

#include "platform/media/MF/BinaryData.h"

namespace EncoderHost {
// Parses a text from outside: at most 4 MB, and without a document type. False: it is broken, and the document empty.
bool ParseXML(std::string_view text, pugi::xml_document& document);
MF::BinaryData ToBinaryData(pugi::xml_document const& document);
}  // namespace EncoderHost
