#include <algorithm>
#include <cctype>
#include <charconv>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <iterator>
#include <map>
#include <optional>
#include <set>
#include <string_view>
#include <vector>

#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/File.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/core/qelcore/Text.h"
#include "platform/media/BE/MediaFile.h"
#include "platform/media/BE/Project.h"
#include "platform/media/BE/ProjectReader.h"
#include "platform/media/BE/RendererServices.h"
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

// A word that ends with "*" stands for all that begin so.
bool Matches(std::string_view word, std::string_view name) {
    return word.ends_with('*') ? name.starts_with(word.substr(0, word.size() - 1)) : word == name;
}

RendererService const* FindService(std::string_view kind, std::string_view name) {
    for (RendererService const& service : GetRendererServices()) {
        if (service.kind != kind || !name.starts_with(service.family)) continue;
        std::string_view const rest = name.substr(service.family.size());
        if (AnyWord(service.names, [&](std::string_view word) { return Matches(word, rest); })) return &service;
    }
    return nullptr;
}

// What the setting names: a word behind "=", or nothing for a plain value. Absent: it must not be given.
std::optional<std::string_view> FindSetting(std::string_view settings, std::string_view name) {
    // Everywhere in the renderer, this one reads more settings from a file.
    if (name == "properties" || name.ends_with(".properties")) return {};
    std::optional<std::string_view> found;
    AnyWord(settings, [&](std::string_view word) {
        std::size_t const sign = std::min(word.find('='), word.size());
        if (!Matches(word.substr(0, sign), name)) return false;
        found = word.substr(std::min(sign + 1, word.size()));
        return true;
    });
    return found;
}

// The renderer chooses by these how it opens what is only named.
bool HasEnding(std::string_view file, std::string_view endings) {
    UTF16String const ending =
        qelcore::utility::LowerCase(ZKL::PathUtils::GetExtensionPart(UTF8to16(UTF8String(file))));
    return ending.size() > 1 &&
           AnyWord(endings, [&, own = UTF16to8(ending.substr(1))](std::string_view word) { return word == own; });
}
constexpr std::string_view kProjects = "mlt kdenlive westley xml story kino graphics jfx jef";
constexpr std::string_view kDrawings = "json lottie rawr tgs svg svgz";
constexpr std::string_view kPictures =
    "png jpg jpeg jfif bmp gif tif tiff tga webp avif heic heif jxl exr dds pcx pgm ppm psd xcf kra ico svg svgz";
constexpr std::string_view kFilms =
    "mp4 m4v mov qt mkv webm avi mts m2ts m2t ts mpg mpeg vob mxf wmv asf flv f4v 3gp 3g2 ogv ogm dv gif mjpeg mjpg "
    "mp3 m4a aac ac3 eac3 wav wave w64 aif aiff flac ogg oga opus wma mka amr caf au";

constexpr std::string_view kOfEveryClip = "in out length eof ttl loop begin aspect_ratio mlt_image_format";
constexpr std::string_view kOfEveryEffect =
    "in out track a_track b_track always_active accepts_blanks mlt_image_format";

using Settings = std::vector<std::pair<UTF8String, UTF8String>>;

// As the renderer counts them: attributes too, and of several with one name the last.
Settings ReadSettings(pugi::xml_node element) {
    Settings settings;
    auto const set = [&](UTF8String const& name, char const* value) {
        auto const old = std::ranges::find(settings, name, &Settings::value_type::first);
        if (old == settings.end())
            settings.emplace_back(name, value);
        else
            old->second = value;
    };
    for (pugi::xml_attribute const attribute : element.attributes()) set(attribute.name(), attribute.value());
    for (pugi::xml_node const property : element.children("property"))
        set(property.attribute("name").value(), property.text().get());
    return settings;
}

UTF8String Get(Settings const& settings, std::string_view name) {
    auto const found = std::ranges::find(settings, name, &Settings::value_type::first);
    return found == settings.end() ? UTF8String() : found->second;
}

