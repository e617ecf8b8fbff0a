/*
 * Converts presets to and from their XML text, which is also the form in which they are
 * serialized. ReadXML makes the checks that throw before it changes a member, then takes the
 * parameters and lets GetCheckedValues limit them to the format; ToXML checks them again and
 * writes the same attributes. SerializeIn keeps a text that ReadXML refuses, and ToXML gives it
 * back unchanged. File paths travel beside the XML, shortened by ToStoredPath and completed by
 * FromStoredPath.
 */
#include "platform/encoding/EncoderHost/StoredPreset.h"

#include <climits>
#include <cstring>
#include <sstream>
#include <tuple>

#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/File.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/core/qelcore/Text.h"
#include "platform/encoding/EncoderHost/Parameters.h"
#include "platform/encoding/EncoderHost/PresetTexts.h"
#include "platform/encoding/EncoderHost/XMLText.h"

namespace EncoderHost {
namespace {
using qelcore::ZString, qelcore::utility::CutToLength, qelcore::utility::UTF16to8, qelcore::utility::UTF8to16;

// ToXML writes this number and ReadXML refuses higher ones. Raising it therefore shuts new presets
// out of programs that know only the old number.
constexpr int kVersion = 1;
constexpr std::size_t kLargestText = 1 << 20;

ImmutableString const kPresetKey{"Preset"}, kFilePathKey{"FilePath"};

// "video.width" is the attribute "width" of the element "video".
struct Place {
    std::string element;
    char const* attribute;
};
// The id must have a point, and it must outlive the Place, since `attribute` points into it.
Place PlaceOf(char const* id) {
    char const* const point = std::strchr(id, '.');
    return {std::string(id, point), point + 1};
}

// No name, comment or path is longer. Presets from elsewhere may have texts of a megabyte, and to sort a few of them
// would hold up the window at each start.
UTF16String TextOf(pugi::xml_node node, char const* attribute) {
    return UTF8to16(CutToLength(node.attribute(attribute).value(), PATH_MAX));
}

// An empty text needs no attribute: a missing one reads as empty too.
void SetText(pugi::xml_node node, char const* attribute, UTF16String const& text) {
    if (!text.empty()) node.append_attribute(attribute) = UTF16to8(text).c_str();
}
}  // namespace

Guid const kRWTPresetClassID = ZKL::RegisterClass(Guid{"42818BF4-7F63-412e-B268-FA9FC1F65E5D"},
                                                  [] { return Ref<ZKL::ZKLUnknown>(new StoredPreset); });

Ref<StoredPreset> StoredPreset::FromXML(std::string_view xml) {
    Ref<StoredPreset> preset(new StoredPreset);
    preset->ReadXML(xml);
    return preset;
}

// Meant for a fresh preset: what the text leaves out is not always reset. Without an "ingest"
// element, for example, mIngest stays as it was.
void StoredPreset::ReadXML(std::string_view xml) {
    if (xml.size() > kLargestText) throw PresetError("too large");
    pugi::xml_document document;
    if (!ParseXML(xml, document)) throw PresetError("broken, or with a document type");
    pugi::xml_node const root = document.child("preset");
    if (!root) throw PresetError("no preset in it");
    // A text without a version counts as 0 and passes.
    if (root.attribute("version").as_int() > kVersion) throw PresetError("a newer version wrote it");
    Guid const id = Guid::StringToGUID(TextOf(root, "id"));
    if (id == Guid()) throw PresetError("it has no id");
    Format const* format = FindFormat(root.attribute("format").value());
    if (!format) throw PresetError("unknown format");

    mID = id;
    mFormat = format;
    mName = TextOf(root, "name");
    mComment = TextOf(root, "comment");
    mFolder = TextOf(root, "folder");
    mDeliveryFolder = TextOf(root, "deliverTo");
    mDefault = root.attribute("default").as_bool();
    // The element alone makes it an ingest preset. It transcodes unless the attribute says
    // otherwise.
    if (pugi::xml_node const ingest = root.child("ingest")) {
        mIngest = true;
        mIngestSettings = {TextOf(ingest, "copyTo"), ingest.attribute("transcode").as_bool(true),
                           TextOf(ingest, "preset"), TextOf(ingest, "format")};
    }

    // Codecs that the file leaves out are the format's first ones.
    if (root.child("video") && !format->video.empty()) mParams->Set("video.codec", format->video.front()->key);
    if (root.child("audio") && !format->audio.empty()) mParams->Set("audio.codec", format->audio.front()->key);
    // These values come after the default codecs and replace them. A missing element yields a null
    // node whose attributes read as "", so nothing is set for it.
    for (char const* parameter : ParameterIDs()) {
        Place const place = PlaceOf(parameter);
        char const* const value = root.child(place.element.c_str()).attribute(place.attribute).value();
        if (*value) mParams->Set(parameter, value);
    }
    mParams = GetCheckedValues(*format, *mParams);
}

bool StoredPreset::operator==(StoredPreset const& other) const {
    // The parameters are compared by content, as each preset may have its own container, but the
    // format by its address. The unreadable text takes part too, or two refused presets with the
    // same path would seem equal.
    auto const content = [](StoredPreset const& preset) {
        return std::tie(preset.mID, preset.mName, preset.mFormat, *preset.mParams, preset.mFilePath, preset.mFolder,
                        preset.mComment, preset.mDeliveryFolder, preset.mDefault, preset.mIngest,
                        preset.mIngestSettings, preset.mUnreadable);
    };
    return content(*this) == content(other);
}

// A preset of another class equals nothing here, not even itself.
bool HaveSameContent(IPreset const& a, IPreset const& b) {
    auto const* const first = dynamic_cast<StoredPreset const*>(&a);
    auto const* const second = dynamic_cast<StoredPreset const*>(&b);
    return first && second && *first == *second;
}

UTF8String StoredPreset::ToXML() const {
    // A text that could not be read goes out just as it came in. With neither such a text nor a
    // format, the result is empty.
    if (!mUnreadable.empty() || !mFormat) return mUnreadable;
    pugi::xml_document document;
    pugi::xml_node root = document.append_child("preset");
    root.append_attribute("version") = kVersion;
    SetText(root, "id", mID.AsString());
    SetText(root, "name", mName);
    root.append_attribute("format") = mFormat->key;
    SetText(root, "folder", mFolder);
    SetText(root, "comment", mComment);
    SetText(root, "deliverTo", mDeliveryFolder);
    if (mDefault) root.append_attribute("default") = true;
    // These elements must exist before the parameters are written: pugixml ignores an attribute
    // that is added to a null node, which is how the values of a half that is not exported drop
    // out.
    if (GetExportsVideo()) root.append_child("video");
    if (GetExportsAudio()) root.append_child("audio");
    auto const values = GetCheckedValues(*mFormat, *mParams);
    for (char const* parameter : ParameterIDs()) {
        Place const place = PlaceOf(parameter);
        UTF8String const value = values->Get(parameter);
        if (!value.empty()) root.child(place.element.c_str()).append_attribute(place.attribute) = value.c_str();
    }
    if (mIngest) {
        pugi::xml_node ingest = root.append_child("ingest");
        SetText(ingest, "copyTo", mIngestSettings.copyDestination);
        ingest.append_attribute("transcode") = mIngestSettings.transcodes;
        SetText(ingest, "preset", mIngestSettings.presetName);
        SetText(ingest, "format", mIngestSettings.formatName);
    }
    std::ostringstream text;
    document.save(text, "  ");
    return text.str();
}

Settings StoredPreset::GetSettings() const { return mFormat ? ReadSettings(*mFormat, *mParams) : Settings(); }

UTF16String StoredPreset::GetName(bool localised) const { return localised ? ZString(mName) : mName; }

IPresetRef StoredPreset::Copy(bool keepUniqueID) const {
    Ref<StoredPreset> copy(new StoredPreset(*this));
    // The copied object still shares the container of the original, so without this a change to
    // one would show in both.
    copy->mParams = mParams->Copy();
    // Only a copy that stands for the same preset may stay the default one; otherwise a format
    // would get a second.
    copy->mDefault = mDefault && keepUniqueID;
    if (!keepUniqueID) {
        copy->mID = Guid::CreateUnique();
        // What the system's presets are good for says nothing about what the user makes of them.
        if (ToStoredPath(mFilePath) != mFilePath) copy->mComment.clear();
        // Cleared after the test above, which needs the path to tell whether the original was a
        // system preset.
        copy->mFilePath.clear();
    }
    return copy;
}

// Another place would be meant wherever the program is started.
UTF16String StoredPreset::GetDeliveryFolder() const {
    return mDeliveryFolder.starts_with(u'/') ? mDeliveryFolder : UTF16String();
}

// Gives the stored folder only when GetDeliveryFolder refuses it: "out" comes back as it is, while
// "/out" and an empty folder give an empty text.
UTF16String GetUnusableDeliveryFolder(IPreset const& preset) {
    auto const* const stored = dynamic_cast<StoredPreset const*>(&preset);
    return stored && stored->GetDeliveryFolder().empty() ? stored->GetStoredDeliveryFolder() : UTF16String();
}

UTF16String StoredPreset::GetDescription() const {
    // An ingest preset that only copies has no encoding to describe.
    if (!Transcodes()) return {};
    std::vector<UTF16String> parts;
    if (GetExportsVideo()) {
        auto const rate = GetFrameRateValue(mParams);
        if (Settings const settings = GetSettings(); settings.width > 0) parts.push_back(FrameText(settings));
        if (rate.ticks > 0) parts.push_back(GetFPSLocString(rate));
        // Stands in only when neither size nor frame rate is given. A bitrate can still follow it.
        if (parts.empty()) parts.push_back(ZString("$$$/RWT/EncoderHost/BasedOnSource=Based on source"));
    } else if (GetExportsAudio()) {
        parts.push_back(GetAudioHzLocString(GetAudioFrameRateValue(mParams)));
    }
    if (double const bitrate = GetAverageBitRateValue(mParams); bitrate > 0)
        parts.push_back(GetBitrateMbpsLocString(bitrate));
    UTF16String description;
    for (UTF16String const& part : parts) description += (description.empty() ? u"" : u", ") + part;
    return description;
}

void StoredPreset::SerializeOut(BE::DataWriter& writer) const {
    writer.WriteValue(kPresetKey, ToXML());
    writer.WriteValue(kFilePathKey, ToStoredPath(mFilePath));
}

void StoredPreset::SerializeIn(unsigned, BE::DataReader& reader) {
    UTF8String xml;
    UTF16String path;
    reader.ReadValue(kPresetKey, xml);
    reader.ReadValue(kFilePathKey, path);
    // Set before the text is parsed, so a preset that cannot be read still knows its file.
    mFilePath = FromStoredPath(path);
    try {
        ReadXML(xml);
    } catch (PresetError const&) {
        // ReadXML threw before it changed a member, so a fresh object has no format or ID now,
        // just its path and this text.
        mUnreadable = xml;
    }
}

ImmutableString StoredPreset::GetClassName() const { return kPresetKey; }

Dir SystemPresetDir() { return Dir(qelcore::filesupport::commondirs::ResourcesDir(), u"presets"); }

// A result that differs from the path means that the file lies in the system's folder; Copy relies
// on this.
UTF16String ToStoredPath(UTF16String const& path) {
    // The slash keeps a neighbour such as "presets2" from matching. With the folder
    // "/app/presets/", the path "/app/presets/web/a.xml" becomes "web/a.xml".
    UTF16String const folder = ZKL::PathUtils::AddTrailingSlash(SystemPresetDir().FullPath());
    return path.starts_with(folder) ? path.substr(folder.size()) : path;
}

UTF16String FromStoredPath(UTF16String const& stored) {
    // Absolute paths were never shortened, and an empty one means no file; both pass unchanged.
    if (stored.empty() || stored.front() == u'/') return stored;
    return ZKL::PathUtils::AddTrailingSlash(SystemPresetDir().FullPath()) + stored;
}
}  // namespace EncoderHost
