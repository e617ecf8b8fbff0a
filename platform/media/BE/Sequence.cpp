/*
 * Holds one finished sequence and turns it into a document and back. Two factory functions fill a
 * SequenceContent, from a whole file or from a list of cuts, and MakeSequence wraps it in the
 * object that others see through ISequence. Saving writes plain values and nested sections;
 * loading starts from an empty instance made by the registered class and reads the same keys. The
 * form is dereferenced without a test, so whoever makes a content must set it.
 */
#include "platform/media/BE/Sequence.h"

#include <algorithm>

#include "platform/media/BE/SequenceContent.h"

namespace BE {

namespace {

void WriteCuts(DataWriter track, std::vector<SequenceCut> const& cuts) {
    for (SequenceCut const& cut : cuts) {
        DataWriter element = track.AppendElement(ImmutableString("Cut"));
        element.WriteValue(ImmutableString("Path"), cut.path);
        element.WriteValue(ImmutableString("In"), cut.in.ticks);
        element.WriteValue(ImmutableString("Duration"), cut.duration.ticks);
        // Written for rendered cuts alone; ReadCuts leaves the member at its default, false, when
        // the key is absent.
        if (cut.isRendered) element.WriteValue(ImmutableString("IsRendered"), true);
    }
}

std::vector<SequenceCut> ReadCuts(DataReader const& track) {
    std::vector<SequenceCut> cuts;
    // GetElement goes by place and not by the name Cut, and the empty reader past the last element
    // ends the loop.
    for (unsigned i = 0; DataReader const element = track.GetElement(i); ++i) {
        SequenceCut& cut = cuts.emplace_back();
        element.ReadValue(ImmutableString("Path"), cut.path);
        element.ReadValue(ImmutableString("In"), cut.in.ticks);
        element.ReadValue(ImmutableString("Duration"), cut.duration.ticks);
        element.ReadValue(ImmutableString("IsRendered"), cut.isRendered);
    }
    return cuts;
}

// Calls `field` with the key and the member for each plain value that describes a sequence. All others of a media
// information are about a single file.
template <class Info, class Field> void ForEachField(Info& info, Field const& field) {
    // Writing and reading both come through here, so they share keys and order. A key renamed here
    // is no longer found in documents stored earlier, and its value falls back to the default.
    field("Path", info.path);
    field("Duration", info.duration.ticks);
    field("HasVideo", info.hasVideo);
    field("HasAudio", info.hasAudio);
    field("Width", info.width);
    field("Height", info.height);
    field("PixelAspectRatio", info.pixelAspectRatio);
    field("FrameRate", info.frameRate.ticks);
    field("Colours", info.colours);
    field("Channels", info.channels);
    field("SampleRate", info.sampleRate);
}

void WriteForm(DataWriter writer, IMediaInfo const& info) {
    ForEachField(info, [&](char const* key, auto const& value) { writer.WriteValue(ImmutableString(key), value); });
    writer.WriteValue(ImmutableString("FieldType"), std::int32_t{info.fieldType});
    writer.WriteValue(ImmutableString("TimeDisplay"), std::int32_t{info.timeDisplay});
}

IMediaInfoRef ReadForm(DataReader const& reader) {
    IMediaInfoRef const info(new IMediaInfo);
    ForEachField(*info, [&](char const* key, auto& value) { reader.ReadValue(ImmutableString(key), value); });
    // Starts from the defaults of a new IMediaInfo, so an absent or unreadable key keeps them.
    // TextToValue takes no enum, hence the detour through integers.
    std::int32_t fieldType = info->fieldType, timeDisplay = info->timeDisplay;
    reader.ReadValue(ImmutableString("FieldType"), fieldType);
    reader.ReadValue(ImmutableString("TimeDisplay"), timeDisplay);
    info->fieldType = static_cast<FieldType>(fieldType);
    info->timeDisplay = static_cast<TimeDisplay>(timeDisplay);
    return info;
}

class Sequence : public virtual ISequence {
public:
    explicit Sequence(SequenceContent content) : mContent(std::move(content)) {}

    Guid GetID() const override { return mContent.id; }
    UTF16String GetName() const override { return mContent.name; }
    TickTime GetDuration() const override { return mContent.duration; }
    FrameRate GetFrameRate() const override { return mContent.form->frameRate; }
    IMediaInfoRef GetMediaInfo() const override { return mContent.form; }
    std::vector<SequenceCut> GetPicture() const override { return mContent.picture; }
    std::vector<std::vector<SequenceCut>> GetSounds() const override { return mContent.sounds; }
    std::vector<SequenceMarker> GetMarkers() const override { return mContent.markers; }
    std::vector<UTF16String> GetLeftOut() const override { return mContent.leftOut; }
    UTF16String GetProjectPath() const override { return mContent.projectPath; }