void Set(pugi::xml_node element, UTF8String const& name, UTF8String const& value) {
    pugi::xml_node property = element.append_child("property");
    property.append_attribute("name") = name.c_str();
    property.text() = value.c_str();
}

bool IsFile(UTF8String const& path) {
    std::error_code error;
    return std::filesystem::is_regular_file(path, error);
}

// The renderer looks for a way to open whatever it gets, and finds one for a list of private texts called "film.mp4".
bool IsMedia(UTF8String const& path) { return IsFile(path) && !IsListOrText(UTF8to16(path)); }

// "img%04d.png", "img%04d.png?begin=12" and ".all.png" are many pictures. Only such a number may stand for others.
bool IsSeries(std::string_view name) {
    std::string_view const file = name.substr(0, name.find('?'));
    std::string_view query = name.substr(file.size());
    constexpr std::string_view kHarmless = "?&=:begin0123456789";
    if (query.find_first_not_of(kHarmless) != query.npos || !HasEnding(file, kPictures)) return false;
    std::size_t const sign = file.find('%');
    if (sign == file.npos) return file.find("/.all.") != file.npos || file.starts_with(".all.");
    std::size_t const letter = file.find_first_not_of("0123456789", sign + 1);
    return letter != file.npos && letter - sign <= 3 && file[letter] == 'd' && file.find('%', letter) == file.npos;
}

// The renderer makes all transparent that a wipe of this kind has uncovered over nothing, so such films stay on black.
bool WipesOverBackground(pugi::xml_node sequence) {
    for (pugi::xml_node const transition : sequence.children("transition")) {
        Settings const settings = ReadSettings(transition);
        bool const isOnLowest = std::atoi(Get(settings, "a_track").c_str()) == 0;
        if (isOnLowest && Get(settings, "mlt_service") == "composite" && !Get(settings, "luma").empty() &&
            Get(settings, "disable") != "1")
            return true;
    }
    return false;
}

// Makes documents for the renderer. Nothing of a foreign document goes into them but values that were judged, so they
// cannot mean anything else to the renderer than they did here.
class DocumentFamily {
public:
    DocumentFamily(File const& file, std::vector<UTF16String>& leftOut) : mFile(file), mLeftOut(leftOut) {}

    // The document of a project that is used in another one: in the form of that, or in its own. Empty: it cannot be
    // read, or shows itself.
    UTF8String CopyOf(UTF8String const& path, bool inItsOwnForm);
    // True also for what cannot be read.
    bool HasRate(UTF8String const& path, FrameRate rate);
    void NoteLeftOut(std::string_view name) { NoteName(name, mLeftOut); }

private:
    File const mFile;
    std::vector<UTF16String>& mLeftOut;
    std::map<std::pair<UTF8String, bool>, UTF8String> mCopies;
    std::map<UTF8String, std::optional<FrameRate>> mRates;
};

class DocumentWriter {
public:
    DocumentWriter(ProjectReader& reader, DocumentFamily& family) : mReader(reader), mFamily(family) {
        mRoot = mDocument.append_child("mlt");
        // How numbers are written: the reader makes them so.
        mRoot.append_attribute("LC_NUMERIC") = "C";
    }

    // Gives the new name of an element, once all that it uses is written. Empty: it shows itself.
    UTF8String Write(pugi::xml_node element, int depth = 0) {
        if (!element || depth > kDeepest) return {};
        auto const [known, isNew] = mNames.try_emplace(element.internal_object());
        if (!isNew) return known->second;
        UTF8String& name = known->second;
        std::string_view const kind = element.name();
        if (kind == "playlist")
            name = WritePlaylist(element, depth);
        else if (kind == "tractor")
            name = WriteTractor(element, depth);
        else if (kind == "producer" || kind == "chain")
            name = WriteClip(element);
        return name;
    }

