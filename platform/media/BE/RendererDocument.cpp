#include <algorithm>
#include <cctype>
#include <climits>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <map>
#include <optional>
#include <set>
#include <string_view>
#include <vector>

#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/File.h"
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
    return path.size() < PATH_MAX && std::filesystem::is_regular_file(path, error);
}

UTF8String EndingOf(UTF16String const& file) {
    return UTF16to8(qelcore::utility::LowerCase(ZKL::PathUtils::GetExtensionPart(file)));
}

bool IsProject(UTF16String const& file) {
    static std::set<std::string_view> const endings{".mlt",  ".kdenlive", ".westley", ".xml", ".story",
                                                    ".kino", ".graphics", ".jfx",     ".jef"};
    return endings.contains(EndingOf(file));
}

// Effects read what they do out of these. All other files that a project shows are pictures, films and sounds, and no
// texts that call themselves so: the renderer would draw them.
bool MayBeOpened(UTF16String const& file) {
    static std::set<std::string_view> const tables{".srt", ".ass", ".ssa", ".cube", ".3dl",  ".dat",  ".m3d", ".csp",
                                                   ".trf", ".gpx", ".tcx", ".fit",  ".rnnn", ".sofa", ".svg", ".json",
                                                   ".lottie", ".rawr", ".tgs"};
    return IsFile(UTF16to8(file)) && (tables.contains(EndingOf(file)) || !IsListOrText(file));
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

// Kdenlive names the copy that it works on, "/tmp/1798100481005.srt" after the number of the document. What was saved
// is "cut.kdenlive.srt" beside the project. Empty: it is something else.
UTF8String FindSavedSubtitles(ProjectReader const& reader, std::string_view value) {
    char const* const id = ReadProperty(reader.FindElement("main_bin"), "kdenlive:docproperties.documentid");
    std::string_view const name = value.substr(value.find_last_of('/') + 1);
    if (!*id || !value.starts_with('/') || !name.starts_with(id)) return {};
    UTF8String const saved = UTF16to8(reader.GetForm().path) + UTF8String(name.substr(std::strlen(id)));
    return IsFile(saved) ? saved : UTF8String();
}

// The project as its editor has saved it, and those that it shows, made ready for the renderer. That one can open no
// other files of the user than `files`, so it does not matter what else a project says.
class Documents {
public:
    Documents(File const& file, std::vector<UTF16String>& leftOut, std::vector<UTF16String>& files)
        : mFile(file), mLeftOut(leftOut), mFiles(files) {}

    void Prepare(ProjectReader& reader, bool inItsOwnForm) {
        pugi::xml_node mlt = reader.GetDocument().child("mlt");
        mlt.remove_attribute("producer");
        for (char const* const name : {"LC_NUMERIC", "root"}) mlt.remove_attribute(name);
        mlt.append_attribute("LC_NUMERIC") = "C";  // the reader makes them so
        mlt.append_attribute("root") = UTF16to8(reader.GetRoot()).c_str();
        pugi::xml_node const profile = mlt.child("profile");
        if (inItsOwnForm) WriteProfile(reader, mlt.prepend_child("profile"), profile);
        mlt.remove_child(profile);
        for (pugi::xml_node const element : mlt.children())
            if (std::strcmp(element.name(), "producer") == 0 || std::strcmp(element.name(), "chain") == 0)
                PrepareClip(reader, element);
        PrepareValues(reader, mlt);
    }

private:
    // What is absent would be that of old television.
    static void WriteProfile(ProjectReader const& reader, pugi::xml_node profile, pugi::xml_node source) {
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
    }

    void PrepareClip(ProjectReader& reader, pugi::xml_node clip) {
        auto const [kind, path] = reader.GetMedia(clip);
        UTF8String const service = ReadProperty(clip, "mlt_service"), resource = ReadProperty(clip, "resource");
        bool const isFast = service == "timewarp";
        for (UTF16String const& file : reader.FindDrawings(clip)) NoteFile(file);
        if (kind == ProjectReader::Media::kSeries)
            for (UTF16String const& picture : FindPictures(path)) NoteFile(picture);
        if (service == "kdenlivetitle" && !resource.empty()) {
            // A template, used in place of a title of its own.
            UTF8String title;
            if (ZKL::ResultSucceeded(ReadProjectText(MakePath(reader, resource), title))) Set(clip, "xmldata", title);
        }
        if (kind != ProjectReader::Media::kFile && kind != ProjectReader::Media::kProject) return;
        // The file itself, and not a small stand-in for it.
        UTF8String shown = UTF16to8(path);
        if (IsProject(path)) {
            // Its frames would last as long as those of this film, unless it is played as a film of its own.
            bool const isAlone = !isFast && !HasRate(path, reader.GetFrameRate());
            shown = CopyOf(path, isAlone);
            if (shown.empty()) {
                NoteName(UTF16to8(File(path).Name()), mLeftOut);
                shown = kNothingToSee;
            }
            if (!isFast) Set(clip, "mlt_service", shown == kNothingToSee ? "color" : isAlone ? "consumer" : "xml");
        }
        if (isFast) Set(clip, "warp_resource", shown);
        Set(clip, "resource", isFast ? ReadProperty(clip, "warp_speed") + (":" + shown) : shown);
    }

    void PrepareValues(ProjectReader const& reader, pugi::xml_node parent) {
        for (pugi::xml_node const element : parent.children()) {
            for (pugi::xml_attribute attribute : element.attributes())
                if (UTF8String const value = PrepareValue(reader, attribute.value()); !value.empty())
                    attribute = value.c_str();
            if (UTF8String const value = PrepareValue(reader, element.text().get()); !value.empty())
                element.text() = value.c_str();
            PrepareValues(reader, element);
        }
    }

    // Empty: it stays as it is.
    UTF8String PrepareValue(ProjectReader const& reader, std::string_view value) {
        if (value.find('.') == value.npos || value.size() >= PATH_MAX) return {};
        if (UTF8String const wipe = FindOwnWipe(value); !wipe.empty()) return wipe;
        UTF8String const subtitles = FindSavedSubtitles(reader, value);
        // "2:film.mp4" is a fast one.
        for (std::string_view const name : {value, value.substr(value.find(':') + 1), std::string_view(subtitles)})
            if (!name.empty()) NoteFile(MakePath(reader, name));
        return subtitles;
    }

    void NoteFile(UTF16String const& path) {
        if (mKnown.insert(path).second && MayBeOpened(path)) mFiles.push_back(path);
    }

    static UTF16String MakePath(ProjectReader const& reader, std::string_view name) {
        UTF16String const path = UTF8to16(UTF8String(name));
        return path.starts_with(u'/') ? path : ZKL::PathUtils::AddTrailingSlash(reader.GetRoot()) + path;
    }

    // True also for what cannot be read.
    bool HasRate(UTF16String const& path, FrameRate rate) {
        auto const [known, isNew] = mRates.try_emplace(path);
        ProjectReader reader;
        if (isNew && IsFile(UTF16to8(path)) && Load(reader, path)) known->second = reader.GetFrameRate();
        return known->second.value_or(rate) == rate;
    }

    // The document of a project that is used in another one: in the form of that, or in its own. Empty: it cannot be
    // read, or shows itself.
    UTF8String CopyOf(UTF16String const& path, bool inItsOwnForm) {
        constexpr std::size_t kMost = 100;
        auto const [known, isNew] = mCopies.try_emplace({path, inItsOwnForm});
        UTF8String& copy = known->second;
        ProjectReader reader;
        if (!isNew || mCopies.size() > kMost || !IsFile(UTF16to8(path)) || !Load(reader, path)) return copy;
        Prepare(reader, inItsOwnForm);
        UTF16String const name = qelcore::utility::NumberToString(mCopies.size()) + u"-" + mFile.Name();
        UTF16String const free =
            ZKL::PathUtils::MakeUniqueFilename(ZKL::PathUtils::AddTrailingSlash(mFile.Parent().FullPath()) + name);
        qelcore::filesupport::SafeSave::Write(File(free), DocumentText(reader.GetDocument(), pugi::format_default));
        return copy = UTF16to8(free);
    }

    File const mFile;
    std::vector<UTF16String>&mLeftOut, &mFiles;
    std::set<UTF16String> mKnown;
    std::map<std::pair<UTF16String, bool>, UTF8String> mCopies;
    std::map<UTF16String, std::optional<FrameRate>> mRates;
};

}  // namespace

