#include <cstring>
#include <fstream>
#include <iterator>
#include <map>
#include <string_view>
#include <vector>

#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/File.h"
#include "platform/core/qelcore/Text.h"
#include "platform/media/BE/Project.h"
#include "platform/media/BE/ProjectReader.h"
#include "platform/media/BE/XMLDocument.h"

namespace BE {

namespace {

using qelcore::utility::UTF16to8;

UTF8String ReadText(UTF16String const& path) {
    std::ifstream stream(UTF16to8(path), std::ios::binary);
    return {std::istreambuf_iterator<char>(stream), {}};
}

std::string_view ServiceOf(pugi::xml_node element) { return ReadProperty(element, "mlt_service"); }

// Some effects read colours, subtitles or a mask from a file. Any other file that an effect names may be one that it
// writes.
bool NamesFileToWrite(pugi::xml_node effect, std::string_view setting) {
    std::string_view const service = ServiceOf(effect);
    for (std::string_view const reader : {"lut", "haldclut", "subtitles", "ass", "removelogo"})
        if (service.starts_with("avfilter.") && service.substr(9).starts_with(reader)) return false;
    // "use_profile" is no file.
    return (setting.find("file") != setting.npos && !setting.ends_with("profile")) || setting.ends_with(".plot") ||
           setting.ends_with(".logfn");
}

// One that listens to the network, or one that would now measure a film for its editor, and keep a file of it.
bool IsUnwanted(pugi::xml_node effect) {
    std::string_view const service = ServiceOf(effect);
    return service.find("zmq") != service.npos ||
           (service.find("vidstab") != service.npos && !*ReadProperty(effect, "results"));
}

bool IsEffect(pugi::xml_node element) {
    std::string_view const kind = element.name();
    return kind == "filter" || kind == "transition" || kind == "link";
}

// By its ending, as the renderer chooses.
bool OpensAsDocument(std::string_view name) {
    UTF8String const file(name.substr(0, name.find('?')));
    UTF16String const ending =
        qelcore::utility::LowerCase(ZKL::PathUtils::GetExtensionPart(qelcore::utility::UTF8to16(file)));
    for (std::u16string_view const known : {u".mlt", u".kdenlive", u".westley", u".xml", u".story", u".kino",
                                            u".graphics", u".jfx", u".jef", u".melt", u".inigo"})
        if (ending == known) return true;
    return false;
}

// "xml:clip.txt": opened as the first word says. Or it is a document itself.
bool IsCommand(std::string_view name) {
    if (name.starts_with("<?xml")) return true;
    if (name.find(':') == name.npos) return false;
    for (std::string_view const word : {"xml", "melt", "loader", "consumer", "abnormal", "framebuffer", "hold"})
        if (name.starts_with(word)) return true;
    return false;
}

// A document from outside must not write files here.
void TakeOutWriters(pugi::xml_node parent) {
    std::vector<pugi::xml_node> unwanted;
    for (pugi::xml_node element : parent.children()) {
        bool const isEffect = IsEffect(element);
        if (std::strcmp(element.name(), "consumer") == 0 || (isEffect && IsUnwanted(element)))
            unwanted.push_back(element);
        if (isEffect) {
            std::vector<pugi::xml_attribute> settings;
            for (pugi::xml_attribute const attribute : element.attributes())
                if (NamesFileToWrite(element, attribute.name())) settings.push_back(attribute);
            for (pugi::xml_attribute const setting : settings) element.remove_attribute(setting);
            for (pugi::xml_node const property : element.children("property"))
                if (NamesFileToWrite(element, property.attribute("name").value())) unwanted.push_back(property);
        }
        TakeOutWriters(element);
    }
    for (pugi::xml_node const element : unwanted) element.parent().remove_child(element);
}

// Wherever the element names it.
void SetProperty(pugi::xml_node element, char const* name, UTF8String const& value) {
    if (pugi::xml_attribute setting = element.attribute(name)) setting = value.c_str();
    for (pugi::xml_node property : element.children("property"))
        if (std::strcmp(property.attribute("name").value(), name) == 0) property.text() = value.c_str();
}

void NameFile(pugi::xml_node producer, UTF16String const& path) {
    UTF8String const file = UTF16to8(path);
    SetProperty(producer, "warp_resource", file);
    // "2.0:/films/race.mp4" is played at twice its speed.
    bool const hasSpeed = ServiceOf(producer) == "timewarp";
    SetProperty(producer, "resource", hasSpeed ? ReadProperty(producer, "warp_speed") + (":" + file) : file);
}

// Makes documents that show the same wherever they lie, and change nothing here.
class Cleaner {
public:
    explicit Cleaner(File const& file) : mFile(file) {}

