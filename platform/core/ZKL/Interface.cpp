/*
 * Keeps the table from class ids to the functions that make the objects. Classes enter it through
 * RegisterClass, often while statics are being initialised, and CreateClassInstanceRef looks them
 * up later from any thread, under one mutex.
 */
#include "platform/core/ZKL/Interface.h"

#include <map>

namespace ZKL {

char const* NullInterfaceException::what() const noexcept { return "An empty interface reference was used."; }

namespace {
struct Classes {
    std::mutex mutex;
    std::map<qelcore::utility::Guid, std::function<InterfaceRef<ZKLUnknown>()>> creators;
};
// never deleted: other statics register here and may ask for classes as late as they like
Classes& GetClasses() {
    static Classes& classes = *new Classes;
    return classes;
}
}  // namespace

// Returns the id so that the definition of an id constant can register its class in the same
// expression.
qelcore::utility::Guid RegisterClass(qelcore::utility::Guid const& classID,
                                     std::function<InterfaceRef<ZKLUnknown>()> create) {
    std::scoped_lock const lock(GetClasses().mutex);
    GetClasses().creators[classID] = std::move(create);
    return classID;
}

InterfaceRef<ZKLUnknown> CreateClassInstanceRef(qelcore::utility::Guid const& classID) {
    // The creator is copied under the lock and called without it: one that makes or registers
    // other classes would otherwise wait for the same mutex forever.
    std::function<InterfaceRef<ZKLUnknown>()> create;
    {
        std::scoped_lock const lock(GetClasses().mutex);
        auto const found = GetClasses().creators.find(classID);
        if (found != GetClasses().creators.end()) create = found->second;
    }
    return create ? create() : InterfaceRef<ZKLUnknown>();
}

}  // namespace ZKL
