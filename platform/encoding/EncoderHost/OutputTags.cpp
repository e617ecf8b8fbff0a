#include "platform/encoding/EncoderHost/OutputTags.h"

#include <algorithm>
#include <boost/algorithm/string/predicate.hpp>
#include <ostream>

#include "platform/core/qelcore/Descriptor.h"
#include "platform/core/qelcore/Text.h"
#include "platform/encoding/EncoderHost/Cuts.h"
#include "platform/encoding/EncoderHost/MetadataPacket.h"
#include "platform/encoding/EncoderHost/SourceTags.h"
#include "platform/media/qelmediatypes/Timecode.h"

namespace EncoderHost {
namespace {
using qelcore::utility::UTF16to8;

// What a file says about itself and who wrote it. It would be wrong in another one.
constexpr std::string_view kAboutFile[] = {
    "major_brand",    "minor_version",        "compatible_brands", "operational_pattern_ul", "uid",
    "generation_uid", "company_name",         "product_name",      "product_version",        "product_version_num",
    "product_uid",    "application_platform", "modification_date", "toolkit_version_num",    "material_package_umid"};

// Some formats write names in capitals.
bool IsAboutFile(UTF8String const& tag) {
    return std::ranges::any_of(kAboutFile, [&](std::string_view name) { return boost::algorithm::iequals(tag, name); });
}

UTF8String PropertyOf(UTF8String const& tag) {
    for (auto const& [name, property] : kTagNames)
        if (tag == name) return property;
    return tag;
}

UTF8String Escaped(UTF8String const& text) {
    UTF8String escaped;
    for (char letter : text) {
        if (letter == '=' || letter == ';' || letter == '#' || letter == '\\' || letter == '\n') escaped += '\\';
        escaped += letter;
    }
    if (escaped.ends_with('\\')) escaped += ' ';  // ffmpeg would join the next line to this one
    return escaped;
}

UTF8String PathIn(Dir const& folder, char const* name) { return UTF16to8(folder.FullPath()) + "/" + name; }
}  // namespace

OutputTags::OutputTags(TaggedOutput const& output) : mOutput(output) {
    if (output.format.isStills) return;
    ReadTags();
    ReadChapters();
}

bool OutputTags::KeepsSourceTags() const {
    return Has(kMetadata_Embed) && !Has(kMetadata_ExcludeSource) && !mOutput.sourceFile.empty();
}

bool OutputTags::CopiesSourceTags() const {
    return KeepsSourceTags() && mOutput.job.preservationRule.empty() && mOutput.job.exportTemplate.empty();
}

// One that is gone allows nothing: it may have been there to keep something private.
MetadataPacket OutputTags::ReadTemplate(UTF16String const& path) {
    if (path.empty()) return MetadataPacket();
    constexpr std::size_t kLargest = 16 << 20;
    std::string text;
    if (!qelcore::filesupport::ReadAll(File(path), kLargest, text) || text.empty()) mMissingTemplate = path;
    return MetadataPacket(text.empty() ? MF::BinaryData() : MF::BinaryData(text.data(), text.size()));
}

void OutputTags::ReadTags() {
    if (!Has(kMetadata_Embed) && !Has(kMetadata_Sidecar)) return;
    EncodeJob const& job = mOutput.job;
    MetadataPacket packet(job.metadata);
    bool const hasTemplate = !job.exportTemplate.empty();
    MetadataPacket const allowed = ReadTemplate(job.exportTemplate);
    if (hasTemplate) packet.KeepOnly(allowed);
    // Whoever has edited a film's metadata has decided about each text, also that there is none.
    bool const isEdited = !job.metadata.IsEmpty();
    if (!job.identifier.empty()) packet.SetText("dc:identifier", job.identifier);

    // The rule says what is taken from the source, the template what any film may carry.
    TagMap sourceTags;
    bool const picksTags = KeepsSourceTags() && !CopiesSourceTags();
    if (picksTags || (Has(kMetadata_Sidecar) && !isEdited && !Has(kMetadata_ExcludeSource)))
        sourceTags = ReadSourceTags(mOutput.sourceFile);
    std::erase_if(sourceTags, [](auto const& tag) { return IsAboutFile(tag.first); });
    bool const hasRule = !job.preservationRule.empty();
    MetadataPacket const rule = ReadTemplate(job.preservationRule);
    std::erase_if(sourceTags, [&](auto const& tag) {
        UTF8String const property = PropertyOf(tag.first);
        return (hasRule && !rule.Has(property)) || (hasTemplate && !allowed.Has(property));
    });
    if (picksTags) mTags = sourceTags;
    if (Has(kMetadata_Embed)) {
        for (auto const& [tag, property] : kTagNames)
            if (isEdited && (!hasTemplate || allowed.Has(property))) mTags[tag] = packet.GetText(property);
        if (mOutput.format.metadata == Metadata::kPacketAsTag && !packet.IsEmpty())
            mTags["xmp"] = packet.ToData().AsText();
        if (mOutput.format.metadata == Metadata::kPacketAtEnd && !packet.IsEmpty()) mPacket = packet.ToData();
    }

    bool const wanted = Has(kMetadata_Sidecar) || (Has(kMetadata_Embed) && !EmbedsPacket(mOutput.format));
    if (!wanted) return;
    // Who asks for a file beside the film finds there what the source says about itself.
    if (Has(kMetadata_Sidecar) && !isEdited) {
        for (auto const& [tag, property] : kTagNames)
            if (auto const found = sourceTags.find(tag); found != sourceTags.end())
                packet.SetText((UTF8String("dc:") + property).c_str(), found->second);
    }
    if (!packet.IsEmpty()) mSidecar = packet.ToData();
}

void OutputTags::ReadChapters() {
    EncodeJob const& job = mOutput.job;
    TickTime const in = job.in < job.out ? job.in : kTime_Zero;
    std::vector<CuePoint> ofSource;
    if (!HasCuePointList(job.exporterParams) && Has(kMetadata_SequenceMarkers)) {
        MF::BinaryData markers;
        SetMarkersFromXMP(markers, in, in + mOutput.stretch, job.sequence, true);
        ofSource = GetCuePoints(markers);
    }
    mChapters = GetCuePoints(job.exporterParams);
    // ffmpeg copies the chapters of a file, but with the times that they have there, counted from where it searched.
    bool const isCopied = mOutput.begin == kTime_Zero && mOutput.duration == mOutput.stretch;
    if (mChapters.empty() && ofSource.empty() && !isCopied && job.sourceChapters) {
        ofSource = ReadSourceChapters(mOutput.sourceFile);
        for (CuePoint& point : ofSource) point.time = std::max(point.time - mOutput.begin, kTime_Zero);
        // The output begins with the last one that has begun by then.
        while (ofSource.size() > 1 && ofSource[1].time == kTime_Zero) ofSource.erase(ofSource.begin());
    }
    for (CuePoint const& point : ofSource)
        if (point.time >= kTime_Zero) mChapters.push_back({mOutput.timeInOutput(point.time), point.name});
    std::erase_if(mChapters,
                  [this](CuePoint const& point) { return point.time < kTime_Zero || point.time >= mOutput.duration; });
    // Markers of a project come in the order in which they were set.
    std::ranges::stable_sort(mChapters, {}, &CuePoint::time);
    // MP4 tells how long chapters last: what comes before the first one is a chapter too, or that would begin there.
    if (!mChapters.empty() && mChapters.front().time > kTime_Zero) mChapters.insert(mChapters.begin(), CuePoint());
}

Arguments OutputTags::Inputs() const {
    if (mTags.empty() && mChapters.empty()) return {};
    UTF8String const path = PathIn(mOutput.job.workFolder, "tags.txt");
    WriteWorkFile(path, [this](std::ostream& file) {
        file << ";FFMETADATA1\n";
        for (auto const& [tag, text] : mTags) file << Escaped(tag) << '=' << Escaped(text) << '\n';
        for (std::size_t i = 0; i < mChapters.size(); ++i) {
            TickTime const end = i + 1 < mChapters.size() ? mChapters[i + 1].time : mOutput.duration;
            file << "[CHAPTER]\nTIMEBASE=1/1000000\nSTART=" << mChapters[i].time.ticks / kTicksPerMicrosecond
                 << "\nEND=" << end.ticks / kTicksPerMicrosecond << "\ntitle=" << Escaped(UTF16to8(mChapters[i].name))
                 << '\n';
        }
    });
    return {"-f", "ffmetadata", "-i", "file:" + path};
}

Arguments OutputTags::Options(int number) const {
    if (mOutput.format.isStills) return {};
    Arguments options;
    // Where several name the same tag, the first one counts.
    if (!mTags.empty()) Append(options, {"-map_metadata", std::to_string(number)});
    bool const copies = CopiesSourceTags();
    if (copies && mOutput.coverStream >= 0)
        Append(options, {"-map", "0:" + std::to_string(mOutput.coverStream), "-c:v", "copy", "-metadata:s:v",
                         "comment=Cover (front)"});
    // Without the "g" for the film as a whole, the names of its chapters would go as well.
    UTF8String const place = mOutput.tagStream < 0 ? "" : ":s:" + std::to_string(mOutput.tagStream);
    if (copies) Append(options, {"-map_metadata", "0" + place});
    if (!copies && mTags.empty()) Append(options, {"-map_metadata:g", "-1"});
    if (copies)
        for (std::string_view const name : kAboutFile) Append(options, {"-metadata", UTF8String(name) + "="});
    if (!mChapters.empty()) Append(options, {"-map_chapters", std::to_string(number)});
    Append(options, TimeCode());
    return options;
}

Arguments OutputTags::TimeCode() const {
    // The source's own would be wrong after an in point.
    Arguments options{"-metadata", "timecode=", "-map_metadata:s:v", "-1", "-map_metadata:s:a", "-1"};
    TickTime time;
    bool dropFrame = false;
    if (!GetStartTimeCode(mOutput.job.exporterParams, time, dropFrame)) return options;
    TimeDisplay const display = GetTimeDisplayForFrameRate(mOutput.frameRate, dropFrame, kTimeDisplay_None);
    if (display == kTimeDisplay_None) return options;
    Append(options, {"-timecode", UTF16to8(ZKL::Timecode(time, mOutput.frameRate, display).GetString())});
    return options;
}

File OutputTags::Sidecar() const {
    if (mSidecar.IsEmpty()) return {};
    UTF8String const path = PathIn(mOutput.job.workFolder, "metadata.xmp");
    WriteWorkFile(path, [this](std::ostream& file) { file << mSidecar.AsText(); });
    return File(qelcore::utility::UTF8to16(path));
}
}  // namespace EncoderHost