    void SerializeOut(DataWriter& writer) const override;
    void SerializeIn(unsigned version, DataReader& reader) override;
    unsigned GetVersion() const override { return 1; }
    Guid GetClassID() const override;
    ImmutableString GetClassName() const override { return ImmutableString("Sequence"); }

private:
    SequenceContent mContent;
};

// The initialiser registers the class, and this id is what Fill stores and MakeObject looks up:
// with another id, stored sequences could not be read back. Each instance gets a form of its own,
// so GetFrameRate has something to read even before SerializeIn.
Guid const kSequenceClassID = ZKL::RegisterClass(Guid{"3D1C4C7A-50B5-4B0C-9C0B-6C5F0E0C6D11"}, [] {
    SequenceContent empty;
    empty.form = IMediaInfoRef(new IMediaInfo);
    return Ref<ZKL::ZKLUnknown>(new Sequence(empty));
});

Guid Sequence::GetClassID() const { return kSequenceClassID; }

void Sequence::SerializeOut(DataWriter& writer) const {
    writer.WriteValue(ImmutableString("ID"), mContent.id);
    writer.WriteValue(ImmutableString("Name"), mContent.name);
    writer.WriteValue(ImmutableString("Duration"), mContent.duration.ticks);
    writer.WriteValue(ImmutableString("ProjectPath"), mContent.projectPath);
    WriteForm(writer.OpenObject(ImmutableString("Form")), *mContent.form);
    WriteCuts(writer.OpenObject(ImmutableString("Picture")), mContent.picture);
    DataWriter sounds = writer.OpenObject(ImmutableString("Sounds"));
    // A list of lists: each Track element holds its Cut elements, so a track without cuts still
    // keeps its place.
    for (auto const& track : mContent.sounds) WriteCuts(sounds.AppendElement(ImmutableString("Track")), track);
    DataWriter markers = writer.OpenObject(ImmutableString("Markers"));
    for (SequenceMarker const& marker : mContent.markers) {
        DataWriter element = markers.AppendElement(ImmutableString("Marker"));
        element.WriteValue(ImmutableString("Time"), marker.time.ticks);
        element.WriteValue(ImmutableString("Name"), marker.name);
    }
    DataWriter leftOut = writer.OpenObject(ImmutableString("LeftOut"));
    for (UTF16String const& name : mContent.leftOut)
        leftOut.AppendElement(ImmutableString("Item")).WriteValue(ImmutableString("Name"), name);
}

// Expects a fresh instance, as MakeObject makes: sounds, markers and left out names are appended
// to what is there, while form and picture are replaced. The version is not looked at; an absent
// key keeps the value that was there.
void Sequence::SerializeIn(unsigned version, DataReader& reader) {
    reader.ReadValue(ImmutableString("ID"), mContent.id);
    reader.ReadValue(ImmutableString("Name"), mContent.name);
    reader.ReadValue(ImmutableString("Duration"), mContent.duration.ticks);
    reader.ReadValue(ImmutableString("ProjectPath"), mContent.projectPath);
    mContent.form = ReadForm(reader.OpenObject(ImmutableString("Form")));
    mContent.picture = ReadCuts(reader.OpenObject(ImmutableString("Picture")));
    DataReader const sounds = reader.OpenObject(ImmutableString("Sounds"));
    for (unsigned i = 0; DataReader const track = sounds.GetElement(i); ++i) mContent.sounds.push_back(ReadCuts(track));
    DataReader const markers = reader.OpenObject(ImmutableString("Markers"));
    for (unsigned i = 0; DataReader const element = markers.GetElement(i); ++i) {
        SequenceMarker& marker = mContent.markers.emplace_back();
        element.ReadValue(ImmutableString("Time"), marker.time.ticks);
        element.ReadValue(ImmutableString("Name"), marker.name);
    }
    DataReader const leftOut = reader.OpenObject(ImmutableString("LeftOut"));
    for (unsigned i = 0; DataReader const element = leftOut.GetElement(i); ++i)
        element.ReadValue(ImmutableString("Name"), mContent.leftOut.emplace_back());
}

}  // namespace

ISequenceRef MakeSequence(SequenceContent content) { return ISequenceRef(new Sequence(std::move(content))); }

namespace SequenceFactory {

ISequenceRef CreateSequence(IMediaInfoRef file) {
    SequenceContent content;
    content.id = Guid::CreateUnique();
    content.name = File(file->path).GetTitle();
    content.duration = file->duration;
    // Shared, not copied, since nothing here changes it.
    content.form = file;
    std::vector<SequenceCut> const whole{{file->path, kTime_Zero, file->duration}};
    // A file with both gets the same cut twice, as the picture and as the one sound track; one
    // with neither keeps its duration but has no cuts.
    if (file->hasVideo) content.picture = whole;
    if (file->hasAudio) content.sounds = {whole};
    return MakeSequence(std::move(content));
}

ISequenceRef CreateSequence(UTF16String const& name, IMediaInfoRef form, std::vector<SequenceCut> const& cuts) {
    SequenceContent content;
    content.id = Guid::CreateUnique();
    content.name = name;
    // A copy, because its duration is set below and the caller's form must stay as it is.
    content.form = IMediaInfoRef(new IMediaInfo(*form));
    std::vector<SequenceCut> track = cuts;
    for (SequenceCut& cut : track) {
        if (form->hasVideo && form->frameRate.FramesPerSecond() > 0) {
            std::int64_t const frame = form->frameRate.ticks;
            // Rounds to the nearest whole frame, halves upwards, but to at least one. With 400
            // ticks to a frame, 1000 gives (1000 + 200) / 400 = 3 frames or 1200 ticks, and 100
            // gives 0, which is raised to 1 frame or 400 ticks.
            cut.duration.ticks = std::max<std::int64_t>(1, (cut.duration.ticks + frame / 2) / frame) * frame;
        }
        // Added up after the rounding, so the sequence lasts exactly as long as its cuts together.
        content.duration = content.duration + cut.duration;
    }
    content.form->duration = content.duration;
    if (form->hasVideo) content.picture = track;
    // The track is moved from here, so the picture must have taken its copy first.
    if (form->hasAudio) content.sounds = {std::move(track)};
    return MakeSequence(std::move(content));
}

}  // namespace SequenceFactory
}  // namespace BE
