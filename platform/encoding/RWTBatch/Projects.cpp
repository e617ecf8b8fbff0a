#include "platform/encoding/RWTBatch/Projects.h"

#include <algorithm>
#include <mutex>
#include <pugixml.hpp>
#include <sstream>

#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/Error.h"
#include "platform/core/qelcore/File.h"
#include "platform/encoding/RWTBatch/BatchFactory.h"
#include "platform/encoding/RWTBatch/BatchItemGroup.h"
#include "platform/encoding/RWTBatch/Creators.h"
#include "platform/encoding/foundation/Preferences.h"
#include "platform/media/ML/ImportableFileTypes.h"

namespace RWTBatch {
using qelcore::utility::UTF16to8;

bool IsProject(UTF16String const& path, BatchItemGrClientAppType& type) {
    if (!ML::ImportableFileTypeUtils::IsFennickProject(path)) return false;
    type = kClient_Editing;
    return true;
}

UTF16String GetServerName(BatchItemGrClientAppType type) {
    switch (type) {
        case kClient_Editing: return u"Fennick Pro";
        case kClient_Compositing: return u"Marrowgate FX";
        default: return {};
    }
}

namespace {
// Always another file than those that are there: it may be the user's own project.
UTF16String ChooseProjectPath(UTF16String const& exchangeFile, UTF16String const& wanted) {
    UTF16String path = wanted.empty() ? exchangeFile : wanted;
    if (ZKL::PathUtils::IsDirectory(path)) path = ZKL::PathUtils::AddTrailingSlash(path) + File(exchangeFile).Name();
    path = ZKL::PathUtils::AddTrailingSlash(File(path).Parent().FullPath()) + File(path).GetTitle() + u".mlt";
    return ZKL::PathUtils::MakeUniqueFilename(path);
}
}  // namespace

Result ImportConvertedProject(UTF16String const& exchangeFile, UTF16String& project) {
    if (!BE::IsProjectDocument(exchangeFile)) return BE::kImport_NotMedia;
    pugi::xml_document document;
    UTF8String content;
    if (Result const read = BE::ReadProjectText(exchangeFile, content); !ZKL::ResultSucceeded(read)) return read;
    if (!document.load_buffer(content.data(), content.size(), pugi::parse_full)) return BE::kImport_NotMedia;
    pugi::xml_node root = document.document_element();
    // Relative names of media start there.
    if (!*root.attribute("root").value()) {
        root.remove_attribute("root");
        root.append_attribute("root") = UTF16to8(File(exchangeFile).Parent().FullPath()).c_str();
    }
    std::ostringstream text;
    document.save(text, "", pugi::format_raw);
    UTF16String const path = ChooseProjectPath(exchangeFile, project);
    try {
        qelcore::filesupport::SafeSave::Write(File(path), text.str());
    } catch (qelcore::filesupport::file_exception const&) {
        qelcore::debug::ReportException("importing an exchange file");
        return ZKL::kResult_Failed;
    }
    project = path;
    return ZKL::kResult_OK;
}

Result CreateBatchGroupsFromFNKProject(Ref<BE::IProject> project, Ref<BE::IProjectLoadStatus> status,
                                       std::list<Guid> const& sequences, unsigned& found,
                                       std::vector<IBatchItemGroupRef>& groups,
                                       RWT::IngestGlue::StitchClip const* clip) {
    found = 0;
    for (UTF16String const& file : status ? status->missingFiles : std::vector<UTF16String>())
        qelcore::debug::ReportError(UTF16to8(project->GetFilePath()) + ": missing " + UTF16to8(file));
    std::vector<BE::ISequenceRef> const all = project->GetSequences();
    if (sequences.empty() && all.size() != 1) return ZKL::kResult_Failed;
    for (BE::ISequenceRef const& sequence : all) {
        if (!sequences.empty() && std::ranges::find(sequences, sequence->GetID()) == sequences.end()) continue;
        ++found;
        Ref<IMediaCreator> const creator(clip ? static_cast<IMediaCreator*>(new ClipCreator(*clip))
                                              : new SequenceCreator(sequence));
        IBatchItemGroupRef group;
        Result const result = BatchFactory::CreateBatchItemGr(creator, clip ? UTF16String() : project->GetFilePath(),
                                                              clip ? kClient_None : kClient_Editing, group);
        if (!ZKL::ResultSucceeded(result)) return result;
        if (clip) group->SetShowStitchSources(true);
        groups.push_back(group);
        if (clip) break;
    }
    return ZKL::kResult_OK;
}

namespace {
struct Loader {
    std::mutex mutex;
    NativeProjectLoadCallback load;
};
Loader& GetLoader() {
    static auto& loader = *new Loader;
    return loader;
}
}  // namespace

void InstallNativeProjectLoadCallback(NativeProjectLoadCallback load) {
    std::scoped_lock const lock(GetLoader().mutex);
    GetLoader().load = std::move(load);
}
void ClearNativeProjectLoadCallback() { InstallNativeProjectLoadCallback({}); }

Result LoadNativeProject(UTF16String const& path, Ref<BE::IProject>& project, Ref<BE::IProjectLoadStatus>& status) {
    NativeProjectLoadCallback load;
    {
        std::scoped_lock const lock(GetLoader().mutex);
        load = GetLoader().load;
    }
    if (!load) return BE::ReadProject(path, project, status);
    Result result = ZKL::kResult_OK;
    load(path, result, project, status);
    return result;
}

bool AllowNativeProjectLoad() { return AllowNativeProjectLoadPreference() || !CheckNonNativeProjectLoadAvailable(); }
bool AllowNativeProjectLoadPreference() {
    return RWT::foundation::CPreferences::GetOr(RWT::foundation::sKeyEnableNativeSequenceRendering);
}
void SetAllowNativeProjectLoadPreference(bool allow) {
    RWT::foundation::CPreferences::GetInstance()->Set(RWT::foundation::sKeyEnableNativeSequenceRendering, allow);
}
bool CheckNonNativeProjectLoadAvailable() { return true; }
}  // namespace RWTBatch
