#pragma once

#include <cstddef>
#include <cstdint>

struct QOBError;
struct QOBStringAtom;

namespace QOB_T_MT {
struct QOBContainer;

struct ProcName {
    char const* interfaceName;
    char const* method;
    char const* proc;
};

// The procs of one interface stand together; an interface can be used when all of them are registered.
inline constexpr ProcName kProcNames[] = {
#include "platform/graphics/QOB/ProcNames.inc"
};

constexpr bool SameText(char const* a, char const* b) { return __builtin_strcmp(a, b) == 0; }

// Places in the table. A name that it does not hold does not compile: it would be looked for beyond the end.
constexpr std::size_t FirstRow(char const* interfaceName) {
    std::size_t row = 0;
    while (!SameText(kProcNames[row].interfaceName, interfaceName)) ++row;
    return row;
}
constexpr std::size_t Row(char const* interfaceName, char const* method) {
    std::size_t row = FirstRow(interfaceName);
    while (!SameText(kProcNames[row].method, method) || !SameText(kProcNames[row].interfaceName, interfaceName)) ++row;
    return row;
}

// One proc with its type.
template <class Signature> struct Proc {
    constexpr Proc(char const* interfaceName, char const* method)
        : first(FirstRow(interfaceName)), row(Row(interfaceName, method)) {}
    constexpr explicit Proc(std::size_t place) : first(FirstRow(kProcNames[place].interfaceName)), row(place) {}

    std::size_t first;  // where the interface begins
    std::size_t row;
};

// A proc that each object answers for itself.
template <class Signature> struct Method : Proc<Signature> { using Proc<Signature>::Proc; };

// Equal texts are one atom with one text pointer.
namespace String {
inline constexpr Proc<QOBStringAtom*(char const* text)> NewStringAtom{"QOBStringInterface", "NewStringAtom"};
inline constexpr Proc<void(QOBStringAtom*)> DeleteStringAtom{"QOBStringInterface", "DeleteStringAtom"};
inline constexpr Proc<char const*(QOBStringAtom*)> GetCString{"QOBStringInterface", "GetCString"};
inline constexpr Proc<void(QOBStringAtom*)> AddRef{"QOBStringInterface", "AddRef"};
}  // namespace String

// AddRef and Release bear null. The message and the component are lent.
namespace Error {
inline constexpr Proc<QOBError*(char const* message, char const* component, long id, void* data,
                                void (*dispose)(void*))>
    NewError{"QOBErrorInterface", "NewError"};
inline constexpr Proc<QOBError*(int id)> GetCoreError{"QOBErrorInterface", "GetCoreError"};
inline constexpr Proc<QOBError*(QOBError*)> AddRef{"QOBErrorInterface", "AddRef"};
inline constexpr Proc<void(QOBError*)> Release{"QOBErrorInterface", "Release"};
inline constexpr Proc<QOBStringAtom*(QOBError*)> GetErrorMessage{"QOBErrorInterface", "GetErrorMessage"};
inline constexpr Proc<QOBStringAtom*(QOBError*)> GetComponent{"QOBErrorInterface", "GetComponent"};
inline constexpr Proc<long(QOBError*)> GetID{"QOBErrorInterface", "GetID"};
}  // namespace Error

// The core's own errors: component "SVK" and one of these ids.
constexpr char const* kCoreComponent = "SVK";
constexpr int kGenericError = 0;
constexpr int kOutOfMemoryError = 1;

namespace Memory {
inline constexpr Proc<void*(std::size_t size)> Alloc{"QOBMemoryInterface", "Alloc"};
}

// AddRef gives the object back. Both bear null.
namespace Container {
inline constexpr Proc<QOBContainer*(QOBContainer*)> AddRef{"QOBContainerInterface", "AddRef"};
inline constexpr Proc<void(QOBContainer*)> Release{"QOBContainerInterface", "Release"};
// The method stays null when the object has none of that name.
inline constexpr Proc<QOBError*(void** method, QOBContainer*, QOBStringAtom* name, QOBStringAtom* proc,
                                std::uint32_t optional)>
    GetMethod{"QOBContainerInterface", "GetMethod"};
}  // namespace Container
}  // namespace QOB_T_MT
