/*
 * Brings sources from other applications into the queue through the live link manager, which makes
 * a source and its outputs in one call. The picker methods first get a server through Connect, let
 * the user choose, and then add the choices one by one, so one bad source does not stop the rest.
 * Errors are shown where they arise, which is why several methods still give kResult_OK after a
 * failure. The static method has no window, shows no error and only gives its result back.
 */
#include "frontend/src/Import/TXSourceImporter.h"

#include "platform/core/qelcore/Debug.h"
#include "platform/core/qelcore/Localizer.h"
#include "platform/encoding/RWTBatch/BatchItemGroup.h"
#include "platform/encoding/RWTBatch/Projects.h"
#include "platform/services/RWTTXClient/RWTTXClient.h"
#include "platform/services/tethrixui/Pickers.h"
#include "platform/toolkit/qelui/dialogs/MessageBox.h"
#include "platform/toolkit/qelui/utility/BusyWait.h"
#include "platform/workspace/ulk/App.h"

namespace RWT::Frontend {
using qelcore::ZString;
using RWTTXClient::RWTTethrixOneManager;

namespace {
constexpr char const* kAddProjectError =
    "$$$/RWT/Frontend/TethrixOne/AddProjectError=An error occurred while trying to add the selected project to the "
    "batch.";

PropList* GetSettings(char const* key) { return ulk::app::App::GetApp()->GetAppSettings()->CreatePropertyList(key); }
}  // namespace

void TXSourceImporter::ShowError(UTF16String const& text) const {
    qelui::dialogs::messagebox::ShowStop(mParent, ZString("$$$/RWT/Frontend/TethrixOne/Title=Tethrix Error"), text);
}

// Both outputs are what the pickers need. On failure `info` keeps its old value and the user has
// already been told, so callers just return the result.
Result TXSourceImporter::Connect(ClientType type, tethrix::ServerInfo& info, tethrix::ConnectFunction& connect) const {
    std::shared_ptr<tethrix::ServerInfo> server;
    Result const result = RWTTethrixOneManager::Instance().GetServer(type, server, connect);
    if (ZKL::ResultSucceeded(result)) {
        info = *server;
        return result;
    }
    // The name goes into the text twice; a client type without a name gets the generic text.
    UTF16String const name = RWTBatch::GetServerName(type);
    ShowError(name.empty() ? ZString("$$$/RWT/Frontend/TethrixOne/GetServerGenericError=Could not connect to the "
                                     "selected application.")
                           : ZString("$$$/RWT/Frontend/TethrixOne/GetServerErrorFormatString=Could not connect to @0. "
                                     "Please verify that @0 and Zorvane Tethrix components are installed.",
                                     {name}));
    return result;
}

Result TXSourceImporter::ImportSource(ClientType type) {
    tethrix::ServerInfo server;
    tethrix::ConnectFunction connect;
    if (Result const result = Connect(type, server, connect); !ZKL::ResultSucceeded(result)) return result;
    Sources chosen;
    tethrixui::ImportTethrixOneSource(server, connect, mParent, GetSettings(kLLImportUISettings), chosen);
    for (tethrix::SourceInfo const& source : chosen) {
        RWTBatch::IBatchItemGroupRef group;
        RWTBatch::IBatchItemRef item;
        if (!ZKL::ResultSucceeded(RWTTethrixOneManager::Instance().AddProject(source, group, item, type))) {
            ShowError(ZString(kAddProjectError));
            continue;
        }
        qelcore::debug::Trace("RWTFrontend", 1,
                              qelcore::utility::UTF16to8(source.contentGuid.AsString() + u' ' + source.displayName));
    }
    return ZKL::kResult_OK;
}

Result TXSourceImporter::ImportSourceFromProject(ClientType type, File const& project, Presets const& presets,
                                                 Exporters const& exporters, QueuedItems& added,
                                                 Guid const& preselected) {
    tethrix::ServerInfo server;
    tethrix::ConnectFunction connect;
    if (Result const result = Connect(type, server, connect); !ZKL::ResultSucceeded(result)) return result;
    Sources chosen;
    tethrixui::SelectSourcesFromProject(server, connect, mParent, project, GetSettings(kLLImportSource_UISettings),
                                        chosen, preselected);
    // Each has told the user what was wrong with it.
    for (tethrix::SourceInfo const& source : chosen)
        std::ignore = ImportFromTXSource(type, source, presets, exporters, added);
    return ZKL::kResult_OK;
}

// Static, so there is no parent node for a message box: it asks the manager directly instead of
// using Connect, which would show one.
Result TXSourceImporter::GetTopLevelSourcesForProject(ClientType type, File const& project, Sources& sources) {
    std::shared_ptr<tethrix::ServerInfo> server;
    tethrix::ConnectFunction connect;
    Result const result = RWTTethrixOneManager::Instance().GetServer(type, server, connect);
    if (!ZKL::ResultSucceeded(result)) return result;
    // The work may still be running after the user has stopped waiting. It therefore holds copies
    // and shares this list, and never writes to the caller's `sources`.
    auto const found = std::make_shared<Sources>();
    // A project that cannot be read has no sources.
    bool const waited = qelui::utility::WaitForWork(
        [=] { std::ignore = RWTTXClient::GetTopLevelSourcesFromProject(connect, project, *found); });
    // Only a completed wait makes the list ready to read; after a cancel `sources` is unchanged.
    if (!waited) return ZKL::kResult_Cancelled;
    sources = *found;
    return result;
}

Result TXSourceImporter::ImportFromTXSource(ClientType type, tethrix::SourceInfo const& source, Presets const& presets,
                                            Exporters const& exporters, QueuedItems& added) {
    // Preset and format are paired by index; with lists of unequal length nothing is added and no
    // message appears.
    if (presets.size() != exporters.size()) return ZKL::kResult_OK;
    // One stream is enough: sound without a picture passes, and only a source with neither is
    // refused.
    if (!source.hasVideo && !source.hasAudio) {
        ShowError(ZString("$$$/RWT/Frontend/TethrixOne/AddProjectNoStreamError=Source is empty."));
        return ZKL::kResult_Failed;
    }
    RWTBatch::IBatchItemGroupRef group;
    auto& manager = RWTTethrixOneManager::Instance();
    if (!ZKL::ResultSucceeded(manager.AddProject(source, group, presets, exporters, type))) {
        ShowError(ZString(kAddProjectError));
        // The user knows already; kResult_Failed is kept for the empty source.
        return ZKL::kResult_OK;
    }
    // The manager has made the outputs, so they are read back from the group: three outputs give
    // three pairs with the same group.
    for (unsigned index = 0; index < group->GetItemCount(); ++index) added.emplace_back(group, group->GetItemAt(index));
    return ZKL::kResult_OK;
}

// No stream test here, since ImportFiles passes sources in which only the file is set.
Result TXSourceImporter::ImportFromTXSource(ClientType type, tethrix::SourceInfo const& source, QueuedItems& added) {
    RWTBatch::IBatchItemGroupRef group;
    RWTBatch::IBatchItemRef item;
    if (ZKL::ResultSucceeded(RWTTethrixOneManager::Instance().AddProject(source, group, item, type)))
        added.emplace_back(group, item);
    else
        ShowError(ZString(kAddProjectError));
    return ZKL::kResult_OK;
}

Result TXSourceImporter::ImportFiles(std::vector<File> const& files, ClientType type) {
    for (File const& file : files) {
        tethrix::SourceInfo source;
        source.file = file;
        // Needed only as an argument: the pairs are dropped after each file, while the adding
        // itself is the manager's work.
        QueuedItems added;
        // It has told the user what was wrong.
        std::ignore = ImportFromTXSource(type, source, added);
    }
    return ZKL::kResult_OK;
}

}  // namespace RWT::Frontend
