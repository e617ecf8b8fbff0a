#include "platform/encoding/EncoderHost/ProxyPreset.h"

#include "platform/core/qelcore/File.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/EncoderHost/PresetFiles.h"
#include "platform/encoding/EncoderHost/StoredPreset.h"

namespace EncoderHost {
namespace {
ImmutableString const kName{"Name"}, kID{"ID"}, kClassID{"ExporterClassID"}, kFileType{"ExporterFileType"},
    kFilePath{"FilePath"}, kFolder{"FolderDisplayPath"};
}

ProxyPreset::ProxyPreset(UTF16String const& folderDisplayPath)
    : mRecord(std::make_shared<Record>(Record{.folder = folderDisplayPath})) {}

ProxyPreset::Record const& ProxyPreset::Get() const {
    static Record const* const empty = new Record;
    return mRecord ? *mRecord : *empty;
}

ProxyPreset ProxyPreset::WithFilePath(UTF16String const& path) const {
    Record record = Get();
    record.filePath = path;
    record.preset = {};
    ProxyPreset proxy;
    proxy.mRecord = std::make_shared<Record>(std::move(record));
    return proxy;
}

UTF16String ProxyPreset::GetPresetName(bool localised) const {
    return localised ? qelcore::ZString(Get().name) : Get().name;
}

Guid ProxyPreset::GetUniqueID() const { return Get().id; }
std::int32_t ProxyPreset::GetExporterClassID() const { return Get().classID; }
std::int32_t ProxyPreset::GetExporterFileType() const { return Get().fileType; }
UTF16String ProxyPreset::GetPresetFilePath() const { return Get().filePath; }
UTF16String ProxyPreset::GetFolderDisplayPath() const { return Get().folder; }

IPresetRef ProxyPreset::GetPreset() const {
    Record const& record = Get();
    if (record.preset || record.filePath.empty()) return record.preset;
    // The file may hold another preset by now.
    IPresetRef const preset = FileBasedPresetHandler::ReadPresetFromFile(record.filePath);
    return preset && preset->GetUniqueID() == record.id ? preset : IPresetRef();
}

ImmutableString ProxyPreset::GetClassName() {
    static ImmutableString const name{"ProxyPreset"};
    return name;
}

void ProxyPreset::SerializeOut(BE::DataWriter& writer) const {
    Record const& record = Get();
    writer.WriteValue(kName, record.name);
    writer.WriteValue(kID, record.id);
    writer.WriteValue(kClassID, record.classID);
    writer.WriteValue(kFileType, record.fileType);
    writer.WriteValue(kFilePath, ToStoredPath(record.filePath));
    writer.WriteValue(kFolder, record.folder);
}

void ProxyPreset::SerializeIn(unsigned, BE::DataReader& reader) {
    Record record;
    reader.ReadValue(kName, record.name);
    reader.ReadValue(kID, record.id);
    reader.ReadValue(kClassID, record.classID);
    reader.ReadValue(kFileType, record.fileType);
    reader.ReadValue(kFilePath, record.filePath);
    reader.ReadValue(kFolder, record.folder);
    record.filePath = FromStoredPath(record.filePath);
    mRecord = std::make_shared<Record>(std::move(record));
}

ProxyPreset CreateProxyPresetFromPreset(IPresetRef preset) {
    if (!preset) return {};
    ProxyPreset proxy = CreateProxyPresetFromPreset(preset, File(preset->GetFilePath()));
    auto record = std::make_shared<ProxyPreset::Record>(proxy.Get());
    record->preset = preset;
    proxy.mRecord = record;
    return proxy;
}

ProxyPreset CreateProxyPresetFromPreset(IPresetRef preset, File const& file) {
    ProxyPreset proxy;
    if (!preset) return proxy;
    proxy.mRecord =
        std::make_shared<ProxyPreset::Record>(ProxyPreset::Record{.name = preset->GetName(false),
                                                                  .filePath = file.FullPath(),
                                                                  .folder = preset->GetFolderDisplayPath(),
                                                                  .id = preset->GetUniqueID(),
                                                                  .classID = preset->GetExporterClassID(),
                                                                  .fileType = preset->GetExporterFileType()});
    return proxy;
}
}  // namespace EncoderHost
