#include "frontend/src/Commands/AddWithPreset.h"

#include <map>

#include "platform/core/qelcore/Error.h"
#include "platform/encoding/RWTBatch/BatchItemGroup.h"

namespace RWT::Frontend {
using RWTBatch::IBatchItemGroupRef;
using RWTBatch::IMediaSource;

namespace {
bool IsSame(IMediaSource const& a, IMediaSource const& b) {
    return a.GetKind() != RWTBatch::kMedia_StitchClip && a.GetKind() == b.GetKind() &&
           a.GetFullPath() == b.GetFullPath() && a.GetRange() == b.GetRange() &&
           a.GetStillSequence().GetNames() == b.GetStillSequence().GetNames();
}
}  // namespace

Result AddWithPreset::Execute() {
    bool const fits = qelcore::config::Check(mPresetToApply.size() == GetMediaSources().size(),
                                             "mPresetToApply.size() == mMediaSources.size()");
    return fits ? AddCommand::Execute() : ZKL::kResult_OK;
}

void AddWithPreset::ExecuteAddWith(IAddBatchProgressOperation& operation, foundation::FileErrorItemData& errors) {
    // Finding a preset means looking through all formats; most sources share one.
    std::map<Guid, Encoding> encodings;
    auto const getEncoding = [&](Guid const& id) {
        auto const [place, isNew] = encodings.try_emplace(id);
        if (isNew) place->second.preset = GetPreset(id, place->second.exporter);
        return place->second;
    };

    IBatchItemGroupRef current;
    Ref<IMediaSource> currentSource;
    ForEachSource(operation, errors, [&](std::size_t index) {
        Ref<IMediaSource> const source = GetMediaSources()[index];
        Encoding encoding = getEncoding(mPresetToApply[index]);
        if (!current || !IsSame(*source, *currentSource)) {
            IBatchItemGroupRef const group = CreateNewBatchGroup(source, errors);
            if (!group) return;
            current = group;
            currentSource = source;
            if (encoding.preset && !CanTakePreset(*group, *encoding.preset, true))
                encoding.preset = GetDefaultPreset(encoding.exporter, false, true);
        }
        AddOutput(current, encoding);
    });
}

}  // namespace RWT::Frontend