Result WriteRendererDocument(ISequenceRef sequence, TickTime in, TickTime& out, bool hasAlpha, File const& file,
                             std::vector<UTF16String>& leftOut, std::vector<UTF16String>& files) {
    ProjectReader reader;
    if (!Load(reader, sequence->GetProjectPath())) return kImport_FileMissing;
    pugi::xml_node shown;
    for (pugi::xml_node const candidate : reader.FindSequences())
        if (reader.GetSequenceID(candidate) == sequence->GetID()) shown = candidate;
    if (!shown) return kImport_FileMissing;

    if (TickTime const end = reader.GetDuration(shown); out == sequence->GetDuration() && in < end) out = end;
    try {
        // An editor may have saved black or nothing under the tracks, and the user has chosen neither.
        if (pugi::xml_node const clip = reader.FindBackground(shown);
            clip && IsBlackOrTransparent(ReadProperty(clip, "resource")))
            Set(clip, "resource", hasAlpha && !WipesOverBackground(shown) ? kNothingToSee : "black");
        Documents(file, leftOut, files).Prepare(reader, true);
        if (!shown.attribute("id")) shown.append_attribute("id") = "shown";
        // The last element plays. Without a stretch of its own it would run on in black.
        std::int64_t const frame = reader.GetFrameRate().ticks;
        pugi::xml_node track = reader.GetDocument().child("mlt").append_child("tractor").append_child("track");
        track.append_attribute("producer") = shown.attribute("id").value();
        track.append_attribute("in") = static_cast<long long>((in.ticks + frame / 2) / frame);
        track.append_attribute("out") = static_cast<long long>((out.ticks + frame / 2) / frame - 1);
        qelcore::filesupport::SafeSave::Write(file, DocumentText(reader.GetDocument(), pugi::format_default));
        return ZKL::kResult_OK;
    } catch (qelcore::filesupport::file_exception const&) {
        qelcore::debug::ReportException("BE::WriteRendererDocument");
        return ZKL::kResult_Failed;
    }
}

}  // namespace BE
