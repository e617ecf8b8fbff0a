#include "platform/encoding/RWTBatch/WorkFolder.h"

#include <filesystem>

#include "platform/core/qelcore/HeldFolder.h"
#include "platform/core/qelcore/Text.h"

namespace RWTBatch {
using namespace qelcore::filesupport;
namespace fs = std::filesystem;

WorkFolder::WorkFolder(Dir const& place, Guid const& id) : mFolder(MakeHeldFolderPath(place, id)) {
    DeleteAbandoned(place);
    fs::path const folder = qelcore::utility::UTF16to8(mFolder.FullPath());
    fs::remove_all(folder);
    Dir const unnamed(mFolder.FullPath() + u".new");
    fs::create_directories(folder.native() + ".new/out");
    mHold = HoldFolder(unnamed, mFolder);
}

WorkFolder::~WorkFolder() { FindHeldFolder(mHold, mFolder).Delete(); }

void WorkFolder::DeleteAbandoned(Dir const& place) { DeleteAbandonedFolders(place); }
}  // namespace RWTBatch
