#pragma once

#include <atomic>

namespace qelcore::utility {
// Virtual base of toolkit nodes, rows, commands and interfaces. boost::intrusive_ptr and ZKL::InterfaceRef hold it.
// An object that hands such a reference to itself out of its own constructor is deleted when that one goes.
class RefCountedObject {
public:
    // starts at 0; the first reference makes it 1
    RefCountedObject() = default;
    // a copy has a count of its own
    RefCountedObject(RefCountedObject const&) {}
    RefCountedObject& operator=(RefCountedObject const&) { return *this; }

    void AddRefCount() const { mCount.fetch_add(1, std::memory_order_relaxed); }
    // false when the last reference has gone already and another thread is deleting the object
    bool AddRefCountIfAlive() const;
    // deletes the object when the last reference goes
    void ReleaseRefCount() const;

protected:
    virtual ~RefCountedObject() = default;

private:
    mutable std::atomic<int> mCount{0};
};

inline void intrusive_ptr_add_ref(RefCountedObject const* object) { object->AddRefCount(); }
inline void intrusive_ptr_release(RefCountedObject const* object) { object->ReleaseRefCount(); }

// bits in a plain integer
template <class T> using Flags = T;
}  // namespace qelcore::utility
