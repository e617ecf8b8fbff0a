#pragma once

#include <stdexcept>
#include <string_view>

#include "platform/encoding/EncoderHost/Formats.h"
#include "platform/encoding/EncoderHost/Preset.h"
#include "platform/encoding/EncoderHost/Settings.h"

namespace EncoderHost {
extern Guid const kRWTPresetClassID;

class PresetError : public std::runtime_error {
public:
    using runtime_error::runtime_error;
};

// The one class behind IPreset. Preset files, queue, undo and watch folders all keep the same XML text. The text may
// come from anywhere: it is bounded, and only what the format can have is taken from it.
class StoredPreset : public virtual IPreset {
public:
    // Throws PresetError with the reason when the text is no preset.
    static Ref<StoredPreset> FromXML(std::string_view xml);
    UTF8String ToXML() const;

    // Empty for a preset of an unknown format.
    Format const* GetFormat() const { return mFormat; }
    Settings GetSettings() const;
    bool IsDefault() const { return mDefault; }  // stands first in the lists of its format
    void SetUniqueID(Guid const& id) { mID = id; }
    bool operator==(StoredPreset const& other) const;

    UTF16String GetName(bool localised) const override;
    void SetName(UTF16String const& name) override { mName = name; }
    Guid GetUniqueID() const override { return mID; }
    IPresetRef Copy(bool keepUniqueID) const override;
    std::int32_t GetExporterClassID() const override { return mFormat ? mFormat->classID : 0; }
    std::int32_t GetExporterFileType() const override { return mFormat ? mFormat->fileType : 0; }
    Ref<MF::IExporterParamContainer> GetParams() const override { return mParams; }
    bool GetExportsVideo() const override { return !mParams->Get("video.codec").empty(); }
    bool GetExportsAudio() const override { return !mParams->Get("audio.codec").empty(); }
    UTF16String GetComment() const override { return mComment; }
    UTF16String GetDescription() const override;
    UTF16String GetFilePath() const override { return mFilePath; }
    void SetFilePath(UTF16String const& path) override { mFilePath = path; }
    UTF16String GetFolderDisplayPath() const override { return mFolder; }
    void SetFolderDisplayPath(UTF16String const& path) override { mFolder = path; }
    bool IsIngestPreset() const override { return mIngest; }
    void SetIngestPreset(bool ingest) override { mIngest = ingest; }
    bool CopiesSource() const override { return mIngest && !mIngestSettings.copyDestination.empty(); }
    bool Transcodes() const override { return !mIngest || mIngestSettings.transcodes; }
    IngestPresetSettings GetIngestSettings() const override { return mIngestSettings; }
    void SetIngestSettings(IngestPresetSettings const& settings) override { mIngestSettings = settings; }
    UTF16String GetDeliveryFolder() const override;
    UTF16String const& GetStoredDeliveryFolder() const { return mDeliveryFolder; }
    void SetDeliveryFolder(UTF16String const& folder) override { mDeliveryFolder = folder; }

    void SerializeOut(BE::DataWriter& writer) const override;
    void SerializeIn(unsigned version, BE::DataReader& reader) override;
    unsigned GetVersion() const override { return 1; }
    Guid GetClassID() const override { return kRWTPresetClassID; }
    ImmutableString GetClassName() const override;

private:
    void ReadXML(std::string_view xml);

    Guid mID;
    UTF16String mName, mComment, mFolder, mFilePath, mDeliveryFolder;
    Format const* mFormat = nullptr;
    Ref<MF::IExporterParamContainer> mParams{new MF::IExporterParamContainer};
    bool mDefault = false, mIngest = false;
    IngestPresetSettings mIngestSettings;
    UTF8String mUnreadable;  // what a newer version stored; written again as it is
};

// System presets are named relative to their folder, so that a moved application still finds them.
UTF16String ToStoredPath(UTF16String const& path);
UTF16String FromStoredPath(UTF16String const& stored);
Dir SystemPresetDir();
}  // namespace EncoderHost