    // Before all else: what lies under the tracks of this sequence. An editor may have saved black or nothing, and the
    // user has chosen neither.
    void SetBackground(pugi::xml_node sequence, char const* colour) {
        pugi::xml_node const clip = mReader.FindBackground(sequence);
        if (clip && IsBlackOrTransparent(ReadProperty(clip, "resource"))) mBackground = {clip, colour};
    }

    pugi::xml_node Append(char const* kind) {
        pugi::xml_node element = mRoot.append_child(kind);
        element.append_attribute("id") = ("e" + std::to_string(++mCount)).c_str();
        return element;
    }
    // Size and rate of the film. In a project that another one shows, the renderer would take them for both, unless it
    // plays that as a film of its own.
    void WriteProfile() {
        IMediaInfo const& form = mReader.GetForm();
        auto const [pixelWidth, pixelHeight] = form.pixelAspectRatio;
        pugi::xml_node const source = mReader.GetDocument().child("mlt").child("profile");
        pugi::xml_node profile = mRoot.prepend_child("profile");
        profile.append_attribute("width") = form.width;
        profile.append_attribute("height") = form.height;
        profile.append_attribute("sample_aspect_num") = pixelWidth;
        profile.append_attribute("sample_aspect_den") = pixelHeight;
        // What is absent would be that of old television.
        std::pair<char const*, unsigned> const others[] = {{"display_aspect_num", form.width * pixelWidth},
                                                           {"display_aspect_den", form.height * pixelHeight},
                                                           {"progressive", 1},
                                                           {"frame_rate_num", 25},
                                                           {"frame_rate_den", 1},
                                                           {"colorspace", 709}};
        for (auto const& [name, absent] : others)
            profile.append_attribute(name) = source.attribute(name).as_uint(absent);
    }
    UTF8String GetText() const { return DocumentText(mDocument, pugi::format_default); }

private:
    static void CopyAttributes(pugi::xml_node from, pugi::xml_node to, std::initializer_list<char const*> names) {
        for (char const* const name : names)
            if (pugi::xml_attribute const value = from.attribute(name)) to.append_attribute(name) = value.value();
    }

    UTF8String WritePlaylist(pugi::xml_node source, int depth) {
        std::vector<UTF8String> shown;
        for (pugi::xml_node const entry : source.children("entry"))
            shown.push_back(Write(mReader.FindElement(entry.attribute("producer").value()), depth + 1));
        pugi::xml_node playlist = Append("playlist");
        CopyAttributes(source, playlist, {"in", "out"});
        auto next = shown.begin();
        for (pugi::xml_node const part : source.children()) {
            std::string_view const kind = part.name();
            if (kind == "blank") CopyAttributes(part, playlist.append_child("blank"), {"length"});
            if (kind != "entry") continue;
            UTF8String const& clip = *next++;
            if (clip.empty()) continue;
            pugi::xml_node entry = playlist.append_child("entry");
            entry.append_attribute("producer") = clip.c_str();
            CopyAttributes(part, entry, {"in", "out"});
            WriteEffects(part, entry);
        }
        WriteEffects(source, playlist);
        return playlist.attribute("id").value();
    }

    UTF8String WriteTractor(pugi::xml_node source, int depth) {
        std::vector<std::pair<pugi::xml_node, UTF8String>> tracks;
        for (pugi::xml_node const place : {source, source.child("multitrack")})
            for (pugi::xml_node const track : place.children("track")) {
                UTF8String name = Write(mReader.FindElement(track.attribute("producer").value()), depth + 1);
                // Effects count the tracks.
                if (name.empty()) name = Append("playlist").attribute("id").value();
                tracks.emplace_back(track, name);
            }
        pugi::xml_node tractor = Append("tractor");
        CopyAttributes(source, tractor, {"in", "out"});
        for (auto const& [track, name] : tracks) {
            pugi::xml_node copy = tractor.append_child("track");
            copy.append_attribute("producer") = name.c_str();
            CopyAttributes(track, copy, {"in", "out", "hide"});
        }
        WriteEffects(source, tractor);
        return tractor.attribute("id").value();
    }

