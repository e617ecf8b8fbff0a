#pragma once

#include <list>
#include <memory>
#include <string>
#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/encoding/EncoderHost/Preset.h"
#include "platform/encoding/RWTBatch/BatchItem.h"
#include "platform/encoding/RWTBatch/BatchItemGroup.h"
#include "platform/encoding/RWTBatch/MediaCreator.h"
#include "platform/encoding/RWTBatch/Types.h"
#include "platform/media/ML/Exporter.h"
#include "platform/services/tethrix/Tethrix.h"

namespace RWTTXClient {
// Where a group from the live link comes from. Ask its media creator for it with Query.
class TethrixOneMediaCreator : public virtual RWTBatch::IMediaCreator {
public:
    virtual tethrix::SourceInfo GetSourceInfo() const = 0;
};

class RWTTethrixOneManager {
public:
    static RWTTethrixOneManager& Instance();
    // Negative when this kind of project has no server.
    Result GetServer(RWTBatch::BatchItemGrClientAppType type, std::shared_ptr<tethrix::ServerInfo>& info,
                     tethrix::ConnectFunction& connect);
    RWTBatch::BatchItemGrClientAppType ClientAppTypeFromProjectPath(UTF16String const& path) const;

    // A new group in the queue, with an output for each preset …
    Result AddProject(tethrix::SourceInfo const&, Ref<RWTBatch::IBatchItemGroup>& group,
                      std::vector<Ref<EncoderHost::IPreset>> const& presets,
                      std::vector<Ref<ML::IExporterModule>> const& exporters, RWTBatch::BatchItemGrClientAppType type);
    // … or with one output that the engine chooses.
    Result AddProject(tethrix::SourceInfo const&, Ref<RWTBatch::IBatchItemGroup>& group,
                      Ref<RWTBatch::IBatchItem>& item, RWTBatch::BatchItemGrClientAppType type);
    // Makes the group come over the live link; an empty one is made. Not queued, no outputs.
    Result AddProject(tethrix::SourceInfo const&, Ref<RWTBatch::IBatchItemGroup>& group,
                      RWTBatch::BatchItemGrClientAppType& type);
};
// Waits for the answer, so call it where a user can wait.
Result GetTopLevelSourcesFromProject(tethrix::ConnectFunction const& connect, File const& project,
                                     std::list<tethrix::SourceInfo>& sources);
}  // namespace RWTTXClient
namespace TethrixOneMedia {
ImmutableString GetProgressStation();
// How far a project is with answering: 0 to 1, or -1 while nobody knows. The path is that of its file.
struct TethrixOneProgress {
    std::string key;
    std::vector<UTF16String> values;
    UTF16String projectPath;
    Guid id;
    double progress;
};
}  // namespace TethrixOneMedia
