#include "platform/media/BE/ProjectReader.h"

// Boost's own JSON parser uses the old placeholders, and would say so each time this file is compiled.
#define BOOST_BIND_GLOBAL_PLACEHOLDERS

#include <algorithm>
#include <boost/property_tree/json_parser.hpp>
#include <boost/property_tree/ptree.hpp>
#include <boost/uuid/name_generator_sha1.hpp>
#include <charconv>
#include <climits>
#include <cmath>
#include <cstring>
#include <filesystem>
#include <sstream>

#include "platform/core/ZKL/PathUtils.h"
#include "platform/media/BE/Project.h"
#include "platform/media/BE/XMLDocument.h"

namespace BE {

namespace {

constexpr std::int64_t kLongest = kTicksPerSecond * 3600 * 1000;

// "color:red" and "colour:red" name one. Empty: it is something else.
std::string_view ReadColour(std::string_view resource) {
    for (std::string_view const begin : {"color:", "colour:"})
        if (resource.starts_with(begin)) return resource.substr(begin.size());
    return {};
}

// "avformat:film.mp4": opened as the first word says.
std::string_view DropService(std::string_view name) {
    std::size_t const colon = name.find(':');
    if (colon == name.npos) return name;
    for (std::string_view const service : {"avformat", "avformat-novalidate", "qimage", "pixbuf"})
        if (name.substr(0, colon) == service) return name.substr(colon + 1);
    return name;
}

// How the names of a series begin and end: "img" and ".png" of "img%04d.png?begin=1". False: no series.
bool SplitSeries(UTF8String const& name, UTF8String& begin, UTF8String& end) {
    constexpr std::string_view kAll = ".all.";
    std::size_t const query = std::min(name.find('?'), name.size());
    if (name.starts_with(kAll)) {
        begin.clear();
        end = name.substr(kAll.size() - 1, query - kAll.size() + 1);
        return true;
    }
    std::size_t const percent = name.find('%');
    if (percent == name.npos) return false;
    std::size_t const letter = name.find_first_not_of("0123456789", percent + 1);
    if (letter == name.npos || name[letter] != 'd' || letter > query) return false;
    begin = name.substr(0, percent);
    end = name.substr(letter + 1, query - letter - 1);
    return true;
}

// Old editors write decimals as their user does: "0,5". Who lacks that language would read 0.
bool HasDecimalCommas(std::string_view language) {
    language = language.substr(0, language.find_first_of("_.@ "));
    for (std::string_view const point :
         {"", "C", "POSIX", "en", "English", "ja", "Japanese", "ko", "Korean", "zh", "Chinese"})
        if (language == point) return false;
    return true;
}

// "0,5" and "00:00:02,360=12,5 40 640 360", but no text that has other letters, and no list like "1,2,3".
UTF8String WithDecimalPoints(UTF8String const& text) {
    if (text.find_first_not_of("0123456789,:;=%|~#/xe +-") != text.npos) return text;
    constexpr std::string_view kDigits = "0123456789";
    UTF8String result = text;
    for (std::size_t comma = text.find(','); comma != text.npos; comma = text.find(',', comma + 1)) {
        std::size_t const end = text.find_first_not_of(kDigits, comma + 1);
        bool const isDecimal = comma > 0 && kDigits.find(text[comma - 1]) != kDigits.npos && end != comma + 1;
        if (!isDecimal || (end != text.npos && text[end] == ',')) return text;
        result[comma] = '.';
    }
    return result;
}

void UseDecimalPoints(pugi::xml_node parent) {
    for (pugi::xml_node const element : parent.children()) {
        for (pugi::xml_attribute attribute : element.attributes())
            if (std::strchr(attribute.value(), ',')) attribute = WithDecimalPoints(attribute.value()).c_str();
        // What is to be read in the picture stays as it was typed.
        std::string_view const name = element.attribute("name").value();
        bool const isText = name == "text" || name == "argument" || name.starts_with("kdenlive:");
        if (std::strcmp(element.name(), "property") == 0 && !isText && std::strchr(element.text().get(), ','))
            element.text() = WithDecimalPoints(element.text().get()).c_str();
        UseDecimalPoints(element);
    }
}

// The parser calls itself for each level.
bool IsDeep(std::string_view json) {
    int depth = 0;
    bool inText = false;
    for (std::size_t i = 0; i < json.size(); ++i) {
        if (json[i] == '"') inText = !inText;
        if (inText && json[i] == '\\') ++i;
        if (inText) continue;
        if (json[i] == '[' || json[i] == '{') ++depth;
        if (json[i] == ']' || json[i] == '}') --depth;
        if (depth > 8) return true;
    }
    return false;
}

// [{"comment":"Act 1","pos":25,"type":0}], positions in frames
std::vector<SequenceMarker> ReadGuides(char const* json, FrameRate rate) {
    std::vector<SequenceMarker> markers;
    // The parser needs a hundred times as much memory.
    constexpr std::size_t kLargest = 1 << 20;
    if (std::strlen(json) > kLargest || IsDeep(json)) return markers;
    std::istringstream stream(json);
    boost::property_tree::ptree guides;
    try {
        boost::property_tree::read_json(stream, guides);
    } catch (boost::property_tree::json_parser_error const&) {
        return markers;
    }
    for (auto const& [name, guide] : guides) {
        std::int64_t const frame = std::clamp<std::int64_t>(guide.get("pos", 0L), 0, kLongest / rate.ticks);
        markers.push_back({{frame * rate.ticks}, ReadName(guide.get("comment", ""))});
    }
    return markers;
}

}  // namespace

TickTime Bounded(std::int64_t ticks) { return {std::clamp<std::int64_t>(ticks, 0, kLongest)}; }

std::vector<UTF16String> FindPictures(UTF16String const& series) {
    std::vector<UTF16String> pictures;
    UTF8String begin, end;
    if (!SplitSeries(qelcore::utility::UTF16to8(File(series).Name()), begin, end)) return pictures;
    std::error_code error;
    std::filesystem::directory_iterator entry(qelcore::utility::UTF16to8(File(series).Parent().FullPath()), error);
    for (; !error && entry != std::filesystem::directory_iterator(); entry.increment(error)) {
        std::string const name = entry->path().filename();
        if (name.size() > begin.size() + end.size() && name.starts_with(begin) && name.ends_with(end))
            pictures.push_back(qelcore::utility::UTF8to16(entry->path().native()));
    }
    return pictures;
}

bool IsClip(pugi::xml_node element) {
    return std::strcmp(element.name(), "producer") == 0 || std::strcmp(element.name(), "chain") == 0;
}

char const* ReadProperty(pugi::xml_node element, char const* name) {
    char const* value = element.attribute(name).value();
    for (pugi::xml_node const property : element.children("property"))
        if (std::strcmp(property.attribute("name").value(), name) == 0) value = property.text().get();
    return value;
}

std::string_view ServiceOf(pugi::xml_node producer) { return ReadProperty(producer, "mlt_service"); }

bool IsColour(std::string_view service, std::string_view resource) {
    return service == "color" || service == "colour" || (service.empty() && !ReadColour(resource).empty());
}

bool IsOff(pugi::xml_node effect) { return std::strcmp(ReadProperty(effect, "disable"), "1") == 0; }

UTF16String ReadName(std::string_view text) {
    constexpr std::size_t kLongest = 1000;
    return qelcore::utility::UTF8to16(qelcore::utility::CutToLength(text, kLongest));
}

void NoteName(std::string_view name, std::vector<UTF16String>& names) {
    constexpr std::size_t kMost = 200;
    UTF16String const text = ReadName(name);
    if (names.size() < kMost && std::ranges::find(names, text) == names.end()) names.push_back(text);
}

Guid MakeStableID(std::string_view kind, std::string_view id) {
    boost::uuids::name_generator_sha1 generate(boost::uuids::ns::oid());
    auto const uuid = generate(UTF8String(kind) + ":" + UTF8String(id));
    Guid result;
    std::copy(uuid.begin(), uuid.end(), result.data.begin());
    return result;
}

bool ProjectReader::Load(UTF8String const& text, UTF16String const& path) {
    // Names may consist of blanks, and hold any character.
    constexpr unsigned kOptions = (pugi::parse_default | pugi::parse_ws_pcdata_single) & ~pugi::parse_eol;
    if (!mDocument.load_buffer(text.data(), text.size(), kOptions) || IsNestedTooDeep(mDocument)) return false;
    pugi::xml_node const mlt = mDocument.child("mlt");
    if (!mlt) return false;
    if (HasDecimalCommas(mlt.attribute("LC_NUMERIC").value())) UseDecimalPoints(mlt);
    mPath = path;
    UTF16String const folder = File(path).Parent().FullPath();
    mRoot = qelcore::utility::UTF8to16(mlt.attribute("root").value());
    if (!mRoot.starts_with(u'/')) mRoot = ZKL::PathUtils::AddTrailingSlash(folder) + mRoot;
    // Editors write down where a project lies. It may have been moved since, with its films beside it.
    if (!ZKL::PathUtils::IsDirectory(mRoot)) mRoot = folder;
    for (pugi::xml_node const element : mlt.children())
        if (char const* const id = element.attribute("id").value(); *id) mElements.emplace(id, element);
    ReadForm(mlt.child("profile"));
    return true;
}

void ProjectReader::ReadForm(pugi::xml_node profile) {
    mForm.path = mPath;
    mForm.hasVideo = mForm.hasAudio = true;
    mForm.channels = 2;
    mForm.sampleRate = 48000;
    mForm.width = profile.attribute("width").as_int();
    mForm.height = profile.attribute("height").as_int();
    constexpr int kLargest = 32768;
    if (mForm.width <= 0 || mForm.height <= 0 || mForm.width > kLargest || mForm.height > kLargest) {
        mForm.width = 1920;
        mForm.height = 1080;
    }
    unsigned const pixelWidth = profile.attribute("sample_aspect_num").as_uint();
    unsigned const pixelHeight = profile.attribute("sample_aspect_den").as_uint();
    if (pixelWidth > 0 && pixelHeight > 0) mForm.pixelAspectRatio = {pixelWidth, pixelHeight};
    // One that says nothing means 25, also to its renderer.
    mForm.frameRate = FrameRate::FromFraction(profile.attribute("frame_rate_num").as_int(25),
                                              profile.attribute("frame_rate_den").as_int(1));
    double const perSecond = mForm.frameRate.FramesPerSecond();
    mHasFrameRate = perSecond >= 1 && perSecond <= 1000;
    if (!mHasFrameRate) mForm.frameRate = FrameRate::FromFraction(25, 1);
    mForm.timeDisplay = GetTimeDisplayForFrameRate(mForm.frameRate, false, kTimeDisplay_2997NonDrop);
    // Small pictures may well have the colours of large ones: those of the web do.
    int const colours = profile.attribute("colorspace").as_int(709);
    if (colours == 601 || colours == 709) mForm.colours = colours == 601 ? "smpte170m" : "bt709";
    // An HDR film keeps its own light.
    std::string_view const transfer = ReadProperty(FindElement("main_bin"), "shotcut:colorTransfer");
    if (colours == 2020 && (transfer == "arib-std-b67" || transfer == "smpte2084")) {
        mForm.colours = "bt2020nc";
        mForm.transfer = transfer;
        mForm.primaries = "bt2020";
    }
    // Of interlaced forms, only DV begins with the lower field.
    if (!profile.attribute("progressive").as_bool(true))
        mForm.fieldType = mForm.width == 720 ? kFieldType_LowerFirst : kFieldType_UpperFirst;
}

bool ProjectReader::LookIntoFiles(std::vector<UTF16String>& missing, std::function<bool(float)> const& progress) {
    std::set<UTF16String> projects{mPath};
    return LookIntoFiles(missing, progress, projects);
}

bool ProjectReader::LookIntoFiles(std::vector<UTF16String>& missing, std::function<bool(float)> const& progress,
                                  std::set<UTF16String>& projects) {
    constexpr std::size_t kMostProjects = 100;
    std::set<UTF16String> noted(missing.begin(), missing.end());
    auto const note = [&](UTF16String const& path) {
        if (noted.insert(path).second) missing.push_back(path);
    };
    std::vector<UTF16String> inner;
    std::set<UTF16String> shownFiles;
    for (pugi::xml_node const element : FindShown(FindSequences())) {
        auto const [kind, path] = GetMedia(element);
        if (kind == Media::kFile) shownFiles.insert(path);
        if (kind == Media::kSeries && FindPictures(path).empty()) note(path);
        if (kind == Media::kProject && projects.size() < kMostProjects && projects.insert(path).second)
            inner.push_back(path);
        for (UTF16String const& file : FindDrawings(element))
            if (!ZKL::PathUtils::ExistsOnDisk(file)) note(file);
    }
    for (auto const& [id, element] : mElements)
        if (UTF16String const path = GetFilePath(element); !path.empty()) mFiles.emplace(path, IMediaInfoRef());
    std::size_t done = 0;
    for (auto& [path, info] : mFiles) {
        if (progress && !progress(static_cast<float>(done++) / mFiles.size())) return false;
        if (!ZKL::ResultSucceeded(ReadMediaInfo(path, info)) && shownFiles.contains(path)) note(path);
    }
    auto const mayGoOn = [&] { return !progress || progress(1); };
    for (UTF16String const& path : inner) {
        UTF8String text;
        ProjectReader reader;
        if (!ZKL::ResultSucceeded(ReadProjectText(path, text, mayGoOn)) || !reader.Load(text, path))
            note(path);
        else if (!reader.LookIntoFiles(
                     missing, [&](float) { return mayGoOn(); }, projects))
            return false;
    }
    return mayGoOn();
}

std::vector<pugi::xml_node> ProjectReader::FindShown(std::vector<pugi::xml_node> shown) const {
    std::set<void const*> known;
    for (pugi::xml_node const element : shown) known.insert(element.internal_object());
    for (std::size_t i = 0; i < shown.size(); ++i) {
        pugi::xml_node const element = shown[i];
        for (pugi::xml_node const place : {element, element.child("multitrack")})
            for (pugi::xml_node const part : place.children())
                if (pugi::xml_node const next = FindElement(part.attribute("producer").value());
                    next && known.insert(next.internal_object()).second)
                    shown.push_back(next);
    }
    return shown;
}

std::vector<UTF16String> ProjectReader::FindDrawings(pugi::xml_node clip) const {
    std::vector<UTF16String> files;
    auto const add = [&](char const* name) {
        if (*name) files.push_back(GetPath(name));
    };
    std::string_view const service = ServiceOf(clip);
    char const* const title = ReadProperty(clip, "xmldata");
    if (service == "glaxnimate" || (service == "kdenlivetitle" && !*title)) add(ReadProperty(clip, "resource"));
    pugi::xml_document document;
    if (service != "kdenlivetitle" || !document.load_string(title) || IsNestedTooDeep(document)) return files;
    for (pugi::xpath_node const picture : document.select_nodes("//*[@url and not(@base64)]"))
        add(picture.node().attribute("url").value());
    return files;
}

std::vector<pugi::xml_node> ProjectReader::FindSequences() const {
    std::vector<pugi::xml_node> named;
    pugi::xml_node lastTractor, lastPlaylist, lastClip;
    for (pugi::xml_node const element : mDocument.child("mlt").children()) {
        bool const isTractor = std::strcmp(element.name(), "tractor") == 0;
        if (isTractor) lastTractor = element;
        if (std::strcmp(element.name(), "playlist") == 0) lastPlaylist = element;
        if (IsClip(element)) lastClip = element;
        if (isTractor && *ReadProperty(element, "kdenlive:uuid")) named.push_back(element);
    }
    if (!named.empty()) return DropCopies(named);
    // Who has used no timeline has saved a list of clips, or a single one.
    pugi::xml_node const last = lastTractor ? lastTractor : lastPlaylist ? lastPlaylist : lastClip;
    return last ? std::vector{last} : named;
}

// Where others show a sequence, editors may save copies of it. The one in the bin is what the user edits.
std::vector<pugi::xml_node> ProjectReader::DropCopies(std::vector<pugi::xml_node> const& named) const {
    std::set<std::string_view> bin;
    for (pugi::xml_node const entry : FindElement("main_bin").children("entry"))
        bin.insert(entry.attribute("producer").value());
    std::vector<pugi::xml_node> sequences;
    std::map<Guid, std::size_t> places;
    for (pugi::xml_node const element : named) {
        auto const [place, isNew] = places.emplace(GetSequenceID(element), sequences.size());
        if (isNew)
            sequences.push_back(element);
        else if (pugi::xml_node& known = sequences[place->second];
                 !bin.contains(known.attribute("id").value()) && bin.contains(element.attribute("id").value()))
            known = element;
    }
    return sequences;
}

Guid ProjectReader::GetSequenceID(pugi::xml_node sequence) {
    UTF16String const uuid = qelcore::utility::UTF8to16(ReadProperty(sequence, "kdenlive:uuid"));
    Guid id;
    if (uuid.size() > 2) id = Guid::StringToGUID(std::u16string_view(uuid).substr(1, uuid.size() - 2));
    return id == Guid() ? MakeStableID("sequence", sequence.attribute("id").value()) : id;
}

pugi::xml_node ProjectReader::FindElement(char const* id) const {
    auto const found = mElements.find(id);
    return found == mElements.end() ? pugi::xml_node() : found->second;
}

ProjectReader::Media ProjectReader::GetMedia(pugi::xml_node element) const {
    if (!IsClip(element)) return {};
    std::string_view const service = ServiceOf(element);
    std::string_view resource = ReadProperty(element, service == "timewarp" ? "warp_resource" : "resource");
    bool const isProject = (service.starts_with("xml") && service != "xml-string") || service == "consumer";
    if (!service.empty() && !service.starts_with("avformat") && service != "qimage" && service != "pixbuf" &&
        service != "timewarp" && !isProject)
        return {};
    if (IsColour(service, resource)) return {};
    // The resource itself may be a small stand-in for quicker editing.
    for (char const* const original : {"kdenlive:originalurl", "shotcut:resource"})
        if (char const* const file = ReadProperty(element, original); *file) resource = file;
    resource = DropService(resource);
    if (resource.empty()) return {};
    UTF16String const path = GetPath(resource);
    if (isProject) return {Media::kProject, path};
    // The name of a single file may look like that of a series.
    UTF8String begin, end;
    bool const isSeries =
        SplitSeries(qelcore::utility::UTF16to8(File(path).Name()), begin, end) && !ZKL::PathUtils::ExistsOnDisk(path);
    return {isSeries ? Media::kSeries : Media::kFile, path};
}

UTF16String ProjectReader::GetPath(std::string_view name) const {
    // The system knows no longer ones.
    UTF16String const path = qelcore::utility::UTF8to16(name.substr(0, PATH_MAX));
    return path.starts_with(u'/') ? path : ZKL::PathUtils::AddTrailingSlash(mRoot) + path;
}

UTF16String ProjectReader::GetFilePath(pugi::xml_node element) const {
    auto const [kind, path] = GetMedia(element);
    return kind == Media::kFile ? path : UTF16String();
}

IMediaInfoRef ProjectReader::GetMediaInfo(UTF16String const& path) {
    if (path.empty()) return {};
    auto const [file, isNew] = mFiles.try_emplace(path);
    // A file that cannot be read has no information.
    if (isNew) std::ignore = ReadMediaInfo(path, file->second);
    return file->second;
}

TickTime ProjectReader::ReadTime(char const* text) const {
    // "00:00:03:12", with frames at its end
    if (std::count_if(text, text + std::strlen(text), [](char c) { return c == ':' || c == ';'; }) == 3)
        return ZKL::Timecode::FromString(qelcore::utility::UTF8to16(text), mForm.frameRate);
    std::string_view rest = text;
    double seconds = 0;
    while (!rest.empty()) {
        std::size_t const colon = rest.find(':');
        std::string part(rest.substr(0, colon));
        rest = colon == rest.npos ? std::string_view() : rest.substr(colon + 1);
        std::replace(part.begin(), part.end(), ',', '.');
        double number = 0;
        auto const [end, error] = std::from_chars(part.data(), part.data() + part.size(), number);
        if (error != std::errc() || end != part.data() + part.size()) return kTime_Invalid;
        seconds = seconds * 60 + number;
    }
    if (!*text) return kTime_Invalid;
    // Clock times are rounded, too: a frame is meant.
    bool const isClock = std::strchr(text, ':');
    double const frames = std::round(isClock ? seconds * mForm.frameRate.FramesPerSecond() : seconds);
    double const most = static_cast<double>(kLongest / mForm.frameRate.ticks);
    return {static_cast<std::int64_t>(std::clamp(frames, 0.0, most)) * mForm.frameRate.ticks};
}

std::vector<SequenceMarker> ProjectReader::ReadMarkers(pugi::xml_node sequence) const {
    // Before 2023 a Kdenlive project was a single sequence, and the guides were its own.
    char const* const guides = *ReadProperty(sequence, "kdenlive:uuid")
                                   ? ReadProperty(sequence, "kdenlive:sequenceproperties.guides")
                                   : ReadProperty(FindElement("main_bin"), "kdenlive:docproperties.guides");
    std::vector<SequenceMarker> markers = ReadGuides(guides, mForm.frameRate);
    pugi::xml_node const list = sequence.find_child_by_attribute("properties", "name", "shotcut:markers");
    for (pugi::xml_node const marker : list.children("properties"))
        if (TickTime const start = ReadTime(ReadProperty(marker, "start")); start != kTime_Invalid)
            markers.push_back({start, ReadName(ReadProperty(marker, "text"))});
    return markers;
}

}  // namespace BE
