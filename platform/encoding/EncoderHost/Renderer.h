#pragma once

#include "platform/core/ShortNames.h"
#include "platform/core/ZKL/Interface.h"
#include "platform/core/qelcore/Confinement.h"

namespace EncoderHost {
// The program "melt" shows the effects, titles and transitions of editing projects. Those come from anywhere, and it
// does whatever they say, so it runs only where the system keeps it away from private files and the network.

// kExport_RendererMissing, kExport_RendererUnconfined, or it can be started.
Result CheckRenderer();
// What its own arguments follow. It looks for some files from the folder of the project on.
std::vector<UTF8String> GetRendererCommand(UTF8String const& folder);
// Itself, its plugins and the fonts of titles, wherever the user keeps them.
qelcore::utility::OpenPlaces FindPlacesOfRenderer();
}  // namespace EncoderHost
