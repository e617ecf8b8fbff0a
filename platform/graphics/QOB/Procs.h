#pragma once

#include <cstddef>
#include <cstdint>

#include "platform/core/ShortNames.h"
#include "platform/core/qelcore/Error.h"
#include "platform/graphics/QOB/Object.h"

struct QOBError;
struct QOBStringAtom;

namespace QOB_T_MT {
struct QOBContainer;
struct ProcName {
    char const* interfaceName;
    char const* method;
    char const* proc;
};
inline constexpr ProcName kProcNames[] = {
#include "platform/graphics/QOB/ProcNames.inc"
};
constexpr bool SameText(char const* a, char const* b) { return __builtin_strcmp(a, b) == 0; }

// One proc of the table with its type. A name that the table does not hold does not compile.
template <class Signature> struct Proc;
template <class Result, class... Args> struct Proc<Result(Args...)> {
    constexpr Proc(char const* interfaceName, char const* method) {
        while (!SameText(kProcNames[first].interfaceName, interfaceName)) ++first;
        row = first;
        while (!SameText(kProcNames[row].interfaceName, interfaceName) || !SameText(kProcNames[row].method, method))
            ++row;
    }
    // where the interface begins, and the proc
    std::size_t first = 0, row = 0;
};
// asked for from each object
template <class Signature> struct Method : Proc<Signature> { using Proc<Signature>::Proc; };

// equal texts are one atom with one text pointer
namespace String {
inline constexpr Proc<QOBStringAtom*(char const* text)> NewStringAtom{"QOBStringInterface", "NewStringAtom"};
// one reference less
inline constexpr Proc<void(QOBStringAtom*)> DeleteStringAtom{"QOBStringInterface", "DeleteStringAtom"};
inline constexpr Proc<char const*(QOBStringAtom*)> GetCString{"QOBStringInterface", "GetCString"};
inline constexpr Proc<void(QOBStringAtom*)> AddRef{"QOBStringInterface", "AddRef"};
}  // namespace String
// AddRef and Release bear null
namespace Error {
inline constexpr Proc<QOBError*(char const* message, char const* component, long id, void* data,
                                void (*dispose)(void*))>
    NewError{"QOBErrorInterface", "NewError"};
// 0 generic, 1 out of memory: ("SVK", id)
inline constexpr Proc<QOBError*(int id)> GetCoreError{"QOBErrorInterface", "GetCoreError"};
// gives the error back
inline constexpr Proc<QOBError*(QOBError*)> AddRef{"QOBErrorInterface", "AddRef"};
inline constexpr Proc<void(QOBError*)> Release{"QOBErrorInterface", "Release"};
// lent, as is the component
inline constexpr Proc<QOBStringAtom*(QOBError*)> GetErrorMessage{"QOBErrorInterface", "GetErrorMessage"};
inline constexpr Proc<QOBStringAtom*(QOBError*)> GetComponent{"QOBErrorInterface", "GetComponent"};
inline constexpr Proc<long(QOBError*)> GetID{"QOBErrorInterface", "GetID"};
}  // namespace Error
// AddRef and Release bear null
namespace Container {
// gives the object back
inline constexpr Proc<QOBContainer*(QOBContainer*)> AddRef{"QOBContainerInterface", "AddRef"};
inline constexpr Proc<void(QOBContainer*)> Release{"QOBContainerInterface", "Release"};
// null: the object has none
inline constexpr Proc<QOBError*(void** method, QOBContainer*, QOBStringAtom* name, QOBStringAtom* proc,
                                std::uint32_t optional)>
    GetMethod{"QOBContainerInterface", "GetMethod"};
}  // namespace Container
}  // namespace QOB_T_MT