    UTF8String WriteClip(pugi::xml_node source) {
        Settings settings = ReadSettings(source);
        UTF8String service = Get(settings, "mlt_service");
        UTF8String const resource = Get(settings, "resource");
        if (std::string_view const colour = ReadColour(resource); service.empty() && !colour.empty()) {
            service = "color";
            Replace(settings, "resource", UTF8String(colour));
        } else if (UTF16String const file = mReader.GetFilePath(source); !file.empty() && !IsSeries(resource)) {
            // The file itself, and not a small stand-in for it.
            Replace(settings, service == "timewarp" ? "warp_resource" : "resource", UTF16to8(file));
            if (HasEnding(UTF16to8(file), kProjects) && service != "timewarp") service = "xml";
        } else if (service == "kdenlivetitle" && !resource.empty()) {
            // A template, used in place of a title of its own.
            UTF8String title;
            if (ZKL::ResultSucceeded(ReadProjectText(UTF8to16(MakePath(resource)), title)))
                Replace(settings, "xmldata", title);
        }
        if (source == mBackground.first) Replace(settings, "resource", mBackground.second);
        if (service.empty()) service = HasEnding(Get(settings, "resource"), kPictures) ? "qimage" : "avformat";
        // Its frames would last as long as those of this film.
        if (service.starts_with("xml") && !mFamily.HasRate(MakePath(Get(settings, "resource")), mReader.GetFrameRate()))
            service = "consumer";

        pugi::xml_node clip = Append(source.name());
        RendererService const* const known = FindService("clip", service);
        if (!known || !WriteSettings(clip, settings, known->settings, kOfEveryClip)) {
            mFamily.NoteLeftOut(known && !resource.empty() ? UTF16to8(File(UTF8to16(resource)).Name()) : service);
            while (clip.remove_child("property")) {}
            WriteSettings(clip, settings, {}, kOfEveryClip);
            Set(clip, "resource", kNothingToSee);
            service = "color";
        }
        FinishClip(clip, service);
        UTF8String const name = clip.attribute("id").value();
        if (service == "kdenlivetitle") mTitles.insert(name);
        WriteEffects(source, clip);
        return name;
    }

    // What the renderer cannot open with the service that is named, it opens by its name, however that ends. So films
    // are opened only when they are shown, which has no second way.
    void FinishClip(pugi::xml_node clip, UTF8String const& service) {
        bool const isFilm = service.starts_with("avformat");
        Set(clip, "mlt_service", isFilm ? "avformat-novalidate" : service);
        if (service == "timewarp")
            Set(clip, "resource",
                UTF8String(ReadProperty(clip, "warp_speed")) + ":" + ReadProperty(clip, "warp_resource"));
        else if (!*ReadProperty(clip, "resource"))
            Set(clip, "resource", {});
        if (!isFilm || *ReadProperty(clip, "length")) return;
        if (IMediaInfoRef const info = mReader.GetMediaInfo(UTF8to16(ReadProperty(clip, "resource"))))
            Set(clip, "length", std::to_string(info->duration.ticks / mReader.GetFrameRate().ticks));
    }

    static void Replace(Settings& settings, std::string_view name, UTF8String const& value) {
        std::erase_if(settings, [&](auto const& setting) { return setting.first == name; });
        settings.emplace_back(name, value);
    }

