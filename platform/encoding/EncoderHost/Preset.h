#pragma once

#include <cstdint>

#include "platform/core/ShortNames.h"
#include "platform/media/BE/Serialize.h"
#include "platform/media/MF/ExporterParams.h"

namespace EncoderHost {
// an ingest preset copies the source file, and may encode it too
struct IngestPresetSettings {
    // folder
    UTF16String copyDestination;
    bool transcodes = true;
    // "third" and "fourth text" of 5.210
    UTF16String presetName, formatName;
};

// written and read whole: undo, queue file, watch folders
class IPreset : public virtual BE::ISerializeable {
public:
    // a "$$$/" name is translated; empty: nobody named it
    virtual UTF16String GetName(bool localised = true) const = 0;
    virtual void SetName(UTF16String const& name) = 0;
    // equal ids: the same preset
    virtual Guid GetUniqueID() const = 0;
    // an object of its own with the same settings; see Behaviour
    virtual Ref<IPreset> Copy(bool keepUniqueID) const = 0;

    virtual std::int32_t GetExporterClassID() const = 0;
    virtual std::int32_t GetExporterFileType() const = 0;
    // ids and values: "Settings"
    virtual Ref<MF::IExporterParamContainer> GetParams() const = 0;
    virtual bool GetExportsVideo() const = 0;
    virtual bool GetExportsAudio() const = 0;
    virtual UTF16String GetComment() const = 0;
    // "1920x1080, 25 fps, 12 Mbps": stands in for an empty comment
    virtual UTF16String GetDescription() const = 0;

    virtual UTF16String GetFilePath() const = 0;
    virtual void SetFilePath(UTF16String const& path) = 0;
    // where the preset tree shows it
    virtual UTF16String GetFolderDisplayPath() const = 0;
    virtual void SetFolderDisplayPath(UTF16String const& path) = 0;

    virtual bool IsIngestPreset() const = 0;
    virtual void SetIngestPreset(bool ingest) = 0;
    // an ingest preset with a copy destination
    virtual bool CopiesSource() const = 0;
    // false: ingest-only, "copy-only"
    virtual bool Transcodes() const = 0;
    virtual IngestPresetSettings GetIngestSettings() const = 0;
    virtual void SetIngestSettings(IngestPresetSettings const& settings) = 0;
    // finished files go there too, in a step after the encode; empty: none
    virtual UTF16String GetDeliveryFolder() const = 0;
    virtual void SetDeliveryFolder(UTF16String const& folder) = 0;
};
using IPresetRef = Ref<IPreset>;
inline constexpr char16_t const* kFolderDisplayPathSeparator = u"/";
}  // namespace EncoderHost
