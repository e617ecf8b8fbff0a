#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <map>
#include <optional>
#include <set>
#include <string_view>
#include <vector>

#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/File.h"
#include "platform/core/qelcore/Program.h"
#include "platform/core/qelcore/Text.h"
#include "platform/media/BE/MediaFile.h"
#include "platform/media/BE/Project.h"
#include "platform/media/BE/ProjectReader.h"
#include "platform/media/BE/XMLDocument.h"

namespace BE {

namespace {

using qelcore::utility::UTF16to8, qelcore::utility::UTF8to16;

constexpr char const* kNothingToSee = "0x00000000";

// False: it is no project, or not there.
bool Load(ProjectReader& reader, UTF16String const& path) {
    UTF8String text;
    return ZKL::ResultSucceeded(ReadProjectText(path, text)) && reader.Load(text, path);
}

bool IsFile(UTF8String const& path) {
    std::error_code error;
    return std::filesystem::is_regular_file(path, error);
}

UTF8String EndingOf(UTF16String const& file) {
    return UTF16to8(qelcore::utility::LowerCase(ZKL::PathUtils::GetExtensionPart(file)));
}

bool IsProject(UTF16String const& file) {
    UTF8String const ending = EndingOf(file);
    for (std::string_view const project : {".mlt", ".kdenlive", ".westley", ".xml"})
        if (ending == project) return IsFile(UTF16to8(file));
    return false;
}

// Newer renderers have a service for a project that is played as a film of its own. In that of Debian 13 it crashes.
bool KnowsProjectClips() {
    static bool const knows = [] {
        constexpr std::pair kCrashes{7, 30};
        std::pair version{0, 0};
        std::sscanf(qelcore::utility::ReadProgram({"melt", "--version"}).c_str(), "melt %d.%d", &version.first,
                    &version.second);
        return version > kCrashes;
    }();
    return knows;
}

// Whether a file that a project names is what projects show. Anybody can write the name of a private text into one, and
// effects that draw it.
bool MayBeShown(UTF16String const& file) {
    // What cannot be told by its content is told by its ending, and where others use that as well, by a word in it.
    static std::map<std::string_view, std::string_view> const endings{
        // titles and drawings
        {".kdenlivetitle", ""},
        {".json", "\"layers\""},
        {".lottie", ""},
        {".rawr", ""},
        {".svg", ""},
        {".svgz", ""},
        {".tgs", ""},
        // pictures
        {".kra", ""},
        {".ora", ""},
        {".tga", ""},
        {".xcf", ""},
        // subtitles
        {".ass", ""},
        {".srt", ""},
        {".ssa", ""},
        // colours
        {".3dl", ""},
        {".csp", ""},
        {".cube", ""},
        {".dat", "3DLUTSIZE"},
        {".m3d", ""},
        // movements, on the map too
        {".bigsh0t360motion", ""},
        {".fit", ""},
        {".gpx", ""},
        {".stab", ""},
        {".tcx", ""},
        {".trf", ""},
        // sounds
        {".rnnn", ""},
        {".sofa", ""},
    };
    // Some effects load a library from wherever they are told.
    if (qelcore::utility::IsMachineCode(UTF16to8(file))) return false;
    auto const found = endings.find(EndingOf(file));
    if (found == endings.end()) return ShowsItIsMedia(UTF16to8(file));
    UTF8String text;
    return found->second.empty() ||
           (ZKL::ResultSucceeded(ReadProjectText(file, text)) && text.find(found->second) != text.npos);
}

void Set(pugi::xml_node element, char const* name, UTF8String const& value) {
    element.remove_attribute(name);
    while (element.remove_child(element.find_child_by_attribute("property", "name", name))) {}
    pugi::xml_node property = element.prepend_child("property");
    property.append_attribute("name") = name;
    property.text() = value.c_str();
}

// The renderer makes all transparent that a wipe of this kind has uncovered over nothing, so such films stay on black.
bool WipesOverBackground(pugi::xml_node sequence) {
    return std::ranges::any_of(sequence.children("transition"), [](pugi::xml_node transition) {
        auto const get = [&](char const* name) { return std::string_view(ReadProperty(transition, name)); };
        bool const isOnLowest = std::atoi(ReadProperty(transition, "a_track")) == 0;
        return isOnLowest && get("mlt_service") == "composite" && !get("luma").empty() && get("disable") != "1";
    });
}

// "/app/share/kdenlive/lumas/HD/luma01.pgm" of an editor that is installed elsewhere: the renderer has such pictures
// itself, and knows them by their bare names. Empty: it is something else.
UTF8String FindOwnWipe(std::string_view value) {
    std::string_view const name = value.substr(value.find_last_of('/') + 1);
    bool const isWipe = value.starts_with('/') && name.starts_with("luma") && name.ends_with(".pgm");
    return isWipe && !IsFile(UTF8String(value)) ? "%" + UTF8String(name) : UTF8String();
}

// Kdenlive names the copy that it works on, "/tmp/1798100481005.srt" after the number of the document, or
// "/tmp/1798100481005-{90158833-...}.srt" after its session as well. What was saved is "cut.kdenlive.srt" beside the
// project. Empty: it is something else.
UTF8String FindSavedSubtitles(ProjectReader const& reader, std::string_view value) {
    char const* const id = ReadProperty(reader.FindElement("main_bin"), "kdenlive:docproperties.documentid");
    std::string_view name = value.substr(value.find_last_of('/') + 1);
    if (!*id || !value.starts_with('/') || !name.starts_with(id)) return {};
    name.remove_prefix(std::strlen(id));
    if (name.starts_with("-{")) name.remove_prefix(name.find('}') + 1);
    UTF8String const saved = UTF16to8(reader.GetForm().path) + UTF8String(name);
    return IsFile(saved) ? saved : UTF8String();
}

// The project as its editor has saved it, and those that it shows, made ready for the renderer. That one can open no
// other files of the user than `files`, so it does not matter what else a project says.
class Documents {
public:
    Documents(File const& file, std::vector<UTF16String>& leftOut, std::vector<UTF16String>& files)
        : mFile(file), mLeftOut(leftOut), mFiles(files) {}

