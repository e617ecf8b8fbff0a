/*
 * Parses XML text into a pugixml document and writes one back as unindented bytes.
 */
#include "platform/encoding/EncoderHost/XMLText.h"

#include <sstream>

namespace EncoderHost {
bool ParseXML(std::string_view text, pugi::xml_document& document) {
    // Without parse_doctype pugixml would skip a document type silently, and the loop below could
    // not find it.
    bool good = text.size() <= 4 << 20 &&
                document.load_buffer(text.data(), text.size(), pugi::parse_default | pugi::parse_doctype);
    for (pugi::xml_node node : document.children()) good = good && node.type() != pugi::node_doctype;
    if (!good) document.reset();
    return good;
}

MF::BinaryData ToBinaryData(pugi::xml_document const& document) {
    std::ostringstream text;
    document.save(text, "", pugi::format_raw);
    return {text.str().data(), text.str().size()};
}
}  // namespace EncoderHost
