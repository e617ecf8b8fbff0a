#pragma once
#include "platform/core/qelcore/Guid.h"
#include "platform/core/qelcore/RefCountedObject.h"

#include <boost/intrusive_ptr.hpp>
#include <concepts>
#include <cstdint>
#include <exception>
#include <functional>
#include <mutex>
#include <tuple>

namespace ZKL {
// Negative: failure. The compiler refuses code that drops one. Where a failure may pass, std::ignore takes it, and a
// comment says why.
enum [[nodiscard]] Result : std::int32_t{};
constexpr bool ResultSucceeded(Result result) { return result >= 0; }
constexpr Result kResult_OK = Result(0);
constexpr Result kResult_Failed = Result(0xA00F0001);
// the user chose nothing or closed the dialog
constexpr Result kResult_Cancelled = Result(0xA00F0007);
constexpr Result kResult_Error = Result(0x80000000);

class Exception : public std::exception {};
class NullInterfaceException : public Exception {
public:
    char const* what() const noexcept override;
};

// interfaces derive from it and from each other with `public virtual`
class ZKLUnknown : public virtual qelcore::utility::RefCountedObject {};

// A counted reference to one interface of an object.
template <class I> class InterfaceRef {
public:
    InterfaceRef() = default;
    explicit InterfaceRef(I* object) : mObject(object) {}
    // from a derived interface
    template <class J>
    requires std::convertible_to<J*, I*> InterfaceRef(InterfaceRef<J> const& other) : mObject(other.get()) {}

    // another interface of the same object; empty when it has none, or from an empty one
    template <class J> InterfaceRef<J> Query() const { return InterfaceRef<J>(dynamic_cast<J*>(mObject.get())); }

    // empty: throws NullInterfaceException
    I* operator->() const { return &**this; }
    I& operator*() const {
        if (!mObject) throw NullInterfaceException();
        return *mObject;
    }
    // null when empty
    I* get() const { return mObject.get(); }
    explicit operator bool() const { return mObject != nullptr; }

private:
    boost::intrusive_ptr<I> mObject;
};

// == and < compare objects, whatever the interface; two empty references are equal. So it can be the key of a
// std::map.
template <class I, class J> bool operator==(InterfaceRef<I> const& a, InterfaceRef<J> const& b) {
    using Object = qelcore::utility::RefCountedObject const;
    return static_cast<Object*>(a.get()) == static_cast<Object*>(b.get());
}
template <class I, class J> bool operator<(InterfaceRef<I> const& a, InterfaceRef<J> const& b) {
    using Object = qelcore::utility::RefCountedObject const;
    return std::less<Object*>()(a.get(), b.get());
}

// Classes made by id; empty when there is none. A header declares
//     extern Guid const kEncoderFactoryClassID;
// and the class's own source defines it as
//     Guid const kEncoderFactoryClassID = ZKL::RegisterClass(Guid{"1EE2794E-..."}, [] { ... });
// so whoever names the id links the class.
InterfaceRef<ZKLUnknown> CreateClassInstanceRef(qelcore::utility::Guid const& classID);
// gives the id back. An id that is there already gets the new creator: fakes in tests
qelcore::utility::Guid RegisterClass(qelcore::utility::Guid const& classID,
                                     std::function<InterfaceRef<ZKLUnknown>()> create);

// The one T of the process: made at the first call, gone with its last reference, made anew by a later call.
template <class T> class SingletonSupport {
public:
    static InterfaceRef<T> CreateClassRef() {
        std::scoped_lock const lock(sMutex);
        bool const alive = sInstance && sInstance->AddRefCountIfAlive();
        if (!alive) sInstance = new Instance;
        InterfaceRef<T> const instance(sInstance);
        if (alive) sInstance->ReleaseRefCount();
        return instance;
    }

private:
    struct Instance final : T {
        ~Instance() override {
            std::scoped_lock const lock(sMutex);
            if (sInstance == this) sInstance = nullptr;
        }
    };
    inline static std::mutex sMutex;
    inline static Instance* sInstance = nullptr;
};

template <class T> struct ParamRect { T left{}, top{}, right{}, bottom{}; };
}  // namespace ZKL
