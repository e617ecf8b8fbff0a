#pragma once

#include <cstddef>
#include <type_traits>
#include <utility>

#include "platform/graphics/QOB/Host.h"
#include "platform/graphics/QOB/Procs.h"
#include "sorvik/public/include/source/QOBError.h"

// Start a registry of this process, join it as a client, and give its lookup; null when either fails. The arguments
// are the registry's.
QOBLookup QOBHostInit(void*, void*, void*);
QOBLookup QOBSuballocHostInit(void*, void*, void*, void*, void*);
// Leaves it and ends it; gives its last count.
std::uint64_t QOBHostTerminate();

namespace QOB_T_MT {
// Joins the registry that answers the lookup. True when joined, also when the process was joined before.
bool QOBClientInit(QOBLookup lookup);
void QOBClientTerminate();
// For a registry that is gone already: nothing more is released through it.
void QOBClientKill();

// Null when not joined. A name that the registry lacks throws, or gives null.
void* QOBGetProcAddress(char const* interfaceName, char const* method, char const* proc);
void* QOBQueryProcAddress(char const* interfaceName, char const* method, char const* proc);
int QOBRegisterProcAddress(char const* interfaceName, char const* method, char const* proc, void* address);
struct _t_QOBFTabRegEntry {
    char const* method;
    char const* proc;
    void* address;
};
bool QOBRegisterProcTable(_t_QOBFTabRegEntry const* entries, int count, char const* interfaceName);  // false: refused
void QOBUnregisterInterface(char const* interfaceName);
void QOBReportError(char const* text);
int QOBIsMultiThreaded();

// The functions of an interface in the order of the table: all of them, or none. `first` is its first row. Looked up
// once, and again when the registry's count has changed. Null while the process has joined no registry; a name that the
// registry lacks throws the error ("QOB", 0).
void** LoadInterface(std::size_t first);

template <class Result, class... Args> auto Find(Proc<Result(Args...)> proc) -> Result (*)(Args...) {
    void** const functions = LoadInterface(proc.first);
    return functions ? reinterpret_cast<Result (*)(Args...)>(functions[proc.row - proc.first]) : nullptr;
}

inline void ThrowIfFailed(QOBError* error) {
    if (error) QOBThrowError(error);
}

// Call(Group::AppendGraphic, group, leaf): wrappers pass as their objects. An error that comes back is thrown; any
// other result is returned.
template <class Result, class... Args>
auto Call(Proc<Result(Args...)> proc, std::type_identity_t<Args>... args)
    -> std::conditional_t<std::is_same_v<Result, QOBError*>, void, Result> {
    auto* const function = Find(proc);
    if (!function) QOBThrowMissingInterfaceError();
    if constexpr (std::is_same_v<Result, QOBError*>)
        ThrowIfFailed(function(args...));
    else
        return function(args...);
}

// The function that an object itself has for a method. Without one, and for null: "invalid container".
void* FindMethod(QOBContainer* object, std::size_t row);

template <class Object, class... Args>
void Call(Method<QOBError*(Object*, Args...)> method, std::type_identity_t<Object>* object,
          std::type_identity_t<Args>... args) {
    void* const function = FindMethod(reinterpret_cast<QOBContainer*>(object), method.row);
    ThrowIfFailed(reinterpret_cast<QOBError* (*)(Object*, Args...)>(function)(object, args...));
}

// What a making proc made, with one reference for the caller. Null while the process has joined no registry.
template <class T, class... Args> T* New(Proc<QOBError*(T**, Args...)> proc, std::type_identity_t<Args>... args) {
    auto* const function = Find(proc);
    if (!function) return nullptr;
    T* made = nullptr;
    ThrowIfFailed(function(&made, args...));
    return made;
}

[[noreturn]] void ThrowInvalidContainerException();

// References can be released as long as the registry runs, also after the process has left it. Later this does nothing.
// AddReference throws "invalid container" when the object takes no further one.
void AddReference(QOBContainer* object);
void ReleaseReference(QOBContainer* object) noexcept;

// One counted reference to an object, or none.
template <class T> class Handle {
public:
    Handle() = default;
    // adopt: takes over the caller's reference, as after New
    Handle(T* object, bool adopt = false) {
        if (object && !adopt) AddReference(reinterpret_cast<QOBContainer*>(object));
        mObject = object;
    }
    Handle(Handle const& other) : Handle(other.mObject) {}
    Handle(Handle&& other) noexcept : mObject(std::exchange(other.mObject, nullptr)) {}
    Handle& operator=(Handle other) noexcept {
        std::swap(mObject, other.mObject);
        return *this;
    }
    ~Handle() {
        if (mObject) ReleaseReference(reinterpret_cast<QOBContainer*>(mObject));
    }

    operator T*() const { return mObject; }

private:
    T* mObject = nullptr;
};

// What a proc gets for an argument: the object of a wrapper, and anything else as it is.
template <class T> T* Raw(Handle<T> const& handle) { return handle; }
template <class T>
requires std::is_scalar_v<T> T Raw(T value) { return value; }

// For procs that are called in one place only: Ask(At("RDXPathInterface", "InPath"), path, ...). Their types follow
// from the arguments there.
consteval std::size_t At(char const* interfaceName, char const* method) { return Row(interfaceName, method); }
template <class... Args> void Ask(std::size_t proc, Args const&... args) {
    Call(Proc<QOBError*(decltype(Raw(args))...)>(proc), Raw(args)...);
}
template <class T, class... Args> T* Make(std::size_t proc, Args const&... args) {
    return New(Proc<QOBError*(T**, decltype(Raw(args))...)>(proc), Raw(args)...);
}

// An object of any kind. Made from a bare pointer it refuses null.
class QOBContainerBaseGeneric : public Handle<QOBContainer> {
public:
    QOBContainerBaseGeneric() = default;
    QOBContainerBaseGeneric(QOBContainer* object);
};
}  // namespace QOB_T_MT
