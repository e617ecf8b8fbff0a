/*
 * Measures how deep a parsed document is nested, without recursion so that its depth cannot
 * exhaust the stack, and turns a document into UTF-8 text.
 */
#include "platform/media/BE/XMLDocument.h"

namespace BE {

bool IsNestedTooDeep(pugi::xml_document& document) {
    unsigned depth = 1;
    for (pugi::xml_node node = document.first_child(); node;) {
        if (pugi::xml_node const child = node.first_child()) {
            if (++depth > kDeepestNesting) return true;
            node = child;
            continue;
        }
        pugi::xml_node next = node.next_sibling();
        // Climbs until a parent has a next sibling; at depth 1 the climb stops, next stays empty
        // and the outer loop ends.
        for (; !next && depth > 1; --depth) {
            node = node.parent();
            next = node.next_sibling();
        }
        node = next;
    }
    return false;
}

UTF8String DocumentText(pugi::xml_document const& document, unsigned format) {
    struct Writer : pugi::xml_writer {
        void write(void const* data, size_t size) override { text.append(static_cast<char const*>(data), size); }
        UTF8String text;
    } writer;
    document.save(writer, "  ", format, pugi::encoding_utf8);
    return std::move(writer.text);
}

}  // namespace BE