    UTF8String Clean(ProjectReader& reader) {
        pugi::xml_node mlt = reader.GetDocument().child("mlt");
        TakeOutWriters(mlt);
        CleanBelow(mlt, reader);
        mlt.remove_attribute("root");
        mlt.append_attribute("root") = UTF16to8(reader.GetRoot()).c_str();
        return DocumentText(reader.GetDocument(), pugi::format_default);
    }

private:
    void CleanBelow(pugi::xml_node parent, ProjectReader const& reader) {
        for (pugi::xml_node const element : parent.children()) {
            // The file itself, and not a small stand-in for it.
            if (UTF16String const path = reader.GetFilePath(element); !path.empty()) NameFile(element, path);
            std::string_view const kind = element.name();
            if (kind == "producer" || kind == "chain") CleanClip(element, reader.GetRoot());
            if (IsEffect(element)) CleanEffect(element, reader.GetRoot());
            CleanBelow(element, reader);
        }
    }

    // A clip can be a document, too, whatever its service is called: what that cannot show is opened by its name. One
    // that is no file, but a text or a command, cannot be looked at.
    void CleanClip(pugi::xml_node clip, UTF16String const& root) {
        std::string_view const service = ServiceOf(clip);
        bool const isDocument = service == "xml" || service == "xml-nogl" || service == "consumer";
        if (service == "xml-string" || service.starts_with("melt")) return NameFile(clip, {});
        for (char const* const setting : {"warp_resource", "resource"}) {
            UTF8String const name(ReadProperty(clip, setting));
            if (IsCommand(name)) return NameFile(clip, {});
            if (!name.empty() && (isDocument || OpensAsDocument(name)))
                return NameFile(clip, CopyOf(MakePath(name, root)));
        }
    }

    // Masks and the like are opened by their names as well.
    void CleanEffect(pugi::xml_node effect, UTF16String const& root) {
        auto const clean = [&](auto setting, UTF8String const& value) {
            if (IsCommand(value)) setting = "";
            if (OpensAsDocument(value)) setting = UTF16to8(CopyOf(MakePath(value, root))).c_str();
        };
        for (pugi::xml_attribute const setting : effect.attributes()) clean(setting, setting.value());
        for (pugi::xml_node const property : effect.children("property")) clean(property.text(), property.text().get());
    }

    static UTF16String MakePath(UTF8String const& name, UTF16String const& root) {
        UTF16String const path = qelcore::utility::UTF8to16(name);
        return path.empty() || path.starts_with(u'/') ? path : ZKL::PathUtils::AddTrailingSlash(root) + path;
    }

    // Empty: it cannot be read, or shows itself.
    UTF16String CopyOf(UTF16String const& path) {
        constexpr std::size_t kMost = 100;
        if (auto const known = mCopies.find(path); known != mCopies.end()) return known->second;
        UTF16String& copy = mCopies[path];
        ProjectReader reader;
        if (mCopies.size() > kMost || !reader.Load(ReadText(path), path)) return copy;
        UTF8String const text = Clean(reader);
        UTF16String const name = qelcore::utility::NumberToString(mCopies.size()) + u"-" + mFile.Name();
        UTF16String const free =
            ZKL::PathUtils::MakeUniqueFilename(ZKL::PathUtils::AddTrailingSlash(mFile.Parent().FullPath()) + name);
        qelcore::filesupport::SafeSave::Write(File(free), text);
        return copy = free;
    }

    File const mFile;
    std::map<UTF16String, UTF16String> mCopies;
};

}  // namespace

Result WriteRendererDocument(ISequenceRef sequence, TickTime in, TickTime& out, File const& file) {
    ProjectReader reader;
    if (!reader.Load(ReadText(sequence->GetProjectPath()), sequence->GetProjectPath())) return kImport_FileMissing;
    pugi::xml_node shown;
    for (pugi::xml_node const candidate : reader.FindSequences())
        if (reader.GetSequenceID(candidate) == sequence->GetID()) shown = candidate;
    if (!shown) return kImport_FileMissing;

    if (TickTime const end = reader.GetDuration(shown); out == sequence->GetDuration() && in < end) out = end;
    pugi::xml_node mlt = shown.parent();
    // The last element plays. Without a stretch of its own it would run on in black.
    std::int64_t const frame = reader.GetFrameRate().ticks;
    pugi::xml_node last = mlt.append_child("tractor");
    last.append_attribute("id") = "reelwright";
    pugi::xml_node track = last.append_child("track");
    track.append_attribute("producer") = shown.attribute("id").value();
    track.append_attribute("in") = static_cast<long long>((in.ticks + frame / 2) / frame);
    track.append_attribute("out") = static_cast<long long>((out.ticks + frame / 2) / frame - 1);
    try {
        qelcore::filesupport::SafeSave::Write(file, Cleaner(file).Clean(reader));
        return ZKL::kResult_OK;
    } catch (qelcore::filesupport::file_exception const&) {
        qelcore::debug::ReportException("BE::WriteRendererDocument");
        return ZKL::kResult_Failed;
    }
}

}  // namespace BE
