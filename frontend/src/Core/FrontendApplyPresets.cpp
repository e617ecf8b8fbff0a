#include "frontend/src/Core/FrontendMain.h"

namespace RWT::Frontend {

void RWTFrontendMain::AddPresetsToSelection(std::vector<Guid> const&, bool, bool, bool) {}

}  // namespace RWT::Frontend
