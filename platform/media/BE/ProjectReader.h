#pragma once

#include <functional>
#include <map>
#include <pugixml.hpp>
#include <set>
#include <string_view>
#include <vector>

#include "platform/media/BE/SequenceContent.h"

namespace BE {
// A project document, as Shotcut, Kdenlive and ProjectWriter write it. For the sources of this room.
//
// Elements name each other by id: a tractor shows its tracks on top of each other, a playlist its entries one after the
// other, a producer or chain is a file. All of them can stand in place of each other, so the cuts of a sequence are
// found by one function that walks through them all. How long a sequence is, what its cuts are and what these cannot
// show stands in ProjectReaderCuts.cpp, all else in ProjectReader.cpp.
class ProjectReader {
public:
    // False: broken, or no such document. `path` tells where it lies: its files may be named from there.
    bool Load(UTF8String const& text, UTF16String const& path);
    // Looks into every file once, also into those of the projects that stand in this one. What a sequence shows and
    // cannot be read goes to `missing`. False when `progress` wanted it to stop.
    bool LookIntoFiles(std::vector<UTF16String>& missing, std::function<bool(float)> const& progress);

    // Each sequence once, also where the document has copies of it.
    std::vector<pugi::xml_node> FindSequences() const;
    static Guid GetSequenceID(pugi::xml_node sequence);
    // The document tries to be larger than anybody could have made it: an empty sequence.
    SequenceContent ReadSequence(pugi::xml_node sequence);

    // These elements, and all that they consist of.
    std::vector<pugi::xml_node> FindShown(std::vector<pugi::xml_node> elements) const;
    pugi::xml_node FindElement(char const* id) const;
    // What an element shows or lets hear. Series are numbered pictures ("img%04d.png") or all of a folder (".all.png").
    struct Media {
        enum Kind { kNone, kFile, kSeries, kProject } kind = kNone;
        UTF16String path;
    };
    Media GetMedia(pugi::xml_node element) const;
    // The files of a drawing, or of a title and its pictures.
    std::vector<UTF16String> FindDrawings(pugi::xml_node clip) const;
    // empty: the element is no file
    UTF16String GetFilePath(pugi::xml_node element) const;
    // The black clip that an editor keeps behind all tracks of a sequence, and lets last as long as it likes. Empty:
    // there is none.
    pugi::xml_node FindBackground(pugi::xml_node sequence) const;
    // empty: it cannot be read
    IMediaInfoRef GetMediaInfo(UTF16String const& path);
    TickTime GetDuration(pugi::xml_node sequence) { return MeasureLength(sequence, 0); }
    FrameRate GetFrameRate() const { return mForm.frameRate; }
    // What all its sequences look like.
    IMediaInfo const& GetForm() const { return mForm; }
    // False: the document names one that no film has, so its times mean nothing.
    bool HasFrameRate() const { return mHasFrameRate; }
    pugi::xml_document const& GetDocument() const { return mDocument; }
    // Where relative paths begin, and where a name in the document leads.
    UTF16String const& GetRoot() const { return mRoot; }
    UTF16String GetPath(std::string_view name) const;
    // A time in an attribute or a property: frames or a clock time. Absent or unreadable: kTime_Invalid.
    TickTime ReadTime(char const* text) const;

private:
    struct Span {
        TickTime start, duration;
    };
    enum class Kind { kPicture, kSound };
    struct Piece {
        SequenceCut cut;
        // It covers what lies under it, be it with black.
        bool shows;
        // A single picture has no time of its own.
        bool isStill = false;
    };
    struct Track {
        std::vector<Piece> pieces;
        TickTime length;
    };

    void ReadForm(pugi::xml_node profile);
    bool LookIntoFiles(std::vector<UTF16String>& missing, std::function<bool(float)> const& progress,
                       std::set<UTF16String>& projects);
    std::vector<pugi::xml_node> DropCopies(std::vector<pugi::xml_node> const& named) const;
    static std::vector<SequenceCut> TakeCuts(Track const& track);
    TickTime MeasureLength(pugi::xml_node element, int depth);
    TickTime MeasureEntry(pugi::xml_node entry, int depth);
    // What an element shows or lets hear in a span of its time. Of pictures there is one track at most.
    std::vector<Track> Flatten(pugi::xml_node element, Span span, Kind kind, int depth);
    std::vector<Track> FlattenPlaylist(pugi::xml_node playlist, Span span, Kind kind, int depth);
    std::vector<Track> FlattenTracks(pugi::xml_node tractor, Span span, Kind kind, int depth);
    std::vector<Track> FlattenFile(pugi::xml_node producer, Span span, Kind kind);
    std::vector<Track> FlattenRendered(pugi::xml_node producer, Span span, Kind kind);
    void Append(Track& track, Piece piece);
    void FillTo(Track& track, TickTime length);
    Track Cover(Track const& below, Track const& above);
    // What lies under this picture can be seen through it or beside it.
    bool LetsThrough(UTF16String const& path);
    void NoteEffects(pugi::xml_node element);
    void NoteChoices(pugi::xml_node element);
    void NoteLeftOut(std::string_view name);
    std::vector<SequenceMarker> ReadMarkers(pugi::xml_node sequence) const;

    pugi::xml_document mDocument;
    UTF16String mPath;
    UTF16String mRoot;
    IMediaInfo mForm;
    bool mHasFrameRate = true;
    std::map<std::string_view, pugi::xml_node> mElements;
    std::map<UTF16String, IMediaInfoRef> mFiles;
    // by element; 0 while it is being measured, since a document can refer to itself
    std::map<void const*, TickTime> mLengths;

    // of all sequences that have been read
    int mSteps = 0;
    // of the one that is being read
    std::vector<UTF16String> mLeftOut;
};

// The value of an element's property, or an empty text. As the renderer reads it: attributes count, too, and of several
// with one name the last.
char const* ReadProperty(pugi::xml_node element, char const* name);
// A producer or a chain.
bool IsClip(pugi::xml_node element);
// All pictures that the name of a series may stand for.
std::vector<UTF16String> FindPictures(UTF16String const& series);
// "avformat" or "color": what makes the pictures and the sound of a clip.
std::string_view ServiceOf(pugi::xml_node producer);
bool IsColour(std::string_view service, std::string_view resource);
bool IsBlackOrTransparent(std::string_view resource);
// The user has switched this effect off.
bool IsOff(pugi::xml_node effect);
// No document gets a time that nobody could have meant.
TickTime Bounded(std::int64_t ticks);
// A text for the user. Those of a project from elsewhere may have many megabytes, which would hold up the window each
// time it is drawn.
UTF16String ReadName(std::string_view text);
// Adds what the user is to read of, once. Of hundreds of names he reads none.
void NoteName(std::string_view name, std::vector<UTF16String>& names);
// The same each time a document is read.
Guid MakeStableID(std::string_view kind, std::string_view id);
}  // namespace BE