    // Gives the names of what stays out: files and colours that the renderer must not open. Absent: without them, or
    // with the numbers that it has, all of the element does harm or nothing.
    std::optional<std::vector<UTF8String>> WriteSettings(pugi::xml_node element, Settings const& settings,
                                                         std::string_view allowed, std::string_view common = {}) {
        std::vector<UTF8String> refused;
        bool const isIncomplete = AnyWord(allowed, [&](std::string_view word) {
            return word.ends_with('!') && Get(settings, word.substr(0, word.find('='))).empty();
        });
        if (isIncomplete) return {};
        for (auto const& [name, value] : settings) {
            std::optional<std::string_view> kind = FindSetting(common, name);
            if (!kind) kind = FindSetting(allowed, name);
            if (!kind || *kind == "nothing" || name == "id" || name == "mlt_service") continue;
            bool const isNeeded = kind->ends_with('!');
            if (isNeeded) kind->remove_suffix(1);
            // What names no file says nothing, but an empty value may differ from none.
            if (value.empty() && !kind->empty()) continue;
            if (*kind == "filter" || *kind == "transition") {
                RendererService const* const inner = FindService(*kind, value);
                if (!inner) return {};
                Settings own;
                UTF8String const prefix = name + ".";
                for (auto const& [innerName, innerValue] : settings)
                    if (innerName.starts_with(prefix)) own.emplace_back(innerName.substr(prefix.size()), innerValue);
                pugi::xml_node holder = mScratch.append_child("inner");
                auto const refusedInside = WriteSettings(holder, own, inner->settings);
                if (!refusedInside) return {};
                for (UTF8String const& setting : *refusedInside) refused.push_back(prefix + setting);
                Set(element, name, value);
                for (pugi::xml_node const setting : holder.children())
                    Set(element, prefix + setting.attribute("name").value(), setting.text().get());
                continue;
            }
            if (std::optional<UTF8String> const judged = Judge(*kind, value))
                Set(element, name, *judged);
            else if (isNeeded || *kind == "curve" || IsRange(*kind))
                return {};
            else
                refused.push_back(name);
        }
        return refused;
    }

    static bool IsRange(std::string_view kind) { return kind.find("..") != kind.npos; }

    // Absent: it must not be opened.
    std::optional<UTF8String> Judge(std::string_view kind, UTF8String const& value) {
        if (kind.empty()) return value;
        if (kind == "colour") return IsColour(value) ? std::optional(value) : std::nullopt;
        if (kind == "background") {
            std::string_view const colour = ReadColour(value);
            return !colour.empty() && IsColour(colour) ? std::optional(value) : std::nullopt;
        }
        if (kind == "number")
            return value.find_first_not_of("0123456789.,-+e") == value.npos ? std::optional(value) : std::nullopt;
        if (IsRange(kind)) return HasOnlyNumbers(kind, value) ? std::optional(value) : std::nullopt;
        if (kind == "curve") return IsCurve(value) ? std::optional(value) : std::nullopt;
        if (kind == "sox") return JudgeSoundEffect(value);
        if (kind == "title") return JudgeTitle(value);

        UTF8String const path = MakePath(value);
        bool const isMask = kind == "mask";
        if (isMask) kind = "wipe";
        // As masks it crashes at all other names than those that it knows.
        if (kind == "wipe" && !IsFile(path)) return FindOwnWipe(value, isMask ? "luma" : "");
        if (kind == "folder") return std::filesystem::is_directory(path) ? std::optional(path) : std::nullopt;
        if (kind == "pictures" && IsSeries(path)) return path;
        if (kind == "subtitles")
            if (UTF8String const saved = FindSavedSubtitles(path); IsFile(saved)) return saved;
        if (kind == "table" || kind == "subtitles") return IsFile(path) ? std::optional(path) : std::nullopt;
        if (kind == "film") return IsMedia(path) ? std::optional(path) : std::nullopt;
        // The renderer sees an ending before this sign, where the file has none.
        if (path.find('?') != path.npos) return {};
        bool const isStandalone = kind == "standalone";
        bool const isProject = isStandalone || kind == "project" || kind == "media" || kind == "wipe";
        if (isProject && HasEnding(path, kProjects)) {
            UTF8String const copy = mFamily.CopyOf(path, isStandalone);
            return copy.empty() ? std::nullopt : std::optional(copy);
        }
        bool const isPicture = HasEnding(path, kPictures) && path.find('%') == path.npos;
        bool const isDrawing = HasEnding(path, kDrawings);
        bool const fits =
            (kind == "drawing" && isDrawing) ||
            ((kind == "media" || kind == "wipe") && (isPicture || isDrawing || HasEnding(path, kFilms))) ||
            ((kind == "picture" || kind == "pictures") && isPicture);
        return fits && IsMedia(path) ? std::optional(path) : std::nullopt;
    }