    // Leaves only what `shown` consists of: the renderer opens all that it finds. In the form of another project, a
    // document has no size and rate of its own.
    void Prepare(ProjectReader& reader, pugi::xml_node shown, bool inItsOwnForm) {
        std::vector<pugi::xml_node> const parts = reader.FindShown({shown});
        for (pugi::xml_node const element : parts) {
            if (IsClip(element)) PrepareClip(reader, element);
            pugi::xpath_node_set effects = element.select_nodes(".//filter | .//transition | .//link");
            effects.sort(true);  // from the last one on, since one that is taken out may hold others
            for (pugi::xpath_node const effect : effects) PrepareEffect(reader, effect.node());
        }
        pugi::xml_node mlt = reader.GetDocument().child("mlt");
        for (char const* const name : {"producer", "LC_NUMERIC", "root"}) mlt.remove_attribute(name);
        mlt.append_attribute("LC_NUMERIC") = "C";  // the reader has seen to it
        mlt.append_attribute("root") = UTF16to8(reader.GetRoot()).c_str();
        std::set<pugi::xml_node> kept(parts.begin(), parts.end());
        if (inItsOwnForm) kept.insert(MakeProfile(reader));
        for (pugi::xml_node element = mlt.first_child(), next; element; element = next) {
            next = element.next_sibling();
            if (!kept.contains(element)) mlt.remove_child(element);
        }
    }

    void Write(ProjectReader const& reader, File const& file) {
        qelcore::filesupport::SafeSave::Write(file, DocumentText(reader.GetDocument(), pugi::format_default));
        mFiles.push_back(file.FullPath());
    }

private:
    // What is absent would be that of old television.
    static pugi::xml_node MakeProfile(ProjectReader const& reader) {
        pugi::xml_node mlt = reader.GetDocument().child("mlt"), source = mlt.child("profile");
        pugi::xml_node profile = mlt.prepend_child("profile");
        IMediaInfo const& form = reader.GetForm();
        auto const [pixelWidth, pixelHeight] = form.pixelAspectRatio;
        profile.append_attribute("width") = form.width;
        profile.append_attribute("height") = form.height;
        profile.append_attribute("sample_aspect_num") = pixelWidth;
        profile.append_attribute("sample_aspect_den") = pixelHeight;
        std::pair<char const*, unsigned> const others[] = {{"display_aspect_num", form.width * pixelWidth},
                                                           {"display_aspect_den", form.height * pixelHeight},
                                                           {"progressive", 1},
                                                           {"frame_rate_num", 25},
                                                           {"frame_rate_den", 1},
                                                           {"colorspace", 709}};
        for (auto const& [name, absent] : others)
            profile.append_attribute(name) = source.attribute(name).as_uint(absent);
        return profile;
    }

