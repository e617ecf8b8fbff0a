#include "platform/media/BE/ProjectWriter.h"

#include <cmath>
#include <map>
#include <pugixml.hpp>

#include "platform/media/BE/XMLDocument.h"

using qelcore::utility::UTF16to8;

namespace BE {

namespace {

void AddProperty(pugi::xml_node element, char const* name, UTF8String const& value) {
    pugi::xml_node property = element.append_child("property");
    property.append_attribute("name").set_value(name);
    property.text().set(value.c_str());
}

class ProjectWriter {
public:
    explicit ProjectWriter(IProject const& project) : mMlt(mDocument.append_child("mlt")) {
        mMlt.append_attribute("LC_NUMERIC").set_value("C");
        auto const sequences = project.GetSequences();
        AddProfile(sequences.empty() ? IMediaInfo() : *sequences.front()->GetMediaInfo());
        // An element stands behind all that it names: some programs need it so.
        mBin = mDocument.append_child("playlist");
        mBin.append_attribute("id").set_value("main_bin");
        AddItems(*project.GetRootItem(), "-1");
        mMlt.append_move(mBin);
        if (sequences.empty()) return;
        // Players show the last element.
        pugi::xml_node shown = mMlt.append_child("tractor");
        shown.append_attribute("id").set_value("shown");
        AddSpan(AddReference(shown, "track", ElementID(*sequences.front())), kTime_Zero,
                sequences.front()->GetDuration());
    }

    UTF8String GetText() const { return DocumentText(mDocument, pugi::format_indent); }

private:
    static UTF8String ElementID(ISequence const& sequence) { return "{" + ValueToText(sequence.GetID()) + "}"; }

    void AddProfile(IMediaInfo const& form) {
        bool const hasForm = form.width > 0 && form.frameRate.FramesPerSecond() > 0;
        if (hasForm) mRate = form.frameRate;
        bool const liesOnSide = form.quarterTurns % 2 != 0;
        std::int64_t const width = !hasForm ? 1920 : liesOnSide ? form.height : form.width;
        std::int64_t const height = !hasForm ? 1080 : liesOnSide ? form.width : form.height;
        pugi::xml_node profile = mMlt.append_child("profile");
        profile.append_attribute("width").set_value(width);
        profile.append_attribute("height").set_value(height);
        profile.append_attribute("progressive").set_value(form.fieldType == kFieldType_Progressive ? 1 : 0);
        profile.append_attribute("sample_aspect_num").set_value(form.pixelAspectRatio.numerator);
        profile.append_attribute("sample_aspect_den").set_value(form.pixelAspectRatio.denominator);
        // Without it players show the picture in a frame of 4:3.
        profile.append_attribute("display_aspect_num").set_value(width * form.pixelAspectRatio.numerator);
        profile.append_attribute("display_aspect_den").set_value(height * form.pixelAspectRatio.denominator);
        // 29.97 is 30000 frames in 1001 seconds.
        bool const isWhole = kTicksPerSecond % mRate.ticks == 0;
        profile.append_attribute("frame_rate_num")
            .set_value(isWhole ? kTicksPerSecond / mRate.ticks : std::llround(mRate.FramesPerSecond() * 1001));
        profile.append_attribute("frame_rate_den").set_value(isWhole ? 1 : 1001);
    }

    void AddItems(IProjectItemContainer const& bin, UTF8String const& binID) {
        for (auto const& item : bin.GetItems()) {
            if (auto const inner = item.Query<IProjectItemContainer>()) {
                UTF8String const id = std::to_string(++mBins);
                AddProperty(mBin, ("kdenlive:folder." + binID + "." + id).c_str(), UTF16to8(inner->GetName()));
                AddItems(*inner, id);
            } else if (ISequenceRef const sequence = ProjectItemUtils::GetSequence(item)) {
                AddProperty(AddSequence(*sequence), "kdenlive:folderid", binID);
                AddReference(mBin, "entry", ElementID(*sequence));
            } else if (Ref<IMedia> const media = ProjectItemUtils::GetMedia(item)) {
                pugi::xml_node const file = AddFile(media->GetFilePath());
                AddProperty(file, "kdenlive:clipname", UTF16to8(item->GetName()));
                AddProperty(file, "kdenlive:folderid", binID);
                AddReference(mBin, "entry", file.attribute("id").value());
            }
        }
    }