    // "%luma01.pgm", or "/app/share/kdenlive/lumas/HD/luma01.pgm" of an editor that is installed elsewhere: the
    // renderer has such pictures itself, and knows them by their bare names.
    static std::optional<UTF8String> FindOwnWipe(std::string_view value, std::string_view begin) {
        constexpr std::size_t kLongest = 100;
        std::string_view const name = value.substr(value.find_last_of("/%") + 1);
        bool const isPlain = std::ranges::all_of(
            name, [](unsigned char c) { return std::isalnum(c) || c == '_' || c == '-' || c == '.'; });
        if (!isPlain || !name.starts_with(begin) || !name.ends_with(".pgm") || name.size() > kLongest) return {};
        return "%" + UTF8String(name);
    }

    // Kdenlive names the copy that it works on, "/tmp/1798100481005.srt" after the number of the document. What was
    // saved is "cut.kdenlive.srt" beside the project.
    UTF8String FindSavedSubtitles(UTF8String const& workingCopy) const {
        char const* const id = ReadProperty(mReader.FindElement("main_bin"), "kdenlive:docproperties.documentid");
        UTF8String const name = UTF16to8(File(UTF8to16(workingCopy)).Name());
        if (!*id || !name.starts_with(id)) return {};
        return UTF16to8(mReader.GetForm().path) + name.substr(std::strlen(id));
    }

    // "0.5" or "50%", or "0=0.5;25=1" where it changes. Words are no numbers. The range is such as "-1..400".
    static bool HasOnlyNumbers(std::string_view range, std::string_view value) {
        std::size_t const dots = range.find("..");
        int least = 0, most = 0;
        std::from_chars(range.data(), range.data() + dots, least);
        std::from_chars(range.data() + dots + 2, range.data() + range.size(), most);
        while (!value.empty()) {
            std::string_view number = value.substr(0, value.find(';'));
            value.remove_prefix(std::min(number.size() + 1, value.size()));
            number.remove_prefix(number.find('=') + 1);
            // The renderer reads a number behind these as well.
            number.remove_prefix(std::min(number.find_first_not_of(" \t\r\n\v\f+"), number.size()));
            double parsed = 0;
            auto const [rest, error] = std::from_chars(number.data(), number.data() + number.size(), parsed);
            if (error == std::errc::invalid_argument) continue;
            std::string_view const unit = number.substr(std::size_t(rest - number.data()));
            bool const isWhole = error == std::errc() && (unit.empty() || unit == "%");
            if (!isWhole || !(parsed >= least && parsed <= (unit == "%" ? 100 : most))) return false;
        }
        return true;
    }

    // "-1;-1#0;0#0.1;0.1|0.9;0.9#1;1#2;2": points, each between its two handles. The renderer crashes at points that
    // lie beside the picture's brightness of 0 to 1; handles may.
    static bool IsCurve(std::string_view value) {
        constexpr std::string_view kSeparators = ";#;#;|";
        constexpr std::size_t kBrightness = 2;
        char const *at = value.data(), *const end = at + value.size();
        for (std::size_t i = 0;; i = (i + 1) % kSeparators.size()) {
            double number = 0;
            auto const [rest, error] = std::from_chars(at, end, number);
            if (error != std::errc() || !std::isfinite(number)) return false;
            if (i == kBrightness && (number < 0 || number > 1)) return false;
            if (rest == end) return i + 1 == kSeparators.size();
            if (*rest != kSeparators[i]) return false;
            at = rest + 1;
        }
    }

