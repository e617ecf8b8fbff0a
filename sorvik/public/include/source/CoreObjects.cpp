/*
 * Carries out the ownership rules of the registry's holders, cache ids and shared memory, through
 * functions that are found by their place in an interface. Holders clean up in their destructor,
 * NewBuffer answers for its data even when it fails, and a data block counts its records through a
 * function stored in the record itself.
 */
#include "sorvik/public/include/source/CoreObjects.h"

#include <atomic>
#include <new>

namespace QOB_T_MT {
namespace {
constexpr std::size_t kNewCacheID = At("QOBCacheInterface", "NewCacheID");
constexpr std::size_t kMarkNoPurge = At("QOBCacheInterface", "MarkNoPurge");
constexpr std::size_t kDeleteUnowned = At("QOBContainerInterface", "DeleteUnownedContainer");
constexpr std::size_t kNewBuffer = At("QOBSharedBuffInterface", "NewBuffer");
}  // namespace

CQOBCachedContainerHolder::~CQOBCachedContainerHolder() {
    // Uses Find and tests the result, so that a registry that is gone leaves the destructor with
    // nothing to do instead of an error.
    if (auto* const function = mObject ? Find(Proc<void(QOBContainer*)>(kDeleteUnowned)) : nullptr) function(mObject);
}

void* CQOBContainer::BCGetInstance(QOBContainer* object, CQOBStringAtom const& name) {
    void* instance = nullptr;
    Ask(At("QOBContainerInterface", "NGetInstance"), &instance, object, name);
    return instance;
}

QOBCacheID* CQOBCache::NewCacheID() {
    if (auto* const id = Call(Proc<QOBCacheID*()>(kNewCacheID))) return id;
    CQOBError::ThrowError("couldn't create cacheID", "", 0);
}

void CQOBCacheLock::Lock(bool skipNoPurge) const {
    std::uintptr_t unused = 0;
    if (mId && !skipNoPurge) Call(Proc<void(QOBCacheID*, std::uintptr_t*, int)>(kMarkNoPurge), mId, &unused, 1);
}

QOBSharedBuffer* CQOBSharedBuff::NewBuffer(std::size_t size, void* data, void (*dispose)(void*), void (*release)(void*),
                                           void* clientData) {
    using Make = QOBSharedBuffer*(std::size_t, void*, void (*)(void*), void (*)(void*), void*);
    auto* const function = Find(Proc<Make>(kNewBuffer));
    if (auto* const buffer = function ? function(size, data, dispose, release, clientData) : nullptr) return buffer;
    // The caller gave the data up with the call, so it is disposed of before either throw: a
    // missing function then gives the interface error, and a null buffer gives std::bad_alloc.
    if (data && dispose) dispose(data);
    if (!function) QOBThrowMissingInterfaceError();
    throw std::bad_alloc();
}

struct CQOBDataBlockPtr::Shared {
    char const* data;
    void* clientData;
    Dispose dispose;
    // Starts at 1 for the record that the constructor is filling.
    std::atomic<int> references{1};
};

void QOBDeleteSharedBuff(CQOBDataBlockPtr::Shared* block) { delete block; }

CQOBDataBlockPtr::CQOBDataBlockPtr(char const* bytes, std::size_t size, void* clientData, Dispose dispose)
    : shared(new Shared{bytes, clientData, dispose}),
      proc([](Shared* block, int operation) -> void* {
          // With one copy made, operation 1 raises the count from 1 to 2, and two calls with 0
          // bring it to 1 and then 0. Only that last call returns null.
          if (operation != 0) {
              ++block->references;
          } else if (--block->references == 0) {
              // Both arguments are read from the block, so this has to come before the block is
              // deleted.
              block->dispose(block->clientData, block->data);
              QOBDeleteSharedBuff(block);
              return nullptr;
          }
          return &block->references;
      }),
      data(bytes),
      length(size) {}
}  // namespace QOB_T_MT
