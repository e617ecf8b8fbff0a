#pragma once

namespace qelcore::utility {
// virtual base of toolkit nodes, rows, commands and interfaces
class RefCountedObject {
public:
    // starts at 0; the first boost::intrusive_ptr takes the first reference
    RefCountedObject() = default;
    // a copy has a count of its own (lists of FileAssetContainer)
    RefCountedObject(RefCountedObject const&);
    RefCountedObject& operator=(RefCountedObject const&);
    void AddRefCount() const;
    // deletes the object when the last reference goes
    void ReleaseRefCount() const;

protected:
    virtual ~RefCountedObject() = default;
};
void intrusive_ptr_add_ref(RefCountedObject const* object);
void intrusive_ptr_release(RefCountedObject const* object);
// bits in a plain integer
template <class T> using Flags = T;
}  // namespace qelcore::utility
