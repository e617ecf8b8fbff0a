/*
 * Puts projects into the batch queue as groups that read their media over the live link, and asks
 * a project's server which sources it has. The AddProject overloads stand on each other: the one
 * for a single output calls the one with preset lists, which calls the one that only ties a
 * LiveLinkCreator to a group. The question for the sources goes through nested callbacks, while
 * the calling thread waits at a gate.
 */
#include "platform/services/RWTTXClient/RWTTXClient.h"

#include "platform/core/qelcore/Threads.h"
#include "platform/encoding/RWTBatch/Batch.h"
#include "platform/encoding/RWTBatch/BatchFactory.h"
#include "platform/encoding/RWTBatch/Projects.h"
#include "platform/services/RWTTXClient/LiveLinkCreator.h"

namespace RWTTXClient {
using namespace RWTBatch;

RWTTethrixOneManager& RWTTethrixOneManager::Instance() {
    static RWTTethrixOneManager instance;
    return instance;
}

Result RWTTethrixOneManager::GetServer(BatchItemGrClientAppType type, std::shared_ptr<tethrix::ServerInfo>& info,
                                       tethrix::ConnectFunction& connect) {
    // On failure info and connect stay as the caller had them.
    if (type != kClient_Editing || !tethrix::IsProjectServerThere()) return ZKL::kResult_Failed;
    info = std::make_shared<tethrix::ServerInfo>(GetServerName(type));
    connect = tethrix::ConnectToProjectServer;
    return ZKL::kResult_OK;
}

BatchItemGrClientAppType RWTTethrixOneManager::ClientAppTypeFromProjectPath(UTF16String const& path) const {
    auto type = kClient_None;
    // What IsProject wrote into type counts only when it also said yes.
    return IsProject(path, type) ? type : kClient_None;
}

Result RWTTethrixOneManager::AddProject(tethrix::SourceInfo const& source, Ref<IBatchItemGroup>& group,
                                        std::vector<Ref<EncoderHost::IPreset>> const& presets,
                                        std::vector<Ref<ML::IExporterModule>> const& exporters,
                                        BatchItemGrClientAppType type) {
    Ref<IBatchItemGroup> made;
    // made is still null here, so the overload below creates a new group. The caller's group is
    // not touched until all has succeeded.
    if (Result const result = AddProject(source, made, type); !ZKL::ResultSucceeded(result)) return result;
    // Presets and exporters belong together by index, and the shorter list decides: three presets
    // with two exporters make two items.
    for (std::size_t index = 0; index < presets.size() && index < exporters.size(); ++index) {
        Result result = ZKL::kResult_OK;
        Ref<IBatchItem> const item =
            BatchFactory::CreateBatchItem(made, exporters[index], {}, presets[index], {}, &result);
        if (ZKL::ResultSucceeded(result)) result = made->AddItem(item);
        // The first failure ends it before the group reaches the queue, so no half-filled group is
        // left there.
        if (!ZKL::ResultSucceeded(result)) return result;
    }
    // Nobody would see a source without outputs, and nothing would ever take it out.
    if (made->GetItemCount() > 0)
        if (Result const result = GetBatchInstance()->AddItemGroup(made); !ZKL::ResultSucceeded(result)) return result;
    // With empty lists the caller still gets the group, but it is not in the queue.
    group = made;
    return ZKL::kResult_OK;
}

Result RWTTethrixOneManager::AddProject(tethrix::SourceInfo const& source, Ref<IBatchItemGroup>& group,
                                        Ref<IBatchItem>& item, BatchItemGrClientAppType type) {
    // One null preset beside one null exporter makes the loop run once, so after a success there
    // is an item at index 0.
    Result const result = AddProject(source, group, {Ref<EncoderHost::IPreset>()}, {Ref<ML::IExporterModule>()}, type);
    if (ZKL::ResultSucceeded(result)) item = group->GetItemAt(0);
    return result;
}

Result RWTTethrixOneManager::AddProject(tethrix::SourceInfo const& source, Ref<IBatchItemGroup>& group,
                                        BatchItemGrClientAppType& type) {
    UTF16String const project = source.file.FullPath();
    // The path alone decides whether this is a project; the type that the caller passed is not
    // looked at for it.
    if (ClientAppTypeFromProjectPath(project) == kClient_None) return ZKL::kResult_Failed;
    Ref<IMediaCreator> const creator(new LiveLinkCreator(source));
    // A group that exists already gets a new media creator and keeps the rest; type is then left
    // alone.
    if (!group) return BatchFactory::CreateBatchItemGr(creator, project, type, group);
    group->SetMediaCreator(creator);
    return ZKL::kResult_OK;
}

Result GetTopLevelSourcesFromProject(tethrix::ConnectFunction const& connect, File const& project,
                                     std::list<tethrix::SourceInfo>& sources) {
    struct Answer {
        qelcore::threads::Gate gate;
        tethrix::ConnectionStatus status = tethrix::kFailed;
        std::list<tethrix::SourceInfo> sources;
    };
    // The callbacks hold the answer by shared pointer, so it lives as long as one of them may
    // still write to it.
    auto const answer = std::make_shared<Answer>();
    connect(
        [=](tethrix::ConnectionStatus status, std::shared_ptr<tethrix::Server> const& server) {
            // Whichever step fails has to open the gate, or the caller would wait forever. The
            // status then still says kFailed from the start.
            if (status != tethrix::kConnected) return answer->gate.Open();
            server->OpenProject(project, [=](tethrix::ConnectionStatus status, auto const& opened) {
                if (status != tethrix::kConnected) return answer->gate.Open();
                opened->GetSources([=](tethrix::ConnectionStatus status, auto const& found) {
                    // Status and sources are filled in before the gate opens, because the waiting
                    // thread reads them straight afterwards.
                    answer->status = status;
                    answer->sources = found;
                    answer->gate.Open();
                });
            });
        },
        project);
    answer->gate.PassThrough();
    // sources is assigned only after a success; on failure the caller's list stays as it was.
    if (answer->status != tethrix::kConnected) return ZKL::kResult_Failed;
    sources = answer->sources;
    return ZKL::kResult_OK;
}
}  // namespace RWTTXClient

namespace TethrixOneMedia {
ImmutableString GetProgressStation() {
    static ImmutableString const station{"TethrixOneMedia.Progress"};
    return station;
}
}  // namespace TethrixOneMedia
