#pragma once

#include <cstdint>

#include "platform/core/ShortNames.h"
#include "platform/media/BE/Serialize.h"
#include "platform/media/MF/ExporterParams.h"

namespace EncoderHost {
// An ingest preset copies the source file, and may encode it too.
struct IngestPresetSettings {
    UTF16String copyDestination;  // a folder
    bool transcodes = true;
    UTF16String presetName, formatName;  // of the encode, for showing
    bool operator==(IngestPresetSettings const&) const = default;
};

// What an output is encoded with. Stored presets are never changed, only copies, and a copy only by its owner. Queue,
// undo and watch folders write and read it whole.
class IPreset : public virtual BE::ISerializeable {
public:
    // A "$$$/" name is translated; empty: nobody named it.
    virtual UTF16String GetName(bool localised = true) const = 0;
    virtual void SetName(UTF16String const& name) = 0;
    // Equal ids: the same preset, also under a new name or with new settings.
    virtual Guid GetUniqueID() const = 0;
    // An object of its own with the same settings. With a new id it stands for no file.
    virtual Ref<IPreset> Copy(bool keepUniqueID) const = 0;

    virtual std::int32_t GetExporterClassID() const = 0;
    virtual std::int32_t GetExporterFileType() const = 0;
    // GetParameters tells what they can be.
    virtual Ref<MF::IExporterParamContainer> GetParams() const = 0;
    virtual bool GetExportsVideo() const = 0;
    virtual bool GetExportsAudio() const = 0;
    virtual UTF16String GetComment() const = 0;
    // "1920x1080, 25 fps, 12 Mbps": stands in for an empty comment.
    virtual UTF16String GetDescription() const = 0;

    virtual UTF16String GetFilePath() const = 0;
    virtual void SetFilePath(UTF16String const& path) = 0;
    // Where the preset tree shows it.
    virtual UTF16String GetFolderDisplayPath() const = 0;
    virtual void SetFolderDisplayPath(UTF16String const& path) = 0;

    virtual bool IsIngestPreset() const = 0;
    virtual void SetIngestPreset(bool ingest) = 0;
    // An ingest preset with a copy destination.
    virtual bool CopiesSource() const = 0;
    // False: an ingest preset that only copies.
    virtual bool Transcodes() const = 0;
    virtual IngestPresetSettings GetIngestSettings() const = 0;
    virtual void SetIngestSettings(IngestPresetSettings const& settings) = 0;
    // Finished files go there too, in a step after the encode; empty: none.
    virtual UTF16String GetDeliveryFolder() const = 0;
    virtual void SetDeliveryFolder(UTF16String const& folder) = 0;
};
using IPresetRef = Ref<IPreset>;
// Equal in all that is stored, not only in their ids.
bool HaveSameContent(IPreset const& a, IPreset const& b);
inline constexpr char16_t const* kFolderDisplayPathSeparator = u"/";
}  // namespace EncoderHost