    // A name, or a number with "#" or "0x" before it.
    static bool IsColour(std::string_view value) {
        return std::ranges::all_of(value, [](unsigned char c) { return std::isalnum(c) || c == '#'; });
    }

    UTF8String MakePath(UTF8String const& name) const {
        return name.starts_with('/') ? name : UTF16to8(ZKL::PathUtils::AddTrailingSlash(mReader.GetRoot())) + name;
    }

    // "gain 3.5", "flanger 0 2 0 71 0.5 sine 25 linear": some effects of this collection take files and libraries, so
    // only numbers and these words follow the name.
    static std::optional<UTF8String> JudgeSoundEffect(UTF8String const& value) {
        constexpr std::string_view kEffects =
            "allpass band bandpass bandreject bass chorus compand contrast dcshift deemph delay earwax echo echos "
            "equalizer flanger gain highpass loudness lowpass overdrive phaser pitch reverb riaa stretch tempo treble "
            "tremolo vol";
        std::size_t const end = std::min(value.find(' '), value.size());
        std::string_view const name = std::string_view(value).substr(0, end);
        bool const isKnown = AnyWord(kEffects, [&](std::string_view word) { return word == name; });
        bool const hasOthers = AnyWord(std::string_view(value).substr(end), [](std::string_view word) {
            return word.find_first_not_of("0123456789.,:-+kqohdB%") != word.npos &&
                   !AnyWord("sine triangle linear quadratic", [&](std::string_view known) { return known == word; });
        });
        return isKnown && !hasOthers ? std::optional(value) : std::nullopt;
    }

    // Titles are documents of their own, with pictures.
    std::optional<UTF8String> JudgeTitle(UTF8String const& text) {
        pugi::xml_document title;
        constexpr unsigned kOptions = (pugi::parse_default | pugi::parse_ws_pcdata) & ~pugi::parse_eol;
        if (!title.load_buffer(text.data(), text.size(), kOptions) || IsNestedTooDeep(title)) return {};
        JudgePictures(title);
        return DocumentText(title, pugi::format_raw | pugi::format_no_declaration);
    }

    void JudgePictures(pugi::xml_node parent) {
        for (pugi::xml_node const element : parent.children()) {
            if (pugi::xml_attribute address = element.attribute("url"); *address.value()) {
                std::optional<UTF8String> const picture = Judge("picture", address.value());
                // Titles can also hold it themselves.
                if (!picture && !element.attribute("base64"))
                    mFamily.NoteLeftOut(UTF16to8(File(UTF8to16(address.value())).Name()));
                address = picture.value_or(UTF8String()).c_str();
            }
            JudgePictures(element);
        }
    }

    void WriteEffects(pugi::xml_node source, pugi::xml_node target) {
        bool const isClip = std::string_view(target.name()) == "producer" || std::string_view(target.name()) == "chain";
        for (pugi::xml_node const effect : source.children()) {
            std::string_view const kind = effect.name();
            if (kind != "filter" && kind != "transition" && kind != "link") continue;
            Settings const settings = ReadSettings(effect);
            UTF8String const service = Get(settings, "mlt_service");
            // It only measures, for the meters of the editor.
            if (Get(settings, "disable") == "1" || service == "audiolevel") continue;
            pugi::xml_node copy = target.append_child(effect.name());
            Set(copy, "mlt_service", service);
            RendererService const* known = FindService(kind, service);
            if (!known && !isClip) known = FindService("filter in a track", service);
            if (!known && ShowsTitle(target)) known = FindService("filter of a title", service);
            auto const refused = known ? WriteSettings(copy, settings, known->settings, kOfEveryEffect) : std::nullopt;
            if (!refused) {
                mFamily.NoteLeftOut(service.empty() ? kind : service);
                target.remove_child(copy);
                continue;
            }
            for (UTF8String const& setting : *refused)
                mFamily.NoteLeftOut(UTF16to8(qelcore::ZString("$$$/RWT/BE/SettingLeftOut=@0 (only its @1)",
                                                              {UTF8to16(service), UTF8to16(setting)})));
        }
    }

