#pragma once

#include <cstddef>
#include <new>

#include "sorvik/public/include/source/Client.h"
#include "sorvik/public/include/source/QOBStringAtom.h"

// The registry's own objects: holders, caches, and memory that several owners share.
namespace QOB_T_MT {
struct QOBCacheID;
struct QOBSharedBuffer;

// Made without an object it holds a new, empty one.
class CQOBContainerHolder : public Handle<QOBContainer> {
public:
    CQOBContainerHolder() : Handle(Make<QOBContainer>(At("QOBContainerInterface", "NewContainer")), true) {}
    using Handle::Handle;
};

// An object that nobody has a reference to: it goes with its holder.
class CQOBCachedContainerHolder {
public:
    explicit CQOBCachedContainerHolder(QOBContainer* object) : mObject(object) {}
    CQOBCachedContainerHolder(CQOBCachedContainerHolder const&) = delete;
    CQOBCachedContainerHolder& operator=(CQOBCachedContainerHolder const&) = delete;
    ~CQOBCachedContainerHolder();

private:
    QOBContainer* mObject;
};

struct CQOBContainer {
    [[noreturn]] static void ThrowInvalidContainerException() { QOB_T_MT::ThrowInvalidContainerException(); }
    [[noreturn]] static void ThrowNoSignatureException() { CQOBError::ThrowError("couldn't get signature", "", 0); }
    static void* BCGetInstance(QOBContainer* object, CQOBStringAtom const& name);
};

struct CQOBMemory {
    [[noreturn]] static void ThrowMemError() { throw std::bad_alloc(); }
};
inline void QOBAssertNoObjects() {}  // asserts nothing
inline void QOBNoOpFunction() {}

struct CQOBCache {
    static QOBCacheID* NewCacheID();  // with a reference for the caller; throws when there is none
};

// One reference to a cache's id. Made without one it holds a new one.
using CacheCounter = InterfaceCounter<void, At("QOBCacheInterface", "AddRef"), At("QOBCacheInterface", "Release")>;
class CQOBCacheID : public Handle<QOBCacheID, CacheCounter> {
public:
    CQOBCacheID() : Handle(CQOBCache::NewCacheID(), true) {}
    using Handle::Handle;
};

// Keeps what is cached under the id from being thrown away.
struct _t_QOBCacheLock {
    QOBCacheID* id;
    void* data;
};
class CQOBCacheLock {
public:
    CQOBCacheLock(QOBCacheID* id, void* data, bool skipNoPurge = false) : mId(id), mData(data) { Lock(skipNoPurge); }
    explicit CQOBCacheLock(_t_QOBCacheLock const& lock) : CQOBCacheLock(lock.id, lock.data) {}
    void Lock(bool skipNoPurge) const;
    void* Data() const { return mData; }

private:
    CQOBCacheID mId;
    void* mData;
};

class CQOBCacheItem {
public:
    virtual ~CQOBCacheItem() = default;
    virtual void Delete(bool flag) = 0;
};
inline void QOBDeleteCacheItem(CQOBCacheItem* item, int flag) { item->Delete(flag); }

struct CQOBSharedBuff {
    // Takes the data over, also when it fails with std::bad_alloc.
    static QOBSharedBuffer* NewBuffer(std::size_t size, void* data, void (*dispose)(void*), void (*release)(void*),
                                      void* clientData);
};

// Data that goes with the last of its records. The stack copies the record and counts through its proc.
struct CQOBDataBlockPtr {
    using Dispose = void (*)(void* clientData, char const* data);
    CQOBDataBlockPtr(char const* data, std::size_t length, void* clientData, Dispose dispose);

    struct Shared;
    Shared* shared;
    void* (*proc)(Shared* block, int operation);  // 0 gives a reference up, anything else adds one
    char const* data;
    std::size_t length;
};
void QOBDeleteSharedBuff(CQOBDataBlockPtr::Shared* block);
}  // namespace QOB_T_MT
