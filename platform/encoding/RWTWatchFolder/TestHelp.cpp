#include "platform/encoding/TestHelp.h"

#include "platform/encoding/RWTWatchFolder/Manager.h"

namespace RWT::testhelp {
void LookIntoWatchFolders() { RWTWatchFolder::CreateWatchFolderManager().Query<RWTWatchFolder::Manager>()->LookNow(); }
}  // namespace RWT::testhelp
