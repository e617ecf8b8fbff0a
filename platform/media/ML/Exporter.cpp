/*
 * Reports frame size and frame rate as following the source when a codec is set but their own
 * texts are empty.
 */
#include "platform/media/ML/Exporter.h"

namespace ML::MatchSource {

int GetMatchSourceFlags(Ref<MF::IExporterParamContainer> params) {
    if (params->Get("video.codec").empty()) return 0;
    // A codec and a width without a rate give 4; a codec alone gives 5.
    return (params->Get("video.width").empty() ? kFrameSize : 0) | (params->Get("video.rate").empty() ? kFrameRate : 0);
}

}  // namespace ML::MatchSource
