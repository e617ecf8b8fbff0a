/*
 * Reads, edits and filters the properties of an RDF document, and appends such a packet to a
 * finished film. A packet has an RDF element from its construction on, either found in the data or
 * newly made, and the other methods work on the descriptions below it. Lookup, filtering and
 * replacing compare names without their prefixes, so "dc:title" and another program's "x:title"
 * are the same property.
 */
#include "platform/encoding/EncoderHost/MetadataPacket.h"

#include <endian.h>

#include <cstdint>
#include <cstring>
#include <string>
#include <vector>

#include "platform/core/qelcore/Descriptor.h"

namespace EncoderHost {
namespace {
// The result points into the given name and lives no longer than it.
std::string_view LocalName(char const* name) {
    char const* const colon = std::strrchr(name, ':');
    return colon ? colon + 1 : name;
}

// The packet may be wrapped into other elements.
pugi::xml_node FindRDF(pugi::xml_node from) {
    // Looks at two levels only: the element itself at the top, or directly inside one wrapper.
    for (pugi::xml_node node : from.children()) {
        if (LocalName(node.name()) == "RDF") return node;
        for (pugi::xml_node inner : node.children())
            if (LocalName(inner.name()) == "RDF") return inner;
    }
    return {};
}
}  // namespace

MetadataPacket::MetadataPacket(MF::BinaryData const& data) {
    if (!data.IsEmpty() && ParseXML(data.AsText(), mDocument)) mRDF = FindRDF(mDocument);
    if (mRDF) return;
    // Drops whatever was parsed, so that the new RDF element is the only root.
    mDocument.reset();
    mRDF = mDocument.append_child("rdf:RDF");
    mRDF.append_attribute("xmlns:rdf") = "http://www.w3.org/1999/02/22-rdf-syntax-ns#";
    pugi::xml_node description = mRDF.append_child("rdf:Description");
    description.append_attribute("rdf:about") = "";
    description.append_attribute("xmlns:dc") = "http://purl.org/dc/elements/1.1/";
    description.append_attribute("xmlns:film") = "urn:reelwright:film";
}

// Attributes don't count, so a newly made packet with its bare description is empty.
bool MetadataPacket::IsEmpty() const {
    for (pugi::xml_node description : mRDF.children())
        if (description.first_child()) return false;
    return true;
}

// The first match in document order wins, whichever description holds it.
pugi::xml_node MetadataPacket::Find(std::string_view property) const {
    for (pugi::xml_node description : mRDF.children())
        for (pugi::xml_node node : description.children())
            if (LocalName(node.name()) == property) return node;
    return {};
}

UTF8String MetadataPacket::GetText(std::string_view property) const {
    // <dc:title><rdf:Alt><rdf:li>text</rdf:li></rdf:Alt></dc:title>, or the text alone
    pugi::xml_node node = Find(property);
    // Goes down at most two elements, from title through Alt to li, and stops early where text
    // comes first. A missing property yields an empty text.
    for (int depth = 0; depth < 2 && node.first_child().type() == pugi::node_element; ++depth)
        node = node.first_child();
    return node.text().get();
}

// All properties of that name go first, whatever their prefix, so none is left to hide the new one
// from Find.
void MetadataPacket::SetText(char const* name, UTF8String const& text) {
    while (pugi::xml_node const old = Find(LocalName(name))) old.parent().remove_child(old);
    if (text.empty()) return;
    pugi::xml_node description = mRDF.first_child() ? mRDF.first_child() : mRDF.append_child("rdf:Description");
    std::string_view const property = LocalName(name);
    pugi::xml_node node = description.append_child(name);
    // These three are language alternatives in XMP and need a default language; the creator is an
    // ordered list. Others hold their text directly.
    bool const translated = property == "title" || property == "description" || property == "rights";
    if (translated || property == "creator")
        node = node.append_child(translated ? "rdf:Alt" : "rdf:Seq").append_child("rdf:li");
    if (translated) node.append_attribute("xml:lang") = "x-default";
    node.text() = text.c_str();
}

void MetadataPacket::KeepOnly(MetadataPacket const& allowed) {
    // Collected first, because removing a node during the walk would break the iteration.
    std::vector<pugi::xml_node> unwanted;
    for (pugi::xml_node description : mRDF.children())
        for (pugi::xml_node node : description.children())
            if (!allowed.Has(LocalName(node.name()))) unwanted.push_back(node);
    for (pugi::xml_node node : unwanted) node.parent().remove_child(node);
}

bool AppendPacket(File const& film, MF::BinaryData const& packet) {
    // All programs look for it under this identifier.
    constexpr std::string_view kBox = "uuid\xBE\x7A\xCF\xCB\x97\xA9\x42\xE8\x9C\x71\x99\x94\x91\xE3\xAF\xAC";
    // The size is big-endian and counts itself: 4 bytes, 20 of type and identifier, then the
    // packet. A packet of 1000 bytes gives 1024.
    std::uint32_t const size = htobe32(std::uint32_t(sizeof size + kBox.size() + packet.GetSize()));
    std::string box(reinterpret_cast<char const*>(&size), sizeof size);
    return qelcore::filesupport::AppendToFile(film, box.append(kBox).append(packet.AsText()));
}
}  // namespace EncoderHost
