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
#include <span>
#include <sstream>

#include "platform/core/ZKL/PathUtils.h"
#include "platform/media/BE/Project.h"
#include "platform/media/BE/XMLDocument.h"

namespace BE {

namespace {

constexpr int kDeepest = 32;
// Elements that stand in each other many times can make a small document endless.
constexpr int kMostSteps = 500'000;
constexpr std::int64_t kLongest = kTicksPerSecond * 3600 * 1000;

TickTime Bounded(std::int64_t ticks) { return {std::clamp<std::int64_t>(ticks, 0, kLongest)}; }

// What editors write by themselves, as "name=value"; "*" stands for anything. All else that a project says of what it
// shows may be a choice of its user. Bare cuts don't show that, so it is noted by its name, and the sequence is
// rendered: what is missing here makes a film slower, not wrong.
// Of clips that are files, of tracks and of timelines:
constexpr std::string_view kPlainValues[] = {
    "aspect_ratio=*",
    "astream=-1",
    "astream=0",
    "audio_index=*",
    "creation_time=*",
    "eof=*",
    "format=*",
    "global_feed=1",
    "id=*",
    "ignore_points=*",
    "in=*",
    "kdenlive:*",
    "length=*",
    "loop=1",
    "meta.*",
    "mlt_image_format=*",
    "mlt_service=*",
    "mlt_type=*",
    "mute_on_pause=*",
    "out=*",
    "progressive=1",
    "proxy_out=*",
    "resource=*",
    "seekable=*",
    "set.test_audio=*",
    "set.test_image=*",
    "shotcut:*",
    "shotcut=*",
    "title=*",
    "ttl=*",
    "video_delay=0",
    "video_index=*",
    "vstream=-1",
    "vstream=0",
    "xml=*",
    "xml_retain=*",
};
// Of the transitions that mix tracks:
constexpr std::string_view kPlainMixes[] = {
    "1=normal",
    "a_track=*",
    "accepts_blanks=*",
    "always_active=*",
    "b_track=*",
    "combine=1",
    "compositing=0",
    "disable=0",
    "distort=0",
    "duck_attenuation=*",
    "duck_fade_in=*",
    "duck_fade_out=*",
    "duck_level=*",
    "duck_threshold=0",
    "id=*",
    "in=*",
    "internal_added=*",
    "kdenlive_id=frei0r.cairoblend",
    "kdenlive_id=mix",
    "kdenlive_id=qtblend",
    "mlt_service=frei0r.cairoblend",
    "mlt_service=mix",
    "mlt_service=qtblend",
    "mlt_type=*",
    "out=*",
    "prefix=*",
    "rotate_center=*",
    "start=-1",
    "sum=*",
    "threads=*",
    "version=*",
};

// Calls `see` with the name of each value that is not among the plain ones. As the renderer reads them, attributes are
// values, too.
template <typename See> void FindChoices(pugi::xml_node element, std::span<std::string_view const> plain, See see) {
    auto const judge = [&](char const* name, char const* value) {
        UTF8String const both = UTF8String(name) + "=" + value;
        auto const matches = [&](std::string_view known) {
            return known.ends_with('*') ? both.starts_with(known.substr(0, known.size() - 1)) : both == known;
        };
        if (std::ranges::none_of(plain, matches)) see(name);
    };
    for (pugi::xml_attribute const attribute : element.attributes()) judge(attribute.name(), attribute.value());
    for (pugi::xml_node const property : element.children("property"))
        judge(property.attribute("name").value(), property.text().get());
}

std::string_view ServiceOf(pugi::xml_node producer) { return ReadProperty(producer, "mlt_service"); }

// Editors have a transition for each track that lasts as long as that. A cross-fade has a time of its own.
bool MixesTracks(pugi::xml_node transition) {
    bool const hasOwnTime = transition.attribute("in") || transition.attribute("out");
    bool isPlain = !hasOwnTime || std::strcmp(ReadProperty(transition, "always_active"), "1") == 0;
    FindChoices(transition, kPlainMixes, [&](char const*) { isPlain = false; });
    return isPlain;
}

// One only measures. Kdenlive gives another to each interlaced timeline; cuts know the fields of each film.
bool IsPlainFilter(pugi::xml_node filter) {
    std::string_view const service = ServiceOf(filter);
    return service == "audiolevel" || (service == "avfilter.fieldorder" && *ReadProperty(filter, "internal_added"));
}

bool IsColour(std::string_view service, std::string_view resource) {
    return service == "color" || service == "colour" || (service.empty() && !ReadColour(resource).empty());
}

// "color:black"; old editors write "/home/user/black".
std::string_view NameOfColour(std::string_view resource) { return resource.substr(resource.find_last_of(":/") + 1); }

bool IsTransparent(std::string_view resource) {
    std::string_view const colour = NameOfColour(resource);
    return colour == "0" || colour == "#00000000" || colour == "0x00000000" || colour == "transparent";
}

bool IsBlack(std::string_view resource) {
    std::string_view const colour = NameOfColour(resource);
    return colour == "black" || colour == "#000000" || colour == "#ff000000" || colour == "0x000000ff";
}

// Only pictures, as far as these are known. All else may have a sound.
bool IsSilent(std::string_view service) {
    for (std::string_view const silent : {"qimage", "pixbuf", "kdenlivetitle", "qtext", "pango", "glaxnimate"})
        if (service == silent) return true;
    return service.starts_with("frei0r.");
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

bool IsHidden(pugi::xml_node track, std::string_view kind) {
    std::string_view const hide = track.attribute("hide").value();
    return hide == kind || hide == "both";
}

std::vector<pugi::xml_node> TracksOf(pugi::xml_node tractor) {
    std::vector<pugi::xml_node> tracks;
    for (pugi::xml_node const place : {tractor, tractor.child("multitrack")})
        for (pugi::xml_node const track : place.children("track")) tracks.push_back(track);
    return tracks;
}

// Of Kdenlive's tracks, each of which consists of several. A longer one does not make the film longer.
bool IsSwitchedOff(pugi::xml_node track) {
    std::vector<pugi::xml_node> const parts = TracksOf(track);
    return !parts.empty() && std::ranges::all_of(parts, [](pugi::xml_node part) {
        return std::strcmp(part.attribute("hide").value(), "both") == 0;
    });
}

bool IsSilence(SequenceCut const& cut) { return cut.path.empty() && !cut.isRendered; }

// Of a file with several sounds, the user has chosen another than it would choose itself.
bool IsAnotherSound(pugi::xml_node producer, IMediaInfo const& info) {
    constexpr int kMostStreams = 100;
    auto const isSound = [&](int stream) {
        UTF8String const type = "meta.media." + std::to_string(stream) + ".stream.type";
        return std::strcmp(ReadProperty(producer, type.c_str()), "audio") == 0;
    };
    std::string_view const choice = ReadProperty(producer, "audio_index");
    int const chosen = std::clamp(std::atoi(choice.data()), 0, kMostStreams);
    int place = 0;
    for (int stream = 0; stream < chosen; ++stream) place += isSound(stream);
    return choice == "all" || (isSound(chosen) && place != info.soundStream);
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
    if (IsDeep(json)) return markers;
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

// 6: surround sound. Anything else than what editors offer is stereo.
int ReadChannels(pugi::xml_node sequence, pugi::xml_node mainBin) {
    UTF8String const ofSequence = ReadProperty(sequence, "shotcut:projectAudioChannels");
    UTF8String const text =
        ofSequence.empty() ? ReadProperty(mainBin, "kdenlive:docproperties.audioChannels") : ofSequence;
    int const channels = std::atoi(text.c_str());
    return channels == 1 || channels == 4 || channels == 6 ? channels : 2;
}

}  // namespace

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

std::string_view ReadColour(std::string_view resource) {
    for (std::string_view const begin : {"color:", "colour:"})
        if (resource.starts_with(begin)) return resource.substr(begin.size());
    return {};
}

bool IsBlackOrTransparent(std::string_view resource) { return IsBlack(resource) || IsTransparent(resource); }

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

std::vector<SequenceCut> ProjectReader::TakeCuts(Track const& track) {
    std::vector<SequenceCut> cuts;
    for (auto const& [cut, shows, isStill] : track.pieces) {
        // Black that is shown and black where nothing is shown look alike.
        if (cut.path.empty() && !cuts.empty() && cuts.back().path.empty() && cuts.back().isRendered == cut.isRendered)
            cuts.back().duration = cuts.back().duration + cut.duration;
        else
            cuts.push_back(cut);
    }
    return cuts;
}

Guid ProjectReader::GetSequenceID(pugi::xml_node sequence) {
    UTF16String const uuid = qelcore::utility::UTF8to16(ReadProperty(sequence, "kdenlive:uuid"));
    Guid id;
    if (uuid.size() > 2) id = Guid::StringToGUID(std::u16string_view(uuid).substr(1, uuid.size() - 2));
    return id == Guid() ? MakeStableID("sequence", sequence.attribute("id").value()) : id;
}

SequenceContent ProjectReader::ReadSequence(pugi::xml_node sequence) {
    mLeftOut.clear();
    mSteps = 0;
    SequenceContent content;
    content.id = GetSequenceID(sequence);
    content.name = ReadName(ReadProperty(sequence, "kdenlive:clipname"));
    // Kdenlive calls the only sequence of each project "Sequence 1", in the language of its user.
    bool const isKdenlives = *ReadProperty(FindElement("main_bin"), "kdenlive:docproperties.kdenliveversion") &&
                             FindSequences().size() == 1 && content.name.ends_with(u" 1");
    if (content.name.empty() || isKdenlives) content.name = File(mPath).GetTitle();
    content.projectPath = mPath;
    content.duration = GetDuration(sequence);

    Span const whole{kTime_Zero, content.duration};
    for (Track const& track : Flatten(sequence, whole, Kind::kPicture, 0)) content.picture = TakeCuts(track);
    // Where nothing is to be seen, an editor shows black.
    if (content.picture.empty() && content.duration > kTime_Zero) content.picture = {{{}, {}, content.duration}};
    for (Track const& track : Flatten(sequence, whole, Kind::kSound, 0))
        if (auto cuts = TakeCuts(track); !std::ranges::all_of(cuts, IsSilence))
            content.sounds.push_back(std::move(cuts));
    if (mSteps > kMostSteps) {
        content.picture.clear();
        content.sounds.clear();
        content.duration = kTime_Zero;
    }

    content.form = IMediaInfoRef(new IMediaInfo(mForm));
    content.form->duration = content.duration;
    content.form->channels = ReadChannels(sequence, FindElement("main_bin"));
    content.form->hasVideo = !content.picture.empty();
    content.form->hasAudio = !content.sounds.empty();
    content.markers = ReadMarkers(sequence);
    content.leftOut = mLeftOut;
    return content;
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

pugi::xml_node ProjectReader::FindBackground(pugi::xml_node sequence) const {
    std::vector<pugi::xml_node> const tracks = TracksOf(sequence);
    pugi::xml_node shown =
        tracks.empty() ? pugi::xml_node() : FindElement(tracks.front().attribute("producer").value());
    if (std::strcmp(shown.name(), "playlist") == 0)
        shown = FindElement(shown.child("entry").attribute("producer").value());
    bool const isMarked = std::strcmp(ReadProperty(shown, "kdenlive:playlistid"), "black_track") == 0 ||
                          *ReadProperty(shown, "set.test_audio") != 0;
    return isMarked && IsColour(ServiceOf(shown), ReadProperty(shown, "resource")) ? shown : pugi::xml_node();
}

TickTime ProjectReader::MeasureLength(pugi::xml_node element, int depth) {
    if (depth > kDeepest) return kTime_Zero;
    auto const [known, isNew] = mLengths.emplace(element.internal_object(), TickTime());
    if (!isNew) return known->second;
    TickTime const in = ReadTime(element.attribute("in").value());
    TickTime const out = ReadTime(element.attribute("out").value());
    std::int64_t length = 0;
    std::vector<pugi::xml_node> const tracks = TracksOf(element);
    if (FindBackground(element)) {
        // Its own end is that of the background. Kdenlive says how long it is with its subtitles.
        length = ReadTime(ReadProperty(element, "kdenlive:maxduration")).ticks;
        for (auto track = tracks.begin() + 1; track != tracks.end(); ++track)
            if (!IsSwitchedOff(FindElement(track->attribute("producer").value())))
                length = std::max(length, MeasureEntry(*track, depth).ticks);
    } else if (out != kTime_Invalid && (IsClip(element) || depth == 0)) {
        // Deeper down, Kdenlive leaves old ends behind, which the renderer ignores, too.
        length = out.ticks + mForm.frameRate.ticks - (in == kTime_Invalid ? 0 : in.ticks);
    } else if (std::strcmp(element.name(), "playlist") == 0) {
        for (pugi::xml_node const entry : element.children())
            length = Bounded(length + MeasureEntry(entry, depth).ticks).ticks;
    } else if (!tracks.empty()) {
        for (pugi::xml_node const track : tracks) length = std::max(length, MeasureEntry(track, depth).ticks);
    } else if (IMediaInfoRef const info = GetMediaInfo(GetFilePath(element))) {
        length = info->duration.ticks / mForm.frameRate.ticks * mForm.frameRate.ticks;
    }
    return mLengths[element.internal_object()] = Bounded(length);
}

// How long an entry or a track uses what it names.
TickTime ProjectReader::MeasureEntry(pugi::xml_node entry, int depth) {
    if (std::strcmp(entry.name(), "blank") == 0) return Bounded(ReadTime(entry.attribute("length").value()).ticks);
    pugi::xml_node const shown = FindElement(entry.attribute("producer").value());
    if (!shown) return kTime_Zero;
    TickTime const in = Bounded(ReadTime(entry.attribute("in").value()).ticks);
    TickTime const out = ReadTime(entry.attribute("out").value());
    if (out != kTime_Invalid) return Bounded(out.ticks + mForm.frameRate.ticks - in.ticks);
    return Bounded((MeasureLength(shown, depth + 1) - in).ticks);
}

std::vector<ProjectReader::Track> ProjectReader::Flatten(pugi::xml_node element, Span span, Kind kind, int depth) {
    if (!element || span.duration <= kTime_Zero || depth > kDeepest || mSteps > kMostSteps) return {};
    NoteEffects(element);
    if (!IsClip(element)) NoteChoices(element);
    span.start = span.start + Bounded(ReadTime(element.attribute("in").value()).ticks);
    std::string_view const name = element.name();
    if (name == "playlist") return FlattenPlaylist(element, span, kind, depth);
    if (name == "tractor") return FlattenTracks(element, span, kind, depth);
    return FlattenFile(element, span, kind);
}

std::vector<ProjectReader::Track> ProjectReader::FlattenPlaylist(pugi::xml_node playlist, Span span, Kind kind,
                                                                 int depth) {
    std::vector<Track> tracks;
    TickTime const end = span.start + span.duration;
    // in the playlist's own time
    TickTime position;
    for (pugi::xml_node const entry : playlist.children()) {
        if (position >= end || ++mSteps > kMostSteps) break;
        TickTime const length = MeasureEntry(entry, depth);
        TickTime const from = std::max(position, span.start);
        TickTime const to = std::min(position + length, end);
        if (from < to && std::strcmp(entry.name(), "entry") == 0) {
            NoteEffects(entry);
            TickTime const in = Bounded(ReadTime(entry.attribute("in").value()).ticks);
            auto const shown = Flatten(FindElement(entry.attribute("producer").value()),
                                       {in + (from - position), to - from}, kind, depth + 1);
            if (tracks.size() < shown.size()) tracks.resize(shown.size());
            for (std::size_t i = 0; i < shown.size(); ++i) {
                FillTo(tracks[i], from - span.start);
                for (Piece const& piece : shown[i].pieces) Append(tracks[i], piece);
            }
        }
        position = position + length;
    }
    for (Track& track : tracks) FillTo(track, span.duration);
    return tracks;
}

std::vector<ProjectReader::Track> ProjectReader::FlattenTracks(pugi::xml_node tractor, Span span, Kind kind,
                                                               int depth) {
    std::vector<Track> tracks;
    for (pugi::xml_node const track : TracksOf(tractor)) {
        if (IsHidden(track, kind == Kind::kPicture ? "video" : "audio")) continue;
        TickTime const in = Bounded(ReadTime(track.attribute("in").value()).ticks);
        // Beyond its own end a track shows nothing.
        TickTime const length = std::min(span.duration, MeasureEntry(track, depth) - span.start);
        auto shown =
            Flatten(FindElement(track.attribute("producer").value()), {in + span.start, length}, kind, depth + 1);
        for (Track& one : shown) {
            FillTo(one, span.duration);
            if (kind == Kind::kPicture && !tracks.empty())
                tracks.front() = Cover(tracks.front(), one);
            else
                tracks.push_back(std::move(one));
        }
    }
    return tracks;
}

// Titles, colours, generated and numbered pictures, other projects.
std::vector<ProjectReader::Track> ProjectReader::FlattenRendered(pugi::xml_node producer, Span span, Kind kind) {
    std::string_view const service = ServiceOf(producer);
    std::string_view const colour = ReadProperty(producer, "resource");
    bool const isColour = IsColour(service, colour);
    if (isColour && IsTransparent(colour)) return {};
    bool const isRendered = !isColour || !IsBlack(colour);
    if (isRendered) {
        UTF16String const path = GetMedia(producer).path;
        NoteLeftOut(isColour       ? "color"
                    : path.empty() ? UTF8String(service)
                                   : qelcore::utility::UTF16to8(File(path).Name()));
    }
    if (kind == Kind::kSound && (isColour || IsSilent(service))) return {};
    return {{{{{{}, {}, span.duration, isRendered}, isColour}}, span.duration}};
}

std::vector<ProjectReader::Track> ProjectReader::FlattenFile(pugi::xml_node producer, Span span, Kind kind) {
    bool const isPicture = kind == Kind::kPicture;
    if (std::strcmp(ReadProperty(producer, isPicture ? "video_index" : "audio_index"), "-1") == 0 ||
        std::strcmp(ReadProperty(producer, isPicture ? "set.test_image" : "set.test_audio"), "1") == 0)
        return {};
    UTF16String const path = GetFilePath(producer);
    if (path.empty()) return FlattenRendered(producer, span, kind);

    std::string_view const service = ServiceOf(producer);
    IMediaInfoRef const info = GetMediaInfo(path);
    bool const isStill = service == "qimage" || service == "pixbuf" || (info && info->duration == kTime_Zero);
    bool const isHeld = isPicture ? !info || info->hasVideo : !isStill && (!info || info->hasAudio);
    if (!isHeld) return {};
    if (service != "timewarp") NoteChoices(producer);
    if (info && IsAnotherSound(producer, *info)) NoteLeftOut("audio_index");

    TickTime in = isStill ? kTime_Zero : span.start;
    if (service == "timewarp") {
        NoteLeftOut(service);
        double const speed = std::strtod(ReadProperty(producer, "warp_speed"), nullptr);
        in = Bounded(std::llround(in.ticks * std::clamp(std::abs(speed), 0.0, 100.0)));
    }
    return {{{{{path, in, span.duration}, true, isStill}}, span.duration}};
}

// Pieces that continue each other become one.
void ProjectReader::Append(Track& track, Piece piece) {
    ++mSteps;
    track.length = track.length + piece.cut.duration;
    if (!track.pieces.empty()) {
        Piece& last = track.pieces.back();
        bool const continues =
            piece.cut.path.empty() || piece.isStill || last.cut.in + last.cut.duration == piece.cut.in;
        if (last.shows == piece.shows && last.cut.isRendered == piece.cut.isRendered &&
            last.cut.path == piece.cut.path && continues) {
            last.cut.duration = last.cut.duration + piece.cut.duration;
            return;
        }
    }
    track.pieces.push_back(std::move(piece));
}

void ProjectReader::FillTo(Track& track, TickTime length) {
    if (track.length < length) Append(track, {{{}, {}, length - track.length}, false});
}

bool ProjectReader::LetsThrough(UTF16String const& path) {
    IMediaInfoRef const info = GetMediaInfo(path);
    if (!info) return false;
    auto const shapeOf = [](IMediaInfo const& picture) {
        double const shape = double(picture.width) * picture.pixelAspectRatio.numerator /
                             picture.pixelAspectRatio.denominator / std::max(picture.height, 1);
        return picture.quarterTurns % 2 ? 1 / shape : shape;
    };
    return info->hasAlpha || std::abs(shapeOf(*info) / shapeOf(mForm) - 1) > 0.02;
}

ProjectReader::Track ProjectReader::Cover(Track const& below, Track const& above) {
    Track result;
    auto low = below.pieces.begin(), high = above.pieces.begin();
    TickTime lowUsed, highUsed;
    while (low != below.pieces.end() && high != above.pieces.end()) {
        TickTime const step = std::min(low->cut.duration - lowUsed, high->cut.duration - highUsed);
        Piece piece = high->shows ? *high : *low;
        if (piece.cut.path.empty()) piece.cut.isRendered = piece.cut.isRendered || high->cut.isRendered;
        if (high->shows && !low->cut.path.empty() && LetsThrough(high->cut.path)) NoteLeftOut("transparency");
        if (!piece.cut.path.empty() && !piece.isStill) piece.cut.in = piece.cut.in + (high->shows ? highUsed : lowUsed);
        piece.cut.duration = step;
        Append(result, std::move(piece));
        lowUsed = lowUsed + step;
        highUsed = highUsed + step;
        if (lowUsed == low->cut.duration) ++low, lowUsed = kTime_Zero;
        if (highUsed == high->cut.duration) ++high, highUsed = kTime_Zero;
    }
    return result;
}

void ProjectReader::NoteEffects(pugi::xml_node element) {
    char const* const dissolve = ReadProperty(element, "shotcut:transition");
    if (*dissolve) NoteLeftOut(dissolve);
    for (pugi::xml_node const effect : element.children()) {
        std::string_view const kind = effect.name();
        bool const isTransition = kind == "transition";
        if (!isTransition && kind != "filter" && kind != "link") continue;
        ++mSteps;
        bool const isPlain = isTransition ? *dissolve || MixesTracks(effect) : IsPlainFilter(effect);
        if (isPlain || IsOff(effect)) continue;
        for (char const* const name : {"kdenlive_id", "shotcut:transition", "shotcut:filter", "mlt_service"})
            if (char const* const value = ReadProperty(effect, name); *value) {
                NoteLeftOut(value);
                break;
            }
    }
}

void ProjectReader::NoteChoices(pugi::xml_node element) {
    FindChoices(element, kPlainValues, [this](char const* name) { NoteLeftOut(name); });
}

void ProjectReader::NoteLeftOut(std::string_view name) { NoteName(name, mLeftOut); }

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
