#pragma once

#include "platform/core/ShortNames.h"
#include "platform/media/BE/Project.h"
#include "platform/media/BE/Serialize.h"
#include "platform/media/MF/ImmersiveVideo.h"
#include "platform/media/ShortNames.h"

namespace EncoderHost {
extern Guid const kFootageOverrideSettingsClassID;
inline ImmutableString const kFootageOverrideSettingsClassName{"FootageOverrideSettings"};

// How the user wants a source to be read, whatever its file says. The creator fills the fields and hands the record to
// a queue group; from then on it is only read.
class FootageOverrideSettings : public virtual BE::ISerializeable {
public:
    bool overrideFrameRate = false;
    FrameRate overriddenFrameRate;
    bool overridePAR = false;
    PixelAspectRatio overriddenPAR;
    bool overrideFieldType = false;
    FieldType overriddenFieldType = kFieldType_Progressive;
    bool ignoreAlpha = false;
    bool invertAlpha = false;
    bool removePulldown = false;

    bool isOverriddenImmersiveVideoProjectionType = false;
    MF::VRProjectionType overriddenImmersiveVideoProjectionType{};
    bool isOverriddenImmersiveVideoStereoscopicType = false;
    MF::VRStereoscopicType overriddenImmersiveVideoStereoscopicType{};
    bool isOverriddenImmersiveVideoHorizontalCapturedView = false;
    std::uint32_t overriddenImmersiveVideoHorizontalCapturedView = 0;
    bool isOverriddenImmersiveVideoVerticalCapturedView = false;
    std::uint32_t overriddenImmersiveVideoVerticalCapturedView = 0;

    void SerializeOut(BE::DataWriter& writer) const override;
    // Fields whose keys are missing stay as they are.
    void SerializeIn(unsigned version, BE::DataReader& reader) override;
    void SerializeToSink(BE::IDictionarySink& sink) const override;
    unsigned GetVersion() const override { return 1; }
    Guid GetClassID() const override { return kFootageOverrideSettingsClassID; }
    ImmutableString GetClassName() const override { return kFootageOverrideSettingsClassName; }
};

// Whether a film is the same with either of them; an empty one reads the source as its file says.
bool IsReadAlike(Ref<FootageOverrideSettings> const& a, Ref<FootageOverrideSettings> const& b);

// Writes them into the clip's picture stream, for showing. A clip without a picture stays as it is.
void SetInterpretFootageSettings(Ref<BE::IMasterClip> clip, FootageOverrideSettings const& settings);
}  // namespace EncoderHost
