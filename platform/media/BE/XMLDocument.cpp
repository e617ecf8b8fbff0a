#include "platform/media/BE/XMLDocument.h"

namespace BE {

bool IsNestedTooDeep(pugi::xml_document& document) {
    struct Walker : pugi::xml_tree_walker {
        bool for_each(pugi::xml_node&) override { return depth() < 256; }
    } walker;
    return !document.traverse(walker);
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
