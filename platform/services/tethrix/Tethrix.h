#pragma once

#include <array>
#include <functional>
#include <list>
#include <memory>

#include "platform/core/ShortNames.h"
#include "platform/media/BE/Sequence.h"
#include "platform/media/ShortNames.h"

namespace tethrix {
// A sequence of a project.
struct SourceInfo {
    // The project's file.
    File file;
    UTF16String displayName;
    // The id of the sequence.
    Guid contentGuid;
    // A source with neither is empty and cannot be encoded.
    bool hasVideo = false, hasAudio = false;
    std::array<qelmediatypes::FieldType, 2> fieldTypes{qelmediatypes::kFieldType_Any, qelmediatypes::kFieldType_Any};
};
struct ServerInfo {
    UTF16String name;
};
enum ConnectionStatus { kConnected = 0, kFailed = 1 };
namespace projectprotocol {
struct ProjectInfo {
    File projectFile;
};
}  // namespace projectprotocol

// The callbacks come on the live link's own thread, also after nobody waits any more.
class Project {
public:
    virtual ~Project() = default;
    // In the order of the project, also the empty ones.
    virtual void GetSources(std::function<void(ConnectionStatus, std::list<SourceInfo> const&)>) = 0;
    virtual void GetProjectSnapshot(
        Guid const& sequence,
        std::function<void(ConnectionStatus, projectprotocol::ProjectInfo const&, SourceInfo const&)>) = 0;
};
class Server {
public:
    virtual ~Server() = default;
    virtual void OpenProject(File const& project, std::function<void(ConnectionStatus, std::shared_ptr<Project>)>) = 0;
};
using ConnectFunction =
    std::function<void(std::function<void(ConnectionStatus, std::shared_ptr<Server>)>, File const& project)>;

// The server for projects of the editing application. It lives in this program and reads their files.
bool IsProjectServerThere();
void ConnectToProjectServer(std::function<void(ConnectionStatus, std::shared_ptr<Server>)> const& connected,
                            File const& project);
// The sequence itself, as the server reads it; a null id means the first. Returns when it is there.
Result ReadSequence(File const& project, Guid const& id, std::function<void(float)> const& progress,
                    BE::ISequenceRef& sequence);
}  // namespace tethrix
