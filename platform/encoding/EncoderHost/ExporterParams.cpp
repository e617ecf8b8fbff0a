#include "platform/encoding/EncoderHost/ExporterParams.h"

#include <algorithm>

#include "platform/core/qelcore/Text.h"
#include "platform/encoding/EncoderHost/Formats.h"
#include "platform/encoding/EncoderHost/MetadataPacket.h"

namespace EncoderHost {
namespace {
using qelcore::utility::UTF16to8, qelcore::utility::UTF8to16;

constexpr char const* kRoot = "exporterParams";

struct ParamsDocument {
    explicit ParamsDocument(MF::BinaryData const& data) {
        ParseXML(data.AsText(), document);
        root = document.child(kRoot);
        if (root) return;
        document.reset();
        root = document.append_child(kRoot);
    }

    void SetChapters(std::vector<CuePoint> const& points, bool byUser) {
        root.remove_child("chapters");
        pugi::xml_node chapters = root.append_child("chapters");
        if (byUser) chapters.append_attribute("byUser") = true;
        for (CuePoint const& point : points) {
            pugi::xml_node chapter = chapters.append_child("chapter");
            chapter.append_attribute("time") = static_cast<long long>(point.time.ticks);
            chapter.append_attribute("name") = UTF16to8(point.name).c_str();
        }
    }

    pugi::xml_document document;
    pugi::xml_node root;
};
}  // namespace

bool GetStartTimeCode(MF::BinaryData const& data, TickTime& timeCode, bool& dropFrame) {
    pugi::xml_document document;
    if (data.IsEmpty() || !ParseXML(data.AsText(), document)) return false;
    if (pugi::xml_node const params = document.child(kRoot)) {
        if (!params.attribute("timeCode")) return false;
        timeCode = {params.attribute("timeCode").as_llong()};
        dropFrame = params.attribute("dropFrame").as_bool();
        return true;
    }
    UTF8String const time = MetadataPacket(data).GetText("startTime");
    if (time.empty()) return false;
    timeCode = {qelcore::utility::StringToNumber<std::int64_t>(UTF8to16(time))};
    dropFrame = false;
    return true;
}

void SetStartTimeCode(MF::BinaryData& data, TickTime timeCode, TimeDisplay display) {
    ParamsDocument params(data);
    params.root.remove_attribute("timeCode");
    params.root.remove_attribute("dropFrame");
    if (timeCode != kTime_Invalid) {
        params.root.append_attribute("timeCode") = static_cast<long long>(timeCode.ticks);
        params.root.append_attribute("dropFrame") =
            display == kTimeDisplay_2997Drop || display == kTimeDisplay_5994Drop;
    }
    data = ToBinaryData(params.document);
}

void SetMarkersFromXMP(MF::BinaryData& data, TickTime in, TickTime out, BE::ISequenceRef sequence, bool include) {
    ParamsDocument params(data);
    if (params.root.child("chapters").attribute("byUser")) return;
    std::vector<CuePoint> points;
    if (include && sequence)
        for (BE::SequenceMarker const& marker : sequence->GetMarkers())
            if (marker.time >= in && marker.time < out) points.push_back({marker.time - in, marker.name});
    params.SetChapters(points, false);
    data = ToBinaryData(params.document);
}

void SetCuePoints(std::vector<CuePoint> const& points, MF::BinaryData& data, FrameRate rate) {
    std::vector<CuePoint> sorted = points;
    if (rate.ticks > 0 && rate != kFrameRate_None)
        for (CuePoint& point : sorted) point.time.ticks = (point.time.ticks + rate.ticks / 2) / rate.ticks * rate.ticks;
    std::ranges::stable_sort(sorted, {}, &CuePoint::time);
    ParamsDocument params(data);
    params.SetChapters(sorted, true);
    data = ToBinaryData(params.document);
}

std::vector<CuePoint> GetCuePoints(MF::BinaryData const& data) {
    std::vector<CuePoint> points;
    ParamsDocument const params(data);
    for (pugi::xml_node chapter : params.root.child("chapters").children())
        points.push_back({{chapter.attribute("time").as_llong()}, UTF8to16(chapter.attribute("name").value())});
    return points;
}

bool HasCuePointList(MF::BinaryData const& data) { return bool(ParamsDocument(data).root.child("chapters")); }

bool HaveSameOwnCuePoints(MF::BinaryData const& a, MF::BinaryData const& b) {
    auto const getOwn = [](MF::BinaryData const& data) {
        ParamsDocument const params(data);
        return params.root.child("chapters").attribute("byUser") ? GetCuePoints(data) : std::vector<CuePoint>();
    };
    return std::ranges::equal(getOwn(a), getOwn(b), [](CuePoint const& one, CuePoint const& other) {
        return one.time == other.time && one.name == other.name;
    });
}

unsigned GetXMPFlags(Ref<ML::IExporterModule> format) {
    Format const* found = FindFormat(format);
    if (!found) return 0;
    if (found->isStills) return kXMPNone;
    if (EmbedsPacket(*found)) return 0;
    return found->metadata == Metadata::kNone ? kXMPSidecarOnly | kXMPNoTags : kXMPSidecarOnly;
}

void PropagateInternalPropertiesToXMP(MF::BinaryData& data, InternalProperties const& properties) {
    MetadataPacket packet(data);
    packet.SetText("film:startTime",
                   properties.startTime == kTime_Invalid ? "" : std::to_string(properties.startTime.ticks));
    data = packet.ToData();
}

MetadataTexts GetMetadataTexts(MF::BinaryData const& data) {
    MetadataPacket const packet(data);
    auto const text = [&](char const* property) { return UTF8to16(packet.GetText(property)); };
    return {text("title"), text("description"), text("creator"), text("rights")};
}

void SetMetadataTexts(MF::BinaryData& data, MetadataTexts const& texts) {
    MetadataPacket packet(data);
    packet.SetText("dc:title", UTF16to8(texts.title));
    packet.SetText("dc:description", UTF16to8(texts.comment));
    packet.SetText("dc:creator", UTF16to8(texts.artist));
    packet.SetText("dc:rights", UTF16to8(texts.copyright));
    data = packet.ToData();
}
}  // namespace EncoderHost