    // A clip, or the place of one in a track.
    bool ShowsTitle(pugi::xml_node target) const {
        char const* const clip = target.attribute("producer").value();
        return mTitles.contains(*clip ? clip : target.attribute("id").value());
    }

    ProjectReader& mReader;
    DocumentFamily& mFamily;
    std::pair<pugi::xml_node, char const*> mBackground;
    pugi::xml_document mDocument, mScratch;
    pugi::xml_node mRoot;
    std::map<void const*, UTF8String> mNames;
    std::set<UTF8String> mTitles;
    int mCount = 0;
};

bool DocumentFamily::HasRate(UTF8String const& path, FrameRate rate) {
    auto const [known, isNew] = mRates.try_emplace(path);
    ProjectReader reader;
    if (isNew && IsFile(path) && Load(reader, UTF8to16(path))) known->second = reader.GetFrameRate();
    return known->second.value_or(rate) == rate;
}

UTF8String DocumentFamily::CopyOf(UTF8String const& path, bool inItsOwnForm) {
    constexpr std::size_t kMost = 100;
    auto const [known, isNew] = mCopies.try_emplace({path, inItsOwnForm});
    UTF8String& copy = known->second;
    if (!isNew) return copy;
    ProjectReader reader;
    if (mCopies.size() > kMost || !IsFile(path) || !Load(reader, UTF8to16(path))) return copy;
    // The last element plays.
    pugi::xml_node last;
    for (pugi::xml_node const element : reader.GetDocument().child("mlt").children())
        if (element.attribute("id")) last = element;
    DocumentWriter writer(reader, *this);
    if (inItsOwnForm) writer.WriteProfile();
    if (writer.Write(last).empty()) return copy;
    UTF16String const name = qelcore::utility::NumberToString(mCopies.size()) + u"-" + mFile.Name();
    UTF16String const free =
        ZKL::PathUtils::MakeUniqueFilename(ZKL::PathUtils::AddTrailingSlash(mFile.Parent().FullPath()) + name);
    qelcore::filesupport::SafeSave::Write(File(free), writer.GetText());
    return copy = UTF16to8(free);
}

}  // namespace

Result WriteRendererDocument(ISequenceRef sequence, TickTime in, TickTime& out, bool hasAlpha, File const& file,
                             std::vector<UTF16String>& leftOut) {
    ProjectReader reader;
    if (!Load(reader, sequence->GetProjectPath())) return kImport_FileMissing;
    pugi::xml_node shown;
    for (pugi::xml_node const candidate : reader.FindSequences())
        if (reader.GetSequenceID(candidate) == sequence->GetID()) shown = candidate;
    if (!shown) return kImport_FileMissing;

    if (TickTime const end = reader.GetDuration(shown); out == sequence->GetDuration() && in < end) out = end;
    try {
        DocumentFamily family(file, leftOut);
        DocumentWriter writer(reader, family);
        writer.WriteProfile();
        writer.SetBackground(shown, hasAlpha && !WipesOverBackground(shown) ? kNothingToSee : "black");
        UTF8String const name = writer.Write(shown);
        // The last element plays. Without a stretch of its own it would run on in black.
        std::int64_t const frame = reader.GetFrameRate().ticks;
        pugi::xml_node track = writer.Append("tractor").append_child("track");
        track.append_attribute("producer") = name.c_str();
        track.append_attribute("in") = static_cast<long long>((in.ticks + frame / 2) / frame);
        track.append_attribute("out") = static_cast<long long>((out.ticks + frame / 2) / frame - 1);
        qelcore::filesupport::SafeSave::Write(file, writer.GetText());
        return ZKL::kResult_OK;
    } catch (qelcore::filesupport::file_exception const&) {
        qelcore::debug::ReportException("BE::WriteRendererDocument");
        return ZKL::kResult_Failed;
    }
}

}  // namespace BE
