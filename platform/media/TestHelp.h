#pragma once

#include <vector>

#include "platform/core/ShortNames.h"
#include "platform/media/ML/AcceleratedRenderer.h"

namespace ML::testhelp {
// These instead of the machine's devices.
void SetAcceleratedRendererModules(std::vector<Ref<IAcceleratedRendererModule>> modules);
}  // namespace ML::testhelp
