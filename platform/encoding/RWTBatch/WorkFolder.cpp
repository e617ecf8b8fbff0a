/*
 * Gives each piece of work a folder of its own and holds it through a descriptor while the object
 * lives. The constructor claims an ID, clears leftovers, builds the folder as ".new" and passes
 * both names to HoldFolder; the destructor hands it to DeleteHeldFolder. A set of IDs behind a
 * mutex keeps living objects of this program apart.
 */
#include "platform/encoding/RWTBatch/WorkFolder.h"

#include <sys/stat.h>

#include <filesystem>
#include <mutex>
#include <set>

#include "platform/core/qelcore/HeldFolder.h"
#include "platform/core/qelcore/Mounts.h"
#include "platform/core/qelcore/Text.h"

namespace RWTBatch {
using namespace qelcore::filesupport;
namespace fs = std::filesystem;

namespace {
struct UsedIDs {
    std::mutex mutex;
    std::set<Guid> ids;
};
UsedIDs& GetUsedIDs() {
    // Never destroyed, so an object that goes late in the program's exit can still give back its
    // ID.
    static auto& used = *new UsedIDs;
    return used;
}
}  // namespace

WorkFolder::OwnID::OwnID(Guid const& wanted) : mID(wanted) {
    UsedIDs& used = GetUsedIDs();
    std::scoped_lock const lock(used.mutex);
    while (!used.ids.insert(mID).second) mID = Guid::CreateUnique();
}

WorkFolder::OwnID::~OwnID() {
    UsedIDs& used = GetUsedIDs();
    std::scoped_lock const lock(used.mutex);
    used.ids.erase(mID);
}

WorkFolder::WorkFolder(Dir const& place, Guid const& id) : mID(id), mFolder(MakeHeldFolderPath(place, mID.Get())) {
    // The same as the system says where it mounts drives by itself.
    if (LacksItsDrive(place))
        throw fs::filesystem_error("A place for work", std::make_error_code(std::errc::no_such_device));
    DeleteAbandoned(place);
    fs::path const folder = qelcore::utility::UTF16to8(mFolder.FullPath());
    // No other living object here can own this name, as mID was claimed first.
    fs::remove_all(folder);
    Dir const unnamed(mFolder.FullPath() + u".new");
    fs::create_directories(folder.native() + ".new/out");
    mHold = HoldFolder(unnamed, mFolder);
}

// mID is a member, so it is released after this body, once the folder has been dealt with.
WorkFolder::~WorkFolder() { DeleteHeldFolder(mHold, mFolder); }

bool WorkFolder::IsThere() const {
    struct stat held, there;
    // Device and inode must both match: another folder under the same name does not count.
    return fstat(mHold.Get(), &held) == 0 &&
           stat(qelcore::utility::UTF16to8(mFolder.FullPath()).c_str(), &there) == 0 && held.st_dev == there.st_dev &&
           held.st_ino == there.st_ino;
}

void WorkFolder::DeleteAbandoned(Dir const& place) { DeleteAbandonedFolders(place); }
}  // namespace RWTBatch
