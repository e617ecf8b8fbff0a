#pragma once

#include <cstddef>

#include "platform/core/ShortNames.h"
#include "platform/graphics/QOB/Object.h"
#include "platform/graphics/QOB/Procs.h"

namespace QOB_T_MT {
// The functions of an interface in the order of the table: all of them, or none. `first` is its first row.
// Looked up once, and again when the host's
// count has changed. Null while the process has not joined a host; a name that the host lacks throws the
// missing-proc error ("QOB", 0).
void** LoadInterface(std::size_t first);
// one of them
template <class Result, class... Args> auto Find(Proc<Result(Args...)> proc) -> Result (*)(Args...);

// Call(Group::AppendGraphic, group, leaf). Handles pass as their objects. An error that comes back goes to
// QOBThrowError; any other result is returned.
template <class Result, class... Args>
auto Call(Proc<Result(Args...)> proc, std::type_identity_t<Args>... args)
    -> std::conditional_t<std::is_same_v<Result, QOBError*>, void, Result>;
// The same for a method, which the object itself is asked for: "invalid container" when it has none, and for
// null.
template <class Object, class... Args>
void Call(Method<QOBError*(Object*, Args...)> method, std::type_identity_t<Object>* object,
          std::type_identity_t<Args>... args);

// One counted reference to an object; a copy adds one.
template <class T> class Handle {
public:
    Handle() = default;
    // adopt: takes over the caller's reference; else "invalid container" when it is refused
    Handle(T* object, bool adopt = false);
    operator T*() const;
};
using QOBContainerBaseGeneric = Handle<QOBContainer>;

// What a making proc made, with one reference for the caller. Null while the process has not joined a host.
template <class T, class... Args> T* New(Proc<QOBError*(T**, Args...)> proc, std::type_identity_t<Args>... args);
}  // namespace QOB_T_MT
