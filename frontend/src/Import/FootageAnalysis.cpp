/*
 * Decides whose picture may be reinterpreted, and gathers in one pass over the clips what their
 * video streams agree on. Clips that fail the test add nothing, not even to the number of sources.
 */
#include "frontend/src/Import/FootageAnalysis.h"

#include "platform/core/qelcore/AskDisk.h"

namespace RWT::Frontend {

bool CanInterpretFootage(Ref<BE::IMasterClip> clip) {
    constexpr int kMedia = 1;
    return clip->GetContentType() == kMedia && clip->GetMedia() && clip->GetMedia()->GetVideoStream();
}

bool CanInterpretFootage(RWTBatch::IBatchItemGroupRef const& source) {
    // What a drive does not tell in time is tried.
    return source->GetMediaCreator()->GetMediaCreatorType() == RWTBatch::kCreator_File &&
           qelcore::threads::AskDiskOr(true, source->GetSourceFolder(),
                                       [source] { return source->GetMediaTypes().video; });
}

FootageAnalysis::FootageAnalysis(std::vector<Ref<BE::IMasterClip>> const& clips) {
    for (Ref<BE::IMasterClip> const& clip : clips) {
        if (!CanInterpretFootage(clip)) continue;
        ++sources;
        BE::VideoStream const& picture = *clip->GetMedia()->GetVideoStream();
        frameRatesApply = frameRatesApply && picture.frameRateApplies;
        fileRate.Add(picture.fileRate);
        // Only overridden rates count: if one of three sources assumes 25, Get() gives 25 but
        // Count() is 1. Only a comparison with sources tells whether it holds for all.
        if (picture.rateOverridden) assumedRate.Add(picture.overriddenRate);
        if (picture.pulldownApplies) removesPulldown.Add(picture.removePulldown);
        // Both halves are compared together, so equal files differ here when just one is
        // overridden.
        pixelAspect.Add({picture.filePAR, picture.parOverridden ? std::optional(picture.overriddenPAR) : std::nullopt});
        fields.Add({picture.fileFieldType,
                    picture.fieldTypeOverridden ? std::optional(picture.overriddenFieldType) : std::nullopt});
        ignoresAlpha.Add(picture.ignoreAlpha);
        invertsAlpha.Add(picture.invertAlpha);
    }
}

}  // namespace RWT::Frontend