    void PrepareClip(ProjectReader& reader, pugi::xml_node clip) {
        UTF16String const source = reader.GetPath(ReadProperty(clip, "resource"));
        // A template, used in place of a title of its own.
        UTF8String service = ReadProperty(clip, "mlt_service"), title;
        if (service == "kdenlivetitle" && Open(source) && ZKL::ResultSucceeded(ReadProjectText(source, title)))
            Set(clip, "xmldata", title);
        for (UTF16String const& drawing : reader.FindDrawings(clip)) Open(drawing);
        // Shotcut's "LUT file", a table of colours.
        OpenNeeded(reader.GetPath(ReadProperty(clip, "lut")));

        auto const [kind, path] = reader.GetMedia(clip);
        if (kind == ProjectReader::Media::kNone) return;
        if (kind == ProjectReader::Media::kSeries) {
            mFiles.push_back(File(path).Parent().FullPath());
            for (UTF16String const& picture : FindPictures(path)) Open(picture);
            return;
        }
        // The film itself, and not a small stand-in for it.
        UTF8String shown;
        if (kind == ProjectReader::Media::kProject || IsProject(path)) {
            // Its frames would last as long as those of this film, unless it is played as a film of its own.
            bool const isFast = service == "timewarp",
                       isAlone = !isFast && (service == "xml-clip" || !HasRate(path, reader.GetFrameRate()));
            shown = CopyOf(path, isAlone);
            if (!isFast && !(service == "xml-clip" && KnowsProjectClips())) service = isAlone ? "consumer" : "xml";
        } else if (Open(path)) {
            shown = UTF16to8(path);
        }
        if (shown.empty()) {
            NoteName(UTF16to8(File(path).Name()), mLeftOut);
            service = "color";
            shown = kNothingToSee;
        }
        if (!service.empty()) Set(clip, "mlt_service", service);
        if (service == "timewarp") {
            Set(clip, "warp_resource", shown);
            shown = ReadProperty(clip, "warp_speed") + (":" + shown);
        }
        Set(clip, "resource", shown);
    }

    void PrepareEffect(ProjectReader const& reader, pugi::xml_node effect) {
        // The renderer would miss one that it does not have, though nobody wants it.
        if (IsOff(effect)) {
            effect.parent().remove_child(effect);
            return;
        }
        // What joins tracks on the graphics card, which the renderer cannot reach, has a twin that does without.
        static std::map<std::string_view, char const*> const twins{{"movit.luma_mix", "luma"},
                                                                   {"movit.overlay", "qtblend"}};
        if (auto const twin = twins.find(ReadProperty(effect, "mlt_service")); twin != twins.end())
            Set(effect, "mlt_service", twin->second);
        // Any of its values may name a file.
        auto const prepare = [&](char const* name, UTF8String const& old, auto value) {
            if (UTF8String const ready = PrepareValue(reader, name, old); ready != old) value = ready.c_str();
        };
        for (pugi::xml_attribute const attribute : effect.attributes())
            prepare(attribute.name(), attribute.value(), attribute);
        for (pugi::xml_node const property : effect.children("property"))
            prepare(property.attribute("name").value(), property.text().get(), property.text());
    }

    UTF8String PrepareValue(ProjectReader const& reader, std::string_view name, UTF8String const& value) {
        if (UTF8String const wipe = FindOwnWipe(value); !wipe.empty()) return wipe;
        UTF8String const subtitles = FindSavedSubtitles(reader, value);
        UTF16String const path = subtitles.empty() ? reader.GetPath(value) : UTF8to16(subtitles);
        if (!IsProject(path)) {
            // A text that somebody has typed may look like the name of a file beside the project: "example.com".
            if (value.starts_with('/') || name.starts_with("av.file"))
                OpenNeeded(path);
            else
                Open(path);
            return subtitles.empty() ? value : subtitles;
        }
        UTF8String const copy = CopyOf(path, false);
        if (copy.empty()) NoteName(UTF16to8(File(path).Name()), mLeftOut);
        return copy;
    }

