#pragma once

#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/media/ML/AcceleratedRenderer.h"

namespace ML::testhelp {
// instead of the machine's; 8.104 tests none, two alike, an empty one
void SetAcceleratedRendererModules(std::vector<Ref<IAcceleratedRendererModule>> modules);
}  // namespace ML::testhelp
