#pragma once

#include <cstddef>
#include <stdexcept>
#include <string_view>
#include <type_traits>
#include <vector>

#include "platform/graphics/QOB/Procs.h"

// What a library behind the registry builds on.

void intrusive_ptr_add_ref(QOBStringAtom* atom);
void intrusive_ptr_release(QOBStringAtom* atom);

namespace QOB_T_MT {
// Base of every object that a client holds by its handle. Starts with one reference, the maker's.
struct QOBContainer {
    QOBContainer();
    QOBContainer(QOBContainer const&) = delete;
    QOBContainer& operator=(QOBContainer const&) = delete;
    virtual ~QOBContainer();

    // The interfaces whose methods the object answers for.
    virtual std::vector<char const*> MethodTables() const { return {}; }

    int references = 1;
};
void intrusive_ptr_add_ref(QOBContainer* object);
void intrusive_ptr_release(QOBContainer* object);

// The objects that are alive, for tests.
int ObjectCount();

// Gives every proc of the interfaces whose names begin so a function that throws std::logic_error: what is not built
// fails aloud.
void ProvideNothing(std::string_view interfaces);

// Takes them away. Clients notice it before their next call and look all names up again.
void Withdraw(std::string_view interfaces);

// Atoms, errors and the reference counts of objects.
void ProvideCore();

void ProvideFunction(std::size_t row, void* function);

// The error for what was just caught: the core's for lack of memory, else one of component "RDX".
QOBError* CaughtError() noexcept;

// A pointer argument for a function that wants the object itself, or the pointer.
template <class T> struct Argument {
    operator T() const { return value; }
    T value;
};
template <class T> struct Argument<T*> {
    operator T*() const { return value; }
    operator std::add_lvalue_reference_t<T>() const requires std::is_object_v<T> {
        if (!value) throw std::invalid_argument("null where an object is needed");
        return *value;
    }
    T* value;
};

// Puts a function behind a name, in place of the one there:
//     Provide(Graphic::GetType, [](RDXGraphic& graphic, RDXGraphicType& type) { type = graphic.type; });
// Its types must fit those of the name. Where the name promises an error, the function fails by throwing.
// Where it takes a reference, a null pointer is such a failure.
template <class Result, class... Args, class Function> void Provide(Proc<Result(Args...)> proc, Function) {
    Result (*const function)(Args...) = [](Args... args) -> Result {
        try {
            if constexpr (std::is_void_v<Result>) {
                Function{}(Argument<Args>{args}...);
            } else if constexpr (std::is_void_v<std::invoke_result_t<Function, Argument<Args>...>>) {
                Function{}(Argument<Args>{args}...);
                return Result{};
            } else {
                return Function{}(Argument<Args>{args}...);
            }
        } catch (...) {
            if constexpr (std::is_same_v<Result, QOBError*>) return CaughtError();
            if constexpr (!std::is_void_v<Result>) return Result{};
        }
    };
    ProvideFunction(proc.row, reinterpret_cast<void*>(function));
}
}  // namespace QOB_T_MT