    // Without its table of colours, its subtitles or the picture of its mask, an effect does nothing.
    void OpenNeeded(UTF16String const& path) {
        if (!Open(path) && !EndingOf(path).empty() && !ZKL::PathUtils::ExistsOnDisk(path))
            NoteName(UTF16to8(File(path).Name()), mLeftOut);
    }

    // Lets the renderer read a file. False: it is not there, or must not be shown.
    bool Open(UTF16String const& path) {
        auto const [known, isNew] = mOpen.try_emplace(path);
        if (!isNew) return known->second;
        // A link may have any name.
        std::error_code error;
        UTF8String const file = std::filesystem::canonical(UTF16to8(path), error);
        known->second = IsFile(file) && MayBeShown(UTF8to16(file));
        if (known->second) mFiles.push_back(UTF8to16(file));
        return known->second;
    }

    // True also for what cannot be read.
    bool HasRate(UTF16String const& path, FrameRate rate) {
        auto const [known, isNew] = mRates.try_emplace(path);
        ProjectReader reader;
        if (isNew && Load(reader, path)) known->second = reader.GetFrameRate();
        return known->second.value_or(rate) == rate;
    }

    // The document of a project that is shown in another one: in the form of that, or in its own. Empty: it cannot be
    // read, or shows itself.
    UTF8String CopyOf(UTF16String const& path, bool inItsOwnForm) {
        constexpr std::size_t kMost = 100;
        auto const [known, isNew] = mCopies.try_emplace({path, inItsOwnForm});
        ProjectReader reader;
        if (!isNew || mCopies.size() > kMost || !Load(reader, path)) return known->second;
        File const copy(ZKL::PathUtils::AddTrailingSlash(mFile.Parent().FullPath()) +
                        qelcore::utility::NumberToString(mCopies.size()) + u"-" + mFile.Name());
        // The last element plays.
        pugi::xml_node last = reader.GetDocument().child("mlt").last_child();
        while (last && !last.attribute("id")) last = last.previous_sibling();
        Prepare(reader, last, inItsOwnForm);
        Write(reader, copy);
        return known->second = UTF16to8(copy.FullPath());
    }

    File const mFile;
    std::vector<UTF16String>&mLeftOut, &mFiles;
    std::map<UTF16String, bool> mOpen;
    std::map<std::pair<UTF16String, bool>, UTF8String> mCopies;
    std::map<UTF16String, std::optional<FrameRate>> mRates;
};

}  // namespace

Result WriteRendererDocument(ISequenceRef sequence, TickTime in, TickTime& out, bool hasAlpha, File const& file,
                             std::vector<UTF16String>& leftOut, std::vector<UTF16String>& files) {
    ProjectReader reader;
    if (!Load(reader, sequence->GetProjectPath())) return kImport_FileMissing;
    pugi::xml_node shown;
    // One without an id of its own is the only one, and its editor numbers it anew each time.
    for (pugi::xml_node const candidate : reader.FindSequences())
        if (!*ReadProperty(candidate, "kdenlive:uuid") || reader.GetSequenceID(candidate) == sequence->GetID())
            shown = candidate;
    if (!shown) return kImport_FileMissing;

    if (TickTime const end = reader.GetDuration(shown); out == sequence->GetDuration() && in < end) out = end;
    // An editor may have saved black or nothing under the tracks, and the user has chosen neither.
    if (pugi::xml_node const clip = reader.FindBackground(shown);
        clip && IsBlackOrTransparent(ReadProperty(clip, "resource")))
        Set(clip, "resource", hasAlpha && !WipesOverBackground(shown) ? kNothingToSee : "black");
    Documents documents(file, leftOut, files);
    documents.Prepare(reader, shown, true);
    if (!shown.attribute("id")) shown.append_attribute("id") = "shown";
    // The last element plays. Without a stretch of its own it would run on in black.
    std::int64_t const frame = reader.GetFrameRate().ticks;
    pugi::xml_node track = reader.GetDocument().child("mlt").append_child("tractor").append_child("track");
    track.append_attribute("producer") = shown.attribute("id").value();
    track.append_attribute("in") = static_cast<long long>((in.ticks + frame / 2) / frame);
    track.append_attribute("out") = static_cast<long long>((out.ticks + frame / 2) / frame - 1);
    documents.Write(reader, file);
    return ZKL::kResult_OK;
}

}  // namespace BE
