#include <cstring>
#include <fstream>
#include <iterator>
#include <string_view>
#include <vector>

#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/File.h"
#include "platform/core/qelcore/Text.h"
#include "platform/media/BE/Project.h"
#include "platform/media/BE/ProjectReader.h"
#include "platform/media/BE/XMLDocument.h"

namespace BE {

namespace {

using qelcore::utility::UTF16to8;

// Effects may read a table of colours from a file. Any other file that an effect names may be one that it writes.
bool NamesFileToWrite(pugi::xml_node effect, std::string_view property) {
    std::string_view const service = ReadProperty(effect, "mlt_service");
    if (service.starts_with("avfilter.lut") || service == "avfilter.haldclut") return false;
    return property.find("file") != property.npos || property == "results" || property == "av.bind_address";
}

// A document from outside must not write files here.
void TakeOutWriters(pugi::xml_node parent) {
    std::vector<pugi::xml_node> unwanted;
    for (pugi::xml_node const element : parent.children()) {
        std::string_view const kind = element.name();
        if (kind == "consumer") unwanted.push_back(element);
        if (kind == "filter" || kind == "transition" || kind == "link")
            for (pugi::xml_node const property : element.children("property"))
                if (NamesFileToWrite(element, property.attribute("name").value())) unwanted.push_back(property);
        TakeOutWriters(element);
    }
    for (pugi::xml_node const element : unwanted) element.parent().remove_child(element);
}

// The file itself, wherever the document lies, and not a small stand-in for it.
void NameFile(pugi::xml_node producer, UTF16String const& path) {
    for (pugi::xml_node property : producer.children("property"))
        if (std::strcmp(property.attribute("name").value(), "resource") == 0) property.text() = UTF16to8(path).c_str();
}

}  // namespace

Result WriteRendererDocument(ISequenceRef sequence, TickTime in, TickTime out, File const& file) {
    std::ifstream stream(UTF16to8(sequence->GetProjectPath()), std::ios::binary);
    UTF8String const text{std::istreambuf_iterator<char>(stream), {}};
    ProjectReader reader;
    if (!reader.Load(text, sequence->GetProjectPath())) return kImport_FileMissing;
    pugi::xml_node shown;
    for (pugi::xml_node const candidate : reader.FindSequences())
        if (reader.GetSequenceID(candidate) == sequence->GetID()) shown = candidate;
    if (!shown) return kImport_FileMissing;

    pugi::xml_node mlt = shown.parent();
    TakeOutWriters(mlt);
    for (pugi::xml_node const element : mlt.children())
        if (UTF16String const path = reader.GetFilePath(element);
            !path.empty() && std::strcmp(ReadProperty(element, "mlt_service"), "timewarp") != 0)
            NameFile(element, path);
    mlt.remove_attribute("root");
    mlt.append_attribute("root") = UTF16to8(reader.GetRoot()).c_str();

    // The last element plays. Without a stretch of its own it would run on in black.
    std::int64_t const frame = reader.GetFrameRate().ticks;
    pugi::xml_node last = mlt.append_child("tractor");
    last.append_attribute("id") = "reelwright";
    pugi::xml_node track = last.append_child("track");
    track.append_attribute("producer") = shown.attribute("id").value();
    track.append_attribute("in") = static_cast<long long>((in.ticks + frame / 2) / frame);
    track.append_attribute("out") = static_cast<long long>((out.ticks + frame / 2) / frame - 1);
    try {
        qelcore::filesupport::SafeSave::Write(file, DocumentText(reader.GetDocument(), pugi::format_default));
        return ZKL::kResult_OK;
    } catch (qelcore::filesupport::file_exception const&) {
        qelcore::debug::ReportException("BE::WriteRendererDocument");
        return ZKL::kResult_Failed;
    }
}

}  // namespace BE