    pugi::xml_node AddFile(UTF16String const& path) {
        pugi::xml_node producer = mMlt.append_child("producer");
        producer.append_attribute("id").set_value(("clip" + std::to_string(mFiles++)).c_str());
        AddProperty(producer, "resource", UTF16to8(path));
        AddProperty(producer, "mlt_service", ML::CanImportAsStillSequence(path) ? "qimage" : "avformat");
        return producer;
    }

    pugi::xml_node AddSequence(ISequence const& sequence) {
        std::vector<std::pair<UTF8String, char const*>> tracks;
        if (auto const picture = sequence.GetPicture(); !picture.empty())
            tracks.emplace_back(AddTrack(picture), "audio");
        for (auto const& sound : sequence.GetSounds()) tracks.emplace_back(AddTrack(sound), "video");

        // Where no track shows anything, players would show white.
        pugi::xml_node black = mMlt.append_child("producer");
        UTF8String const blackID = "black" + std::to_string(mTracks);
        black.append_attribute("id").set_value(blackID.c_str());
        AddSpan(black, kTime_Zero, sequence.GetDuration());
        AddProperty(black, "resource", "black");
        AddProperty(black, "mlt_service", "color");

        pugi::xml_node tractor = mMlt.append_child("tractor");
        tractor.append_attribute("id").set_value(ElementID(sequence).c_str());
        AddSpan(tractor, kTime_Zero, sequence.GetDuration());
        AddProperty(tractor, "kdenlive:uuid", ElementID(sequence));
        AddProperty(tractor, "kdenlive:clipname", UTF16to8(sequence.GetName()));
        AddMarkers(tractor, sequence.GetMarkers());
        AddReference(tractor, "track", blackID);
        for (auto const& [id, hidden] : tracks)
            AddReference(tractor, "track", id).append_attribute("hide").set_value(hidden);
        return tractor;
    }

    UTF8String AddTrack(std::vector<SequenceCut> const& cuts) {
        std::map<UTF16String, UTF8String> files;
        for (SequenceCut const& cut : cuts)
            if (!cut.path.empty() && !files.contains(cut.path))
                files.emplace(cut.path, AddFile(cut.path).attribute("id").value());
        pugi::xml_node playlist = mMlt.append_child("playlist");
        UTF8String const id = "track" + std::to_string(mTracks++);
        playlist.append_attribute("id").set_value(id.c_str());
        for (SequenceCut const& cut : cuts) {
            if (cut.path.empty())
                playlist.append_child("blank").append_attribute("length").set_value(Frames(cut.duration));
            else
                AddSpan(AddReference(playlist, "entry", files[cut.path]), cut.in, cut.duration);
        }
        return id;
    }

    void AddMarkers(pugi::xml_node tractor, std::vector<SequenceMarker> const& markers) {
        if (markers.empty()) return;
        pugi::xml_node list = tractor.append_child("properties");
        list.append_attribute("name").set_value("shotcut:markers");
        for (std::size_t i = 0; i < markers.size(); ++i) {
            pugi::xml_node marker = list.append_child("properties");
            marker.append_attribute("name").set_value(std::to_string(i).c_str());
            AddProperty(marker, "text", UTF16to8(markers[i].name));
            AddProperty(marker, "start", std::to_string(Frames(markers[i].time)));
        }
    }

    static pugi::xml_node AddReference(pugi::xml_node element, char const* kind, UTF8String const& id) {
        pugi::xml_node reference = element.append_child(kind);
        reference.append_attribute("producer").set_value(id.c_str());
        return reference;
    }

    // `out` is the last frame that is shown.
    void AddSpan(pugi::xml_node element, TickTime in, TickTime duration) {
        element.append_attribute("in").set_value(Frames(in));
        element.append_attribute("out").set_value(Frames(in) + std::max<std::int64_t>(Frames(duration), 1) - 1);
    }

    long Frames(TickTime time) const { return (time.ticks + mRate.ticks / 2) / mRate.ticks; }

    pugi::xml_document mDocument;
    pugi::xml_node mMlt;
    pugi::xml_node mBin;
    FrameRate mRate = FrameRate::FromFraction(25, 1);
    int mFiles = 0;
    int mTracks = 0;
    int mBins = 0;
};

}  // namespace

UTF8String WriteProjectDocument(IProject const& project) { return ProjectWriter(project).GetText(); }

}  // namespace BE
