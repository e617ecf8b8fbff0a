#pragma once

#include <string_view>

#include "platform/core/ShortNames.h"
#include "platform/core/qelcore/File.h"
#include "platform/encoding/EncoderHost/XMLText.h"
#include "platform/media/MF/BinaryData.h"
#include "platform/media/ShortNames.h"

namespace EncoderHost {
// An RDF document that describes one film. Its properties are found by the last part of their names, since every
// program has prefixes of its own.
class MetadataPacket {
public:
    explicit MetadataPacket(MF::BinaryData const& data = {});  // broken or empty data: a new one
    MF::BinaryData ToData() const { return ToBinaryData(mDocument); }

    bool IsEmpty() const;
    UTF8String GetText(std::string_view property) const;
    // `name` with its prefix: "dc:title". An empty text takes the property away.
    void SetText(char const* name, UTF8String const& text);
    // Takes out what the other one lacks.
    void KeepOnly(MetadataPacket const& allowed);
    bool Has(std::string_view property) const { return bool(Find(property)); }

private:
    pugi::xml_node Find(std::string_view property) const;

    pugi::xml_document mDocument;
    pugi::xml_node mRDF;
};

// MP4 has a place for a packet behind everything else. False: the disk doesn't take it, and errno says why.
bool AppendPacket(File const& film, MF::BinaryData const& packet);
}  // namespace EncoderHost
