/*
 * Turns a project file into queue items on the main thread, while the operation's thread waits in
 * CreateTXBatchItem. CreateTXBatchItemIntern settles the presets and then takes one of three ways:
 * the first sequence without asking, the dialog for a natively loaded project, or the importer for
 * the rest. All three append to the same list, added, which is then recorded for undo.
 * AddChosenSequences keeps the project it loaded last in mLoaded, so that sources from the same
 * file share one load.
 */
#include <algorithm>

#include "frontend/src/Commands/AddCommand.h"
#include "frontend/src/Core/FileAssetContainer.h"
#include "frontend/src/Core/UIUtils.h"
#include "frontend/src/Import/NativeProjectLoad.h"
#include "frontend/src/Import/TXSourceImporter.h"
#include "platform/core/qelcore/Threads.h"
#include "platform/encoding/RWTBatch/BatchItem.h"
#include "platform/encoding/RWTBatch/Projects.h"
#include "platform/services/ScriptLayer/EncoderWrapper.h"

// How projects of other applications are added: the user chooses what he wants of them.
namespace RWT::Frontend {
using foundation::FileErrorItemData;
using RWTBatch::IMediaSource;

namespace {
// The item of the project that is meant; null for the project itself.
Guid GetContentGuid(IMediaSource const& source) {
    // The container is made only to read the identifier out of the custom ID; the two times are
    // not used afterwards.
    return FileAssetContainer(source.GetCustomID(), kTime_Zero, kTime_Zero).GetTXContentGuid();
}

// The user has marked it in the media browser.
void TakeMarkedStretch(RWTBatch::TimeRange const& stretch, QueuedItems const& added) {
    for (auto const& [group, item] : added) {
        // The whole info is read, changed and set again, so that its other settings stay as they
        // were. The kind and the stretch go together: the kind selects which entry of ranges
        // applies.
        RWTBatch::BatchItemInfo info = item->GetItemInfo();
        info.rangeKind = RWTBatch::kRange_SourceInOut;
        info.ranges[RWTBatch::kRange_SourceInOut] = stretch;
        item->SetItemInfo(info);
    }
}

// Also true for a project with no sequences at all. One sequence of any length is enough to make
// it false.
bool IsEmpty(BE::IProject const& project) {
    return std::ranges::all_of(project.GetSequences(),
                               [](auto const& sequence) { return sequence->GetDuration() == kTime_Zero; });
}

// Loads the project just to learn why it gave no sources. If it loads well, the only answer left
// is that it has nothing in it.
Result FindOutWhatIsWrong(UTF16String const& path) {
    Ref<BE::IProject> project;
    Ref<BE::IProjectLoadStatus> status;
    Result const result = LoadNativeProjectWithProgress(path, project, status);
    if (result == ZKL::kResult_Failed) return ZKL::kResult_Cancelled;  // by the user
    return ZKL::ResultSucceeded(result) ? BE::kImport_SourceEmpty : result;
}
}  // namespace

bool AddCommand::IsProjectSource(IMediaSource const& source) {
    // IsProject needs a place for the type, but here only its answer matters. Clips of several
    // files are ruled out first by their kind.
    auto type = RWTBatch::kClient_None;
    return source.GetKind() == RWTBatch::kMedia_File && IsProject(source.GetFullPath(), type);
}

bool AddCommand::CreateTXBatchItem(IAddBatchProgressOperation& operation, Ref<IMediaSource> source,
                                   std::vector<Guid> const& presets, FileErrorItemData& errors) {
    QueuedItems added;
    // Blocks until the main thread has run the function, which makes it sound to capture the
    // locals by reference. The import may open dialogs, and those need the main thread.
    qelcore::threads::SyncCallFromMainThread([&] {
        // The user may have cancelled before the main thread came to this call.
        if (operation.GetAbort()) return;
        try {
            CreateTXBatchItemIntern(*source, presets, errors, added);
        } catch (...) {
            // Some items may be in the queue before the exception. They are recorded all the same,
            // or undo would leave them there.
            Record(added);
            throw;
        }
        Record(added);
    });
    return !added.empty();
}

void AddCommand::CreateTXBatchItemIntern(IMediaSource const& source, std::vector<Guid> const& presetIDs,
                                         FileErrorItemData& errors, QueuedItems& added) {
    auto type = RWTBatch::kClient_None;
    // Fills in the type as well, which the choice between the ways below depends on.
    if (!IsProject(source.GetFullPath(), type)) return;
    Presets presets;
    Exporters exporters;
    GetPresets(presetIDs, presets, exporters);
    // Adds one entry to each list: the call fills the new exporter and returns the preset that
    // goes with it.
    if (presets.empty()) presets.push_back(GetDefaultPreset(exporters.emplace_back(), false, false));

    File const project(source.GetFullPath());
    if (mSelectFirstItemFromProject)
        AddFirstSequence(type, source, presets, exporters, errors, added);
    else if (type == RWTBatch::kClient_Editing && RWTBatch::AllowNativeProjectLoad())
        AddChosenSequences(source, presets, exporters, errors, added);
    else
        // It has told the user what was wrong.
        std::ignore = TXSourceImporter(UIUtils::GetTopLevelModalOrMainWindow())
                          .ImportSourceFromProject(type, project, presets, exporters, added, GetContentGuid(source));
    // Equal ends mean that no stretch was marked. Otherwise it applies to every item this source
    // has added.
    if (source.GetRange().in < source.GetRange().out) TakeMarkedStretch(source.GetRange(), added);
}

void AddCommand::AddChosenSequences(IMediaSource const& source, Presets const& presets, Exporters const& exporters,
                                    FileErrorItemData& errors, QueuedItems& added) {
    // Three sources from one project load it once, as long as they follow each other.
    if (mLoaded.path != source.GetFullPath()) {
        // The path is stored before loading, so a failure or a cancel is remembered too: the next
        // source from the same file gets the same result without another attempt.
        mLoaded = {source.GetFullPath(), ZKL::kResult_OK, {}, {}};
        mLoaded.result = LoadNativeProjectWithProgress(mLoaded.path, mLoaded.project, mLoaded.status);
    }
    if (mLoaded.result == ZKL::kResult_Failed) return;  // cancelled
    Result result = mLoaded.result;
    // The result is tested first, because only a load that succeeded gives a project to look into.
    if (ZKL::ResultSucceeded(result) && IsEmpty(*mLoaded.project)) result = BE::kImport_SourceEmpty;
    if (ZKL::ResultSucceeded(result))
        result = SelectItemsFromLoadedProjectDialog(mLoaded.project, mLoaded.status, presets, exporters,
                                                    GetContentGuid(source), added);
    // Cancelling in the dialog is the user's choice and no error.
    if (!ZKL::ResultSucceeded(result) && result != ZKL::kResult_Cancelled) AddError(source, result, errors);
    // Missing media matter only to sequences that were taken. Items in the list also mean that the
    // project was loaded, so both pointers can be followed.
    if (!added.empty()) AddMissingMedia(*mLoaded.project, *mLoaded.status, errors);
}

void AddCommand::AddFirstSequence(RWTBatch::BatchItemGrClientAppType type, IMediaSource const& source,
                                  Presets const& presets, Exporters const& exporters, FileErrorItemData& errors,
                                  QueuedItems& added) {
    TXSourceImporter::Sources sources;
    Result result = TXSourceImporter::GetTopLevelSourcesForProject(type, File(source.GetFullPath()), sources);
    // Decided by the list and not by the result, which may report success and still bring no
    // sources.
    if (sources.empty()) {
        // The live link does not say why there are none.
        if (ZKL::ResultSucceeded(result)) result = FindOutWhatIsWrong(source.GetFullPath());
        // The search for the reason may itself be cancelled, and then nothing is reported.
        if (result != ZKL::kResult_Cancelled) AddError(source, result, errors);
        return;
    }
    std::ignore = TXSourceImporter(UIUtils::GetTopLevelModalOrMainWindow())
                      .ImportFromTXSource(type, sources.front(), presets, exporters, added);
    // Without a path the outputs keep the destination they were created with.
    if (mOutputPath.empty()) return;
    for (auto const& [group, item] : added) RWTBatch::SendResultTo(*item, qelcore::utility::UTF8to16(mOutputPath));
}

}  // namespace RWT::Frontend
