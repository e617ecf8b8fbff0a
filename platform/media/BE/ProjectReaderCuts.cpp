#include <algorithm>
#include <cmath>
#include <cstring>
#include <span>

#include "platform/media/BE/ProjectReader.h"

// How a sequence becomes bare cuts, and what these cannot show.
namespace BE {

namespace {

constexpr int kDeepest = 32;
// Elements that stand in each other many times, or in many sequences, can make a small document endless.
constexpr int kMostSteps = 2'000'000;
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
    // "eof=loop" begins the clip anew where it ends.
    "eof=continue",
    "eof=pause",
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

bool HasSubtitles(pugi::xml_node sequence) {
    return std::ranges::any_of(sequence.children("filter"),
                               [](pugi::xml_node filter) { return ServiceOf(filter) == "avfilter.subtitles"; });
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

// 6: surround sound. Anything else than what editors offer is stereo.
int ReadChannels(pugi::xml_node sequence, pugi::xml_node mainBin) {
    UTF8String const ofSequence = ReadProperty(sequence, "shotcut:projectAudioChannels");
    UTF8String const text =
        ofSequence.empty() ? ReadProperty(mainBin, "kdenlive:docproperties.audioChannels") : ofSequence;
    int const channels = std::atoi(text.c_str());
    return channels == 1 || channels == 4 || channels == 6 ? channels : 2;
}

}  // namespace

bool IsBlackOrTransparent(std::string_view resource) { return IsBlack(resource) || IsTransparent(resource); }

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

SequenceContent ProjectReader::ReadSequence(pugi::xml_node sequence) {
    mLeftOut.clear();
    SequenceContent content;
    content.id = GetSequenceID(sequence);
    content.name = ReadName(ReadProperty(sequence, "kdenlive:clipname"));
    // Kdenlive calls the only sequence of each project "Sequence 1", in the language of its user.
    bool const isKdenlives = content.name.ends_with(u" 1") && FindSequences().size() == 1 &&
                             *ReadProperty(FindElement("main_bin"), "kdenlive:docproperties.kdenliveversion");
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
        // Its own end is that of the background. Subtitles may go on behind the last clip. Only Kdenlive's own measure
        // tells of that; without them it is not needed, and may be an old one.
        if (HasSubtitles(element)) length = ReadTime(ReadProperty(element, "kdenlive:maxduration")).ticks;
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
    if (!element || span.duration <= kTime_Zero || depth > kDeepest || ++mSteps > kMostSteps) return {};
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
    if (info) in = in + info->firstPicture;
    return {{{{{path, in, span.duration}, true, isStill}}, span.duration}};
}

// Pieces that continue each other become one.
void ProjectReader::Append(Track& track, Piece piece) {
    // Each piece holds the path of its file, and that may have thousands of letters.
    mSteps += 1 + int(piece.cut.path.size() / 100);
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

}  // namespace BE
