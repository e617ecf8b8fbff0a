#include "frontend/src/Core/FrontendMain.h"

// No extension is there: the Window menu gets no entries of theirs.
namespace RWT::Frontend {

void RWTFrontendMain::SetWindowMenu(Ptr<OS_Menu>, std::vector<int>&) {}
bool RWTFrontendMain::HandleCommand(int) { return false; }

}  // namespace RWT::Frontend
