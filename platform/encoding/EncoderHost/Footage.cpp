#include "platform/encoding/EncoderHost/Footage.h"

#include <tuple>
#include <type_traits>

namespace EncoderHost {
namespace {
// Every field with its key, in the order in which they are stored. The spelling of the keys is that of stored files.
template <class Record, class Visit> void ForEachField(Record& record, Visit visit) {
    visit("OverrideFrameRate", record.overrideFrameRate);
    visit("OverriddenFrameRate", record.overriddenFrameRate);
    visit("OverridePAR", record.overridePAR);
    visit("OverriddenPAR", record.overriddenPAR);
    visit("OverrideFieldType", record.overrideFieldType);
    visit("OverriddenFieldType", record.overriddenFieldType);
    visit("IgnoreAlpha", record.ignoreAlpha);
    visit("InvertAlpha", record.invertAlpha);
    visit("RemovePulldown", record.removePulldown);
    visit("IsOverridenImmersiveVideoProjectionType", record.isOverriddenImmersiveVideoProjectionType);
    visit("OverriddenImmersiveVideoProjectionType", record.overriddenImmersiveVideoProjectionType);
    visit("IsOverridenImmersiveVideoStereoscopicType", record.isOverriddenImmersiveVideoStereoscopicType);
    visit("OverriddenImmersiveVideoStereoscopicType", record.overriddenImmersiveVideoStereoscopicType);
    visit("IsOverridenImmersiveVideoHorizontalCapturedView", record.isOverriddenImmersiveVideoHorizontalCapturedView);
    visit("OverriddenImmersiveVideoHorizontalCapturedView", record.overriddenImmersiveVideoHorizontalCapturedView);
    visit("IsOverridenImmersiveVideoVerticalCapturedView", record.isOverriddenImmersiveVideoVerticalCapturedView);
    visit("OverriddenImmersiveVideoVerticalCapturedView", record.overriddenImmersiveVideoVerticalCapturedView);
}

// How a field is stored; a field order of -1 stands there as 4294967295.
template <class T> auto ToStored(T const& field) {
    if constexpr (std::is_same_v<T, FrameRate>)
        return field.ticks;
    else if constexpr (std::is_same_v<T, FieldType>)
        return std::uint32_t(field);
    else if constexpr (std::is_enum_v<T>)
        return std::int32_t(field);
    else
        return field;
}

template <class T, class Stored> void FromStored(Stored const& stored, T& field) {
    if constexpr (std::is_same_v<T, FrameRate>)
        field.ticks = stored;
    else if constexpr (std::is_enum_v<T>)
        field = T(std::int32_t(stored));
    else
        field = stored;
}
}  // namespace

Guid const kFootageOverrideSettingsClassID = ZKL::RegisterClass(
    Guid{"71087452-2A96-44eb-8467-C122CCEA9A31"}, [] { return Ref<ZKL::ZKLUnknown>(new FootageOverrideSettings); });

bool IsReadAlike(Ref<FootageOverrideSettings> const& a, Ref<FootageOverrideSettings> const& b) {
    // A value that is not in use may be any.
    auto const read = [](Ref<FootageOverrideSettings> const& settings) {
        Ref<FootageOverrideSettings> const footage =
            settings ? settings : Ref<FootageOverrideSettings>(new FootageOverrideSettings);
        return std::tuple(footage->overrideFrameRate ? footage->overriddenFrameRate : kFrameRate_None,
                          footage->overridePAR ? footage->overriddenPAR : PixelAspectRatio{},
                          footage->overrideFieldType ? footage->overriddenFieldType : kFieldType_Unknown,
                          footage->ignoreAlpha, footage->invertAlpha, footage->removePulldown);
    };
    return read(a) == read(b);
}

void FootageOverrideSettings::SerializeOut(BE::DataWriter& writer) const {
    ForEachField(*this,
                 [&](char const* key, auto const& field) { writer.WriteValue(ImmutableString(key), ToStored(field)); });
}

void FootageOverrideSettings::SerializeIn(unsigned, BE::DataReader& reader) {
    ForEachField(*this, [&](char const* key, auto& field) {
        auto stored = ToStored(field);
        if (reader.ReadValue(ImmutableString(key), stored)) FromStored(stored, field);
    });
}

void FootageOverrideSettings::SerializeToSink(BE::IDictionarySink& sink) const {
    ForEachField(*this, [&](char const* key, auto const& field) {
        UTF8String text = BE::ValueToText(ToStored(field));
        if constexpr (std::is_same_v<std::decay_t<decltype(field)>, PixelAspectRatio>)
            text = std::to_string(field.numerator) + "," + std::to_string(field.denominator);
        sink.Add(ImmutableString(key), text);
    });
}

void SetInterpretFootageSettings(Ref<BE::IMasterClip> clip, FootageOverrideSettings const& settings) {
    auto const media = clip->GetMedia();
    BE::VideoStream* stream = media ? media->GetVideoStream() : nullptr;
    if (!stream) return;
    stream->rateOverridden = settings.overrideFrameRate;
    stream->overriddenRate = settings.overriddenFrameRate;
    stream->parOverridden = settings.overridePAR;
    stream->overriddenPAR = settings.overriddenPAR;
    stream->fieldTypeOverridden = settings.overrideFieldType;
    stream->overriddenFieldType = settings.overriddenFieldType;
    stream->removePulldown = settings.removePulldown;
    stream->ignoreAlpha = settings.ignoreAlpha;
    stream->invertAlpha = settings.invertAlpha;
}
}  // namespace EncoderHost
