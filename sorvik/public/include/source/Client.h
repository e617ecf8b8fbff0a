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

// Who counts the references to an object: the registry counts most. Add tells whether there is one more.
struct RegistryCounter {
    static bool Add(void* object) {
        AddReference(static_cast<QOBContainer*>(object));
        return true;
    }
    static void Release(void* object) noexcept { ReleaseReference(static_cast<QOBContainer*>(object)); }
};

// One counted reference to an object, or none.
template <class T, class Counter = RegistryCounter> class Handle {
public:
    Handle() = default;
    // adopt: takes over the caller's reference, as after New
    Handle(T* object, bool adopt = false) {
        if (object && (adopt || Counter::Add(object))) mObject = object;
    }
    Handle(Handle const& other) : Handle(other.mObject) {}
    Handle(Handle&& other) noexcept : mObject(other.Detach()) {}
    Handle& operator=(Handle other) noexcept {
        std::swap(mObject, other.mObject);
        return *this;
    }
    ~Handle() {
        if (mObject) Counter::Release(mObject);
    }

    operator T*() const { return mObject; }
    T* Detach() noexcept { return std::exchange(mObject, nullptr); }  // leaves the reference to the caller

private:
    T* mObject = nullptr;
};

// What a proc gets for an argument: the object of a wrapper, a number or pointer as it is (of 16 bits it makes 32), a
// record's address.
template <class T> auto Raw(T const& value) {
    static_assert(sizeof(T) > 0);
    if constexpr (std::is_scalar_v<T> && !(std::is_integral_v<T> && sizeof(T) == 2))
        return value;
    else if constexpr (requires { +value; })
        return +value;
    else
        return &value;
}

// For procs that are called in one place only: Ask(At("RDXPathInterface", "InPath"), path, ...). Their types follow
// from the arguments there.
consteval std::size_t At(char const* interfaceName, char const* method) { return Row(interfaceName, method); }
template <class... Args> void Ask(std::size_t proc, Args const&... args) {
    Call(Proc<QOBError*(decltype(Raw(args))...)>(proc), Raw(args)...);
}

// The same for a method that the first argument has itself: Ask(Own("RDXEPSClientInterface", "GetType"), client, ...).
struct OwnMethod {
    std::size_t row;
};
consteval OwnMethod Own(char const* interfaceName, char const* method) { return {Row(interfaceName, method)}; }
template <class Object, class... Args> void Ask(OwnMethod method, Object const& object, Args const&... args) {
    Call(Method<QOBError*(decltype(Raw(object)), decltype(Raw(args))...)>(method.row), Raw(object), Raw(args)...);
}
// Throws "invalid container" for an object without it.
template <class Object> void Require(OwnMethod method, Object const& object) {
    FindMethod(reinterpret_cast<QOBContainer*>(Raw(object)), method.row);
}

// What either kind writes into its last place.
template <class T, class Where, class... Args> T Get(Where proc, Args const&... args) {
    T value{};
    Ask(proc, args..., &value);
    return value;
}

// What a making proc made. Most have the place for it first, some last.
template <class T, class... Args> T* Make(std::size_t proc, Args const&... args) {
    return New(Proc<QOBError*(T**, decltype(Raw(args))...)>(proc), Raw(args)...);
}
template <class T, class... Args> T* MakeLast(std::size_t proc, Args const&... args) {
    return LoadInterface(FirstRow(kProcNames[proc].interfaceName)) ? Get<T*>(proc, args...) : nullptr;
}

// For procs whose result is no error. `absent` while the process has joined no registry.
template <class Result, class... Args> Result AskOr(Result absent, std::size_t proc, Args const&... args) {
    auto* const function = Find(Proc<Result(decltype(Raw(args))...)>(proc));
    return function ? function(Raw(args)...) : absent;
}

// Where a proc writes one of the caller's variables: a wrapper gets the lent object at the end. Null: nowhere.
template <class T> class Place {
public:
    explicit Place(T* variable) : mVariable(variable) {}
    Place(Place const&) = delete;
    Place& operator=(Place const&) = delete;
    ~Place() noexcept(false) {  // the object may refuse a further reference
        if constexpr (kIsWrapper)
            if (mVariable) *mVariable = T(mObject);
    }
    auto* Address() {
        if constexpr (kIsWrapper)
            return mVariable ? &mObject : nullptr;
        else
            return mVariable;
    }

private:
    static constexpr bool kIsWrapper = requires(T wrapper) { wrapper.Detach(); };
    T* mVariable;
    decltype(Raw(std::declval<T const&>())) mObject{};
};

// For procs whose error counts for nothing, and goes.
template <class... Args> void AskQuietly(std::size_t proc, Args... args) {
    if (auto* const function = Find(Proc<QOBError*(Args...)>(proc))) CQOBError const ignored(function(args...));
}

// A making operation as a constant: Maker<QXFontDict*(CQXFontDict const&)> NewCopiedFont{At(...)}. With (...) it
// takes whatever it is given.
template <class Signature> struct Maker;
template <class T, class... Args> struct Maker<T*(Args...)> {
    constexpr explicit Maker(std::size_t proc) : proc(proc) {}
    T* operator()(Args... args) const { return Make<T>(proc, args...); }
    std::size_t proc;
};
template <class T> struct Maker<T*(...)> {
    constexpr explicit Maker(std::size_t proc) : proc(proc) {}
    template <class... Args> T* operator()(Args const&... args) const { return Make<T>(proc, args...); }
    std::size_t proc;
};
// The same for a proc whose result is no error. It is zero, null or false while the process has joined no registry.
template <class Signature> struct Asker;
template <class Result, class... Args> struct Asker<Result(Args...)> {
    constexpr explicit Asker(std::size_t proc) : proc(proc) {}
    Result operator()(Args... args) const {
        using Answer = std::conditional_t<std::is_same_v<Result, bool>, int, Result>;
        return static_cast<Result>(AskOr(Answer(), proc, args...));
    }
    std::size_t proc;
};

// For objects that another interface counts. Its AddRef gives an error, or 0 when it refuses, or nothing.
template <class Result, std::size_t add, std::size_t release> struct InterfaceCounter {
    static bool Add(void* object) {
        auto* const function = Find(Proc<Result(void*)>(add));
        if (!function) return false;
        if constexpr (std::is_void_v<Result>)
            function(object);
        else if constexpr (std::is_same_v<Result, QOBError*>)
            ThrowIfFailed(function(object));
        else
            return function(object);
        return true;
    }
    static void Release(void* object) noexcept {
        try {
            if (auto* const function = Find(Proc<void(void*)>(release))) function(object);
        } catch (CQOBError const&) {
            // The interface has gone, and the object with it.
        }
    }
};

// An object of any kind. Made from a bare pointer it refuses null.
class QOBContainerBaseGeneric : public Handle<QOBContainer> {
public:
    QOBContainerBaseGeneric() = default;
    QOBContainerBaseGeneric(QOBContainer* object);
};
}  // namespace QOB_T_MT
