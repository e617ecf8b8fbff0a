/*
 * Queues sources, each with the preset at the same index. ExecuteAddWith goes through them in
 * order: AddProject takes a project together with the equal sources right behind it, while other
 * files get a group that equal neighbours share, with one output added for each. IsSame decides in
 * both cases what counts as equal.
 */
#include "frontend/src/Commands/AddWithPreset.h"

#include <map>

#include "platform/core/ZKL/PathUtils.h"
#include "platform/core/qelcore/Error.h"
#include "platform/encoding/RWTBatch/BatchItemGroup.h"
#include "platform/encoding/RWTBatch/Projects.h"

namespace RWT::Frontend {
using RWTBatch::IBatchItemGroupRef;
using RWTBatch::IMediaSource;

namespace {
// A stitch clip equals nothing, not even itself, so it does not share a group. Other sources must
// agree in all these points: the same file with another range becomes a source of its own.
bool IsSame(IMediaSource const& a, IMediaSource const& b) {
    return a.GetKind() != RWTBatch::kMedia_StitchClip && a.GetKind() == b.GetKind() &&
           a.GetFullPath() == b.GetFullPath() && a.GetCustomID() == b.GetCustomID() && a.GetRange() == b.GetRange() &&
           a.GetStillSequence().GetNames() == b.GetStillSequence().GetNames();
}
}  // namespace

Result AddWithPreset::Execute() {
    // Presets are read by the index of a source, so the lists must be equally long. Otherwise
    // nothing is queued, and the result is still kResult_OK.
    bool const fits = qelcore::config::Check(mPresetToApply.size() == GetMediaSources().size(),
                                             "mPresetToApply.size() == mMediaSources.size()");
    return fits ? AddCommand::Execute() : ZKL::kResult_OK;
}

void AddWithPreset::ExecuteAddWith(IAddBatchProgressOperation& operation, foundation::FileErrorItemData& errors) {
    // Finding a preset means looking through all formats; most sources share one.
    std::map<Guid, Encoding> encodings;
    // Returns a copy, so a preset that is replaced for one group leaves the map as it is for the
    // others. A preset that was not found is kept too, as an empty one, and not searched for
    // again.
    auto const getEncoding = [&](Guid const& id) {
        auto const [place, isNew] = encodings.try_emplace(id);
        if (isNew) place->second.preset = GetPreset(id, place->second.exporter);
        return place->second;
    };

    IBatchItemGroupRef current;
    Ref<IMediaSource> currentSource, lastProject;
    ForEachSource(operation, errors, [&](std::size_t index, foundation::FileErrorItemData& errorsOfSource) {
        Ref<IMediaSource> const source = GetMediaSources()[index];
        // For a project twice in a row and then a film, index 0 queues the project with both
        // presets, index 1 ends here, and index 2 goes on as a file.
        if (lastProject && IsSame(*source, *lastProject)) return;
        if (AddProject(operation, errorsOfSource, index)) {
            lastProject = source;
            return;
        }
        Encoding encoding = getEncoding(mPresetToApply[index]);
        // current and currentSource are set together, so the first test also guards the access to
        // currentSource.
        if (!current || !IsSame(*source, *currentSource)) {
            IBatchItemGroupRef const group = CreateNewBatchGroup(source, operation, errorsOfSource);
            // current stays as it was, so an equal source that follows tries again to get a group.
            if (!group) return;
            current = group;
            currentSource = source;
            if (encoding.preset && !CanTakePreset(*group, *encoding.preset, true))
                encoding.preset = GetDefaultPreset(encoding.exporter, false, true);
        }
        AddOutput(operation, current, encoding);
    });
}

bool AddWithPreset::AddProject(IAddBatchProgressOperation& operation, foundation::FileErrorItemData& errors,
                               std::size_t index) {
    Ref<IMediaSource> const source = GetMediaSources()[index];
    Ref<IMediaSource> project = source;
    UTF16String converted;
    if (ZKL::PathUtils::FileHasExtension(source->GetFullPath(), u".xml")) {
        converted = qelcore::utility::UTF8to16(GetOutputPath());
        // Another kind of XML is a file like any other, and then says why it cannot be read.
        if (!ZKL::ResultSucceeded(RWTBatch::ImportConvertedProject(source->GetFullPath(), converted))) return false;
        project = RWTBatch::CreateMediaSource(converted, kTime_Zero, kTime_Zero, {});
    }
    if (!IsProjectSource(*project)) return false;

    // All presets of the same item at once: the user is asked once.
    std::vector<Guid> presets;
    // index is a copy: moving it on does not move the caller, which passes over the rest of the
    // run by itself.
    for (; index < GetMediaSources().size() && IsSame(*GetMediaSources()[index], *source); ++index)
        presets.push_back(mPresetToApply[index]);
    bool const added = CreateTXBatchItem(operation, project, presets, errors);
    // converted is empty when the source was a project already, so only the file made by the
    // conversion is deleted, not the user's own.
    if (!added && !converted.empty()) File(converted).Delete();
    // True even if nothing was added, or the caller would try the project again as a plain file.
    return true;
}

}  // namespace RWT::Frontend
