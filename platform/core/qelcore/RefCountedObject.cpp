#include "platform/core/qelcore/RefCountedObject.h"

namespace qelcore::utility {

bool RefCountedObject::AddRefCountIfAlive() const {
    int count = mCount.load(std::memory_order_relaxed);
    while (count > 0)
        if (mCount.compare_exchange_weak(count, count + 1, std::memory_order_relaxed)) return true;
    return false;
}

void RefCountedObject::ReleaseRefCount() const {
    if (mCount.fetch_sub(1, std::memory_order_acq_rel) == 1) delete this;
}

}  // namespace qelcore::utility
