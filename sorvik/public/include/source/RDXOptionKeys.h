#pragma once

#include <array>

namespace QOB_T_MT {
// The names under which a dictionary holds the options of colour conversion.
inline constexpr std::array<char const*, 28> RDX_CCO_keys{
    "RDXCCODefaultGrayProfile",
    "RDXCCODefaultLabProfile",
    "RDXCCODefaultRGBProfile",
    "RDXCCODefaultCMYKProfile",
    "RDXCCOPromoteDeviceGrayToSeparationBlack",
    "RDXCCOPromoteDeviceNUndefinedColorants",
    "RDXCCOPromoteDeviceNUndefinedProcess",
    "RDXCCOPromoteSpotOnlyToNChannel",
    "RDXCCOPromoteNoneToSynthesizedSpot",
    "RDXCCOBlendingMethod",
    "RDXCCOProfilePolicy",
    "RDXCCODICProfilePolicy",
    "RDXCCODisableSameCsColorConv",
    "RDXCCOFastColorTransform",
    "RDXCCOOPPMixingRenderIntent",
    "RDXCCOOPPMixingBPC",
    "RDXCCOPreserveBlack",
    "RDXCCOInkList",
    "RDXCCOPreservePrimariesK",
    "RDXCCOPreservePrimariesCMYK",
    "RDXCCOMapGrayToK",
    "RDXCCOSpotPrinting",
    "RDXCCOBlendingGrayProfile",
    "RDXCCOBlendingRGBProfile",
    "RDXCCOBlendingCMYKProfile",
    "RDXCCOXClrGrayProfile",
    "RDXCCOXClrRGBProfile",
    "RDXCCOXClrCMYKProfile",
};
}  // namespace QOB_T_MT
